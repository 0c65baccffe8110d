/** The order in which a field is placed. */
import { seasonFor, shuffled, today } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import '../player-figures';

const leagueRows = (season: string) =>
  new Map(ops.aggregateLeague(season, 'all', 'all', 'all').map(row => [row.playerId, row]));

/** The whole roster by all-time points, then wins, then this season's points, then its own order. */
export function v35PhoneRankRows() {
  const [ever, season] = [leagueRows('all'), leagueRows(seasonFor(today()).key)];
  return state.players
    .map(({ id }, index) => ({
      id,
      index,
      points: ever.get(id)?.seasonPoints ?? 0,
      wins: ever.get(id)?.totalMatchWins ?? 0,
      current: season.get(id)?.seasonPoints ?? 0,
    }))
    .sort((a, b) => b.points - a.points || b.wins - a.wins || b.current - a.current)
    .map((row, place) => ({ ...row, rank: place + 1 }));
}

const inOrderOf = (rows: readonly { id: PlayerId }[], ids: readonly PlayerId[]) =>
  rows.map(row => row.id).filter(id => ids.includes(id));

/** A random draw stays as it was `before` while players come and go, until it is randomised. */
export function v50NormaliseSeed(
  ids: readonly PlayerId[],
  method: string,
  randomise = false,
  before: readonly PlayerId[] = [],
): PlayerId[] {
  if (method === 'ranking') return inOrderOf(v35PhoneRankRows(), ids);
  if (method === 'list') return inOrderOf(state.players, ids);
  return randomise ? shuffled(ids) : [...new Set([...before.filter(id => ids.includes(id)), ...ids])];
}
