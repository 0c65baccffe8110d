/** The end of an X01 leg. */
import { nowISO, uid } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import type { CompetitorId, Id, MatchLeg, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { isInPlay, type LegResult } from '../../domain/match/lifecycle';
import { endLeg } from '../../domain/match/result/completion';
import { vqPlacementWinner, vqRecordPlacement } from '../../domain/match/result/placements';
import type { TeamBullDecider } from '../../domain/match/throwing/bull-decider';
import { t641IsTeamX01 } from '../../domain/sides/sides';
import { toast } from '../../page/toast';
import { type X01Visit, x01Engine } from './engine';
import { rememberWin } from './history/undo';
import { legVisits } from './history/visits';

interface X01LegFields {
  /** Players only. */
  starterId: PlayerId | null;
  /** Two sides only: the first turn of the leg. */
  starterSideId: Id | null;
  starterPlayerId: PlayerId | null;
  visits: X01Visit[];
  decidedBy: 'checkout' | 'bull';
  decider: TeamBullDecider | null;
}
declare module '../../data/records' {
  interface MatchLeg extends Partial<X01LegFields> {}
}
export type X01Leg = MatchLeg & X01LegFields;
export type LegMeta = Partial<Pick<X01Leg, 'decidedBy' | 'decider'>>;

/** Puts the running leg into the match's legs. */
export function hfAddLeg(match: MatchRecord, winner: CompetitorId, meta: LegMeta = {}): X01Leg {
  const { legNumber, starterIndex = 0, turnOrder, sideLegWins } = x01Engine(match);
  const team = t641IsTeamX01(match);
  const opening = team ? turnOrder?.[0] : undefined;
  const leg: X01Leg = {
    id: uid('leg'),
    number: legNumber,
    winnerId: team ? null : winner,
    winnerSideId: team ? winner : null,
    starterId: team ? null : (match.playerIds[Math.max(0, starterIndex)] ?? null),
    starterSideId: opening?.sideId ?? null,
    starterPlayerId: opening?.playerId ?? null,
    visits: clone(legVisits(match)),
    decidedBy: meta.decidedBy ?? 'checkout',
    decider: clone(meta.decider ?? null),
    completedAt: nowISO(),
  };
  match.legs.push(leg);
  if (sideLegWins) sideLegWins[winner] = (sideLegWins[winner] ?? 0) + 1;
  return leg;
}

/** `placing`: the player has a place and the others play on. False: no leg is being played. */
export type LegEnd = LegResult | 'placing' | false;

export function hfFinishX01Leg(
  night: NightRecord | null,
  match: MatchRecord,
  winner: CompetitorId,
  meta?: LegMeta,
): LegEnd {
  if (!isInPlay(match)) return false;
  if (vqRecordPlacement(night, match, winner)) return 'placing';
  const leader = vqPlacementWinner(match, winner);
  hfAddLeg(match, leader, meta);
  const result = endLeg(night, match, leader);
  if (result !== 'match' && night?.mode === 'venue-board') playOnAtBoard(match, result);
  return result;
}

/** A board's tablet shows no summary between legs. */
function playOnAtBoard(match: MatchRecord, won: LegResult): void {
  ops.hfAdvanceLeg(match);
  toast(`${won.toUpperCase()} WON · NEXT LEG READY`, 'good');
  ops.hfCue('player');
}

/** Ends the leg by an action that can be taken back: to the latest undo snapshot, and on through those before it. */
export function winX01Leg(night: NightRecord | null, match: MatchRecord, winner: CompetitorId, meta?: LegMeta): LegEnd {
  const engine = x01Engine(match);
  const { undoStack } = engine;
  rememberWin(match);
  const result = hfFinishX01Leg(night, match, winner, meta);
  if (result === 'placing') {
    // An ordinary undo takes a place back.
    engine.undoStack = undoStack;
    match.finishUndo = null;
  }
  return result;
}
