/** Every group of the report, in its order. A group may stand here more than once; a key may not. */
import { cricketSetup, scoringModes } from './launch/cricket';
import { waterPenalty } from './launch/golf-holes';
import { halfItAndGolf } from './launch/half-it-and-golf';
import { venueRelease } from './launch/venue';
import { setupOptions } from './layout/picker-form';
import { golfTouchTargets, scorerVisibility } from './layout/scorer-visibility';
import { density, responsiveShell, scrollAuthority, setupWorkflow } from './layout/scrolling';
import { applicationShell, interactionShell, simpleNavigation, tabletShell } from './layout/shell/groups';
import { ownerLogo } from './layout/shell/logo';
import { singleScreen } from './layout/single-screen';
import { tabletReflow } from './layout/tablet-reflow';
import { architecture } from './rules/architecture';
import { CORE_GROUPS } from './rules/core';
import { leagueOperations } from './rules/league-operations';
import { gameFlow, matchPlay } from './rules/match-play';
import { teamGames } from './rules/teams/games';
import { currentVersion, teamRecords } from './rules/teams/records';
import { teamSizes } from './rules/teams/sizes';
import { teamX01 } from './rules/teams/x01';
import { throwingOrder } from './rules/throwing-order';
import { repairs, tournamentEvents } from './rules/tournament-play';
import type { Group } from './runner';
import { localAdmin } from './screens/admin';
import { appearance, surfaces } from './screens/appearance';
import { drillPads, drills } from './screens/games/practice';
import { roundLimits, scorerEntry, x01StageOptions } from './screens/games/x01';
import { leavingAndMusic } from './screens/leaving';
import { cricketChoices, partyChoices, practiceChoices } from './screens/picker';
import { imageSources, pictureEditors } from './screens/pictures';
import {
  currentChoices,
  destinations,
  directControls,
  followUps,
  hubs,
  optionPanels,
  physicalDevices,
  playAndScorers,
  stabilisation,
  targetScorers,
  typedScores,
} from './screens/refinements';
import { playerControls, playerRecords, rosterScreens } from './screens/roster';
import { practiceStages, stageChoices } from './screens/stages';
import { targetScorer } from './screens/target-scorer';
import { turnEnds } from './screens/turn-ends';
import { usability } from './screens/usability';
import { FAMILY_GROUPS } from './setup/families';
import { modeAndFormat, playerSearch, playerSelection, teamIsolation } from './setup/mode-and-players';
import { setupShell, x01Options } from './setup/structure';
import { teamBalance, turnOrder } from './setup/turn-order';

/** What `VqM22Runtime.runTests` gives. */
export const RUNTIME_GROUPS: Group[] = [
  ...CORE_GROUPS,

  // Games, roster, appearance and teams.
  roundLimits,
  drills,
  drillPads,
  scorerEntry,
  x01StageOptions,
  cricketChoices,
  practiceChoices,
  partyChoices,
  optionPanels,
  practiceStages,
  stageChoices,
  imageSources,
  pictureEditors,
  typedScores,
  directControls,
  targetScorers,
  playAndScorers,
  hubs,
  destinations,
  tournamentEvents,
  currentChoices,
  repairs,
  physicalDevices,
  followUps,
  playerRecords,
  stabilisation,
  playerControls,
  rosterScreens,
  appearance,
  currentVersion,
  teamRecords,
  teamX01,
  teamGames,
  matchPlay,
  surfaces,
  throwingOrder,
  teamSizes,

  // Layout of the scorers and the shell.
  tabletReflow,
  singleScreen,
  interactionShell,
  simpleNavigation,
  applicationShell,
  ownerLogo,
  tabletShell,
  gameFlow,

  // The shared setup, launches and the venue.
  scorerVisibility,
  leavingAndMusic,
  setupShell,
  x01Options,
  ...FAMILY_GROUPS,
  modeAndFormat,
  playerSelection,
  playerSearch,
  teamIsolation,
  turnOrder,
  teamBalance,
  scoringModes,
  waterPenalty,
  cricketSetup,
  halfItAndGolf,
  venueRelease,

  // League operations.
  leagueOperations,
];

/** All that stands before the architecture. */
export const PROTECTED_GROUPS: Group[] = [
  ...RUNTIME_GROUPS,

  // The target scorer, settings and the responsive shell.
  targetScorer,
  turnEnds,
  golfTouchTargets,
  setupOptions,
  localAdmin,
  usability,
  responsiveShell,
  density,
  setupWorkflow,
  scrollAuthority,
];

/**
 * The three lists are nested: this one holds the protected groups, which in turn begin with the
 * runtime groups. A group added to `RUNTIME_GROUPS` therefore reaches all three, while one added
 * here stays out of the shorter lists. The architecture group belongs at the end, behind
 * everything that `PROTECTED_GROUPS` covers. The spreads copy the entries once, when the module
 * loads, so pushing to a shorter list later would not show up here. The group objects themselves
 * are shared between the lists, and a change to one is seen through each of them.
 */
export const GROUPS: Group[] = [...PROTECTED_GROUPS, architecture];
