/** Step 4 for individual play: one tap ticks a player; the number on the card is the place in the order. */
import { $, $$ } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { p2LevelLabel } from '../../domain/players/labels';
import { tickBox } from '../../page/kit';
import { cardFace, pickMarks, throwChips } from '../shared/people';
import { counted, panelHead } from '../steps/panel';
import { offeredPlayers, ui661SelectedPlayerIds } from './pick';
import { outOfReach } from './sides/panel';

/**
 * The place counts from 1, and 0 stands for a player who is not ticked, so the class, the tick and
 * the marks all hang on that one number. The place is also kept in data-order, where
 * ui653HydrateSetupOrder later reads it to see whether the card is out of date.
 */
function playerCard(player: PlayerRecord, place: number): Markup {
  const note = `${player.playerType === 'guest' ? 'Guest · ' : ''}${p2LevelLabel(player.manualLevel)}`;
  return html`
    <label class="m14-player-card${place > 0 && ' is-selected'}">
      <input type="checkbox" name="casual-player" value="${player.id}" data-casual-player="${player.id}" data-order="${place}"${flag('checked', place)}>
      ${cardFace(player, note, place > 0, place)}
    </label>`;
}

/**
 * A player who is not in the order gives -1 from indexOf, which the added 1 turns into 0, not
 * ticked. With the order b, a the card of b gets 1, that of a gets 2 and that of c gets 0.
 */
function p2CasualPlayerPickHtml(): Markup {
  const [players, order] = [offeredPlayers(), ui661SelectedPlayerIds()];
  if (!players.length)
    return html`<p class="note">No eligible players. Add a Full Player or include active Guests.</p>`;
  return html`${players.map(player => playerCard(player, order.indexOf(player.id) + 1))}`;
}

/**
 * Used for the first drawing and again after a change, so the pane looks the same either way. The
 * caller hands in the order, which keeps its own count and this list on one reading.
 */
const selectedPane = (order: readonly PlayerId[]) => html`
  <header class="m14-toolbar">
    <h3>SELECTED / CURRENT ORDER</h3>
    <small>${counted(order.length, 'Player', 'Players')}</small>
  </header>
  ${
    order.length
      ? throwChips(
          order.map(playerId => ({ playerId })),
          { kind: 'ui661-selected-list', chipKind: 'ui661-selected-row' },
        )
      : html`<p class="note ui661-selected-empty">Select Players from the available roster.</p>`
  }`;

/**
 * A hidden step is still drawn in full and only put out of reach. The id casual-count and the
 * class ui661-selected-players are looked up again by ui653HydrateSetupOrder, which expects to
 * find them.
 */
export function playersStep(hidden: boolean): Markup {
  const order = ui661SelectedPlayerIds();
  return html`
    <div id="t641-individual-player-step" class="t641-individual-player-step"${outOfReach(hidden)}>
      ${panelHead('Tap in throwing order', 'SELECT PLAYERS', 'one or more players · solo supported')}
      <div class="m14-toolbar p2-inline-player-tools">
        <p id="casual-count" class="m14-count figure">${order.length} selected</p>
        ${tickBox('Include Guests', state.ui.p2GameIncludeGuests === true, html`id="p2-include-guests"`)}
        <button type="button" id="p2-quick-add-player">+ Add Player</button>
        <p class="visually-hidden ui661-secondary-note">New events use active Full Players by default. Include Guests only when you need them.</p>
      </div>
      <input type="checkbox" id="casual-random" hidden>
      <div class="ui661-player-columns">
        <section class="ui661-available-players">
          <header class="m14-toolbar">
            <h3>AVAILABLE PLAYER ROSTER</h3>
            <small>Tap to add or remove</small>
          </header>
          <div id="casual-player-pick" class="m14-player-list compact-player-pick">${p2CasualPlayerPickHtml()}</div>
        </section>
        <section class="card ui661-selected-players">${selectedPane(order)}</section>
      </div>
    </div>`;
}

/** Shows the order on the cards as they stand: drawing everybody's picture anew for every tap would be felt. */
export function ui653HydrateSetupOrder(form: HTMLElement): void {
  const order = ui661SelectedPlayerIds();
  for (const box of $$<HTMLInputElement>('[data-casual-player]', form)) {
    const place = order.indexOf(box.value) + 1;
    // Set before the early exit below, because the browser flips a box on a tap without touching
    // data-order; a tap that changed nothing in the order is put right here.
    box.checked = place > 0;
    // Cards whose place stayed the same are left alone. When b is unticked in a, b, c, the card of
    // a keeps 1, b goes from 2 to 0 and c from 3 to 2, so two cards are touched.
    if (box.dataset.order === String(place)) continue;
    box.dataset.order = String(place);
    box.parentElement!.classList.toggle('is-selected', place > 0);
    // The marks are replaced as a whole element, so the new ones need the same class again for the
    // next change to find them.
    $('.m14-player-marks', box.parentElement!)!.outerHTML = String(pickMarks(place > 0, place));
  }
  setText($('#casual-count', form)!, `${order.length} selected`);
  $('.ui661-selected-players', form)!.innerHTML = String(selectedPane(order));
}
