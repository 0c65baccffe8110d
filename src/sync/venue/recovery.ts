/** The host's view of all shared nights, boards and devices, and the ways to free what is stuck. */
import { nowISO } from '../../core/clock';
import { clone, type JsonRecord, listOf } from '../../core/json';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import type { VenueMatch } from '../../domain/nights/shared-night';
import type { RemoteNight } from '../backend/answers';
import { isTransportFailure } from '../backend/failure';
import { send } from '../backend/request';
import { apiReady, guard, isHostSession, m31BoardSession } from '../backend/session';
import { client } from '../memory';
import { mergeRemoteIntoLocal } from '../pull/merge';
import { endPull, fetchLists, storeLists } from '../pull/pull';
import { isScore, matchEntityOf, unsentRows } from '../queue/rows';
import { deviceId, saveSide, saveSideIf, venueRemote } from '../side';
import { handOverVenue, keepMatches, pullVenueUntilFresh, sharedMatch } from './state';

export function recoveryState() {
  const { remote, recoveryDiscrepancies, recoveryCheckedAt } = client.side;
  return {
    ...clone(venueRemote()),
    nights: clone(remote.leagueNights),
    currentDeviceId: deviceId(),
    registeredBoard: m31BoardSession(),
    pending: unsentRows().length,
    discrepancies: recoveryDiscrepancies ?? 0,
    checkedAt: recoveryCheckedAt ?? null,
  };
}
export type SharedRecoveryView = ReturnType<typeof recoveryState>;

export function requireOnline(refusal: string): void {
  if (!deviceOnline()) throw new Error(refusal);
}

/** Waits for an answer that may only be kept by the account that asked. */
export async function forThisAccount<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const current = guard();
  if (!apiReady()) return answer;
  return answer.finally(() => {
    if (!current()) throw new Error('Account changed. Refresh again.');
  });
}

export async function refreshRecovery(): Promise<SharedRecoveryView> {
  requireOnline('Offline. Shared boards have not been checked; saved scores are retained.');
  if (!apiReady()) throw new Error('Sign in to check shared boards.');
  storeLists(await forThisAccount(fetchLists('leagueNights', 'players')));
  mergeRemoteIntoLocal();
  await forThisAccount(pullVenueUntilFresh());
  client.side.recoveryCheckedAt = nowISO();
  saveSideIf(false);
  return recoveryState();
}

/** After a change that the service has made: a connection that drops now is no failure of it. */
export async function refreshChanged(): Promise<void> {
  await refreshRecovery().catch(error => {
    if (deviceOnline() && !isTransportFailure(error)) throw error;
  });
}

/** Keeps what the service has just said of a night, so that a connection lost right afterwards cannot undo it. */
export function keepNight(id: Id, told: Partial<RemoteNight>): void {
  endPull();
  const night = client.side.remote.leagueNights.find(held => held.id === id);
  if (night) Object.assign(night, told);
  saveSide();
  mergeRemoteIntoLocal();
}

/** The shared matches of the scores that wait here; null for one that the service does not know yet. */
const matchesWithUnsentScores = () =>
  unsentRows()
    .filter(isScore)
    .map(row => matchEntityOf(row)?.canonicalId ?? null);

export async function recoverMatch(id: Id, expectedRevision: number, confirmDiscard = false): Promise<VenueMatch> {
  if (matchesWithUnsentScores().includes(id)) {
    throw new Error('This device has unsent scores for this match. Sync or review them before freeing the board.');
  }
  requireOnline('Connect before freeing a shared board.');
  const { match } = await send<{ match: VenueMatch }>('POST', path`matches/${id}/free-board`, {
    expectedRevision,
    confirmDiscard,
  });
  await refreshRecovery();
  return match;
}

export interface NightAnswer {
  leagueNight: RemoteNight;
  matches?: VenueMatch[];
}

export async function closeSharedNight(id: Id, expectedRevision: number): Promise<RemoteNight> {
  if (matchesWithUnsentScores().some(matchId => !matchId || sharedMatch(matchId)?.leagueNightId === id)) {
    throw new Error('Unsent match scores are saved here. Sync and resolve them before closing this night.');
  }
  requireOnline('Connect before closing a shared night.');
  const { leagueNight } = await forThisAccount(
    send<NightAnswer>('POST', path`league-nights/${id}/cancel`, { expectedRevision }),
  );
  keepNight(id, { status: 'cancelled', revision: leagueNight.revision });
  await refreshRecovery();
  return leagueNight;
}

/** Ends a night and takes its unfinished matches back. Scores that wait here stay, as evidence. */
export async function clearSharedNight(id: Id, expectedRevision: number): Promise<NightAnswer> {
  if (!isHostSession()) throw new Error('Sign in as the night host to clear this night.');
  requireOnline('Connect before clearing a shared night.');
  const body = { expectedRevision, confirmClear: true };
  const answer = await forThisAccount(send<NightAnswer>('POST', path`league-nights/${id}/clear`, body));
  keepMatches(listOf(answer.matches));
  const venue = venueRemote();
  venue.nightPhones = venue.nightPhones?.filter(phone => phone.nightId !== id);
  venue.nightDevices = venue.nightDevices?.filter(device => device.leagueNightId !== id);
  keepNight(id, { status: 'cancelled', revision: answer.leagueNight.revision });
  handOverVenue();
  return answer;
}

export async function disconnectDevice(id: Id, expectedRevision: number | null | undefined): Promise<JsonRecord> {
  requireOnline('Connect before disconnecting a shared tablet.');
  const answer = await send('POST', path`devices/${id}/disconnect`, { expectedRevision });
  await refreshRecovery();
  return answer;
}
