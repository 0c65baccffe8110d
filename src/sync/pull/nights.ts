/** A night of the league becomes, or updates, a night of this device. */
import { nowISO } from '../../core/clock';
import { neighbour } from '../../core/neighbours';
import type { Id, NightRecord, StateDocument } from '../../data/records';
import { concludeUnplayed } from '../../domain/nights/shared-night';
import type { RemoteNight } from '../backend/answers';
import { activeOrg, hasMet } from '../backend/session';
import { client } from '../memory';
import { dropRows, isNightRow, unsentRow } from '../queue/rows';
import { hashObject, isFinished, nightView } from '../queue/views';
import { assignChanged, localNightIdForCanonical, localPlayerIdForCanonical, newEntity } from '../side';

const LONGEST_NAME = 120;

function localIdOf(row: RemoteNight): Id {
  const { nights } = client.side.entities;
  const known =
    localNightIdForCanonical(row.id) ??
    Object.keys(nights).find(id => nights[id]!.clientId === row.clientLeagueNightId);
  if (known) return known;
  const id = `vqnight_${row.id}`;
  nights[id] = { ...newEntity(row.clientLeagueNightId), lastSeenAt: nowISO() };
  return id;
}

const remoteOnlyNight = (id: Id, { updatedAt }: RemoteNight) =>
  ({
    id,
    name: '',
    mode: 'league',
    season: null,
    boardNumber: 1,
    stage: 1,
    stagePlans: [],
    matches: [],
    tieGroups: [],
    results: null,
    createdAt: updatedAt || nowISO(),
    currentMatchId: null,
    vqRemoteOnly: true,
    vqPaused: false,
    vqConcluded: false,
  }) as unknown as NightRecord;

/** All that a night from another device takes from its row. */
function fromRow(night: NightRecord, row: RemoteNight): Partial<NightRecord> {
  const participantIds = (row.participantIds ?? []).map(localPlayerIdForCanonical).filter(id => id !== null);
  const nightType = row.nightType ?? (row.practiceNight ? 'practice' : 'league');
  return {
    ...(typeof row.name === 'string' && { name: row.name.trim().slice(0, LONGEST_NAME) }),
    ...((row.nightType || !night.vqConfigurationRevision) && {
      nightType,
      countsForSeason: nightType === 'league',
    }),
    date: row.leagueDate,
    registrationScopeKey: row.registrationScopeKey ?? null,
    participantIds,
    participants: participantIds.map((playerId, place) => ({
      id: `vqnp_${place}_${playerId}`,
      playerId,
      seatNumber: place + 1,
      boardNumber: 1,
    })),
  };
}

/** Whoever has changed something else of a night has neither ended it nor opened it again. */
function followStanding(night: NightRecord, row: RemoteNight): boolean {
  const edit = unsentRow('LEAGUE_NIGHT_UPSERT', night.id);
  if (!edit) return true;
  const { wasOver } = client.side.entities.nights[night.id]!;
  if ((edit.payload.status === 'complete') !== Boolean(wasOver)) return false;
  edit.payload.status = isFinished(row) ? 'complete' : 'open';
  return true;
}

/** Any device of the host may close a night or open it again. What this one has still to send of that holds. */
function takeStanding(night: NightRecord, row: RemoteNight): boolean {
  const status = row.status === 'cancelled' ? 'cancelled' : isFinished(row) ? 'complete' : 'active';
  if (status === night.status || (isFinished(night) && isFinished(row))) return false;
  if (status !== 'cancelled' && !((night.vqRemoteOnly || row.canManage) && followStanding(night, row))) return false;
  const completedAt = status === 'complete' ? night.completedAt || row.updatedAt || null : null;
  // Nobody changes a night that the league has closed.
  if (status === 'cancelled') dropRows(row => isNightRow(row) && row.localId === night.id);
  Object.assign(night, { status }, status !== 'cancelled' && { completedAt, results: null });
  return true;
}

function takeReset(copy: StateDocument, night: NightRecord, row: RemoteNight): boolean {
  const reset = row.canManage && neighbour('VqNightConfiguration')?.applyReset(copy, night, row.configuration);
  if (reset) dropRows(({ localId }) => localId === night.id || reset.has(localId));
  return Boolean(reset);
}

function takeConfiguration(copy: StateDocument, night: NightRecord, row: RemoteNight): boolean {
  const module = neighbour('VqNightConfiguration');
  if (!module || !row.canManage || !row.configuration) return false;
  const revision = Number(row.configurationRevision) || 0;
  return module.restore(night, row.configuration, localPlayerIdForCanonical, revision, league =>
    module.resolveLeague(copy, league, activeOrg()!.id),
  );
}

function takeLifecycle(night: NightRecord, row: RemoteNight): boolean {
  // A night that was concluded before it was shared is only "completed" to the service.
  const vqConcluded = Boolean(row.concluded || (night.vqConcluded && isFinished(row)));
  const vqPaused = Boolean(row.paused);
  const flagged = vqPaused !== Boolean(night.vqPaused) || vqConcluded !== Boolean(night.vqConcluded);
  if (flagged) Object.assign(night, { vqPaused, vqConcluded });
  if (!row.concluded) return flagged;
  return [flagged, assignChanged(night, { status: 'complete' }), concludeUnplayed(night)].includes(true);
}

/** Applies a row to a copy of the state document, and answers whether its night has changed. */
export function remoteNightToLocal(row: RemoteNight, copy: StateDocument): boolean {
  const id = localIdOf(row);
  const entity = client.side.entities.nights[id]!;
  const held = copy.nights.find(night => night.id === id);
  const revives = held?.status === 'cancelled' && row.status !== 'cancelled' && !row.configuration?.resetOperationId;
  const known = entity.revision ?? 0;
  // Only a copy that was put back can hold a night open that somebody has called off.
  const stays = revives && (hasMet() || row.revision === known);
  if (entity.removedAt || row.revision < known || stays) return false;
  Object.assign(entity, { canonicalId: row.id, revision: row.revision });

  const night = held ?? remoteOnlyNight(id, row);
  if (!held) copy.nights.push(night);
  // The reset comes first: it opens the night, which the row may have closed again since.
  const taken = [
    takeReset(copy, night, row),
    night.vqRemoteOnly && assignChanged(night, fromRow(night, row)),
    takeStanding(night, row),
    takeConfiguration(copy, night, row),
    takeLifecycle(night, row),
    // With its stages a host's device has all that it takes to run the night.
    night.vqRemoteOnly &&
      assignChanged(night, { vqSharedHost: Boolean(row.canManage && night.vqConfigurationRevision) }),
  ].includes(true);
  if (isFinished(night) === isFinished(row)) entity.wasOver = isFinished(row);
  // What came from the league is no change of this device's.
  if (taken && !unsentRow('LEAGUE_NIGHT_UPSERT', id)) entity.hash = hashObject(nightView(night));
  return taken;
}
