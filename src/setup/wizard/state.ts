/** What the form remembers between draws: its step, its entries, the game and whether sides play it. */
import { today } from '../../core/clock';
import { isRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { PlayMode } from '../../data/records';
import { saveSoon } from '../../data/save';
import { T65_TEAM_CHALLENGES } from '../../domain/games/challenge-games';
import { t65EnsureUi } from '../../domain/games/play-modes';
import { chosenGame, shownFamily } from '../picker/offered-games';
import type { DraftEntry } from '../shared/options';

/**
 * Steps and panels count from 1, `teamTab` from 0. `ui657Ensure` holds the limits of each.
 */
export interface WizardState {
  homePanel: number;
  setupStep: number;
  nightStep: number;
  tournamentStep: number;
  teamTab: number;
  /** What has been entered, by the id of its control. */
  draft: Record<string, DraftEntry>;
}

declare module '../../data/records' {
  interface UiState {
    /**
     * Partial because a stored document may lack members; read it through `ui657Ensure`, which
     * fills them in.
     */
    ui657?: Partial<WizardState>;
    t641X01PlayMode?: PlayMode;
  }
}

export const FORM_ID = 'select-game-form';
/**
 * Positions here are one less than the numbers in `STEP`: PLAYERS is at index 3, while
 * `STEP.players` is 4.
 */
export const UI658_STEPS = ['GAME', 'OPTIONS', 'MODE', 'PLAYERS', 'ORDER'] as const;
export const STEP = { game: 1, options: 2, mode: 3, players: 4, order: 5 } as const;

/** A whole number within its limits; what is no number counts as the least. */
export const clamped = (value: unknown, least: number, most: number): number =>
  Math.min(most, Math.max(least, Math.trunc(Number(value)) || least));

/**
 * '3.7' gives 3, 9 gives 5, and undefined or text gives 1.
 */
export const stepNumber = (value: unknown): number => clamped(value, STEP.game, STEP.order);

/**
 * Repairs the stored record in place and returns that same object, so a caller that writes to the
 * result writes to the document. Saving is left to the caller.
 */
export function ui657Ensure(): WizardState {
  const { ui } = state;
  const kept: Partial<WizardState> = isRecord(ui.ui657) ? ui.ui657 : {};
  ui.ui657 = kept;
  return Object.assign(kept, {
    homePanel: clamped(kept.homePanel, 1, 2),
    setupStep: stepNumber(kept.setupStep),
    nightStep: clamped(kept.nightStep, 1, 14),
    tournamentStep: clamped(kept.tournamentStep, 1, 6),
    teamTab: clamped(kept.teamTab, 0, 1),
    draft: isRecord(kept.draft) ? kept.draft : {},
  });
}

function entryOf(controlId: string): { value?: unknown; checked?: unknown } {
  const entry = ui657Ensure().draft[controlId];
  // A draft entry that is no record counts as untouched.
  return isRecord(entry) ? entry : {};
}

/** Undefined while the control is untouched. */
export function enteredValue(controlId: string): string | undefined {
  const { value } = entryOf(controlId);
  // An emptied control gives '', which is an entry and differs from undefined.
  return typeof value === 'string' ? value : undefined;
}

export function enteredTick(controlId: string, untouched = false): boolean {
  const { checked } = entryOf(controlId);
  // A stored false wins over `untouched`, so a box that starts ticked can be cleared and stay so.
  return typeof checked === 'boolean' ? checked : untouched;
}

export const CHOICE_FIELD = 'selected-game-choice';
export const DATE_FIELD = 'casual-date';

/** Today, at the moment of asking, unless a date was entered. */
export function gameDate(): string {
  const date = enteredValue(DATE_FIELD) ?? '';
  // An emptied field or any text not of the form 2026-03-01 falls back to today.
  return /^\d{4,}-\d\d-\d\d$/.test(date) ? date : today();
}

export const ui658SelectedGame = (): string => chosenGame(shownFamily());

/**
 * Replaces the whole entry of the game control with the game in effect; it neither saves nor
 * redraws.
 */
export function keepChoiceInDraft(): void {
  ui657Ensure().draft[CHOICE_FIELD] = { value: ui658SelectedGame() };
}

/**
 * Judges by game id alone. X01 is admitted by its family in `t65CategoryTeamCapable`.
 */
export const t65ChoiceTeamCapable = (gameId: string): boolean =>
  /^(cricket|mickey)-/.test(gameId) || T65_TEAM_CHALLENGES.includes(gameId);

export const t65CategoryTeamCapable = (family: string, gameId: string): boolean =>
  family === 'x01' || t65ChoiceTeamCapable(gameId);

/**
 * The stored wish for teams is not changed when a game cannot be played that way, so it takes
 * effect again with the next game that can. The default game is that of the family shown; whoever
 * asks about another family has to pass its game too.
 */
export function t65EffectiveMode(family: string = shownFamily(), gameId = ui658SelectedGame()): PlayMode {
  const { t641X01PlayMode, t65PlayModeByCategory } = t65EnsureUi();
  const mode = family === 'x01' ? t641X01PlayMode : t65PlayModeByCategory![family];
  return mode === 'teams' && t65CategoryTeamCapable(family, gameId) ? 'teams' : 'individual';
}

export const inTeams = (): boolean => t65EffectiveMode() === 'teams';

/** Ends a choice that changes more than its own control. */
export function choiceMade(): void {
  // Both act on the document as it is now, so the change has to be written before this is called.
  saveSoon();
  ops.renderApp();
}
