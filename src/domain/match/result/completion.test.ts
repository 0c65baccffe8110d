/*
 * Drives started matches through `completeMatch` and `hfAdvanceLeg` and checks the counts,
 * starters, results, events and errors that follow. A small family of rules defined here lets a
 * test name the winner directly, without scoring a throw. A won leg leaves play waiting until
 * `hfAdvanceLeg` opens the next one, so tests of several legs alternate the two calls.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { nowISO, uid } from '../../../core/clock';
import { ops } from '../../../core/operations';
import { Vq } from '../../../core/root';
import { state } from '../../../data/document';
import type { MatchFormat, MatchRecord, NightRecord } from '../../../data/records';
import { aMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { hfFormat } from '../../match-format';
import { ui653ApplyIndividualOrder } from '../../sides/pending-order';
import { type FamilyRules, familyRules } from '../families';
import { hfNextStarterName } from '../lifecycle';
import { SCORER_CONTEXT_LOST, wonSteps } from './completion';
import '../start/start';

/** A game of legs that only tells who has won. */
const cricket: FamilyRules = {
  serves: match => match.type === 'cricket',
  newEngine: () => ({ kind: 'cricket', undoStack: [], activeIndex: 0, events: [] }),
  legs: {
    // Relies on `engine.legNumber`, which is why `finishGame` initializes the lifecycle before it
    // records a leg.
    record: (match, winnerId) =>
      void match.legs.push({
        id: uid('leg'),
        number: match.engine!.legNumber!,
        winnerId,
        winnerSideId: null,
        completedAt: nowISO(),
      }),
    // The start moves on by one and wraps: with three players 0, 1, 2, then 0 again. The index is
    // stored on the match because the engine is replaced.
    reset: match => {
      match.targetStarterIndex = ((match.targetStarterIndex ?? 0) + 1) % match.playerIds.length;
      match.engine = { ...cricket.newEngine(match), activeIndex: match.targetStarterIndex };
    },
    // The same sum as in `reset`, but without storing it, so the name announced is the player who
    // then starts.
    nextStarter: match => match.playerIds[((match.targetStarterIndex ?? 0) + 1) % match.playerIds.length],
  },
  takeBackWin: vi.fn(() => true),
};
/**
 * Without `legs`, `finishGame` ends the whole match at the first winner, whatever the format.
 */
const drill: FamilyRules = { ...cricket, serves: match => Boolean(match.challengeGame), legs: undefined };
beforeEach(() => {
  familyRules['standard-cricket'] = cricket;
  familyRules.challenge = drill;
});

/**
 * The match is put in its night before it is started, and starting it gives it the engine that the
 * tests read. A night passed in replaces the league default entirely, so `{}` means no league
 * mode.
 */
function start(
  change: Partial<MatchRecord> = {},
  night: Partial<NightRecord> = { mode: 'league' },
): [NightRecord, MatchRecord] {
  const match = aMatch('m', { type: 'cricket', playerIds: ['a', 'b', 'c'], ...change });
  const record = inNight(match, night);
  ops.startMatch(record, match);
  return [record, match];
}
const legs = (legsToWin: number) => hfFormat({ mode: 'legs', legsToWin });
const sets = (setsToWin: number, legsPerSetToWin: number) => hfFormat({ mode: 'sets', setsToWin, legsPerSetToWin });

// In the last row `a` wins legs 1 and 3 and takes the first set 2–1. The leg count then starts
// afresh: `b`, `a`, `a` gives the second set to `a`, and with it the match.
it.each<[string, MatchFormat, string, string]>([
  ['a single leg', hfFormat({}), 'a', 'match'],
  ['first to 2 legs', legs(2), 'a b b', 'leg leg match'],
  ['first to 2 sets of a leg', sets(2, 1), 'a b a', 'set set match'],
  ['first to 2 sets of 2 legs', sets(2, 2), 'a b a b a a', 'leg leg set leg leg match'],
])('plays %s', (_name, matchFormat, winners, results) => {
  const [night, match] = start({ matchFormat });
  const kinds = winners.split(' ').map(winner => {
    ops.completeMatch(night, match, winner);
    // Read before `hfAdvanceLeg` moves play on. A match with no transition waiting is taken as
    // over.
    const kind = match.lastTransition?.kind ?? 'match';
    ops.hfAdvanceLeg(match);
    return kind;
  });
  expect([kinds.join(' '), match.status]).toEqual([results, 'completed']);
  expect(ops.hfAdvanceLeg(match)).toBe(false);
});

// With one leg to a set, three different winners have one set each, so nobody reaches three and a
// fourth set opens. Its leg number is 4 as well, since legs are numbered on across sets.
it('moves the start on by one player a leg, also into the next set', () => {
  const [night, match] = start({ matchFormat: sets(3, 1) });
  const starters = ['a', 'b', 'c'].map(winner => {
    const starter = match.engine!.activeIndex;
    ops.completeMatch(night, match, winner);
    const next = hfNextStarterName(match);
    ops.hfAdvanceLeg(match);
    return [starter, next];
  });
  expect(starters).toEqual([
    [0, 'b'],
    [1, 'c'],
    [2, 'a'],
  ]);
  expect(match.engine).toMatchObject({ setNumber: 4, legNumber: 4, activeIndex: 0 });
});

