/** A new game is set up without the players, sides and order of the one before. The chosen game stays. */
import { isRecord } from '../core/json';
import { state } from '../data/document';
import type { StateDocument } from '../data/records';
import { closePlay } from './open-play';

const noChoices = () => ({
  ui653IndividualOrder: [],
  hfTeamRosters: [[], []],
  hfStarterMode: 'default',
  hfStarterPlayerId: '',
  t641TeamSlots: ['', '', '', ''],
  t641TeamNames: ['', ''],
  t641X01PlayMode: 'individual',
  t641IncludeGuests: false,
  // Left out of the stored text all the same, whereas `delete` would slow every later save.
  ui654TeamSizes: undefined,
  ui6521TeamSizeTouched: undefined,
  ui6521TeamSizeMigrated: undefined,
  t641X01Setup: undefined,
  v6536KillerAssignments: undefined,
});

/** Puts the setup back to its first step, with nobody chosen. */
export function ui6528ClearTransientSetup(): StateDocument {
  const { ui } = state;
  const steps = isRecord(ui.ui657) ? ui.ui657 : {};
  Object.assign(ui, noChoices(), { ui657: { ...steps, setupStep: 1, teamTab: 0, draft: {} } });
  return state;
}

/** As above, with nothing open any more. What is unfinished stays resumable. */
export function v6536ResetFreshSetup(): StateDocument {
  ui6528ClearTransientSetup();
  closePlay({ historyDetail: null, backgroundLeagueId: null, scorerOriginCategory: '' });
  return state;
}

/** As above, and the game picker is shown. */
export function resetNewGameWorkflow(): StateDocument {
  v6536ResetFreshSetup().ui.page = 'games';
  return state;
}
