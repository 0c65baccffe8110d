/** A new roster changes both documents, together or not at all; and what is left to do when even that failed. */
import { nowISO, uuid } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { store } from '../../core/storage';
import { state } from '../../data/document';
import { STORAGE_KEY, SYNC_KEY } from '../../data/keys';
import type { Id } from '../../data/records';
import type { RosterChoice } from '../../data/roster-refresh/journal';
import { save } from '../../data/save';
import type { RemotePlayer } from '../backend/answers';
import { factsOf, failure } from '../backend/failure';
import { client, repaint, syncPlaces } from '../memory';
import { runtime, withoutCapture } from '../runtime';
import { checkPendingStorageRecovery, loadSide, saveSide, saveWaitingSide } from '../side';
import { planRosterRefresh } from './plan';

export function rosterRequestId(): Id {
  if (typeof globalThis.crypto?.getRandomValues === 'function') return uuid();
  throw failure('Secure roster freshness verification is unavailable.', 'roster_freshness_unavailable');
}

function pause(reason: string): void {
  Object.assign(client, { recoveryError: reason, sideStorageBlocked: true });
  repaint();
  queueMicrotask(() => syncPlaces.openRosterRecovery());
}

/** The commit compares stored texts, so nothing may be in memory only. */
function writeWhatWaits(): void {
  if (store.getItem(STORAGE_KEY) !== JSON.stringify(state)) save();
  saveWaitingSide();
  if (store.getItem(SYNC_KEY) === null) saveSide();
}

/** False when the roster is drawn later, or not at all. */
export function showRoster(): boolean {
  try {
    return runtime().renderRosterView();
  } catch {
    return false;
  }
}

interface NewRoster {
  rows: unknown;
  snapshot: JsonRecord & { organizationId: Id; requestId: Id };
  /** The rows come from the service, and become its copy here. */
  pulled: boolean;
  /** What the status says when the storage is left half written. */
  pausedText: string;
}

export function commitRoster({ rows, snapshot, pulled, pausedText }: NewRoster) {
  const { organizationId, requestId } = snapshot;
  writeWhatWaits();
  const { players, entities, counts } = planRosterRefresh(rows, state, organizationId);
  const { side } = client;
  // Whoever has signed in chooses the league. Where the roster finds no room, the snapshot still tells of a mere visit.
  if (!side.boundOrganizationId && !side.boundAccountId) {
    Object.assign(side, { boundOrganizationId: organizationId, lastRosterSnapshot: snapshot });
    saveSide();
  }
  const next = {
    ...side,
    revision: side.revision + 1,
    entities: { ...side.entities, players: entities },
    remote: pulled ? { ...side.remote, players: rows as RemotePlayer[] } : side.remote,
    lastRosterRefreshAt: nowISO(),
    lastRosterSnapshot: snapshot,
  };
  const texts = {
    expectedState: JSON.stringify(state),
    expectedSideRaw: store.getItem(SYNC_KEY),
    nextSideRaw: JSON.stringify(next),
  };
  try {
    withoutCapture(() => runtime().commitRosterRefresh({ players, ...texts, requestId, organizationId }));
  } catch (error) {
    if (factsOf(error).code === 'roster_storage_recovery_required') pause(pausedText);
    throw error;
  }
  client.side = loadSide();
  return { organizationId, ...counts, committed: true, viewRefreshed: showRoster() };
}

export const FROM_WORKSPACES = 'retained-device-roster';

/** Gives the device's own roster the players that it has received in its workspaces. */
export function restoreRetainedPlayers(): void {
  const workspace = neighbour('VqMatchWorkspace');
  if (!workspace || workspace.active || client.recoveryError || client.sideStorageBlocked) return;
  // The league has still to say which of them an imported document has, and brings the others itself.
  if (client.side.boundAccountId && client.side.unrecognised) return;
  const { leagues, removed } = workspace.retainedPlayers();
  const organizationId = client.side.boundOrganizationId ?? Object.keys(leagues)[0];
  if (!organizationId) return;
  const rows = Object.values(leagues[organizationId] ?? {}).filter(row => !removed[row.organizationPlayerId]);
  const { imported, updated } = planRosterRefresh(rows, state, organizationId).counts;
  if (!imported && !updated) return;
  const snapshot = { version: 2, organizationId, requestId: rosterRequestId(), source: FROM_WORKSPACES };
  commitRoster({ rows, snapshot, pulled: false, pausedText: 'Roster storage needs recovery.' });
}

export const inspectRosterRecovery = () => runtime().inspectRosterRecovery(clone(client.side));

export function resolveRosterRecovery(choice: RosterChoice) {
  try {
    const outcome = withoutCapture(() => runtime().resolveRosterRecovery(choice, clone(client.side)));
    Object.assign(client, { side: loadSide(), sideStorageBlocked: false });
    checkPendingStorageRecovery();
    return outcome;
  } catch (error) {
    client.recoveryError = 'Roster recovery remains paused. Both saved copies are kept.';
    client.sideStorageBlocked = true;
    throw error;
  } finally {
    repaint();
  }
}
