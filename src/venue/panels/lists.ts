/** The matches of the round, as the host and a board's tablet list them. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { nextStep } from '../../page/kit';
import { sync } from '../client';
import {
  m22MatchPlayersLabel,
  m22ProgressScore,
  participantNames,
  vq52FriendlyScoringOwner,
  vqReceiptLabel,
} from '../labels';
import { isClosedNight, matchesOfNight, sharedNights } from '../nights/overdue';
import { heldMatch, isFree, isOwn, m22Terminal, matchesOfEvent, type VenueView } from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import { isEvidence, isHandedOver, needsAttention, panelFold, statusLine, syncButton, waiting } from './parts';
import { isPausedIn, roundOfNight, vq37RoundMatches, vq51BusyPlayerMessage, vq51PlayerConflict } from './rounds';

function vq51BusyPlayerAlert(view: VenueView, match: VenueMatch): MarkupPart {
  const text = match.status === 'ready' && vq51BusyPlayerMessage(view, match);
  return text && html`<p class="vq51-player-busy-alert" role="status">${text}</p>`;
}

function vq113ContinueMatchButton(match: VenueMatch): MarkupPart {
  if (sync()?.claimInVantor?.(match.id)) {
    return html`<button type="button" disabled aria-busy="true">Starting match… please wait</button>`;
  }
  const button = (label: string, kind = '') =>
    html`<button type="button" class="${kind}" data-vq54-continue-match="${match.id}">${label}</button>`;
  if (!isHandedOver(match)) return button('CONTINUE MATCH', 'primary');
  if (needsAttention(match)) return button('Review result');
  return !isEvidence(match) && html`<small class="note" role="status">Syncing results…</small>`;
}

const isScoredHere = (match: VenueMatch) => match.status === 'in_progress' && isOwn(match);

const isWaiting = (view: VenueView, match: VenueMatch) =>
  match.status === 'ready' && Boolean(vq51PlayerConflict(view, match));

const isPlayable = (view: VenueView, match: VenueMatch) => isFree(match) && !isWaiting(view, match);

export const isInHand = (match: VenueMatch): boolean => isScoredHere(match) && !isHandedOver(match);

/** What a device plays next: the match in its hands, else the first that can begin. */
export const nextMatch = (view: VenueView, matches: VenueMatch[]): VenueMatch | undefined =>
  matches.find(isInHand) ?? matches.find(match => isPlayable(view, match));

interface RowParts {
  /** The match that stands above the list: what its line says needs no second saying. */
  next?: VenueMatch | undefined;
  /** Under the players' names. */
  lines: (string | false)[];
  /** The control that takes the match. */
  claim: string;
  disabled?: boolean;
  below?: MarkupPart;
}

/** `main`: nothing else on the page calls. */
const playButton = ({ id }: VenueMatch, claim: string, { main = false, disabled = false } = {}): Markup =>
  html`<button type="button" class="${main && 'primary'}" ${claim}="${id}"${flag('disabled', disabled)}>PLAY HERE</button>`;

export function matchRow(view: VenueView, match: VenueMatch, parts: RowParts): Markup {
  const { next, lines, claim, disabled, below } = parts;
  const busy = isWaiting(view, match);
  const play = isFree(match) && !busy && playButton(match, claim, { disabled });
  const action = isScoredHere(match) ? vq113ContinueMatchButton(match) : play;
  return html`
    <div class="list-row ${busy && 'vq51-player-busy'} ${play && 'is-one-button'} ${next && stageLine(next) === stageLine(match) && 'says-no-more'}">
      <div class="list-row-text">
        <strong>${personName(m22MatchPlayersLabel(match))}</strong>
        ${lines.map(line => line && html`<small>${line}</small>`)}
        ${vq51BusyPlayerAlert(view, match)}
      </div>
      ${action && html`<div class="list-row-trail">${action}</div>`}
      ${below && html`<div class="venue-row-more">${below}</div>`}
    </div>`;
}

const stageLine = ({ stageNumber, gameType, status }: VenueMatch) =>
  `Stage ${stageNumber || 1} · ${gameType} · ${vqReceiptLabel(status)}`;

export function nextStepOf(match: VenueMatch, claim: string, main = true): Markup {
  const title = m22MatchPlayersLabel(match);
  const action = isScoredHere(match) ? vq113ContinueMatchButton(match) : playButton(match, claim, { main });
  return nextStep({ title: personName(title), letters: title.length, note: stageLine(match), action });
}

/** On the wall beside the oche: a name a line, as large as the longest allows. */
function nextOnBoard(match: VenueMatch): Markup {
  const names = participantNames(match);
  return nextStep({
    kind: 'on-board',
    title: names.map((name, place) => html`${place > 0 && html`<small> vs </small>`}${personName(name)}`),
    letters: Math.max(...names.map(name => name.length)),
    note: stageLine(match),
    action: playButton(match, 'data-vq38-claim', { main: true }),
    marks: html`style="--names:${names.length}"`,
  });
}

