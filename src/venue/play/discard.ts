/** An attempt at a shared match is given up: the match goes back to the league, and its copy off this device. */
import { messageOf } from '../../core/errors';
import type { NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { deviceOnline } from '../../device/connectivity';
import { type Played, sharedPlay } from '../../domain/match/result/shared';
import { vq45RemoveNightLocal } from '../../domain/nights/removal';
import { backToEvent } from '../../match-end/leaving/continue';
import { toast } from '../../page/toast';
import { refuse } from '../actions';
import { codeOf, sync } from '../client';
import { m22RemoteByLocal, sharedMatch } from '../record';
import { localPlayersOf, unplayedCopy } from './copies';

/**
 * Compared with the error's code in lower case, so entries here must be lower case as well.
 */
const UNAVAILABLE_CODES = [
  'offline',
  'multi_device_service_unavailable',
  'service_unavailable',
  'network_error',
  'invalid_response',
  'http_502',
  'http_503',
  'http_504',
];
/**
 * Catches errors that carry no listed code, by their message. The optional separators let both
 * "multi-device service unavailable" and "multi_device_service_unavailable" match, in either case.
 */
const UNAVAILABLE_WORDS =
  /multi[_ -]?device[_ -]?service[_ -]?unavailable|service unavailable|failed to fetch|network error|network request failed|offline|timed out|timeout/i;

/** The service could not be reached, as against its having said no. */
const m22ReleaseUnavailable = (error: unknown): boolean =>
  !deviceOnline() ||
  UNAVAILABLE_CODES.includes(codeOf(error).toLowerCase()) ||
  UNAVAILABLE_WORDS.test(messageOf(error));

/**
 * Returns true so that each way of discarding can end by returning this call.
 */
function m22DiscardLocalVenueAttempt(proxy: NightRecord, message: string): true {
  change(() => {
    vq45RemoveNightLocal(proxy);
    backToEvent(proxy);
  });
  window.scrollTo(0, 0);
  toast(message, 'good');
  return true;
}

const STAYS_RESERVED =
  'Local match score discarded. The shared match stays reserved and will reappear when this board reconnects.';

/**
 * The sync client, if there is one, is told of the dropped match before the local copy goes, as
 * the service itself has not heard of it.
 */
function dropUntold(proxy: NightRecord): true {
  sync()?.matchAttemptDropped?.(proxy.venueCanonicalMatchId!);
  return m22DiscardLocalVenueAttempt(proxy, STAYS_RESERVED);
}

/**
 * Gives true once the local copy is gone, whether the service released the match or could not be
 * reached. If the service says no, the score stays and the user is told why.
 */
async function release(proxy: NightRecord, { venueCanonicalId, venueRevision }: Played): Promise<boolean> {
  const client = sync();
  if (!client?.releaseMatch) return dropUntold(proxy);
  try {
    // The revision now listed is preferred to the one the copy was taken at: with 7 listed and 5
    // in the copy, 7 is sent.
    await client.releaseMatch(venueCanonicalId!, sharedMatch(venueCanonicalId)?.revision ?? venueRevision!);
  } catch (error) {
    if (m22ReleaseUnavailable(error)) return dropUntold(proxy);
    return refuse(messageOf(error) || 'Could not release this match. The saved score is still on this device.');
  }
  // Reached only after the service has accepted the release, so a refusal can't cost the saved
  // score.
  m22DiscardLocalVenueAttempt(proxy, 'Match score discarded. The League Night is intact and the match is ready again.');
  await client.syncNow?.();
  return true;
}

// Null means that the record is no copy of a shared match and nothing was done here.
sharedPlay.discard = (night, record) => (night.vqVenueProxy && record.venueCanonicalId ? release(night, record) : null);

sharedPlay.asPublished = ({ id }) => {
  const shared = m22RemoteByLocal(id);
  const playerIds = shared?.matchConfig?.template && localPlayersOf(shared);
  // The id asked for is put back last, because the template may carry another one. Without a
  // template, or with a player unknown on this device, there is nothing to rebuild and the answer
  // is null.
  return playerIds ? { ...unplayedCopy(shared, playerIds), id } : null;
};
