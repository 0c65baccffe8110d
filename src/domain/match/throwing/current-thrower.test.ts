/*
 * Puts small hand-built games through the two ways of changing who throws now. The correction must
 * refuse, with nothing moved, once the turn holds a score; the activation may drop unfinished
 * input instead, or answer with a message for the user. Both are judged by their answer and by the
 * turn that the game holds afterwards.
 */
import { beforeEach, expect, it } from 'vitest';
import { replaceState } from '../../../data/document';
import type { GolfGame, MatchRecord } from '../../../data/records';
import { aDocument, aMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { aSidedMatch, startSides } from '../../../testing/games/sides';
import { type Game, ui653CurrentPlayerId } from '../../sides/thrower';
import { activatePlayer, ui653CorrectCurrentThrower } from './current-thrower';

beforeEach(() => replaceState(aDocument()));

const playing = (change: Partial<MatchRecord>, engine: object): MatchRecord =>
  aMatch('m', { status: 'in-progress', ...change, engine: { kind: 'x01', undoStack: [], activeIndex: 0, ...engine } });
const golf = (darts: object[]) =>
  ({ currentTurnOrder: ['a', 'b'], holeResults: [], currentHoleKey: '1', darts }) as unknown as GolfGame;

it.each<[string, Game, string, boolean]>([
  ['a player', playing({}, {}), 'b', true],
  ['a stranger', playing({}, {}), 'x', false],
  ['after a dart', playing({}, { currentDarts: [{}] }), 'b', false],
  ['while a checkout waits', playing({}, { pendingFinish: {} }), 'b', false],
  ['a golfer', golf([]), 'b', true],
  ['a golfer after a dart on the hole', golf([{ playerId: 'a', holeKey: '1' }]), 'b', false],
])('corrects who throws: %s', (_name, game, player, done) => {
  const before = ui653CurrentPlayerId(game);
  expect(ui653CorrectCurrentThrower(game, player)).toBe(done);
  expect(ui653CurrentPlayerId(game)).toBe(done ? player : before);
});

it('leaves a player who has finished out of play', () => {
  const match = playing({ playerIds: ['a', 'b', 'c'], continueAllPlacements: true }, { completedOrder: ['b'] });
  inNight(match);
  // Both refuse b, who stands in `completedOrder`. That c is accepted next shows that the finished
  // player is the reason, not the match.
  expect([ui653CorrectCurrentThrower(match, 'b'), activatePlayer(match, 'b')]).toEqual([false, false]);
  expect(ui653CorrectCurrentThrower(match, 'c')).toBe(true);
});

// c holds places 1 and 3 of the turn order. Cursor 2 is not his, so the search starts over at
// place 0 and finds 1, although 3 is nearer; at cursor 3 his own turn is under way and stays.
it.each([
  [2, 1],
  [3, 3],
])('gives a member of a side the first of several turns, but the one under way: from %i', (cursor, turn) => {
  const match = startSides(aSidedMatch('a b', 'c'), { turnCursor: cursor });
  expect([ui653CorrectCurrentThrower(match, 'c'), match.engine!.turnCursor, match.engine!.activeIndex]).toEqual([
    true,
    turn,
    2,
  ]);
});

// The total-darts match meets the first two refusals, so their order decides its message. Cricket
// has no `challengeGame`: its one dart is no ground to refuse, and the count goes back to 0.
it.each<[MatchRecord, true | false | string]>([
  [playing({}, { input: '45', pendingFinish: {} }), true],
  [playing({ status: 'completed' }, {}), false],
  [
    playing({ inputMode: 'dart' }, { currentDarts: [{}] }),
    'Finish or undo the current partial visit before changing players',
  ],
  [
    playing({ type: 'party-gotcha', challengeGame: 'party-gotcha' }, { kind: 'challenge', dartsInTurn: 1 }),
    'End or undo the current partial turn before changing players',
  ],
  [
    playing({ type: 'party-total-darts', challengeGame: 'party-total-darts' }, { kind: 'total-darts', dartsInTurn: 1 }),
    'End or undo this partial turn before changing players',
  ],
  [playing({ type: 'cricket' }, { kind: 'cricket', dartsInTurn: 1, events: [{}] }), true],
])('activates a player, or says why not', (match, outcome) => {
  expect(activatePlayer(match, 'b')).toBe(outcome);
  if (outcome !== true) return;
  expect(match.engine).toMatchObject({ activeIndex: 1 });
  // Only fields that the engine already has are emptied, so an absent one must pass as empty here.
  expect([match.engine!.input || '', match.engine!.pendingFinish ?? null, match.engine!.dartsInTurn || 0]).toEqual([
    '',
    null,
    0,
  ]);
});
