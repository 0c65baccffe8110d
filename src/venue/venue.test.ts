/*
 * Plays the venue through from offer to official result, with the host and the board as two
 * devices in one process. The usual path is that a night or tournament is set up, offered() yields
 * the shared matches, hear() delivers them to a device, take() opens a claimed copy there, and
 * official() turns a finished match into a result. The document state is shared by the whole
 * module, so the tests switch devices with aVenueDevice and must do so before the other side hears
 * anything. The sync client is a global that each test stubs as it needs, and the stubs are
 * removed after each one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ops } from '../core/operations';
import { replaceState, state } from '../data/document';
import type { MatchRecord, NightRecord, StagePlan } from '../data/records';
import type { VenueMatch } from '../domain/nights/shared-night';
import { activeGolf, openMatch, restoreBackgroundSession } from '../domain/open-play';
import { eventFacts, rcTournamentMatchState, rcTournamentPlayableMatches } from '../domain/tournaments/match-states';
import { stagesOf } from '../domain/tournaments/records';
import { startGolf } from '../games/golf/start';
import '../games/x01';
import { enterFinish, enterVisit } from '../games/x01/entry';
import { m22DiscardLeagueMatch } from '../match-end/leaving/discard';
import { toast } from '../page/toast';
import { aLeagueNight, aStage, award, inTeams } from '../testing/nights';
import { anEvent, matchesOf } from '../testing/tournaments';
import { aVenueDevice, claimedBy, hear, offered, official, take } from '../testing/venue';
import { m22CurrentEventKey, m22EventBoards } from './events';
import { vq27Outcome } from './play/confirmation';
import './play/discard';
import { m22OpenRemoteMatch } from './play/opening';
import './play/routing';
import { m22Publishables } from './publishables';
import { m22Remote } from './record';
import { m22ApplyRemoteResults } from './results/official';

vi.mock('../page/toast');

/**
 * A 101 stage between the given players; the second argument changes single fields of its plan.
 */
const x01 = (players = 'ab', change: Partial<StagePlan> = {}) => aStage('301:1', players, { type: '101', ...change });
const withClient = (client: object) => vi.stubGlobal('VqM22Sync', client);

/**
 * One visit of 101 takes the whole starting score, and enterFinish then completes the leg. Whoever
 * throws first is therefore the winner.
 */
function win({ night, match }: { night: NightRecord; match: MatchRecord }): MatchRecord {
  enterVisit(match, 101);
  enterFinish(night, match, 'DOUBLE', 3);
  return match;
}

beforeEach(() => {
  aVenueDevice('host');
  // The code under test listens on window and scrolls it; a bare event target with an empty
  // scrollTo is enough for both.
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.mocked(toast).mockClear();
});
afterEach(() => vi.unstubAllGlobals());

it('after a night nobody is led into a shared match that has been decided elsewhere', () => {
  aLeagueNight([x01()]);
  const match = claimedBy('host', offered()[0]!);
  // The host's own night is emptied out, so the only one that can be restored is the copy made by
  // take().
  state.nights = [];
  hear('host', [match]);
  const { id } = take('host', match).night;
  expect(restoreBackgroundSession()?.id).toBe(id);
  // Revision 3 is above the 2 that the claim carries, so it counts as news and the open copy can
  // no longer be resumed.
  hear('host', [{ ...match, status: 'completed', revision: 3 }]);
  expect([restoreBackgroundSession(), state.ui.page]).toEqual([null, 'home']);
});

