/*
 * Checks how a host's device publishes, follows and opens live tournaments, against a stubbed
 * `VqM22Sync`. The usual stub keeps each request body in `sent` and answers with a revision equal
 * to their count, unless `refusal` is set. `page.pass` moves the time on by seconds, which sets
 * off the publisher's ten-second ticks. Toast and live view are mocked, so the load function that
 * a view is given runs only where a test calls it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { TournamentRecord } from '../../../data/records';
import { venuePlaces } from '../../../domain/nights/shared-night';
import type { RosterEntry } from '../../../domain/tournaments/view/statistics';
import type { EventAnswer } from '../../../domain/tournaments/view/view';
import { TournamentView } from '../../../domain/tournaments/view/view';
import { toast } from '../../../page/toast';
import { failure } from '../../../sync/backend/failure';
import { usePageLife } from '../../../testing/page-life';
import { anEvent, decide, matchesOf, stageOf } from '../../../testing/tournaments';
import type { LiveAnswer } from '../answers';
import { vq65Summary } from '../cards';
import { vq65LiveView } from '../view';
import '..';
import { hostEntry, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { hostedGate, vq65HostView } from './hosting';
import { meetTournaments, startPublisher } from './meeting';
import { vq65Publish, vq65Snapshot } from './publishing';

vi.mock('../../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../view', () => ({ vq65LiveView: vi.fn() }));
const page = usePageLife();

/**
 * Holds just the fields that these tests need, hence the cast. `revealed` counts the places of the
 * draw already shown.
 */
const answerAt = (revision: number, revealed = 0) =>
  ({ event: { eventId: 'e1', revision, roster: [], draw: { revealed } } }) as unknown as EventAnswer;

let cup: TournamentRecord;
let sent: { tournament: TournamentRecord; roster: RosterEntry[]; expectedRevision?: number }[];
let refusal: Error | null;

beforeEach(() => {
  vi.clearAllMocks();
  // `anEvent` makes a fresh cup for each test, so results decided in one do not reach the next.
  [cup, sent, refusal] = [anEvent(4, 'knockout'), [], null];
  vi.stubGlobal('VqM22Sync', {
    networkOnline: () => true,
    prepareTournamentPlayers: async () => [{ id: 'p1', displayName: 'Ann', organizationPlayerId: 'shared' }],
    async tournamentRequest(_tail: string, _method: string, body: (typeof sent)[number]) {
      // Recorded before the refusal is thrown, so refused attempts count in `sent` as well.
      sent.push(body);
      if (refusal) throw refusal;
      return answerAt(sent.length);
    },
  });
});

test('a snapshot holds no logo, no undo data and only the visits of finished matches, and is a copy', () => {
  const [done, running] = matchesOf(cup);
  decide(cup, done!);
  const engine = { kind: 'x01', visits: [{ score: 60 }], remaining: {} };
  // The third match, the final, gets no engine. Its `undefined` below comes from that, while the
  // running match's comes from the snapshot dropping an unfinished engine.
  for (const match of [done!, running!]) Object.assign(match, { engine, undoStack: [{}], finishUndo: {} });
  Object.assign(cup, { logoData: 'data:image/png;base64,AA', liveDraw: { revealed: 1 } });
  const before = clone(cup);
  const snapshot = vq65Snapshot(cup);
  expect(JSON.stringify(snapshot)).not.toMatch(/logoData|liveDraw|undoStack|finishUndo/);
  expect(matchesOf(snapshot).map(match => match.engine)).toEqual([
    { kind: 'x01', visits: engine.visits },
    undefined,
    undefined,
  ]);
  // The snapshot deletes fields from its matches, so this would fail if it worked on the host's
  // own record.
  expect(cup).toEqual(before);
});

test.each(['round-robin', 'knockout'] as const)('who follows a %s reads who has won it, as its host has it', type => {
  const league = anEvent(2, type);
  const roster = league.playerIds!.map(id => ({ id, displayName: `Player ${id}` }));
  const shown = () =>
    String(vq65Summary({ event: TournamentView.publicSnapshot(vq65Snapshot(league), roster) } as LiveAnswer));
  // The first match is held back to be decided last. Until then no champion may be shown, even
  // where it is the only match and `others` is empty.
  const [last, ...others] = matchesOf(league);
  for (const match of others) decide(league, match);
  expect(shown()).not.toContain('Champion');
  decide(league, last!);
  expect(shown()).toMatch(/Champion:<.*Player p1/);
});

