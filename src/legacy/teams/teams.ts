/** What a harness or the console finds of sides and team matches on `window`. */

import { T65_TEAM_CHALLENGES } from '../../domain/games/challenge-games';
import { resolveCurrentThrower, t65Current } from '../../domain/sides/cursor';
import { t641LegTurnOrder } from '../../domain/sides/order';
import {
  getMatchSides,
  getParticipantPlayerIds,
  getParticipantResult,
  getPlayMode,
  getSideForPlayer,
  isWinningParticipant,
  resolveMatchWinner,
  t65IsExpandedTeam,
  t641IsTeamX01,
} from '../../domain/sides/sides';
import { createTeamMatchRecord, createTeamMatchSides } from '../../domain/sides/validation';
import { rebuildX01FromVisits } from '../../games/x01/history/replay';
import { t641SideVisitCount } from '../../games/x01/history/visits';
import { t64NormalizeRuntimeState } from '../../intake/defaults/normalize';
import { rcValidateImportCandidate } from '../../intake/import/import';
import { t65StartTeamGame } from '../../setup/wizard/sides/launch';
import { validateFourTurnGame, validateFourTurnX01 } from './pair-engines';
import { createPairSide, T64_V6_MEMBERS_PER_SIDE, validatePairSides } from './pair-sides';
import { fourSlotsValid, startFourSlotX01, teamSetupNames } from './team-setup';

/**
 * Spread twice below, on the top level and into VqTeamsP1, so both places offer the same
 * functions. createMatchSide is the version that insists on two members, whereas
 * createTeamMatchSides and createTeamMatchRecord come straight from the domain and do not pass
 * through it.
 */
const shared = {
  getPlayMode,
  getParticipantPlayerIds,
  getMatchSides,
  getSideForPlayer,
  resolveMatchWinner,
  getParticipantResult,
  isWinningParticipant,
  createMatchSide: createPairSide,
  createTeamMatchSides,
  createTeamMatchRecord,
};

/**
 * Selects by the text before the hyphen: 'party' takes keys that begin with 'party-'. The lists
 * are made once at load.
 */
const gamesOf = (category: string) => T65_TEAM_CHALLENGES.filter(game => game.startsWith(`${category}-`));

/** The X01 operations that address players by their place, and which sides have forms of their own for. */
const x01IndexedPlayerAssumptions = Object.freeze([
  'finishX01DartVisit starterId',
  'enterX01Dart',
  'submitX01',
  'confirmX01Finish',
  'x01RunningLog',
  'rebuildX01FromVisits',
  'v22 round-limit wrappers',
  'v25PlayerStripX01',
  'v25RenderX01',
]);

/**
 * Members spread later win over equal names spread earlier. Several entries keep the
 * two-against-two rules under general names: validateMatchSides, teamSetupValid, startTeamX01 and
 * both engine validators. Others, such as rebuildTeamX01 and startTeamGame, are the operations the
 * application itself exports, so a change to those reaches this record too. The stateVersion of
 * VqTeamsP1 is a fixed 11 and does not move with STATE_VERSION, which the records in
 * teamSetupNames use.
 */
export const teamNames = {
  ...teamSetupNames,
  ...shared,
  resolveCurrentThrower,
  VqTeamsP1: {
    milestone: 'V6 UNIVERSAL TEAMS — P1 DATA FOUNDATION',
    stateVersion: 11,
    membersPerSide: T64_V6_MEMBERS_PER_SIDE,
    ...shared,
    validateMatchSides: validatePairSides,
    normalizeRuntimeState: t64NormalizeRuntimeState,
    validateImportCandidate: rcValidateImportCandidate,
    x01IndexedPlayerAssumptions,
  },
  VqTeamsP2: {
    milestone: 'V6 UNIVERSAL TEAMS — P2 X01 2v2 + UX',
    isTeamX01: t641IsTeamX01,
    teamSetupValid: fourSlotsValid,
    startTeamX01: startFourSlotX01,
    legTurnOrder: t641LegTurnOrder,
    resolveCurrentThrower,
    sideVisitCount: t641SideVisitCount,
    validateTeamX01Engine: validateFourTurnX01,
    rebuildTeamX01: rebuildX01FromVisits,
  },
  VqTeamsTonight: {
    milestone: 'V6.5 Tonight Teams Expanded',
    isExpandedTeam: t65IsExpandedTeam,
    currentThrower: t65Current,
    startTeamGame: t65StartTeamGame,
    validateEngine: validateFourTurnGame,
    practiceGames: gamesOf('practice'),
    partyGames: gamesOf('party'),
  },
};
