/** A staged event's figures for those who follow it: of its finished matches, and of those being played. */

import { isRecord, type JsonRecord, recordsIn } from '../../../core/json';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { hasBothSides, seatedIds } from '../records';

/**
 * Adds up wins, losses and X01 scoring for each player, first from decided matches and then from
 * those still being played. Visits and live reports both go through the same adding step, which
 * takes whatever is not a finite number as zero. Averages are worked out from the summed points
 * and darts at the very end, because averages of single matches cannot be added.
 */
const SUMS = ['points', 'darts', 'scores100', 'scores140', 'scores180'] as const;
type Scoring = Record<(typeof SUMS)[number] | 'highestCheckout', number>;

export interface TournamentStatRow extends Scoring {
  id: PlayerId;
  played: number;
  wins: number;
  losses: number;
  average: number | null;
  /** Holds figures of a match that is not over. */
  provisional?: true;
}

export interface RosterEntry {
  id: PlayerId;
  displayName?: string;
  organizationPlayerId?: string | null;
}

const emptyRow = (id: PlayerId): TournamentStatRow => ({
  id,
  played: 0,
  wins: 0,
  losses: 0,
  points: 0,
  darts: 0,
  average: null,
  scores100: 0,
  scores140: 0,
  scores180: 0,
  highestCheckout: 0,
});

/**
 * Number.isFinite converts nothing, so the text '60', null and NaN all fail the test.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);
const figure = (value: unknown) => (isNumber(value) ? value : 0);

function add(row: TournamentStatRow, scoring: Partial<Record<keyof Scoring, unknown>>): void {
  for (const sum of SUMS) row[sum] += figure(scoring[sum]);
  row.highestCheckout = Math.max(row.highestCheckout, figure(scoring.highestCheckout));
}

/**
 * The average is for three darts: 290 points from 9 darts give about 96.67. Without darts it is
 * null, not zero.
 */
const withAverage = (row: TournamentStatRow): TournamentStatRow => ({
  ...row,
  average: row.darts ? (3 * row.points) / row.darts : null,
});

/**
 * A visit without numeric points, or with a dart count that is not above 0 and at most 3, returns
 * an empty object and so adds nothing. A bust keeps its darts but loses its points, which lowers
 * the average. The three score bands exclude each other: 180 counts as a 180 and not also as a
 * 140.
 */
function scoringOf({ pointsScored, score, darts, bust, checkout }: JsonRecord) {
  const points = pointsScored ?? score;
  if (!isNumber(points) || !isNumber(darts) || darts <= 0 || darts > 3) return {};
  if (bust) return { darts };
  return {
    points,
    darts,
    scores100: Number(points >= 100 && points < 140),
    scores140: Number(points >= 140 && points < 180),
    scores180: Number(points === 180),
    highestCheckout: checkout,
  };
}

/**
 * The winner must sit in the match; otherwise both players would be given a loss.
 */
const isDecided = (match: MatchRecord) =>
  hasBothSides(match) && match.status === 'completed' && seatedIds(match).includes(match.winnerId!);

/**
 * A match of another game yields no visits, so it still counts as won or lost but adds no scoring.
 */
const x01Visits = ({ engine, type }: MatchRecord) =>
  engine?.kind === 'x01' || /^(\d{2,4}|x01)$/.test(type) ? recordsIn(engine?.visits) : [];

export function statisticsOf(playerIds: readonly PlayerId[], matches: readonly MatchRecord[]): TournamentStatRow[] {
  const rows = new Map<unknown, TournamentStatRow>(playerIds.map(id => [id, emptyRow(id)]));
  for (const match of matches.filter(isDecided)) {
    for (const row of seatedIds(match).flatMap(id => rows.get(id) ?? [])) {
      row.played += 1;
      row[row.id === match.winnerId ? 'wins' : 'losses'] += 1;
    }
    for (const visit of x01Visits(match)) {
      const row = rows.get(visit.playerId);
      if (row) add(row, scoringOf(visit));
    }
  }
  // More wins come first, then fewer losses; the id settles what is left, so the order does not
  // depend on the input.
  return [...rows.values()]
    .map(withAverage)
    .sort((a, b) => b.wins - a.wins || a.losses - b.losses || a.id.localeCompare(b.id));
}

/** The X01 figures that a shared match has reported, by the service's player id; none from an earlier owner. */
function liveFigures(remote: JsonRecord): JsonRecord {
  const progress = remote.progress_payload ?? remote.progressPayload;
  if (!isRecord(progress) || progress.schema !== 'vq-live-progress-v1') return {};
  // While a match is in progress its figures count only if they were reported under the present
  // revision: an owner revision of 2 against a revision of 3 gives none. Number() lets the
  // revision arrive as text. Once approval is awaited, the revisions need not agree.
  const current = remote.status === 'awaiting_approval' || progress.ownerRevision === Number(remote.revision);
  return current && /^(x01-|\d{2,4}$)/.test(String(progress.gameType)) && isRecord(progress.stats)
    ? progress.stats
    : {};
}

export function withProgress(
  completed: readonly TournamentStatRow[],
  remoteMatches: readonly JsonRecord[] = [],
  roster: readonly RosterEntry[] = [],
): TournamentStatRow[] {
  // The rows are copied because add() writes into them, and the caller's finished figures must
  // stay as they were.
  const rows = new Map<unknown, TournamentStatRow>(completed.map(row => [row.id, { ...row }]));
  // Players without a service id share an empty key here, which no report can hit, since the keys
  // of an object are strings.
  const localIds = new Map(roster.map(entry => [entry.organizationPlayerId, entry.id]));
  const seen = new Set<unknown>();
  for (const remote of remoteMatches) {
    // A match that is listed twice is counted once, by its id.
    if (seen.has(remote.id) || (remote.status !== 'in_progress' && remote.status !== 'awaiting_approval')) continue;
    seen.add(remote.id);
    for (const [serviceId, scoring] of Object.entries(liveFigures(remote))) {
      const row = rows.get(localIds.get(serviceId));
      if (row && isRecord(scoring)) add(Object.assign(row, { provisional: true }), scoring);
    }
  }
  return [...rows.values()].map(withAverage);
}
