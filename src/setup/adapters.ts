/**
 * What a game gives the setup: its options, and what it can be played as. The steps draw and check from this record and
 * name no game. A family joins by filling its place in `gameSetups`.
 */
import { ops } from '../core/operations';
import type { MatchFormat, PlayerRecord, PlayMode } from '../data/records';
import { m15bCanonicalGameId } from '../domain/games/catalogue';
import type { GameFamilyId } from '../domain/games/families';
import { m14GameCatalog } from './catalogue';
import type { GameOptions, SetupDraft } from './draft/draft';
import { setupPolicy } from './policy';

export interface ParticipantCapabilities {
  individualMin: number | null;
  individualMax: number | null;
  teamsMin: number | null;
  teamsMax: number | null;
  teamCount: number;
  teamsRequireEven: boolean;
  teamsRequireExactlyFour: boolean;
  supportsUnevenSides: boolean;
  allowsGuests: boolean;
  allowsAddPlayer: boolean;
  selectionMode: 'multi';
}

export interface GameCapabilities {
  supportsIndividual: boolean;
  supportsTeams: boolean;
  supportsSingleLeg: boolean;
  supportsLegs: boolean;
  supportsSets: boolean;
  supportsFirstTo: boolean;
  supportsBestOf: boolean;
  supportsCustomScore: boolean;
  supportsRoundLimit: boolean;
  legWinChoices: readonly number[];
  setWinChoices: readonly number[];
  legsPerSetChoices: readonly number[];
  participant: ParticipantCapabilities;
}

/** What is wrong, the first thing first. */
export interface Validation {
  valid: boolean;
  errors: string[];
}

/** A game that nobody configures here has only its identity and family. */
export interface GameSetupAdapter {
  gameIdentity: { id: string; label: string; sourceGameId: string; sourceGameIds?: string[] };
  family: GameFamilyId;
  /** The panel of the OPTIONS step, escaped. */
  optionsRenderer: ((draft: SetupDraft) => string) | null;
  capabilities: GameCapabilities | null;
  validation: ((options: GameOptions) => Validation) | null;
  defaultOptions: (() => GameOptions) | null;
  defaultMode: (() => PlayMode) | null;
  defaultMatchFormat: (() => MatchFormat) | null;
  modeValidation: ((draft: SetupDraft) => Validation) | null;
  participantSource: ((draft: SetupDraft) => PlayerRecord[]) | null;
  playerValidation: ((draft: SetupDraft) => Validation) | null;
  defaultPlayers: (() => string[]) | null;
  serializeOptions: ((options: GameOptions) => GameOptions) | null;
  matchConfigBuilder: ((draft: SetupDraft) => unknown) | null;
  /** Whether mode and format stay when this game takes the place of another. */
  canPreserveModeFrom: ((previous: GameSetupAdapter, mode: PlayMode) => boolean) | null;
}

export interface GameSetup {
  serves(gameId: string): boolean;
  adapter(gameId: string): GameSetupAdapter;
  /** The card of the GAME step that stands for the chosen options, when that need not be the game's own. */
  cardOf?(draft: SetupDraft): string | null;
  /** What the summary calls the game, when that is not its label. */
  summaryName?: string;
  /** The chosen options in one line of the summary. */
  optionsSummary(options: GameOptions): string;
}

/** Who configures which games; the first that serves one answers for it. */
export const gameSetups: Partial<Record<'x01' | 'cricket' | 'halfIt' | 'golf', GameSetup>> = {};

export const gameSetupOf = (gameId: unknown): GameSetup | undefined => {
  const id = m15bCanonicalGameId(gameId);
  return Object.values(gameSetups).find(setup => setup.serves(id));
};

const identityOnly = (id: string, label: string, family: GameFamilyId): GameSetupAdapter => ({
  gameIdentity: { id, label, sourceGameId: id },
  family,
  optionsRenderer: null,
  capabilities: null,
  validation: null,
  defaultOptions: null,
  defaultMode: null,
  defaultMatchFormat: null,
  modeValidation: null,
  participantSource: null,
  playerValidation: null,
  defaultPlayers: null,
  serializeOptions: null,
  matchConfigBuilder: null,
  canPreserveModeFrom: null,
});

/** The adapter of a game, or null for one that the setup does not offer. */
export function m14PreviewAdapter(gameId: unknown): GameSetupAdapter | null {
  const id = m15bCanonicalGameId(gameId);
  const entry = m14GameCatalog().find(game => game.id === id);
  if (!entry) return null;
  const adapter = gameSetupOf(id)?.adapter(id);
  return adapter ? setupPolicy().narrow(adapter) : identityOnly(id, entry.label, entry.family);
}
ops.m14PreviewAdapter = m14PreviewAdapter;
