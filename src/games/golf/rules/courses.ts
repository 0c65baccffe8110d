/** The courses of Darts Golf, and how their holes are called. */
import { isRecord, recordsIn } from '../../../core/json';
import type { GolfGame } from '../../../data/records';
import { isPlayoffHole } from '../../../domain/match/taking-back/reopen';

const COURSES = {
  front9: { label: 'Front 9', start: 1, end: 9 },
  back9: { label: 'Back 9', start: 10, end: 18 },
  18: { label: '18 Holes', start: 1, end: 18 },
};
export type GolfFormat = keyof typeof COURSES;

/** The course of a game, or of a value; anything unknown is the whole one. */
export function v44GolfFormat(game: unknown): `${GolfFormat}` {
  const format = String(isRecord(game) ? game.golfFormat : game);
  return Object.hasOwn(COURSES, format) ? (format as `${GolfFormat}`) : '18';
}

export interface GolfFormatInfo {
  key: `${GolfFormat}`;
  label: string;
  start: number;
  end: number;
  holes: number[];
}

export function v44GolfFormatInfo(game: unknown): GolfFormatInfo {
  const key = v44GolfFormat(game);
  const course = COURSES[key];
  const holes = Array.from({ length: course.end - course.start + 1 }, (_, index) => course.start + index);
  return { key, ...course, holes };
}

export const GOLF_COURSES = ['front9', 'back9', '18'].map(v44GolfFormatInfo);

export const isBullHole = (key: unknown): boolean => String(key).startsWith('B');

const bullNumber = (key: unknown) => Number(String(key).slice(1)) || 1;

/** Sorts holes as they are played: the numbers, then the Bull playoffs. */
export const golfHistoryOrder = (key: unknown): number => (isBullHole(key) ? 100 + bullNumber(key) : Number(key));

export function nextPlayoffKey(key: unknown): string {
  if (isBullHole(key)) return `B${bullNumber(key) + 1}`;
  return String(key) === '19' ? '20' : 'B1';
}

/** The playoff holes that have been played, in their order. */
export const playoffKeys = (game: GolfGame): string[] =>
  [...new Set(recordsIn(game.holeResults).map(result => String(result.holeKey)))]
    .filter(isPlayoffHole)
    .sort((a, b) => golfHistoryOrder(a) - golfHistoryOrder(b));

export const golfTargetLabel = ({ currentHoleKey }: GolfGame): string =>
  isBullHole(currentHoleKey) ? 'Bull' : String(currentHoleKey);

export const golfHoleLabel = (key: unknown): string =>
  isBullHole(key) ? `Bull Playoff ${bullNumber(key)}` : `Hole ${key}`;
