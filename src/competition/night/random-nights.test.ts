/** Nights of every kind, played and disturbed at random through the real engines. */

import '../../games/cricket';
import { stageGameCatalog } from '../../domain/games/stage-choices';
import { targetEngine } from '../../games/cricket/engine';
import { changeTargetEvent } from '../../games/cricket/play';
import '../../scorers';
import { beforeEach, expect, it, vi } from 'vitest';
import { shuffled } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { change, settle } from '../../data/save';
import { vq46MakeFinal } from '../../domain/nights/group-final';
import { vq46Leaders } from '../../domain/nights/groups';
import { currentStage } from '../../domain/nights/progress';
import { mayPlayInTeams } from '../../domain/nights/stages/changes';
import { golfGameOf, hasFixedMatches, isGolfStage, stageMatches } from '../../domain/nights/stages/plans';
import '../../games/golf';
import { startGolfStage } from '../../games/golf/start';
import '../../games/x01';
import { x01Engine } from '../../games/x01/engine';
import { changeX01Visit } from '../../games/x01/play';
import { reopenGolf, reopenNight } from '../../match-end/again/reopen';
import { resetMatch } from '../../match-end/again/reset';
import { m22DiscardLeagueMatch } from '../../match-end/leaving/discard';
import { askToCancelMatch } from '../../match-end/match-card';
import { renderNightDetail } from '../../stats/history/night';
import { expectBackupKeeps } from '../../testing/backup';
import { any, takeTurn, throwAtGolf } from '../../testing/games/any-game';
import { useSeed } from '../../testing/games/matches';
import { aLeagueNight, aStage, inGroups, inTeams, useLeague } from '../../testing/nights';
import { vq116ChangeNight } from './administration';
import { closeNight } from './closing/close';
import './index';
import { renderLeagueNight } from './page';
import { setStageTeams } from './planning/team-stage';
import { liveStandings } from './standings/standings';

// With dialogs and toasts stubbed out, a step that would open one simply goes on. Nothing can be
// picked in a dialog here, so `playOn` has to name the finalists of a group stage itself.
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../../page/toast', () => ({ toast: vi.fn() }));

// A real `EventTarget` stands in for the window, so listeners can be added and events sent without
// a browser. Whatever asks through `confirm` is told yes.
beforeEach(() => {
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.stubGlobal('confirm', () => true);
});

function randomStage(): StagePlan {
  // Five letters are shuffled and one or two dropped, which leaves four or three players. From
  // 'cabed', dropping one gives 'abed' with halves 'ab' and 'ed'; dropping two gives 'bed' with
  // halves 'be' and 'd', so uneven teams come up as well.
  const players = shuffled([...'abcde'])
    .slice(any([1, 2]))
    .join('');
  const halves = [players.slice(0, 2), players.slice(2)] as const;
  // The last form puts one player alone in a group, who has nobody there to play against.
  const form = () => any([{}, inTeams(...halves), inGroups(...halves), inGroups(players.slice(1), players[0]!)]);
  // The choices are functions, so only the stage that is picked gets built and draws its own
  // details.
  return any([
    () => aStage(any(['301:1', '301:3']), players, { type: '101', roundLimit: 0, ...form() }),
    () => aStage(any(['cricket:0', 'cricket:random']), players, form()),
    () => aStage('party-half-it', players, { halfItSequence: ['20', 'D'], ...any([{}, inTeams(...halves)]) }),
    () => aStage(any(['party-gotcha', 'practice-countup']), players, { maxRounds: 2 }),
    () => aStage('golf', players.slice(0, 2), { golfFormat: 'front9' }),
  ])();
}

/** Up to `turns` turns, stored once. */
function throwOn(record: { status: string }, turns: number, turn: () => void): void {
  change(() => {
    // The status is read before each turn, so a game that ends early takes no more. The prefix
    // covers both endings: a match becomes 'completed', a Golf game 'complete'.
    for (let thrown = 0; thrown < turns && !record.status.startsWith('complete'); thrown += 1) turn();
  });
}

