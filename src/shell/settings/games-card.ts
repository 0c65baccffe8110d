/** "Games management". It changes where it stands, so that nobody loses their place in a long list. */
import { onClick } from '../../core/controls';
import { $, $$, byData } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { setLabel, setText } from '../../core/neighbours';
import type { GameChoice } from '../../domain/games/catalogue';
import { type GameFamily, type GameFamilyId, vqGameFamilies, vqGameFamily } from '../../domain/games/families';
import { card, pressed } from '../../page/kit';
import { toast } from '../../page/toast';
import { v6518Hidden } from '../../setup/picker/offered-games';
import { arrows, focusArrow } from './arrows';
import { settingsDraft } from './draft';
import {
  resetGameOrder,
  v6518Favorite,
  v6518ManagedRows,
  v6518Move,
  v6518SetFavourite,
  v6518SetShown,
} from './managed-games';

/**
 * Draws the Games management card and afterwards updates it in place. A switch is described once,
 * as state, text and spoken name, and both the first drawing and the later update use that
 * description, so they agree. A click is read from the button's data attribute, stored through the
 * managed-games functions, shown by bringing the rows on the page into line, and then confirmed by
 * a toast. Which families are folded is kept in settingsDraft, outside the document.
 */
interface Switch {
  on: boolean;
  text: string;
  name: string;
}

/**
 * The visible text is the same on many rows, so the spoken name carries the game's label as well
 * as its state.
 */
function shownSwitch([game, label]: GameChoice): Switch {
  const on = !v6518Hidden(game);
  return { on, text: on ? 'SHOWN' : 'HIDDEN', name: `${label}: ${on ? 'shown in Play' : 'hidden from Play'}` };
}

function favouriteSwitch([game, label]: GameChoice): Switch {
  const on = v6518Favorite(game);
  return { on, text: 'FAVOURITE', name: `${label}: favourite ${on ? 'on' : 'off'}` };
}

const switchButton = ({ on, text, name }: Switch, marks: Markup): Markup =>
  html`<button type="button" class="${on ? 'on' : 'off'}" ${pressed(on)} aria-label="${name}" ${marks}>${text}</button>`;

/**
 * This is the counterpart of switchButton for a button already on the page. Class, pressed state,
 * spoken name and text must be handled in both, or an updated switch would differ from a newly
 * drawn one.
 */
function showSwitch(button: HTMLElement, { on, text, name }: Switch): void {
  button.className = on ? 'on' : 'off';
  button.setAttribute('aria-pressed', String(on));
  setLabel(button, 'aria-label', name);
  setText(button, text);
}

function gameRow(family: GameFamilyId, row: GameChoice, place: number, count: number): Markup {
  const [game, label] = row;
  // For Mickey Mouse this is "cricket|mickey-1", and the arrows add their direction to make
  // "cricket|mickey-1|up". The favourite switch carries the game alone, because favourites are one
  // list for all families.
  const value = `${family}|${game}`;
  return html`
    <div class="v6518-game-row" data-v6518-game-row="${game}">
      <strong>${label}</strong>
      <div>
        ${switchButton(shownSwitch(row), html`data-v6518-shown="${value}"`)}
        ${switchButton(favouriteSwitch(row), html`data-v6518-favourite="${game}"`)}
        ${arrows({ attribute: 'data-v6518-move', value, labels: [`Move ${label} up`, `Move ${label} down`], place, count })}
      </div>
    </div>`;
}

function familyGroup({ id, label }: GameFamily): Markup {
  // Hidden games are included, or there would be no row left on which to show them again. The
  // number in the summary therefore counts them too.
  const rows = v6518ManagedRows(id, true);
  return html`
    <details class="v6518-game-category"${flag('open', !settingsDraft.closedGroups.has(id))}>
      <summary data-v6518-group="${id}">${label} · ${rows.length} games</summary>
      <div class="v6518-game-rows" data-v6518-rows="${id}">
        ${rows.map((row, place) => gameRow(id, row, place, rows.length))}
      </div>
      <button type="button" data-v6518-reset-order="${id}">Reset ${label} order</button>
    </details>`;
}

