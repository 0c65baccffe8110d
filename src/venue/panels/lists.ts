/** The matches of the round, as the host and a board's tablet list them. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { sync } from '../client';
import { m22MatchPlayersLabel, m22ProgressScore, vq52FriendlyScoringOwner, vqReceiptLabel } from '../labels';
import { isClosedNight, matchesOfNight, sharedNights } from '../nights/overdue';
import { heldMatch, isFree, isOwn, m22Terminal, matchesOfEvent, type VenueView } from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import { isHandedOver, needsAttention, panelFold, statusLine, syncButton, waiting } from './parts';
import { isPausedIn, roundOfNight, vq37RoundMatches, vq51BusyPlayerMessage, vq51PlayerConflict } from './rounds';

function vq51BusyPlayerAlert(view: VenueView, match: VenueMatch): MarkupPart {
  const text = match.status === 'ready' && vq51BusyPlayerMessage(view, match);
  return text && html`<p class="vq51-player-busy-alert" role="status">${text}</p>`;
}

function vq113ContinueMatchButton(match: VenueMatch): Markup {
  if (sync()?.claimInVantor?.(match.id)) {
    return html`<button type="button" disabled aria-busy="true">Starting match… please wait</button>`;
  }
  const button = (label: string, kind = '') =>
    html`<button type="button" class="${kind}" data-vq54-continue-match="${match.id}">${label}</button>`;
  if (!isHandedOver(match)) return button('CONTINUE MATCH', 'primary');
  return needsAttention(match)
    ? button('Review result')
    : html`<small class="note" role="status">Syncing results…</small>`;
}

const isScoredHere = (match: VenueMatch) => match.status === 'in_progress' && isOwn(match);

interface RowParts {
  /** Under the players' names. */
  lines: (string | false)[];
  /** The control that takes the match. */
  claim: string;
  disabled?: boolean;
  below?: MarkupPart;
}

export function matchRow(view: VenueView, match: VenueMatch, { lines, claim, disabled, below }: RowParts): Markup {
  const busy = match.status === 'ready' && Boolean(vq51PlayerConflict(view, match));
  const play = html`<button type="button" class="primary" ${claim}="${match.id}"${flag('disabled', disabled)}>PLAY HERE</button>`;
  const action = isScoredHere(match) ? vq113ContinueMatchButton(match) : isFree(match) && !busy && play;
  return html`
    <div class="list-row ${busy && 'vq51-player-busy'} ${match.status === 'in_progress' && 'is-selected'}">
      <div class="list-row-text">
        <strong>${personName(m22MatchPlayersLabel(match))}</strong>
        ${lines.map(line => line && html`<small>${line}</small>`)}
        ${vq51BusyPlayerAlert(view, match)}
      </div>
      ${action && html`<div class="list-row-trail">${action}</div>`}
      ${below && html`<div class="venue-row-more">${below}</div>`}
    </div>`;
}

export const matchGroup = (label: string, rows: MarkupPart): Markup =>
  html`<div class="row-list venue-round" role="group" aria-label="${label}">${rows}</div>`;

/** What is over is folded away while there is anything left to play. */
function round(matches: VenueMatch[], row: (match: VenueMatch) => Markup): Markup {
  if (!matches.length) return html`<p class="note">No matches are available in the current round.</p>`;
  const over = matches.filter(match => m22Terminal(match.status));
  const open = matches.filter(match => !over.includes(match));
  if (!open.length || !over.length) return matchGroup('Round matches', matches.map(row));
  const title = html`${over.length}/${matches.length} <span>matches resolved</span>`;
  return html`
    ${matchGroup('Round matches', open.map(row))}
    ${panelFold('resolved', title, over.map(row))}`;
}

const stageLine = ({ stageNumber, gameType, status }: VenueMatch) =>
  `Stage ${stageNumber || 1} · ${gameType} · ${vqReceiptLabel(status)}`;

function hostRow(view: VenueView, match: VenueMatch): Markup {
  const { status, matchConfig } = match;
  const [owner, legs] = [vq52FriendlyScoringOwner(view, match), m22ProgressScore(match)];
  // The host has no card of its own match, where a returned result would be put right.
  const returned = isScoredHere(match) && needsAttention(match);
  return matchRow(view, match, {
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

export function vq36BoardList(view: VenueView, eventKey: string | null): Markup {
  if (isPausedIn(matchesOfEvent(view, eventKey))) return statusLine(PAUSED);
  return html`
    <h3>Available matches</h3>
    ${round(vq37RoundMatches(view, eventKey), match => hostRow(view, match))}`;
}

export function vq38BoardRoundList(view: VenueView): Markup {
  const registered = (view.nightDevices ?? []).filter(row => row.deviceId === view.currentDeviceId);
  const nights = sharedNights();
  const open = [...new Set(registered.map(row => row.leagueNightId))].filter(id => !isClosedNight(id, nights));
  const disabled = Boolean(heldMatch());
  const row = (match: VenueMatch) =>
    matchRow(view, match, {
      claim: 'data-vq38-claim',
      lines: [stageLine(match), isScoredHere(match) && 'Playing on this device'],
      disabled,
    });
  const paused = open.length > 1 ? statusLine(PAUSED) : waiting(PAUSED);
  const night = (id: string) => {
    const { name, leagueDate } = nights.find(one => one.id === id) ?? {};
    return html`
      <h4>${name ? personName(name) : leagueDate || 'Tonight'}</h4>
      ${isPausedIn(matchesOfNight(view, id)) ? paused : round(roundOfNight(view, id), row)}`;
  };
  return html`
    <div class="stack venue-tonight" data-vq-scroll-owner="page">
      <h3>Tonight's matches</h3>
      ${open.length ? open.map(night) : waiting('This device is not registered for an open League Night yet.')}
      <div class="button-row">${syncButton('Refresh')}</div>
    </div>`;
}
