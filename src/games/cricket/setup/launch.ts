/** How a game of the Cricket family that was set up is started, for players or for two sides. */
import { ops } from '../../../core/operations';
import type { MatchRecord } from '../../../data/records';
import { activeNight } from '../../../domain/open-play';
import { m14EnsureSetupDraft, type SetupDraft } from '../../../setup/draft/draft';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { startCasual } from '../../../setup/launch/casual-start';
import { type LaunchConfig, launchConfig } from '../../../setup/launch/config';
import { gameLaunches, m14ApplyProductionFormat } from '../../../setup/launch/launch';
import { m15bIsMigratedTargetGame, m15bTargetValidation, type TacticsChoices, type TargetOptions } from './options';

/**
 * The common launch settings joined with the checked options of the game. The scoring mode is held
 * twice: as a boolean for the record and as the key used by the setup.
 */
export interface TargetLaunchConfig extends LaunchConfig, TacticsChoices {
  gameId: string;
  /** The id that says by itself whether the game scores, where there is one. */
  choice: string;
  /**
   * Mickey is a type of its own here, with no variant; the other games are of type cricket and are
   * told apart by the variant.
   */
  gameType: 'cricket' | 'mickey';
  variant: string | null;
  scoringMode: boolean;
  scoringModeKey: TargetOptions['scoringMode'];
}

/**
 * From the usual id to its no-score form. A game that is not in the table keeps its id and carries
 * the choice in scoringMode alone.
 */
const NO_SCORE_IDS: Record<string, string> = { 'cricket-standard': 'cricket-no-score', 'mickey-1': 'mickey-0' };

/**
 * Throws for a game outside the family, before any record exists. A draft for mickey-0 without
 * scoring gives gameId mickey-1, choice mickey-0, type mickey and a null variant;
 * cricket-cutthroat gives the variant cutthroat.
 */
export function m15bBuildTargetLaunchConfig(draft: SetupDraft = m14EnsureSetupDraft()): TargetLaunchConfig {
  const config = launchConfig(draft);
  if (!m15bIsMigratedTargetGame(draft.game)) throw new Error('Complete the setup before starting.');
  // The validation also returns the options in their converted form, so they are taken from it and
  // not from the raw draft; its verdict and messages are left out of the config.
  const { valid: _valid, errors: _errors, ...options } = m15bTargetValidation(draft.game, draft.gameOptions);
  const { gameId, scoringMode } = options;
  const [scores, mickey] = [scoringMode === 'scoring', gameId === 'mickey-1'];
  // The later properties win: the options replace fields of the same name in the common config,
  // and scoringMode then turns from a key into a boolean.
  return {
    ...config,
    ...options,
    choice: (!scores && NO_SCORE_IDS[gameId]) || gameId,
    gameType: mickey ? 'mickey' : 'cricket',
    variant: mickey ? null : gameId.replace('cricket-', ''),
    scoringMode: scores,
    scoringModeKey: scoringMode,
  };
}

/** With these the record is whole before the match starts. */
function matchOptions(config: TargetLaunchConfig): CasualOptions {
  // Fields are picked by name, so ids, dates and players of the config do not slip into the
  // options of the record.
  const { scoringMode, matchFormat, continueAllPlacements } = config;
  const { tacticsRange, tacticsMode, tacticsRounds, tacticsOverkill } = config;
  return { scoringMode, matchFormat, continueAllPlacements, tacticsRange, tacticsMode, tacticsRounds, tacticsOverkill };
}

/**
 * Passes on just the name and the players of each side. The choice is the usual game id, so it is
 * the options that tell whether the game scores.
 */
function m15bCreateTeamCasualTarget(config: TargetLaunchConfig): MatchRecord {
  const { date, gameId, launchSides = [] } = config;
  const sides = launchSides.map(({ displayName, playerIds }) => ({ displayName, playerIds }));
  return startCasual({ date, choice: gameId, sides, options: matchOptions(config) });
}

/**
 * The production format is applied before either path starts a match. Sides get their record
 * straight from startCasual; for single players the match is read back as the first of the active
 * night, which gives undefined when there is none.
 */
export function m15bLaunchTarget(config: TargetLaunchConfig): MatchRecord | undefined {
  m14ApplyProductionFormat(config.matchFormat);
  if (config.participantMode === 'teams') return m15bCreateTeamCasualTarget(config);
  const { date, playerIds = [], gameId, bestOf } = config;
  ops.startCasualGame(date, playerIds, gameId, bestOf, 501, 'double', false, matchOptions(config));
  return activeNight()?.matches[0];
}

// Registers the launch under the name cricket when the module loads; Mickey goes through it as
// well.
gameLaunches.cricket = draft => m15bLaunchTarget(m15bBuildTargetLaunchConfig(draft));
