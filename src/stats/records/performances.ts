/** What single matches offer the record book. */
import type { Id, MatchRecord, PlayerId } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { matchTitle } from '../../domain/games/labels/match';
import { isX01 } from '../../domain/sides/sides';
import { challengeEngine } from '../../games/challenge/engine';
import { totalEngine } from '../../games/challenge/total-darts/engine';
import { x01StatsForMatch } from '../../games/x01/history/stats';
import type { RecordCandidate } from '../figures/golf';
import { recordMatches } from '../figures/scopes';

/**
 * Reads from each match what a player could set a record with. `x01RecordCandidates` gives loose
 * candidates tagged with a metric, for the record book to sort out; `challengeRecordGroups`
 * gathers results per practice or party game, as their scores are not on one scale. Neither picks
 * a winner: that is left to `bestPerformance`.
 */
export type Performance = Omit<RecordCandidate, 'metric'>;

export function x01RecordCandidates(season: string, source: Id): RecordCandidate[] {
  const candidates: RecordCandidate[] = [];
  for (const { match, date } of recordMatches(season, source)) {
    if (!isX01(match)) continue;
    for (const playerId of match.playerIds) {
      const { points, darts, highestCheckout, scores180 } = x01StatsForMatch(match, playerId);
      // Figures of 0 are left out here, because `bestPerformance` takes any finite value and would
      // let a 0 hold the record. Someone with an average, no checkout and two 180s gives two
      // candidates.
      if (darts) candidates.push({ metric: 'average', playerId, value: perThreeDarts(points, darts), date });
      if (highestCheckout) candidates.push({ metric: 'checkout', playerId, value: highestCheckout, date });
      if (scores180) candidates.push({ metric: '180s', playerId, value: scores180, date });
    }
  }
  return candidates;
}

/** Which practice or party game a match is; undefined for any other. */
export const challengeGameOf = ({ engine, challengeGame, type }: MatchRecord): string | undefined =>
  engine?.kind === 'challenge' || engine?.kind === 'total-darts' ? challengeGame || type : undefined;

/** Undefined for a member of a relay, whose side has the score. */
function challengeResult(match: MatchRecord, playerId: PlayerId): number | undefined {
  // No entry means no discipline won, which is a result of 0 and still a session.
  if (match.engine?.kind === 'total-darts') return totalEngine(match).disciplineWins?.[playerId] ?? 0;
  const standing = challengeEngine(match).player?.[playerId];
  if (!standing || challengeGameOf(match) === 'party-killer') return standing?.lives;
  // Half It may have legs, and each has a score of its own; the engine holds the last.
  const legs = (match.legs ?? []).flatMap(({ scores }) => scores?.[playerId]?.score ?? []);
  // With legs of 120 and 90, and 90 left in the engine, the result is 120. Legs without a score
  // for the player are dropped; as undefined they would turn the maximum into NaN.
  return Math.max(standing.score, ...legs);
}

export interface ChallengeRecordGroup {
  label: string;
  performances: Performance[];
  sessions: number;
}

export function challengeRecordGroups(season: string, source: Id): ChallengeRecordGroup[] {
  const groups = new Map<string, ChallengeRecordGroup>();
  for (const { match, date } of recordMatches(season, source)) {
    const game = challengeGameOf(match);
    if (!game) continue;
    for (const playerId of match.playerIds) {
      const value = challengeResult(match, playerId) ?? Number.NaN;
      if (!Number.isFinite(value)) continue;
      // The title comes from the first match that counts. As the group is stored only after a
      // valid result, no game appears without one.
      const group = groups.get(game) ?? { label: matchTitle(match), performances: [], sessions: 0 };
      group.performances.push({ playerId, value, date });
      // Counted per player, not per match: four scored players in one match add 4.
      group.sessions += 1;
      groups.set(game, group);
    }
  }
  return [...groups.values()].sort((a, b) => a.label.localeCompare(b.label));
}