export const v6518SettingsPanel = (): Markup =>
  card(
    {
      title: 'Games management',
      note: 'Choose which games appear in Play, mark favourites, and set the order inside each category. Existing games and results are not deleted.',
      marks: html`id="v6518-game-management"`,
    },
    html`<div class="v6518-game-categories">${vqGameFamilies().map(familyGroup)}</div>`,
  );

const rowOf = (game: string) => byData('data-v6518-game-row', game);

/** Brings a family's rows up to the settings: their order, their switches and their arrows. */
export function showFamilyRows(family: GameFamilyId, moved?: string, direction = 'up'): void {
  const list = byData('data-v6518-rows', family);
  // Without the family's list on the page there is nothing to update, so the function may be
  // called whether or not the card is drawn.
  if (!list) return;
  const rows = v6518ManagedRows(family, true);
  for (const [place, row] of rows.entries()) {
    // Each managed row must already have its element. That holds because familyGroup draws from
    // the same list, hidden games included.
    const element = rowOf(row[0])!;
    // The places before this one are already right, so the wanted row can only stand further down
    // and is moved up. With A B C on the page and B A C wanted, B goes before A at place 0, and
    // places 1 and 2 then match without a move.
    if (list.children[place] !== element) list.children[place]!.before(element);
    showSwitch($('[data-v6518-shown]', element)!, shownSwitch(row));
    showSwitch($('[data-v6518-favourite]', element)!, favouriteSwitch(row));
    // The two are told apart by position alone: arrows() writes up first and down second.
    const [up, down] = $$<HTMLButtonElement>('.arrow', element);
    up!.disabled = place === 0;
    down!.disabled = place === rows.length - 1;
  }
  // This has to follow the loop, since focusArrow looks only at enabled arrows. A row moved up to
  // place 0 has its up arrow disabled by now, so the focus goes to its down arrow.
  if (moved) focusArrow(rowOf(moved), direction);
}

export function syncGamesCard(): void {
  for (const { id } of vqGameFamilies()) showFamilyRows(id);
}

/** False for what is no family. */
export function resetFamily(family: GameFamilyId): boolean {
  // The id comes from a data attribute and is only cast to its type, so it is checked before
  // anything is stored. A true result also lets the click handler read the family's label without
  // a check.
  if (!vqGameFamily(family)) return false;
  resetGameOrder(family);
  showFamilyRows(family);
  return true;
}

/**
 * A shown switch sends only two parts, so the direction is undefined there and its handler does
 * not read it.
 */
const partsOf = (value: string) => value.split('|') as [family: GameFamilyId, game: string, direction: string];

onClick('data-v6518-favourite', game => {
  const on = !v6518Favorite(game);
  v6518SetFavourite(game, on);
  // The button does not say which family it belongs to, so the rows of every family are brought up
  // to date.
  syncGamesCard();
  toast(on ? 'Favourite saved' : 'Favourite removed', 'good');
});

onClick('data-v6518-shown', value => {
  const [family, game] = partsOf(value);
  // This is the state to be reached: a game that is hidden now is to be shown, and the other way
  // round.
  const shown = v6518Hidden(game);
  // A refusal has already been explained by a toast in v6518SetShown, so nothing more is said
  // here.
  if (!v6518SetShown(family, game, shown)) return;
  showFamilyRows(family);
  toast(shown ? 'Game shown' : 'Game hidden', 'good');
});

onClick('data-v6518-move', value => {
  const [family, game, direction] = partsOf(value);
  if (!v6518Move(family, game, direction)) return;
  showFamilyRows(family, game, direction);
  toast('Game order saved', 'good');
});

onClick('data-v6518-reset-order', family => {
  if (resetFamily(family as GameFamilyId)) toast(`${vqGameFamily(family)!.label} order reset`, 'good');
});

onClick('data-v6518-group', family => {
  // delete tells whether the family was in the set, so one line does the toggling: a folded family
  // is taken out, an open one is added. The details element folds by itself; this only keeps the
  // state for the next drawing.
  if (!settingsDraft.closedGroups.delete(family)) settingsDraft.closedGroups.add(family);
});
