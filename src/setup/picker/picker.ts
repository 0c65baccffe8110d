/** The game picker: four families, the games of one of them as tiles, and one tap from a tile to its options. */
import { onClick } from '../../core/controls';
import { listOf } from '../../core/json';
import { flag, html, type Markup, trusted } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { state } from '../../data/document';
import { v6536ResetFreshSetup } from '../../domain/fresh-setup';
import { type GameFamilyId, vqGameFamily, vqGameFamilyAccentStyle } from '../../domain/games/families';
import { pageHeading } from '../../page/page-head';
import { tileGroups } from '../steps/game-tiles';
import { wizardForm } from '../wizard/form';
import { refusal, settleWizard } from '../wizard/gates';
import { CHOICE_FIELD, choiceMade, keepChoiceInDraft } from '../wizard/state';
import { chosenGame, familyOrder, offeredTiles, showFamily, shownFamily } from './offered-games';
import css from './picker.css?inline';
import { syncGameChoice } from './routing';

styleSheet('vq-game-picker', 'screens', css);

/**
 * The order of the panels is fixed, and only the tabs follow the user's order. All four are drawn
 * and the ones not shown are hidden.
 */
const PANELS: readonly GameFamilyId[] = ['x01', 'cricket', 'practice', 'party'];

/**
 * `String(active)` writes out the word "false", which `aria-pressed` needs; a bare false leaves
 * nothing behind, as the class relies on.
 */
const familyTab = (family: GameFamilyId, active: boolean) => html`
  <button type="button" class="game-tab${active && ' active'}" data-game-tab="${family}" data-vq-family="${family}" style="${trusted(vqGameFamilyAccentStyle(family))}" aria-pressed="${String(active)}">${vqGameFamily(family)!.label}</button>`;

function familyPanel(family: GameFamilyId, active: boolean): Markup {
  const groups = offeredTiles(family);
  const count = groups.flatMap(group => group.tiles).length;
  // Only the shown family has a chosen tile; the empty id marks none in the hidden panels.
  // Favourites are read as a list of strings because drawing may come before the settings are
  // mended.
  const marks = {
    selected: active ? chosenGame(family) : '',
    favorites: listOf(state.settings.favoriteGames).map(String),
  };
  return html`
    <section class="game-panel" data-game-panel="${family}"${flag('hidden', !active)}>
      <header class="visually-hidden">
        <h2>${vqGameFamily(family)!.label} games</h2>
        <span>${count} ${count === 1 ? 'CHOICE' : 'CHOICES'}</span>
      </header>
      ${tileGroups(groups, marks)}
    </section>`;
}

export function renderGameSelector(): Markup {
  // Read once, so that the pressed tab, the hidden input and the open panel agree on one family.
  const shown = shownFamily();
  const library = html`
    <div class="game-tabs ui657-category-bar" role="group" aria-label="GAME FAMILY">${familyOrder().map(family => familyTab(family, family === shown))}</div>
    <input type="hidden" id="${CHOICE_FIELD}" value="${chosenGame(shown)}">
    ${PANELS.map(family => familyPanel(family, family === shown))}`;
  return html`
    <div class="visually-hidden">
      ${pageHeading(
        'Standalone manual scorer',
        'Select a Game',
        'Choose a category, tap a game, then set only the options that belong to it.',
      )}
    </div>
    ${wizardForm(library)}`;
}

/** Entering the picker begins a new game: nobody is chosen yet, only the game played last. */
export function enterGameSelector(): void {
  // Read before the reset and shown again after it, so a new game begins in the family that was
  // open. `settleWizard` comes last, when the fresh setup and its family are both in place.
  const family = shownFamily();
  refusal.message = '';
  v6536ResetFreshSetup();
  showFamily(family);
  settleWizard();
}

/**
 * The name comes from a `data-` attribute, and an unknown one changes nothing. The family has to
 * be shown before `choiceMade`, which acts on the new choice.
 */
export function selectGameCategory(family: string): void {
  const known = vqGameFamily(family);
  if (!known) return;
  showFamily(known.id);
  choiceMade();
}

onClick('data-game-tab', selectGameCategory);
// True means that the setup has opened on this game, so the picker must not carry on with its own
// form. Otherwise the game is only remembered, and it goes into the draft before the choice is
// announced.
onClick('data-game-choice', (gameId, _tile, tap) => {
  if (syncGameChoice(gameId, tap)) return;
  keepChoiceInDraft();
  choiceMade();
});
