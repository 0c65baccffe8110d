/*
 * Follows a Cricket-family game from the setup draft to the started match. Each case opens a game,
 * fills the draft through setUp, and then launches it, changes its options or validates them. The
 * draft and the document are shared module state, so both are reset before every test, and drawing
 * is replaced by empty functions. The launch cases run for single players and for sides, since the
 * two take different paths to the record.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../../core/operations';
import { replaceState, state } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import '../../../domain/match/start/start';
import { hfFormat } from '../../../domain/match-format';
import { gameSetups } from '../../../setup/adapters';
import { m14ChangeSetupDraft, m14ReadSetupDraft, m14ResetSetupDraft } from '../../../setup/draft/draft';
import { m14SetStartingSide } from '../../../setup/draft/teams';
import { m14EnsureTurnOrderDefaults } from '../../../setup/draft/turn-order';
import { m14LaunchX01 } from '../../../setup/launch/launch';
import { m14OpenCasualX01 } from '../../../setup/picker/routing';
import { aDocument } from '../../../testing/documents';
import { useStorage } from '../../../testing/storage';
import '../family';
import { m15bBuildTargetLaunchConfig } from './launch';
import { m15bSetTargetOption, m15bTargetValidation, m15r3SetOverkill, m15r3SetVariantOption } from './options';
import './step';

// Vitest lifts this call above the imports, so the launch code gets these replacements from the
// start and leaving the setup touches no page.
vi.mock('../../../setup/leaving', () => ({ dropFragment: vi.fn(), closeSetup: vi.fn(), setupRoot: () => null }));

// Storage and document are replaced before the draft is reset, so no test starts with the nights
// or choices of another.
beforeEach(() => {
  useStorage();
  replaceState(aDocument());
  ops.renderApp = () => {};
  ops.m14RenderSetupPreview = () => null;
  m14ResetSetupDraft();
});

const options = () => m14ReadSetupDraft().gameOptions;

/**
 * The order counts. Opening the game sets the draft, the chosen options are then laid over the
 * ones already there, and the turn order is filled in last because it depends on the mode and the
 * players.
 */
function setUp(gameId: string, chosen: object = {}, mode: 'individual' | 'teams' = 'individual'): void {
  m14OpenCasualX01(gameId);
  m14ChangeSetupDraft('gameOptions', { ...options(), ...chosen });
  m14ChangeSetupDraft('mode', mode);
  m14ChangeSetupDraft('matchFormat', hfFormat({ mode: 'legs', legsToWin: 7 }));
  m14ChangeSetupDraft('players', ['a', 'b', 'c']);
  m14EnsureTurnOrderDefaults();
}

const TACTICS = { tacticsRange: 13, tacticsMode: 'slop', tacticsOverkill: true };
const NO_SCORE = { scoringMode: 'no-score' };

// The third column is the id that carries the scoring choice: mickey-0 switched to scoring becomes
// mickey-1, while cutthroat without scoring keeps its id, having no separate one. Zero tactics
// rounds must arrive as maxRounds 0 and not fall back to 50.
it.each<[string, object, string, object]>([
  ['cricket-standard', {}, 'cricket-standard', { cricketVariant: 'standard', scoringMode: true }],
  ['cricket-no-score', {}, 'cricket-no-score', { cricketVariant: 'standard', scoringMode: false }],
  ['mickey-0', {}, 'mickey-0', { type: 'mickey', scoringMode: false }],
  ['mickey-0', { scoringMode: 'scoring' }, 'mickey-1', { type: 'mickey', scoringMode: true }],
  ['cricket-cutthroat', NO_SCORE, 'cricket-cutthroat', { cricketVariant: 'cutthroat', scoringMode: false }],
  ['cricket-tactics', {}, 'cricket-tactics', { tacticsRange: 15, tacticsMode: 'strict', maxRounds: 50 }],
  ['cricket-tactics', { ...TACTICS, tacticsRounds: 0 }, 'cricket-tactics', { ...TACTICS, maxRounds: 0 }],
])('%s with %o starts whole, with one save, for players and for sides', (gameId, chosen, choice, record) => {
  for (const mode of ['individual', 'teams'] as const) {
    setUp(gameId, chosen, mode);
    expect(m15bBuildTargetLaunchConfig()).toMatchObject({ choice, participantMode: mode });
    // Storage is renewed after the setup, so the count of writes below covers the launch alone.
    // First to 7 legs also means best of 2 × 7 − 1 = 13.
    const storage = useStorage();
    expect(m14LaunchX01()).toMatchObject({
      ...record,
      status: 'in-progress',
      bestOf: 13,
      matchFormat: { legsToWin: 7 },
    });
    expect(storage.writes).toBe(1);
  }
  // The two launches leave two nights in the order of the loop, and only the engine of the second
  // plays in teams.
  expect(state.nights.map(night => night.matches[0]!.engine!.teamMode)).toEqual([undefined, true]);
});

