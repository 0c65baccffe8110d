/** What a harness or the console finds of the setup on `window`: a few records of its operations, all on the one draft. */

import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { resetNewGameWorkflow } from '../../domain/fresh-setup';
import { activeNight } from '../../domain/open-play';
import { m14BuildX01LaunchConfig } from '../../games/x01/setup/launch';
import * as x01 from '../../games/x01/setup/options';
import { m14PreviewAdapter } from '../../setup/adapters';
import {
  M14_X01_CAPABILITIES,
  M14_X01_PRESETS,
  m14CapabilityContract,
  m14GameAdapterContract,
} from '../../setup/capabilities';
import { setupGames } from '../../setup/catalogue';
import { m14OpenSetupPreview } from '../../setup/dialog';
import * as draft from '../../setup/draft/draft';
import * as mode from '../../setup/draft/mode';
import * as players from '../../setup/draft/players';
import * as teams from '../../setup/draft/teams';
import { m14EnsureTurnOrderDefaults, m14TurnOrderValidation } from '../../setup/draft/turn-order';
import { lastLaunchError, m14FinalValidation, m14LaunchX01 } from '../../setup/launch/launch';
import { m14ExitSetupPreview, PREVIEW_HASH } from '../../setup/leaving';
import { VqM14ASetupLock } from '../../setup/modules';
import { m14EnterCasualX01, m14OpenCasualX01, m14ProductionSelectedGame } from '../../setup/picker/routing';
import { VqM14RoutingTrace } from '../../setup/picker/routing-trace';
import { CRICKET_AND_PARTY_GAMES } from '../../setup/stage-policy';
import { m14RenderModeStep } from '../../setup/steps/mode';
import { m14ApplyPlayerSearch, m14RenderPlayersStep } from '../../setup/steps/players';
import { M14_STEPS } from '../../setup/steps/steps';
import { m14SummarySlot } from '../../setup/steps/summary';
import { m14RenderTurnOrderStep } from '../../setup/steps/turn-order';
import { m14LegacyTeamUiCount, m14NeutralizeLegacyTeamUi, OLD_TEAM_SETUP } from '../teams/old-team-setup';
import { familyColourNames } from './families';

const stateVersion = STATE_VERSION;
/**
 * Serves below as a default argument, so the draft is fetched when a validator is called without
 * one, not when this module loads.
 */
const current = draft.m14EnsureSetupDraft;
/**
 * VqM14FR4Routing hands out this very array, while diagnostics spreads a new one on each call. An
 * entry pushed into the former would therefore show up in later diagnostics.
 */
const MIGRATED_FAMILIES = ['x01', 'cricket', 'party'];

/**
 * The draft operations are the functions of the draft module themselves, so a change made through
 * this record is a change to the draft the dialog uses. The steps are shallow copies: assigning to
 * a field of one leaves M14_STEPS as it was.
 */
const VqM14ASetupPreview = {
  previewHash: PREVIEW_HASH,
  stateVersion,
  steps: M14_STEPS.map(step => ({ ...step })),
  createSetupDraft: draft.m14CreateSetupDraft,
  readSetupDraft: draft.m14ReadSetupDraft,
  updateSetupDraft: draft.m14UpdateSetupDraft,
  invalidateSetupDraftFrom: draft.m14InvalidateSetupDraftFrom,
  changeSetupDraft: draft.m14ChangeSetupDraft,
  resetSetupDraft: draft.m14ResetSetupDraft,
  open: m14OpenSetupPreview,
  close: m14ExitSetupPreview,
  // Looks the operation up on ops at the call, so it may be registered or replaced after this
  // record is built. The other operations here are bound when the module loads.
  render: () => ops.m14RenderSetupPreview(),
  gameCatalog: setupGames,
  gameAdapterContract: m14GameAdapterContract,
  capabilityContract: m14CapabilityContract,
  // Reads the step fields and the draft afresh on each call. The adapter is chosen by the draft's
  // game, and activeAdapter is null when no adapter answers for it. matchCreationConnected and
  // persisted are fixed answers; nothing is measured for them.
  diagnostics() {
    const { step, maxStepReached, familyView } = draft.m14SetupUi;
    return {
      step,
      maxStepReached,
      familyView,
      draft: draft.m14ReadSetupDraft(),
      activeAdapter: m14PreviewAdapter(current().game)?.family ?? null,
      matchCreationConnected: true,
      persisted: false,
      migratedFamilies: [...MIGRATED_FAMILIES],
    };
  },
};

