/*
 * Runs whole nights through the real modules, with the dialog and the toast replaced by mocks, and
 * checks standings, ties, closing, shared nights and play. A test builds a night from stages,
 * enters results either by awarding a winner or by throwing darts, then calls the operation and
 * reads the records or the markup it gives. The tests share the global document, which is set up
 * anew before each of them. A night counts as shared once a stubbed sync client gives it a
 * canonical id. Refusals are checked against a snapshot of the whole document.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { seasonFor, today } from '../../core/clock';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';
import { commit, settle } from '../../data/save';
import { prepareCorrection } from '../../domain/match/taking-back/corrections';
import { reopenRecord, reopenStage } from '../../domain/match/taking-back/reopen';
import { vq46SheetDefault, vq46SheetPlans } from '../../domain/nights/scoresheet/lineup';
import { startGolfStage } from '../../games/golf/start';
import { x01Engine } from '../../games/x01/engine';
import { enterDart, enterFinish, enterVisit } from '../../games/x01/entry';
import { DEFAULT_LEAGUE_ID } from '../../intake/defaults/initial';
import '../../games/x01/family';
import { rewindToVisit } from '../../games/x01/history/replay';
import { changeX01Visit } from '../../games/x01/play';
import { leagueContinuation } from '../../match-end/leaving/continue';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import '../../match-end/again/protection';
import { aMatch, aNight } from '../../testing/documents';
import { aLeagueNight, aStage, award, inGroups, inTeams, useLeague } from '../../testing/nights';
import { vq55LocalTonight } from '../../venue/panels/local';
import { m22Remote } from '../../venue/record';
import '../../venue/panels/panel';
import { vq116ChangeNight } from './administration';
import { askToCloseNight, closeNight } from './closing/close';
import { vantorCompletePanel } from './closing/complete-panel';
import { ensureTieGroups, moveTieFirst } from './closing/ties';
import './index';
import { ui652LeagueAction } from './next-action';
import { vq116NightControls } from './night-controls';
import { renderLeagueNight } from './page';
import { setStageTeams } from './planning/team-stage';
import { startAfterBull } from './scoresheet-play';
import { liveStandings } from './standings/standings';
import { standingsTable } from './standings/table';

// Vitest hoists these mocks above the imports, so the modules under test get them as well. Tests
// read the text of a dialog or toast from the last call.
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../../page/toast', () => ({ toast: vi.fn() }));

// The `void` matters: Vitest would take a function returned from this hook for a cleanup and call
// it after the test.
beforeEach(() => void useLeague());
afterEach(() => vi.unstubAllGlobals());

/** A round robin whose matches go, in their order, to the letters of `winners`; a dot is a match still to play. */
function played(players: string, winners: string, options = {}): NightRecord {
  // For four players the order of matches is ab, ac, ad, bc, bd, cd, so 'aadbbc' gives a and b two
  // wins each, c and d one each.
  const night = aLeagueNight([aStage('501:1', players)], options);
  for (const [place, winner] of [...winners].entries()) if (winner !== '.') award(night.matches[place]!, winner);
  return night;
}

/**
 * Fits a match over 301 only: 301 - 180 leaves 121, the opponent scores 0, and 121 ends the leg on
 * a double with the third dart. The first thrower therefore wins, with one 180, one score over 100
 * and a high checkout.
 */
function winByDarts(night: NightRecord, match: MatchRecord): void {
  ops.startMatch(night, match);
  for (const total of [180, 0, 121]) enterVisit(match, total);
  enterFinish(night, match, 'DOUBLE', 3);
  commit();
}

/**
 * Writes a row as player, shared place and points: 'b1:4' is b, level at place 1, with 4 points.
 */
const places = (night: NightRecord) =>
  liveStandings(night)
    .map(row => `${row.playerId}${row.sharedPlacement}:${row.seasonPoints}`)
    .join(' ');

/**
 * Holds that a refusal leaves no trace in the document.
 */
async function expectRefused(work: () => unknown, message: string): Promise<void> {
  // Pending work is finished first; otherwise it could alter the document between the two
  // snapshots and look like an effect of the refused call.
  settle();
  const before = JSON.stringify(state);
  // The async wrapper turns a synchronous throw into a rejection, so one helper serves both kinds
  // of work. The message need only be a part of the error's text.
  await expect(async () => work()).rejects.toThrow(message);
  expect(JSON.stringify(state)).toBe(before);
}

