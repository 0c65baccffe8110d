/** What a dart is worth, and how a hole and a course are scored from the darts. */
import { listOf } from '../../../core/json';
import type { GolfGame, PlayerId } from '../../../data/records';
import { isPlayoffHole } from '../../../domain/match/taking-back/reopen';
import { hfFormatForMatch, isSingleLeg } from '../../../domain/match-format';
import {
  currentGolfPlayer,
  type GolfDart,
  type GolfHoleResult,
  type GolfHoleScore,
  type GolfResultRow,
  type GolfStanding,
  type GolfTotals,
  golfPlayerDarts,
  golfResult,
} from '../record';
import { golfHistoryOrder, playoffKeys } from './courses';

interface DartValues {
  base: number | null;
  label: string;
}

const OFF_THE_BOARD = {
  wall: { base: null, label: 'Wall / guard' },
  fallout: { base: null, label: 'Fallout' },
};
const AT_A_NUMBER = {
  double: { base: 1, label: 'Double target' },
  treble: { base: 2, label: 'Treble target' },
  inner: { base: 3, label: 'Inner single' },
  outer: { base: 4, label: 'Outer single' },
  wrong: { base: 5, label: 'Wrong number' },
  ...OFF_THE_BOARD,
};
const AT_THE_BULL = {
  db: { base: 1, label: 'Double Bull' },
  sb: { base: 2, label: 'Single Bull' },
  wrong: { base: 5, label: 'Other board hit' },
  ...OFF_THE_BOARD,
};

/** Where a dart can land, the best first. */
export const golfDartTypes = (bull: boolean): Record<string, DartValues> => (bull ? AT_THE_BULL : AT_A_NUMBER);

export function golfDartValues(type: string, bull = false): DartValues {
  const types = golfDartTypes(bull);
  return Object.hasOwn(types, type) ? { ...types[type]! } : { base: null, label: bull ? 'Fallout' : type };
}

export const isDouble = (type: string): boolean => type === 'double' || type === 'db';

/** Which of the three darts it was adds nothing. */
export const golfAdjusted = (base: number | null | undefined, _dartNumber?: number): number | null => base ?? null;

/** What is recorded of a dart for where it landed. */
export function scoredDart(resultType: string, bull: boolean, dartNumber: number) {
  const { base, label } = golfDartValues(resultType, bull);
  return {
    resultType,
    baseScore: base,
    adjustedScore: golfAdjusted(base, dartNumber),
    waterHazard: resultType === 'wall',
    fallout: resultType === 'fallout',
    label,
  };
}

const NO_SCORE = 5;
const inWater = (darts: readonly GolfDart[]) => darts.filter(dart => dart.waterHazard).length;

/** The best dart, and a stroke for each in the water. Without a scoring dart: 5, and one for each after the first. */
export function golfHoleScoreFromDarts(darts: readonly GolfDart[]): GolfHoleScore | null {
  if (!darts.length) return null;
  const [best] = darts
    .filter(dart => Number.isFinite(dart.adjustedScore))
    .sort((a, b) => a.adjustedScore! - b.adjustedScore!);
  const additionalDartPenalty = best ? 0 : darts.length - 1;
  const bestDartScore = best?.adjustedScore ?? NO_SCORE + additionalDartPenalty;
  const waterHazardPenalties = inWater(darts);
  return {
    bestBaseScore: best?.baseScore ?? NO_SCORE,
    bestDartScore,
    additionalDartPenalty,
    waterHazardPenalties,
    finalHoleScore: bestDartScore + waterHazardPenalties,
    holeInOne: best?.dartNumber === 1 && isDouble(best.resultType),
    bestDartId: best?.id ?? null,
  };
}

export const oneToThree = (darts: number): number => Math.min(3, Math.max(1, darts));

/** How many darts a hole counts for in the statistics: those up to a double, else all three. */
export function v6536GolfStatDarts(
  darts: readonly GolfDart[],
  score: Pick<GolfHoleScore, 'bestDartId'> | null,
): number {
  if (!darts.length) return 0;
  const best = darts.find(dart => dart.id === score?.bestDartId);
  return best?.baseScore === 1 ? oneToThree(best.dartNumber || darts.length) : 3;
}

