/*
 * Covers how a Golf game starts: directly, from the setup, and as a stage of a league night. Each
 * test works on the shared state and a fake storage that counts writes and can be made to fail.
 * The failing cases matter as much as the others, since a refused start must leave neither a game
 * nor a changed stage plan. The stage guards are replaced in some cases and put back after each
 * test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { settle } from '../../data/save';
import { m14ChangeSetupDraft, m14ResetSetupDraft, m14SetupUi, m14UpdateSetupDraft } from '../../setup/draft/draft';
import { m15cBuildIndividualLaunchConfig } from '../../setup/individual';
import { m14LaunchX01 } from '../../setup/launch/launch';
import { aGolfNight, emptyClubhouse, playCourse } from '../../testing/games/golf';
import type { FakeStorage } from '../../testing/storage';
import { m15cGolfValidation } from './setup/options';
import { golfStageGuards, startGolf, startGolfStage } from './start';

vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
// Launching normally closes the setup on the page, which is not wanted here, so these steps do
// nothing.
vi.mock('../../setup/leaving', () => ({ dropFragment: vi.fn(), closeSetup: vi.fn(), setupRoot: () => null }));

/**
 * A copy taken before any test runs. The guards are swapped inside the shared object, so afterEach
 * has to write the originals back into it.
 */
const guards = { ...golfStageGuards };
let storage: FakeStorage;
beforeEach(() => {
  storage = emptyClubhouse();
  ops.m14RenderSetupPreview = () => null;
});
afterEach(() => void Object.assign(golfStageGuards, guards));

it('seats each golfer once, at the first hole of the course, in the place of an open match', () => {
  const { night } = aGolfNight();
  state.ui.nightMatchId = 'match';
  // The second a is a duplicate and is dropped, which leaves two seats numbered 1 and 2.
  const game = startGolf('2026-02-01', ['a', 'b', 'a'], false, null, null, 'back9');
  expect(game).toMatchObject({ currentHoleKey: '10', currentTarget: '10', throwOrder: ['a', 'b'] });
  expect(game.participants?.map(seat => seat.seatNumber)).toEqual([1, 2]);
  // The open match is cleared, but its night stays remembered in the background for the way back.
  expect(state.ui).toMatchObject({ currentKind: 'golf', nightMatchId: null, backgroundLeagueId: night.id });
  // The refusal comes before anything is stored, so the next line still finds just the first game.
  expect(() => startGolf('2026-02-01', [])).toThrow('Choose at least one player.');
  expect(state).toMatchObject({ golfGames: [game], currentGolfId: game.id });
});

function setUp(): void {
  m14ResetSetupDraft();
  m14ChangeSetupDraft('game', 'party-golf');
  m14ChangeSetupDraft('gameOptions', { golfFormat: 'back9' });
  m14ChangeSetupDraft('mode', 'individual');
  m14ChangeSetupDraft('matchFormat', { mode: 'legs', legsToWin: 2, setsToWin: 1, legsPerSetToWin: 1 });
  m14ChangeSetupDraft('players', ['a', 'b']);
  // The turn order is the reverse of the player list, so the launched game shows which of the two
  // it follows.
  m14ChangeSetupDraft('turnOrder', { kind: 'individual', playerIds: ['b', 'a'] } as never);
}

it('is launched from the setup with one save and one draw; a failed save leaves no game', () => {
  setUp();
  const { save } = ops;
  // Fails a single time: it puts the real save back before throwing, so the second launch can
  // succeed.
  ops.save = () => {
    ops.save = save;
    throw new Error('No room.');
  };
  // The launch answers false and keeps the message for the user instead of throwing.
  expect(m14LaunchX01()).toBe(false);
  expect([m14SetupUi.launchError, state.golfGames, state.currentGolfId]).toEqual(['No room.', [], null]);

  ops.renderApp = vi.fn();
  storage.writes = 0;
  // First to two legs is the best of 2 × 2 − 1 = 3.
  expect(m14LaunchX01()).toMatchObject({
    golfFormat: 'back9',
    currentTurnOrder: ['b', 'a'],
    bestOf: 3,
    legWins: { a: 0, b: 0 },
    engine: { kind: 'golf', phase: 'active', legNumber: 1, setNumber: 1 },
  });
  expect(storage.writes).toBe(1);
  expect(ops.renderApp).toHaveBeenCalledOnce();
});

it('refuses an unknown course, and teams', () => {
  expect(m15cGolfValidation({})).toEqual({ valid: true, errors: [], golfFormat: '18' });
  setUp();
  m14UpdateSetupDraft('mode', 'teams');
  expect(() => m15cBuildIndividualLaunchConfig()).toThrow('Teams / Doubles is not supported for this game.');
  // The number 9 alone names neither nine, so it counts as an unknown course.
  m14UpdateSetupDraft('gameOptions', { golfFormat: '9' });
  expect(() => m15cBuildIndividualLaunchConfig()).toThrow('Choose Front 9, Back 9, or 18 Holes.');
});

it('links a stage to its game, takes that up again, and makes a new one once it is complete', () => {
  const { night, plan } = aGolfNight();
  const game = startGolfStage(night, 2)!;
  expect(storage.writes).toBe(1);
  expect(game).toMatchObject({ leagueNightId: 'night', leagueStageNumber: 2, currentHoleKey: '10' });
  expect(plan).toMatchObject({ status: 'in-progress', golfGameId: game.id });
  // Acts as if the scorer had been left with the game still open.
  state.currentGolfId = null;
  // Nothing is returned because no game was made; the old one is current again.
  expect(startGolfStage(night, 2)).toBeUndefined();
  expect(state).toMatchObject({ golfGames: [game], currentGolfId: game.id });

  // With trebles a beats the other golfer, and finishing the course also completes the plan and
  // leads back to the night.
  playCourse(game, { a: 'treble' });
  expect(plan).toMatchObject({ status: 'completed', winnerId: 'a' });
  expect(state).toMatchObject({ currentGolfId: null, currentNightId: 'night', ui: { currentKind: 'league' } });
  // The plan now points to the second game, while the finished one stays in the list.
  expect(startGolfStage(night, 2)?.id).toBe(plan.golfGameId);
  expect(state.golfGames).toHaveLength(2);
});

// Each row names an obstacle, sets it up, and gives part of the message expected. The first two
// stop before a game exists; the third fails while saving, so the new game and the plan must both
// be rolled back.
it.each<[string, () => unknown, string]>([
  ['a paused night', () => Object.assign(golfStageGuards, { nightPaused: () => true }), 'Resume this night before'],
  ['a locked stage', () => Object.assign(golfStageGuards, { stageUnlocked: () => false }), 'Complete Stage 1 first.'],
  ['a full storage', () => Object.assign(storage, { failsFrom: 0 }), 'storage of this device is full'],
])('starts no stage and leaves nothing for %s', (_name, hinder, message) => {
  const { night } = aGolfNight();
  // Pending saves are finished first, and the obstacle comes only after the snapshot, so any
  // difference found is due to the refused start.
  settle();
  const before = clone(state);
  hinder();
  expect(() => startGolfStage(night, 2)).toThrow(message);
  expect(state).toEqual(before);
});

it('starts nothing for another stage, or in a cancelled night', () => {
  const { night } = aGolfNight();
  // Stage 1 is not a Golf stage, and the cancelled night is a copy, so the stored night stays as
  // it was. Both are passed over quietly, without an error.
  expect([startGolfStage(night, 1), startGolfStage({ ...night, status: 'cancelled' }, 2)]).toEqual([
    undefined,
    undefined,
  ]);
  expect(state.golfGames).toEqual([]);
});
