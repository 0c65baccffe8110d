/** The one game being set up. It lives in memory only; every change replaces the record, so a kept copy stays as it was. */

import { clone, type JsonRecord } from '../../core/json';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import type { MatchFormat, PlayerId, PlayMode } from '../../data/records';
import { type GameFamilyId, vqGameFamilies } from '../../domain/games/families';
import { draftedPlayers } from '../../domain/players/drafts';
import { m14PreviewAdapter } from '../adapters';
import { type SetupCatalogEntry, setupGame } from '../catalogue';

/** The options of the chosen game. A family declares its own by declaration merging. */
export interface GameOptions extends JsonRecord {
  /** Play goes on until everyone has finished. */
  continueAllPlacements?: boolean;
}

export type SideKey = 'A' | 'B';

export interface DraftTeam {
  key: SideKey;
  /** Empty when the side has no name of its own. */
  displayName: string;
  playerIds: PlayerId[];
}

interface IndividualOrder {
  kind: 'individual';
  playerIds: PlayerId[];
}
export interface TeamsOrder {
  kind: 'teams';
  model: 'ordered-sides';
  startingSideKey: SideKey;
}

export interface SetupDraft {
  context: 'casual' | 'league-stage';
  /** A scoring game; the no-score forms are an option of it. */
  game: string | null;
  gameFamily: GameFamilyId | null;
  gameOptions: GameOptions;
  mode: PlayMode | null;
  matchFormat: MatchFormat | null;
  /** In the order in which they were tapped. */
  players: PlayerId[];
  playerOptions: { includeGuests: boolean };
  /** Two sides, or none. */
  teams: DraftTeam[];
  /** An empty list until the order is set. */
  turnOrder: IndividualOrder | TeamsOrder | never[];
}

export const m14CreateSetupDraft = (context: SetupDraft['context'] = 'casual'): SetupDraft => ({
  context,
  game: null,
  gameFamily: null,
  gameOptions: {},
  mode: null,
  matchFormat: null,
  players: [],
  playerOptions: { includeGuests: false },
  teams: [],
  turnOrder: [],
});

export interface SetupUi {
  draft: SetupDraft | null;
  step: number;
  /** The furthest step reached: the stepper goes no further. */
  maxStepReached: number;
  familyView: GameFamilyId | null;
  playerSearch: string;
  active: boolean;
  /** Opened from a tile of the game picker: the game is settled, and leaving leads back there. */
  normalRoute: boolean;
  launchInProgress: boolean;
  launchError: string;
}

export const m14SetupUi = remembered<SetupUi>(() => ({
  draft: null,
  step: 1,
  maxStepReached: 1,
  familyView: null,
  playerSearch: '',
  active: false,
  normalRoute: false,
  launchInProgress: false,
  launchError: '',
}));

draftedPlayers.push(() => m14SetupUi.draft?.players ?? []);

export function m14EnsureSetupDraft(): SetupDraft {
  m14SetupUi.draft ??= m14CreateSetupDraft();
  return m14SetupUi.draft;
}

export const m14ReadSetupDraft = (): SetupDraft => clone(m14EnsureSetupDraft());

/** Starts over. Whether the dialog is open, and from where, stays as it is. */
export function m14ResetSetupDraft(): SetupDraft {
  Object.assign(m14SetupUi, {
    draft: m14CreateSetupDraft(),
    step: 1,
    maxStepReached: 1,
    familyView: vqGameFamilies()[0]!.id,
    playerSearch: '',
    launchInProgress: false,
    launchError: '',
  });
  return m14ReadSetupDraft();
}

/** Writes one section and clears nothing: for defaults, and for what no later choice depends on. */
export function m14UpdateSetupDraft<Section extends keyof SetupDraft>(
  section: Section,
  value: SetupDraft[Section],
): SetupDraft {
  const draft = m14EnsureSetupDraft();
  if (!Object.hasOwn(draft, section)) throw new Error(`Unknown setup draft section: ${section}`);
  m14SetupUi.draft = { ...draft, [section]: clone(value) };
  return m14ReadSetupDraft();
}

