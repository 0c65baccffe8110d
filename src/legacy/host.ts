/**
 * The host adapter: through it the published modules, the acceptance suite and a console reach the application.
 * Replacing an operation here replaces it for every caller inside the application too.
 */

import { rcTournamentContext } from '../competition/tournament-play/context';
import { rcContinueTournamentAfterMatch, rcResolveTournamentTuple } from '../competition/tournament-play/opening';
import { nowISO, seasonFor, today, uid } from '../core/clock';
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { nameOf, replaceState, state } from '../data/document';
import type { StateDocument } from '../data/records';
import { commitAtOnce, save } from '../data/save';
import { cricketTargets } from '../domain/games/cricket-targets';
import { matchTitle } from '../domain/games/labels/match';
import { MICKEY_TARGETS } from '../domain/games/tables';
import { vqPlacementWinner, vqRecordPlacement } from '../domain/match/result/placements';
import { hfFormat, hfFormatForMatch } from '../domain/match-format';
import { leaguePlayableFixtures, syncNightStages } from '../domain/nights/progress';
import { stagePlanMatches } from '../domain/nights/stages/matches';
import { activeNight, currentGolf, golfById, matchById, nightById } from '../domain/open-play';
import { t65SyncActiveIndex, t641SyncActiveIndex } from '../domain/sides/cursor';
import { hfOrder, t641LegTurnOrder } from '../domain/sides/order';
import { getPlayMode, isX01 } from '../domain/sides/sides';
import { createTeamMatchRecord, validateMatchSides } from '../domain/sides/validation';
import { v50EventStageMatches } from '../domain/tournaments/matches';
import { v35TournamentById, v50FindEventMatch } from '../domain/tournaments/records';
import { v50EventChampion } from '../domain/tournaments/stages';
import { challengeTarget, newChallengeEngine } from '../games/challenge/rules';
import { newTargetEngine } from '../games/cricket/engine';
import { advanceGolfHole } from '../games/golf/play';
import { v44GolfFormatInfo } from '../games/golf/rules/courses';
import { setupGolfRound } from '../games/golf/rules/holes';
import { golfHoleScoreFromDarts, golfTotals } from '../games/golf/rules/scoring';
import { newX01Engine, t641NewTeamEngine } from '../games/x01/engine';
import { normalize, t64NormalizeRuntimeState } from '../intake/defaults/normalize';
import { rcExitTournamentScorer } from '../match-end/leaving/continue';

/** Members that hand out one operation or constant for good. */
const FIXED = {
  clone,
  uid,
  nowISO,
  nameOf,
  seasonFor,
  today,
  save,
  activeNight,
  activeGolf: currentGolf,
  normalize,
  t64NormalizeRuntimeState,
  MICKEY_TARGETS,
  nightById,
  matchById,
  cricketTargets,
  matchTitle,
  isX01,
  getPlayMode,
  createTeamMatchRecord,
  validateMatchSides,
  hfFormat,
  hfFormatForMatch,
  hfOrder,
  t641LegTurnOrder,
  t641SyncActiveIndex,
  t65SyncActiveIndex,
  vqRecordPlacement,
  vqPlacementWinner,
  newX01Engine,
  t641NewTeamEngine,
  newTargetEngine,
  newChallengeEngine,
  challengeTarget,
  golfById,
  setupGolfRound,
  golfHoleScoreFromDarts,
  golfTotals,
  v44GolfFormatInfo,
  advanceGolfHole,
  v50FindEventMatch,
  v50EventStageMatches,
  v35TournamentById,
  v50EventChampion,
  rcResolveTournamentTuple,
  rcTournamentContext,
  rcExitTournamentScorer,
  rcContinueTournamentAfterMatch,
  stagePlanMatches,
  leaguePlayableFixtures,
  syncNightStages,
};

/** Members that answer the operation in force at every access. */
const READ = [
  'renderApp',
  'rcFinalizeTournamentMatch',
  'rcResolveTournamentProgress',
  'hfTransitionSummary',
  'vqGoHomeFromScorer',
  'm14PreviewAdapter',
  'm14FinalValidation',
  'm14BuildTeams',
  'm14RenderGameStep',
  'm14RenderModeStep',
  'm14RenderPlayersStep',
  'm14RenderTurnOrderStep',
  'm14RenderSetupStep',
  'm14ReadSetupDraft',
  'm14ResetSetupDraft',
  'm14RenderSetupPreview',
  'm14MovePlayerToTeam',
  'openEditScoreLog',
];

/** Members that may be replaced as well. */
const REPLACEABLE = [
  'startNight',
  'v50DecorateTournamentMatch',
  'rcOpenTournamentMatch',
  'hfInitLifecycle',
  'hfRecordLegResult',
  'hfAdvanceLeg',
  'hfCompleteWinner',
  'startMatch',
  'startCasualGame',
  'completeMatch',
  'renderMatchScorer',
];

/**
 * Only state has a known type; every other member is unknown to the compiler, so typed code must
 * narrow or cast it before a call.
 */
export type HostAdapter = Record<string, unknown> & { state: StateDocument };

/**
 * Members from FIXED are plain copies of references: assigning host.save changes this one object
 * and leaves the application's own save alone. The members from the two lists go through ops
 * instead, so two adapters made by separate calls show the same operations.
 */
export function hostAdapter(): HostAdapter {
  // The cast gives another view of the same ops object and not a copy. That is what lets a write
  // through the adapter reach the callers inside the application.
  const current = ops as unknown as Record<string, unknown>;
  const host = {
    ...FIXED,
    // The imported state is a live binding, so a getter follows it when the document is replaced.
    // A plain property would keep the document that was in force when the adapter was made.
    get state() {
      return state;
    },
    // An imported binding cannot be assigned from another module, so host.state = next has to go
    // through replaceState.
    set state(next: StateDocument) {
      replaceState(next);
    },
    // True means that commitAtOnce returned without throwing; whatever it returns itself is not
    // passed on.
    commit() {
      commitAtOnce();
      return true;
    },
  };
  // There is no setter, so assigning one of these names leaves ops unchanged, and throws a
  // TypeError in strict code. The properties are marked enumerable because defineProperty hides
  // them from Object.keys otherwise.
  for (const name of READ) Object.defineProperty(host, name, { enumerable: true, get: () => current[name] });
  for (const name of REPLACEABLE) {
    // After host.startMatch = fn, ops.startMatch is fn, so both the next read here and any caller
    // that looks the operation up in ops get it. A name moved from this list to READ would lose
    // that ability, and productionBindings could no longer be made to notice a change by this way.
    Object.defineProperty(host, name, {
      enumerable: true,
      get: () => current[name],
      set: operation => {
        current[name] = operation;
      },
    });
  }
  // The compiler does not see properties added by defineProperty, so the type has to be stated by
  // a cast.
  return host as unknown as HostAdapter;
}
