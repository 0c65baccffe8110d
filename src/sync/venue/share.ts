/** Getting a night, or a tournament's players, to the service now, because other devices are about to join. */
import { clock } from '../../core/clock';
import type { JsonRecord } from '../../core/json';
import { state } from '../../data/document';
import type { Id, NightRecord, PlayerId } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { nightById } from '../../domain/open-play';
import { failure } from '../backend/failure';
import { send } from '../backend/request';
import { activeOrg, apiReady, guard, m31BoardSession } from '../backend/session';
import { client } from '../memory';
import { playersOfNight, uploadsOf } from '../queue/capture';
import { drainQueue } from '../queue/drain';
import { queuePlayerUpload } from '../queue/players';
import { enqueue, unsentRows } from '../queue/rows';
import { hashObject, nightView } from '../queue/views';
import type { SyncOperation } from '../records';
import { runtime } from '../runtime';
import { ensureEntity, saveSide, sharedNightId, sharedPlayerId } from '../side';

/**
 * Queues the records that joining devices need, drains the queue, and then reads the service's ids
 * back. For a night, prepareLeagueNightShare queues once and then drains in a loop until a shared
 * id appears, a row is refused or the patience runs out. For a tournament, uploadPlayers makes at
 * most two passes, and prepareTournamentPlayers then insists on a shared id for each player.
 * tournamentRequest does not touch the queue and calls the service directly.
 */
const PATIENCE = 45_000;
/**
 * Milliseconds between two drains: the short pause while the number of waiting rows falls, the
 * long one when it did not.
 */
const PAUSES = { moving: 350, stuck: 750 };

/** Answers the local ids of the night and its players. */
function queueNight(night: NightRecord): Set<Id> {
  const players = new Set(playersOfNight(night));
  for (const player of state.players) if (players.has(player.id)) queuePlayerUpload(player);
  const entity = ensureEntity(client.side.entities.nights, night.id);
  const view = nightView(night);
  // Only a night without a service id is queued as a whole, with the hash of the very view that
  // goes into the row.
  if (!entity.canonicalId) {
    entity.hash = hashObject(view);
    enqueue('LEAGUE_NIGHT_UPSERT', night.id, view);
  }
  const { participantIds } = view;
  // The participants are queued on every call, even for a night that the service already knows.
  enqueue('LEAGUE_NIGHT_PARTICIPANTS', night.id, { participantIds }, uploadsOf(participantIds));
  saveSide();
  // Rows are later matched by local id, so the night's own id joins those of its players.
  return players.add(night.id);
}

/** A send that got no answer is tried again. */
const isRefused = ({ state: rowState, error }: SyncOperation) =>
  rowState === 'CONFLICT' || (rowState === 'FAILED' && (error?.status ?? 500) < 500);

const signedOut = () => failure('Sign in as the host to share this League Night.', 'signed_out');

/**
 * The session and the connection are checked before sharing is switched on, so a call that fails
 * there leaves the night as it was.
 */
function nightToShare(nightId: Id): NightRecord {
  if (!apiReady()) throw signedOut();
  if (!deviceOnline()) throw failure('Connect the host device to the internet, then try again.', 'offline');
  if (nightById(nightId)?.scoringLocation === 'device') runtime().enableNightSharing?.(nightId);
  // Looked up again so that the checks below see the record as the call above left it.
  const night = nightById(nightId);
  if (!night || night.mode === 'casual' || night.vqRemoteOnly) {
    throw failure('This League Night is no longer available on this device.', 'league_night_not_found');
  }
  return night;
}

/**
 * A failed row with status 404 ends the sharing, while one with 503 does not. Without a status it
 * counts as 500 and may be tried again. A conflict ends it whatever its status.
 */
function expectNotRefused(rows: SyncOperation[]): void {
  const refused = rows.find(isRefused);
  if (!refused) return;
  const { message, code, status } = refused.error ?? {};
  throw failure(message || 'Could not publish the League Night.', code || 'share_failed', status ?? undefined);
}

/** Answers the night's id on the service. */
export async function prepareLeagueNightShare(nightId: Id): Promise<Id> {
  const ids = queueNight(nightToShare(nightId));
  const waiting = () => unsentRows().filter(row => ids.has(row.localId));
  const current = guard();
  const deadline = clock.steady() + PATIENCE;
  // With infinity to compare against, the first pass always counts as moving.
  let left = Number.POSITIVE_INFINITY;
  // The deadline is looked at only between passes, so a slow drain can run past it.
  while (clock.steady() < deadline) {
    await drainQueue();
    // Checked straight after the wait, so that no id is answered for a session that changed
    // meanwhile.
    if (!current()) throw signedOut();
    const sharedId = sharedNightId(nightId);
    // The id is looked for before the refusals: once the night has one, a refused player does not
    // stop the sharing.
    if (sharedId) return sharedId;
    const rows = waiting();
    expectNotRefused(rows);
    // When 5 waiting rows become 3 the next drain follows after 350 ms; if 3 are still there after
    // it, the pause is 750 ms.
    const pause = rows.length < left ? PAUSES.moving : PAUSES.stuck;
    left = rows.length;
    await new Promise(resolve => setTimeout(resolve, pause));
  }
  const message = waiting().length
    ? 'The League Night is still syncing its players. Keep this screen open and try again if it does not finish.'
    : 'The League Night could not be published. Your local night is unchanged.';
  throw failure(message, 'share_incomplete');
}

/** Sends those of the players whom the league does not know yet. */
export async function uploadPlayers(ids: readonly PlayerId[]): Promise<void> {
  // Worked out afresh at each use, so a second pass queues only those who still have no shared id.
  const unknown = () => state.players.filter(({ id }) => ids.includes(id) && !sharedPlayerId(id));
  // A pass that is under way may have begun without them.
  for (let passes = 0; passes < 2 && unknown().length; passes += 1) {
    for (const player of unknown()) queuePlayerUpload(player);
    saveSide();
    await drainQueue();
  }
}

export async function prepareTournamentPlayers(ids: PlayerId[]) {
  if (!apiReady() || m31BoardSession()) throw new Error('Sign in as the host first.');
  const players = ids.map(id => state.players.find(player => player.id === id));
  // One missing player stops the call before anything is queued.
  if (!players.every(player => player !== undefined)) throw new Error('Tournament player is missing.');
  await uploadPlayers(ids);
  return players.map(({ id, displayName, realName }) => {
    // uploadPlayers returns normally even when some players did not get through, so each id is
    // checked here.
    const organizationPlayerId = sharedPlayerId(id);
    if (!organizationPlayerId) throw new Error('Tournament players are still syncing. Retry after sync finishes.');
    return { id, displayName: displayName || realName || id, organizationPlayerId };
  });
}

/**
 * Allows an empty tail, an id of lowercase hex digits and hyphens, or such an id with one listed
 * action: "ab-12/reveal" passes, "ab-12/edit" does not.
 */
const TOURNAMENT_ACTION = /^([0-9a-f-]+(\/(record|join-access|reveal|revoke-access|cancel))?)?$/;

export async function tournamentRequest<Answer = JsonRecord>(
  tail = '',
  method = 'GET',
  body?: unknown,
): Promise<Answer> {
  if (m31BoardSession()) throw new Error('Host account required.');
  if (!activeOrg()) throw new Error('Sign in as the host first.');
  if (!TOURNAMENT_ACTION.test(tail)) throw new Error('Invalid tournament action.');
  return send(method, tail ? `tournaments/${tail}` : 'tournaments', body ?? undefined);
}
