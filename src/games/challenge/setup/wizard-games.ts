/** The practice and party games take their place in the form of the game picker. */
import { html } from '../../../core/markup';
import { challengeDefinition } from '../../../domain/games/challenge-games';
import { backingControl } from '../../../setup/shared/options';
import { ui658SyncActionBar } from '../../../setup/wizard/form';
import { type WizardGame, wizardFamily } from '../../../setup/wizard/games';
import { inTeams, ui658SelectedGame } from '../../../setup/wizard/state';
import {
  forgetKillerNumbers,
  killerNumberChoice,
  killerPanelSteps,
  NUMBERS_WRONG,
  swapKillerSides,
  v6536KillerPanel,
  v6536KillerRows,
} from '../killer/number-panel';
import { KILLER } from '../rules/killer';
import { t65ReadSetupOptions } from './options';
import { casualControls, type OnOneForm, optionPanel, PANELS } from './panels';

/**
 * Used both to draw the control and to find it again in the page, so the two cannot drift apart.
 */
const TYPED_NUMBERS = 'killer-manual-numbers';

/**
 * These three are functions because the selected game, the play mode and the numbers change while
 * the form is open; a stored value would go stale.
 */
const playsKiller = () => ui658SelectedGame() === KILLER;
const killerRows = () => v6536KillerRows(inTeams());
const killerNumbers = () => killerNumberChoice(killerRows());

/**
 * Laid over the common entry for Killer in the loop below, so `beforeStart` and the player check
 * apply to that game alone. An empty string means there is no objection.
 */
const killer: WizardGame = {
  refusesPlayers: count => (count < 2 ? 'Killer requires at least two Players.' : ''),
  beforeStart: {
    panel: () => v6536KillerPanel(killerRows(), inTeams()),
    problem: () => (killerNumbers().valid ? '' : NUMBERS_WRONG),
    startLabel: 'START KILLER',
    sidesSwapped: swapKillerSides,
  },
};

// Spreading `false` adds nothing, so games other than Killer get just a panel and `finishAll`.
for (const gameId of Object.keys(PANELS) as OnOneForm[]) {
  wizardFamily.games[gameId] = {
    panel: () => optionPanel(gameId),
    finishAll: challengeDefinition(gameId)?.finishAll ?? undefined,
    ...(gameId === KILLER && killer),
  };
}
wizardFamily.controls = casualControls;
// The controls are drawn for other games as well, then with an empty list and 'automatic'.
wizardFamily.orderControls = () => {
  const numbers = playsKiller() ? killerNumbers().options.killerManualNumbers : '';
  return html`
    ${backingControl('killer-number-mode', numbers ? 'manual' : 'automatic')}
    ${backingControl(TYPED_NUMBERS, numbers)}`;
};
/** Rounds that were chosen for one drill hold for the next, but how to finish is asked for Random Checkout alone. */
const ownFinish = () => ui658SelectedGame() !== 'practice-random-checkout' && { practiceOutMode: undefined };
// Later spreads win: `ownFinish` overwrites the out rule that was read from the form with
// `undefined`, so it must follow `t65ReadSetupOptions`.
wizardFamily.options = () => ({
  ...t65ReadSetupOptions(),
  ...ownFinish(),
  ...(playsKiller() && killerNumbers().options),
});
wizardFamily.settle = () => {
  if (!playsKiller()) forgetKillerNumbers();
};

// Writes to the drawn control in place, without drawing the form again; `?.` covers the case that
// it is not on the page.
killerPanelSteps.changed = () => {
  document.getElementById(TYPED_NUMBERS)?.setAttribute('value', killerNumbers().options.killerManualNumbers);
  ui658SyncActionBar();
};
