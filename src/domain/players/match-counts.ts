/** How many competitive matches each player has played, derived from the records. */

import { type JsonRecord, listOf, recordsIn } from '../../core/json';
import type { GolfGame, MatchRecord, NightRecord, PlayerId, StateDocument } from '../../data/records';
import { withoutSecondCopies } from '../nights/shared-night';
import type { Contested } from '../sides/sides';
import { tournamentMatches, tournamentMatchIsCompleted } from '../tournaments/matches';
import { distinctPlayerIds, participantsForMatch } from './participants';

/**
 * Either mark is enough. A missing `challengeGame` is read as empty text and so does not make a
 * match practice.
 */
export const isPracticeMatch = (match: Contested): boolean =>
  match.challengeCategory === 'practice' || String(match.challengeGame ?? '').startsWith('practice-');

/** A league stage's stand-in for a golf game, which is counted itself. */
const isGolfPlaceholder = (match: Contested) => [match.type, match.scoringMode, match.challengeGame].includes('golf');

/** A casual game counts once it is kept; a league match as soon as it is completed. */
const isCounted = (night: NightRecord) =>
  night.status !== 'cancelled' && !(night.mode === 'casual' && night.status === 'active');

/**
 * The first entry is the key by which deriveMatchCountsByPlayer knows a record it has already
 * counted.
 */
type Played = [record: string, players: PlayerId[]];

/**
 * The night's id is part of the key, so equal match ids in two nights stay apart.
 */
const playedInNight = (night: NightRecord): Played[] =>
  recordsIn<MatchRecord>(night.matches)
    .filter(match => match.status === 'completed' && !isPracticeMatch(match) && !isGolfPlaceholder(match))
    .map(match => [`night-match:${night.id}:${match.id}`, participantsForMatch(match)]);

const playedInTournament = (tournament: JsonRecord): Played[] =>
  tournamentMatches(tournament)
    .filter(match => tournamentMatchIsCompleted(match) && !isPracticeMatch(match))
    .map(match => [`tournament-match:${tournament.id}:${match.id}`, participantsForMatch(match)]);

/**
 * A player without a counted match has no entry, not a zero.
 */
export function deriveMatchCountsByPlayer(document: Partial<StateDocument>): Map<PlayerId, number> {
  // Second copies of a night go before the status is looked at, so the status of the copy that is
  // kept decides.
  const played: Played[] = [
    ...withoutSecondCopies(recordsIn<NightRecord>(document.nights)).filter(isCounted).flatMap(playedInNight),
    ...recordsIn(document.tournaments).flatMap(playedInTournament),
    ...recordsIn<GolfGame>(document.golfGames)
      .filter(game => game.status === 'complete')
      .map((game): Played => [`golf:${game.id}`, distinctPlayerIds(listOf(game.participantIds))]),
  ];
  const counted = new Set<string>();
  const counts = new Map<PlayerId, number>();
  for (const [record, players] of played) {
    // A record with fewer than two distinct players is skipped before its key is noted, so it does
    // not block a later one with the same key.
    if (players.length < 2 || counted.has(record)) continue;
    counted.add(record);
    // Each player gets one per record, whatever the side: a match of two against two adds one to
    // four players.
    for (const id of players) counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  return counts;
}
