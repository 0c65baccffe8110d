/**
 * A throwing order that is changed during play. Before anything is scored it applies at once; afterwards it waits for
 * the game's next boundary. Recorded darts always keep the players who threw them.
 */
import { clone, recordsIn } from '../../core/json';
import type { GolfGame, Id, MatchRecord, PlayerId, TurnSlot } from '../../data/records';
import { hfOrder } from './order';
import { filled, isTargetGame, isX01, sideMembers } from './sides';
import { type Game, playersOf, t65SyncActiveIndex, ui653CurrentPlayerId, ui653IsGolf, ui653Order } from './thrower';

/** The sides in their order, and the members of each in theirs. */
export interface SideOrder {
  sideIds: Id[];
  members: Record<Id, PlayerId[]>;
}

interface PendingThrowOrder {
  order: PlayerId[];
  applyAt: 'next-leg' | 'next-round' | 'next-hole';
}

/** Where in a leg an order gave way, and how that leg had started. */
interface RoundChange {
  /** The darts of the leg at the end of the turn that brought the change. */
  darts: number;
  start: Pick<MatchRecord, (typeof START_FIELDS)[number]>;
  turnOrder?: TurnSlot[];
}
const START_FIELDS = ['startingPlayerId', 'startPolicy', 'targetStarterIndex', 'challengeStarterIndex'] as const;

/** An order that gave way to another: after its last leg, or at a round of that leg. */
interface ReplacedOrder {
  lastLeg: number;
  players: PlayerId[];
  sides: SideOrder | null;
  orderAnchorLeg: number | null;
  round?: RoundChange;
}

type WaitingOrder = Pick<MatchRecord, 'pendingThrowOrder' | 'pendingTeamOrder'>;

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

function listPlayers(match: MatchRecord, order: readonly PlayerId[]): void {
  match.playerIds = [...order];
  match.throwOrder = [...order];
  match.startingPlayerId = order[0] ?? null;
  match.startPolicy = 'ordered';
}

