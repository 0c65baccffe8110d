/*
 * Runs the X01 scorer's operations with fake storage, toast and dialog, and checks what each entry
 * saves, draws, tells and leaves in the match. Each test builds a match, lets `start` put it into
 * a night and begin it, and then enters visits or darts as a scorer would. The storage and the
 * draw counter are shared by the whole file and set anew by `start`, so it has to run before
 * anything is counted.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../core/operations';
import type { MatchRecord, NightRecord } from '../../data/records';
import { SCORER_CONTEXT_LOST } from '../../domain/match/result/completion';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import '../../domain/match/start/start';
import { hfFormat } from '../../domain/match-format';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { aMatch, aTeamMatch } from '../../testing/documents';
import { inNight } from '../../testing/games/matches';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { x01Engine } from './engine';
import './family';
import {
  awardX01BullDecider,
  changeX01Visit,
  confirmX01Finish,
  enterX01Dart,
  hfBustVisit,
  submitX01,
  t641BullEvent,
} from './play';

// Vitest hoists these mocks above the imports, so the operations under test get the fakes too.
vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));

let storage: FakeStorage;
let draws: number;
function start(match: MatchRecord, change: Partial<MatchRecord> = {}, mode = 'league'): NightRecord {
  const night = inNight(Object.assign(match, change), { mode });
  ops.startMatch(night, match);
  // Storage and counter are set up after `startMatch`, so they count only what the test itself
  // enters.
  storage = useStorage();
  draws = 0;
  ops.renderApp = () => {
    draws += 1;
  };
  return night;
}
/**
 * The latest message, or undefined when nothing was told since the mocks were cleared.
 */
const told = () => vi.mocked(toast).mock.lastCall?.[0];
beforeEach(() => vi.clearAllMocks());

/**
 * Two legs to win, so that one won leg leaves the match in progress.
 */
const LEGS = { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) };

// An undefined message means that no toast may appear. 100 from 101 would leave 1, which is a
// bust; 101 from 101 opens the question about the finish instead of telling anything.
it.each<[string, Partial<MatchRecord>, (match: MatchRecord, night: NightRecord) => unknown, string | undefined]>([
  ['a visit', {}, match => submitX01(null, match, 60), undefined],
  ['a bust', { type: '101' }, match => submitX01(null, match, 100), 'BUST'],
  ['the BUST button', {}, match => hfBustVisit(match), 'BUST · score restored to 501'],
  ['a dart', { inputMode: 'dart' }, match => enterX01Dart(null, match, 'T', 20), undefined],
  ['a total that checks out', { type: '101' }, match => submitX01(null, match, 101), undefined],
])('stores and draws %s once', (_name, change, enter, message) => {
  const match = aMatch('m');
  enter(match, start(match, change));
  expect([storage.writes, draws, told()]).toEqual([1, 1, message]);
});

// `submitX01` opens the question in a `finally`, so the dialog is called although the storage
// error still reaches the caller.
it('asks how a total was checked out also when it cannot be stored', () => {
  const match = aMatch('m');
  start(match, { type: '101' });
  storage.failsFrom = 0;
  expect(() => submitX01(null, match, 101)).toThrow();
  expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('checked out 101');
});

// Three darts cannot score 163. The second and third refusals have no message in `REFUSALS`, so
// they return false silently.
it.each<[string, Partial<MatchRecord>, (match: MatchRecord) => unknown, string | undefined]>([
  ['an impossible total', {}, match => submitX01(null, match, 163), 'Invalid or impossible visit'],
  ['a visit while the leg waits', { status: 'completed' }, match => submitX01(null, match, 60), undefined],
  ['a dart into a typed visit', {}, match => enterX01Dart(null, match, 'S', 1), undefined],
  [
    'a bust onto damaged legs',
    { legs: 'lost' as never },
    match => hfBustVisit(match),
    'Saved X01 leg history is damaged. Exit the game and export a backup before repairing it.',
  ],
])('refuses %s', (_name, change, enter, message) => {
  const match = aMatch('m');
  start(match);
  // Changed only after the start, so the match begins whole and meets the refusal at the entry.
  Object.assign(match, change);
  expect(enter(match)).toBe(false);
  expect([storage.writes, x01Engine(match).visits, told()]).toEqual([0, [], message]);
});

