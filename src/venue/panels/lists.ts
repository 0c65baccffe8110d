/** The matches of the round, as the host and a board's tablet list them. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { isOver, type Played } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { lastFinished } from '../../domain/nights/waiting';
import { golfById, matchById } from '../../domain/open-play';
import type { RemoteNight } from '../../sync/backend/answers';
import { sync } from '../client';
import { m22MatchPlayersLabel, m22ProgressScore, vq52FriendlyScoringOwner, vqReceiptLabel } from '../labels';
import { nightOf } from '../local-records';
import { isClosedNight, matchesOfNight, sharedNights } from '../nights/overdue';
import { heldMatch, isFree, isOwn, m22Terminal, matchesOfEvent, undecidedMatch, type VenueView } from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import {
  finalBadge,
  isEvidence,
  isHandedOver,
  needsAttention,
  nextMatchStep,
  onBoard,
  opponents,
  panelFold,
  resultRow,
  statusLine,
  syncButton,
  waiting,
} from './parts';
import { isPausedIn, roundOfNight, vq37RoundMatches, vq51BusyPlayerMessage, vq51PlayerConflict } from './rounds';

/**
 * Only a ready match can be waiting for a player. For all others the reason is empty and its line
 * is not drawn.
 */
const reasonToWait = (view: VenueView, match: VenueMatch): string =>
  match.status === 'ready' ? vq51BusyPlayerMessage(view, match) : '';

/**
 * The control of a match scored on this device, by how far it has come. While it is being claimed
 * the button is disabled, so it cannot be tapped twice. Until it is handed over it can be
 * continued; afterwards it is either up for review or shown as syncing.
 */
function vq113ContinueMatchButton(match: VenueMatch): MarkupPart {
  if (sync()?.claimInVantor?.(match.id)) {
    return html`<button type="button" disabled aria-busy="true">Starting match… please wait</button>`;
  }
  const button = (label: string, kind = '') =>
    html`<button type="button" class="${kind}" data-vq54-continue-match="${match.id}">${label}</button>`;
  if (!isHandedOver(match)) return button('CONTINUE MATCH', 'primary');
  if (needsAttention(match)) return button('Review result');
  // What `isEvidence` holds for gets no control at all, since false is returned and the row leaves
  // its trail out.
  return !isEvidence(match) && html`<small class="note" role="status">Syncing results…</small>`;
}

const isScoredHere = (match: VenueMatch) => match.status === 'in_progress' && isOwn(match);

const isWaiting = (view: VenueView, match: VenueMatch) => match.status === 'ready' && vq51PlayerConflict(view, match);

/**
 * A match can be free and still not be playable, because one of its players is busy in another.
 * The play button needs both conditions.
 */
const isPlayable = (view: VenueView, match: VenueMatch) => isFree(match) && !isWaiting(view, match);

/**
 * Narrower than `isScoredHere`: once the result is handed over the match still counts as scored
 * here, but no longer occupies the device, and the next one can be offered.
 */
export const isInHand = (match: VenueMatch): boolean => isScoredHere(match) && !isHandedOver(match);

/** What a device plays next: the match in its hands, else the first that can begin. */
const nextMatch = (view: VenueView, matches: VenueMatch[]): VenueMatch | undefined =>
  matches.find(isInHand) ?? matches.find(match => isPlayable(view, match));

export const firstWaiting = (view: VenueView, matches: VenueMatch[]): VenueMatch | undefined =>
  matches.find(match => isWaiting(view, match));

/**
 * Only when nothing is in hand and nothing can begin does the first waiting match take the place,
 * so the device can say whom it waits for.
 */
export const comingMatch = (view: VenueView, matches: VenueMatch[]): VenueMatch | undefined =>
  nextMatch(view, matches) ?? firstWaiting(view, matches);

/**
 * What a row cannot work out from its match alone. `next` and `waiting` are there to spare the
 * reader the same words twice.
 */
