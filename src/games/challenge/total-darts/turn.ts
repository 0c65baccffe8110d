/** How Total Darts goes from dart to dart and from discipline to discipline. Nothing here refuses, saves or draws. */
import { nowISO, uid } from '../../../core/clock';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import type { MatchRecord, PlayerId, Tally } from '../../../data/records';
import { holdSaving } from '../../../data/save';
import { DARTS_A_TURN, dartHit } from '../../../domain/darts';
import { TOTAL_DARTS_DISCIPLINES } from '../../../domain/games/tables';
import { throwNext } from '../../../domain/match/throwing/current-thrower';
import { applyOrderAtRound, replayingOrders } from '../../../domain/sides/pending-order';
import { disciplineOf, totalDartsScores } from './disciplines';
import {
  isTotalDart,
  newTotalDartsEngine,
  setupTotalDartsPhase,
  type TotalDart,
  type TotalDartsEvent,
  totalDartColour,
  totalEngine,
  totalPhase,
  totalThrower,
} from './engine';

declare module '../../../data/records' {
  interface MatchRecord {
    totalDartsWinnerId?: PlayerId | null;
  }
}

const WINS_NEEDED = 3;

function totalDartsComplete(match: MatchRecord, winner: PlayerId): void {
  ops.completeMatch(null, match, winner);
  match.totalDartsWinnerId = winner;
}

const PURPOSES = { discipline: totalDartsAwardDiscipline, overall: totalDartsComplete };

/** The one with the most wins; several of them throw at the Bull. */
function decide(match: MatchRecord, purpose: keyof typeof PURPOSES, tally: Tally): void {
  const best = Math.max(...Object.values(tally));
  const leaders = match.playerIds.filter(id => tally[id] === best);
  if (leaders.length === 1) PURPOSES[purpose](match, leaders[0]!);
  else Object.assign(totalEngine(match), { pendingTieIds: leaders, pendingTiePurpose: purpose });
}

/** A new discipline is a new round, whoever threw last. */
function nextDiscipline(match: MatchRecord): void {
  const engine = totalEngine(match);
  applyOrderAtRound(match, 0, 0);
  setupTotalDartsPhase(match, engine, engine.phaseIndex + 1);
}

export function totalDartsAwardDiscipline(match: MatchRecord, winnerId: PlayerId): void {
  const engine = totalEngine(match);
  const { disciplineWins, disciplineResults, phaseIndex } = engine;
  disciplineWins[winnerId]! += 1;
  disciplineResults.push({ ...totalPhase(engine), winnerId, scores: totalDartsScores(match), completedAt: nowISO() });
  if (disciplineWins[winnerId]! >= WINS_NEEDED) totalDartsComplete(match, winnerId);
  else if (phaseIndex + 1 < TOTAL_DARTS_DISCIPLINES.length) nextDiscipline(match);
  else decide(match, 'overall', disciplineWins);
}

/** A round is counted from the starter of the discipline, so that a new order gives nobody a turn more. */
function totalDartsNextPlayer(match: MatchRecord): void {
  const engine = totalEngine(match);
  const { length } = match.playerIds;
  const inRound = (index: number) => (index - engine.starterIndex + length) % length;
  const next = (engine.activeIndex + 1) % length;
  if (applyOrderAtRound(match, inRound(engine.activeIndex), inRound(next))) engine.starterIndex = 0;
  else engine.activeIndex = next;
  Object.assign(engine, { dartsInTurn: 0, currentTurn: [], turnNumber: engine.turnNumber + 1 });
}

function totalDartsFinishTurn(match: MatchRecord): void {
  const wasLast = disciplineOf(match).turnEnd?.(totalEngine(match), totalThrower(match), match.playerIds);
  if (wasLast) decide(match, 'discipline', totalDartsScores(match));
  else totalDartsNextPlayer(match);
}

function stamp(match: MatchRecord, playerId = totalThrower(match)) {
  const engine = totalEngine(match);
  const { phaseIndex } = engine;
  return { id: uid('total'), playerId, phaseIndex, discipline: totalPhase(engine).key, timestamp: nowISO() };
}

