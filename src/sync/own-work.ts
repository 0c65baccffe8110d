/** A device changes its league: it hosts its first one, or serves another for an evening and comes home. */
import { state } from '../data/document';
import type { Id } from '../data/records';
import { client } from './memory';
import { takeNoEdits } from './queue/replaced';
import { dropRows, isPlayerRow, isResult, queueRows } from './queue/rows';
import type { SyncEntity } from './records';
import { emptyRemote, entityMaps } from './side';

const unlinked = <Entity extends SyncEntity>(map: Record<Id, Entity>) =>
  Object.fromEntries(Object.entries(map).filter(([, { canonicalId }]) => !canonicalId)) as Record<Id, Entity>;

/** What one league has told of its players and nights must not be taken for another's. A match is played in one alone. */
function forgetLinks(): void {
  const { side } = client;
  const { players, nights } = side.entities;
  side.entities = entityMaps({ ...side.entities, players: unlinked(players), nights: unlinked(nights) });
  side.remote = emptyRemote();
}

/** The players of a league that was only visited hold nobody back who hosts another one, or lends it the device. */
export function leaveVisitedLeague(): void {
  const { side } = client;
  if (!side.boundAccountId && side.lastRosterSnapshot?.source) side.boundOrganizationId = null;
}

/** The caller binds the device, and saves. */
export function enterFirstLeague(): void {
  const { players } = client.side.entities;
  forgetLinks();
  dropRows(row => isPlayerRow(row) && Boolean(players[row.localId]?.canonicalId));
  // It may be the very league whose players this device has from a visit.
  const hasVisitors = state.players.some(player => player.vqOrganizationPlayerId);
  if (hasVisitors && !client.side.unrecognised) takeNoEdits(state);
}

/** Nothing of the device's own is sent, counted or waited for while it scores for somebody else. */
export function layOwnWorkAside(organizationId: Id): void {
  const { side } = client;
  const { boundAccountId, boundOrganizationId, documentId, entities } = side;
  const isElsewhere = boundOrganizationId !== organizationId;
  const { players, nights } = entities;
  const bindings = { boundAccountId, boundOrganizationId, documentId };
  side.ownWork = { queue: queueRows(), ...bindings, ...(isElsewhere && { players, nights }) };
  side.queue = [];
  if (isElsewhere) forgetLinks();
  client.queueGeneration += 1;
}

/** The device is again what it was before. */
export function takeUpOwnWork(): void {
  const { side } = client;
  if (!side.ownWork) return;
  const { queue, players, nights, ...bindings } = side.ownWork;
  const left = queueRows();
  Object.assign(side, bindings, { queue, lastError: null });
  if (players && nights) {
    side.entities = entityMaps({ ...side.entities, players, nights });
    // Its own league would refuse them, and hold its nights back for them.
    side.leftResults = [...(side.leftResults ?? []), ...left.filter(row => isResult(row) && row.state !== 'SYNCED')];
  } else queue.push(...left);
  delete side.ownWork;
  client.queueGeneration += 1;
}
