/** The dialog in which a throwing order is changed during play. What it edits is a copy, kept while it is open. */

import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { nameOf } from '../../data/document';
import type { Id, MatchRecord, PlayerId } from '../../data/records';
import { commit } from '../../data/save';
import { ui653ActiveMatch } from '../../domain/open-play';
import { ui653Move, ui653MoveBy } from '../../domain/sides/move';
import {
  type OrderChange,
  type SideOrder,
  ui653ApplyIndividualOrder,
  ui653ApplyTeamConfig,
  ui653BoundaryLabel,
  ui653HasEvidence,
  ui653TeamConfig,
} from '../../domain/sides/pending-order';
import { isTeamPlay, t65SideOf, t641SideLabel } from '../../domain/sides/sides';
import { type Game, ui653IsGolf, ui653Order } from '../../domain/sides/thrower';
import { closeModal, modal, vqReplaceDialogContent } from '../../page/dialog';
import { toast } from '../../page/toast';

declare module '../../data/records' {
  interface MatchRecord {
    /** Whether the latest change of order applied at once. */
    orderChangeScope?: OrderChange;
  }
  interface GolfGame {
    orderChangeScope?: OrderChange;
  }
}

/** Players in their order, or the sides with their members in theirs. */
type Edited = { order: PlayerId[] } | SideOrder;
/**
 * Holds one edit at a time. Opening the dialog overwrites it, so an order that was cancelled is
 * not picked up again.
 */
const editing = remembered(() => ({ edited: { order: [] } as Edited }));

/**
 * Golf is ruled out before the team test, which also lets the compiler treat the rest as a
 * `MatchRecord`.
 */
const hasSides = (game: Game): game is MatchRecord => !ui653IsGolf(game) && isTeamPlay(game);
/**
 * The individual order is spread into a new array, so moves in the dialog leave the game's own
 * list alone until they are applied.
 */
const orderOf = (game: Game): Edited => (hasSides(game) ? ui653TeamConfig(game) : { order: [...ui653Order(game)] });

/** A button that moves something one place up or down. */
const mover = (label: string, attribute: MarkupPart, end: boolean): Markup =>
  html`<button type="button" ${attribute}${flag('disabled', end)}>${label}</button>`;

/**
 * The first player cannot go up nor the last one down; a lone player has both buttons disabled.
 */
const playerRows = (order: PlayerId[]): Markup[] =>
  order.map(
    (id, place) => html`
      <li class="editor-row ${place === 0 && 'starter'}">
        <span>${place + 1} ${personName(nameOf(id))}${place === 0 && ' · STARTER'}</span>
        ${mover('MOVE UP', html`data-ui653-editor-up="${id}"`, place === 0)}
        ${mover('MOVE DOWN', html`data-ui653-editor-down="${id}"`, place === order.length - 1)}
      </li>`,
  );

/**
 * The side can still be moved when its members are fixed: `fixed` disables only the members'
 * buttons.
 */
function sideCard(match: MatchRecord, { sideIds, members }: SideOrder, sideId: Id, place: number): Markup {
  const players = members[sideId] ?? [];
  // The league refuses the result of a shared match whose sides are not as they were published.
  const fixed = Boolean(match.venueCanonicalId);
  // The value carries the side and the step, such as "s1|-1" for up. `moveSide` compares against
  // this exact form, so the two must change together.
  const side = (by: number) => html`data-ui653-editor-side="${sideId}|${by}"`;
  // Three parts here, such as "s1|p7|1" for moving p7 down within s1; `moveMember` rebuilds the
  // same form.
  const member = (id: PlayerId, by: number) => html`data-ui653-editor-member="${sideId}|${id}|${by}"`;
  return html`
    <li class="editor-side ${place === 0 && 'starter'}">
      <div class="editor-row">
        <strong>${personName(t641SideLabel(t65SideOf(match, sideId)))}</strong>
        ${mover('MOVE SIDE UP', side(-1), place === 0)}
        ${mover('MOVE SIDE DOWN', side(1), place === sideIds.length - 1)}
      </div>
      ${players.map(
        (id, index) => html`
          <div class="editor-row">
            <span>${index + 1} · ${personName(nameOf(id))}</span>
            ${mover('UP', member(id, -1), fixed || index === 0)}
            ${mover('DOWN', member(id, 1), fixed || index === players.length - 1)}
          </div>`,
      )}
    </li>`;
}

/**
 * Draws from the edited copy, not from the order in the game. The game supplies only names, the
 * boundary and whether scoring has begun, which decides between applying now and applying from
 * that boundary.
 */
