/*
 * Checks the X01 arithmetic first, then the checkout advice that rests on it. The early tests
 * cover totals, previews and the segments a leg may end on; the later ones call the route finders
 * and compare the exact text that is shown. Two tests work out their expected values by trying the
 * combinations of darts, so they catch a wrong table entry as well as a wrong formula. Only the
 * last test replaces the shared document, because its hints depend on a player's saved preference.
 */
import { expect, it } from 'vitest';
import { replaceState } from '../../data/document';
import { dartHit } from '../../domain/darts';
import { aDocument } from '../../testing/documents';
import {
  checkoutSuggestion,
  fewestFinishingDarts,
  findCheckout,
  findCheckoutEnding,
  findScoringRoute,
  matchCheckoutSuggestion,
  preferredDoubleSuggestion,
  SEGMENTS,
} from './checkout';
import { validateVisit, validFinishSegment, x01OutQualifies, x01Preview } from './rules';

it('takes just the totals that three darts can make', () => {
  // The 0 is a dart that scores nothing, so totals of one or two darts are covered too.
  const darts = [0, ...SEGMENTS.map(([, value]) => value)];
  const possible = new Set(darts.flatMap(a => darts.flatMap(b => darts.map(c => a + b + c))));
  // Runs from -1 to 181, one step past each end of the allowed range, so both bounds are tested.
  const totals = Array.from({ length: 183 }, (_, index) => index - 1);
  expect(totals.filter(validateVisit)).toEqual(totals.filter(total => possible.has(total)));
  expect([60.5, '60', null, Number.NaN].some(validateVisit)).toBe(false);
});

// 41 less 40 leaves 1, which is a bust unless the leg may end on a single. The undefined mode
// shows that double is the default.
it.each([
  [301, 60, 'double', { bust: false, finish: false, next: 241 }],
  [41, 40, 'double', { bust: true, finish: false, next: 1 }],
  [41, 40, 'master', { bust: true, finish: false, next: 1 }],
  [41, 40, 'straight', { bust: false, finish: false, next: 1 }],
  [20, 25, 'straight', { bust: true, finish: false, next: -5 }],
  [40, 40, undefined, { bust: false, finish: true, next: 0 }],
])('previews %i less %i under %s out', (remaining, total, outMode, outcome) => {
  expect(x01Preview(remaining, total, outMode)).toEqual(outcome);
});

it.each([
  ['straight', 'OUT', 'DOUBLE D20 S5 T20'],
  ['double', 'DOUBLE D1 D20 DB', 'OUT MASTER T20 D21 D0 SB'],
  ['master', 'MASTER D20 T1 T20 DB', 'OUT DOUBLE S20 T21 SB'],
] as const)('accepts the segments that finish under %s out', (outMode, accepted, refused) => {
  const valid = (segment: string) => validFinishSegment({ outMode }, segment);
  // Comparing lists instead of booleans makes a failure name the segments that were judged
  // wrongly.
  expect(accepted.split(' ').filter(segment => !valid(segment))).toEqual([]);
  expect(refused.split(' ').filter(valid)).toEqual([]);
});

// 169 lies below the highest checkout of 170, yet no three darts ending on a double make it, so
// there is no route to join.
it.each([
  [2, 'D1'],
  [3, 'S1 D1'],
  [41, 'S19 D11'],
  [50, 'DB'],
  [60, 'S20 D20'],
  [61, 'T19 D2'],
  [99, 'T20 S19 D10'],
  [100, 'T20 D20'],
  [101, 'T17 DB'],
  [121, 'T20 T19 D2'],
  [161, 'T20 T17 DB'],
  [170, 'T20 T20 DB'],
  [169, undefined],
])('finishes %i by the best liked route', (score, route) => {
  expect(findCheckout(score)?.join(' ')).toBe(route);
});

