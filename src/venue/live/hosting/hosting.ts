/** The host's ways to a live tournament: its view, its join code, and the list of them all. */
import { onClick } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { messageOf } from '../../../core/errors';
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { Id, TournamentRecord } from '../../../data/records';
import { change } from '../../../data/save';
import { isUnplayedOrRunning, type VenueMatch, venuePlaces } from '../../../domain/nights/shared-night';
import { leavePlay } from '../../../domain/open-play';
import { hostEntry, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { type EventMatch, v35TournamentById } from '../../../domain/tournaments/records';
import { modal } from '../../../page/dialog';
import { buttonRow, field, fold, nextStep, rowList } from '../../../page/kit';
import { toast } from '../../../page/toast';
import type { HostedTournament } from '../../../sync/backend/answers';
import { tryTo } from '../../../sync/backend/in-turn';
import { onAction, telling } from '../../actions';
import { client } from '../../client';
import { vqPendingApprovalMatches } from '../../events';
import { isUnheard, m22MatchPlayersLabel, vqReceiptLabel } from '../../labels';
import { elsewhereLines, lostTask, reviewTask, type Task } from '../../panels/elsewhere';
import { drawQr } from '../../qr';
import { m22Remote, matchesOfEvent, type VenueView } from '../../record';
import { appLink } from '../../registration/links';
import type { EventList, LiveAnswer } from '../answers';
import { showEventList } from '../event-list';
import { say } from '../texts';
import { vq65LiveView } from '../view';
import { tournamentsElsewhere } from './meeting';
import { vq65Publish } from './publishing';
import { takeUp } from './taking-up';

/**
 * Reads by the service's event id, which differs from the tournament's id on the device.
 */
export const readEvent = (eventId: Id) => client().tournamentRequest<LiveAnswer>(eventId);

/**
 * `code` goes into the link and the QR code; `quickCode` is the one shown to be typed.
 */
export const joinAccessOf = (eventId: Id) =>
  client().tournamentRequest<{ code: string; quickCode: string }>(`${eventId}/join-access`, 'POST', {});

/**
 * The league's list links the two ids: `localId` is the tournament's id on its host's device.
 * Undefined when the list lacks it.
 */
async function hostedEvent(tournamentId: Id) {
  const { events = [] } = await client().tournamentRequest<EventList>();
  return events.find(({ localId }) => localId === tournamentId);
}

/** The league may have one that an import has brought here. It is shown also where the service gives nobody its record. */
async function importedEventId(id: Id): Promise<Id | undefined> {
  // A document without an id skips the request. If taking up the record is refused, the event id
  // is still returned, and the view can open with it.
  const eventId = state.documentId && (await hostedEvent(id))?.eventId;
  if (eventId) await tryTo(() => takeUp(eventId));
  return eventId;
}

/** A tournament is hosted from the first time that this is asked. Its page then has the draw first. */
async function eventIdOf(id: Id): Promise<Id> {
  // The cheapest answer comes first: the host entry needs no request, the league's list needs one.
  // Publishing before asking the list could host an imported tournament a second time.
  const known = hostEntry(id)?.eventId ?? (await importedEventId(id));
  if (known) return known;
  // Throws for a league's tournament or one that is not on this device. Success saves a host
  // entry, so the next call returns above.
  const { event } = await vq65Publish(v35TournamentById(id));
  ops.m22RefreshRemoteView();
  return event.eventId;
}

/** Whoever closes the host's view finds what comes next under it. */
function showPageOf(tournamentId: Id | undefined): void {
  const { ui } = state;
  // Nothing is changed for a tournament that this device does not have, nor when its page is
  // already open.
  if (!v35TournamentById(tournamentId) || (ui.page === 'tournament-detail' && ui.tournamentId === tournamentId)) return;
  change(() => leavePlay({ page: 'tournament-detail', tournamentId }));
}

/**
 * The id is settled first, so a failure there is told and leaves the page as it was. The page is
 * changed before the view opens over it.
 */
export async function vq65HostView(id: Id): Promise<void> {
  await telling(async () => {
    const eventId = await eventIdOf(id);
    showPageOf(id);
    vq65LiveView(async () => {
      const answer = await readEvent(eventId);
      // Passing `false` notes the revision as seen, not as written here. After writing 1 and
      // reading 9, the next publication still expects 1. The tournament is looked up at each load,
      // since its record may have changed meanwhile.
      vq65SaveHost(v35TournamentById(id), answer, false);
      return answer;
    }, id);
  }, messageOf);
}

async function vq65JoinCode(id: Id): Promise<void> {
  // Asking for the code of a tournament that was never hosted publishes it first.
  const { code, quickCode } = await joinAccessOf(await eventIdOf(id));
  const link = appLink('event', code);
  modal(html`
    <div>
      <h2>${say('JOIN EVENT')}</h2>
      <strong>${personName(v35TournamentById(id)?.name ?? '')}</strong>
    </div>
    <div class="venue-join">
      <section class="notice">
        <strong class="venue-quick-code" data-vq-no-translate>${quickCode}</strong>
        <p>${say('Join as a scoring device. View the live draw, bracket and stats. No account required.')}</p>
      </section>
      <section class="notice"><canvas id="live-qr" role="img" aria-label="QR code"></canvas></section>
      ${field(say('Event link'), html`<input readonly value="${link}">`)}
    </div>
    <div class="button-row"><button type="button" class="primary" data-close-modal>${say('Done')}</button></div>`);
  // The canvas is found only once the dialog is in the page, so drawing comes last. The quick code
  // above it serves where the QR code fails.
  drawQr($('#live-qr')!, link, { width: 280 }, () => toast(say('Use the code shown above.'), 'bust'));
}

/**
 * Loads without saving a host entry, so it also serves a tournament that this device does not
 * have.
 */
const viewHosted = (eventId: Id, localId?: Id) => vq65LiveView(() => readEvent(eventId), localId);

/** On a device that has replaced another one, the first of them is what comes next. */
export function liveElsewhere(leads: boolean): MarkupPart {
  // With three events and `leads` true, the first becomes the large next step and two become rows;
  // otherwise all three are rows. With none the result is false, which shows nothing.
  const events = tournamentsElsewhere();
  // Both ids travel in one attribute and are split at "|" on the click, so neither may contain
  // that sign.
  const marksOf = ({ eventId, localId }: HostedTournament) => html`data-live-elsewhere="${eventId}|${localId}"`;
  const first = (event: HostedTournament) =>
    nextStep({
      title: personName(event.name),
      letters: event.name.length,
      note: say('Live in your league'),
      action: html`<button type="button" class="primary" ${marksOf(event)}>${say('VIEW TOURNAMENT')}</button>`,
    });
  const row = (event: HostedTournament) =>
    buttonRow({ title: personName(event.name), note: say('Live in your league'), marks: marksOf(event) });
  const rows = events.slice(leads ? 1 : 0).map(row);
  return events.length > 0 && [leads && first(events[0]!), rows.length > 0 && rowList(rows)];
}
// The cast relies on the mark above having written exactly two parts, the event id first.
onClick('data-live-elsewhere', ids => viewHosted(...(ids.split('|') as [Id, Id])));

export async function vq65HostedEvents(): Promise<void> {
  const list = await client().tournamentRequest<EventList>();
  // The page underneath changes only if the chosen tournament is on this device; the view opens in
  // either case. A failed request for the list is left to the caller.
  showEventList(say('Hosted tournaments'), say('No hosted tournaments.'), list, ({ eventId, localId }) => {
    showPageOf(localId);
    viewHosted(eventId, localId);
  });
}

/** After a match of a tournament that another device of the host runs. */
export async function viewFromAfar(tournamentId: Id): Promise<void> {
  // The match knows only the tournament's own id, so the event id is looked up in the league's
  // list. If it is not listed, nothing opens.
  const event = await hostedEvent(tournamentId);
  if (event) viewHosted(event.eventId, tournamentId);
}

/**
 * Either button hosts the tournament at its first use, since both go through `eventIdOf`.
 */
export const hostedBlock = ({ id }: TournamentRecord): Markup => html`
  <section class="card live-entry">
    <div class="button-row">
      <button type="button" data-live-host="${id}">${say('VIEW TOURNAMENT')}</button>
      <button type="button" data-live-code="${id}">${say('JOIN CODE / QR')}</button>
    </div>
    <p class="note">${say('Registered viewers see updates while the host app is open and connected.')}</p>
  </section>`;

/**
 * Used both as the note of the draw's task and as the error that stops a match.
 */
const UNDRAWN = 'Finish revealing the live draw before starting a match.';

/**
 * The draw runs while fewer places are revealed than the seed order holds: 3 of 4 is true, 4 of 4
 * false. It is false as well without a host entry, without a seed order, or once the tournament is
 * cancelled.
 */
function isBeingDrawn(id: Id): boolean {
  const [entry, tournament] = [hostEntry(id), v35TournamentById(id)];
  return Boolean(entry) && tournament?.status !== 'cancelled' && entry!.revealed < (tournament?.seedOrder?.length ?? 0);
}

/**
 * Call it only after `isBeingDrawn` has said yes, as that proves the host entry exists. Three of
 * four places give a title ending in "3/4".
 */
function drawTask({ id, seedOrder = [] }: TournamentRecord): Markup {
  const title = `${say('Live draw')} · ${hostEntry(id)!.revealed}/${seedOrder.length}`;
  return nextStep({
    title,
    letters: title.length,
    note: say(UNDRAWN),
    action: html`<button type="button" class="primary" data-live-host="${id}">${say('REVEAL THE DRAW')}</button>`,
  });
}

/**
 * The task's `line` becomes the note and its `marks` decide what the button does, so lost matches
 * and results to review share this layout.
 */
function matchTask(match: VenueMatch, { line: note, label, marks }: Task): Markup {
  const names = m22MatchPlayersLabel(match);
  const action = html`<button type="button" class="primary" ${marks}>${label}</button>`;
  return nextStep({ kind: 'warning', title: personName(names), letters: names.length, note, action });
}

/**
 * Only the first unheard match is given; the next one comes up once this is settled. Matches are
 * found by the key `tournament:` and the id.
 */
const lostMatch = (view: VenueView, tournamentId: Id): VenueMatch | undefined =>
  matchesOfEvent(view, `tournament:${tournamentId}`).find(match => isUnheard(view, match));

/**
 * One task at most, by urgency: the draw blocks new matches, then a match that is no longer heard
 * from, then results waiting for approval. With three waiting, the first gives the names and the
 * count of 3 goes to `reviewTask`. Undefined when nothing waits.
 */
function ownTask(tournament: TournamentRecord): MarkupPart {
  const [{ id }, view] = [tournament, m22Remote()];
  if (isBeingDrawn(id)) return drawTask(tournament);
  const lost = lostMatch(view, id);
  if (lost) return matchTask(lost, lostTask(view, lost));
  const waiting = vqPendingApprovalMatches(`tournament:${id}`);
  return waiting[0] && matchTask(waiting[0], reviewTask(waiting.length));
}

/** What waits for the host comes before all play. */
export function hostTask(tournament: TournamentRecord): MarkupPart {
  const own = ownTask(tournament);
  // The last argument is true when this tournament has no task of its own to stand above those
  // lines.
  return [own, elsewhereLines(m22Remote(), `tournament:${tournament.id}`, !own)];
}

/**
 * `editor` is the name of the attribute that the click is bound to, with the match id as its
 * value. Without matches the result is false, so no empty fold appears.
 */
function editorFold(title: string, editor: string, matches: VenueMatch[]): MarkupPart {
  const row = (match: VenueMatch) =>
    buttonRow({
      title: personName(m22MatchPlayersLabel(match)),
      note: vqReceiptLabel(match.status),
      marks: html`${editor}="${match.id}"`,
    });
  return matches.length > 0 && fold(title, rowList(matches.map(row)), html`data-fold="${title}"`);
}

/** A device that is heard from may have been left by its scorer all the same, and a wrong name have been accepted. */
export function resultsByHand({ id }: TournamentRecord): MarkupPart {
  // The lost match is left out of the open ones because `ownTask` already offers it. It is
  // compared by identity, which needs both lookups to give the same objects.
  const [view, lost] = [m22Remote(), lostMatch(m22Remote(), id)];
  const matches = matchesOfEvent(view, `tournament:${id}`);
  const open = matches.filter(match => isUnplayedOrRunning(match) && match !== lost);
  const accepted = matches.filter(({ status }) => status === 'completed');
  return [
    editorFold('Finish match manually', 'data-vq27-finalize', open),
    editorFold('Correct result', 'data-vq27-amend', accepted),
  ];
}

/**
 * Answers at once, without waiting for the view, so true means that the tournament is hosted and
 * not that its view has loaded. Failures are told by `vq65HostView` itself.
 */
export function showsHostView(tournamentId: Id): boolean {
  const hosted = Boolean(hostEntry(tournamentId));
  if (hosted) void vq65HostView(tournamentId);
  return hosted;
}

/** A hosted match is played through the live view. One that was begun here before is never published, and goes on. */
export function hostedGate({ tournament, match }: EventMatch): boolean {
  // This must come before the check of the draw, or a match already begun here could not go on
  // while places are still to be revealed.
  if (!hostEntry(tournament.id) || match.status === 'in-progress') return true;
  // The draw comes before the view: with 3 of 4 revealed a new match throws, with 4 of 4 the line
  // below opens the live view and returns false, so the match does not open here.
  if (isBeingDrawn(tournament.id)) throw new Error(say(UNDRAWN));
  return !showsHostView(tournament.id);
}

// Lets code of the domain layer ask about the draw through `venuePlaces` without importing this
// module.
venuePlaces.isBeingDrawn = isBeingDrawn;
onAction('data-live-host', vq65HostView);
// `vq65HostView` tells its own failures, while `vq65JoinCode` lets them through and so needs
// `messageOf` here.
onAction('data-live-code', vq65JoinCode, messageOf);