describe('standings', () => {
  // Four players get 4, 3, 2 and 1 points by place. Players who are level all take the points of
  // their shared place, and the next place is skipped: two at place 1 get 4 each, and the two
  // behind them stand at 3 with 2 each. A standalone night ranks in the same way but gives no
  // points.
  it.each([
    ['aadbbc', {}, 'a1:4 b1:4 c3:2 d3:2'],
    ['bcdcdd', {}, 'd1:4 c2:3 b3:2 a4:1'],
    ['bcdcdd', { nightType: 'standalone' }, 'd1:0 c2:0 b3:0 a4:0'],
  ])('of %s %o', (winners, options, expected) => {
    expect(places(played('abcd', winners, options))).toBe(expected);
  });

  it('credit a side to all its members, and nothing of a shared result that is not confirmed', () => {
    const night = aLeagueNight([aStage('501:3', 'abc', inTeams('ab', 'c'))]);
    const [match] = night.matches;
    // Legs end 2 to 1 for the side of a and b, so both members show the full win, while c has a
    // leg difference of 1 - 2 = -1.
    award(match!, 'c', 1);
    award(match!, 'a', 2);
    const winner = { totalMatchWins: 1, teamMatchWins: 1, teamLegsWon: 2, legsAgainst: 1, losses: 0 };
    expect(liveStandings(night)).toMatchObject([winner, winner, { losses: 1, legDifference: -1 }]);
    match!.venueCanonicalId = 'shared';
    expect(liveStandings(night)).toMatchObject(Array(3).fill({ matchesPlayed: 0, legsWon: 0 }));
  });

  // Player a wins both matches, yet has one leg: that of the 501.
  it('count no leg of a single game of Cricket, also where the host has entered one', () => {
    const night = aLeagueNight([aStage('cricket:1', 'ab'), aStage('501:1', 'ab')]);
    for (const match of night.matches) award(Object.assign(match, { vqManualHostResult: true }), 'a');
    expect(liveStandings(night)).toMatchObject([{ legsWon: 1 }, { legsAgainst: 1 }]);
  });

  // Only the fifth of five stages is played. The table has columns for the first three stages in
  // any case, leaves out the fourth, which nobody has won, and shows the fifth.
  it('count high scores, and show a later stage once it has a winner', () => {
    const night = aLeagueNight(Array(5).fill(aStage('301:1', 'ab')));
    winByDarts(night, night.matches[4]!);
    const rows = liveStandings(night);
    expect(rows[0]).toMatchObject({ scores180: 1, scores100: 1, checkout60: 1, otherStageWins: 1 });
    expect(String(standingsTable(rows)).match(/>S\d</g)).toEqual(['>S1<', '>S2<', '>S3<', '>S5<']);
  });
});

describe('ties', () => {
  // Player b is missing from the display order 'cad' and is added at its end, giving 'cadb'.
  // Moving b to the front of its tie swaps only the places held by a and b, so the result is
  // 'cbda', and c and d stay where they were.
  it('move within their own positions, a late arrival included', () => {
    const night = played('abcd', 'aadbbc');
    night.displayOrder = [...'cad'];
    expect(ensureTieGroups(night).map(row => row.playerId)).toEqual([...'abcd']);
    moveTieFirst(night, night.tieGroups![1]!, 'b');
    expect([night.displayOrder, places(night)]).toEqual([[...'cbda'], 'b1:4 a1:4 c3:2 d3:2']);
  });

  // At first a, b and d are level with two wins each. The correction gives the last match to c,
  // which leaves a and b level at place 1, and c and d at place 3. A recorded winner a is still in
  // the upper tie and stays; d has left it, so that tie has no winner again.
  it.each([
    ['a', 'a'],
    ['d', null],
  ])('after a correction have ids of their own, and keep a winner %s only while tied', (recorded, kept) => {
    const night = played('abcd', 'aadb..');
    award(night.matches[4]!, 'b');
    award(night.matches[5]!, 'd');
    ensureTieGroups(night);
    night.tieGroups![0]!.winnerId = recorded;
    award(night.matches[5]!, 'c');
    ensureTieGroups(night);
    expect(night.tieGroups).toMatchObject([
      { id: 'tie_0', sharedPlacement: 3, winnerId: null },
      { id: 'tie_1', sharedPlacement: 1, winnerId: kept },
    ]);
  });
});

