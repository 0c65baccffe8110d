/*
 * Checks that changing one section of the setup draft clears the sections that depend on it and
 * leaves the others equal. Each test starts from a fresh document and a reset draft. The table
 * tests fill a draft through `complete`, make one change and compare the result with the earlier
 * copy or the expected sections. The remaining tests cover choosing a game again, refused input,
 * copying, and what a game's capabilities report.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState } from '../../data/document';
import { m14X01SetupAdapter } from '../../games/x01/setup/step';
import { aDocument } from '../../testing/documents';
import { gameSetups } from '../adapters';
import { M15B_TARGET_CAPABILITIES, m14CapabilityContract } from '../capabilities';
import { m14SelectGame } from '../steps/game';
import {
  m14ChangeSetupDraft,
  m14CreateSetupDraft,
  m14ReadSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
  m14UpdateSetupDraft,
  type SetupDraft,
} from './draft';

/** A second family, which keeps the mode of an X01 game although X01 does not keep its own. */
const cricket = {
  serves: (id: string) => id.startsWith('cricket-'),
  adapter: (id: string) => ({
    ...m14X01SetupAdapter(id),
    family: 'cricket' as const,
    capabilities: M15B_TARGET_CAPABILITIES,
    // There is no `startingScore` here, so the game test can tell that the X01 options are gone
    // after a switch to cricket.
    defaultOptions: () => ({ scoringMode: 'scoring' }),
    canPreserveModeFrom: () => true,
  }),
  optionsSummary: () => '',
};

const LEGS = { mode: 'legs', legsToWin: 3, setsToWin: 1, legsPerSetToWin: 1 } as const;

beforeEach(() => {
  replaceState(aDocument());
  // `redraw` calls this operation, so the stub lets code that redraws run without a dialog.
  ops.m14RenderSetupPreview = () => null;
  gameSetups.cricket = cricket;
  m14ResetSetupDraft();
});

/** Everything chosen, down to the order. */
function complete(game: string): SetupDraft {
  // The order of these calls matters: a new mode or new players empty `teams` and `turnOrder`, so
  // the sides and the order have to be written last.
  m14ChangeSetupDraft('game', game);
  m14ChangeSetupDraft('mode', 'teams');
  m14ChangeSetupDraft('matchFormat', LEGS);
  m14ChangeSetupDraft('players', ['c', 'a']);
  m14UpdateSetupDraft('teams', [
    { key: 'A', displayName: 'One', playerIds: ['c'] },
    { key: 'B', displayName: '', playerIds: ['a'] },
  ]);
  return m14ChangeSetupDraft('turnOrder', { kind: 'teams', model: 'ordered-sides', startingSideKey: 'B' });
}

const NO_SIDES = { teams: [], turnOrder: [] };
const NO_MODE = { mode: null, matchFormat: null };

describe('a change clears what depends on it, and nothing else', () => {
  it.each<[string, () => SetupDraft, Partial<SetupDraft>]>([
    ['the options', () => m14ChangeSetupDraft('gameOptions', { roundLimit: 0 }), { gameOptions: { roundLimit: 0 } }],
    ['the same mode', () => m14ChangeSetupDraft('mode', 'teams'), NO_SIDES],
    ['the players', () => m14ChangeSetupDraft('players', ['a', 'b', 'c']), { players: ['a', 'b', 'c'], ...NO_SIDES }],
    [
      'the format',
      () => m14ChangeSetupDraft('matchFormat', { ...LEGS, legsToWin: 5 }),
      { matchFormat: { ...LEGS, legsToWin: 5 } },
    ],
  ])('%s', (_what, change, expected) => {
    // `before` is a copy, so the change cannot alter it, and the full comparison also catches a
    // section that was cleared needlessly.
    const before = complete('x01-501');
    expect(change()).toEqual({ ...before, ...expected });
  });

  // The third column holds what differs from keeping the mode: cricket accepts the mode of an X01
  // game, while the last two rows lose both mode and format.
  it.each([
    ['x01-501', 'x01-301', {}],
    ['x01-501', 'cricket-standard', {}],
    ['cricket-standard', 'x01-501', NO_MODE],
    ['x01-501', 'practice-170', NO_MODE],
  ])('the game, from %s to %s', (from, to, mode) => {
    const { players } = complete(from);
    const draft = m14ChangeSetupDraft('game', to);
    expect(draft).toMatchObject({ game: to, mode: 'teams', matchFormat: LEGS, ...mode, players, ...NO_SIDES });
    // For `x01-301`, `slice(4)` leaves `301`, the starting score expected from the new game's
    // defaults.
    expect(draft.gameOptions.startingScore).toBe(to.startsWith('x01') ? Number(to.slice(4)) : undefined);
  });

  it('the game chosen once more: its options begin anew, and later steps wait to be reached again', () => {
    complete('x01-501');
    m14ChangeSetupDraft('gameOptions', { startingScore: 301 });
    m14SetupUi.maxStepReached = 5;
    expect(m14SelectGame('x01-501').gameOptions.startingScore).toBe(501);
    expect(m14SetupUi.maxStepReached).toBe(2);
  });
});

it('keeps out what it does not know, and hands out copies', () => {
  expect(() => m14UpdateSetupDraft('match' as keyof SetupDraft, [])).toThrow('Unknown setup draft section: match');
  expect(() => m14ChangeSetupDraft('game', 'x01-333')).toThrow('Unknown game choice.');
  // The push reaches a copy only. The refused game above threw before anything was cleared, so the
  // draft still equals a new one.
  m14ReadSetupDraft().players.push('a');
  expect(m14ReadSetupDraft()).toEqual(m14CreateSetupDraft());
});

it('tells what a game can be played as', () => {
  expect(m14CapabilityContract('x01-501')).toMatchObject({
    source: 'authoritative-game-adapter',
    values: { supportsTeams: true, legWinChoices: [1, 2, 3, 4, 5, 7, 9], participant: { teamsMin: 2 } },
  });
  expect(m14CapabilityContract('practice-170')).toMatchObject({ valuesAssigned: false, values: null });
});