interface RowParts {
  /** The match that stands above the list: what is said there needs no second saying. */
  next?: VenueMatch | undefined;
  /** The first that has to wait: a reason that others share is said once. */
  waiting?: VenueMatch | undefined;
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

/**
 * Serves the host's list and the tablet's. They differ in `claim`, the attribute by which the tap
 * is handled, and in their lines. A match scored here gets its own control, a free one the play
 * button, and one that waits for a player gets the reason instead.
 */
export function matchRow(view: VenueView, match: VenueMatch, parts: RowParts): Markup {
  const { next, waiting: first, lines, claim, disabled, below } = parts;
  const busy = isWaiting(view, match);
  const play = isFree(match) && !busy && playButton(match, claim, { disabled });
  const action = isScoredHere(match) ? vq113ContinueMatchButton(match) : play;
  const reason = reasonToWait(view, match);
  // A ready row adds nothing if its stage line is the one already read above. `next` may be in
  // progress, so its line is made as if it were ready; otherwise two matches of the same stage and
  // game would seem different.
  const known = next && next !== match && match.status === 'ready' && stageLine(next, 'ready') === stageLine(match);
  // A repeated reason is hidden from sight only. It stays in the row for screen readers, which
  // meet each row by itself.
  const repeated = first && first !== match && reason === reasonToWait(view, first);
  return html`
    <div class="list-row ${busy && 'vq51-player-busy'} ${play && 'is-one-button'} ${known && 'says-no-more'}">
      <div class="list-row-text">
        <strong>${opponents(m22MatchPlayersLabel(match))} ${finalBadge(match)}</strong>
        ${lines.map(line => line && html`<small>${line}</small>`)}
        ${reason && html`<p class="vq51-player-busy-alert ${repeated && 'visually-hidden'}" role="status">${reason}</p>`}
      </div>
      ${action && html`<div class="list-row-trail">${action}</div>`}
      ${below && html`<div class="venue-row-more">${below}</div>`}
    </div>`;
}

/**
 * A missing stage number reads as stage 1. The optional status lets a caller ask for the line as
 * it would be in another state.
 */
const stageLine = ({ stageNumber, gameType, ...match }: VenueMatch, status = match.status) =>
  `Stage ${stageNumber || 1} · ${gameType} · ${vqReceiptLabel(status)}`;

const calledLine = (match: VenueMatch): Markup => html`${finalBadge(match)} <span>${stageLine(match)}</span>`;

/**
 * Gives a play button to any match that is not being scored here, without checking whether it can
 * begin. The caller must pass one that can, as `nextMatch` does.
 */
export function nextStepOf(match: VenueMatch, claim: string, main = true): Markup {
  const action = isScoredHere(match) ? vq113ContinueMatchButton(match) : playButton(match, claim, { main });
  return nextMatchStep(m22MatchPlayersLabel(match), calledLine(match), action);
}

/** What comes next at a device that only scores. While nobody can begin, it says whom the first match waits for. */
export function nextOnBoard(view: VenueView, match: VenueMatch): Markup {
  // The reason takes the place of the stage line and also suppresses the play button. A match in
  // hand is in progress and not ready, so it has no reason and gets its continue button.
  const reason = isWaiting(view, match) && reasonToWait(view, match);
  const play = !reason && playButton(match, 'data-vq38-claim', { main: true });
  return onBoard(match, reason || calledLine(match), isInHand(match) ? vq113ContinueMatchButton(match) : play);
}

export const matchGroup = (label: string, rows: MarkupPart): Markup =>
  html`<div class="row-list venue-round" role="group" aria-label="${label}">${rows}</div>`;

/** What can begin comes first, then what is being played, then what waits for a player. */
const standing = (view: VenueView, match: VenueMatch): number =>
  isPlayable(view, match) ? 0 : match.status === 'ready' ? 2 : 1;

/**
 * Filtering once per place keeps the order within each group. Waiting A, running B, playable C and
 * playable D come out as C, D, B, A.
 */
const playableFirst = (view: VenueView, matches: VenueMatch[]): VenueMatch[] =>
  [0, 1, 2].flatMap(place => matches.filter(match => standing(view, match) === place));

/** What is over is folded away while there is anything left to play. `total` counts a match that stands elsewhere, too. */
function round(matches: VenueMatch[], total: number, row: (match: VenueMatch) => Markup): Markup {
  if (!matches.length) return html`<p class="note">No matches are available in the current round.</p>`;
  // Finished matches are told apart by status alone, whatever order the list arrives in.
  const over = matches.filter(match => m22Terminal(match.status));
  const open = matches.filter(match => !over.includes(match));
  // `total - matches.length` is what stands above the list. With 6 in the round, 5 listed and 3 of
  // those over, 2 are open here and 3 are left, and the fold reads 3/6. If all 5 listed were over,
  // 1 would still be left and the fold would stay.
  const left = open.length + total - matches.length;
  // With nothing left to play, the results are the content and are shown openly. With nothing
  // over, there is nothing to fold.
  if (!left || !over.length) return matchGroup('Round matches', matches.map(row));
  const title = html`${over.length}/${total} <span>matches resolved</span>`;
  return html`
    ${open.length > 0 && matchGroup('Round matches', open.map(row))}
    ${panelFold('resolved', title, over.map(row))}`;
}

type Above = Pick<RowParts, 'next' | 'waiting'>;

/** The official result of a night's match, once this device has taken it over. */
function acceptedRecord(match: VenueMatch): Played | undefined {
  // The shared match names its local record by this id. It is sought in the match's night first
  // and then among the Golf games.
  const id = match.matchConfig?.localMatchId;
  const record = match.status === 'completed' && (matchById(nightOf(match), id) ?? golfById(id));
  // A completed match whose record here is not over yet has not been taken over, so it counts as
  // having no accepted record.
  return record && isOver(record) ? record : undefined;
}

/** Tapped when the wrong name was accepted. */
export function acceptedRow(match: VenueMatch, kind?: string): Markup | undefined {
  // Undefined when no accepted record is found. The host's list relies on that and falls back to
  // its ordinary row.
  const record = acceptedRecord(match);
  const correct = html`<button type="button" data-vq27-amend="${match.id}">Correct result</button>`;
  return record ? resultRow(record, correct, kind) : undefined;
}

/** What has just come in, from whichever device. */
export function lastAccepted(matches: VenueMatch[]): Markup | undefined {
  // Keyed by record to find the way back to the match. All matches without an accepted record fall
  // together under undefined, which the next line filters out.
  const results = new Map(matches.map(match => [acceptedRecord(match), match]));
  const last = lastFinished([...results.keys()].filter(record => record !== undefined));
  // The lookup goes by identity, so the `!` rests on `lastFinished` returning one of the very
  // objects it was given.
  return last && acceptedRow(results.get(last)!, 'last-result');
}

function hostRow(view: VenueView, match: VenueMatch, above: Above): Markup {
  const { status, matchConfig } = match;
  const [owner, legs] = [vq52FriendlyScoringOwner(view, match), m22ProgressScore(match)];
  // The host has no card of its own match, where a returned result would be put right.
  const returned = isScoredHere(match) && needsAttention(match);
  // Lines that do not apply are false or empty and are skipped by `matchRow`. So a running match
  // can show its device and its legs, and a cancelled one whether it was called off or not played.
  return matchRow(view, match, {
    ...above,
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
  // A pause comes first, so that no match of the event is offered while it lasts.
  if (isPausedIn(matchesOfEvent(view, eventKey))) return statusLine(PAUSED);
  const matches = vq37RoundMatches(view, eventKey);
  const next = nextMatch(view, matches);
  // The next match has its own place above and is taken out of the rows. `round` still gets the
  // full length, so its count includes that match.
  const others = playableFirst(view, matches).filter(match => match !== next);
  // Without a next match, the first ready row in the list stands in for it, and the ready rows
  // after it need not repeat its stage line.
  const above = { next: next ?? others.find(({ status }) => status === 'ready'), waiting: firstWaiting(view, others) };
  // The list is left out when the next match is the only one. When there is neither, it is drawn
  // all the same, because `round` then says that no matches are available.
  return html`
    <h3 class="visually-hidden">Available matches</h3>
    ${next && nextStepOf(next, 'data-vq48-play-here', main)}
    <div class="stack later-matches">
      ${(others.length > 0 || !next) && round(others, matches.length, match => acceptedRow(match) ?? hostRow(view, match, above))}
    </div>`;
}

/** The host may also have taken this device off a night that is open. */
const noNight = (nights: RemoteNight[]): Markup =>
  nights.every(({ id }) => isClosedNight(id, nights))
    ? waiting('No league night is open.', 'The next one appears here by itself.')
    : waiting('This device is not registered for an open League Night yet.');

/** `current` stands above the list already, and keeps the device from all others. */
export function vq38BoardRoundList(view: VenueView, current?: VenueMatch | null): Markup {
  const registered = (view.nightDevices ?? []).filter(row => row.deviceId === view.currentDeviceId);
  const nights = sharedNights();
  // A device can be registered for a night more than once, so the ids pass through a set before
  // closed nights are dropped.
  const open = [...new Set(registered.map(row => row.leagueNightId))].filter(id => !isClosedNight(id, nights));
  // A match that is held or still undecided keeps this device from taking another. The rows stay
  // readable with their play buttons disabled, and no next match is proposed.
  const disabled = Boolean(heldMatch() ?? undecidedMatch());
  const isPaused = (id: string) => isPausedIn(matchesOfNight(view, id));
  const unpaused = open.filter(id => !isPaused(id)).flatMap(id => roundOfNight(view, id));
  // Chosen across all open nights that are not paused, so the device has one next match even when
  // it is registered for two nights. It may be one that still waits for a player.
  const next = disabled ? undefined : comingMatch(view, unpaused);
  const first = firstWaiting(view, unpaused);
  // The next match sets what rows need not repeat; without one, the match in hand does.
  const row = (match: VenueMatch) =>
    matchRow(view, match, {
      next: next ?? current ?? undefined,
      waiting: first,
      claim: 'data-vq38-claim',
      lines: [stageLine(match), isScoredHere(match) && 'Playing on this device'],
      disabled,
    });
  // With several nights open, a paused one gets a short line under its heading. A single paused
  // night is all there is, so it gets the larger waiting notice.
  const paused = open.length > 1 ? statusLine(PAUSED) : waiting(PAUSED);
  const night = (id: string) => {
    // A night not among the shared ones yields an empty object here, so its heading falls back to
    // 'Tonight'.
    const { name, leagueDate } = nights.find(one => one.id === id) ?? {};
    const matches = roundOfNight(view, id);
    // `next` and `current` stand above already and are left out of the rows, but they remain in
    // `matches.length` and so in the count of the round.
    const others = playableFirst(view, matches).filter(match => match !== next && match !== current);
    return html`
      <h4>${name ? personName(name) : leagueDate || 'Tonight'}</h4>
      ${isPaused(id) ? paused : (others.length > 0 || !(next ?? current)) && round(others, matches.length, row)}`;
  };
  // The card of a current match has a sync button of its own, so the refresh here is drawn only
  // without one.
  return html`
    <div class="stack venue-tonight" data-vq-scroll-owner="page">
      <h3>Tonight's matches</h3>
      ${next && nextOnBoard(view, next)}
      ${open.length ? open.map(night) : noNight(nights)}
      ${!current && html`<div class="button-row">${syncButton('Refresh')}</div>`}
    </div>`;
}
