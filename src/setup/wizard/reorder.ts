/** Changing the throwing order: by buttons, by dragging a card with the mouse, by its handle with a finger. */
import { shuffled } from '../../core/clock';
import { followPointer, onClick, onDragEnd, onDragOver, onDragStart, onDrop, onPointerDown } from '../../core/controls';
import { $$ } from '../../core/dom';
import { isRecord } from '../../core/json';
import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { saveSoon } from '../../data/save';
import { ui653Move, ui653MoveBy } from '../../domain/sides/move';
import { ui653RefreshSetupOrder } from './form';
import { ui661SelectedPlayerIds } from './pick';
import { moveMemberTo, ui653MoveSetupMember, ui653SwapSetupSides } from './sides/changes';

/**
 * Every caller starts from ui661SelectedPlayerIds, so a reordering also works without the ids that
 * are no longer offered. The state is set before the refresh because the places on the cards are
 * read from it.
 */
function showOrder(order: PlayerId[]): void {
  state.ui.ui653IndividualOrder = order;
  saveSoon();
  ui653RefreshSetupOrder();
}

const ui653ReorderSetup = (playerId: PlayerId, by: number): void =>
  showOrder(ui653MoveBy(ui661SelectedPlayerIds(), playerId, by));

const ui653RandomizeSetup = (): void => showOrder(shuffled(ui661SelectedPlayerIds()));

/**
 * The scope member-1 gives 1. Any other form gives NaN, for which there is no roster, so the
 * changes of a side do nothing with it.
 */
const sideOf = (scope: string) => Number(/^member-(\d)$/.exec(scope)?.[1]);

/**
 * Three sorts of drop end here: for side both ids are side numbers as text, for individual they
 * are players in the solo order, and for the rest they are players of the side named in the scope.
 * Nothing happens when kind and scope differ.
 */
export function ui653DropSetup(kind: string, draggedId: string, targetId: string, scope = kind): void {
  if (kind !== scope) return;
  const order = ui661SelectedPlayerIds();
  if (kind === 'side') ui653SwapSetupSides(Number(draggedId), Number(targetId));
  else if (kind !== 'individual') moveMemberTo(sideOf(scope), draggedId, targetId);
  else if (order.includes(targetId)) showOrder(ui653Move(order, draggedId, order.indexOf(targetId)));
}

const CARD = '[data-ui653-drag-id]';

/**
 * Plain text throughout, so that it can travel as JSON in a native drag and come back the same.
 */
interface Dragged {
  kind: string;
  id: string;
  /**
   * Only a card with the same scope can take what is dragged.
   */
  scope: string;
}

function described({ dataset }: HTMLElement): Dragged {
  return { kind: dataset.ui653DragKind!, id: dataset.ui653DragId!, scope: dataset.ui653DragScope! };
}

/** The card around an element that takes what is dragged: a member's card lies inside its side's. */
function takerAt(element: Element | null | undefined, dragged: Dragged): HTMLElement | null {
  const card = element?.closest<HTMLElement>(CARD);
  if (!card) return null;
  // The search goes on from the parent, because closest begins with the element itself and would
  // find the same card again without end. A side dragged over a member's card passes that card by
  // and reaches the side around it.
  return described(card).scope === dragged.scope ? card : takerAt(card.parentElement, dragged);
}

function drop(dragged: Dragged, taker: HTMLElement | null): void {
  if (taker) ui653DropSetup(dragged.kind, dragged.id, described(taker).id, dragged.scope);
}

function clearMarks(): void {
  for (const card of $$(CARD)) card.classList.remove('dragging', 'ui653-drag-over');
}

/** One at a time: a second finger takes over. */
let ui653PointerDrag: Dragged | null = null;

onPointerDown('data-ui653-drag-handle', (_mark, handle, down) => {
  // Button 0 is the main mouse button and also a touching finger; other buttons start no drag.
  if (down.button) return;
  const card = handle.closest<HTMLElement>(CARD)!;
  // Described once for the whole gesture. The object itself then tells this drag from a later one,
  // even one of the same card.
  const dragged = described(card);
  // The events of a finger stay tied to the element it first touched, so the card beneath has to
  // be looked up by its coordinates.
  const takerUnder = ({ clientX, clientY }: PointerEvent) =>
    takerAt(document.elementFromPoint(clientX, clientY), dragged);
  down.preventDefault();
  // A drag that was taken over leaves its marks behind, since its own end returns early.
  clearMarks();
  card.classList.add('dragging');
  ui653PointerDrag = dragged;
  followPointer(down, {
    move(event) {
      if (ui653PointerDrag !== dragged) return;
      const taker = takerUnder(event);
      for (const other of $$(CARD)) other.classList.toggle('ui653-drag-over', other === taker);
    },
    end(event, released) {
      if (ui653PointerDrag !== dragged) return;
      ui653PointerDrag = null;
      clearMarks();
      // A gesture that ended without a release has only its marks cleared and moves nothing.
      if (released) drop(dragged, takerUnder(event));
    },
  });
});

/** Anything may be dropped on the page, also from another program. */
function carried({ dataTransfer }: DragEvent): Dragged | null {
  try {
    // Without a dataTransfer the empty text makes JSON.parse throw, just as ordinary text from
    // elsewhere does, and both end as null.
    const data: unknown = JSON.parse(dataTransfer?.getData('text/plain') ?? '');
    return isRecord(data) ? { kind: String(data.kind), id: String(data.id), scope: String(data.scope) } : null;
  } catch {
    return null;
  }
}

onDragStart('data-ui653-drag-id', (_id, card, event) => {
  // The platform's own drag would take the pointer from the handle.
  if (ui653PointerDrag) return event.preventDefault();
  event.dataTransfer?.setData('text/plain', JSON.stringify(described(card)));
  card.classList.add('dragging');
});
// A browser fires no drop on an element unless its dragover has been cancelled.
onDragOver('data-ui653-drag-id', (_id, _card, event) => event.preventDefault());
// The browser ends a cancelled drag with this event too, so the marks go even when nothing was
// dropped.
onDragEnd('data-ui653-drag-id', clearMarks);
onDrop('data-ui653-drag-id', (_id, card, event) => {
  // Comes before the data is looked at, so the browser does not act on foreign content by itself
  // either.
  event.preventDefault();
  const dragged = carried(event);
  if (dragged) drop(dragged, takerAt(card, dragged));
});

onClick('data-ui653-move', (by, button) => {
  const { id, scope } = described(button.closest<HTMLElement>(CARD)!);
  if (scope === 'individual') ui653ReorderSetup(id, Number(by));
  else ui653MoveSetupMember(sideOf(scope), id, Number(by));
});
onClick('data-ui653-randomize', ui653RandomizeSetup);
// Up from side 0 asks for side -1, and down from side 1 for side 2; ui653SwapSetupSides refuses
// both because they are not in SIDES.
onClick('data-ui653-side-up', side => ui653SwapSetupSides(Number(side), Number(side) - 1));
onClick('data-ui653-side-down', side => ui653SwapSetupSides(Number(side), Number(side) + 1));
