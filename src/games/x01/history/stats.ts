/** The statistics of one X01 match, worked out from its visits whenever they are shown. */

import { html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { perThreeDarts } from '../../../domain/darts';
import { getMatchSides, getSideForPlayer, isX01 } from '../../../domain/sides/sides';
import { table } from '../../../page/kit';
import { type X01Visit, x01Engine } from '../engine';

export interface X01MatchStats {
  scores100: number;
  scores140: number;
  scores180: number;
  checkout60: number;
  highestCheckout: number;
  points: number;
  darts: number;
}

export interface X01Stats extends X01MatchStats {
  scores60: number;
  /** Points per round of three darts. */
  ppr: number;
  /** Points of the first three visits. */
  first9: number;
  checkouts: number;
  checkoutPct: number;
  legs: number;
  sets: number;
}

/**
 * A match without an engine gives an empty list, so the figures built on it come out as noughts.
 */
const visitsOf = (match: MatchRecord, playerId: PlayerId): X01Visit[] =>
  (x01Engine(match)?.visits ?? []).filter(visit => visit.playerId === playerId);

const sum = (visits: X01Visit[], value: (visit: X01Visit) => number) =>
  visits.reduce((total, visit) => total + value(visit), 0);
/**
 * Adds up pointsScored, not score; a visit that lacks it counts as nothing.
 */
const pointsOf = (visit: X01Visit) => visit.pointsScored || 0;

function basicStats(visits: X01Visit[]): X01MatchStats {
  // Both ends of a band belong to it: 139 counts as 100+ and 140 as 140+, so no visit is in two
  // bands. Busts are left out here because the band looks at score.
  const scored = (low: number, high: number) =>
    visits.filter(({ bust, score }) => !bust && score >= low && score <= high).length;
  // The 0 given to Math.max keeps the highest checkout at 0 for a player without visits, where it
  // would otherwise be -Infinity. A visit that does not tell its darts counts as three.
  return {
    scores100: scored(100, 139),
    scores140: scored(140, 179),
    scores180: scored(180, 180),
    checkout60: visits.filter(visit => visit.checkout60Plus).length,
    highestCheckout: Math.max(0, ...visits.map(visit => visit.checkout || 0)),
    points: sum(visits, pointsOf),
    darts: sum(visits, visit => visit.darts || 3),
  };
}

export const x01StatsForMatch = (match: MatchRecord, playerId: PlayerId): X01MatchStats =>
  basicStats(visitsOf(match, playerId));

/**
 * Divides by darts, not visits, so a checkout with one dart weighs as one: 600 points from 19
 * darts make about 94.7.
 */
const perRound = ({ points, darts }: X01MatchStats) => perThreeDarts(points, darts);
export const x01Average = (match: MatchRecord, playerId: PlayerId): number =>
  perRound(x01StatsForMatch(match, playerId));

/**
 * Two treble twenties and the bull, 60 + 60 + 50, are the most that three darts can take out on a
 * double.
 */
const HIGHEST_DOUBLE_OUT = 170;
const isCheckout = (visit: X01Visit) => (visit.checkout ?? 0) > 0;
/** Master and straight out allow checkouts up to 180; each was an attempt too. */
const isAttempt = (visit: X01Visit) =>
  isCheckout(visit) || (!visit.bust && visit.remainingBefore <= HIGHEST_DOUBLE_OUT);

/** Of a member of a side, the legs and sets are the side's. */
export function hfX01Stats(match: MatchRecord, playerId: PlayerId): X01Stats {
  const visits = visitsOf(match, playerId);
  const basic = basicStats(visits);
  const sideId = getSideForPlayer(match, playerId)?.id;
  const checkouts = visits.filter(isCheckout).length;
  // Each checkout is an attempt as well, so the percentage cannot pass 100. A visit from 121 that
  // leaves 21, followed by the checkout, makes two attempts and 50%.
  const attempts = visits.filter(isAttempt).length;
  // Legs of sides are kept in the engine under the side's id, those of single players on the match
  // under the player's id. Sets are on the match in both cases, under the same key.
  const legWins = sideId ? x01Engine(match)?.sideLegWins : match.legWins;
  return {
    ...basic,
    scores60: visits.filter(visit => pointsOf(visit) >= 60 && pointsOf(visit) < 100).length,
    ppr: perRound(basic),
    first9: sum(visits.slice(0, 3), pointsOf),
    checkouts,
    checkoutPct: attempts ? (checkouts / attempts) * 100 : 0,
    legs: legWins?.[sideId ?? playerId] ?? 0,
    sets: match.setWins?.[sideId ?? playerId] ?? 0,
  };
}

/**
 * Headings and cells both run through this list, so a column is added, moved or removed here
 * alone.
 */
const COLUMNS: [heading: string, value: (stats: X01Stats) => string | number][] = [
  ['PPR', stats => stats.ppr.toFixed(1)],
  ['First 9', stats => stats.first9],
  ['Darts', stats => stats.darts],
  ['Checkout %', stats => `${Math.round(stats.checkoutPct)}%`],
  ['High CO', stats => stats.highestCheckout],
  ['60+', stats => stats.scores60],
  ['100+', stats => stats.scores100],
  ['140+', stats => stats.scores140],
  ['180', stats => stats.scores180],
  ['Legs', stats => stats.legs],
  ['Sets', stats => stats.sets],
];

/**
 * One visit with recorded darts is enough. Without an engine the result is undefined, which counts
 * as no.
 */
const hasDarts = (match: MatchRecord) => x01Engine(match)?.visits.some(visit => visit.dartsDetail?.length);

/** One row for everyone who plays; empty for other games. */
export function hfStatsTable(match: MatchRecord): Markup {
  if (!isX01(match)) return html``;
  const { playerIds } = match;
  // Undefined where there is no second side, and then no row is marked.
  const secondSide = getMatchSides(match)[1];
  const row = (id: PlayerId) => {
    const stats = hfX01Stats(match, id);
    const cells = [personName(nameOf(id)), ...COLUMNS.map(([, value]) => value(stats))];
    return { cells, kind: secondSide?.playerIds.includes(id) ? 'second-side' : '' };
  };
  // Up to four players get the turned layout, and three or four also get names; from five on the
  // table has no extra kind.
  const kind = playerIds.length > 4 ? '' : `turned ${playerIds.length > 2 ? 'named' : ''}`;
  const note = hasDarts(match)
    ? 'Dart-level segment evidence is available for this match.'
    : 'Heatmap unavailable: visit totals cannot be converted into invented dart locations.';
  return html`
    <section class="stack match-stats">
      <h3>Match statistics</h3>
      ${table({ label: 'Match statistics', head: ['Player', ...COLUMNS.map(([heading]) => heading)], rows: playerIds.map(row), kind, relaid: true })}
      <p class="note">${note}</p>
    </section>`;
}
