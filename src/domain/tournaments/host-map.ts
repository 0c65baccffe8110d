/** The tournaments that this device has put on the service, by their local ids. */
import { store, storedRecord } from '../../core/storage';
import { state } from '../../data/document';
import type { Id, TournamentRecord } from '../../data/records';
import { change } from '../../data/save';
import { v35TournamentById } from './records';
import type { EventAnswer, LiveEvent } from './view/view';

const HOST_KEY = 'vq.tournament-access.host.v1';

interface HostEntry extends Pick<LiveEvent, 'eventId' | 'organizationId' | 'roster'> {
  /** Of the league's record with which this device's copy was last made one. A mere look never moves it. */
  revision?: number;
  /** What the record says there. A copy that says something else was changed here since. */
  said?: Said;
  observedRevision: number;
  revealed: number;
  /** An imported document may have the tournament as it was long ago, and is no copy to lead it on from. */
  documentId?: Id;
}

export interface Said extends Pick<TournamentRecord, 'name' | 'date'> {
  /** All of its words, in short. */
  all: string;
}

/** It is asked for each tournament in turn, and after some seasons it is long. */
let read = { text: '', map: {} as Record<Id, HostEntry> };

function hostMap(): Record<Id, HostEntry> {
  const text = store.getItem(HOST_KEY) ?? '';
  if (text !== read.text) read = { text, map: storedRecord<Record<Id, HostEntry>>(HOST_KEY) ?? {} };
  return read.map;
}

export function hostEntry(tournamentId: Id): HostEntry | undefined {
  const map = hostMap();
  const entry = Object.hasOwn(map, tournamentId) ? map[tournamentId] : undefined;
  return entry?.documentId === state.documentId ? entry : undefined;
}

/** The service was put back to an older copy: all that this device has counts as changed here since. */
export function forgetHostRevisions(): void {
  const entries = Object.entries(hostMap()).map(([id, entry]) => [id, { ...entry, revision: 0, said: undefined }]);
  if (entries.length) store.setItem(HOST_KEY, JSON.stringify(Object.fromEntries(entries)));
}

/** `told` comes with what makes this device's copy and the league's record one. The roster has this device's ids. */
export function vq65SaveHost(
  tournament: TournamentRecord | null | undefined,
  { event }: EventAnswer,
  written: boolean,
  told?: Pick<HostEntry, 'roster' | 'said'>,
): void {
  if (!tournament) return;
  const { eventId, organizationId, draw } = event;
  const before = hostEntry(tournament.id);
  const entry: HostEntry = {
    eventId,
    organizationId,
    roster: before?.roster ?? event.roster,
    revision: written ? event.revision : before?.revision,
    said: before?.said,
    ...told,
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
