/** What was deleted on the service leaves this device too, and no later pull brings it back. */
import { isUuid, nowISO, uuidOf } from '../../core/clock';
import { type JsonRecord, recordsIn } from '../../core/json';
import type { Id } from '../../data/records';
import { factsOf } from '../backend/failure';
import { get } from '../backend/request';
import { activeOrg, guard, hasMet } from '../backend/session';
import { client } from '../memory';
import { SHARED_PREFIX } from '../queue/players';
import { dropRows } from '../queue/rows';
import type { SyncEntity } from '../records';
import { documentMark, runtime, withoutCapture } from '../runtime';
import { deviceId, saveSide, venueRemote } from '../side';
import { type Removed, refersTo, withoutRemoved } from './pruning';

type Feed = Record<'players' | 'matches' | 'nights', JsonRecord[]>;

/** Null where the service has no feed for this device. */
async function fetchFeed(): Promise<JsonRecord | null> {
  try {
    return await get('sync/deletions');
  } catch (error) {
    const { status, code } = factsOf(error);
    if (status === 404 || code === 'night_scope_only' || code === 'match_scope_only') return null;
    throw error;
  }
}

function checkedFeed({ players, matches, nights }: JsonRecord): Feed {
  const isSound = (rows: unknown): rows is JsonRecord[] => Array.isArray(rows) && rows.every(row => isUuid(row?.id));
  if (!isSound(players) || !isSound(matches)) throw new Error('Incomplete deletion sync response');
  return { players, matches, nights: recordsIn(nights) };
}

const idsOf = (rows: JsonRecord[]) => new Set<unknown>(rows.map(row => row.id).filter(isUuid));

/** Marks the entities that the rows name. Where entity or row lacks the shared id, the client id tells. */
function markRemoved(entities: Record<Id, SyncEntity>, rows: JsonRecord[], clientField: string): Id[] {
  const shared = idsOf(rows);
  const clientIds = (of: JsonRecord[]) => new Set(of.map(row => row[clientField]));
  const [all, unnamed] = [clientIds(rows), clientIds(rows.filter(row => !isUuid(row.id)))];
  const own = clientIds(rows.filter(row => deviceId() && row.source_device_id === deviceId()));
  // One that follows from the local id is the same on every device that has the record from a backup.
  const isListed = (id: Id, clientId: Id) => (clientId === uuidOf(id) ? all : own).has(clientId);
  const named = Object.entries(entities).filter(
    ([id, { canonicalId, clientId }]) =>
      shared.has(canonicalId ?? clientId) || (isListed(id, clientId) && (!canonicalId || unnamed.has(clientId))),
  );
  for (const [, entity] of named) entity.removedAt = nowISO();
  return named.map(([id]) => id);
}

function pruneSide(feed: Feed, { players, matches, nights, sharedMatches }: Removed): void {
  const { remote } = client.side;
  const [sharedPlayers, sharedNights] = [idsOf(feed.players), idsOf(feed.nights)];
  const ofKeptPlayer = (row: { organizationPlayerId: Id }) => !sharedPlayers.has(row.organizationPlayerId);
  const ofKeptMatch = (row: { id: Id; matchId?: unknown }) =>
    !sharedMatches.has(row.id) && !sharedMatches.has(row.matchId);
  dropRows(
    ({ localId, payload }) => [players, matches, nights].some(ids => ids.has(localId)) || refersTo(payload, players),
  );
  remote.players = remote.players.filter(ofKeptPlayer);
  remote.statistics = remote.statistics.filter(ofKeptPlayer);
  remote.leagueNights = remote.leagueNights.filter(night => !sharedNights.has(night.id));
  remote.matches = remote.matches.filter(ofKeptMatch);
  remote.results = remote.results.filter(ofKeptMatch);
  remote.submissions &&= remote.submissions.filter(ofKeptMatch);
  if (remote.venue) remote.venue.matches = venueRemote().matches.filter(ofKeptMatch);
}

function applyFeed(feed: Feed): void {
  const { entities } = client.side;
  const copy = runtime().getState();
  const nights = new Set<unknown>(markRemoved(entities.nights, feed.nights, 'client_league_night_id'));
  const removed: Removed = {
    nights,
    players: new Set([
      ...feed.players.map(row => SHARED_PREFIX + row.id),
      ...markRemoved(entities.players, feed.players, 'client_player_id'),
    ]),
    matches: new Set([
      ...markRemoved(entities.matches, feed.matches, 'client_match_id'),
      ...markRemoved(entities.golfMatches, feed.matches, 'client_match_id'),
      ...copy.nights.filter(night => nights.has(night.id)).flatMap(night => night.matches.map(match => match.id)),
      ...copy.golfGames.filter(game => nights.has(game.leagueNightId)).map(game => game.id),
    ]),
    sharedMatches: idsOf(feed.matches),
  };
  pruneSide(feed, removed);
  const pruned = withoutRemoved(copy, removed);
  if (JSON.stringify(pruned) !== JSON.stringify(copy)) withoutCapture(() => runtime().applySharedDeletion(pruned));
  saveSide();
}

export function takeDeletions(answer: JsonRecord): void {
  const feed = checkedFeed(answer);
  // The feed always lists every deletion; the same again changes nothing in the same document.
  const signature = () => JSON.stringify([client.authEpoch, documentMark(), feed]);
  if (!Object.values(feed).some(rows => rows.length) || signature() === client.appliedDeletions) return;
  applyFeed(feed);
  client.appliedDeletions = signature();
}

/** Until a device has met its league, what is deleted may be all by which a night of an old backup is known. */
export async function pullPlayerDeletions(): Promise<void> {
  if (!activeOrg() || !hasMet()) return;
  const current = guard();
  const answer = await fetchFeed();
  if (answer && current()) takeDeletions(answer);
}
