/** The league's players come in pages, and by search. A failure leaves the choices that are known. */
import { path } from '../../src/core/paths';
import { manager, type TagOptions } from '../service';
import { type MetadataEditor, mergePlayers } from './record';
import { editor, renderEditor } from './screen';

const SEARCH_PAUSE = 220;

let searching: ReturnType<typeof setTimeout> | undefined;

/** Begins with the first page of a search, or with the page of the cursor. */
async function loadPlayers(record: MetadataEditor, term: string, firstCursor: string): Promise<void> {
  const { searchSequence } = record;
  const isLatest = () => editor.record === record && record.searchSequence === searchSequence;
  let cursor = firstCursor;
  do {
    const query = [cursor && path`after=${cursor}`, term && path`q=${term}`].filter(Boolean).join('&');
    const reply = await manager<TagOptions>(`${path`/photos/${record.ids[0]}/tag-options`}?${query}`).catch(() => null);
    if (!reply || editor.record !== record || (!cursor && !isLatest())) return;
    mergePlayers(record, reply.players);
    renderEditor();
    cursor = reply.nextPlayerCursor ?? '';
  } while (cursor && isLatest());
}

export async function loadRosterPages(record: MetadataEditor, cursor?: string | null): Promise<void> {
  if (cursor) await loadPlayers(record, '', cursor);
}

export function searchEditor(typed: string): void {
  const { record } = editor;
  editor.search = typed;
  renderEditor();
  clearTimeout(searching);
  searching = setTimeout(() => {
    const term = editor.search.trim();
    if (!record || editor.record !== record) return;
    record.searchSequence += 1;
    if (term.length >= 2) void loadPlayers(record, term, '');
  }, SEARCH_PAUSE);
}