/** A third dart waits for NEXT PLAYER, but not in a `replay`. */
export function recordTotalDart(
  match: MatchRecord,
  ring: string,
  number: string | number,
  replay = false,
  recorded?: Partial<TotalDart> | null,
): TotalDart {
  if (recorded?.playerId) throwNext(match, recorded.playerId);
  const engine = totalEngine(match);
  const hit = dartHit(ring, number);
  engine.dartsInTurn += 1;
  const { turnNumber, dartsInTurn: dartInTurn } = engine;
  const made = { ...stamp(match), turnNumber, dartInTurn, ...hit, colour: totalDartColour(hit), points: 0 };
  const dart: TotalDart = { kind: 'dart', ...made, ...recorded };
  engine.events.push(dart);
  engine.currentTurn.push(dart);
  const outcome = disciplineOf(match).dart?.(engine, dart);
  const ends = dartInTurn >= DARTS_A_TURN ? replay : outcome === 'bust';
  if (outcome === 'won') totalDartsAwardDiscipline(match, dart.playerId);
  else if (ends) totalDartsFinishTurn(match);
  return dart;
}

export function recordTotalTurnEnd(match: MatchRecord, recorded?: TotalDartsEvent): void {
  const { events, turnNumber } = totalEngine(match);
  events.push(recorded ?? { kind: 'end-turn', ...stamp(match), turnNumber });
  totalDartsFinishTurn(match);
}

/** False for someone who is not in the tie-break. */
export function recordTieWinner(match: MatchRecord, winner: PlayerId, recorded?: TotalDartsEvent): boolean {
  const engine = totalEngine(match);
  const { pendingTieIds, pendingTiePurpose } = engine;
  if (!pendingTieIds?.includes(winner)) return false;
  engine.events.push(recorded ?? { kind: 'tie-award', ...stamp(match, winner) });
  Object.assign(engine, { pendingTieIds: null, pendingTiePurpose: null });
  PURPOSES[pendingTiePurpose ?? 'discipline'](match, winner);
  return true;
}

function replayEvent(match: MatchRecord, event: TotalDartsEvent): void {
  const { dartsInTurn, pendingTieIds } = totalEngine(match);
  if (isTotalDart(event)) recordTotalDart(match, event.ring, event.value ? event.number : 'MISS', true, event);
  else if (event.kind === 'tie-award') recordTieWinner(match, event.playerId, event);
  // Only a turn of fewer darts, from before misses were filled in, is still open here.
  else if (dartsInTurn > 0 && !pendingTieIds && match.status !== 'completed') {
    throwNext(match, event.playerId);
    recordTotalTurnEnd(match, event);
  }
}

export function rebuildTotalDarts(match: MatchRecord, events: readonly TotalDartsEvent[]) {
  const kept = clone(events);
  Object.assign(match, { status: 'in-progress', winnerId: null, completedAt: null, totalDartsWinnerId: null });
  holdSaving(() =>
    replayingOrders(match, () => {
      match.engine = newTotalDartsEngine(match);
      ops.hfInitLifecycle(match);
      for (const event of kept) replayEvent(match, event);
    }),
  );
  return totalEngine(match);
}

/** Removes an event and all that came after it. The thrower of a dart is to throw again, with its ring chosen. */
export function rewindTotalDarts(match: MatchRecord, index: number): void {
  const { events } = totalEngine(match);
  const event = events[index];
  const engine = rebuildTotalDarts(match, events.slice(0, index));
  if (!isTotalDart(event)) return;
  throwNext(match, event.playerId);
  engine.ring = event.ring || 'S';
}

/**
 * Removes the last event; false when there is none. Without the end of its turn a third dart ends the turn itself, so
 * of a game that was won that way the dart goes too.
 */
export function undoTotalDarts(match: MatchRecord): boolean {
  const { events } = totalEngine(match);
  if (!events.length) return false;
  rewindTotalDarts(match, events.length - 1);
  return match.status === 'completed' ? undoTotalDarts(match) : true;
}
