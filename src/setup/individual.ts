/** Half It and Golf in the setup: everyone plays alone. Each joins with `addIndividualGame`; the rest is the same. */
import { clone } from '../core/json';
import { ops } from '../core/operations';
import type { MatchFormat, PlayerId } from '../data/records';
import { SINGLE_LEG } from '../domain/match-format';
import { attemptStart } from '../domain/open-play';
import type { Game } from '../domain/sides/thrower';
import { type GameSetup, type GameSetupAdapter, gameSetups, type Validation } from './adapters';
import { M15C_INDIVIDUAL_CAPABILITIES } from './capabilities';
import { type GameOptions, m14ChangeSetupDraft, m14EnsureSetupDraft, redraw, type SetupDraft } from './draft/draft';
import { m14ModeValidation } from './draft/mode';
import { m14ParticipantSource, m14PlayerValidation } from './draft/players';
import { launchConfig } from './launch/config';
import { gameLaunches, m14ApplyProductionFormat } from './launch/launch';

const PLACES = { 'party-half-it': 'halfIt', 'party-golf': 'golf' } as const;
type IndividualGameId = keyof typeof PLACES;

export interface IndividualLaunchConfig {
  date: string;
  gameId: IndividualGameId;
  /** In throwing order. */
  playerIds: PlayerId[];
  startingPlayerId: PlayerId | undefined;
  matchFormat: MatchFormat;
  bestOf: number;
  participantMode: 'individual';
  halfItMode?: 'custom';
  halfItSequence?: string[];
  golfFormat?: string;
}

export interface IndividualGame extends Pick<GameSetup, 'summaryName' | 'optionsSummary'> {
  identity: { id: string; label: string };
  defaultOptions(): GameOptions;
  validation(options: GameOptions): Validation;
  optionsRenderer(draft: SetupDraft): string;
  /** What valid options add to the launch. */
  launchOptions(options: GameOptions): Partial<IndividualLaunchConfig>;
  /** Adds the one record, or throws. Its format and its counters are set afterwards. */
  start(config: IndividualLaunchConfig): Game;
}

const games = {} as Record<IndividualGameId, IndividualGame>;

const m15cIsMigratedGame = (gameId: unknown): gameId is IndividualGameId => Object.hasOwn(PLACES, String(gameId));

export function m15cUpdateOptions(options: GameOptions): true {
  m14ChangeSetupDraft('gameOptions', options);
  redraw();
  return true;
}

/** Throws what is wrong with the draft, which stays as it is. */
export function m15cBuildIndividualLaunchConfig(draft: SetupDraft = m14EnsureSetupDraft()): IndividualLaunchConfig {
  const { date, playerIds = [], startingPlayerId, matchFormat, bestOf, participantMode } = launchConfig(draft);
  const gameId = draft.game;
  if (!m15cIsMigratedGame(gameId)) throw new Error('Complete the setup before starting.');
  if (participantMode !== 'individual') throw new Error('Half-It Custom and Golf are Individual games.');
  const options = games[gameId].launchOptions(clone(draft.gameOptions));
  return { date, gameId, playerIds, startingPlayerId, matchFormat, bestOf, participantMode, ...options };
}

/** Answers the Half It match, or the Golf game. One change: when it fails, nothing is left of it. */
export const m15cLaunchIndividual = (config: IndividualLaunchConfig): Game =>
  attemptStart(() => {
    const { gameId, matchFormat, bestOf } = config;
    m14ApplyProductionFormat(matchFormat);
    const game = games[gameId].start(config);
    Object.assign(game, { matchFormat: clone(matchFormat), bestOf, legWins: {}, setWins: {}, currentSetLegWins: {} });
    return ops.hfInitLifecycle(game);
  });

function m15cSetupAdapter(gameId: IndividualGameId): GameSetupAdapter {
  const { identity, optionsRenderer, validation, defaultOptions } = games[gameId];
  return {
    gameIdentity: { ...identity, sourceGameId: gameId },
    family: 'party',
    optionsRenderer,
    capabilities: M15C_INDIVIDUAL_CAPABILITIES,
    validation,
    defaultOptions,
    defaultMode: () => 'individual',
    defaultMatchFormat: () => ({ ...SINGLE_LEG }),
    modeValidation: draft => m14ModeValidation(draft, M15C_INDIVIDUAL_CAPABILITIES),
    participantSource: m14ParticipantSource,
    playerValidation: draft => m14PlayerValidation(draft, M15C_INDIVIDUAL_CAPABILITIES.participant),
    defaultPlayers: () => [],
    serializeOptions: clone,
    matchConfigBuilder: m15cBuildIndividualLaunchConfig,
    canPreserveModeFrom: previous => previous.family === 'party',
  };
}

/** Fills the game's places in `gameSetups` and `gameLaunches`. */
export function addIndividualGame(gameId: IndividualGameId, game: IndividualGame): void {
  const { summaryName, optionsSummary } = game;
  games[gameId] = game;
  gameSetups[PLACES[gameId]] = {
    serves: id => id === gameId,
    adapter: () => m15cSetupAdapter(gameId),
    summaryName,
    optionsSummary,
  };
  gameLaunches[PLACES[gameId]] = draft => m15cLaunchIndividual(m15cBuildIndividualLaunchConfig(draft));
}