export interface ChangeDetail {
  /** The game about to be chosen. */
  nextGame?: string;
  participantRulesCompatible?: boolean;
  participantRequirementsChanged?: boolean;
}

/** Whether a change of game may keep mode and format. */
function m14ModeCompatible(previousGame: unknown, nextGame: unknown, mode: PlayMode | null): boolean {
  if (!mode) return true;
  const [previous, next] = [m14PreviewAdapter(previousGame), m14PreviewAdapter(nextGame)];
  if (!previous?.capabilities || !next?.capabilities) return false;
  return next.canPreserveModeFrom?.(previous, mode) === true;
}

type Cleared = Partial<SetupDraft>;
const NO_SIDES = { teams: [], turnOrder: [] } satisfies Cleared;
const NO_MODE = { mode: null, matchFormat: null } satisfies Cleared;

/** What each kind of change makes stale. */
const STALE: Record<string, (draft: SetupDraft, detail: ChangeDetail) => Cleared> = {
  game: ({ game, mode }, { nextGame, participantRulesCompatible }) => {
    const keepsMode = m14ModeCompatible(game, nextGame, mode);
    if (!keepsMode) return { gameOptions: {}, ...NO_MODE, ...NO_SIDES };
    return participantRulesCompatible === true ? { gameOptions: {} } : { gameOptions: {}, ...NO_SIDES };
  },
  gameOptions: (_draft, { participantRequirementsChanged }) =>
    participantRequirementsChanged === true ? NO_SIDES : {},
  mode: () => NO_SIDES,
  players: () => NO_SIDES,
};

export function m14InvalidateSetupDraftFrom(kind: string, detail: ChangeDetail = {}): SetupDraft {
  const draft = m14EnsureSetupDraft();
  const stale = Object.hasOwn(STALE, kind) ? STALE[kind]!(draft, detail) : {};
  m14SetupUi.draft = { ...draft, ...clone(stale) };
  return m14ReadSetupDraft();
}

function changeGame(choice: string | SetupCatalogEntry, detail: ChangeDetail): SetupDraft {
  const entry = typeof choice === 'string' ? setupGame(choice) : choice;
  if (!entry) throw new Error('Unknown game choice.');
  m14InvalidateSetupDraftFrom('game', { ...detail, nextGame: entry.id });
  m14UpdateSetupDraft('game', entry.id);
  m14UpdateSetupDraft('gameFamily', entry.family);
  return m14UpdateSetupDraft('gameOptions', m14PreviewAdapter(entry.id)?.defaultOptions?.() ?? {});
}

export type DraftChange = 'gameOptions' | 'mode' | 'matchFormat' | 'players' | 'turnOrder';

/** The one writer for what the user changes: first it clears what depends on the old choice. */
export function m14ChangeSetupDraft(
  kind: 'game',
  choice: string | SetupCatalogEntry,
  detail?: ChangeDetail,
): SetupDraft;
export function m14ChangeSetupDraft<Kind extends DraftChange>(
  kind: Kind,
  value: SetupDraft[Kind],
  detail?: ChangeDetail,
): SetupDraft;
export function m14ChangeSetupDraft(
  kind: 'game' | DraftChange,
  value: string | SetupCatalogEntry | SetupDraft[DraftChange],
  detail: ChangeDetail = {},
): SetupDraft {
  if (kind === 'game') return changeGame(value as string | SetupCatalogEntry, detail);
  m14InvalidateSetupDraftFrom(kind, detail);
  return m14UpdateSetupDraft(kind, value as SetupDraft[typeof kind]);
}

declare module '../../core/operations' {
  interface Operations {
    m14ReadSetupDraft(): SetupDraft;
    m14ResetSetupDraft(): SetupDraft;
    /** Draws the dialog, opening it when needed; closes it, and answers null, when the setup is over. */
    m14RenderSetupPreview(): HTMLElement | null;
  }
}
Object.assign(ops, { m14ReadSetupDraft, m14ResetSetupDraft });

export const redraw = (): void => void ops.m14RenderSetupPreview();
