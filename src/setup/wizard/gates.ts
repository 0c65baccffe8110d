/** Which steps are complete, which may be shown, and what the form has to say about it. */
import { remembered } from '../../core/memory';
import { state } from '../../data/document';
import { settleSteps } from '../../data/save';
import { t65EnsureUi } from '../../domain/games/play-modes';
import { gameSetupOf } from '../adapters';
import { pickerShown } from '../picker/offered-games';
import { wizardFamily, wizardGame } from './games';
import { ui661SelectedPlayerIds } from './pick';
import { hfRosters, hfTeamValid, ui654EnsureSizes } from './sides/rosters';
import {
  CHOICE_FIELD,
  enteredTick,
  inTeams,
  keepChoiceInDraft,
  STEP,
  stepNumber,
  ui657Ensure,
  ui658SelectedGame,
} from './state';

function peopleMissing(forSides: string, forPlayers: string): string {
  if (inTeams()) return hfTeamValid() ? '' : forSides;
  const { length } = ui661SelectedPlayerIds();
  return wizardGame().refusesPlayers?.(length) || (length ? '' : forPlayers);
}

const REASONS: Record<number, () => string> = {
  [STEP.game]: () => (ui658SelectedGame() ? '' : 'Choose a game to continue.'),
  [STEP.options]: () => (ui658SelectedGame() ? '' : 'Complete the required game options.'),
  // One of the two modes is always chosen.
  [STEP.mode]: () => '',
  [STEP.players]: () => peopleMissing('Fill every required Team slot.', 'Select at least one Player.'),
  [STEP.order]: () => peopleMissing('Complete both Teams and their order.', 'Confirm a valid throwing order.'),
};

/** Why a step cannot be left; empty when it can. */
export const ui658ValidationReason = (step: number): string => REASONS[step]?.() ?? '';

export const ui658CanAdvance = (step: number): boolean => pickerShown() && REASONS[step]?.() === '';

export interface Prerequisite {
  ok: boolean;
  /** The step asked for, or the earlier one at which something is missing. */
  step: number;
  message: string;
}

export function setupPrerequisite(target: unknown): Prerequisite {
  const step = stepNumber(target);
  const game = ui658SelectedGame();
  const fails = (earlier: number, message: string) => ({ ok: false, step: earlier, message });
  // The later steps have nothing for a game with a setup of its own.
  if (step > STEP.game && (!game || gameSetupOf(game))) return fails(STEP.game, 'Choose a game before continuing.');
  const missing =
    step === STEP.order &&
    peopleMissing(
      'Complete both Teams to create a valid throwing order.',
      'Select Players to create a valid throwing order.',
    );
  return missing ? fails(STEP.players, missing) : { ok: true, step, message: '' };
}

/** The Finish All switch that is offered: the chosen game's, for three or more individual players. */
export const finishAllSwitch = (): string | undefined =>
  !inTeams() && ui661SelectedPlayerIds().length > 2 ? wizardGame().finishAll : undefined;

export function settleWizard(): void {
  if (!pickerShown()) return;
  const wizard = ui657Ensure();
  const { t65PlayModeByCategory } = t65EnsureUi();
  if (wizard.draft[CHOICE_FIELD]) keepChoiceInDraft();
  if (ui658SelectedGame() === 'party-golf') t65PlayModeByCategory!.party = 'individual';
  state.ui.ui653IndividualOrder = ui661SelectedPlayerIds();
  ui654EnsureSizes();
  wizard.setupStep = setupPrerequisite(wizard.setupStep).step;
  const offered = finishAllSwitch();
  for (const { finishAll } of Object.values(wizardFamily.games)) {
    if (finishAll && finishAll !== offered && enteredTick(finishAll)) wizard.draft[finishAll] = { checked: false };
  }
  wizardFamily.settle();
}
settleSteps.setupForm = settleWizard;

/** The last refusal. It stands outside `ui`, which a failed start replaces. */
export const refusal = remembered(() => ({ message: '', step: 0, choices: '' }));

const choices = () =>
  JSON.stringify([
    ui658SelectedGame(),
    inTeams(),
    ui657Ensure().draft,
    wizardFamily.options(),
    ui661SelectedPlayerIds(),
    hfRosters(),
    ui654EnsureSizes(),
    state.ui.t641TeamNames,
    state.ui.t641IncludeGuests,
  ]);

export function refuse(message: string): void {
  Object.assign(refusal, { message, step: ui657Ensure().setupStep, choices: choices() });
}

/** A refusal holds until a choice is changed, by whichever control or dialog. */
export function standingRefusal(): string {
  if (refusal.message && refusal.choices !== choices()) refusal.message = '';
  return refusal.message;
}