// Naming the second side as the starter must put it first in the record. The throw order has four
// entries for three players, so someone comes up more than once before it repeats.
it('lets the chosen side throw first, on a random board that stays for the next leg', () => {
  setUp('cricket-random', {}, 'teams');
  const { key, playerIds } = m14ReadSetupDraft().teams[1]!;
  m14SetStartingSide(key);
  const match = m14LaunchX01() as MatchRecord;
  expect([match.sides![0]!.playerIds, match.throwOrder!.length]).toEqual([playerIds, 4]);
  expect(match).toMatchObject({ entryMode: 'dart', continueAllPlacements: false });
  // The board is copied before the leg advances; comparing the array with itself would pass even
  // if its contents had been drawn anew.
  const board = [...match.targets!];
  // The phase is set by hand to save playing a whole leg; the next leg must then begin with zero
  // marks on the same targets.
  match.engine!.phase = 'leg-complete';
  ops.hfAdvanceLeg(match);
  expect(match.engine!.marks).toMatchObject({ [match.sides![0]!.id]: Object.fromEntries(board.map(row => [row, 0])) });
  expect(match.targets).toEqual(board);
});

// The five changes are wrapped in a function so that they can run again after the game is
// switched. The fourth fails for its value, the fifth because scoringMode does not belong to that
// setter.
it('changes one option at a time, and only those of the game', () => {
  setUp('cricket-tactics', { continueAllPlacements: true });
  const changes = () => [
    m15bSetTargetOption('scoringMode', 'no-score'),
    m15r3SetVariantOption('tacticsRounds', '0'),
    m15r3SetOverkill(1),
    m15bSetTargetOption('scoringMode', 'other'),
    m15r3SetVariantOption('scoringMode', 'scoring'),
  ];
  // The text "0" is stored as the number 0 and the overkill value 1 as true, while
  // continueAllPlacements survives from before.
  expect(changes()).toEqual([true, true, true, false, false]);
  expect(options()).toMatchObject({ tacticsRounds: 0, tacticsOverkill: true, continueAllPlacements: true });
  expect(gameSetups.cricket!.optionsSummary(options())).toBe('NO SCORE · 20→15 · STRICT · UNLIMITED');
  m14ChangeSetupDraft('game', 'mickey-1');
  // Mickey accepts the scoring mode and refuses the Tactics options, so just the first change
  // holds.
  expect(changes()).toEqual([true, false, false, false, false]);
  expect(gameSetups.cricket!.optionsSummary(options())).toBe('NO SCORE');
});

// The range of 14 is no error for Mickey, because Tactics options are judged for Tactics only. In
// the last row the mode was never chosen, so it is refused along with 14 and 30, which are not on
// offer.
it.each([
  ['x01-501', NO_SCORE, ['Choose a supported Cricket-family game.']],
  ['mickey-0', { tacticsRange: 14 }, ['Choose Scoring or No Score.']],
  [
    'cricket-tactics',
    { ...NO_SCORE, tacticsRange: 14, tacticsRounds: 30 },
    ['Choose the Tactics number range.', 'Choose Strict or Slop Tactics.', 'Choose the Tactics round limit.'],
  ],
])('refuses %s with %o', (gameId, chosen, errors) => {
  expect(m15bTargetValidation(gameId, chosen)).toMatchObject({ valid: false, errors });
});