test('only a standalone event is published, on the revision that this device wrote last, with its players’ names', async () => {
  await expect(vq65Publish({ ...cup, leagueId: 'league' })).rejects.toThrow('Choose a standalone tournament.');
  await vq65Publish(cup);
  // Saved with `false`, an answer is only observed: 9 is noted as seen while 1 stays the revision
  // last written. The next request must expect 1, so that the service can notice what another
  // device wrote in between.
  vq65SaveHost(cup, answerAt(9), false);
  expect(hostEntry(cup.id)).toMatchObject({ revision: 1, observedRevision: 9 });
  // The roster kept from the first publication still says Ann. Each later one looks the names up
  // among the players again.
  state.players[0]!.displayName = 'Annie';
  await vq65Publish(cup);
  expect(sent[0]).not.toHaveProperty('expectedRevision');
  expect(sent[1]!.expectedRevision).toBe(1);
  expect(sent.map(({ roster }) => roster[0]!.displayName)).toEqual(['Ann', 'Annie']);
});

test('a tournament that was never hosted is published before anything else is asked', async () => {
  await vq65HostView(cup.id);
  // The match is on the whole array, so a request before or after the publication would fail it
  // too.
  expect(sent).toMatchObject([{ tournament: { id: cup.id } }]);
});

test('one that an import has brought is viewed as the league has it, also where the service gives nobody its record', async () => {
  // Only a document with an id asks the league's list for a tournament that has no host entry.
  state.documentId = 'imported';
  const tournamentRequest = vi.fn(async (tail = '') => {
    // A call with a tail asks for the record and is refused. The event id from the list must be
    // enough to open the view.
    if (tail) throw failure('', 'not_found', 404);
    return { events: [{ eventId: 'e1', localId: cup.id }] };
  });
  vi.stubGlobal('VqM22Sync', { tournamentRequest });
  await vq65HostView(cup.id);
  expect(vq65LiveView).toHaveBeenCalled();
  expect(tournamentRequest.mock.calls).toEqual([[], ['e1/record']]);
});

test('the publisher sends one hosted tournament a tick, and again only after a result', async () => {
  const other = { ...clone(cup), id: 'other' };
  state.tournaments!.push(other);
  startPublisher();
  await page.pass(30);
  // Three ticks pass, but without a host entry or a listing by the league nothing is due.
  expect(sent).toEqual([]);
  for (const hosted of [cup, other]) await vq65Publish(hosted);
  await page.pass(30);
  expect(sent).toHaveLength(2);
  // A visit in a running match is no result. The count checked further down, still 2, shows that
  // it sent nothing.
  Object.assign(matchesOf(cup)[0]!, { status: 'in-progress', engine: { visits: [{}] } });
  await page.pass(30);
  for (const hosted of [cup, other]) decide(hosted, matchesOf(hosted)[1]!);
  // Both tournaments now have a result to tell, but a hidden page holds the publisher back.
  page.show(false);
  await page.pass(30);
  expect(sent).toHaveLength(2);
  page.show(true);
  // One tick takes the first that is due, which makes 3 requests. The other follows on a later
  // tick.
  await page.pass(10);
  expect(sent).toHaveLength(3);
  await page.pass(30);
  expect(sent.slice(2).map(({ tournament }) => tournament.id)).toEqual([cup.id, 'other']);
});

test('one that is refused keeps no other back, and is tried again after half a minute', async () => {
  const other = { ...clone(cup), id: 'other' };
  state.tournaments!.push(other);
  for (const hosted of [cup, other]) {
    await vq65Publish(hosted);
    decide(hosted, matchesOf(hosted)[0]!);
  }
  // This code is not `stale_revision`, so there is no taking up of the league's copy, no second
  // attempt at once and no toast.
  refusal = failure('', 'invalid_request', 400);
  startPublisher();
  // The tick at 10 s tries the cup, the one at 20 s the other. The cup then rests until 40 s and
  // the other until 50 s, so 30 s adds nothing to the 4 requests and 40 s brings the fifth.
  await page.pass(20);
  expect(sent.slice(2).map(({ tournament }) => tournament.id)).toEqual([cup.id, 'other']);
  await page.pass(10);
  expect(sent).toHaveLength(4);
  await page.pass(10);
  expect(sent).toHaveLength(5);
  expect(toast).not.toHaveBeenCalled();
});

test('a service that lists no tournaments hears of one under way once after every start', async () => {
  // Saved without what was told, the entry gives nothing to compare with. The active cup is
  // therefore sent once, and that publication notes what was said.
  vq65SaveHost(cup, answerAt(1), true);
  startPublisher();
  await page.pass(30);
  expect(sent.map(({ expectedRevision }) => expectedRevision)).toEqual([1]);
  // From here the comparison with what was said finds the change, and one more request goes out.
  decide(cup, matchesOf(cup)[0]!);
  await page.pass(30);
  expect(sent).toHaveLength(2);
});

