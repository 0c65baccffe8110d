/*
 * Runs START from a complete draft through to the document, using the real X01 launch and match
 * start over a fake storage; closing the setup is mocked and drawing is a stub. The document, the
 * operations and the draft are shared by all tests, so each begins by setting them anew. The usual
 * path is setUp, then m14LaunchX01, then a look at the state, the setup's own fields and the
 * storage. Failing starts go through expectFailure, which checks that nothing is left behind and
 * that the same draft can still be started.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { GolfGame, MatchFormat, PlayerId } from '../../data/records';
import { recoveryState } from '../../data/recovery/recovery';
import { settle } from '../../data/save';
import { hfEnsure } from '../../domain/match/start/setup-choices';
import '../../domain/match/start/start';
import '../../games/x01';
import { aDocument } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import {
  m14ChangeSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
  m14UpdateSetupDraft,
  type SetupDraft,
} from '../draft/draft';
import { gameLaunches, m14FinalValidation, m14LaunchX01 } from './launch';
import '../../games/x01/setup/launch';
import '../../games/x01/setup/step';

// Vitest lifts this above the imports, so launch.ts already receives the stubs and no dialog or
// page address is touched.
vi.mock('../leaving', () => ({ dropFragment: vi.fn(), closeSetup: vi.fn(), setupRoot: () => null }));

const FORMAT: MatchFormat = { mode: 'off', legsToWin: 1, setsToWin: 1, legsPerSetToWin: 1 };
const legs = (legsToWin: number): Partial<MatchFormat> => ({ mode: 'legs', legsToWin });
/**
 * The real functions, kept because some cases below replace them; beforeEach puts them back even
 * when a failed expectation skips the mending.
 */
const { startCasualGame } = ops;
const { x01 } = gameLaunches;

let storage: FakeStorage;
/** A document as every running application has it: with its defaults filled in. */
function begin(): void {
  storage = useStorage();
  replaceState(aDocument());
  hfEnsure();
  settle();
}

beforeEach(() => {
  begin();
  ops.renderApp = () => {};
  ops.m14RenderSetupPreview = () => null;
  ops.startCasualGame = startCasualGame;
  gameLaunches.x01 = x01;
  m14ResetSetupDraft();
});

/**
 * The game goes first because it supplies the default options that the given ones are laid over.
 * The turn order is the reverse of the selection, so ['a', 'b'] throws as b, a and a mix-up of the
 * two orders shows.
 */
function setUp(players: PlayerId[], options: object = {}, format: Partial<MatchFormat> = {}): SetupDraft {
  const { gameOptions } = m14ChangeSetupDraft('game', 'x01-501');
  m14ChangeSetupDraft('gameOptions', { ...gameOptions, ...options });
  m14ChangeSetupDraft('mode', 'individual');
  m14ChangeSetupDraft('matchFormat', { ...FORMAT, ...format });
  m14ChangeSetupDraft('players', players);
  return m14ChangeSetupDraft('turnOrder', { kind: 'individual', playerIds: players.toReversed() });
}

it('makes one game of a complete draft, with one save, and forgets the draft', () => {
  setUp(['a', 'b'], { inMode: 'double', inputMode: 'dart', roundLimit: 0 });
  m14LaunchX01();
  // The first start has emptied the draft, so this second tap is refused for want of a game and
  // adds neither a night nor a write.
  expect(m14LaunchX01()).toBe(false);
  expect(state.nights).toHaveLength(1);
  expect(state.nights[0]!.matches).toMatchObject([
    {
      status: 'in-progress',
      type: '501',
      playerIds: ['b', 'a'],
      throwOrder: ['b', 'a'],
      startingPlayerId: 'b',
      inMode: 'double',
      inputMode: 'dart',
      roundLimit: 0,
      context: { type: 'casual' },
    },
  ]);
  expect(state.ui).toMatchObject({ page: 'current', currentKind: 'casual', selectedGame: 'x01-501' });
  expect(storage.writes).toBe(1);
  expect(m14SetupUi).toMatchObject({ step: 1, launchInProgress: false, draft: { game: null, players: [] } });
});

// Legs to win become a best of 2n - 1: 3 gives 5 and 7 gives 13. A format in sets is expected to
// give 1.
it.each([
  [{}, 1],
  [legs(1), 1],
  [legs(3), 5],
  [legs(7), 13],
  [{ mode: 'sets', setsToWin: 3, legsPerSetToWin: 2 } as const, 1],
])('the match is played by the format %o, best of %i', (format, bestOf) => {
  setUp(['a', 'b'], {}, format);
  m14LaunchX01();
  expect(state.nights[0]!.matches[0]).toMatchObject({ matchFormat: { ...FORMAT, ...format }, bestOf });
});

