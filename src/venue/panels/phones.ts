/** The cards of a player's phone: joined to a whole night, sent single matches, or opened on one. */
import { nowISO } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { chineseLocale, neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import { deviceOnline } from '../../device/connectivity';
import { isOver, sharedPlay } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { REFUSAL_SENTENCES } from '../../domain/refusals';
import { exportFile } from '../../page/export-file';
import { PICTURES } from '../../page/pictures/pictures';
import { hasRunOut } from '../../sync/backend/session';
import { isResult } from '../../sync/queue/rows';
import { onAction } from '../actions';
import { client, sync } from '../client';
import { m22MatchPlayersLabel, vqReceiptLabel } from '../labels';
import { savedGolfOf, savedMatchOf, vq114ScoredMatch } from '../local-records';
import { matchesOfNight } from '../nights/overdue';
import {
  heldMatch,
  isFree,
  isOwn,
  m22Remote,
  m22Terminal,
  nightSessionIsOpen,
  undecidedMatch,
  type VenueView,
} from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import { comingMatch, firstWaiting, matchGroup, matchRow, nextOnBoard } from './lists';
import { devicePanel, matchInHand, panelFold, statusLine, syncButton, waiting } from './parts';
import { isLeftToPlay, isPausedIn, roundOfNight } from './rounds';

/**
 * Without a sync client, or with one that lacks this method, the count is 0. A count above 0
 * blocks new claims, hides the scan button and keeps Leave from becoming the main button.
 */
const unsentResults = () => sync()?.pendingResultCount?.() ?? 0;

const ownApp = (label: string, main = false) =>
  html`<button type="button" class="${main && 'primary'}" data-vq26-own-app>${label}</button>`;
const exportButton = html`<button type="button" data-vq27-export>Export saved scores</button>`;

/**
 * `otherwise` stands in when there is no sync client or the name is missing or empty.
 */
export function nightName(otherwise: string): MarkupPart {
  const name = sync()?.nightPhoneName?.();
  return name ? personName(name) : otherwise;
}

const NONE_FREE = 'No match is available yet. Finish the remaining matches in this round, then tap Refresh.';

/** Nobody has anything left to play until the host goes on. */
function isHostsTurn(view: VenueView): boolean {
  const matches = matchesOfNight(view, view.nightSession?.nightId);
  // The length check matters because `some` is false for an empty list: without it, a night that
  // has no matches yet would be announced as a finished round.
  return matches.length > 0 && !matches.some(isLeftToPlay);
}

/**
 * Lists the free matches of the night's current round, with the one to play next set apart. An
 * undecided match is shown in either outcome, so that it can still be dealt with after the rest of
 * the round is over.
 */
function readyMatches(): Markup {
  const view = m22Remote();
  const undecided = undecidedMatch();
  // One match at a time: while a result is unsent or a match is undecided, no other can be
  // claimed. Then `next` is undefined, so `others` keeps all the free matches, and their rows are
  // drawn disabled.
  const disabled = unsentResults() > 0 || Boolean(undecided);
  const matches = roundOfNight(view, view.nightSession?.nightId).filter(isFree);
  const next = disabled ? undefined : comingMatch(view, matches);
  const others = matches.filter(match => match !== next);
  const row = (match: VenueMatch) =>
    matchRow(view, match, {
      next: next ?? undecided,
      waiting: firstWaiting(view, matches),
      claim: 'data-vq38-claim',
      lines: [
        `${match.gameType} · Available`,
        unsentResults() > 0 && 'Finish and send the current match before choosing another.',
      ],
      disabled,
    });
  const inHand = undecided && matchInHand(undecided, undecided.gameType);
  if (isHostsTurn(view)) {
    return html`${inHand}${waiting('All matches of this round are over.', 'The host goes on with the night.')}`;
  }
  // Here the night either has no matches or has at least one left to play. An empty `matches`
  // therefore asks for patience and a refresh, and does not say that the round is over.
  return html`
    <div>
      <h3>Current round</h3>
      <p class="note">Choose any available match. Match numbers do not set the playing order within the round.</p>
    </div>
    ${next && nextOnBoard(view, next)}
    ${inHand}
    ${others.length > 0 && matchGroup('Ready matches', others.map(row))}
    ${!matches.length && waiting(NONE_FREE)}`;
}

/** Of a night that goes on without this phone, only the connection has ended. */
function farewell({ nightSession }: VenueView): Markup {
  // A local boolean that hides the imported `isOver` function. Only a session that is present with
  // a status other than 'open' counts as the end of the night; a missing session means just that
  // the connection has ended.
  const isOver = nightSession && nightSession.status !== 'open';
  return html`
    <h3 class="farewell">${isOver ? 'The night is over.' : 'This night connection has ended.'}</h3>
    ${!unsentResults() && html`<p>Everything scored here has reached the host.</p>`}`;
}

const hasWorkspace = () => Boolean(neighbour('VqMatchWorkspace')?.active);
/**
 * True only once the session has run out, and only on a phone with an active workspace or one that
 * sync knows as a night phone. Other devices get false here.
 */
const mustJoinAgain = () => hasRunOut() && (hasWorkspace() || Boolean(sync()?.isNightPhone?.()));
/**
 * Joining again makes sense only while the night is open. After it has closed, the panel falls
 * through to the farewell, though `mustJoinAgain` may still be true.
 */
const mayJoinAgain = () => mustJoinAgain() && nightSessionIsOpen(m22Remote());

const SCORES_KEPT = 'Your scores are kept. Join again to send them and to play on.';
// Fills a hook of the shared match code, so importing this module is enough to set it. An empty
// string means that there is nothing to report. The night phone's sentence comes first, even if
// the board connection has ended too.
sharedPlay.connectionEnded = () => {
  if (mustJoinAgain()) return SCORES_KEPT;
  return sync()?.boardConnectionEnded?.() ? REFUSAL_SENTENCES.pickup_session_ended : '';
};

function nightPhoneBody(): MarkupPart {
  if (!nightSessionIsOpen(m22Remote())) return farewell(m22Remote());
  const match = heldMatch();
  if (!match) return readyMatches();
  return matchInHand(match, `${match.gameType} · Playing on this device.`);
}

function sendingLine(): MarkupPart {
  // The fallback is used only if sync gives no answer at all; a plain false from sync stands. With
  // two unsent results and no network the line ends in "waiting for connection (2)".
  const online = sync()?.networkOnline?.() ?? deviceOnline();
  const text = online ? 'Sending saved result…' : 'Saved on this device — waiting for connection';
  return unsentResults() > 0 && statusLine(`${text} (${unsentResults()})`);
}

function connection(more: MarkupPart): Markup {
  const expiry = sync()?.sessionInfo?.()?.expires_at;
  // `expires_at` is in seconds and Date takes milliseconds: 1700000000 becomes 1700000000000. A
  // missing or zero expiry leaves the sentence out.
  const expires = expiry ? `Connection expires ${new Date(expiry * 1000).toLocaleString(chineseLocale())}. ` : '';
  return panelFold(
    'connection',
    'Connection & recovery',
    html`
      <p class="note">${expires}Scores stay saved on this device if the connection drops.</p>
      <div class="button-row">${exportButton}${more}</div>`,
  );
}

const LEAVE = 'Leave League Night mode';

/** A player with an account enters from there, and so goes back to it first. */
const joinAgainPanel = (): Markup =>
  devicePanel(
    'night-phone',
    { title: nightName('Scoring device'), note: 'This night connection has ended.', picture: PICTURES.clock },
    [
      html`
        <p>${SCORES_KEPT}</p>
        ${hasWorkspace() ? html`<button type="button" class="primary" data-join-again>JOIN NIGHT</button>` : ownApp('JOIN NIGHT', true)}`,
      connection(ownApp(LEAVE)),
    ],
  );

/**
 * Offers no match, not even one in hand: only Refresh, and export and Leave inside the fold.
 */
const pausedPanel = (): Markup =>
  devicePanel(
    'night-phone',
    {
      title: 'Night paused',
      note: 'The host has paused this night. Fixtures are saved for later.',
      picture: PICTURES.clock,
    },
    [syncButton('Refresh'), connection(ownApp(LEAVE))],
  );

/**
 * The order of the checks decides what is seen. A run-out session on an open night asks to join
 * again even if the night is paused, and a pause hides the match and the round list.
 */
export function vq27NightPhonePanel(): Markup {
  if (mayJoinAgain()) return joinAgainPanel();
  if (isPausedIn(m22Remote().matches)) return pausedPanel();
  const refresh = syncButton('Refresh');
  const ended = !nightSessionIsOpen(m22Remote());
  // Then there is only the way back.
  const done = ended && !unsentResults();
  // While the night is open, Refresh is in the head and Leave in the fold. Once it has ended with
  // results unsent, Refresh stays in the head and Leave moves to its own row. With nothing unsent,
  // Leave becomes the main button and Refresh goes into the fold.
  const leave = ownApp(LEAVE, done);
  const head = {
    eyebrow: 'League Night scoring device',
    title: nightName('Scoring device'),
    aside: !done && refresh,
    picture: ended && PICTURES.clock,
  };
  return devicePanel('night-phone', head, [
    nightPhoneBody(),
    sendingLine(),
    ended && html`<div class="button-row">${leave}</div>`,
    connection(ended ? done && refresh : leave),
  ]);
}

/**
 * An unsent result goes before the match itself, because it has to be sent before the next match.
 */
function pickupLine(match: VenueMatch | undefined): string {
  if (unsentResults()) return 'Result saved here. Connect to send it before the next match.';
  if (!match) return 'The host can send a game here, or scan a pickup code.';
  return `${m22MatchPlayersLabel(match)} · ${vqReceiptLabel(match.status)}`;
}

export function vq37PickupPanel(): Markup {
  // Finished matches stay in the list, so they are passed over; the first own match that is not
  // terminal is the one shown.
  const match = m22Remote().matches.find(one => isOwn(one) && !m22Terminal(one.status));
  return devicePanel(
    'pickup',
    { title: match ? 'Your match' : 'Waiting for a match', picture: match ? PICTURES.board : PICTURES.code },
    html`
      <p>${pickupLine(match)}</p>
      ${match && vqBoardResultControls(match)}
      <div class="button-row">
        ${!match && !unsentResults() && html`<button type="button" class="primary" data-vq37-scan>Scan for a match</button>`}
        ${syncButton('Refresh / retry')}
      </div>
      ${panelFold('connection', 'Connection and saved scores', html`<div class="button-row">${exportButton}${ownApp('Back to my app')}</div>`)}`,
  );
}

function phoneAction(match: VenueMatch): Markup {
  const saved = vq114ScoredMatch(match);
  // The shared status can still be 'in_progress' when the score on this phone is already over.
  // Then the result controls are needed, not the scorer.
  if (match.status !== 'in_progress' || (saved && isOver(saved))) return vqBoardResultControls(match);
  // Either kind of saved score counts as begun. This changes only the label; the button does the
  // same in both cases.
  const isBegun = savedMatchOf(match.id)?.engine ?? savedGolfOf(match.id);
  return html`<button type="button" class="primary" data-vq26-resume>${isBegun ? 'Resume saved score' : 'Open match scorer'}</button>`;
}

export function vq26PhonePanel(): Markup {
  // Only the first match is shown. If the list is empty, `match` is undefined: the panel asks to
  // reconnect and has no match action.
  const [match] = m22Remote().matches;
  return devicePanel(
    'phone',
    { title: 'Player phone · one match', picture: PICTURES.board },
    html`
      <p><strong>${match?.gameType || 'Match'} · ${m22MatchPlayersLabel(match)}</strong></p>
      <p>${match ? vqReceiptLabel(match.status) : 'Reconnect to check the match'}</p>
      ${match && phoneAction(match)}
      <div class="button-row">${syncButton('Send score / refresh')}${ownApp('Back to my app')}</div>
      <p class="note">Your match score stays saved here. The host approves the result.</p>`,
  );
}

onAction('data-vq27-export', () => {
  const { queue, entities } = client().loadSide();
  // Gathers the matches of all local nights, the queued rows that are results, and the stored
  // results. `night` falls back to null because JSON.stringify would drop an undefined key. The
  // queue is only read, so an export does not count as sending.
  const saved = {
    schema: 'vq-night-recovery-v1',
    exportedAt: nowISO(),
    night: client().nightPhoneName() ?? null,
    matches: state.nights.flatMap(night => night.matches),
    queue: queue.filter(isResult),
    results: entities.results,
  };
  exportFile('Vq-saved-night-scores.json', JSON.stringify(saved, null, 2));
});
