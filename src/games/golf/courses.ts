/** The courses of Darts Golf, and how their holes are called. */
import { isRecord } from '../../core/json';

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

export function v44GolfFormatInfo(game: unknown) {
  const key = v44GolfFormat(game);
  const course = COURSES[key];
  const holes = Array.from({ length: course.end - course.start + 1 }, (_, index) => course.start + index);
  return { key, ...course, holes };
}

export const golfHoleLabel = (key: unknown): string => {
  const bull = /^B(\d*)$/.exec(String(key));
  return bull ? `Bull Playoff ${bull[1] || 1}` : `Hole ${key}`;
};