function editor(game: Game): Markup {
  const boundary = ui653BoundaryLabel(game);
  const waits = ui653HasEvidence(game);
  const effect = waits
    ? `Scoring has begun · applies from ${boundary}`
    : 'No scoring evidence yet · applies immediately';
  // The presence of an `order` key tells the two shapes apart: a plain list of players has it,
  // sides with members do not.
  const order = editing.edited;
  return html`
    <h2>Change Player Order</h2>
    <p class="notice ${waits ? 'warning' : 'good'}">${effect}. Previous visits keep their original Player IDs.</p>
    <ol class="order-editor" id="ui653-editor-body">
      ${
        'order' in order
          ? playerRows(order.order)
          : order.sideIds.map((id, place) => sideCard(game as MatchRecord, order, id, place))
      }
    </ol>
    <div class="button-row">
      <button type="button" id="ui653-cancel-order" data-close-modal>CANCEL</button>
      <button type="button" class="primary" id="ui653-apply-order">${waits ? `APPLY FROM ${boundary}` : 'APPLY NOW'}</button>
    </div>`;
}

/**
 * The copy must be filled before the dialog is drawn, since `editor` reads it.
 */
function ui653OpenLiveOrder(game: Game): void {
  editing.edited = orderOf(game);
  modal(editor(game));
}

/** Changes the copy and shows it. */
function edit(change: (order: Edited) => Edited): void {
  // Both are looked up anew at each click. If the game or the dialog has gone, the copy stays as
  // it was.
  const game = ui653ActiveMatch();
  const dialog = $('#modal-root .modal');
  if (!game || !dialog) return;
  editing.edited = change(editing.edited);
  // Replaces the content within the open dialog and asks for the focus to be kept, so that the
  // same player can be moved several places in a row.
  vqReplaceDialogContent(dialog, editor(game), { preserveFocus: true, initialFocus: '#ui653-apply-order' });
}

/**
 * Takes the step first and the id later, which makes one handler for each direction. An edit that
 * holds sides passes through unchanged.
 */
const movePlayer = (by: number) => (id: PlayerId) =>
  edit(order => ('order' in order ? { order: ui653MoveBy(order.order, id, by) } : order));

/** A value of several parts joined by `|`, of which ids may have some themselves. */
const steps = [-1, 1];

function moveSide(value: string): void {
  edit(order => {
    if ('order' in order) return order;
    const { sideIds } = order;
    // Splitting at `|` would cut an id that contains one. Instead the value is rebuilt for each
    // side with both steps and compared whole.
    const moved = sideIds.find(id => steps.some(by => value === `${id}|${by}`));
    // With two sides, 1 minus the index is the other place: 0 goes to 1 and 1 goes to 0. A value
    // that matches no side leaves the order alone.
    return moved ? { ...order, sideIds: ui653Move(sideIds, moved, 1 - sideIds.indexOf(moved)) } : order;
  });
}

function moveMember(value: string): void {
  edit(order => {
    if ('order' in order) return order;
    // Goes through each side's list, trying its players with both steps. For "s1|p7|1" the list of
    // s1 has p7 moved by 1, while a side without a match keeps its list.
    const members = Object.entries(order.members).map(([sideId, ids]): [Id, PlayerId[]] => {
      const move = ids
        .flatMap(id => steps.map(by => ({ id, by })))
        .find(({ id, by }) => value === `${sideId}|${id}|${by}`);
      return [sideId, move ? ui653MoveBy(ids, move.id, move.by) : ids];
    });
    return { ...order, members: Object.fromEntries(members) };
  });
}

onClick('data-ui653-live-order', () => {
  const game = ui653ActiveMatch();
  if (game) ui653OpenLiveOrder(game);
});
onClick('data-ui653-editor-up', movePlayer(-1));
onClick('data-ui653-editor-down', movePlayer(1));
onClick('data-ui653-editor-side', moveSide);
onClick('data-ui653-editor-member', moveMember);

// Applies the copy to the game as it is at the click. A refused change, or sides edited for a game
// that has none, returns early: the dialog stays open and nothing is saved.
onClick('#ui653-apply-order', () => {
  const game = ui653ActiveMatch();
  if (!game) return;
  const change =
    'order' in editing.edited
      ? ui653ApplyIndividualOrder(game, editing.edited.order)
      : hasSides(game) && ui653ApplyTeamConfig(game, editing.edited);
  if (!change) return;
  // Set before the commit so that the save includes it.
  game.orderChangeScope = change;
  closeModal();
  commit();
  // "immediate" means the new order already holds; any other result is announced with the boundary
  // from which it will.
  toast(change === 'immediate' ? 'Throw order updated' : `${ui653BoundaryLabel(game)} order saved`, 'good');
});