/**
 * The owner is a path written as text, for a reader and not for a lookup. The tables under
 * sourceSupport are the ones the options module exports, not copies, so writing to them here would
 * reach whatever else reads them.
 */
const VqM14BX01Setup = {
  stateVersion,
  canonicalStartingScoreOwner: 'm14SetupUi.draft.gameOptions.startingScore',
  sourceSupport: {
    presets: M14_X01_PRESETS,
    custom: x01.CUSTOM_START,
    inRules: x01.M14_X01_IN_RULES,
    outRules: x01.M14_X01_OUT_RULES,
    inputModes: x01.M14_X01_INPUT_MODES,
    roundLimits: x01.M14_X01_ROUND_LIMITS,
  },
  matchConfigBuilder: m14BuildX01LaunchConfig,
};

const VqM14CModeFormat = {
  stateVersion,
  renderer: m14RenderModeStep,
  // Without an argument, or with undefined, the draft of the moment is checked. A null is passed
  // on as it is, since a default argument does not replace null.
  validator: (given = current()) => mode.m14ModeValidation(given),
  setParticipantMode: mode.m14SetParticipantMode,
  setFormatType: mode.m14SetMatchFormatType,
  setFormatValue: mode.m14SetMatchFormatValue,
  capabilities: M14_X01_CAPABILITIES,
  bestOfUiSupported: false,
};

const VqPlayerSource = {
  stateVersion,
  domIndependent: true,
  matchIndependent: true,
  players: players.vqPlayers,
  player: players.playerOf,
  selectable: players.vqSelectablePlayers,
};

/**
 * Read once at load and reused by the player and turn-order records below. VqM14CModeFormat hands
 * out the whole capabilities object instead, so a later reassignment there would show in that
 * record but not in these names.
 */
const { teamsMin, teamCount, teamsRequireEven, teamsRequireExactlyFour, supportsUnevenSides } =
  M14_X01_CAPABILITIES.participant;

/**
 * Search fields are copied, so a caller cannot extend the real search by pushing into the list.
 * The teams block renames the capability fields: requiresEven is teamsRequireEven, and so on.
 */
const VqM14DPlayers = {
  stateVersion,
  renderer: m14RenderPlayersStep,
  validator: (given = current()) => players.m14PlayerValidation(given),
  source: players.m14ParticipantSource,
  toggle: players.m14TogglePlayer,
  includeGuests: players.m14SetIncludeGuests,
  search: m14ApplyPlayerSearch,
  searchFields: [...players.SEARCH_FIELDS],
  searchOwner: 'm14SetupUi.playerSearch (transient UI only)',
  teams: {
    min: teamsMin,
    teamCount,
    requiresEven: teamsRequireEven,
    requiresExactlyFour: teamsRequireExactlyFour,
    supportsUnevenSides,
  },
};

/**
 * count and neutralize answer different questions. count tells how many elements match the
 * selector; neutralize first replaces a control by its enclosing block and counts what it removed.
 * One block with two size controls inside counts as 3, yet is removed as 1. count falls back to
 * the open setup root, while neutralize must be given a root or null.
 */
const VqM14DR2TeamIsolation = {
  stateVersion,
  selector: OLD_TEAM_SETUP,
  count: m14LegacyTeamUiCount,
  neutralize: m14NeutralizeLegacyTeamUi,
  teamSizeControl: 'NONE IN M1.4',
};

