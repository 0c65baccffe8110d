/** The game picker: four families, the games of one of them as tiles, and one tap from a tile to its options. */
import { onClick } from '../core/controls';
import { listOf } from '../core/json';
import { flag, html, type Markup, trusted } from '../core/markup';
import { ops } from '../core/operations';
import { styleSheet } from '../core/styles';
import { state } from '../data/document';
import { saveSoon } from '../data/save';
import { v6536ResetFreshSetup } from '../domain/fresh-setup';
import { type FamilyId, vqGameFamily, vqGameFamilyAccentStyle } from '../domain/games/families';
import { gameRuleText } from '../domain/games/rule-texts';
import { pageHeading } from '../page/page-head';
import { ignoreSecondTap } from '../page/second-tap';
import { setupGames } from './catalogue';
import { tileGroups } from './game-tiles';
import { chosenGame, familyOrder, offeredTiles, showFamily, shownFamily } from './offered-games';
import css from './picker.css?inline';
import { syncGameChoice } from './routing';

styleSheet('vq-game-picker', 'screens', css);

/**
 * The order of the panels in the markup, which is fixed. The user's own order applies to the tabs
 * alone, and since one panel is visible at a time the difference does not show.
 */
const PANELS: readonly FamilyId[] = ['x01', 'cricket', 'practice', 'party'];

/** Why the game that was tapped last leads nowhere. */
let notice = '';

const familyTab = (family: FamilyId, active: boolean) => html`
  <button type="button" class="game-tab${active && ' active'}" data-game-tab="${family}" data-vq-family="${family}" style="${trusted(vqGameFamilyAccentStyle(family))}" aria-pressed="${String(active)}">${vqGameFamily(family)!.label}</button>`;

function familyPanel(family: FamilyId, active: boolean): Markup {
  const groups = offeredTiles(family);
  const count = groups.flatMap(group => group.tiles).length;
  // A hidden panel marks no tile, so at most the shown family has a selected game, in step with
  // the hidden input of the form.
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

/**
 * Also covers the empty id that chosenGame gives when every game of a family is hidden.
 */
const nameOf = (gameId: string): string => setupGames().find(({ id }) => id === gameId)?.label ?? 'Choose a game';

export function renderGameSelector(): Markup {
  const shown = shownFamily();
  const chosen = chosenGame(shown);
  return html`
    <div class="visually-hidden">
      ${pageHeading(
        'Standalone manual scorer',
        'Select a Game',
        'Choose a category, tap a game, then set only the options that belong to it.',
      )}
    </div>
    <form id="select-game-form" class="game-picker" data-vq-family="${shown}" style="${trusted(vqGameFamilyAccentStyle(shown))}">
      <div class="game-tabs" role="group" aria-label="Game family">${familyOrder().map(family => familyTab(family, family === shown))}</div>
      <input type="hidden" id="selected-game-choice" value="${chosen}">
      ${PANELS.map(family => familyPanel(family, family === shown))}
      <details class="game-rules">
        <summary>Rules used in this app · <span id="selected-game-name">${nameOf(chosen)}</span></summary>
        <p id="selected-game-rules">${gameRuleText(chosen)}</p>
      </details>
      <footer class="picker-bar">
        <button type="button" data-ui657-back>← Back to menu</button>
        <p role="status">${notice}</p>
      </footer>
    </form>`;
}

/** Entering the picker begins a new game: nobody is chosen yet, only the game played last. */
export function enterGameSelector(): void {
  // Read before the reset and shown again after it, so the picker opens on the same family
  // whatever the reset does to the choice.
  const family = shownFamily();
  notice = '';
  v6536ResetFreshSetup();
  showFamily(family);
  ignoreSecondTap();
}

/**
 * For changes made here in the state or the notice; neither appears until the page is drawn again.
 */
function draw(): void {
  saveSoon();
  ops.renderApp();
}

/**
 * An unknown family changes nothing, not even the notice. A known one also brings back the game
 * chosen last in it, through showFamily.
 */
export function selectGameCategory(family: string): void {
  const known = vqGameFamily(family);
  if (!known) return;
  notice = '';
  showFamily(known.id);
  draw();
}

function chooseTile(gameId: string, tap: Event): void {
  notice = '';
  // On success the choice leads on from the picker, so nothing is drawn here and only a second tap
  // has to be caught. Otherwise the picker stays and the notice names the game; it goes with the
  // next tap on a tile, a change of family or a new entry.
  if (syncGameChoice(gameId, tap)) {
    ignoreSecondTap();
    return;
  }
  notice = `${nameOf(gameId)} cannot be played yet.`;
  draw();
}

function backToMenu(): void {
  // With the page set to 'current' the picker no longer counts as shown, so the settling step in
  // offered-games.ts leaves the selection alone.
  Object.assign(state.ui, { playHub: true, currentKind: 'hub', nightMatchId: null, page: 'current' });
  draw();
}

// Bound by attribute name, once, when the module loads; the handler receives the attribute's
// value, here the id of the family.
onClick('data-game-tab', selectGameCategory);
onClick('data-game-choice', (gameId, _tile, tap) => chooseTile(gameId, tap));
onClick('data-ui657-back', backToMenu);