it('the side that throws first comes first, and the draft keeps its own order', () => {
  setUp(['a', 'b', 'c']);
  m14ChangeSetupDraft('mode', 'teams');
  m14UpdateSetupDraft('teams', [
    { key: 'A', displayName: '', playerIds: ['a', 'c'] },
    { key: 'B', displayName: ' Home ', playerIds: ['b'] },
  ]);
  m14UpdateSetupDraft('turnOrder', { kind: 'teams', model: 'ordered-sides', startingSideKey: 'B' });
  m14LaunchX01();
  // B starts, so its side is put before A. The sides then alternate, and b throws twice because A
  // has two players to get through: b, a, b, c. The name loses its spaces, and an empty one
  // becomes null.
  expect(state.nights[0]!.matches[0]).toMatchObject({
    status: 'in-progress',
    playerIds: ['b', 'a', 'c'],
    throwOrder: ['b', 'a', 'b', 'c'],
    sides: [{ displayName: 'Home', playerIds: ['b'] }, { displayName: null }],
  });
});

/** The start fails, leaves the document as it was and says why; the next one makes one game. */
function expectFailure(reason: string | RegExp, mend: () => void): void {
  const before = JSON.stringify(state);
  expect(m14LaunchX01()).toBe(false);
  expect(JSON.stringify(state)).toBe(before);
  expect(m14SetupUi.launchError).toMatch(reason);
  expect(recoveryState().pending).toBe(false);
  mend();
  // The draft is not built again here, so this also proves that a failed start keeps it.
  expect(m14LaunchX01()).toBeTruthy();
  expect(state.nights).toHaveLength(1);
}

it('leaves nothing behind whichever write of the start fails', () => {
  // Each round lets one more write succeed and ends at the first start that gets through, so the
  // number of writes need not be known here.
  for (let write = 1; ; write += 1) {
    begin();
    setUp(['a', 'b']);
    storage.failsFrom = write;
    const before = JSON.stringify(state);
    if (m14LaunchX01()) break;
    expect(JSON.stringify(state)).toBe(before);
    expectFailure('The storage of this device is full, so the game was not started.', () => {
      storage.failsFrom = Number.POSITIVE_INFINITY;
    });
  }
});

const EXACTLY_ONCE = 'The game could not be started exactly once.';

it.each<[what: string, reason: string, fail: () => void]>([
  [
    'makes no game',
    EXACTLY_ONCE,
    () => {
      ops.startCasualGame = () => {};
    },
  ],
  [
    'makes two games',
    EXACTLY_ONCE,
    () => {
      // Calls the saved function, not the operation, which would call itself. The count rises by
      // two, and both nights have to go again.
      ops.startCasualGame = (...game) => {
        startCasualGame(...game);
        startCasualGame(...game);
      };
    },
  ],
  [
    'breaks off after it has made a Golf game',
    'No course.',
    () => {
      // Changes the Golf list, the current game and the page before it throws, so taking back the
      // nights alone would not be enough.
      gameLaunches.x01 = () => {
        state.golfGames.push({ id: 'golf', status: 'active' } as GolfGame);
        Object.assign(state, { currentGolfId: 'golf' });
        Object.assign(state.ui, { page: 'current', currentKind: 'golf' });
        throw new Error('No course.');
      };
    },
  ],
  [
    'cannot be drawn',
    'No scorer.',
    () => {
      // Drawing counts as part of the start: an error in it undoes the game as well.
      ops.renderApp = () => {
        throw new Error('No scorer.');
      };
    },
  ],
])('a start that %s is taken back', (_what, reason, fail) => {
  setUp(['a', 'b']);
  fail();
  expectFailure(reason, () => {
    ops.startCasualGame = startCasualGame;
    gameLaunches.x01 = x01;
    ops.renderApp = () => {};
  });
});

const ONE_LEG = 'Finish All needs Single Leg. Switch it off to play a leg or set match.';
const UNLIMITED = 'Choose Unlimited rounds for Finish All.';
const THREE = ['a', 'b', 'c'];

// Finish All is judged from three players up. With two, the switch is ignored, so 15 rounds and
// two legs pass; with three, the same setup gives both messages, the one about legs first.
it.each<[players: PlayerId[], options: object, format: Partial<MatchFormat>, errors: string[]]>([
  [THREE, { roundLimit: 0 }, legs(1), []],
  [THREE, { roundLimit: 15 }, legs(2), [ONE_LEG, UNLIMITED]],
  [['a', 'b'], { roundLimit: 15 }, legs(2), []],
  [[], {}, {}, ['Select at least 1 Player.']],
  [THREE, { startingScore: 100, roundLimit: 0 }, {}, ['Starting score must be a whole number from 101 to 1501.']],
])('%j playing on until everyone has finished, with %o and %o', (players, options, format, errors) => {
  expect(m14FinalValidation(setUp(players, { continueAllPlacements: true, ...options }, format)).errors).toEqual(
    errors,
  );
});

it('says first that no game is chosen', () => {
  // Without a game the options fail too, but this message is put in front of theirs, and the first
  // is the one START shows.
  expect(m14FinalValidation().errors[0]).toBe('Choose a migrated game.');
  expect(m14LaunchX01()).toBe(false);
  expect(m14SetupUi.launchError).toBe('Choose a migrated game.');
});
