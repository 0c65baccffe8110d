/** How the turn passes along the order of two sides. */
import type { Id, MatchRecord, TurnSlot } from '../../data/records';
import { applyOrderAtRound } from './pending-order';
import { t65IsTeamChallenge } from './sides';
import { t65SyncActiveIndex, t641SyncActiveIndex } from './thrower';

export {
  resolveCurrentThrower,
  t65Current,
  t65SyncActiveIndex,
  t641SyncActiveIndex,
  ui653CurrentPlayerId,
  ui653Order,
} from './thrower';

/** What the relay games tell about their sides. */
export const relayRules = {
  /** Whether a side has finished its routine, so that it throws no more. */
  finished: (_match: MatchRecord, _sideId: Id): boolean => false,
};

/** X01: the next slot throws. */
export function t641Advance(match: MatchRecord): TurnSlot | null {
  const { engine } = match;
  if (engine?.turnOrder?.length) engine.turnCursor = ((engine.turnCursor ?? 0) + 1) % engine.turnOrder.length;
  return t641SyncActiveIndex(match);
}

/** The first slot from the given one on, all the way round, whose side still throws; −1 when none does. */
function nextOpenSlot(match: MatchRecord, from: number): number {
  const order = match.engine?.turnOrder ?? [];
  const relay = t65IsTeamChallenge(match);
  const places = order.map((_, step) => (from + step) % order.length);
  return places.find(place => !relay || !relayRules.finished(match, order[place]!.sideId)) ?? -1;
}

/** Cricket, Mickey and relays: the next slot that may throw, or null when none may. */
export function t65AdvanceCursor(match: MatchRecord): TurnSlot | null {
  const { engine } = match;
  if (!engine?.turnOrder?.length) return null;
  const before = engine.turnCursor ?? 0;
  let next = nextOpenSlot(match, before + 1);
  if (applyOrderAtRound(match, before, next)) next = nextOpenSlot(match, 0);
  if (next < 0) return null;
  engine.turnCursor = next;
  return t65SyncActiveIndex(match);
}
