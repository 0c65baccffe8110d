/** The parts of the live view, from one answer of the service. */
import { championLine } from '../../competition/tournament/parts';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { Id } from '../../data/records';
import { isLive } from '../../domain/nights/scheduling';
import { type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import type { LiveEvent } from '../../domain/tournaments/view/view';
import { card, fold, listRow, nextStep, rowList, table } from '../../page/kit';
import { isUnheard, unheardLine } from '../labels';
import { elsewhereLines } from '../panels/elsewhere';
import { isHandedOver, needsAttention } from '../panels/parts';
import { busyPlayers } from '../panels/rounds';
import { m22Remote } from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import type { LiveAnswer } from './answers';
import { say, vq65Status } from './texts';

/**
 * Derived from LiveEvent, so a change to the snapshot's shape shows up here as a type error.
 */
type Stage = LiveEvent['stages'][number];
type StageMatch = Stage['matches'][number];

/**
 * The separator goes before every part but the first, where the condition yields false. Parts stay
 * separate values, so markup among them is not flattened into a string.
 */
const joined = (parts: MarkupPart[], between: string): MarkupPart =>
  parts.map((part, place) => [place > 0 && between, part]);

/**
 * Looks up the host's own ids, as used in stages, groups and the draw. An id that is missing or
 * not in the roster reads "To be decided", which is how open places of a bracket appear.
 */
function nameIn({ roster }: LiveEvent, localId: unknown): MarkupPart {
  const name = roster.find(({ id }) => id === localId)?.displayName;
  return name ? personName(name) : html`<span class="note">${say('To be decided')}</span>`;
}

/**
 * The counterpart for shared ids, as used in matches and submissions; the two kinds must not be
 * mixed. The check for an id comes first because undefined would otherwise match a roster entry
 * that has no organizationPlayerId.
 */
const sharedNameIn = ({ roster }: LiveEvent, sharedId: unknown): string =>
  (Boolean(sharedId) && roster.find(entry => entry.organizationPlayerId === sharedId)?.displayName) || '—';

/**
 * With 1 of 4 places revealed the draw is running, with 4 of 4 it is over. A cancelled tournament
 * is not drawing, however many places are open.
 */
export const isDrawing = ({ draw, status }: LiveEvent): boolean => draw.revealed < draw.total && status !== 'cancelled';

export const liveHead = ({ name, status }: LiveEvent): Markup => html`
  <h2>${personName(name ?? '')}</h2>
  <p>${say('Standalone tournament')} · ${vq65Status(status ?? '')}</p>`;

const CANCELLED = 'The host has cancelled this tournament. Saved scores stay on their devices.';

/**
 * Cancellation is looked at first, so it wins over a champion. Without either, nothing is shown.
 */
function ending({ status, roster, championId }: LiveEvent): MarkupPart {
  if (status === 'cancelled') return html`<p class="notice warning">${say(CANCELLED)}</p>`;
  const name = roster.find(({ id }) => id === championId)?.displayName;
  return name && championLine(name);
}

/** Once all places are known, it is folded away. */
function drawCard(event: LiveEvent): Markup {
  const title = `${say('Live draw')} · ${event.draw.revealed}/${event.draw.total}`;
  const places = html`<ol class="live-draw">${event.draw.order.map(id => html`<li>${nameIn(event, id)}</li>`)}</ol>`;
  // The list of places is the same in both forms; only a running draw gets an open card and the
  // note about waiting.
  if (!isDrawing(event)) return fold(title, places, html`data-fold="draw"`);
  const note = html`<p class="note">${say('Waiting for the host to reveal the next place.')}</p>`;
  return card({ title, kind: 'is-drawing' }, [places, note]);
}

/** Stands in the markup as one sentence; the sheet lays the outcome between the two sides. */
function matchLine(event: LiveEvent, { round, a, b, winnerId }: StageMatch, status: string, first: boolean): Markup {
  // An open place and an undecided match can both hold an empty id. Without the check for an id,
  // comparing the two could mark a place nobody has taken as the winner.
  const side = (id: unknown) =>
    html`<span class="live-side ${Boolean(id) && id === winnerId && 'winner'}">${nameIn(event, id)}</span>`;
  // A winner in the snapshot takes the place of the status text, and the line's class becomes
  // "decided" likewise.
  const outcome = winnerId ? html`${say('Winner')}: <strong>${nameIn(event, winnerId)}</strong>` : vq65Status(status);
  const dot = html`<span class="visually-hidden"> · </span>`;
  return html`
    <p class="live-match ${winnerId ? 'decided' : status} ${first && 'first'}">
      ${Boolean(round) && html`<small class="live-round">${say('Round')} ${round}${dot}</small>`}
      ${side(a)} <span class="live-versus">vs</span> ${side(b)}<small class="live-outcome">${dot}${outcome}</small>
    </p>`;
}

/** The venue knows that a match is being played before the host sends the next word. */
const statusOf = ({ id, status }: StageMatch, shared: VenueMatch[]): string =>
  shared.find(({ matchConfig }) => matchConfig?.localMatchId === id)?.status ?? status;

function stageCard(event: LiveEvent, shared: VenueMatch[], { number, name, groups, matches }: Stage): Markup {
  const members = (ids: Id[]) =>
    joined(
      ids.map(id => nameIn(event, id)),
      ' · ',
    );
  // The line is marked first when its round differs from that of the match before it: rounds 1, 1,
  // 2 give true, false, true. This needs matches of one round to stand together. Before the first
  // match there is nothing to compare with, so a numbered round starts there too.
  const line = (match: StageMatch, place: number) =>
    matchLine(event, match, statusOf(match, shared), match.round !== matches[place - 1]?.round);
  // Names are split at spaces and hyphens, the places where a line may break. "Jean-Luc Smith"
  // gives 4, 3 and 5 letters.
  const words = event.roster.flatMap(({ displayName = '' }) => displayName.split(/[\s-]+/));
  // The longest word goes to the sheet as --word. The extra 1 is the floor: for an empty roster
  // Math.max would otherwise return -Infinity.
  const longest = Math.max(...words.map(word => word.length), 1);
  return card({ title: `${number}. ${name}` }, [
    groups.map(group => html`<p><strong>${group.name}</strong> · ${members(group.playerIds)}</p>`),
    matches.length
      ? html`<div class="live-rounds" style="--word:${longest}">${matches.map(line)}</div>`
      : html`<p class="note">${say('Waiting for qualifiers.')}</p>`,
  ]);
}

/**
 * The table is left out while there are no statistics, and the card with its note remains. An
 * average of 0 is shown as 0.00, because only a missing one becomes a dash; a highest checkout of
 * 0 does become a dash.
 */
const statsCard = (event: LiveEvent): Markup =>
  card(
    {
      title: say('Tournament stats'),
      kind: 'live-stats',
      note: say('Wins count approved matches only. Averages include provisional live X01 scores; byes do not count.'),
    },
    event.stats.length > 0 &&
      table({
        label: say('Tournament stats'),
        head: [say('Player'), say('Played'), say('Wins'), say('Losses'), say('Average'), '180', say('Checkout')],
        rows: event.stats.map(({ id, played, wins, losses, average, scores180, highestCheckout }) => [
          nameIn(event, id),
          played,
          wins,
          losses,
          average?.toFixed(2) ?? '—',
          scores180,
          highestCheckout || '—',
        ]),
      }),
  );

/**
 * The matches are passed on to the stage cards because their status can be ahead of the
 * snapshot's. They default to an empty list, and then the snapshot's own status is shown.
 */
export const vq65Summary = ({ event, matches = [] }: LiveAnswer): MarkupPart => [
  ending(event),
  drawCard(event),
  html`<div class="live-stages stack">${event.stages.map(stage => stageCard(event, matches, stage))}</div>`,
  statsCard(event),
];

/**
 * Without a known device nothing is its own. The check keeps an undefined device from matching a
 * match whose owner is undefined as well.
 */
const isOwnOf = (deviceId: Id | undefined, { scoringOwnerDeviceId: owner }: VenueMatch) =>
  Boolean(deviceId) && owner === deviceId;

/** What this device plays, or has played and the host has not decided: until then the service gives it no other match. */
const heldBy = ({ matches = [] }: LiveAnswer, deviceId: Id | undefined): VenueMatch | undefined =>
  matches.find(match => isOwnOf(deviceId, match) && isLive(match.status));

/**
 * Decides whether a match could be started at all, leaving aside players who are busy elsewhere
 * and whether this device is free. It must be ready, sent to no device, allowed to this viewer,
 * and playable by its fixture in the snapshot.
 */
function mayPlay({ event, permissions, allowedPlayerIds }: LiveAnswer, match: VenueMatch): boolean {
  const { status, scoringOwnerDeviceId, participantIds = [], matchConfig } = match;
  // A shared match with no fixture in any stage leaves this undefined, and the match then cannot
  // be played.
  const fixture = event.stages.flatMap(stage => stage.matches).find(({ id }) => id === matchConfig?.localMatchId);
  // A missing list allows everybody, whereas an empty list allows nobody. One allowed participant
  // is enough.
  const allowed = !allowedPlayerIds || participantIds.some(id => allowedPlayerIds.includes(id));
  return status === 'ready' && !scoringOwnerDeviceId && allowed && Boolean(permissions?.canPlay && fixture?.canPlay);
}

/** Those whom a match waits for that could be played otherwise. */
const awaitedIn = (answer: LiveAnswer, match: VenueMatch): Id[] =>
  mayPlay(answer, match) ? busyPlayers(answer.matches ?? [], match) : [];

/**
 * Adds the busy players to mayPlay. A match that fails only here stays in the list, with a note
 * naming whom it waits for.
 */
const isPlayable = (answer: LiveAnswer, match: VenueMatch) =>
  mayPlay(answer, match) && !awaitedIn(answer, match).length;

/** The scorer is done with: what is left to do about the result takes the place of the way back into the match. */
const hasResult = (match: VenueMatch) =>
  match.status === 'in_progress' && (isHandedOver(match) || needsAttention(match));

/** What this device can do with the match. */
function playAction(answer: LiveAnswer, match: VenueMatch, deviceId: Id | undefined, main: boolean): MarkupPart {
  // Resuming needs neither permission nor a playable fixture: it is enough that this device owns
  // the running match and has no result waiting to be dealt with.
  const resumes = isOwnOf(deviceId, match) && match.status === 'in_progress' && !hasResult(match);
  if (!resumes && !isPlayable(answer, match)) return null;
  // A match that this device still holds disables the button of another one instead of hiding it,
  // so the viewer sees what comes afterwards. Resuming is exempt, as the held match would
  // otherwise block itself.
  const waits = !resumes && heldBy(answer, deviceId);
  return html`<button type="button" class="${main && 'primary'}" data-live-play="${match.id}"${flag('disabled', waits)}>${say(resumes ? 'RESUME' : 'PLAY HERE')}</button>`;
}

/**
 * Participants of shared matches carry shared ids, hence the lookup by organizationPlayerId.
 */
const namesIn = ({ event }: LiveAnswer, { participantIds = [] }: VenueMatch) =>
  participantIds.map(id => sharedNameIn(event, id));
const titleOf = (names: string[]): MarkupPart => joined(names.map(personName), ' vs ');

/**
 * One entry of the list, either as the large next step or as a plain row. The names are kept as
 * plain strings as well, since the next step is told how many letters its title has.
 */
function playRow(answer: LiveAnswer, match: VenueMatch, deviceId: Id | undefined, leads: boolean): Markup {
  const names = namesIn(answer, match);
  const title = titleOf(names);
  const status = html`<span class="visually-hidden">· </span>${vq65Status(match.status)}`;
  // The leading match loses its emphasis while something waits for the host, whose task should
  // stand out instead.
  const action = playAction(answer, match, deviceId, leads && !awaitsHost(answer));
  // Empty unless the match could otherwise be played. The sentence appears in plain rows only; the
  // next step has its status as the note.
  const awaited = awaitedIn(answer, match).map(id => `${sharedNameIn(answer.event, id)} is currently in a match.`);
  return html`
    ${
      leads
        ? nextStep({ title, letters: names.join(' vs ').length, note: status, action })
        : listRow({
            kind: `is-${match.status}`,
            title: html`${title} <small>${status}</small>`,
            note: awaited.join(' '),
            trail: action,
          })
    }
    ${isOwnOf(deviceId, match) && hasResult(match) && vqBoardResultControls(match)}`;
}

/**
 * The order of this list is the order on the page. A status that is not in it, such as completed,
 * drops out of the list.
 */
const STANDING = ['in_progress', 'ready', 'awaiting_approval'];

/** First what can be played here, then what can be watched now; otherwise as in the bracket. */
function inTheirOrder(answer: LiveAnswer): VenueMatch[] {
  const order = answer.event.stages.flatMap(stage => stage.matches.map(({ id }) => id));
  // The place in the bracket, counted through all stages one after another. A match that is tied
  // to no fixture gets -1 and sorts to the front.
  const placeOf = ({ matchConfig }: VenueMatch) => order.indexOf(matchConfig?.localMatchId ?? '');
  // toSorted makes a new array, so the answer keeps its order for those who read it next. Equal
  // places keep the order in which they came.
  const sorted = (answer.matches ?? []).toSorted((a, b) => placeOf(a) - placeOf(b));
  const playable = sorted.filter(match => isPlayable(answer, match));
  // Playable matches are taken out before the grouping. They are ready as well, and would
  // otherwise be listed twice.
  const others = sorted.filter(match => !playable.includes(match));
  return [...playable, ...STANDING.flatMap(standing => others.filter(({ status }) => status === standing))];
}

const HOST_GONE = 'The host is not connected. New matches appear once the host’s device is back.';

/**
 * Compares with false on purpose: an answer without hostConnected says nothing about the host and
 * must not raise the alarm. Someone who can manage the tournament does not get this note.
 */
const isHostGone = ({ event, hostConnected, permissions }: LiveAnswer) =>
  event.status === 'open' && hostConnected === false && !permissions?.canManage;

/**
 * Null means no card at all: nothing is listed, and the tournament is over or the viewer has the
 * host's cards. Otherwise the card appears even without rows, with a note that says what is being
 * waited for.
 */
export function vq65PlayList(answer: LiveAnswer, deviceId: Id | undefined): MarkupPart {
  const open = inTheirOrder(answer);
  // A host has other cards, which say what comes next.
  const isOver = ['completed', 'cancelled'].includes(answer.event.status ?? '');
  if (!open.length && (isOver || answer.permissions?.canManage)) return null;
  // A match held by this device comes before a playable one, since nothing else can be started
  // until it is settled.
  const next = heldBy(answer, deviceId) ?? open.find(match => isPlayable(answer, match));
  // The leading match is moved to the front and taken out of the rest by identity, so it appears
  // once. Without one, the rows keep the order of inTheirOrder.
  const rows = next ? [next, ...open.filter(match => match !== next)] : open;
  // What is listed may be played without the host; what follows may not.
  const wait = isHostGone(answer) ? HOST_GONE : !rows.length && 'Waiting for the host to publish an unlocked match.';
  // The class primary and the large form go to at most one row, the one that is the same object as
  // next.
  return card({ title: say('Available matches'), kind: 'live-play' }, [
    rows.length > 0 && rowList(rows.map(match => playRow(answer, match, deviceId, match === next))),
    wait && html`<p class="note">${say(wait)}</p>`,
  ]);
}

const reviewsOf = ({ submissions = [] }: LiveAnswer) =>
  submissions.filter(({ approvalState }) => approvalState === 'awaiting_approval');

/** The match whose device has gone. Only the host can end it. */
const lostIn = ({ matches = [], permissions }: LiveAnswer): VenueMatch | undefined =>
  permissions?.canManage ? matches.find(match => isUnheard(m22Remote(), match)) : undefined;

/**
 * The same key is used for asking what waits elsewhere and for listing it, so both speak of this
 * tournament.
 */
const keyOf = ({ event }: LiveAnswer) => `tournament:${event.localId}`;

/**
 * True for a lost match, for a result awaiting approval, or for something waiting elsewhere if the
 * viewer can manage. It serves to take the emphasis from the play button, not to hide anything.
 */
const awaitsHost = (answer: LiveAnswer): boolean =>
  Boolean(lostIn(answer) ?? reviewsOf(answer)[0]) ||
  Boolean(answer.permissions?.canManage && venuePlaces.waitsElsewhere(keyOf(answer)));

/**
 * The title says which device is offline and the row names the players. The button carries the
 * shared match id, not the local one.
 */
function lostCard(answer: LiveAnswer, match: VenueMatch): Markup {
  const finish = html`<button type="button" class="primary" data-vq27-finalize="${match.id}">Finish match manually</button>`;
  const row = listRow({ title: titleOf(namesIn(answer, match)), trail: finish });
  return card({ title: unheardLine(m22Remote(), match), kind: 'live-reviews' }, rowList(row));
}

/** What waits for the host. */
export function hostTasks(answer: LiveAnswer): MarkupPart {
  const lost = lostIn(answer);
  // The first review gets the emphasis only if no match is lost, because a lost match comes first
  // and has a primary button of its own.
  const reviews = reviewsOf(answer).map(({ id, winnerOrganizationPlayerId }, place) =>
    listRow({
      title: html`${personName(sharedNameIn(answer.event, winnerOrganizationPlayerId))} · ${say('Winner')}`,
      trail: html`
        <button type="button" class="${!place && !lost && 'primary'}" data-live-review="${id}">${say('Approve')}</button>
        <button type="button" data-live-review="${id}">${say('Return for correction')}</button>`,
    }),
  );
  // The order is that of urgency: a lost match, then results to approve, then the draw, then what
  // waits elsewhere. Entries that do not apply are undefined or false.
  return [
    lost && lostCard(answer, lost),
    reviews.length > 0 && card({ title: say('Review results'), kind: 'live-reviews' }, rowList(reviews)),
    isDrawing(answer.event) &&
      html`<button type="button" class="primary" id="live-reveal">${say('REVEAL NEXT PLACE')}</button>`,
    elsewhereLines(m22Remote(), keyOf(answer), !lost && !reviews.length && !isDrawing(answer.event)),
  ];
}

/** Looking takes nothing over. Who goes on with it says so. */
export const leadButton = (main = false): Markup =>
  html`<button type="button" class="${main && 'primary'}" id="live-lead">${say('LEAD IT ON HERE')}</button>`;

/** Whether its next match can only come from a device that has the tournament. */
export const awaitsNextMatches = (answer: LiveAnswer): boolean =>
  answer.event.status === 'open' && !isDrawing(answer.event) && !inTheirOrder(answer).length;

/**
 * The title is plain text here, so its own length serves as the number of letters.
 */
export function leadTask(): Markup {
  const title = say('This tournament is not on this device yet.');
  const note = say('Its next match appears once a device of the host leads it on. No other device loses it.');
  return nextStep({ title, letters: title.length, note, action: leadButton(true) });
}

/**
 * Offered only while the tournament is open; a completed or cancelled one yields false in place of
 * the button.
 */
export const cancelButton = ({ event }: LiveAnswer): MarkupPart =>
  event.status === 'open' &&
  html`<button type="button" class="danger" id="live-cancel">${say('Cancel tournament')}</button>`;
