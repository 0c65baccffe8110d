/** Step 4 for two sides: a card for each, with its size, its name and a list for every slot. */

import { flag, html, type Markup, personName } from '../../../core/markup';
import { inCurrentLanguage } from '../../../core/neighbours';
import { nameOf } from '../../../data/document';
import type { PlayerRecord } from '../../../data/records';
import { t641Eligible } from '../../../domain/players/roster';
import { field, tickBox } from '../../../page/kit';
import {
  firstCycle,
  hfRosters,
  hfTeamValid,
  LONGEST_TEAM_NAME,
  type Rosters,
  SIDES,
  t641EnsureUi,
  ui654EnsureSizes,
  ui6520TeamMax,
  ui6520TeamValidation,
} from './rosters';

/** Takes the panel of the mode that is not chosen out of everybody's reach. */
export const outOfReach = (hidden: boolean): Markup | false => hidden && html` hidden inert aria-hidden="true"`;

/**
 * The buttons carry the side and the step, which the handler for data-ui6523-team-size-delta
 * splits again. Minus is disabled at 1 and plus at the maximum, the same limits that handler
 * applies.
 */
const ui6523SizeControl = (side: number, size: number, most: number): Markup => html`
  <div class="m14-order-moves side-size" role="group" aria-label="Team ${side + 1} player count">
    <button type="button" data-ui6523-team-size-delta="${side}|-1" aria-label="Remove one Team ${side + 1} slot"${flag('disabled', size <= 1)}>−</button>
    <output aria-label="${size} Players">${size}</output>
    <button type="button" data-ui6523-team-size-delta="${side}|1" aria-label="Add one Team ${side + 1} slot"${flag('disabled', size >= most)}>＋</button>
  </div>`;

/** The same choice as a slider. */
export function ui654SliderMarkup(side: number, size: number): Markup {
  const most = ui6520TeamMax();
  // The browser holds a range input within its maximum, but not the number beside it. With a size
  // of 5 and a maximum of 3 the two would disagree without this cap.
  const value = Math.min(size, most);
  return html`
    <label class="field">
      <span>PLAYERS</span>
      <output>${value}</output>
      <input type="range" id="ui654-team-size-${side}" min="1" max="${most}" step="1" value="${value}" data-ui654-team-size="${side}" aria-label="Team ${side + 1} player count, maximum ${most}">
      <span class="fact"><small>1</small><small>${most}</small></span>
    </label>`;
}

function slotRow(side: number, slot: number, rosters: Rosters, eligible: readonly PlayerRecord[]): Markup {
  // Rosters have no gaps, so a slot beyond the placed players gives undefined. No player matches
  // that, and the list stays on Select Player.
  const own = rosters[side]![slot];
  // Taken over both sides, so a player placed on one cannot be chosen on the other.
  const placed = new Set(rosters.flat());
  // An option has one of three states. With a on side 0 and b on side 1, the first list of side 0
  // shows a as selected, b as disabled and c as free to choose.
  const entry = ({ id, displayName, playerType }: PlayerRecord) => html`
    <option value="${id}" data-vq-no-translate${flag(id === own ? 'selected' : 'disabled', placed.has(id))}>${displayName}${playerType === 'guest' && ` · ${inCurrentLanguage('Guest')}`}</option>`;
  // The mark counts side and slot from 0, as fillSlot expects, while the visible numbers count
  // from 1.
  return html`
    <li>
      <span class="m14-order-place figure">${slot + 1}</span>
      <select data-hf-team-slot="${side}|${slot}" aria-label="Team ${side + 1} Player ${slot + 1}">
        <option value="">Select Player</option>
        ${eligible.map(entry)}
      </select>
    </li>`;
}

/**
 * The list has as many rows as the side has places, not as many as it has players: with size 3 and
 * one player placed, two rows stay open and the heading says 1 of 3.
 */
function sideCard(side: number): Markup {
  const [rosters, size, eligible] = [hfRosters(), ui654EnsureSizes()[side]!, t641Eligible()];
  // The stored name is shown as it is, not through teamName, which trims it; a space at the end of
  // a half-typed name thus survives a redraw.
  const name = t641EnsureUi().t641TeamNames![side];
  return html`
    <section class="card t641-team-card">
      <header class="m14-toolbar">
        <p class="m14-player-names"><strong>TEAM ${side + 1}</strong><small>${rosters[side]!.length} of ${size} slots filled</small></p>
        ${ui6523SizeControl(side, size, ui6520TeamMax())}
      </header>
      ${field(html`TEAM NAME <small>OPTIONAL</small>`, html`<input type="text" value="${name}" maxlength="${LONGEST_TEAM_NAME}" placeholder="Team ${side + 1}" autocomplete="off" enterkeyhint="done" data-t641-team-name="${side}">`)}
      <ol class="side-slots">${Array.from({ length: size }, (_, slot) => slotRow(side, slot, rosters, eligible))}</ol>
    </section>`;
}

export function ui6523TeamSetupMarkup(hidden = false): Markup {
  // One reading decides both the colour of the notice and whether the throw order is shown, so the
  // two cannot contradict each other.
  const valid = hfTeamValid();
  // A function, so that the first cycle is worked out only for valid sides; otherwise the preview
  // gives way to a hint.
  const names = () => firstCycle().map(({ playerId }) => nameOf(playerId));
  return html`
    <div id="t641-team-setup" class="t641-team-setup" data-ui657-team-setup${outOfReach(hidden)}>
      <header>
        <h3>PLAYERS & SIDES</h3>
        <p class="m14-panel-summary">Sides alternate. Players rotate within their own side. Unequal sides are allowed.</p>
      </header>
      <div class="t641-team-grid">${SIDES.map(sideCard)}</div>
      <div class="m14-toolbar t641-team-tools">
        ${tickBox('Include Guests', t641EnsureUi().t641IncludeGuests === true, html`id="t641-include-guests"`)}
        <button type="button" id="t641-quick-add" aria-label="Add Player or Guest">＋ ADD PLAYER / GUEST</button>
      </div>
      <footer class="side-review">
        <p class="notice t641-team-validation ${valid ? 'good' : 'bad'}" role="status">${ui6520TeamValidation()}</p>
        <h3>ACTUAL THROW ORDER · FIRST CYCLE</h3>
        <p>${valid ? personName(names().join(' → ')) : 'Complete both sides to preview the alternating throw order.'}</p>
      </footer>
    </div>`;
}
