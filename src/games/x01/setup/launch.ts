/** How an X01 game that was set up is started, for players or for two sides. */
import { ops } from '../../../core/operations';
import type { MatchRecord } from '../../../data/records';
import { activeNight } from '../../../domain/open-play';
import { M14_X01_PRESETS } from '../../../setup/capabilities';
import { m14EnsureSetupDraft, type SetupDraft } from '../../../setup/draft/draft';
import { startCasual } from '../../../setup/launch/casual-start';
import { type LaunchConfig, launchConfig } from '../../../setup/launch/config';
import { gameLaunches } from '../../../setup/launch/launch';
import { type X01Options, x01OptionsOf } from './options';

/**
 * startingScore and customScore carry the same number, because both ways of starting below hand on
 * customScore, whatever the choice is.
 */
export interface X01LaunchConfig
  extends LaunchConfig,
    Pick<X01Options, 'inMode' | 'outMode' | 'inputMode' | 'roundLimit'> {
  choice: string;
  startingScore: number;
  customScore: number;
}

/**
 * Fills gaps through x01OptionsOf but checks nothing: a null startingScore would become 0 by
 * Number, so the draft has to pass m14X01Validation before it gets here. The choice follows the
 * number and not the mode, so a typed score that equals a preset starts as that preset.
 */
export function m14BuildX01LaunchConfig(draft: SetupDraft = m14EnsureSetupDraft()): X01LaunchConfig {
  const config = launchConfig(draft);
  const { startingScore, inMode, outMode, inputMode, roundLimit } = x01OptionsOf(draft);
  const start = Number(startingScore);
  return {
    ...config,
    choice: M14_X01_PRESETS.includes(start) ? `x01-${start}` : 'x01-custom',
    startingScore: start,
    customScore: start,
    inMode,
    outMode,
    inputMode,
    roundLimit: Number(roundLimit),
  };
}

/**
 * Shared by both ways of starting, so players and sides get the same match options. outMode is
 * left out because it is passed on its own.
 */
const matchOptions = ({ inMode, inputMode, roundLimit, continueAllPlacements }: X01LaunchConfig) => ({
  inMode,
  inputMode,
  x01Rounds: roundLimit,
  continueAllPlacements,
});

function m14CreateTeamCasualX01(config: X01LaunchConfig): MatchRecord {
  const { date, choice, bestOf, customScore, outMode, launchSides = [] } = config;
  const sides = launchSides.map(({ displayName, playerIds }) => ({ displayName, playerIds }));
  return startCasual({ date, choice, bestOf, customScore, outMode, sides, options: matchOptions(config) });
}

function startPlayers(config: X01LaunchConfig): MatchRecord | undefined {
  const { date, playerIds = [], choice, bestOf, customScore, outMode } = config;
  // The new match is not taken from this call but read back as the first of the active night, so
  // it has to stand at the front of that list. With no active night the result is undefined.
  ops.startCasualGame(date, playerIds, choice, bestOf, customScore, outMode, false, matchOptions(config));
  return activeNight()?.matches[0];
}

gameLaunches.x01 = draft => {
  const config = m14BuildX01LaunchConfig(draft);
  return config.participantMode === 'teams' ? m14CreateTeamCasualX01(config) : startPlayers(config);
};
