/** Lists that are put in order by a pair of arrows on each row. */
import { $$ } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { ui653MoveBy } from '../../domain/sides/move';

/** The order with one entry changed with its neighbour; null at either end, or when it is not in the list. */
export function swapped<T extends string>(order: readonly T[], entry: string, direction: string): T[] | null {
  const moved = ui653MoveBy(order, entry, direction === 'up' ? -1 : 1) as T[];
  return moved.join() === order.join() ? null : moved;
}

interface Arrows {
  attribute: string;
  /** Each arrow's value is this, a bar, and its direction. */
  value: string;
  labels: [up: string, down: string];
  place: number;
  count: number;
}

export const arrows = ({ attribute, value, labels, place, count }: Arrows): Markup => html`
  <button type="button" class="arrow" ${attribute}="${value}|up" aria-label="${labels[0]}"${flag('disabled', place === 0)}>↑</button>
  <button type="button" class="arrow" ${attribute}="${value}|down" aria-label="${labels[1]}"${flag('disabled', place === count - 1)}>↓</button>`;

/** The keyboard follows a moved row: to the arrow just used, or to the other one once the row is at the end. */
export function focusArrow(row: Element | null | undefined, direction: string): void {
  const usable = row ? $$('.arrow:enabled', row) : [];
  (direction === 'up' ? usable[0] : usable.at(-1))?.focus({ preventScroll: true });
}