describe('what the host offers', () => {
  it.each<[string, Partial<NightRecord>, Partial<StagePlan>, number[]]>([
    ['the current stage', {}, {}, [2]],
    ['and the next one where they overlap', { allowStageOverlap: true }, {}, [2, 3]],
    ['unless that needs the results', { allowStageOverlap: true }, { requiresPreviousResults: true }, [2]],
    ['nothing of a paused night', { vqPaused: true }, {}, []],
    ['nothing of a night on one device', { scoringLocation: 'device' }, {}, []],
    ['nothing of another host’s night', { vqRemoteOnly: true }, {}, []],
  ])('%s', (_what, change, third, stages) => {
    // Four stages, of which the first is then won, so the second is current. Overlap adds stage 3
    // alone, never the fourth, and the third column of the table alters just that stage to make it
    // wait for results.
    const night = Object.assign(aLeagueNight([x01(), x01(), aStage('golf', 'abc', third), x01()]), change);
    award(night.matches[0]!, 'a');
    expect(m22Publishables().map(offer => offer.stageNumber)).toEqual(stages);
  });

  it('of a tournament the matches that have both players, while it is not cancelled', () => {
    // Four players make two first-round matches and a final. The final has no players yet, which
    // leaves two offers.
    const event = anEvent(4, 'knockout');
    expect(m22Publishables()).toMatchObject(Array(2).fill({ eventKey: `tournament:${event.id}` }));
    event.status = 'cancelled';
    expect(m22Publishables()).toEqual([]);
  });

  it('a tournament gets its lowest boards, and any on which it is still being played', () => {
    const { id } = Object.assign(anEvent(4, 'knockout'), { boardCount: 2 });
    Object.assign(state.ui, { page: 'tournament-detail', tournamentId: id });
    // The boards come in descending order, so the lowest two must be found by sortOrder and not by
    // position. With a count of 2 that is b1 and b2; b4 is added for the match in progress on it,
    // and b3 is left out.
    const boards = [4, 3, 2, 1].map(sortOrder => ({ id: `b${sortOrder}`, label: '', status: 'active', sortOrder }));
    const matches = [{ id: 'm', revision: 1, status: 'in_progress', boardId: 'b4', eventKey: m22CurrentEventKey()! }];
    expect(m22EventBoards({ ...m22Remote(), boards, matches }).map(board => board.id)).toEqual(['b4', 'b2', 'b1']);
  });

  it('a match that was begun goes out, and comes back from a discard, with nothing played', async () => {
    const night = aLeagueNight([aStage('301:3', 'ab', { type: '101' })]);
    const match = night.matches[0]!;
    ops.startMatch(night, match);
    // The match now has a leg won, and the offer that follows must show none of it in its
    // template.
    win({ night, match });
    const [shared] = offered();
    const unplayed = { status: 'not-started', legs: [], legWins: { a: 0, b: 0 }, lastTransition: null, bestOf: 3 };
    expect(shared!.matchConfig!.template).toMatchObject(unplayed);
    hear('host', [shared!]);
    // The length is changed to 5 after the offer was heard, so the 3 expected at the end can only
    // come from restoring the shared template.
    match.bestOf = 5;
    await m22DiscardLeagueMatch(night, match);
    expect(match).toMatchObject({ ...unplayed, engine: null });
  });
});

it('an older answer never undoes a newer one, and the same one is not saved again', () => {
  const [match] = aLeagueNight([x01()]).matches;
  const [ready] = offered();
  hear('host', [claimedBy('board', ready!, 4)]);
  // The spy starts after the claim at revision 4 has been heard, so that first save is not
  // counted. Revision 3 must then cause none, and revision 5 exactly one.
  const save = vi.spyOn(ops, 'save');
  hear('host', [{ ...ready!, revision: 3 }]);
  expect(match).toMatchObject({ venueRevision: 4, venueBoardId: 'board-1', venueStatus: 'in_progress' });
  expect(save).not.toHaveBeenCalled();
  hear('host', [{ ...ready!, revision: 5, status: 'cancelled' }]);
  expect([match!.status, save.mock.calls.length]).toEqual(['cancelled', 1]);
  save.mockRestore();
});

it('each match of a tournament stands as the venue says, and its page is drawn anew when that changes', () => {
  const event = anEvent(8, 'knockout');
  Object.assign(state.ui, { page: 'tournament-detail', tournamentId: event.id });
  // Eight players give four first-round matches, one for each situation: free, claimed by a board,
  // claimed by the host itself, and waiting for approval.
  const [ready, taken, own, waiting] = offered() as [VenueMatch, VenueMatch, VenueMatch, VenueMatch];
  hear('host', [ready, taken, own, waiting]);
  const refresh = vi.spyOn(ops, 'm22RefreshRemoteView');
  const now = [
    ready,
    claimedBy('board', taken),
    claimedBy('host', own),
    { ...waiting, revision: 2, status: 'awaiting_approval' },
  ];
  // The same news is heard twice, yet the page may be refreshed only once, because the second time
  // no match changes.
  hear('host', now);
  hear('host', now);
  const [stage] = stagesOf(event);
  const told = matchesOf(event).map(match => rcTournamentMatchState(event, stage!, match).label);
  expect(told.slice(0, 4)).toEqual(['READY TO PLAY', 'IN PROGRESS', 'IN PROGRESS', 'AWAITING APPROVAL']);
  // The host's own running match comes before the free one as the next to play. These two are also
  // the only playable matches; the board's and the waiting one are not.
  const { awaitsHost, next } = eventFacts(event);
  expect([awaitsHost, next!.match.id]).toEqual([true, own.matchConfig!.localMatchId]);
  expect(rcTournamentPlayableMatches(event)).toHaveLength(2);
  expect(refresh).toHaveBeenCalledTimes(1);
  refresh.mockRestore();
});

