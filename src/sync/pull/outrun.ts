/** Two devices changed one player, and the service took the quicker one's word. */
import { nameOf, state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { toast } from '../../page/toast';
import { client } from '../memory';
import { closeRow, isPlayerRow, unsentRows } from '../queue/rows';
import { saveSide } from '../side';
import { mergeRemoteIntoLocal } from './merge';

const playerRows = () => unsentRows().filter(isPlayerRow);

/** Those whose change here came too late, and is not sent again. */
export const outrunPlayers = (): PlayerId[] =>
  playerRows()
    .filter(({ state: rowState, error }) => rowState === 'CONFLICT' && error?.code === 'stale_revision')
    .map(row => row.localId);

function isListed(id: PlayerId): boolean {
  const { canonicalId, clientId } = client.side.entities.players[id]!;
  return client.side.remote.players.some(
    row => row.organizationPlayerId === canonicalId || row.clientPlayerId === clientId,
  );
}

/** With the roster as it was just read: what the league has made of them holds, and the person looks at them again. */
export function mergeRoster(): void {
  const textOf = (id: PlayerId) => JSON.stringify(state.players.find(player => player.id === id));
  const before = new Map(
    outrunPlayers()
      .filter(isListed)
      .map(id => [id, textOf(id)]),
  );
  for (const row of playerRows()) if (before.has(row.localId)) closeRow(row, 'superseded');
  mergeRemoteIntoLocal();
  if (!before.size) return;
  saveSide();
  const names = [...before].filter(([id, text]) => textOf(id) !== text).map(([id]) => nameOf(id));
  if (!names.length) return;
  const [were, them] = names.length > 1 ? ['were', 'them'] : ['was', 'it'];
  toast(`${names.join(', ')} ${were} changed on another device. Look at ${them} again.`, 'bust');
}
