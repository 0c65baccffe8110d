/** Putting someone at another place of an order. */
import type { Id } from '../../data/records';

/** The order, each id once, with this one at the given place. Someone who is not in it changes nothing. */
export function ui653Move(order: readonly Id[], id: Id, place: number): Id[] {
  const ids = [...new Set(order)].filter(Boolean);
  if (!ids.includes(id)) return ids;
  const others = ids.filter(other => other !== id);
  others.splice(Math.max(0, place), 0, id);
  return others;
}

export const ui653MoveBy = (order: readonly Id[], id: Id, by = 0): Id[] =>
  order.includes(id) ? ui653Move(order, id, [...new Set(order)].filter(Boolean).indexOf(id) + by) : [...order];