it('the next match of a tournament is one whose players are free', () => {
  const event = anEvent(4, 'round-robin');
  const [first, ...others] = offered() as [VenueMatch, ...VenueMatch[]];
  hear('host', [claimedBy('board', first), ...others]);
  const { match } = eventFacts(event).next!;
  // The two matches together must name all four players once each. That holds only if the next
  // match has nobody from the one being played, since a shared player would appear twice and
  // another would be missing.
  expect([match.status, ...match.playerIds, ...matchesOf(event)[0]!.playerIds].sort()).toEqual([
    'not-started',
    ...event.playerIds!,
  ]);
});

describe('opening a shared match on a board', () => {
  let shared: VenueMatch;
  beforeEach(() => {
    aLeagueNight([x01('abcd', inTeams('ab', 'cd'))]);
    shared = offered()[0]!;
    // The device changes after the offer is made and before it is heard. The board thus knows the
    // match from the venue alone and has no night of its own, as the refusal tests check.
    aVenueDevice('board');
    hear('board', [shared]);
  });

  it('makes a copy under the board’s own ids, with its throwing order', () => {
    const { night, match } = take('board', shared);
    expect(night).toMatchObject({ id: `venue_night_${shared.id}`, mode: 'venue-board' });
    expect(night.hostParentNightId).toBeUndefined();
    // The sides ab and cd take turns, so the order is a, c, b, d, each under the board's prefix.
    expect(match.engine!.turnOrder!.map(slot => slot.playerId)).toEqual([...'acbd'].map(name => `board-${name}`));
    // No player id of the host may be left anywhere in the copy as a quoted value of its own.
    expect(JSON.stringify(match)).not.toMatch(/"[a-d]"/);
    const outcome = vq27Outcome(win({ night, match }), shared);
    // In a team match the side wins and no single player does. The rows give the legs: 1 for the
    // first side, 0 for the other.
    expect(outcome).toMatchObject({ winner: null, winnerSide: match.sides![0]!.id });
    expect(outcome.rows.map(row => [row.place, row.score])).toEqual([
      [1, '1'],
      [2, '0'],
    ]);
  });

  it.each<[string, Partial<VenueMatch>, object?]>([
    ['belongs to another board', { scoringOwnerDeviceId: 'other' }],
    ['belongs to another board', { boardId: null }],
    ['Scoring access could not be confirmed', {}, { claimStartBlocked: () => true }],
    ['Await host approval', { status: 'awaiting_approval' }],
    ['saved on the original scoring device', {}],
    ['Claim this match online', { status: 'ready' }, {}],
    ['Waiting for shared Players', { participantIds: ['shared-a', 'new'] }, { canInitializeClaim: () => true }],
  ])('is refused: %s', (message, change, client) => {
    // A row without a client leaves the global unstubbed, so a claim with no saved score here has
    // nobody to confirm that it may begin. Each row otherwise spoils one thing in a valid claim,
    // and a refusal must leave no night behind.
    if (client) withClient(client);
    expect(m22OpenRemoteMatch({ ...claimedBy('board', shared), ...change })).toBe(false);
    expect(toast).toHaveBeenLastCalledWith(expect.stringContaining(message), 'bust');
    expect(state.nights).toEqual([]);
  });

  it.each<[string, number, boolean, boolean, boolean, number]>([
    ['the same attempt resumes, claimed or not', 2, true, true, true, 1],
    ['a later revision resumes without a new start', 9, false, false, true, 1],
    ['a new start that was not asked for keeps the saved score', 9, false, true, false, 1],
    ['a new claim begins anew', 9, true, true, true, 0],
  ])('with a saved score: %s', (_what, revision, newClaim, acknowledged, opens, visits) => {
    // The saved score is one visit of 45, made at revision 2. The columns are the revision now
    // heard, whether a new claim is asked for, whether the client allows a start, whether it
    // opens, and the visits left.
    enterVisit(take('board', shared).match, 45);
    withClient({ canInitializeClaim: () => acknowledged });
    expect(m22OpenRemoteMatch(claimedBy('board', shared, revision), { newClaim })).toBe(opens);
    // There is one night in each case: a new start replaces the old attempt and does not add a
    // second. Only revision 9 with both a new claim and the client's leave brings the visits to 0.
    expect([state.nights.length, openMatch()!.engine!.visits]).toMatchObject([1, { length: visits }]);
  });

  it('uses the right to begin only once the attempt is stored', () => {
    const matchClaimInitialized = vi.fn();
    withClient({ canInitializeClaim: () => true, matchClaimInitialized });
    // Only the first save fails. The error must reach the caller, with the new night taken back
    // and the client not told that the claim was used, so the same claim can be opened again
    // later.
    vi.spyOn(ops, 'save').mockImplementationOnce(() => {
      throw new Error('No room');
    });
    expect(() => m22OpenRemoteMatch(claimedBy('board', shared))).toThrow('No room');
    expect([state.nights, matchClaimInitialized.mock.calls]).toEqual([[], []]);
  });

  it.each([
    ['leads away from it', 'leagues', () => undefined],
    ['leaves a Golf game of its own alone', 'current', () => startGolf('2026-02-01', ['board-c', 'board-d'])],
  ])('a cancellation %s', (_what, page, playOn) => {
    take('board', shared);
    // The second row starts a Golf game after the shared match was opened. The cancellation must
    // then leave that game and its page standing, while the first row has nothing left open and
    // ends on the leagues page.
    const game = playOn();
    hear('board', [{ ...claimedBy('board', shared, 4), status: 'cancelled' }]);
    expect([state.ui.page, openMatch() ?? activeGolf(), state.currentNightId]).toEqual([page, game, null]);
  });

  it('confirms at the revision that it was opened at', () => {
    const match = win(take('board', shared));
    // Revision 6 arrives after the last throw. The match takes it as its venue revision, but the
    // confirmation still expects 2, the revision under which the score was made.
    hear('board', [claimedBy('board', shared, 6)]);
    official(match);
    expect([match.venueRevision, match.vqQuickConfirmed?.expectedRevision]).toEqual([6, 2]);
  });
});

