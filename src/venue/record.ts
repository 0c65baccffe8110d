/** What the document keeps of the venue: this device's role, and the last snapshot of the backend. */
import { isRecord, type JsonRecord } from '../core/json';
import { state } from '../data/document';
import type { Id, NightRecord } from '../data/records';
import { noVenue } from '../document/complete';
import type { Played } from '../domain/match/shared-result';
import { eventKeyOf, isBoardDevice, isSharedNight, type VenueMatch, venuePlaces } from '../domain/nights/shared-night';
import { activeNight, golfById } from '../domain/open-play';
import { allTournamentMatches } from '../domain/tournament-matches';
import type { OfficialResult } from '../sync/backend/answers';

export interface VenueSnapshot extends JsonRecord {
  matches: VenueMatch[];
  results: OfficialResult[];
}

export interface VenueRecord extends JsonRecord {
  mode: 'host' | 'board';
  boardId: Id | null;
  remote: VenueSnapshot;
}

export function m22Ensure(): VenueRecord {
  if (!isRecord(state.venue)) state.venue = {};
  const venue = state.venue as VenueRecord;
  if (!isRecord(venue.remote)) venue.remote = noVenue().remote;
  if (venue.mode !== 'board') venue.mode = 'host';
  venue.boardId ||= null;
  return venue;
}

export const m22Remote = (): VenueSnapshot => m22Ensure().remote;

const sharedMatches = () => m22Remote().matches ?? [];

/** The match of a night, else that of a tournament, else the Golf game. */
export function m22LocalMatch(id: Id): Played | null {
  const matches = [...state.nights.flatMap(night => night.matches), ...allTournamentMatches(state.tournaments ?? [])];
  return matches.find(match => match.id === id) ?? golfById(id) ?? null;
}

export const m22RemoteByLocal = (matchId: Id): VenueMatch | null =>
  sharedMatches().find(match => match.matchConfig?.localMatchId === matchId) ?? null;
venuePlaces.sharedCopyOf = m22RemoteByLocal;

/** Names the event that the host publishes now: only while its page is shown. */
export function m22CurrentEventKey(): string | null {
  const { page, tournamentId } = state.ui;
  if (page === 'tournament-detail') return tournamentId ? `tournament:${tournamentId}` : null;
  const night = page === 'current' ? activeNight() : undefined;
  if (!night || night.scoringLocation === 'device' || night.vqVenueProxy) return null;
  return night.mode === 'casual' ? `casual:${night.id}` : eventKeyOf(night);
}

/** Without a key, those of every event. */
export const vqPendingApprovalMatches = (eventKey = m22CurrentEventKey()): VenueMatch[] =>
  sharedMatches().filter(match => match.status === 'awaiting_approval' && (!eventKey || match.eventKey === eventKey));

export const vq22HostedStartReady = (): boolean => !isBoardDevice();

/** Whether a night takes part in shared play. Until then it needs neither an account nor a network. */
export function vq55SharedNightBound(night: NightRecord | null | undefined): boolean {
  if (!night || night.mode === 'casual') return false;
  if (night.vqVenueProxy || night.vqRemoteOnly || isSharedNight(night)) return true;
  return sharedMatches().some(
    ({ matchConfig }) =>
      matchConfig?.localNightId === night.id || night.matches.some(({ id }) => id === matchConfig?.localMatchId),
  );
}

export const isLocalNight = (night: NightRecord | undefined): night is NightRecord =>
  Boolean(night) && night!.mode !== 'casual' && !vq55SharedNightBound(night);