/**
 * balancedTeams and balanceTeams are two separate functions, as are ensureDefaults and the
 * validator; do not merge them because the names are close.
 */
const VqM14ETurnOrder = {
  stateVersion,
  renderer: m14RenderTurnOrderStep,
  validator: (given = current()) => m14TurnOrderValidation(given),
  ensureDefaults: m14EnsureTurnOrderDefaults,
  balancedTeams: teams.m14BalancedTeams,
  buildTeams: teams.m14BuildTeams,
  balanceTeams: teams.m14BalanceTeams,
  teamOrder: teams.m14TeamOrderEntries,
  supportsUnevenSides,
  teamCount,
  matchConfigBuilder: m14BuildX01LaunchConfig,
  startGameConnected: true,
};

/**
 * Keys come in the order in which the table declares them, and the first becomes currentStrategy
 * below. Putting another strategy first in the table changes that answer.
 */
const strategies = Object.keys(teams.M14_TEAM_BUILD_STRATEGIES);

/**
 * currentStrategy is settled at load and does not follow the draft; after a build with another
 * strategy it still names the first one.
 */
const VqM14ER1TeamControl = {
  stateVersion,
  starterAction: teams.m14SetStartingSide,
  builder: teams.m14BuildTeams,
  balanceAction: teams.m14BalanceTeams,
  currentStrategy: strategies[0],
  strategies,
};

/**
 * The fields ending in Owner are function names as text and cannot be called from here.
 * buildConfig is the same builder as matchConfigBuilder in the X01 and turn-order records.
 */
const VqM14FFinalLaunch = {
  stateVersion,
  summary: m14SummarySlot,
  validator: m14FinalValidation,
  buildConfig: m14BuildX01LaunchConfig,
  launch: m14LaunchX01,
  openCasualX01: m14OpenCasualX01,
  routingOwner: 'syncGameChoice',
  individualOwner: 'startCasualGame',
  teamOwner: 'createTeamMatchRecord',
  formatOwner: 'hfEnsure',
  scorerOwner: 'renderMatchScorer',
  // Takes the first match in the list of the active night, whichever match is on the screen. With
  // no active night or an empty list the answer is null, not undefined.
  currentMatch: () => activeNight()?.matches[0] ?? null,
};

const VqM14FR4Routing = {
  stateVersion,
  currentProductionSelection: m14ProductionSelectedGame,
  enter: m14EnterCasualX01,
  open: m14OpenCasualX01,
  // A function, because the flag changes while the page runs; a plain member would keep the value
  // it had at load.
  active: () => draft.m14SetupUi.active,
  trace: VqM14RoutingTrace,
  migratedFamilies: MIGRATED_FAMILIES,
  migratedGames: CRICKET_AND_PARTY_GAMES,
};
/**
 * Builds a new record per call, so the four names that use it do not share an object. The trace
 * inside is still one and the same for all of them.
 */
const routing = () => ({ stateVersion, owner: 'syncGameChoice', trace: VqM14RoutingTrace });

/**
 * Order matters where keys meet: a name in familyColourNames would replace an equal one above the
 * spread and be replaced by an equal one below it. The two launch-error names carry the same
 * value.
 */
export const setupNames = {
  VqM14ASetupPreview,
  VqM14ASetupLock,
  VqM14BX01Setup,
  VqM14CModeFormat,
  VqM14DPlayers,
  VqM14DR2TeamIsolation,
  VqM14ETurnOrder,
  VqM14ER1TeamControl,
  VqM14FFinalLaunch,
  VqM14FR1Routing: routing(),
  VqM14FR2Routing: routing(),
  VqM14FR3Routing: routing(),
  VqM14FR4Routing,
  VqM14FR6FamilyRouting: routing(),
  VqM14RoutingTrace,
  VqPlayerSource,
  ...familyColourNames,
  resetNewGameWorkflow,
  __M14_LAST_LAUNCH_ERROR__: lastLaunchError,
  __M15C_LAST_LAUNCH_ERROR__: lastLaunchError,
};