export const matchGroup = (label: string, rows: MarkupPart): Markup =>
  html`<div class="row-list venue-round" role="group" aria-label="${label}">${rows}</div>`;

/** What can begin comes first, then what is being played, then what waits for a player. */
const standing = (view: VenueView, match: VenueMatch): number =>
  isPlayable(view, match) ? 0 : match.status === 'ready' ? 2 : 1;

const playableFirst = (view: VenueView, matches: VenueMatch[]): VenueMatch[] =>
  [0, 1, 2].flatMap(place => matches.filter(match => standing(view, match) === place));

/** What is over is folded away while there is anything left to play. `total` counts a match that stands elsewhere, too. */
function round(matches: VenueMatch[], total: number, row: (match: VenueMatch) => Markup): Markup {
  if (!matches.length) return html`<p class="note">No matches are available in the current round.</p>`;
  const over = matches.filter(match => m22Terminal(match.status));
  const open = matches.filter(match => !over.includes(match));
  const left = open.length + total - matches.length;
  if (!left || !over.length) return matchGroup('Round matches', matches.map(row));
  const title = html`${over.length}/${total} <span>matches resolved</span>`;
  return html`
    ${open.length > 0 && matchGroup('Round matches', open.map(row))}
    ${panelFold('resolved', title, over.map(row))}`;
}

function hostRow(view: VenueView, match: VenueMatch, next: VenueMatch | undefined): Markup {
  const { status, matchConfig } = match;
  const [owner, legs] = [vq52FriendlyScoringOwner(view, match), m22ProgressScore(match)];
  // The host has no card of its own match, where a returned result would be put right.
  const returned = isScoredHere(match) && needsAttention(match);
  return matchRow(view, match, {
    next,
    claim: 'data-vq48-play-here',
    lines: [
      stageLine(match),
      status === 'in_progress' && owner && `Playing on ${owner}`,
      status === 'cancelled' && `${matchConfig?.notPlayed ? 'Not played' : 'Cancelled'} · no result recorded`,
      legs && `Live legs: ${legs}`,
    ],
    below: returned && vqBoardResultControls(match),
  });
}

const PAUSED = 'Night paused. Remaining fixtures are saved.';

/** `main`: what the host could play next has the page's main button. */
export function vq36BoardList(view: VenueView, eventKey: string | null, main = true): Markup {
  if (isPausedIn(matchesOfEvent(view, eventKey))) return statusLine(PAUSED);
  const matches = vq37RoundMatches(view, eventKey);
  const next = nextMatch(view, matches);
  const others = playableFirst(view, matches).filter(match => match !== next);
  return html`
    <h3 class="visually-hidden">Available matches</h3>
    ${next && nextStepOf(next, 'data-vq48-play-here', main)}
    <div class="stack later-matches">
      ${(others.length > 0 || !next) && round(others, matches.length, match => hostRow(view, match, next))}
    </div>`;
}

export function vq38BoardRoundList(view: VenueView): Markup {
  const registered = (view.nightDevices ?? []).filter(row => row.deviceId === view.currentDeviceId);
  const nights = sharedNights();
  const open = [...new Set(registered.map(row => row.leagueNightId))].filter(id => !isClosedNight(id, nights));
  const disabled = Boolean(heldMatch());
  const isPaused = (id: string) => isPausedIn(matchesOfNight(view, id));
  const next = disabled
    ? undefined
    : nextMatch(
        view,
        open.filter(id => !isPaused(id)).flatMap(id => roundOfNight(view, id)),
      );
  const row = (match: VenueMatch) =>
    matchRow(view, match, {
      next,
      claim: 'data-vq38-claim',
      lines: [stageLine(match), isScoredHere(match) && 'Playing on this device'],
      disabled,
    });
  const paused = open.length > 1 ? statusLine(PAUSED) : waiting(PAUSED);
  const night = (id: string) => {
    const { name, leagueDate } = nights.find(one => one.id === id) ?? {};
    const matches = roundOfNight(view, id);
    const others = playableFirst(view, matches).filter(match => match !== next);
    return html`
      <h4>${name ? personName(name) : leagueDate || 'Tonight'}</h4>
      ${isPaused(id) ? paused : (others.length > 0 || !next) && round(others, matches.length, row)}`;
  };
  return html`
    <div class="stack venue-tonight" data-vq-scroll-owner="page">
      <h3>Tonight's matches</h3>
      ${next && nextOnBoard(next)}
      ${open.length ? open.map(night) : waiting('This device is not registered for an open League Night yet.')}
      <div class="button-row">${syncButton('Refresh')}</div>
    </div>`;
}