it.each(['league', null])(
  'the host’s start of a published match (event %s) is sent to the host itself, and opens a copy',
  async event => {
    const night = aLeagueNight([x01()]);
    const [shared] = offered();
    // Deleting the key gives the second run a match that belongs to no event; both runs must end
    // alike.
    if (!event) delete shared!.eventKey;
    hear('host', [shared!]);
    withClient({ dispatchMatch: async () => claimedBy('host', shared!) });
    // The start returns false because the match is not begun in the host's night. The claim is
    // answered asynchronously, so the copy shows up later as a second night, and the original
    // match stays unstarted.
    expect(ops.startMatch(night, night.matches[0]!)).toBe(false);
    await vi.waitFor(() => expect(state.nights[1]).toMatchObject({ hostParentNightId: night.id }));
    expect([night.matches[0]!.status, openMatch()!.status]).toEqual(['not-started', 'in-progress']);
  },
);

describe('an official result', () => {
  function played() {
    // Keeps the host's document aside while the board plays, then puts it back, so the result
    // reaches a host that has seen none of the scoring.
    const [host, night] = [state, aLeagueNight([x01()])];
    const matches = offered();
    aVenueDevice('board');
    const result = official(win(take('board', matches[0]!)));
    replaceState(host);
    hear('host', matches, [result]);
    return { night, match: night.matches[0]!, result, record: result.resultPayload!.match as MatchRecord };
  }

  it('is taken once a revision, and is stored once', () => {
    const { night, match, result, record } = played();
    const applies = (change: object) => m22ApplyRemoteResults([{ ...result, ...change }]);
    // In turn: not yet approved, taken, the same revision again, and another result id with a
    // higher revision. Only the second changes anything.
    expect([{ approvalState: 'awaiting_approval' }, {}, {}, { id: 'other', revision: 2 }].map(applies)).toEqual([
      false,
      true,
      false,
      false,
    ]);
    // The engine state may occur once in the stored document, so the result and the match must not
    // both keep a copy of it.
    expect(JSON.stringify(state).match(/"engine":\{/g)).toHaveLength(1);
    night.status = 'complete';
    // The record is the object inside the result, so changing it alters what the next call
    // delivers. The board's id for the winner must arrive as the host's "b", and the completed
    // night must be ranked anew.
    Object.assign(record, { winnerId: 'board-b', result: null });
    expect([applies({ revision: 2 }), match.winnerId]).toEqual([true, 'b']);
    expect(night.results).toMatchObject([{ playerId: 'b', displayOrder: 1 }, { displayOrder: 2 }]);
  });

  it('of other rules says so once, and is taken when it fits', () => {
    const { match, result, record } = played();
    record.outMode = 'straight';
    // The first call reports a change because the error is noted on the match; the second finds
    // the same error there and reports none.
    expect([m22ApplyRemoteResults([result]), m22ApplyRemoteResults([result])]).toEqual([true, false]);
    expect(match).toMatchObject({
      status: 'not-started',
      vqResultReconciliationError: 'The result changed an assigned game option.',
    });
    record.outMode = 'double';
    // The revision is the same as before, so a refused result must not count as taken. Once the
    // option fits again, it goes in and the error is cleared.
    m22ApplyRemoteResults([result]);
    expect([match.status, match.vqResultReconciliationError]).toEqual(['completed', undefined]);
  });
});