it('keeps a waiting order until a leg has been won', () => {
  const [night, match] = start({ matchFormat: legs(2) });
  // An event in the engine marks the leg as begun, so the new order has to wait.
  match.engine!.events = [{}];
  ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
  expect([ops.hfAdvanceLeg(match), match.playerIds]).toEqual([false, ['a', 'b', 'c']]);
  ops.completeMatch(night, match, 'a');
  // By the plain rotation `b` would be next. The waiting order takes precedence and starts from
  // its own first player, at index 0.
  expect(hfNextStarterName(match)).toBe('c');
  ops.hfAdvanceLeg(match);
  expect([match.playerIds, match.engine!.activeIndex]).toEqual([['c', 'b', 'a'], 0]);
});

it('keeps the result of the last leg, with the counts that it led to', () => {
  const [night, match] = start({ matchFormat: legs(2) });
  for (const winner of ['a', 'b', 'b']) {
    ops.completeMatch(night, match, winner);
    expect(match.result).toMatchObject({ winnerParticipantId: winner, legs: match.legWins });
    ops.hfAdvanceLeg(match);
  }
  expect(match.result).toMatchObject({ legs: { a: 1, b: 2, c: 0 }, scoreSummary: { winnerId: 'b' } });
  // Reporting another winner after the end answers the kept result and leaves the winner and the
  // leg counts as they were.
  expect(ops.completeMatch(night, match, 'a')).toEqual(match.result);
  expect(match).toMatchObject({ winnerId: 'b', legWins: { a: 1 } });
});

// The practice row expects just `match:completed`, because the practice owner sends no
// `competition:result`. The league row also expects the screen to be back on the night, with no
// match selected.
it.each([
  ['league', {}, { nightMatchId: null, page: 'current' }, ['league', 'completed']],
  ['casual', { type: 'x', challengeGame: 'party-x' }, { nightMatchId: 'm' }, ['casual', 'completed']],
  ['casual', { type: 'x', challengeGame: 'practice-x', challengeCategory: 'practice' }, {}, ['completed']],
] as const)('tells the owner of a %s match once (%#)', (mode, change, ui, told) => {
  const [night, match] = start(change, { mode });
  const heard: unknown[] = [];
  const bus = Vq.Events as { on(topic: string, handler: (payload: { type: string }) => void): () => void };
  const off = [
    bus.on('competition:result', ({ type }) => heard.push(type)),
    bus.on('match:completed', () => heard.push('completed')),
  ];
  ops.completeMatch(night, match, 'a');
  // The bus is shared, so handlers left on it would go on hearing the matches of later tests.
  for (const stop of off) stop();
  expect(heard).toEqual(told);
  expect(state.ui).toMatchObject(ui);
});

it('has brought the stages of a league night up to date when it hands the screen back', () => {
  const [night, match] = start({ stage: 1 });
  // Gives the night a second stage to move to; it must be there before the first match is
  // completed, as that is when the stages are brought up to date.
  night.matches.push(aMatch('next', { type: 'cricket', stage: 2 }));
  ops.completeMatch(night, match, 'a');
  expect(night).toMatchObject({ stage: 2, stagePlans: [{ status: 'completed' }, { status: 'not-started' }] });
});

// `b` finishes first, so play passes to `c` at index 2, then to `a` at index 0. No result is kept
// while places are open. The last report names `a`, yet the match goes to `b`, the first in
// `completedOrder`.
it('plays on for the places, and gives the match to the first', () => {
  const [night, match] = start({ continueAllPlacements: true }, {});
  ops.completeMatch(night, match, 'b');
  expect([match.status, match.engine!.activeIndex, match.result]).toEqual(['in-progress', 2, undefined]);
  ops.completeMatch(night, match, 'c');
  expect(match.engine!.activeIndex).toBe(0);
  ops.completeMatch(night, match, 'a');
  expect(match).toMatchObject({ status: 'completed', winnerId: 'b', engine: { completedOrder: ['b', 'c', 'a'] } });
});

// The first row has no matching competition context, so the scorer check throws and the win is
// taken back. The second passes that check and fails in the tournament step, where nothing is
// taken back. Both play first to one leg, since a format of mode `off` finishes without going
// through the take-back.
it.each([
  ['its scorer is on another match', { matchFormat: legs(1) }, SCORER_CONTEXT_LOST, 1],
  ['it fails in another way', { matchFormat: legs(1) }, 'Bracket broken', 0],
])('takes the winning action back when the tournament refuses, since %s', (_name, change, message, takenBack) => {
  // The mock is shared by the rows, so calls counted earlier must be cleared.
  vi.mocked(cricket.takeBackWin!).mockClear();
  const [night, match] = start(change);
  night.mode = 'tournament';
  const { tournament } = wonSteps;
  if (!takenBack) {
    state.ui.competitionContext = {
      contextType: 'tournament',
      tournamentId: 't',
      tournamentStageId: 's',
      competitionMatchId: 'm',
    };
    // Replacing the step works because `finish` reads `wonSteps` anew for each won match.
    wonSteps.tournament = () => {
      throw new Error(message);
    };
  }
  expect(() => ops.completeMatch(night, match, 'a')).toThrow(message);
  expect(cricket.takeBackWin).toHaveBeenCalledTimes(takenBack);
  // `wonSteps` belongs to the module, so the failing step would otherwise stay in place for
  // whatever runs next.
  wonSteps.tournament = tournament;
});
