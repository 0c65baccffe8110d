/** Steps 2 and 3: the options of the game, and whether it is played alone or by sides. */
import { today } from '../../core/clock';
import { flag, html, type Markup } from '../../core/markup';
import { gameRuleText } from '../../domain/games/labels/rule-texts';
import { choice, choiceGroup, field } from '../../page/kit';
import { setupGames } from '../catalogue';
import { shownFamily } from '../picker/offered-games';
import { draftField } from '../shared/options';
import { modeFace } from '../shared/people';
import { wizardFamily } from './games';
import { DATE_FIELD, enteredValue, t65CategoryTeamCapable, t65EffectiveMode, ui658SelectedGame } from './state';

/**
 * Builds the markup of the options step and the play-mode step from the current selection. The
 * option panels of the whole family are drawn together, with only the chosen game's visible, while
 * the mode buttons depend on whether the shown category and game can be played by teams. Names and
 * rule text follow the same selected game.
 */
export function gameName(): string {
  const chosen = ui658SelectedGame();
  return setupGames().find(({ id }) => id === chosen)?.label ?? 'Choose a game';
}

/**
 * A game without a panel contributes empty markup. The others are hidden rather than left out, so
 * each panel can still be found by its data-casual-options id.
 */
function renderCasualOptionPanels(chosen = ui658SelectedGame()): Markup[] {
  return Object.entries(wizardFamily.games).map(
    ([gameId, { panel }]) =>
      html`${panel && html`<div class="m14-panel ui659-option-grid" data-casual-options="${gameId}"${flag('hidden', gameId !== chosen)}>${panel()}</div>`}`,
  );
}

/**
 * The family's backing controls are drawn once, ahead of the panels that show their values. For
 * the date, only a null or undefined entry falls back to today; an entry of an empty string would
 * stay empty.
 */
export const optionsStep = (): Markup => html`
  ${wizardFamily.controls()}
  ${renderCasualOptionPanels()}
  <section class="ui659-selected-summary" aria-label="Selected game">
    <details class="game-rules ui659-setup-rules">
      <summary>Rules used in this app · <span id="selected-game-name">${gameName()}</span></summary>
      <p id="selected-game-rules">${gameRuleText(ui658SelectedGame())}</p>
    </details>
    ${field('Date', html`<input type="date" ${draftField(DATE_FIELD)} value="${enteredValue(DATE_FIELD) ?? today()}">`)}
  </section>`;

function modeHint(family: string, forSides: boolean): string {
  if (!forSides) return 'Team Golf remains Individual-only in tonight’s development build.';
  return family === 'practice' ? 'Team Relay: one shared routine per Team; teammates alternate complete visits.' : '';
}

export function t641PlayModeMarkup(): Markup {
  const [family, chosen] = [shownFamily(), t65EffectiveMode()];
  // Decides both the Teams button and the hint below it, so the two cannot disagree.
  const forSides = t65CategoryTeamCapable(family, ui658SelectedGame());
  const button = (mode: string, label: string, off = false) =>
    choice(
      modeFace(mode, label),
      mode === chosen,
      html`data-t641-mode="${mode}"${flag('disabled', off)}`,
      mode === chosen ? 'active' : '',
    );
  // Teams stays visible but disabled where sides are not possible; Individual is never disabled.
  const buttons = [button('individual', 'Individual'), button('teams', 'Teams / Doubles', !forSides)];
  return html`
    <div id="t641-play-mode" class="m14-panel m14-mode-panel t641-play-mode">
      <div class="m14-mode">
        ${choiceGroup('PLAY MODE', buttons, { label: 'Play mode', kind: 't641-play-mode-grid' })}
        <p class="m14-panel-summary">${modeHint(family, forSides)}</p>
      </div>
    </div>`;
}
