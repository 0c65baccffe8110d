/** The tournaments that this device has put on the service, by their local ids. */
import { store, storedRecord } from '../../core/storage';
import { state } from '../../data/document';
import type { Id, TournamentRecord } from '../../data/records';
import { change } from '../../data/save';
import { v35TournamentById } from './records';
import type { EventAnswer, LiveEvent } from './view/view';

const HOST_KEY = 'vq.tournament-access.host.v1';

interface HostEntry extends Pick<LiveEvent, 'eventId' | 'organizationId' | 'roster'> {
  /** Of this device's own last write. A read never moves it, or another host's change would be overwritten unseen. */
  revision?: number;
  observedRevision: number;
  revealed: number;
  /** An imported document may have the tournament as it was long ago, and is no copy to lead it on from. */
  documentId?: Id;
}

const hostMap = () => storedRecord<Record<Id, HostEntry>>(HOST_KEY) ?? {};

export function hostEntry(tournamentId: Id): HostEntry | undefined {
  const map = hostMap();
  const entry = Object.hasOwn(map, tournamentId) ? map[tournamentId] : undefined;
  return entry?.documentId === state.documentId ? entry : undefined;
}

/** The service was put back to an older copy: whatever this device has written goes up again, on whatever is there. */
export function forgetHostRevisions(): void {
  const entries = Object.entries(hostMap()).map(([id, entry]) => [
    id,
    entry.revision ? { ...entry, revision: 0 } : entry,
  ]);
  if (entries.length) store.setItem(HOST_KEY, JSON.stringify(Object.fromEntries(entries)));
}

export function vq65SaveHost(
  tournament: TournamentRecord | null | undefined,
  { event }: EventAnswer,
  written: boolean,
): void {
  if (!tournament) return;
  const { eventId, organizationId, roster, draw } = event;
  const revision = written ? event.revision : hostEntry(tournament.id)?.revision;
  const entry = {
    eventId,
    organizationId,
    roster,
    revision,
    observedRevision: event.revision,
    revealed: draw.revealed,
    documentId: state.documentId,
  };
  store.setItem(HOST_KEY, JSON.stringify({ ...hostMap(), [tournament.id]: entry }));
  // On whichever of the host's devices it was ended, it is over here.
  const here = event.status === 'cancelled' && v35TournamentById(tournament.id);
  if (here && here.status !== 'cancelled' && here.status !== 'completed')
    change(() => Object.assign(here, { status: 'cancelled' }));
}