function orderPlayers(match: MatchRecord, order: readonly PlayerId[]): void {
  listPlayers(match, order);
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

function listSides(match: MatchRecord, { sideIds, members }: SideOrder): void {
  const sides = match.sides!.map(side => ({ ...side, playerIds: [...members[side.id]!] }));
  match.sides = sides.sort((a, b) => sideIds.indexOf(a.id) - sideIds.indexOf(b.id));
  match.playerIds = sideMembers(match.sides);
  match.throwOrder = playersOf(hfOrder(match));
  match.startingPlayerId = match.throwOrder[0] ?? null;
  match.startPolicy = 'ordered';
}

function orderSides(match: MatchRecord, order: SideOrder): void {
  listSides(match, order);
  if (!match.engine?.turnOrder?.length) return;
  match.engine.turnOrder = hfOrder(match);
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

const legOf = ({ engine }: MatchRecord) => engine?.legNumber ?? 1;

const replacedBy = (match: MatchRecord): ReplacedOrder => ({
  lastLeg: legOf(match),
  players: [...match.playerIds],
  sides: match.sides?.length ? ui653TeamConfig(match) : null,
  orderAnchorLeg: match.orderAnchorLeg ?? null,
});

function replaceOrder(match: MatchRecord, next: WaitingOrder, round?: RoundChange): void {
  const before = { ...replacedBy(match), ...(round && { round }) };
  const sides = next.pendingTeamOrder && ui653ApplyTeamConfig(match, next.pendingTeamOrder, true);
  const players = next.pendingThrowOrder && ui653ApplyIndividualOrder(match, next.pendingThrowOrder.order, true);
  // The rotation of the next leg steps on from here.
  if (players) setStarterIndex(match, -1);
  if (!sides && !players) return;
  match.orderAnchorLeg = before.lastLeg + 1;
  match.replacedOrders = [...(match.replacedOrders ?? []), before];
}

function takeWaiting(match: MatchRecord): WaitingOrder | null {
  const { pendingTeamOrder, pendingThrowOrder } = match;
  delete match.pendingTeamOrder;
  delete match.pendingThrowOrder;
  if (pendingTeamOrder) return { pendingTeamOrder };
  return pendingThrowOrder ? { pendingThrowOrder } : null;
}

/** Lets a waiting order take effect; the next leg then starts with its first player. */
export function ui653ApplyPending(match: MatchRecord): void {
  const waiting = takeWaiting(match);
  if (waiting) replaceOrder(match, waiting);
}

interface UndoneChange {
  replaced: ReplacedOrder;
  next: WaitingOrder;
}

/** Takes back the latest changes for as long as they fit, and answers them, oldest first. The engine is left alone. */
function undoChanges(match: MatchRecord, fits: (replaced: ReplacedOrder) => boolean): UndoneChange[] {
  const undone: UndoneChange[] = [];
  const all = match.replacedOrders ?? [];
  while (all.length && fits(all.at(-1)!)) {
    const replaced = all.pop()!;
    const next: WaitingOrder = replaced.sides
      ? { pendingTeamOrder: ui653TeamConfig(match) }
      : { pendingThrowOrder: { order: [...match.playerIds], applyAt: boundaryOf(match) } };
    if (replaced.sides) listSides(match, replaced.sides);
    else listPlayers(match, replaced.players);
    Object.assign(match, replaced.round?.start, { orderAnchorLeg: replaced.orderAnchorLeg });
    undone.unshift({ replaced, next });
  }
  return undone;
}

/** The newest of the changes waits once more, unless a still newer one does. */
function waitAgain(match: MatchRecord, undone: readonly UndoneChange[]): void {
  if (!match.pendingTeamOrder && !match.pendingThrowOrder) Object.assign(match, undone.at(-1)?.next);
}

/** A match that goes back to an earlier leg has the order of that leg again, and the change waits once more. */
export function restoreOrderOfLeg(match: MatchRecord, leg: number): void {
  const undone = undoChanges(match, ({ lastLeg, round }) => leg < lastLeg || (leg === lastLeg && !round));
  if (!undone.length) return;
  waitAgain(match, undone);
  const { sides, players } = undone[0]!.replaced;
  if (sides) orderSides(match, sides);
  else orderPlayers(match, players);
}

const dartsOfLeg = ({ engine }: MatchRecord) =>
  recordsIn(engine?.events).filter(event => event.kind !== 'end-turn').length;

const inRunningLeg = (match: MatchRecord) => (replaced: ReplacedOrder) =>
  Boolean(replaced.round) && replaced.lastLeg === legOf(match);

/**
 * For after an engine has been put back to a snapshot: when that lies before the end of a turn which changed the
 * order, the match has the snapshot's order again, and the change waits once more.
 */
export function restoreOrderOfSnapshot(match: MatchRecord): void {
  const closed = dartsOfLeg(match) - (Number(match.engine?.dartsInTurn) || 0);
  const liesAhead = (replaced: ReplacedOrder) => inRunningLeg(match)(replaced) && closed < replaced.round!.darts;
  waitAgain(match, undoChanges(match, liesAhead));
}

/** For a leg that is begun again: it has the order in force from its first dart. */
export function keepOrderForLeg(match: MatchRecord): void {
  if (!match.replacedOrders?.some(inRunningLeg(match))) return;
  match.replacedOrders = match.replacedOrders.filter(replaced => !inRunningLeg(match)(replaced));
  match.orderAnchorLeg = legOf(match);
}

/** The changes that a replay under way has still to come to. */
const dueInReplay = new WeakMap<MatchRecord, UndoneChange[]>();

/**
 * Runs a replay of the running leg. It finds the order, the starter and the old engine's `turnOrder` as they were at
 * the leg's first dart, and its turns change the order where play did. A change that it does not reach waits again.
 */
export function replayingOrders<T>(match: MatchRecord, replay: () => T): T {
  const waiting = takeWaiting(match);
  const due = undoChanges(match, inRunningLeg(match));
  const turnOrder = due[0]?.replaced.round?.turnOrder;
  if (turnOrder) match.engine!.turnOrder = turnOrder;
  dueInReplay.set(match, due);
  try {
    return replay();
  } finally {
    dueInReplay.delete(match);
    Object.assign(match, waiting);
    waitAgain(match, due);
  }
}

function orderDue(match: MatchRecord, cameRound: boolean): WaitingOrder | null {
  const due = dueInReplay.get(match);
  if (due) return due[0] && due[0].replaced.round!.darts <= dartsOfLeg(match) ? due.shift()!.next : null;
  return cameRound && boundaryOf(match) === 'next-round' ? takeWaiting(match) : null;
}

/**
 * For the end of every turn, its darts being in the log: once play has come round (the turn's place in the order
 * after it is not beyond the one before), an order that waited for the next round takes effect, and its first player
 * is to throw. Inside `replayingOrders` the order changes where it did in play.
 */
export function applyOrderAtRound(match: MatchRecord, before: number, after: number): boolean {
  const next = orderDue(match, after <= before);
  if (!next) return false;
  const start = Object.fromEntries(START_FIELDS.map(field => [field, match[field]]));
  replaceOrder(match, next, clone({ darts: dartsOfLeg(match), start, turnOrder: match.engine?.turnOrder }));
  return true;
}