it.each(['straight', 'double', 'master'] as const)('knows how few darts finish each total under %s out', outMode => {
  const numbers = Array.from({ length: 20 }, (_, index) => index + 1);
  const hits = ['S', 'D', 'T'].flatMap(ring => numbers.map(number => dartHit(ring, number)));
  // The loop over 1 to 20 cannot produce the bulls, so both are added by hand.
  const all = [...hits, dartHit('S', 'SB'), dartHit('S', 'DB')];
  // `values` holds what any dart can score, `last` only what a dart allowed to end the leg can
  // score.
  const [values, last] = [all, all.filter(hit => x01OutQualifies({ outMode }, hit))].map(list =>
    list.map(hit => hit.value),
  );
  const fewest = new Map<number, number>();
  // Keeps the smaller count when a total is reached in several ways. Under double out, 40 is noted
  // as 1 for D20 and stays 1, although S20 D10 also makes it.
  const note = (total: number, darts: number) => fewest.set(total, Math.min(darts, fewest.get(total) ?? 3));
  for (const end of last!) {
    note(end, 1);
    for (const value of values!) note(end + value, 2);
  }
  const totals = Array.from({ length: 180 }, (_, index) => index + 1);
  // A total that was never noted counts as 3, even one that cannot be finished at all, such as 169
  // under double out.
  expect(totals.map(total => fewestFinishingDarts(total, { outMode }))).toEqual(
    totals.map(total => fewest.get(total) ?? 3),
  );
});

it('finds routes to a chosen double, and to any score', () => {
  expect(findCheckoutEnding(100, 'D16')).toEqual(['T20', 'S8', 'D16']);
  // T20 is a real segment but no double, and D21 does not exist, so neither can be chosen as the
  // ending.
  expect([findCheckoutEnding(100, 'T20'), findCheckoutEnding(100, 'D21')]).toEqual([null, null]);
  expect([findScoringRoute(0), findScoringRoute(60), findScoringRoute(140)]).toEqual([
    [],
    ['T20'],
    ['T20', 'T20', 'S20'],
  ]);
});

// For 169 the setup takes 60 and 57, which leaves 52.
it.each([
  [1, ''],
  [171, ''],
  [169, 'No direct checkout · Setup: T20, T19 — leave 52'],
  [170, 'T20 · T20 · DB'],
])('hints at a double for %i', (score, hint) => {
  expect(checkoutSuggestion(score)).toBe(hint);
});

// 170 less 60, 60 and 18 leaves the 32 that D16 needs. From 33 there is no way to leave 40, and a
// double in lower case is not recognised.
it.each([
  [170, 'D16', 'Preferred D16 · T20 · T20 · S18 — leave 32'],
  [180, 'D20', 'Preferred D20 · T20 · T20 · S20 — leave 40'],
  [501, 'D20', 'Preferred D20 · work down to 40'],
  // 163 cannot be thrown.
  [171, 'D4', 'Preferred D4 · work down to 8'],
  [33, 'D20', ''],
  [100, 'd16', ''],
])('leads %i towards %s', (score, double, hint) => {
  expect(preferredDoubleSuggestion(score, double)).toBe(hint);
});

// 361 gets no hint because even a visit of 180 would leave 181, more than one visit can score.
// With 33 left the preferred D20 is out of reach, so the general route appears without the
// "Preferred" label.
it.each([
  ['straight', 180, 'Straight out available · score 180'],
  ['straight', 179, 'Set up a finish within 180'],
  ['straight', 361, ''],
  ['master', 177, 'Master-out finish available · finish on a double or treble'],
  ['master', 175, ''],
  ['master', 162, 'Master-out finish available · finish on a double or treble'],
  ['master', 163, 'No direct checkout · Setup: T20, T19 — leave 46'],
  ['master', 120, 'T20 · S20 · D20'],
  ['double', 33, 'S19 · D7'],
  ['double', 100, 'Preferred D20 · T20 · D20'],
] as const)('hints under %s out for %i', (outMode, score, hint) => {
  const document = aDocument();
  document.players[0]!.preferredDouble = 'D20';
  replaceState(document);
  expect(matchCheckoutSuggestion({ outMode }, score, 'a')).toBe(hint);
});
