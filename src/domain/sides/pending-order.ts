/**
 * A throwing order that is changed during play. Before anything is scored it applies at once; afterwards it waits for
 * the game's next boundary. Recorded darts always keep the players who threw them.
 */
import { clone, recordsIn } from '../../core/json';
import type { GolfGame, Id, MatchRecord, PlayerId } from '../../data/records';
import { hfOrder } from './order';
import { filled, isTargetGame, isX01, sideMembers } from './sides';
import { type Game, playersOf, t65SyncActiveIndex, ui653CurrentPlayerId, ui653IsGolf, ui653Order } from './thrower';

/** The sides in their order, and the members of each in theirs. */
export interface SideOrder {
  sideIds: Id[];
  members: Record<Id, PlayerId[]>;
}

export interface PendingThrowOrder {
  order: PlayerId[];
  applyAt: 'next-leg' | 'next-round' | 'next-hole';
}

/** An order that gave way to another between two legs. */
interface ReplacedOrder {
  lastLeg: number;
  players: PlayerId[];
  sides: SideOrder | null;
  orderAnchorLeg: number | null;
}

declare module '../../data/records' {
  interface MatchRecord {
    replacedOrders?: ReplacedOrder[];
    pendingThrowOrder?: PendingThrowOrder | null;
    pendingTeamOrder?: SideOrder | null;
    /** Where the running leg's starter stands in `playerIds`; X01 keeps the same in its engine. */
    targetStarterIndex?: number;
    challengeStarterIndex?: number;
  }
  interface GolfGame {
    pendingThrowOrder?: PendingThrowOrder | null;
  }
}

/** Whether anything has been scored in the game. */
export function ui653HasEvidence(game: Game): boolean {
  if (ui653IsGolf(game)) return filled(game.darts) || filled(game.holeResults);
  const { engine, legs } = game;
  return filled(engine?.visits) || filled(engine?.events) || filled(legs) || hasOpenDarts(game);
}

const hasOpenDarts = ({ engine }: MatchRecord) => filled(engine?.currentDarts) || Number(engine?.dartsInTurn) > 0;

const hasDartsOnHole = ({ darts, currentHoleKey }: GolfGame, playerId: PlayerId | null) =>
  recordsIn(darts).some(dart => dart.playerId === playerId && String(dart.holeKey) === String(currentHoleKey));

/** Whether the turn that is being thrown has been scored in, so that its thrower can no longer be corrected. */
export function ui653CurrentTurnHasEvidence(game: Game | null | undefined): boolean {
  if (!game) return true;
  if (ui653IsGolf(game)) return hasDartsOnHole(game, ui653CurrentPlayerId(game));
  return hasOpenDarts(game) || Boolean(game.engine?.pendingFinish);
}

const BOUNDARIES = {
  'next-leg': 'NEXT LEG',
  'next-round': 'NEXT ROUND',
  'next-hole': 'NEXT HOLE',
} as const;

function boundaryOf(game: Game): keyof typeof BOUNDARIES {
  if (ui653IsGolf(game)) return 'next-hole';
  return isX01(game) || game.type === 'cricket' ? 'next-leg' : 'next-round';
}

/** Where a changed order of this game takes effect. */
export const ui653BoundaryLabel = (game: Game) => BOUNDARIES[boundaryOf(game)];

export const ui653TeamConfig = ({ sides = [] }: MatchRecord): SideOrder => ({
  sideIds: sides.map(side => side.id),
  members: Object.fromEntries(sides.map(side => [side.id, [...side.playerIds]])),
});

const isReordering = (next: readonly Id[], current: readonly Id[]) =>
  next.length === current.length && new Set(next).size === next.length && next.every(id => current.includes(id));

/** `false` when the order does not fit the game; nothing has changed then. */
export type OrderChange = 'immediate' | 'pending' | false;

function orderGolf(game: GolfGame, order: readonly PlayerId[]): void {
  game.participantIds = [...order];
  game.currentTurnOrder = [...order];
  game.throwOrder = [...order];
  game.currentPlayerIndex = 0;
}

/** Keeps where the starter of the running leg stands in `playerIds`. */
export function setStarterIndex(match: MatchRecord, index: number): void {
  if (!match.engine) return;
  if (isX01(match)) match.engine.starterIndex = index;
  else if (isTargetGame(match)) match.targetStarterIndex = index;
  else if (match.challengeGame === 'party-half-it') match.challengeStarterIndex = index;
}

