/** How Half It judges a visit: once, when all three darts are in. */
import { DARTS_A_TURN, type Hit } from '../../../domain/darts';
import { type Colour, oppositeNumber, v45DartColour, v47WedgeNumbers } from '../dartboard';
import { challengeMatches, isBullDart, isNumberedDart, totalOf } from '../targets';
import { kindOf, parameterOf, type TokenKind } from './tokens';

/**
 * The verdict on a visit. It is built only through `passed` and `failed`, so a failed one has an
 * award of 0. Halving is not done here: the score itself is never seen by a judge.
 */
export interface HalfItVisitResult {
  ok: boolean;
  /** What a visit that passes adds to the score; at least 1. */
  award: number;
  /**
   * Text for people, giving the reason or the sum. Decisions belong on `ok`.
   */
  note: string;
}

/** What a failed visit leaves of a score. */
export const halved = (score: number): number => Math.floor(score / 2);

const passed = (award: number, note: string): HalfItVisitResult => ({ ok: true, award, note });
const failed = (note: string): HalfItVisitResult => ({ ok: false, award: 0, note });

/** The darts that count for a target which is met dart by dart. */
export const qualifying = (token: string, visit: readonly Hit[]): Hit[] =>
  visit.filter(dart => dart.value > 0 && (token === 'ANY' || challengeMatches(dart, token)));

/**
 * A judge is called with exactly three darts, because v45EvaluateHalfVisit turns other counts away
 * first. The token comes second so that judges without a parameter can leave it out.
 */
type Judge = (visit: readonly Hit[], token: string) => HalfItVisitResult;

/**
 * Adds only the darts that qualify. For D, the visit DB D20 S5 gives 50 + 40 = 90 and the S5 adds
 * nothing. One qualifying dart is enough.
 */
const dartByDart: Judge = (visit, token) => {
  const hits = qualifying(token, visit);
  const award = totalOf(hits);
  if (!hits.length) return failed('No qualifying dart');
  return passed(award, `${hits.length} qualifying ${hits.length === 1 ? 'dart' : 'darts'} · +${award}`);
};

/**
 * Makes the judge for odd or even: `rest` is the remainder by 2 that the total must leave. All
 * three darts are added, whatever they hit.
 */
const parity =
  (word: string, rest: number): Judge =>
  visit => {
    const total = totalOf(visit);
    // The test for more than zero matters for even: three misses total 0, and 0 % 2 is 0, so they
    // would pass without it.
    if (total > 0 && total % 2 === rest) return passed(total, `${word} total ${total}`);
    return failed(`${total} is not a valid ${word.toLowerCase()} total`);
  };

const threeColours: Judge = visit => {
  const colours = visit.map(v45DartColour);
  // A dart without a colour gives null. It has to be refused by itself, or S20 S1 and a miss would
  // make a set of three: black, white and null. The order of the colours is free.
  if (colours.includes(null) || new Set(colours).size < 3) return failed('Need three different board colours');
  return passed(totalOf(visit), `Three colours · ${colours.join(' / ')}`);
};

/** The colours of "BWB" or "WBW", dart by dart. Only the singles of numbers have them. */
export const patternOf = (token: string): Colour[] => [...token].map(letter => (letter === 'B' ? 'black' : 'white'));

const colourPattern: Judge = (visit, token) => {
  const pattern = patternOf(token);
  // Compares place by place, so order counts: S20 S1 S18 is black, white, black and passes BWB
  // with 39, but fails WBW. T18 in the last place fails, as only singles have these colours.
  const kept = visit.every((dart, place) => v45DartColour(dart) === pattern[place]);
  return kept ? passed(totalOf(visit), `${token} complete`) : failed(`Need ${pattern.join(' → ')}`);
};

/**
 * One of the three things a bowtie needs, with the text to show for it and whether the visit has
 * it yet. It also serves visits that are still open.
 */
export interface BowtiePart {
  label: string;
  hit: boolean;
}

