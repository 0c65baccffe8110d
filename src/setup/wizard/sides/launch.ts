/** A casual game of the two sides that have been set up. */
import type { MatchRecord } from '../../../data/records';
import type { SideInput } from '../../../domain/sides/validation';
import type { CasualOptions } from '../../launch/casual-record';
import { startCasual } from '../../launch/casual-start';
import { t65ChoiceTeamCapable } from '../state';
import { hfRosters, hfTeamValid, type Rosters, teamName, ui6520TeamValidation } from './rosters';

/**
 * The position in the rosters is the number of the side. A blank or missing name becomes null, not
 * an empty text.
 */
export const namedSides = (rosters: Rosters): SideInput[] =>
  rosters.map((playerIds, side) => ({ playerIds, displayName: teamName(side) || null, competitionEntryId: null }));

/**
 * Throws the same text that the panel shows under the sides, so no side is built from an
 * incomplete line-up.
 */
function t65BuildSides(): SideInput[] {
  if (!hfTeamValid()) throw new Error(ui6520TeamValidation());
  return namedSides(hfRosters());
}

/**
 * The choice is checked before the sides, and each failure throws before startCasual is reached.
 * Team Golf comes first to get its own message.
 */
export function t65StartTeamGame(date: string, choice: string, options: CasualOptions = {}): MatchRecord {
  if (choice === 'party-golf') throw new Error('Team Golf is not included in tonight’s development build.');
  if (!t65ChoiceTeamCapable(choice)) {
    throw new Error('Teams / Doubles is not available for this game in tonight’s build.');
  }
  return startCasual({ date, choice, sides: t65BuildSides(), options });
}

export function t641StartTeamX01(
  date: string,
  choice: string,
  bestOf?: unknown,
  customScore?: unknown,
  outMode?: unknown,
  options: CasualOptions = {},
): MatchRecord {
  if (!String(choice).startsWith('x01-')) throw new Error('Teams / Doubles is available here only for X01.');
  // Checked here for its own wording; t65BuildSides repeats the check with the detailed text. The
  // X01 settings are passed on as they came.
  if (!hfTeamValid()) throw new Error('Choose the required unique eligible Players for both Teams.');
  return startCasual({ date, choice, sides: t65BuildSides(), bestOf, customScore, outMode, options });
}
