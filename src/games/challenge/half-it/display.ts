/** What a player of Half It reads: the target, what the open visit comes to, and what the last one did. */

import { html, type Markup } from '../../../core/markup';
import type { MatchRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { v45DartColour, v47WedgeNumbers } from '../dartboard';
import { type ChallengeDart, challengeEngine, isDart, openDarts, standingOf } from '../engine';
import { challengeTarget } from '../rules';
import { targetFigure } from '../screen/focus';
import { joined } from '../screen/log';
import { dartDue } from '../screen/parts';
import { totalOf } from '../targets';
import { kindOf, parameterOf, type TokenKind } from './tokens';
import { bowtieParts, halved, isDartByDart, patternOf, qualifying, v45EvaluateHalfVisit } from './visit';

type Visit = readonly ChallengeDart[];

const isComplete = (visit: Visit) => visit.length >= DARTS_A_TURN;

/**
 * The kinds with a fixed wording. NUMBER, WEDGE, BOW and SCORE are absent because their text
 * depends on the token or the visit.
 */
const HEADLINES: Partial<Record<TokenKind, string>> = {
  ANY: 'ANY SCORE',
  D: 'ANY DOUBLE',
  T: 'ANY TREBLE',
  Bull: 'BULL',
  ODD: 'MAKE AN ODD TOTAL',
  EVEN: 'MAKE AN EVEN TOTAL',
  '3C': 'THREE COLOURS',
  BWB: 'BLACK → WHITE → BLACK',
  WBW: 'WHITE → BLACK → WHITE',
};

/**
 * The target in words: "Wedge:20" reads PIE WEDGE · 5 → 20 → 1. A plain number, or a token of no
 * known kind, is shown as it is. The visit matters for the bowtie alone.
 */
function largeText(token: string, visit: Visit): string {
  const kind = kindOf(token);
  if (kind === 'BOW') return joined('BOWTIE', ...bowtieParts(visit).map(part => part.label));
  if (kind === 'WEDGE') return `PIE WEDGE · ${v47WedgeNumbers(parameterOf(token)).join(' → ')}`;
  if (kind === 'SCORE') return String(parameterOf(token));
  return (kind && HEADLINES[kind]) ?? token;
}

/** What the open visit is worth so far; a whole one is worth its award. */
function visitValue(token: string, visit: Visit): number {
  // Where darts are judged singly, those that qualify count at once. Elsewhere an open visit shows
  // its plain total and the third dart replaces that by the award, so the figure can fall to zero
  // at that moment.
  if (isDartByDart(token)) return totalOf(qualifying(token, visit));
  return isComplete(visit) ? v45EvaluateHalfVisit(token, visit).award : totalOf(visit);
}

function lastLine(match: MatchRecord): string {
  const { events } = challengeEngine(match);
  // The last closed turn is found by its end event, and its darts by the turn number, which is one
  // count for all competitors. Before the first end event no dart matches, and the line shows a
  // dash; so it does after a turn closed without darts.
  const end = events.findLast(event => !isDart(event));
  const visit = events.filter(isDart).filter(dart => dart.turnNumber === end?.turnNumber);
  if (!visit[0]) return 'LAST: —';
  const points = visit.reduce((sum, dart) => sum + dart.points, 0);
  // The note on the visit's last dart decides first, whatever the points add up to; the wording of
  // that note is therefore relied on here.
  const result = /score halved/i.test(visit.at(-1)?.note ?? '') ? 'HALF IT' : points > 0 ? `+${points}` : '0';
  // The empty visit makes the bowtie read as it does before any dart, not as it stood at the end.
  return `LAST: ${largeText(visit[0].target, [])} · ${result}`;
}

export function v6537HalfClarityMarkup(match: MatchRecord): Markup {
  const [token, visit, total] = [challengeTarget(match), openDarts(match), standingOf(match).score || 0];
  const caption = kindOf(token) === 'SCORE' ? 'REQUIRED SCORE' : 'CURRENT TARGET';
  const [target, value, due] = [largeText(token, visit), visitValue(token, visit), dartDue(visit.length)];
  // A whole visit worth nothing is announced while the turn is still open. The score has not been
  // halved yet, so the line can show the total before and after.
  const halves = isComplete(visit) && value === 0;
  return html`
    <section class="target-focus half-target" aria-label="${caption} ${target}, visit ${value}, total ${total}, dart ${due} of 3">
      <h2>${caption}</h2>
      ${targetFigure(target)}
      <p class="target-line figure">VISIT ${value} · TOTAL ${total} · DART ${due} OF 3</p>
      <p class="half-last ${halves && 'halves'}">${halves ? `HALF IT ON NEXT PLAYER · ${total} → ${halved(total)}` : lastLine(match)}</p>
    </section>`;
}

/** The colour that the next dart of "BWB" or "WBW" must have. */
export const colourDue = (token: string, visit: Visit) => patternOf(token)[dartDue(visit.length) - 1]!;

/**
 * How one kind of round words its status box. `v6537HalfDynamicStatus` puts the parts together and
 * adds the verdict.
 */
interface Status {
  /** Where it is not that of the target display. */
  headline?(token: string): string;
  detail(visit: Visit, token: string): string;
  /** The detail stays as it is when the visit is whole. */
  noVerdict?: true;
  /** The box does not take the colour of the verdict. */
  unmarked?: true;
}

const parity: Status = {
  detail(visit) {
    const total = totalOf(visit);
    // Zero is tested before the parity, since 0 % 2 would call it even. A visit of 41 reads ODD,
    // one of 40 EVEN.
    return `Current visit ${total} · ${total === 0 ? 'NO SCORE' : total % 2 ? 'ODD' : 'EVEN'}`;
  },
};

const pattern: Status = {
  detail: (visit, token) => `DART ${dartDue(visit.length)} · ${colourDue(token, visit).toUpperCase()} required`,
};

const STATUSES: Record<TokenKind, Status> = {
  ANY: { detail: () => 'Any scoring dart counts · misses score zero' },
  NUMBER: {
    headline: token => `HIT ${token}`,
    detail: () => 'Singles, doubles and trebles on this number score their actual value.',
    noVerdict: true,
  },
  D: { detail: () => 'D1–D20 or Double Bull (DB 50).', unmarked: true },
  T: { detail: () => 'T1–T20 only.', noVerdict: true },
  Bull: { detail: () => 'SB 25 or DB 50.', noVerdict: true },
  ODD: parity,
  EVEN: parity,
  '3C': {
    detail(visit) {
      // A miss has no colour: it shows a dash and is left out of the count. Single 20, treble 20
      // and a miss give BLACK, RED and a dash, with 2 distinct.
      const colours = visit.map(v45DartColour);
      const thrown = colours.map((colour, place) => `D${place + 1} ${colour?.toUpperCase() ?? '—'}`);
      return joined(...thrown, `${new Set(colours.filter(Boolean)).size} distinct`);
    },
  },
  BWB: pattern,
  WBW: pattern,
  WEDGE: {
    headline: () => 'PIE WEDGE · ANY ORDER',
    detail(_visit, token) {
      // The neighbours come in board order, so for centre 20 the text names 5, 20 and 1.
      const [left, centre, right] = v47WedgeNumbers(parameterOf(token));
      return `Hit ${left}, ${centre} and ${right} once each · S/D/T count`;
    },
    unmarked: true,
  },
  BOW: {
    headline: () => 'BOWTIE · OPPOSITES + BULL',
    detail: visit =>
      joined(
        ...bowtieParts(visit).map(({ label, hit }) => (hit ? `${label} ✓` : label)),
        'Bull may be first, second or third · S/D/T count',
      ),
    unmarked: true,
  },
  SCORE: {
    headline: token => `REQUIRED SCORE · ${parameterOf(token)}`,
    detail(visit, token) {
      const total = totalOf(visit);
      // Goes below zero once the visit has overshot. With 65 required, 40 scored reads 25 NEEDED
      // and 70 reads 5 OVER. A whole visit shows its total instead, as no dart is left to make up
      // the rest.
      const rest = parameterOf(token) - total;
      if (isComplete(visit)) return `${total} scored`;
      return `VISIT ${total} · ${rest < 0 ? `${-rest} OVER` : `${rest} NEEDED`}`;
    },
  },
};

export function v6537HalfDynamicStatus(token: string, visit: Visit): Markup {
  const kind = kindOf(token);
  // An unknown token still gets its paragraph, though an empty one.
  if (!kind) return html`<p class="half-status"></p>`;
  const { headline, detail, noVerdict, unmarked } = STATUSES[kind];
  // Stays false until the visit is whole, so an open visit has neither a colour nor a verdict.
  const judged = isComplete(visit) && (v45EvaluateHalfVisit(token, visit).ok ? 'passed' : 'failed');
  // `noVerdict` drops the words and `unmarked` the colour, each without touching the other: a
  // treble round is coloured but has no verdict, a wedge round the reverse.
  const verdict = judged && !noVerdict && (judged === 'passed' ? 'PASS ✓' : 'FAIL · HALF IT');
  return html`
    <p class="half-status ${!unmarked && judged}">
      <strong>${headline?.(token) ?? HEADLINES[kind]}</strong>
      <span>${joined(detail(visit, token), verdict)}</span>
    </p>`;
}