/** The first numbered dart chooses the pair. */
export function bowtieParts(visit: readonly Hit[]): [BowtiePart, BowtiePart, BowtiePart] {
  // Numbers become strings to be compared with what oppositeNumber returns. The ring is dropped,
  // so singles, doubles and trebles count alike.
  const numbers = visit.filter(isNumberedDart).map(dart => String(dart.number));
  const [first] = numbers;
  const opposite = oppositeNumber(first);
  // The order is fixed as first number, Bull, opposite, whatever order the darts came in; `bowtie`
  // takes the parts by position. Until a numbered dart is in, the outer two carry placeholders.
  return [
    { label: first ?? 'NUMBER', hit: first !== undefined },
    { label: 'BULL', hit: visit.some(isBullDart) },
    { label: opposite ?? 'OPPOSITE', hit: numbers.some(number => number === opposite) },
  ];
}

const bowtie: Judge = visit => {
  const [first, bull, opposite] = bowtieParts(visit);
  // The first number needs no test, since its opposite can only be hit once it is known. Bull,
  // number and opposite use up all three darts, so no stray dart can be in the total: S6 DB T11
  // gives 6 + 50 + 33 = 89.
  if (!bull.hit || !opposite.hit) return failed('Need one Bull plus two opposite numbered wedges · any order');
  const total = totalOf(visit);
  return passed(total, `Bowtie complete · ${first.label} opposite ${opposite.label} + Bull · +${total}`);
};

const pieWedge: Judge = (visit, token) => {
  const numbers = v47WedgeNumbers(parameterOf(token));
  const [wedge, total] = [numbers.join(' / '), totalOf(visit)];
  // Each number is looked up as a target of its own through `qualifying`. Three numbers and three
  // darts leave room for one dart each, so D5 S20 T1 passes Wedge:20 with 10 + 20 + 3 = 33. The
  // test on the length is needed because `every` is true for an empty list.
  const whole = numbers.length > 0 && numbers.every(number => qualifying(number, visit).length > 0);
  if (!whole) return failed(`Need one dart in each Pie Wedge number · ${wedge}`);
  return passed(total, `Pie Wedge complete · ${wedge} · +${total}`);
};

/**
 * Only the sum counts, so a miss is allowed: T20 S5 and a miss meet Score:65, while T20 S6 fails
 * with 66.
 */
const exactScore: Judge = (visit, token) => {
  const [needed, total] = [parameterOf(token), totalOf(visit)];
  return total === needed ? passed(total, `Exact ${total} hit`) : failed(`Needed exactly ${needed} · scored ${total}`);
};

/**
 * The Record type makes the compiler demand a judge for each kind. Targets that are met dart by
 * dart must share the very function dartByDart, because isDartByDart recognises them by identity;
 * a wrapper around it would no longer be found.
 */
const JUDGES: Record<TokenKind, Judge> = {
  NUMBER: dartByDart,
  D: dartByDart,
  T: dartByDart,
  Bull: dartByDart,
  ANY: dartByDart,
  ODD: parity('Odd', 1),
  EVEN: parity('Even', 0),
  '3C': threeColours,
  BWB: colourPattern,
  WBW: colourPattern,
  BOW: bowtie,
  WEDGE: pieWedge,
  SCORE: exactScore,
};

/** Whether each dart counts for itself, so that the visit has a value before it is whole. */
export function isDartByDart(token: string): boolean {
  const kind = kindOf(token);
  return kind !== null && JUDGES[kind] === dartByDart;
}

/**
 * Only kinds with wording of their own; the others fall back to the general text in
 * v45EvaluateHalfVisit.
 */
const INCOMPLETE: Partial<Record<TokenKind, string>> = {
  BOW: 'Incomplete Bowtie visit',
  WEDGE: 'Incomplete Pie Wedge visit',
};

type VisitDart = Hit & { kind?: string; note?: string };

/**
 * Judges the events of one visit. The number of darts is checked before the target, so T20 T20 on
 * target 20 fails as incomplete although both darts match.
 */
export function v45EvaluateHalfVisit(
  token: string,
  events: readonly (VisitDart | { kind: string })[],
): HalfItVisitResult {
  // Events that are not darts are dropped first, so they do not count towards the three.
  const visit = events.filter((event): event is VisitDart => event.kind === 'dart');
  const kind = kindOf(token);
  if (visit.length !== DARTS_A_TURN) return failed((kind && INCOMPLETE[kind]) || 'Incomplete visit · score halved');
  // For a text that is no token, the note of the last dart is used; a missing or empty one gives
  // way to 'Target missed'.
  return kind ? JUDGES[kind](visit, token) : failed(visit.at(-1)?.note || 'Target missed');
}