function orderPlayers(match: MatchRecord, order: readonly PlayerId[]): void {
  match.playerIds = [...order];
  match.throwOrder = [...order];
  match.startingPlayerId = order[0] ?? null;
  match.startPolicy = 'ordered';
  if (match.engine) match.engine.activeIndex = 0;
  setStarterIndex(match, 0);
}

/** `force` applies the order at once (true) or keeps it for the boundary (false); else what is scored decides. */
export function ui653ApplyIndividualOrder(
  game: Game,
  order: readonly PlayerId[],
  force = !ui653HasEvidence(game),
): OrderChange {
  const next = [...new Set(order)];
  if (!isReordering(next, [...new Set(ui653Order(game))])) return false;
  if (!force) {
    game.pendingThrowOrder = { order: next, applyAt: boundaryOf(game) };
    return 'pending';
  }
  delete game.pendingThrowOrder;
  if (ui653IsGolf(game)) orderGolf(game, next);
  else orderPlayers(game, next);
  return 'immediate';
}

function orderSides(match: MatchRecord, { sideIds, members }: SideOrder): void {
  const sides = match.sides!.map(side => ({ ...side, playerIds: [...members[side.id]!] }));
  match.sides = sides.sort((a, b) => sideIds.indexOf(a.id) - sideIds.indexOf(b.id));
  match.playerIds = sideMembers(match.sides);
  const order = hfOrder(match);
  match.throwOrder = playersOf(order);
  match.startingPlayerId = match.throwOrder[0] ?? null;
  match.startPolicy = 'ordered';
  if (!match.engine?.turnOrder?.length) return;
  match.engine.turnOrder = order;
  match.engine.turnCursor = 0;
  t65SyncActiveIndex(match);
}

/** As `ui653ApplyIndividualOrder`, for two sides. */
export function ui653ApplyTeamConfig(
  match: MatchRecord,
  config: SideOrder,
  force = !ui653HasEvidence(match),
): OrderChange {
  const current = ui653TeamConfig(match);
  const fits =
    isReordering(config.sideIds, current.sideIds) &&
    current.sideIds.every(id => isReordering(config.members[id] ?? [], current.members[id]!));
  if (!fits) return false;
  if (!force) {
    match.pendingTeamOrder = clone(config);
    return 'pending';
  }
  delete match.pendingTeamOrder;
  orderSides(match, config);
  return 'immediate';
}

const replacedBy = (match: MatchRecord): ReplacedOrder => ({
  lastLeg: match.engine?.legNumber ?? 1,
  players: [...match.playerIds],
  sides: match.sides?.length ? ui653TeamConfig(match) : null,
  orderAnchorLeg: match.orderAnchorLeg ?? null,
});

/** Lets a waiting order take effect; the next leg then starts with its first player. */
export function ui653ApplyPending(match: MatchRecord): void {
  const { pendingTeamOrder, pendingThrowOrder } = match;
  const before = replacedBy(match);
  delete match.pendingTeamOrder;
  delete match.pendingThrowOrder;
  const sides = pendingTeamOrder && ui653ApplyTeamConfig(match, pendingTeamOrder, true);
  const players = pendingThrowOrder && ui653ApplyIndividualOrder(match, pendingThrowOrder.order, true);
  // The rotation of the next leg steps on from here.
  if (players) setStarterIndex(match, -1);
  if (!sides && !players) return;
  match.orderAnchorLeg = before.lastLeg + 1;
  match.replacedOrders = [...(match.replacedOrders ?? []), before];
}

/** A match that goes back to an earlier leg has the order of that leg again, and the change waits once more. */
export function restoreOrderOfLeg(match: MatchRecord, leg: number): void {
  const replaced = match.replacedOrders ?? [];
  for (let last = replaced.at(-1); last && leg <= last.lastLeg; last = replaced.at(-1)) {
    replaced.pop();
    if (last.sides) {
      match.pendingTeamOrder = ui653TeamConfig(match);
      orderSides(match, last.sides);
    } else {
      match.pendingThrowOrder = { order: [...match.playerIds], applyAt: boundaryOf(match) };
      orderPlayers(match, last.players);
    }
    match.orderAnchorLeg = last.orderAnchorLeg;
  }
}

/**
 * For the end of a turn: once play has come round (the turn's place in the order after it is not beyond the one
 * before), an order that waited for the next round takes effect. Not for replays.
 */
export function applyOrderAtRound(match: MatchRecord, before: number, after: number): boolean {
  const waits = match.pendingTeamOrder || match.pendingThrowOrder;
  if (!waits || after > before || boundaryOf(match) !== 'next-round') return false;
  ui653ApplyPending(match);
  return true;
}
