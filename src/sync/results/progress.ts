/** How a match stands while it is played: leg by leg from a board, visit by visit in a hosted tournament. */
import { isUuid } from '../../core/clock';
import { type JsonRecord, recordsIn } from '../../core/json';
import type { Id, MatchRecord } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { normalizeGameType } from '../queue/views';

const noFigures = () => ({
  darts: 0,
  points: 0,
  visits: 0,
  scores100: 0,
  scores140: 0,
  scores180: 0,
  highestCheckout: 0,
});
type Figures = ReturnType<typeof noFigures>;

/**
 * Text that is no number, a missing value and a negative one all count as 0, so a damaged visit
 * cannot turn a sum into NaN or lower it.
 */
const counted = (value: unknown) => Math.max(0, Number(value) || 0);

/** `total` decides among the high scores. */
function addVisit(figures: Figures, visit: JsonRecord, points: number, total: number): void {
  figures.darts += counted(visit.darts);
  figures.points += points;
  figures.visits += 1;
  // The bands do not overlap: 180 counts only in scores180, 179 in scores140 and 139 in scores100.
  // A total above 180 falls in none of them.
  if (total === 180) figures.scores180 += 1;
  else if (total >= 140 && total < 180) figures.scores140 += 1;
  else if (total >= 100 && total < 140) figures.scores100 += 1;
  figures.highestCheckout = Math.max(figures.highestCheckout, counted(visit.checkout));
}

/** From the local id of each player to the shared one. */
function sharedIds(match: MatchRecord): Map<unknown, Id> {
  // Entries without a local id or with a malformed shared id are dropped, so whatever the map
  // holds can be sent as it is.
  const known = recordsIn(match.vqParticipantMap).filter(
    entry => entry.localPlayerId && isUuid(entry.canonicalPlayerId),
  );
  return new Map(known.map(entry => [entry.localPlayerId, entry.canonicalPlayerId as Id]));
}

/**
 * Players without a shared id get no row here, and the callers then pass over their visits. Each
 * row has its own noFigures object, since addVisit changes it in place.
 */
const figuresOf = (match: MatchRecord, ids: Map<unknown, Id>) =>
  new Map((match.playerIds ?? []).filter(id => ids.has(id)).map(id => [ids.get(id), noFigures()]));

/**
 * Scaling by 100 around the rounding keeps two decimals: 50.126 becomes 5012.6, then 5013, then
 * 50.13.
 */
const averageOf = ({ points, darts }: Figures) => Math.round(perThreeDarts(points, darts) * 100) / 100;

/**
 * Answers null until a leg has a winner and at least one player has a shared id. Unlike the
 * tournament payload, it accepts a match in which only some players are shared.
 */
export function matchLegProgressPayload(match: MatchRecord) {
  const ids = sharedIds(match);
  const legs = (match.legs ?? []).filter(leg => leg.winnerId);
  if (!legs.length || !ids.size) return null;
  const stats = figuresOf(match, ids);
  for (const visit of legs.flatMap(leg => recordsIn(leg.visits))) {
    const figures = stats.get(ids.get(visit.playerId));
    // A recorded pointsScored of 0 stands, because ?? passes on only for null and undefined.
    // Without it, a bust is worth 0 and any other visit its score.
    const points = counted(visit.pointsScored ?? (visit.bust ? 0 : visit.score));
    if (figures) addVisit(figures, visit, points, counted(visit.score));
  }
  const completedLegs = legs.map((leg, index) => ({
    number: leg.number || index + 1,
    winnerOrganizationPlayerId: ids.get(leg.winnerId) ?? null,
    starterOrganizationPlayerId: ids.get(leg.starterId) ?? null,
    completedAt: leg.completedAt || null,
  }));
  // Starting from 0 for each shared player keeps those who have won nothing in the payload. A leg
  // won by a player without a shared id has a null winner and is counted for nobody.
  const legWins: Record<Id, number> = Object.fromEntries([...stats.keys()].map(id => [id, 0]));
  for (const { winnerOrganizationPlayerId: winner } of completedLegs) {
    if (winner) legWins[winner] = (legWins[winner] ?? 0) + 1;
  }
  // With three finished legs and no leg number from the engine, the current leg is 4. The last
  // completed leg surely exists, as an empty list was turned away above.
  return {
    schema: 'vq-leg-progress-v1',
    gameType: normalizeGameType(match),
    completedLegs,
    currentLegNumber: match.engine?.legNumber || legs.length + 1,
    legWins,
    stats: Object.fromEntries([...stats].map(([id, own]) => [id, { ...own, threeDartAverage: averageOf(own) }])),
    progressAt: completedLegs.at(-1)!.completedAt,
  };
}

/**
 * Number.isInteger does not convert, so the text "3" fails just as 2.5 does.
 */
const isWithin = (value: unknown, least: number, most: number): value is number =>
  Number.isInteger(value) && Number(value) >= least && Number(value) <= most;

/**
 * Every player must have a shared id, otherwise there is no payload.
 */
export function tournamentProgressPayload(match: MatchRecord) {
  const ids = sharedIds(match);
  if (!match.playerIds?.length || !match.playerIds.every(id => ids.has(id))) return null;
  const stats = figuresOf(match, ids);
  // The engine holds the visits of every leg.
  for (const visit of recordsIn(match.engine?.visits)) {
    const figures = stats.get(ids.get(visit.playerId));
    const score = visit.pointsScored ?? visit.score;
    // A visit out of range is left out whole, not clamped: one with 4 darts or a score of 181 adds
    // neither darts nor a visit.
    if (!figures || !isWithin(visit.darts, 1, 3) || !isWithin(score, 0, 180)) continue;
    // A bust still uses up its darts and its visit. Three darts for a busted 60 add 3 darts, 1
    // visit and 0 points, and the 0 also keeps a bust out of the high scores.
    const points = visit.bust ? 0 : score;
    addVisit(figures, visit, points, points);
  }
  return { schema: 'vq-live-progress-v1', gameType: normalizeGameType(match), stats: Object.fromEntries(stats) };
}
