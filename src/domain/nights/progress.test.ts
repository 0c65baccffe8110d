/*
 * Checks which matches of a league night may start, and when the night is over. Plain rows go to
 * the scheduling rule first, for its verdict alone; then nights are played by awarding results,
 * and the fixtures on offer are read between the steps. The last cases play two groups and follow
 * their leaders into a final, which is made by itself or waits for the host's choice.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import '../../games/x01/family';
import { aLeagueNight, aStage, award, inGroups, useLeague } from '../../testing/nights';
import { resolveFinal, vq46MakeFinal } from './group-final';
import { vq46Leaders } from './groups';
import { allNightDone, leaguePlayableFixtures, stageUnlocked, syncNightStages } from './progress';
import { type SchedulingRow, VqNightScheduling } from './scheduling';

// Vitest runs a function returned from `beforeEach` as a cleanup, so `void` drops whatever
// `useLeague` returns.
beforeEach(() => void useLeague());

const playable = (night: NightRecord) => leaguePlayableFixtures(night).map(({ m }) => m.playerIds.join(''));

describe('scheduling', () => {
  const row = (stage: number, players: string, status = 'not-started', more = {}): SchedulingRow => ({
    id: `${stage}${players}`,
    stage,
    players: [...players],
    status,
    ...more,
  });
  const plans = [
    { number: 2, type: '501' },
    { number: 3, type: 'Semi-Knockout' },
    { number: 5, requiresPreviousResults: true },
  ];

  // A reserved match takes up a board like a running one, and 2.5 boards do not allow a second
  // match, while the text '2' does. The two rows for b and c share the id 1bc: the completed one
  // counts, which frees b and the only board. Stage 2 has to wait for c and d, who could start,
  // but not for c and e, since c is already playing.
  it.each<[string | null, SchedulingRow | null, SchedulingRow[], unknown]>([
    ['match_not_found', null, [], 2],
    ['match_not_ready', row(1, 'ab', 'completed'), [], 2],
    ['boards_busy', row(1, 'ab'), [row(1, 'cd', 'in_progress'), row(1, 'ef', 'ready', { reserved: 'phone' })], 2],
    ['boards_busy', row(1, 'ab'), [row(1, 'cd', 'in-progress')], 2.5],
    [null, row(1, 'ab'), [row(1, 'cd', 'in-progress'), row(1, 'ae', 'cancelled', { board: 'one' })], '2'],
    ['players_busy', row(1, 'ab'), [row(1, 'bc', 'awaiting_approval')], 4],
    [null, row(1, 'ab'), [row(1, 'bc', 'in-progress'), row(1, 'bc', 'completed')], 1],
    ['earlier_match_ready', row(2, 'ab'), [row(1, 'cd')], 2],
    [null, row(2, 'ab'), [row(1, 'cd', 'in-progress'), row(1, 'ce')], 2],
    ['stage_locked', row(3, 'ab'), [row(2, 'cd', 'in-progress')], 2],
    ['stage_locked', row(4, 'ab'), [row(3, 'cd', 'in-progress')], 2],
    ['stage_locked', row(5, 'ab'), [row(4, 'cd', 'in-progress')], 2],
  ])('%s for %o', (reason, match, matches, boardCount) => {
    const verdict = VqNightScheduling.evaluate({ match, matches, boardCount, allowStageOverlap: true, plans });
    expect(verdict).toEqual(reason ? { ok: false, reason } : { ok: true });
  });
});

describe('a night', () => {
  it('in sequence offers a whole stage at once, and the next when it is done', () => {
    const night = aLeagueNight([aStage('501:1', 'abc'), aStage('301:1', 'de'), aStage('501:1', 'a')], {
      boardCount: 1,
    });
    // Without overlap neither the single board nor the shared players narrow the offer.
    expect(playable(night)).toEqual(['ab', 'ac', 'bc']);
    award(night.matches[0]!, 'a');
    award(night.matches[1]!, 'a');
    night.matches[2]!.status = 'cancelled';
    expect([playable(night), night.stage]).toEqual([['de'], 2]);
    award(night.matches[3]!, 'd');
    // The third stage has one player and so no match: nothing is left to play, yet the night does
    // not count as done.
    expect([playable(night), allNightDone(night)]).toEqual([[], false]);
  });

  it('with overlap starts the next stage on a free board, and refuses what must wait', () => {
    const stages = [aStage('501:1', 'abc'), aStage('301:1', 'de'), aStage('golf', 'fg')];
    const night = aLeagueNight(stages, { boardCount: 2, allowStageOverlap: true });
    expect(playable(night)).toEqual(['ab', 'ac', 'bc']);
    ops.startMatch(night, night.matches[0]!);
    // The running match stays on offer. With a and b busy, c has no free opponent, so the second
    // board goes to stage 2.
    expect(playable(night)).toEqual(['ab', 'de']);
    expect(stageUnlocked(night, night.stagePlans![2]!)).toBe(false);
    const before = JSON.stringify(state);
    expect(() => ops.startMatch(night, night.matches[1]!)).toThrow('Wait for a free board and free players.');
    expect(JSON.stringify(state)).toBe(before);
  });

  it.each([
    ['vqPaused', 'Resume this night before starting a match.'],
    ['vqConcluded', 'This night has concluded.'],
  ])('that is %s starts nothing', (flag, message) => {
    const night = Object.assign(aLeagueNight([aStage('501:1', 'ab')]), { [flag]: true });
    expect(playable(night)).toEqual([]);
    expect(() => ops.startMatch(night, night.matches[0]!)).toThrow(message);
    expect(state.ui.nightMatchId).toBeNull();
  });
});

describe('two groups', () => {
  /** In the first group everyone wins once; `legs` are those of the first match's winner. */
  function playedGroups(legs: number, playoff = true) {
    const night = aLeagueNight([aStage('501:1', 'abcd', inGroups('abc', 'd', playoff))]);
    // The matches are ab, ac and bc, won by a, c and b. With 2 legs in the first, a has a leg
    // difference of 2 - 1 = 1, c has 0 and b has -1, so a leads; with 1 leg all three stand at 0.
    for (const [place, winner] of [...'acb'].entries()) award(night.matches[place]!, winner, place ? 1 : legs);
    return { night, plan: night.stagePlans![0]! };
  }

  it('send their leaders to one final, a group of one without a win', () => {
    const { night, plan } = playedGroups(2);
    syncNightStages(night);
    // The second run must not add another final.
    syncNightStages(night);
    expect(night.matches.slice(3)).toMatchObject([{ vq46Final: true, playerIds: ['a', 'd'], order: 4 }]);
    expect([plan.status, allNightDone(night)]).toEqual(['in-progress', false]);
  });

  it('wait for the host when their leaders are level', () => {
    const { night, plan } = playedGroups(1);
    syncNightStages(night);
    expect([plan.status, vq46Leaders(night, plan, 'a'), allNightDone(night)]).toEqual([
      'awaiting-playoff',
      [...'abc'],
      false,
    ]);
    // d does not lead group a, so naming him makes no final. Group b needs no choice, as d is its
    // only leader.
    expect(vq46MakeFinal(night, plan, { a: 'd' })).toBe(false);
    expect(vq46MakeFinal(night, plan, { a: 'c' })).toBe(true);
    expect(plan.vq46Groups!.finalists).toEqual({ a: 'c', b: 'd' });
    expect([resolveFinal(night, plan, { a: 'd' }), resolveFinal(night, plan, { a: 'b' })]).toEqual([false, true]);
    expect(night.matches.filter(match => match.vq46Final)).toMatchObject([{ playerIds: ['b', 'd'] }]);
  });

  it.each([
    ['cricket:0', 3],
    ['501:1', 1],
  ])('of %s have %i leaders when one of three level players has a leg by hand', (choice, leaders) => {
    const night = aLeagueNight([aStage(choice, 'abcd', inGroups('abc', 'd'))]);
    for (const [place, winner] of [...'acb'].entries()) award(night.matches[place]!, winner, place ? 0 : 1);
    // A leg entered by hand does not count in Cricket, so all three stay level at 0; in X01 it
    // does, and puts a alone in front.
    night.matches[0]!.vqManualHostResult = true;
    expect(vq46Leaders(night, night.stagePlans![0]!, 'a')).toHaveLength(leaders);
  });

  // A cancelled match holds nothing up, but a shared one that is completed counts only once it has
  // an official result.
  it.each([
    [{}, true],
    [{ status: 'cancelled' }, true],
    [{ venueCanonicalId: 'shared', venueStatus: 'completed' }, false],
    [{ venueCanonicalId: 'shared', venueStatus: 'completed', vqOfficialResultId: 'result' }, true],
  ])('without a final are done only by accepted results: %o', (change, done) => {
    const { night } = playedGroups(2, false);
    Object.assign(night.matches[0]!, change);
    syncNightStages(night);
    expect([allNightDone(night), night.matches.length]).toEqual([done, 3]);
  });
});