/** What Tonight offers: whatever has begun, else the next match of the current stage, or its final. */
function playOn(night: NightRecord, turns: number): void {
  // A Golf game under way decides the plan, ahead of the current stage. A match in progress still
  // goes before it, because the Golf branch is reached only when no match is found.
  const golf = night.stagePlans!.find(plan => golfGameOf(plan)?.status === 'active');
  const plan = golf ?? currentStage(night);
  const running = night.matches.find(match => match.status === 'in-progress');
  const match = running ?? (plan && stageMatches(night, plan).find(({ status }) => status === 'not-started'));
  if (match) {
    // This also runs for a match already in progress, which takes it up again where it was left.
    ops.startMatch(night, match);
    throwOn(match, turns, () => takeTurn(night, match));
    // A match that has ended must no longer be open on the screen, and one left halfway must still
    // be.
    expect(state.ui.nightMatchId).toBe(match.status === 'completed' ? null : match.id);
  } else if (plan && isGolfStage(plan)) {
    startGolfStage(night, plan.number);
    // The game is looked up after the start, since the plan may have had none before.
    throwOn(golfGameOf(plan)!, turns, () => throwAtGolf(golfGameOf(plan)!));
  } else if (plan?.vq46Groups) {
    // Reached once a group stage has no match left to play. A random pick among the leaders of
    // each group takes the place of the host's decision on a tie; a sole leader is picked anyway.
    vq46MakeFinal(night, plan, { a: any(vq46Leaders(night, plan, 'a')), b: any(vq46Leaders(night, plan, 'b')) });
  }
}

/**
 * Undefined when no match has that status, so steps that read the match check it first.
 */
const anyMatch = (night: NightRecord, status: string): MatchRecord | undefined =>
  any(night.matches.filter(match => match.status === status));
/**
 * A ceiling, not a target: `throwOn` stops when the game is over, and the ceiling keeps a game
 * that never ends from hanging the run.
 */
const TO_THE_END = 600;

/**
 * Eight of the sixteen entries play on, so the night makes headway between disturbances. Three of
 * the four lengths go up to the ceiling; the length of 2 tends to leave a match half played for
 * later steps to find.
 */
const STEPS: ((night: NightRecord) => unknown)[] = [
  ...Array(8).fill((night: NightRecord) => playOn(night, any([2, TO_THE_END, TO_THE_END, TO_THE_END]))),
  night => resetMatch(night, anyMatch(night, 'completed')),
  night => m22DiscardLeagueMatch(night, anyMatch(night, 'in-progress')),
  night => {
    // Corrects a random visit or target event of a finished match, which may change who won it.
    // Matches of other kinds are left alone.
    const match = anyMatch(night, 'completed');
    if (match?.engine?.kind === 'x01') changeX01Visit(night, match, any(x01Engine(match).visits).id);
    if (match?.type === 'cricket') changeTargetEvent(night, match, any(targetEngine(match).events).id);
  },
  night => {
    const match = anyMatch(night, 'not-started');
    // Stages count from 1 and the array from 0, so a match of stage 2 finds its plan at index 1.
    if (match && !night.stagePlans![match.stage - 1]!.vq46Sheet) askToCancelMatch(match);
  },
  night => {
    const plan = any(night.stagePlans!);
    const [first, ...others] = plan.participantIds;
    // Null turns the stage back to singles; otherwise the first player meets all the others, so
    // 'abed' becomes 'a' against 'b', 'e' and 'd'. The promise is returned so that `take` can wait
    // for it and catch a refusal.
    if (mayPlayInTeams(plan) && !hasFixedMatches(plan))
      return setStageTeams(night.id, plan.number, any([null, [[first!], others]]));
  },
  () => reopenGolf(state.golfGames.find(game => game.status === 'complete')),
  night => vq116ChangeNight(night, any(['pause', 'pause', 'conclude'])),
  closeNight,
];

/** Wins, losses and legs of each player, counted in the plainest way. */
function recount(night: NightRecord) {
  // Sorted by id, because `expectSound` sorts the standings the same way and compares row by row.
  return [...night.participantIds!].sort().map(id => {
    const outcomes: boolean[] = [];
    let legs = 0;
    for (const match of night.matches.filter(({ playerIds }) => playerIds.includes(id))) {
      // Legs and winners are kept under the side's id in a team match and under the player's id
      // otherwise. If side A wins by 2 legs to 1, each member of A gets 2 legs and one win.
      const competitor = match.sides?.find(side => side.playerIds.includes(id))?.id ?? id;
      legs += match.legWins[competitor] ?? 0;
      // Only a completed match gives a win or a loss, while legs count in an unfinished one too.
      if (match.status === 'completed') outcomes.push((match.winnerSideId ?? match.winnerId) === competitor);
    }
    for (const game of state.golfGames) {
      // Golf adds a win or a loss but no legs.
      if (game.status === 'complete' && game.participantIds.includes(id)) outcomes.push(game.winnerId === id);
    }
    const wins = outcomes.filter(Boolean).length;
    return { playerId: id, totalMatchWins: wins, losses: outcomes.length - wins, legsWon: legs };
  });
}

