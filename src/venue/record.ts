/** What the document keeps of the venue: this device's role, and the last snapshot of the service. */
import { isRecord } from '../core/json';
import { state } from '../data/document';
import type { Id, NightRecord } from '../data/records';
import { isSharedNight, isUnplayedOrRunning, type VenueMatch, venuePlaces } from '../domain/nights/shared-night';
import { noVenue } from '../intake/defaults/complete';
import type { Assignment, Board, OfficialResult, VenueCopy } from '../sync/backend/answers';
import type { ReviewDecision } from '../sync/results/review';
import { sync } from './client';

/** The venue as one device sees it: from the document, or from the sync client. */
export interface VenueView extends VenueCopy {
  currentDeviceId?: Id | null;
}

export interface VenueSnapshot extends VenueView {
  results: OfficialResult[];
}

/** A decision of the host's, kept from before it is sent until it is confirmed. */
export interface ReviewOperation extends ReviewDecision {
  scope: string;
}

export interface VenueRecord {
  mode: 'host' | 'board';
  boardId: Id | null;
  remote: VenueSnapshot;
  reviewOperations?: Record<Id, ReviewOperation>;
}

declare module '../data/records' {
  interface StateDocument {
    venue?: VenueRecord;
  }
}

const LISTS = ['boards', 'assignments', 'devices', 'matches', 'results'] as const;

export function m22Ensure(): VenueRecord {
  if (!isRecord(state.venue)) state.venue = noVenue();
  const { venue } = state;
  if (!isRecord(venue.remote)) venue.remote = noVenue().remote;
  for (const list of LISTS) venue.remote[list] ??= [];
  if (venue.mode !== 'board') venue.mode = 'host';
  venue.boardId ||= null;
  return venue;
}

export const m22Remote = (): VenueSnapshot => m22Ensure().remote;

export const m22Terminal = (status: string): boolean =>
  ['completed', 'cancelled', 'bye', 'forfeit', 'void'].includes(status);

export const sharedMatch = (id: unknown): VenueMatch | undefined => m22Remote().matches.find(match => match.id === id);

export const m22RemoteByLocal = (matchId: Id): VenueMatch | null =>
  m22Remote().matches.find(match => match.matchConfig?.localMatchId === matchId) ?? null;
venuePlaces.sharedCopyOf = m22RemoteByLocal;
venuePlaces.isScoredHere = match => isOwn(match);

export const isOpenInLeague = ({ venueCanonicalMatchId: id }: NightRecord) =>
  m22Remote().matches.some(match => match.id === id && !m22Terminal(match.status));
venuePlaces.isAwaited = night => !night.vqVenueProxy || isOpenInLeague(night);

/** Without a key, those of every event. */
export const matchesOfEvent = (view: VenueView, eventKey?: string | null): VenueMatch[] =>
  view.matches.filter(match => !eventKey || match.eventKey === eventKey);

export const m22Board = (id: unknown): Board | null => m22Remote().boards.find(board => board.id === id) ?? null;

export const m22BoardMatch = (boardId: Id, eventKey?: string | null): VenueMatch | null =>
  matchesOfEvent(m22Remote(), eventKey).find(match => match.boardId === boardId && !m22Terminal(match.status)) ?? null;

/** The scorer of a hosted tournament plays as a host does: without a board. */
export function m22DeviceAssignment(deviceId = m22Remote().currentDeviceId): Assignment | null {
  const { assignments, currentDeviceId } = m22Remote();
  if (deviceId && deviceId === currentDeviceId && sync()?.isEventPlayer?.()) {
    return { deviceId, mode: 'host', boardId: null };
  }
  return assignments.find(assignment => assignment.deviceId === deviceId) ?? null;
}

export function actsAsHost(): boolean {
  const assignment = m22DeviceAssignment();
  return assignment ? assignment.mode === 'host' : Boolean(sync()?.playerAccountHost?.());
}

/** A tournament's page tells how each of its matches stands, and the pages of no event what waits for the host. */
export const tellsOfMatches = (): boolean =>
  state.ui.page === 'tournament-detail' || (['home', 'tournaments'].includes(state.ui.page) && actsAsHost());

/** Any device may take it. */
export const isFree = ({ status, boardId, scoringOwnerDeviceId }: VenueMatch): boolean =>
  status === 'ready' && !boardId && !scoringOwnerDeviceId;

export const isOwn = ({ scoringOwnerDeviceId: owner }: VenueMatch): boolean =>
  Boolean(owner) && owner === m22Remote().currentDeviceId;

/** The match that this device has to score. */
export const heldMatch = (): VenueMatch | undefined =>
  m22Remote().matches.find(match => isOwn(match) && isUnplayedOrRunning(match));

/** Until the host has decided about its last result, the service gives this device no other match. */
export function undecidedMatch(): VenueMatch | undefined {
  const boardId = m22DeviceAssignment()?.boardId;
  return m22Remote().matches.find(
    match => match.status === 'awaiting_approval' && (isOwn(match) || (boardId && match.boardId === boardId)),
  );
}

export const nightSessionIsOpen = ({ nightSession }: VenueView): boolean =>
  nightSession?.status === 'open' && !nightSession.revoked;

/** Whether a night takes part in shared play. Until then it needs neither an account nor a network. */
export function vq55SharedNightBound(night: NightRecord | null | undefined): boolean {
  if (!night || night.mode === 'casual') return false;
  if (night.vqVenueProxy || night.vqRemoteOnly || isSharedNight(night)) return true;
  return m22Remote().matches.some(
    ({ matchConfig }) =>
      matchConfig?.localNightId === night.id || night.matches.some(({ id }) => id === matchConfig?.localMatchId),
  );
}

export const isLocalNight = (night: NightRecord | undefined): night is NightRecord =>
  Boolean(night) && night!.mode !== 'casual' && !vq55SharedNightBound(night);
