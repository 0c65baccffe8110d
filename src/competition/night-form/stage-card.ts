/** The card on which one stage of a new night is set up: its game, that game's options, and its players. */

import { byData } from '../../core/dom';
import { flag, html, type Markup, trusted } from '../../core/markup';
import type { PlayerRecord } from '../../data/records';
import { type GameFamily, vqGameFamilies, vqGameFamilyAccentStyle } from '../../domain/games/families';
import { badge, choice, tabs } from '../../page/kit';
import { gameTileButtons } from '../../setup/steps/game-tiles';
import { showsStage, stageDraft } from './draft';
import { redraw } from './drawing';
import { m15dSettingsMarkup } from './match-settings';
import { renderStageOptionPanels, stageHiddenControls } from './panels';
import { stageCategory } from './stage-draft';
import { stagePlayers } from './stage-players';

/** All of a card that follows from its game. The panels of every game are most of the page, so they wait to be shown. */
function stageGame(number: number): Markup {
  const draft = stageDraft(number);
  // The family is read from the shape of the key: `501` gives x01, `cricket:1` or `mickey:1` gives
  // cricket, a key that starts with `practice-` gives practice, and whatever is left, such as
  // `golf`, counts as party.
  const category = stageCategory(draft.game);
  const tab = ({ id, label }: GameFamily) =>
    choice(label, id === category, html`data-stage-category="${number}" data-stage-category-value="${id}"`);
  // The tiles of all families are drawn, and those outside the chosen family carry `hidden`. The
  // attribute holds the family's id, so a block can be found without knowing the game.
  const tiles = ({ id }: GameFamily) => html`
    <div class="stage-tiles" data-stage-tiles="${id}" style="${trusted(vqGameFamilyAccentStyle(id))}"${flag('hidden', id !== category)}>
      ${gameTileButtons(id, draft.game, number)}
    </div>`;
  // The outer element has to keep `data-stage-rules`, because redrawStage finds the block by it.
  return html`
    <div class="stack" data-stage-rules="${number}">
      ${stageHiddenControls(number)}
      ${tabs('Game family', vqGameFamilies().map(tab))}
      ${vqGameFamilies().map(tiles)}
      ${showsStage(number) && renderStageOptionPanels(number)}
      ${m15dSettingsMarkup(number, draft)}
    </div>`;
}

/**
 * Draws again just what follows from the game. The player picks stand outside this block and are
 * left as they are. The card of that number must already be on the page, since the lookup is taken
 * to succeed.
 */
export const redrawStage = (number: number): void =>
  redraw(byData('data-stage-rules', String(number))!, stageGame(number));

export function renderStageSetupCard(number: number, players: readonly PlayerRecord[]): Markup {
  const hint = `Tap in throwing order. This list belongs only to Stage ${number}.`;
  // The prefix keeps the stages apart: for Stage 2 the boxes are named `stage-2-player` and the
  // count has the id `stage-2-count`. Stage 1 gets no copy button, as no stage comes before it.
  return html`
    <section class="stage-setup" data-stage-setup="${number}"${flag('hidden', !showsStage(number))}>
      <h2>${badge(`STAGE ${number}`, 'accent')}</h2>
      ${stageGame(number)}
      <div class="stack" data-stage-player-pick="${number}">
        ${stagePlayers(`stage-${number}`, stageDraft(number), players, hint)}
        ${number > 1 && html`<button type="button" data-copy-stage="${number}">Copy Stage ${number - 1} players</button>`}
      </div>
    </section>`;
}