it('settles a leg at the Bull once the rounds are used up', () => {
  const match = aMatch('m');
  const night = start(match, { roundLimit: 1, ...LEGS });
  submitX01(night, match, 60);
  submitX01(night, match, 45);
  expect(told()).toBe('Round limit reached · throw for Bull');
  // With a limit of one round, both players are done after 60 and 45, and neither a total nor a
  // bust is taken until the Bull has decided.
  expect([submitX01(night, match, 60), hfBustVisit(match)]).toEqual([false, false]);
  // An id that is not in the match must award nothing and add no leg.
  awardX01BullDecider(night, match, 'stranger');
  expect(match.legs).toEqual([]);
  awardX01BullDecider(night, match, 'a');
  expect(told()).toBe('LEG WON · BULL DECIDER');
  expect(match).toMatchObject({ legWins: { a: 1 }, legs: [{ decidedBy: 'bull', winnerId: 'a' }] });
});

it('sends the next of each side to the Bull, again after a tie', () => {
  const match = aTeamMatch('m');
  const night = start(match, { roundLimit: 1 });
  submitX01(night, match, 60);
  submitX01(night, match, 45);
  expect(submitX01(night, match, 60)).toBe(false);
  expect(told()).toBe('Complete the Team Bull decider first');
  // `a` and `c` have thrown the only round, so `b` is next on the first side, while `c` is up
  // again on the other.
  expect(x01Engine(match).decider!.representatives.map(({ playerId }) => playerId)).toEqual(['b', 'c']);
  // Equal darts tie: the round goes up to 2 and the first representative throws again.
  t641BullEvent(match, 'SB');
  t641BullEvent(match, 'SB');
  expect(x01Engine(match).decider).toMatchObject({ tieRound: 2, repIndex: 0, status: 'active' });
  t641BullEvent(match, 'MISS');
  t641BullEvent(match, 'DB');
  expect(match).toMatchObject({ status: 'completed', winnerId: null, winnerSideId: 'away' });
  // The stored leg keeps the darts of both rounds, two tied and two deciding.
  expect((match.legs[0]!.decider as { events: object[] }).events).toHaveLength(4);
});

it('leaves the last round to the side that is a turn behind', () => {
  const match = aTeamMatch('m');
  const night = start(match, { roundLimit: 2 });
  submitX01(night, match, 60);
  // Handing the throw to `b` gives the first side its second visit at once. It has then used both
  // rounds, so `c` throws twice in a row before the decider opens.
  ui653CorrectCurrentThrower(match, 'b');
  for (const total of [60, 45, 45]) submitX01(night, match, total);
  expect(x01Engine(match).visits.map(({ playerId }) => playerId)).toEqual(['a', 'b', 'c', 'c']);
  expect(x01Engine(match).decider?.status).toBe('active');
});

it('goes straight to the next leg on a board', () => {
  const match = aMatch('m');
  const night = start(match, { type: '101', ...LEGS }, 'venue-board');
  submitX01(night, match, 101);
  confirmX01Finish(night, match, 'DOUBLE', 3);
  // This message comes from the leg's end on a board; a checkout in a match of players adds no
  // toast that would replace it.
  expect(told()).toBe('LEG WON · NEXT LEG READY');
  expect(match.engine).toMatchObject({ phase: 'active', legNumber: 2, activeIndex: 1 });
});

it('takes a win back that the tournament refuses', () => {
  const match = aMatch('m');
  const night = start(match, { type: '101' });
  // The mode is switched after the start, so the match is played as usual and the win alone fails.
  night.mode = 'tournament';
  submitX01(night, match, 60);
  submitX01(night, match, 45);
  submitX01(night, match, 41);
  expect(() => confirmX01Finish(night, match, 'DOUBLE', 2)).toThrow(SCORER_CONTEXT_LOST);
  expect(match).toMatchObject({ status: 'in-progress', winnerId: null, legs: [], legWins: { a: 0 } });
  // `a` stood at 41 before the refused checkout. Had the win not been taken back fully, 20 could
  // not leave 21 here.
  expect(submitX01(night, match, 20)).toMatchObject({ playerId: 'a', remainingAfter: 21 });
});

// The visit put back is `b`'s 45: typed as a total it is 45, typed as what remains it is 501 - 45
// = 456.
it.each([
  ['visit', '45'],
  ['remaining', '456'],
] as const)('puts a visit back into the keypad, and forgets what came after it: %s', (entryMode, input) => {
  const match = aMatch('m');
  const night = start(match, { entryMode });
  for (const total of [60, 45, 100, 26]) submitX01(night, match, total);
  // The four visits were stored as well; resetting the count leaves only the write of the
  // correction.
  storage.writes = 0;
  changeX01Visit(night, match, x01Engine(match).visits[1]!.id);
  // `a` keeps the first visit, 501 - 60 = 441, but loses the later 100; `b` is back at 501 and to
  // throw.
  expect(x01Engine(match)).toMatchObject({ input, activeIndex: 1, remaining: { a: 441, b: 501 } });
  expect([storage.writes, told()]).toEqual([1, 'Entry ready to correct; later dependent visits were removed']);
});