describe('the end of a night', () => {
  // The third match, b against c, is open. Closing refuses it as unfinished, and once it has been
  // started, concluding is refused too, with a message of its own.
  it('is refused while a match is to be played, or being played', async () => {
    const night = played('abc', 'aa');
    await expectRefused(() => closeNight(night), 'Finish or cancel every match before closing the night.');
    ops.startMatch(night, night.matches[2]!);
    await expectRefused(() => vq116ChangeNight(night, 'conclude'), 'Finish the current match');
  });

  // Both ways to an end are tried: concluding with the match still open, and closing after it was
  // cancelled. Either night is complete with an empty list of results.
  it('gives nobody a point where nothing was played', async () => {
    const [concluded, closed] = [played('ab', ''), played('ab', '')];
    await vq116ChangeNight(concluded, 'conclude');
    closed.matches[0]!.status = 'cancelled';
    closeNight(closed);
    expect([concluded, closed]).toMatchObject(Array(2).fill({ status: 'complete', results: [] }));
  });

  it('leads Records to its league, unless they show all play', () => {
    // Closing moves the Records filter from another league to the night's own, since the night
    // would be hidden there; a filter on all play shows it already and stays.
    const sourceAfter = (recordsLeague: string) => {
      Object.assign(state.ui, { recordsLeague });
      closeNight(played('ab', 'a'));
      return state.ui.recordsLeague;
    };
    expect([sourceAfter('another'), sourceAfter('all')]).toEqual([DEFAULT_LEAGUE_ID, 'all']);
  });

  it('is in the list of History, also in the first hour of a new season', () => {
    const current = seasonFor(today()).key;
    // The History filter stands on today's season. A night that began in an earlier season would
    // drop out of that list, so closing it widens the filter to 'all'; a night of the current
    // season leaves it alone.
    const seasonAfter = (begun: string) => {
      state.ui.historySeason = current;
      closeNight(Object.assign(played('ab', 'a'), { season: seasonFor(begun) }));
      return state.ui.historySeason;
    };
    expect([seasonAfter('2025-12-31'), seasonAfter(today())]).toEqual(['all', current]);
  });

  // One of three 301 matches is played, and the Golf stage is not begun. Both stages end as
  // cancelled and not played, but the results hold just the one loss that was really thrown.
  it('by conclusion invents no loss, and reopening lets its matches be played on', async () => {
    const night = aLeagueNight([aStage('301:1', 'abc'), aStage('golf', 'abc')]);
    winByDarts(night, night.matches[0]!);
    await vq116ChangeNight(night, 'conclude');
    expect(night.results!.map(row => row.losses)).toEqual([0, 1, 0]);
    expect(ui652LeagueAction(night)?.kind).toBe('view');
    expect(night.stagePlans).toMatchObject(Array(2).fill({ status: 'cancelled', notPlayed: true }));
    reopenRecord(night);
    const [match] = night.matches;
    // Changing the third visit, the 121 that won the match, puts the match back in progress.
    // Starting it again then returns undefined, not the `false` of a refusal, and the other two
    // matches stay cancelled.
    changeX01Visit(night, match!, x01Engine(match!).visits[2]!.id);
    expect([night.currentMatchId, ops.startMatch(night, match!)]).toEqual([match!.id, undefined]);
    expect(night.matches.map(({ status }) => status)).toEqual(['in-progress', 'cancelled', 'cancelled']);
  });

  // With one win each, a and b are level and b is recorded as winner. The award gives a a second
  // win behind the back of the tie groups, so concluding has to work them out anew.
  it('by conclusion forgets a tie-break whose players are level no more', async () => {
    const night = played('abc', 'a.b');
    ensureTieGroups(night);
    night.tieGroups![0]!.winnerId = 'b';
    award(night.matches[1]!, 'a');
    await vq116ChangeNight(night, 'conclude');
    expect(night.tieGroups).toEqual([]);
  });

  it('by conclusion is lifted through its Golf game too, unless the night is shared', () => {
    const night = aLeagueNight([aStage('golf', 'ab')]);
    const game = startGolfStage(night, 1)!;
    // The conclusion is set again in each round: without a canonical id reopening the stage lifts
    // it, with one it stays.
    for (const canonicalId of [null, 'shared']) {
      vi.stubGlobal('VqM22Sync', { nightSyncEntry: () => ({ canonicalId }) });
      reopenStage(game, Object.assign(night, { vqConcluded: true }));
      expect(night.vqConcluded).toBe(Boolean(canonicalId));
    }
  });

  it('waits for results that await approval', () => {
    const night = played('ab', 'a');
    expect(String(vantorCompletePanel(night))).toContain('READY TO FINISH');
    // The waiting result is tied to this night by its event key, not by a match record: the
    // night's own match is already finished.
    Object.assign(m22Remote(), { matches: [{ status: 'awaiting_approval', eventKey: `league:${night.id}` }] });
    expect(String(vantorCompletePanel(night))).toMatch(/RESULTS TO REVIEW.*finish-night disabled/s);
    // Confirming is answered with yes, so it is the waiting result, and not the host, that keeps
    // the night active.
    vi.stubGlobal('confirm', () => true);
    askToCloseNight(night);
    expect([night.status, vi.mocked(toast).mock.lastCall?.[0]]).toEqual(['active', expect.stringMatching(/^Approve/)]);
  });

  // Golf adds no entry to the night's matches, so finished matches alone do not prove that the
  // night is done; the status of the stage plan counts too. Once both stages are done, the page
  // has exactly one primary button.
  it('is not called ready while Golf is to be played, and then has one main button', () => {
    const night = aLeagueNight([aStage('501:1', 'ab'), aStage('golf', 'ab')]);
    award(night.matches[0]!, 'a');
    expect(String(vantorCompletePanel(night))).toContain('FINISH NIGHT');
    expect(String(vantorCompletePanel(night))).not.toMatch(/Night complete|READY TO FINISH|✓|primary/);
    night.stagePlans![1]!.status = 'completed';
    expect(String(renderLeagueNight(night)).match(/class="primary"[^>]*/g)).toEqual([
      'class="primary" id="complete-night"',
    ]);
  });

  // Concluding leaves the group of c and d without a result. After reopening, closing must still
  // succeed, and the count of two matches shows that no final was added.
  it('can be reached again after a conclusion has cut its groups short', async () => {
    const night = aLeagueNight([aStage('501:1', 'abcd', inGroups('ab', 'cd'))]);
    award(night.matches[0]!, 'a');
    await vq116ChangeNight(night, 'conclude');
    reopenRecord(night);
    closeNight(night);
    expect([night.status, night.matches.length, night.results![0]!.playerId]).toEqual(['complete', 2, 'a']);
  });
});

