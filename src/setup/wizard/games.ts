/** What the form has to be told by the family of the games it sets up. */
import { html, type Markup } from '../../core/markup';
import type { CasualOptions } from '../launch/casual-record';
import { ui658SelectedGame } from './state';

export interface WizardGame {
  panel?(): Markup;
  /** The id of its switch for playing on until everyone has finished. */
  finishAll?: string;
  /** Why this many individual players cannot play it; empty when they can. */
  refusesPlayers?(count: number): string;
  /** What has to be settled under the throwing order, before the start. */
  beforeStart?: {
    panel(): Markup;
    /** Why the game cannot start yet; empty when it can. */
    problem(): string;
    startLabel: string;
    sidesSwapped(): void;
  };
}

export const wizardFamily = {
  games: {} as Record<string, WizardGame>,
  /** The backing controls, each once, however many panels show its value. */
  controls: (): Markup => html``,
  /** Those whose values follow from the throwing order, and are drawn anew with it. */
  orderControls: (): Markup => html``,
  /** What the start of the chosen game is given. */
  options: (): CasualOptions => ({}),
  /** Brings what the family keeps for the form in line with the game and its players. */
  settle: (): void => {},
};

export const wizardGame = (): WizardGame => wizardFamily.games[ui658SelectedGame()] ?? {};
