/** Step 5: the throwing order of the players, or of the two sides and their members. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { PlayerId } from '../../data/records';
import { emptyState, errorLine, tickBox } from '../../page/kit';
import { draftField } from '../shared/options';
import { orderedPerson, shownName, throwChips } from '../shared/people';
import { panelHead } from '../steps/panel';
import { wizardFamily, wizardGame } from './games';
import { finishAllSwitch, standingRefusal } from './gates';
import { ui661SelectedPlayerIds } from './pick';
import { firstCycle, hfRosters, teamName } from './sides/rosters';
import { enteredTick, inTeams } from './state';

/** A card is dropped only on another of its scope: `individual`, `side`, `member-0` or `member-1`. */
const draggable = (scope: string, id: string | number) =>
  html`draggable="true" data-ui653-drag-kind="${scope}" data-ui653-drag-id="${id}" data-ui653-drag-scope="${scope}"`;

/**
 * The handle is only the visible grip; the draggable attribute sits on the card around it.
 */
const handle = (label: string) =>
  html`<span class="drag-handle" role="img" aria-label="${label}" data-ui653-drag-handle>☰</span>`;

/**
 * The index and the total belong to one list, so in a team the positions count within the side:
 * the second member of either side reads Throwing position 2. The move buttons carry the player
 * and a delta but no scope.
 */
function ui653PlayerCard(id: PlayerId, index: number, total: number, scope = 'individual'): Markup {
  const name = shownName(id);
  // The first card of each list gets the starter class, but the head of the second side does not
  // open the match. Index 0 in member-1 is therefore a starter without being selected.
  const throwsFirst = index === 0 && scope !== 'member-1';
  return html`
    <li class="${index === 0 && 'starter'}${throwsFirst && ' is-selected'}" ${draggable(scope, id)}>
      ${handle(`Drag ${name} to reorder`)}
      ${orderedPerson(id, index, index ? `Throwing position ${index + 1}` : 'STARTER')}
      <span class="m14-order-moves">
        <button type="button" data-ui653-move="-1" data-player="${id}" aria-label="Move ${name} up"${flag('disabled', index === 0)}>↑ MOVE UP</button>
        <button type="button" data-ui653-move="1" data-player="${id}" aria-label="Move ${name} down"${flag('disabled', index === total - 1)}>↓ MOVE DOWN</button>
      </span>
    </li>`;
}

const cards = (order: readonly PlayerId[], scope: string) => html`
  <ol class="m14-order ui653-order-list">${order.map((id, index) => ui653PlayerCard(id, index, order.length, scope))}</ol>`;

/**
 * The action slot is filled only for individuals, with the randomize button; the team view leaves
 * it empty.
 */
const heading = (action: MarkupPart = '') => html`
  <header class="m14-toolbar">
    <div>
      <h3>THROWING ORDER</h3>
      <p class="m14-panel-summary"><strong>BULL UP</strong> · Decide who throws first, then set the throwing order.</p>
    </div>
    ${action}
  </header>`;

/**
 * With nobody selected the section remains, hidden and without content, while orderStep shows its
 * prompt instead.
 */
function ui653SetupOrderMarkup(): Markup {
  const order = ui661SelectedPlayerIds();
  const shuffle = html`<button type="button" data-ui653-randomize>RANDOMIZE ORDER</button>`;
  return html`
    <section id="ui653-setup-order" class="order-section" data-ui657-order-kind="individual" aria-live="polite"${flag('hidden', !order.length)}>
      ${order.length > 0 && [heading(shuffle), cards(order, 'individual')]}
    </section>`;
}

/**
 * Serves directly as a map callback, so side is the position in the rosters and 0 is the starting
 * side. The disabled tests assume exactly two sides: the first cannot go up, the second cannot go
 * down. An empty name falls back to Team 1 or Team 2. The member cards inside are draggable too,
 * with a scope of their own that tells them apart from the side around them.
 */
function sideCard(members: readonly PlayerId[], side: number): Markup {
  const name = teamName(side);
  return html`
    <section class="card side-card${side === 0 && ' starter'}" ${draggable('side', side)}>
      <header>
        ${handle(`Drag Team ${side + 1}`)}
        <p class="m14-player-names"><small>${side ? 'SIDE 2' : 'STARTING SIDE'}</small><strong>${name ? personName(name) : `Team ${side + 1}`}</strong></p>
        <span class="m14-order-moves">
          <button type="button" data-ui653-side-up="${side}"${flag('disabled', side === 0)}>↑ SIDE</button>
          <button type="button" data-ui653-side-down="${side}"${flag('disabled', side === 1)}>↓ SIDE</button>
        </span>
      </header>
      ${cards(members, `member-${side}`)}
    </section>`;
}

/** Empty while a side has nobody. */
function ui6523TeamOrderMarkup(): Markup {
  // The same cycle decides whether the section exists and fills the preview at its end, so the
  // chips are never drawn empty.
  const cycle = firstCycle();
  if (!cycle.length) return html``;
  return html`
    <section id="ui653-team-order" class="order-section" data-ui657-order-kind="team">
      ${heading()}
      <div class="ui653-side-order">${hfRosters().map(sideCard)}</div>
      <section>
        <h3>Actual first cycle</h3>
        ${throwChips(cycle)}
      </section>
    </section>`;
}

/** Every game that can be played on has its own; only the offered one is shown. */
function finishAllSwitches(): Markup[] {
  // Undefined for teams, for fewer than three individual players, or for a game without such a
  // switch; every switch is then hidden.
  const offered = finishAllSwitch();
  // The empty array drops games that have no switch. A switch that is not offered is drawn
  // unticked whatever the draft holds, which matches settleWizard clearing those ticks.
  return Object.values(wizardFamily.games)
    .flatMap(({ finishAll }) => finishAll ?? [])
    .map(
      id => html`
        <div${flag('hidden', id !== offered)}>${tickBox('Continue until everyone finishes', id === offered && enteredTick(id), draftField(id))}</div>`,
    );
}

/**
 * Drawn with the form and again on each order refresh, so everything here is rebuilt from current
 * state. The error line takes the id that ui658SyncActionBar later writes to, and has to be
 * present even without a message.
 */
export function orderStep(): Markup {
  const teams = inTeams();
  // For teams the first cycle stands for completeness: while it is empty, the prompt appears in
  // place of the game's beforeStart panel. With an order but no beforeStart, neither is shown.
  const ordered = teams ? firstCycle() : ui661SelectedPlayerIds();
  const { beforeStart } = wizardGame();
  const prompt = emptyState('SELECT PLAYERS FIRST', 'Return to Step 4 to build the throwing order.');
  return html`
    ${panelHead('STEP 5', 'THROWING ORDER & REVIEW', 'Configuration remains saved when you go Back.')}
    ${teams ? ui6523TeamOrderMarkup() : ui653SetupOrderMarkup()}
    ${ordered.length ? beforeStart && html`<div class="before-start">${beforeStart.panel()}</div>` : html`<div data-ui657-order-prompt>${prompt}</div>`}
    ${wizardFamily.orderControls()}
    ${finishAllSwitches()}
    ${errorLine(standingRefusal(), 'casual-error')}`;
}
