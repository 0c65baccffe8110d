/** The event that the host publishes now, and the boards that belong to it. */
import { state } from '../data/document';
import { vqBoardCount } from '../domain/nights/scheduling';
import { eventKeyOf, sharedIdOf, type VenueMatch, venuePlaces } from '../domain/nights/shared-night';
import { activeNight } from '../domain/open-play';
import { v35TournamentById } from '../domain/tournaments/records';
import type { Board, VenueCopy } from '../sync/backend/answers';
import { m22Remote, m22Terminal, matchesOfEvent } from './record';

/** An event is published only while its page is shown. */
export function m22CurrentEventKey(): string | null {
  const { page, tournamentId } = state.ui;
  if (page === 'tournament-detail') return tournamentId ? `tournament:${tournamentId}` : null;
  const night = page === 'current' ? activeNight() : undefined;
  if (!night || night.scoringLocation === 'device' || night.vqVenueProxy || night.mode === 'tournament') return null;
  return night.mode === 'casual' ? `casual:${night.id}` : eventKeyOf(night);
}

/** Without a key, those of every event. */
export const vqPendingApprovalMatches = (eventKey = m22CurrentEventKey()): VenueMatch[] =>
  matchesOfEvent(m22Remote(), eventKey).filter(match => match.status === 'awaiting_approval');

venuePlaces.awaitingApproval = night => vqPendingApprovalMatches(eventKeyOf(night)).length;

export function m22EventBoardCount(): number | null {
  const key = m22CurrentEventKey();
  if (!key) return null;
  const event = key.startsWith('tournament:') ? v35TournamentById(state.ui.tournamentId) : activeNight();
  return event?.boardCount ? vqBoardCount(event.boardCount) : null;
}

const inTheirOrder = (a: Board, b: Board) =>
  (Number(a.sortOrder) || 0) - (Number(b.sortOrder) || 0) || a.id.localeCompare(b.id);

function boardIdsOf(venue: VenueCopy, key: string | null): unknown[] {
  if (key?.startsWith('league:')) {
    const nightId = sharedIdOf(activeNight()!);
    return (venue.nightDevices ?? []).filter(row => row.leagueNightId === nightId).map(row => row.boardId);
  }
  const count = m22EventBoardCount();
  if (count === null) return venue.boards.map(board => board.id);
  const active = venue.boards.filter(board => board.status === 'active').sort(inTheirOrder);
  // A match that is running stays in view, also on a board that the event no longer asks for.
  const running = matchesOfEvent(venue, key).filter(match => !m22Terminal(match.status));
  return [...active.slice(0, count).map(board => board.id), ...running.map(match => match.boardId)];
}

export function m22EventBoards(venue: VenueCopy = m22Remote()): Board[] {
  const ids = boardIdsOf(venue, m22CurrentEventKey());
  return venue.boards.filter(board => ids.includes(board.id));
}