test('a conflict that a service leaves to its hosts is told, once in half a minute', async () => {
  vq65SaveHost(cup, answerAt(1), true);
  // Every request fails, so after the stale publication the league's record cannot be taken up
  // either, and the host is told.
  refusal = failure('', 'stale_revision', 409);
  startPublisher();
  // The first attempt is at 10 s, and its pause ends at 40 s. At 39 s there is one toast; the next
  // second brings the second.
  await page.pass(39);
  expect(vi.mocked(toast).mock.calls).toEqual([[expect.stringMatching(/^Another host updated this event/), 'bust']]);
  await page.pass(1);
  expect(toast).toHaveBeenCalledTimes(2);
});

test('a tournament that another device of the host has cancelled is cancelled here', () => {
  // Clones are passed in, so the status checked below must have reached the record in `state`, not
  // merely the argument.
  vq65SaveHost(clone(cup), answerAt(1), true);
  expect(state.tournaments![0]!.status).toBe('active');
  vq65SaveHost(clone(cup), { event: { ...answerAt(2).event, status: 'cancelled' } }, false);
  expect(state.tournaments![0]!.status).toBe('cancelled');
});

test('another tablet of the host goes back to the tournament from its match', async () => {
  // With a tail the answer repeats it. `{ event: 'e1' }` at the end thus proves that the view
  // loads by the event id found in the list, not by the local id.
  const answers = async (tail?: string) => (tail ? { event: tail } : { events: [{ eventId: 'e1', localId: cup.id }] });
  vi.stubGlobal('VqM22Sync', { playerAccountHost: () => true, tournamentRequest: answers });
  venuePlaces.showLiveEvent(cup.id);
  state.tournaments = [];
  // No id opens nothing, nor does the call above, made while the tournament was still on this
  // device.
  venuePlaces.showLiveEvent(undefined);
  await page.pass(0);
  expect(vq65LiveView).not.toHaveBeenCalled();
  venuePlaces.showLiveEvent(cup.id);
  await page.pass(0);
  const [load, hostId] = vi.mocked(vq65LiveView).mock.lastCall!;
  expect([await load(), hostId]).toEqual([{ event: 'e1' }, cup.id]);
});

test('no match of a hosted tournament opens on the host, except one that was begun there before', async () => {
  const match = matchesOf(cup)[0]!;
  // The status is put on a copy, so the cup's own match stays unplayed through all the cases.
  const passes = (status: string) =>
    hostedGate({ tournament: cup, stage: stageOf(cup, match), match: { ...match, status } as typeof match, index: 0 });
  expect(passes('not-started')).toBe(true);
  // Three of four places are revealed, so the draw still runs: a new match throws, while one in
  // progress passes before the draw is looked at.
  vq65SaveHost(cup, answerAt(1, 3), true);
  expect(() => passes('not-started')).toThrow('Finish revealing the live draw before starting a match.');
  expect(passes('in-progress')).toBe(true);
  // With 4 of 4 the draw is over. The gate now answers false and opens the live view instead.
  vq65SaveHost(cup, answerAt(2, 4), true);
  expect([passes('not-started'), passes('completed')]).toEqual([false, false]);
  // The gate does not wait for the view, so its promises have to settle first.
  await page.pass(0);
  expect(vq65LiveView).toHaveBeenLastCalledWith(expect.any(Function), cup.id);
  expect(state.ui).toMatchObject({ page: 'tournament-detail', tournamentId: cup.id });
});

test('a tablet that stands on Home tells by itself that a tournament which it does not have waits for a host', async () => {
  Object.assign(state.ui, { page: 'home' });
  vi.stubGlobal('VqM22Sync', { playerAccountHost: () => true });
  const shown: unknown[] = [];
  // Each refresh records what Home would show at that moment. `push` returns the new length, which
  // makes the result true.
  ops.m22RefreshRemoteView = () => Boolean(shown.push(venuePlaces.hostCalls(true)));
  const row = { eventId: 'e1', localId: 'other', name: 'Winter Cup', status: 'open', revision: 1 };
  // The two rows differ in `hostConnected` alone. The last refresh must still offer the
  // tournament, whether or not a host is connected.
  for (const hostConnected of [true, false]) await meetTournaments([{ ...row, hostConnected }]);
  expect(String(shown.at(-1))).toContain('VIEW TOURNAMENT');
});
