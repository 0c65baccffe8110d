/** The pulled players and nights go into the state document. */
import { neighbour } from '../../core/neighbours';
import { activeOrg, hasMet } from '../backend/session';
import { client } from '../memory';
import { documentMark, runtime, withoutCapture } from '../runtime';
import { saveSideIf } from '../side';
import { remoteNightToLocal } from './nights';
import { playerIndex, remotePlayerToLocal } from './players';

/** All that a merge depends on; with the same again it would change nothing, and the document is not copied for it. */
function rosterNightMergeSignature(): string {
  const { remote, entities } = client.side;
  const links = Object.entries(entities.players).map(([id, { canonicalId, clientId }]) => [id, canonicalId, clientId]);
  const { authEpoch, queueGeneration } = client;
  return JSON.stringify([
    authEpoch,
    activeOrg()?.id,
    queueGeneration,
    documentMark(),
    remote.players,
    remote.leagueNights,
    links,
  ]);
}

const linksText = () => JSON.stringify([client.side.entities.players, client.side.entities.nights]);

/**
 * The one door into the document. Before a device has met its league it would take a night of an imported backup for
 * another one than the league's, so only their meeting itself opens the door then.
 */
export function mergeRemoteIntoLocal(isOpen = hasMet()): void {
  const { remote, entities } = client.side;
  neighbour('VqMatchWorkspace')?.retainPlayers(activeOrg()?.id, remote.players);
  if (!isOpen || rosterNightMergeSignature() === client.mergedRosterNightSignature) return;
  const copy = runtime().getState();
  const links = linksText();
  const index = playerIndex(copy.players, entities.players);
  const changed = [
    ...remote.players.map(row => remotePlayerToLocal(row, copy, index)),
    ...remote.leagueNights.map(row => remoteNightToLocal(row, copy)),
  ].includes(true);
  if (changed) withoutCapture(() => runtime().applySharedData(copy));
  saveSideIf(changed || linksText() !== links);
  client.mergedRosterNightSignature = rosterNightMergeSignature();
}
