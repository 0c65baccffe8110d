/** How many legs or sets decide a match. */
import { isRecord } from '../core/json';
import type { MatchFormat, MatchRecord } from '../data/records';

const MOST = 9;
export const SINGLE_LEG: Readonly<MatchFormat> = Object.freeze({
  mode: 'off',
  legsToWin: 1,
  setsToWin: 1,
  legsPerSetToWin: 1,
});

const count = (value: unknown) => Math.min(MOST, Math.max(1, Math.round(Number(value)) || 1));

/** Any value as a sound format: unknown modes are a single leg, counts lie between 1 and 9. */
export function hfFormat(value: unknown): MatchFormat {
  const format = isRecord(value) ? value : {};
  return {
    mode: format.mode === 'legs' || format.mode === 'sets' ? format.mode : 'off',
    legsToWin: count(format.legsToWin),
    setsToWin: count(format.setsToWin),
    legsPerSetToWin: count(format.legsPerSetToWin),
  };
}

export function hfFormatForMatch(match: Partial<Pick<MatchRecord, 'matchFormat' | 'bestOf'>>): MatchFormat {
  if (match.matchFormat) return hfFormat(match.matchFormat);
  const bestOf = Math.max(1, Number(match.bestOf) || 1);
  return bestOf === 1 ? { ...SINGLE_LEG } : hfFormat({ mode: 'legs', legsToWin: Math.ceil(bestOf / 2) });
}

export function isSingleLeg(match: Parameters<typeof hfFormatForMatch>[0]): boolean {
  const { mode, legsToWin } = hfFormatForMatch(match);
  return mode !== 'sets' && (mode === 'off' || legsToWin === 1);
}

/** The best-of that older readers expect beside a format; a sets format leaves it as it was. */
export function bestOfFormat(format: MatchFormat, before = 1): number {
  if (format.mode === 'legs') return 2 * format.legsToWin - 1;
  return format.mode === 'off' ? 1 : before;
}
