/** The options of an X01 match in words. */
import type { Unchecked } from '../../../core/json';
import type { MatchRecord } from '../../../data/records';

declare module '../../../data/records' {
  interface MatchRecord {
    /** Rounds a leg may take; 0 means any number. */
    roundLimit?: number;
  }
}

/**
 * Unknown or missing rules count as straight here but as double in `x01OutLabel`, so a match that
 * stores neither reads 'Straight in' and 'Double out'.
 */
export const inRuleLabel = (rule: unknown): string =>
  rule === 'double' ? 'Double in' : rule === 'master' ? 'Master in' : 'Straight in';

export const x01OutLabel = (rule: unknown): string =>
  rule === 'straight' ? 'Straight out' : rule === 'master' ? 'Master out' : 'Double out';

export const x01OutOptions = [
  ['double', 'Double out'],
  ['straight', 'Straight out'],
  ['master', 'Master out · Double or treble'],
] as const;

const USUAL_LIMIT = 15;

export function v22RoundLimit(value: unknown, otherwise = USUAL_LIMIT): number {
  // `Number` would turn null and '' into 0, which means no limit, so both are made NaN and take
  // the fallback.
  const limit = value === null || value === '' ? Number.NaN : Number(value);
  // NaN and negative values fail the comparison. '12.7' gives 12, 0 stays 0, and -3 gives
  // `otherwise`.
  return limit >= 0 ? Math.floor(limit) : otherwise;
}

export const x01RoundLimit = (match: Unchecked<MatchRecord>): number => v22RoundLimit(match.roundLimit);
