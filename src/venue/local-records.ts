/**
 * The records of this device that stand for a shared match. One id may stand twice: in the night or tournament that it
 * was published from, and in the copy that is scored here.
 */
import { state } from '../data/document';
import type { Id, MatchRecord, NightRecord, PlayerId } from '../data/records';
import type { Played } from '../domain/match/result/shared';
import { eventKeyOf, type VenueMatch } from '../domain/nights/shared-night';
import { golfById, matchById } from '../domain/open-play';
import { v50EventStageMatches } from '../domain/tournaments/matches';
import { type EventMatch, stagesOf } from '../domain/tournaments/records';
import { sync } from './client';

export interface NightMatch {
  night: NightRecord;
  match: MatchRecord;
}

function m22LeagueMatchRef(matchId: unknown, nights = state.nights): NightMatch | null {
  const night = nights.find(one => matchById(one, matchId));
  return night ? { night, match: matchById(night, matchId)! } : null;
}

function m22TournamentMatchRef(matchId: unknown): Omit<EventMatch, 'index'> | null {
  for (const tournament of state.tournaments ?? []) {
    for (const stage of stagesOf(tournament)) {
      const match = v50EventStageMatches(stage).find(({ id }) => id === matchId);
      if (match) return { tournament, stage, match };
    }
  }
  return null;
}

/** Where a match counts. The scorer's copy stands for it only on a device that holds nothing else of it. */
export function homeOf(matchId: unknown) {
  const originals = state.nights.filter(night => !night.vqVenueProxy);
  return m22LeagueMatchRef(matchId, originals) ?? m22TournamentMatchRef(matchId) ?? m22LeagueMatchRef(matchId);
}

/** The night of this device that the match is played for. */
export const nightOf = ({ eventKey }: VenueMatch): NightRecord | undefined =>
  state.nights.find(night => !night.vqVenueProxy && eventKeyOf(night) === eventKey);

export const m22LocalMatch = (matchId: unknown): Played | null => homeOf(matchId)?.match ?? golfById(matchId) ?? null;

export const proxyNightOf = (sharedId: Id): NightRecord | undefined =>
  state.nights.find(night => night.vqVenueProxy && night.venueCanonicalMatchId === sharedId);

export const savedMatchOf = (sharedId: Id): MatchRecord | undefined =>
  proxyNightOf(sharedId)?.matches.find(match => match.venueCanonicalId === sharedId);

export const savedGolfOf = (sharedId: Id) => state.golfGames.find(game => game.venueCanonicalId === sharedId);

export const vq114ScoredMatch = ({ id, matchConfig }: VenueMatch): Played | null =>
  savedMatchOf(id) ?? savedGolfOf(id) ?? m22LocalMatch(matchConfig?.localMatchId);

export const isGolfMatch = ({ gameType, matchConfig }: VenueMatch): boolean =>
  [gameType, matchConfig?.template?.type, matchConfig?.template?.kind].includes('golf');

/** What the service has answered about this device's result of the match. */
export const ownResultOf = (match: VenueMatch) =>
  sync()?.resultStatus?.(match.matchConfig?.localMatchId ?? '', isGolfMatch(match)) ?? null;

declare module '../data/records' {
  interface PlayerRecord {
    /** The player's id in the league, where a document tells it without a sync client. */
    vqOrganizationPlayerId?: Id;
  }
}

export const m22CanonicalPlayerToLocal = (sharedId: Id): PlayerId | null =>
  sync()?.localPlayerIdForCanonical?.(sharedId) ??
  state.players.find(player => player.vqOrganizationPlayerId === sharedId)?.id ??
  null;