describe('a shared night', () => {
  // Each call replaces the whole client, so methods given by an earlier call are gone.
  const share = (client: object) =>
    vi.stubGlobal('VqM22Sync', { nightSyncEntry: () => ({ canonicalId: 'shared' }), ...client });
  const refuse = () => Promise.reject(new Error('Offline.'));

  // A rejected call must leave the local night as it was, for a change of the night as for one of
  // its teams. Results that are still syncing block a pause as well. Only after the backend has
  // answered are the teams applied, together with its revision 7.
  it('changes only with the backend', async () => {
    const night = played('abc', '');
    share({ changeNightLifecycle: refuse, replaceUpcomingStage: refuse });
    await expectRefused(() => vq116ChangeNight(night, 'pause'), 'Offline.');
    await expectRefused(() => setStageTeams(night.id, 1, [['a'], ['b', 'c']]), 'Offline.');
    share({ nightAdminPending: () => true });
    await expectRefused(() => vq116ChangeNight(night, 'pause'), 'Results are still syncing.');
    share({ replaceUpcomingStage: async () => ({ revision: 7 }) });
    await setStageTeams(night.id, 1, [['a'], ['b', 'c']]);
    expect(night).toMatchObject({ vqConfigurationRevision: 7, matches: [{ playMode: 'teams' }] });
  });

  it('has no controls on a device that may not manage it', () => {
    const night = played('ab', '');
    // The entry is matched by the canonical id 'shared', not by the night's local id.
    share({ recoveryState: () => ({ nights: [{ id: 'shared', canManage: false }] }) });
    expect(String(vq116NightControls(night))).toBe('');
  });
});

