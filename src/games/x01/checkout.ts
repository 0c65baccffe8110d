/** Ways to finish a remaining score, and what to leave when it cannot be finished. */
import type { MatchRecord, PlayerId } from '../../data/records';
import type { X01Rule } from '../../domain/match/record';
import { PREFERRED_DOUBLE_ORDER, preferredDoubleOf, preferredDoubleValue } from '../../domain/players/preferred-double';
import { validateVisit } from './rules';

type Segment = readonly [label: string, value: number];

/** Every target, in the order in which routes try them. */
export const SEGMENTS: readonly Segment[] = [
  ...Array.from({ length: 20 }, (_, index) => 20 - index).flatMap((number): Segment[] => [
    [`T${number}`, 3 * number],
    [`S${number}`, number],
    [`D${number}`, 2 * number],
  ]),
  ['SB', 25],
  ['DB', 50],
];

/** The finishing doubles, the best liked first. */
const FINISH: readonly Segment[] = [
  ...PREFERRED_DOUBLE_ORDER.map((number): Segment => [`D${number}`, 2 * number]),
  ['DB', 50],
];

/** What to throw at the scores that no three darts finish. */
export const BOGEYS: Readonly<Record<number, string>> = {
  169: 'T20, T19 — leave 52',
  168: 'T20, T20 — leave 48',
  166: 'T20, T20 — leave 46',
  165: 'T20, T19 — leave 48',
  163: 'T20, T19 — leave 46',
  162: 'T20, T20 — leave 42',
  159: 'T20, T19 — leave 42',
};

type LastDarts = ReadonlyMap<number, string>;
const firstByValue = (segments: readonly Segment[]): LastDarts =>
  new Map([...segments].reverse().map(([label, value]) => [value, label]));
const ANY_LAST = firstByValue(SEGMENTS);
const FINISH_LAST = firstByValue(FINISH);
const LAST_DARTS: Record<X01Rule, LastDarts> = {
  straight: ANY_LAST,
  double: FINISH_LAST,
  master: firstByValue(SEGMENTS.filter(([label]) => !label.startsWith('S'))),
};

/** The first route of just so many darts, its last dart one of `last`. */
function routeOf(darts: number, score: number, last: LastDarts): string[] | null {
  if (darts === 1) {
    const label = last.get(score);
    return label ? [label] : null;
  }
  for (const [label, value] of SEGMENTS) {
    const rest = routeOf(darts - 1, score - value, last);
    if (rest) return [label, ...rest];
  }
  return null;
}

const shortestRoute = (score: number, last: LastDarts) =>
  routeOf(1, score, last) ?? routeOf(2, score, last) ?? routeOf(3, score, last);

export const findCheckout = (score: number): string[] | null => shortestRoute(score, FINISH_LAST);

/** A total that no three darts can finish under the rule is taken all the same, as three. */
export const fewestFinishingDarts = (score: number, { outMode = 'double' }: Pick<MatchRecord, 'outMode'>): number =>
  shortestRoute(score, LAST_DARTS[outMode])?.length ?? 3;

export function findCheckoutEnding(score: number, double: string): string[] | null {
  const last = FINISH.find(([label]) => label === double);
  return last ? shortestRoute(score, firstByValue([last])) : null;
}

export const findScoringRoute = (score: number): string[] | null => (score === 0 ? [] : shortestRoute(score, ANY_LAST));

const shown = (route: string[]) => route.join(' · ');

export function checkoutSuggestion(score: number): string {
  if (score < 2 || score > 170) return '';
  if (BOGEYS[score]) return `No direct checkout · Setup: ${BOGEYS[score]}`;
  const route = findCheckout(score);
  return route ? shown(route) : 'No direct checkout · leave a preferred double';
}

export function preferredDoubleSuggestion(score: number, double: string): string {
  const value = preferredDoubleValue(double);
  if (!value) return '';
  const route = findCheckoutEnding(score, double);
  if (route) return `Preferred ${double} · ${shown(route)}`;
  const setup = score - value;
  if (setup > 0 && validateVisit(setup)) {
    const way = findScoringRoute(setup);
    return `Preferred ${double} · ${way ? shown(way) : `score ${setup}`} — leave ${value}`;
  }
  return score > value ? `Preferred ${double} · work down to ${value}` : '';
}

const HINTS: Record<MatchRecord['outMode'], (score: number, playerId: PlayerId) => string> = {
  straight: score => {
    if (score > 0 && validateVisit(score)) return `Straight out available · score ${score}`;
    return score <= 360 ? 'Set up a finish within 180' : '';
  },
  // Three darts that end on a treble also finish what no double does.
  master: score =>
    (score > 170 || BOGEYS[score]) && validateVisit(score)
      ? 'Master-out finish available · finish on a double or treble'
      : checkoutSuggestion(score),
  double: (score, playerId) =>
    preferredDoubleSuggestion(score, preferredDoubleOf(playerId)) || checkoutSuggestion(score),
};

export const matchCheckoutSuggestion = (
  match: Pick<MatchRecord, 'outMode'>,
  score: number,
  playerId: PlayerId,
): string => HINTS[match.outMode ?? 'double'](score, playerId);
