/** Who throws now, and in which order, read from the records of matches and golf games. */
import { fieldsOf, isRecord, recordsIn } from '../../core/json';
import type { EngineRecord, GolfGame, Id, MatchRecord, PlayerId, TurnSlot } from '../../data/records';
import { hfOrder } from './order';
import { isTeamPlay, t641IsTeamX01 } from './sides';

/** A golf game is its own engine; everything else is a match. */
export type Game = MatchRecord | GolfGame;

export const ui653IsGolf = (game: Game): game is GolfGame =>
  Array.isArray(fieldsOf(game).currentTurnOrder) &&
  Array.isArray(fieldsOf(game).holeResults) &&
  (!isRecord(game.engine) || game.engine.kind === 'golf');

const slotUnderCursor = (engine: EngineRecord | null): TurnSlot | null => {
  const slot = engine?.turnOrder?.[engine.turnCursor ?? 0];
  return slot ? { ...slot } : null;
};

/** The thrower of a team X01 match. */
export const resolveCurrentThrower = (match: MatchRecord, engine = match.engine): TurnSlot | null =>
  t641IsTeamX01(match) ? slotUnderCursor(engine) : null;

/** The thrower of any match between two sides. */
export const t65Current = (match: MatchRecord): TurnSlot | null => slotUnderCursor(match.engine);

/** Whoever of a side throws now, or is its next to throw. */
export function t641NextRepForSide({ engine }: MatchRecord, sideId: Id): PlayerId | undefined {
  const { turnOrder = [], turnCursor = 0 } = engine ?? {};
  const ahead = [...turnOrder.slice(turnCursor), ...turnOrder.slice(0, turnCursor)];
  return ahead.find(turn => turn.sideId === sideId)?.playerId;
}

/** Lets the engine's `activeIndex` follow the slot that throws. */
export function t65SyncActiveIndex(match: MatchRecord): TurnSlot | null {
  const thrower = t65Current(match);
  if (thrower) match.engine!.activeIndex = Math.max(0, match.playerIds.indexOf(thrower.playerId));
  return thrower;
}
export const t641SyncActiveIndex = (match: MatchRecord): TurnSlot | null =>
  t641IsTeamX01(match) ? t65SyncActiveIndex(match) : null;

export const playersOf = (order: readonly TurnSlot[]): PlayerId[] => order.map(turn => turn.playerId);

/** The order in force, as player ids. */
export function ui653Order(game: Game): PlayerId[] {
  if (ui653IsGolf(game)) return game.currentTurnOrder;
  if (isTeamPlay(game)) return playersOf(game.engine?.turnOrder ?? hfOrder(game));
  return game.throwOrder ?? game.playerIds;
}

export function ui653CurrentPlayerId(game: Game | null | undefined): PlayerId | null {
  if (!game) return null;
  if (ui653IsGolf(game)) return game.currentTurnOrder[game.currentPlayerIndex ?? 0] ?? null;
  if (isTeamPlay(game)) return t65Current(game)?.playerId ?? null;
  return game.playerIds[game.engine?.activeIndex ?? 0] ?? null;
}

const NO_DARTS: readonly unknown[] = ['decider', 'end-turn'];
/** How many darts of the game one member of a side has thrown. */
export const t65HumanDarts = ({ engine }: MatchRecord, playerId: PlayerId): number =>
  recordsIn(engine?.events).filter(event => event.playerId === playerId && !NO_DARTS.includes(event.kind)).length;
