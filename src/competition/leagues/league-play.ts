/** What has been, and is being, played in a league. Derived at every draw. */
import { listOf } from '../../core/json';
import type { MarkupPart } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, League, NightRecord, PlayerId, TournamentRecord } from '../../data/records';
import { nightCanResume } from '../../domain/open-play';
import type { LeagueFigures } from '../../domain/player-figures';

/** What the tournaments, the statistics and the venue put into the League Hub. They fill these places when loaded. */
export const hubPlaces = {
  activeTournamentCard: (_tournament: TournamentRecord): MarkupPart => null,
  /** The first five of the current season, in the order that the statistics are sorted by. */
  v47LeagueStandings: (_leagueId: Id): LeagueFigures[] => [],
  statistics: (_league: League): MarkupPart => null,
  /** What a night's scoring phone shows in place of the hub. */
  vq47DeviceLeague: (): MarkupPart => null,
};

export const countsForSeason = (night: NightRecord): boolean => night.countsForSeason !== false;
export const isLeagueEvent = (night: NightRecord): boolean => night.nightType === 'league-event';

/** The copy of a shared match stands in a night of its own, which is none of any league's. */
export const ownNights = (): NightRecord[] => state.nights.filter(night => !night.vqVenueProxy);

export const v47LeagueNights = (leagueId: Id, status: 'active' | 'complete' = 'active'): NightRecord[] =>
  ownNights()
    .filter(night => night.leagueId === leagueId)
    .filter(night => countsForSeason(night) || isLeagueEvent(night))
    .filter(night => (status === 'active' ? nightCanResume(night) : night.status === 'complete'));

export const v47LeagueTournamentRows = (leagueId: Id): TournamentRecord[] =>
  (state.tournaments ?? []).filter(tournament => tournament.leagueId === leagueId);

export const runningTournaments = (leagueId: Id): TournamentRecord[] =>
  v47LeagueTournamentRows(leagueId).filter(tournament => !ops.v47TournamentComplete(tournament));

export function v47LeaguePeople(leagueId: Id): PlayerId[] {
  const ofNights = ownNights().flatMap(night => (night.leagueId === leagueId && night.participantIds) || []);
  const ofTournaments = v47LeagueTournamentRows(leagueId).flatMap(({ playerIds }) => listOf<PlayerId>(playerIds));
  return [...new Set([...ofNights, ...ofTournaments])];
}