describe('playing', () => {
  it('a stage goes to teams and back, never with an empty team', async () => {
    const night = played('abc', '');
    await expectRefused(
      () => setStageTeams(night.id, 1, [[...'abc'], []]),
      'Choose at least one player for each team.',
    );
    await setStageTeams(night.id, 1, [['a'], ['b', 'c']]);
    // Passing null removes the teams, and the three single matches of a, b and c are made again.
    await setStageTeams(night.id, 1, null);
    expect([night.matches.length, night.stagePlans![0]!.teamSetup]).toEqual([3, undefined]);
  });

  it('a stage in groups goes to teams, which end them', async () => {
    const night = aLeagueNight([aStage('501:1', 'abcd', inGroups('ab', 'cd'))]);
    // On a stage without teams, null must not touch its groups. Real teams do remove them, and the
    // two group matches become one team match.
    await setStageTeams(night.id, 1, null);
    expect(night.stagePlans![0]!.vq46Groups).toBeDefined();
    await setStageTeams(night.id, 1, [
      ['a', 'b'],
      ['c', 'd'],
    ]);
    expect([night.matches.length, night.stagePlans![0]!.vq46Groups]).toEqual([1, undefined]);
  });

  it('Golf waits for its stage, and for the end of a pause', async () => {
    const night = aLeagueNight([aStage('501:1', 'ab'), aStage('golf', 'ab')]);
    await expectRefused(() => startGolfStage(night, 2), 'Complete Stage 1 first.');
    // Stage 1 is still open here, yet the message is about the pause, so the pause is checked
    // before the order of stages.
    await vq116ChangeNight(night, 'pause');
    await expectRefused(() => startGolfStage(night, 2), 'Resume this night before starting a stage.');
  });

  // With two matches left there is a choice to make, so the next action only leads to the night.
  // With one left it names that match, and with none left the night is complete.
  it.each([
    ['a..', 'context', 'context'],
    ['aa.', 'match', 'next'],
    ['aab', 'complete', 'complete'],
  ])('after %s the next action is %s', (winners, action, continuation) => {
    const night = played('abc', winners);
    expect([ui652LeagueAction(night)?.kind, leagueContinuation(night, night.matches[0]).kind]).toEqual([
      action,
      continuation,
    ]);
  });

  // Player b is in both stages. While b plays in stage 2, that match can be continued and the open
  // match of stage 1 is shown as waiting.
  it('a match of a later stage stays in reach when an earlier one is corrected', () => {
    const night = aLeagueNight([aStage('501:1', 'ab'), aStage('501:1', 'bc')]);
    ops.startMatch(night, night.matches[1]!);
    expect(String(vq55LocalTonight(night))).toMatch(/CONTINUE MATCH.*Waiting for player/s);
  });

  // The group of c alone plays no match, so the win of a at once gives a final between a and c.
  // That final has been started but holds no score, so the correction may remove it along with its
  // finalists. When b is awarded the match instead, the final is made again with b and c.
  it('until its final has a score, a group match is corrected and the final made anew', () => {
    const night = aLeagueNight([aStage('301:1', 'abc', inGroups('ab', 'c'))]);
    const [match] = night.matches;
    winByDarts(night, match!);
    ops.startMatch(night, night.matches[1]!);
    expect(prepareCorrection(night, match!)).toBe(true);
    expect([night.matches.length, night.stagePlans![0]!.vq46Groups!.finalists]).toEqual([1, undefined]);
    award(match!, 'b');
    settle();
    expect(night.matches[1]).toMatchObject({ vq46Final: true, playerIds: ['b', 'c'], status: 'not-started' });
  });

  it('a visit of a group match cannot be changed once the final is played', () => {
    const night = aLeagueNight([aStage('301:1', 'abc', inGroups('ab', 'c'))]);
    const [match] = night.matches;
    winByDarts(night, match!);
    const final = night.matches.at(-1)!;
    ops.startMatch(night, final);
    // One visit in the final is enough to protect the group match: changing a visit and starting
    // the match again each bring a dialog, and the match stays completed.
    enterVisit(final, 60);
    changeX01Visit(night, match!, x01Engine(match!).visits[0]!.id);
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('Playoff already created');
    expect([ops.startMatch(night, match!), match!.status]).toEqual([false, 'completed']);
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('Group result protected');
  });

  // Eleven visits of three darts give the starting side six and the other side five. The starter
  // opens with a double on the first dart, while the other side throws only singles and stays
  // closed until the starter's sixth scoring visit is over.
  it('a refused start forgets the bull; six scoring visits of the team 1001 open the other side', async () => {
    const night = aLeagueNight(vq46SheetPlans(vq46SheetDefault([...'abcdef'], [...'ghijkl'])));
    const match = night.matches[0]!;
    night.vqPaused = true;
    await expectRefused(() => startAfterBull(night, match, 'away'), 'Resume this night');
    night.vqPaused = false;
    startAfterBull(night, match, 'away');
    // Read through the sides, so index 0 is the side that won the bull and index 1 the other.
    const opened = () => match.sides!.map(side => x01Engine(match).opened[side.id]);
    for (let dart = 0; dart < 11 * 3; dart += 1) {
      expect(opened()[1]).toBe(false);
      enterDart(night, match, dart ? 'S' : 'D', 1);
    }
    expect(opened()).toEqual([true, true]);
    for (let dart = 0; dart < 3; dart += 1) enterDart(night, match, 'S', 20);
    // The other side scored nothing while closed: its first counted visit of 3 × 20 leaves 1001 -
    // 60 = 941.
    expect(x01Engine(match).visits.at(-1)!.remainingAfter).toBe(941);
    // Taking back the twelfth visit keeps both sides open; taking back the eleventh, the starter's
    // sixth, closes the other side again.
    rewindToVisit(match, x01Engine(match).visits.at(-1)!);
    expect(opened()).toEqual([true, true]);
    rewindToVisit(match, x01Engine(match).visits.at(-1)!);
    expect(opened()).toEqual([true, false]);
  });

  it('a scoring tap reads no closed night and counts no standings', () => {
    const closed = played('ab', 'a');
    closeNight(closed);
    const night = aLeagueNight([aStage('501:1', 'abc')]);
    ops.startMatch(night, night.matches[0]!);
    const read = vi.fn();
    for (const [record, name] of [
      [closed, 'matches'],
      [closed, 'stagePlans'],
      [night, 'displayOrder'],
    ] as const) {
      // The getter records any read of these fields. Being not enumerable, they are passed over
      // when the document is serialised, so only a direct read counts.
      Object.defineProperty(record, name, { get: read, enumerable: false });
    }
    enterVisit(night.matches[0]!, 60);
    // Writing the document reads all of it; what runs before that must not.
    settle();
    expect(read).not.toHaveBeenCalled();
  });
});

// Neither the night nor its players x and y are in the document. The match counts in the total but
// is neither ready nor in progress, the roster leaves out the unknown x, and calls without a night
// give empty answers instead of throwing.
it('a night that is in no document, with strangers and an unknown game, can be read', () => {
  const stagePlans = [{ number: 1, type: 'round-robin', participantIds: ['x', 'y'] }] as never;
  const matches = [aMatch('m', { playerIds: ['x', 'y'], status: 'awaiting_approval' as never })];
  const night = aNight('made', matches, { mode: 'league', stagePlans, participantIds: ['x', 'a'] });
  const text = String(renderLeagueNight(night)).replace(/<[^>]*>/g, '');
  expect(text).toContain('Unknown player vs Unknown player');
  const { summary, stages, roster } = (Vq.Shell as { LeagueNight: Record<string, (night?: NightRecord) => unknown> })
    .LeagueNight;
  expect(summary!(night)).toMatchObject({ playerIds: ['x', 'a'], matchCounts: { total: 1, ready: 0, inProgress: 0 } });
  expect([stages!(night), roster!(night)]).toMatchObject([[{ matchIds: ['m'] }], [{ stableKey: 'a' }]]);
  expect([summary!(), stages!(), roster!()]).toEqual([null, [], []]);
});
