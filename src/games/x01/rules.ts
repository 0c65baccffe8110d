/** What a total and a single dart mean in X01. */
import type { MatchRecord } from '../../data/records';
import type { Hit } from '../../domain/darts';
import type { X01Rule } from '../../domain/match/record';

const HIGHEST_VISIT = 180;
/** What no three darts add up to. */
const IMPOSSIBLE: ReadonlySet<number> = new Set([179, 178, 176, 175, 173, 172, 169, 166, 163]);

/**
 * Takes unknown input and narrows it to a number, so strings, fractions and NaN are refused before
 * the range is looked at.
 */
export const validateVisit = (total: unknown): total is number =>
  Number.isInteger(total) &&
  (total as number) >= 0 &&
  (total as number) <= HIGHEST_VISIT &&
  !IMPOSSIBLE.has(total as number);

export interface VisitOutcome {
  bust: boolean;
  finish: boolean;
  next: number;
}

/** A leave of 1 can only be finished under straight out. */
const isBust = (next: number, outMode: string) => next < 0 || (next === 1 && outMode !== 'straight');

/**
 * `next` is not held at the old score on a bust: 20 less 25 gives -5, so a caller has to restore
 * the score itself. `finish` looks at the number alone; whether the last dart may end the leg is
 * decided by x01OutQualifies or validFinishSegment.
 */
export function x01Preview(remaining: number, total: number, outMode = 'double'): VisitOutcome {
  const next = remaining - total;
  return { bust: isBust(next, outMode), finish: next === 0, next };
}

type DartTest = (dart: Pick<Hit, 'ring' | 'value'>) => boolean;
const isDouble: DartTest = dart => dart.ring === 'D';
const isDoubleOrTreble: DartTest = dart => dart.ring !== 'S';

const OPENS: Record<X01Rule, DartTest> = { straight: () => true, double: isDouble, master: isDoubleOrTreble };
const FINISHES: Record<X01Rule, DartTest> = {
  // A dart worth 0 cannot end a leg, although under straight in it may open one.
  straight: dart => dart.value > 0,
  double: isDouble,
  master: isDoubleOrTreble,
};

/**
 * The defaults differ: without an inMode a match opens straight, without an outMode it ends on a
 * double.
 */
export const x01InQualifies = (match: Pick<MatchRecord, 'inMode'>, dart: Pick<Hit, 'ring' | 'value'>): boolean =>
  OPENS[match.inMode ?? 'straight'](dart);
export const x01OutQualifies = (match: Pick<MatchRecord, 'outMode'>, dart: Pick<Hit, 'ring' | 'value'>): boolean =>
  FINISHES[match.outMode ?? 'double'](dart);

/** What a checkout entered as a total is recorded to have ended on. */
export const FINISH_WORDS: Record<X01Rule, string> = { straight: 'OUT', double: 'DOUBLE', master: 'MASTER' };

/**
 * The words have to agree with FINISH_WORDS. DB stands apart because the number pattern stops at
 * 20, and SB matches no mode.
 */
const FINISH_SEGMENTS: Record<X01Rule, RegExp> = {
  straight: /^OUT$/,
  double: /^(DOUBLE|D([1-9]|1\d|20)|DB)$/,
  master: /^(MASTER|[DT]([1-9]|1\d|20)|DB)$/,
};
export const validFinishSegment = (match: Pick<MatchRecord, 'outMode'>, segment: unknown): boolean =>
  FINISH_SEGMENTS[match.outMode ?? 'double'].test(String(segment));