function expectSound(night: NightRecord): void {
  // Stored results are checked where the night has them; an empty list counts as none, and the
  // standings are then counted live.
  const rows = night.results?.length ? night.results : liveStandings(night);
  // `toMatchObject` compares only the fields that `recount` returns, so the other columns of a row
  // are not checked here.
  expect(rows.toSorted((a, b) => a.playerId.localeCompare(b.playerId))).toMatchObject(recount(night));
  // Settling and drawing must both leave the data exactly as it was. A screen that writes while it
  // draws, or a settling that had been left undone, shows up as a difference in this text.
  const settled = JSON.stringify(state);
  settle();
  (night.status === 'active' ? renderLeagueNight : renderNightDetail)(night);
  expect(JSON.stringify(state)).toBe(settled);
  expectBackupKeeps(state);
  if (state.ui.nightMatchId) expect(night.currentMatchId).toBe(state.ui.nightMatchId);
}

/**
 * The openings of the refusals that a step may meet. Any other error, such as a TypeError, fails
 * the night, so a newly worded refusal has to be added here.
 */
const REFUSAL = /^(Finish |Resume this night|This stage has started|Wait for a free board|Complete Stage)/;

async function take(step: (night: NightRecord) => unknown, night: NightRecord): Promise<void> {
  const before = JSON.stringify(state);
  try {
    // Awaiting inside the `try` catches both a step that throws at once and one whose promise is
    // rejected.
    await step(night);
  } catch (error) {
    expect((error as Error).message).toMatch(REFUSAL);
    // A refusal must come before anything is changed, so the whole state has to read the same as
    // before the step.
    expect(JSON.stringify(state)).toBe(before);
  }
  expectSound(night);
}

const resume = (night: NightRecord) => vq116ChangeNight(night, 'resume');

// Each seed is a test of its own, 0 to 15 by default, and its number in the title tells which
// night to repeat. RANDOM_NIGHTS=100 runs seeds 0 to 99.
it.each(Array.from({ length: Number(process.env.RANDOM_NIGHTS ?? 16) }, (_, seed) => seed))(
  'night %i stays sound, and comes to an end',
  async seed => {
    // The seed has to be set first, because the number of stages and their shape are drawn
    // already.
    useSeed(seed);
    useLeague();
    const night = aLeagueNight(Array.from({ length: any([1, 2, 3]) }, randomStage), {
      allowStageOverlap: seed % 2 === 0,
      boardCount: 2,
    });
    for (let step = 0; step < 30; step += 1) {
      // A complete night is reopened. A paused one is resumed about half the time; otherwise the
      // value is null and a random step is tried on it while it is paused.
      const wayBack = night.status === 'complete' ? reopenNight : night.vqPaused && any([resume, null]);
      await take(wayBack || any(STEPS), night);
    }
    if (night.status === 'complete') reopenNight(night);
    // From here on nothing goes through `take`, so a refusal is no longer accepted and fails the
    // test.
    await resume(night);
    // The bound is read once, before finals that are still to come exist as matches. A group stage
    // may need one call to make its final and one to play it, so three such stages take 6. Calls
    // with nothing left to play do nothing.
    for (let left = night.matches.length + 6; left > 0; left -= 1) playOn(night, TO_THE_END);
    closeNight(night);
    expect(night.status).toBe('complete');
    expectSound(night);
  },
);

it.each(['x01', 'cricket', 'practice', 'party'])('every %s game of a stage opens in its scorer', family => {
  useLeague();
  // Golf is left out because it has no match to start; it begins through `startGolfStage`.
  for (const [choice] of stageGameCatalog(family).filter(([key]) => key !== 'golf')) {
    const night = aLeagueNight([aStage(choice, 'ab')]);
    ops.startMatch(night, night.matches[0]!);
    // A value missing from a template would be printed as one of these words.
    expect(ops.renderMatchScorer(night, night.matches[0]!)).not.toMatch(/undefined|NaN/);
  }
  expectBackupKeeps(state);
});