export const m15dr1GolfWaterPenalty = (
  game: GolfGame,
  playerId = currentGolfPlayer(game),
  holeKey = game.currentHoleKey,
): number => (playerId && holeKey ? inWater(golfPlayerDarts(game, playerId, holeKey)) : 0);

const LAST_OF_FRONT = 9;

function partOf(holeKey: string): 'front' | 'back' | 'playoff' {
  if (isPlayoffHole(holeKey)) return 'playoff';
  return golfHistoryOrder(holeKey) <= LAST_OF_FRONT ? 'front' : 'back';
}

export function golfTotals(game: GolfGame, playerId: PlayerId | undefined): GolfTotals {
  const totals = { front: 0, back: 0, playoff: 0, total: 0, hio: 0, hazards: 0, holes: 0 };
  for (const result of listOf<GolfHoleResult>(game.holeResults)) {
    if (result.playerId !== playerId) continue;
    const score = Number(result.finalHoleScore) || 0;
    totals[partOf(result.holeKey)] += score;
    totals.total += score;
    totals.hio += result.holeInOne ? 1 : 0;
    totals.hazards += Number(result.waterHazardPenalties) || 0;
    totals.holes += 1;
  }
  return totals;
}

/** The course without its playoff holes. */
export function golfRegularTotal(game: GolfGame, playerId: PlayerId): number {
  const { front, back } = golfTotals(game, playerId);
  return front + back;
}

const NOT_PLAYED = 999;

/** A hole that was not played is worse than any that was. */
export const playoffScore = (game: GolfGame, playerId: PlayerId, holeKey: string): number =>
  golfResult(game, playerId, holeKey)?.finalHoleScore ?? NOT_PLAYED;

const compare = (a: readonly number[], b: readonly number[]): number =>
  a.map((rank, index) => rank - b[index]!).find(Boolean) ?? 0;

/**
 * The golfers from the first place to the last. After a playoff the totals cannot rank them, since those who stayed in
 * it longer have more strokes: then the winner leads, and the course and the playoff holes, one by one, place the rest.
 */
export function golfResultRows(game: GolfGame, winnerId?: PlayerId | null): GolfResultRow[] {
  const playoff = playoffKeys(game);
  const behindWinner = (id: PlayerId) => Number(id !== winnerId);
  const ranks = (id: PlayerId) =>
    playoff.length
      ? [behindWinner(id), golfRegularTotal(game, id), ...playoff.map(key => playoffScore(game, id, key))]
      : [golfRegularTotal(game, id)];
  const golfers = (game.participantIds ?? []).map(id => ({ id, ranks: ranks(id) }));
  golfers.sort((a, b) => compare(a.ranks, b.ranks) || behindWinner(a.id) - behindWinner(b.id));
  return golfers.map(golfer => ({
    playerId: golfer.id,
    ...golfTotals(game, golfer.id),
    position: golfers.findIndex(other => compare(other.ranks, golfer.ranks) === 0) + 1,
    winner: golfer.id === winnerId,
  }));
}

/** How a game has ended. The stored rows are of its last course, which only decides between those with as many legs. */
export function golfStandings(game: GolfGame): GolfStanding[] {
  const rows = game.finalResults?.length ? game.finalResults : golfResultRows(game, game.winnerId);
  if (isSingleLeg(game)) return rows;
  const { setWins = {}, legWins = {} } = game;
  const wins = hfFormatForMatch(game).mode === 'sets' ? setWins : legWins;
  const ranked = rows.map(row => {
    const { playerId: id, position } = row;
    return { row, ranks: [-(wins[id] ?? 0), -(legWins[id] ?? 0), position] };
  });
  ranked.sort((a, b) => compare(a.ranks, b.ranks));
  return ranked.map(({ row, ranks }) => ({
    ...row,
    position: ranked.findIndex(other => compare(other.ranks, ranks) === 0) + 1,
    won: wins[row.playerId] ?? 0,
  }));
}
