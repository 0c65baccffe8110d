/** Asks for the tags that the destination album offers. Only the latest question counts. */
import { path } from '../../src/core/paths';
import { type Failure, manager, offeredTags, type TagOptions } from '../service';
import { galleryConfig, isCurrent } from './queue';
import { renderQueue } from './screen';
import { noUploadTags, uploadTags } from './tag-choices';

/**
 * Loads the destination's tags into `uploadTags` and redraws before and after each request. Every
 * load, reset and keystroke raises `uploadTagGeneration`, and a reply is taken only if the number
 * and the publisher are still those it started with.
 */
const SEARCH_PAUSE = 250;

let uploadTagGeneration = 0;
let searching: ReturnType<typeof setTimeout> | undefined;

export function resetUploadTags(): void {
  uploadTagGeneration += 1;
  clearTimeout(searching);
  Object.assign(uploadTags, noUploadTags());
}

function takeOptions(reply: TagOptions, isFirstUnfiltered: boolean): void {
  const { choices, selected } = uploadTags;
  // Only a reply that holds everything can tell that a chosen tag is gone.
  if (isFirstUnfiltered && !reply.nextPlayerCursor) choices.clear();
  for (const tag of offeredTags(reply)) choices.set(tag.key, tag);
  // Runs after the new tags are in, or a tag that is still offered would lose its tick.
  for (const key of selected) if (!choices.has(key)) selected.delete(key);
  Object.assign(uploadTags, { nextCursor: reply.nextPlayerCursor ?? '', status: '' });
  uploadTags.pageCount += 1;
}

/** With a cursor the players of that page are added to those held. */
export async function loadUploadTagOptions(term = '', cursor = ''): Promise<void> {
  const publisher = galleryConfig();
  // Guests have no album, so they end here without a request.
  if (!publisher.albumId) {
    resetUploadTags();
    return renderQueue();
  }
  const generation = ++uploadTagGeneration;
  const isWanted = () => generation === uploadTagGeneration && isCurrent(publisher);
  if (!cursor) {
    // Chosen tags stay held through a new search; otherwise a filtered reply without them would
    // untick them.
    const choices = new Map([...uploadTags.choices].filter(([key]) => uploadTags.selected.has(key)));
    Object.assign(uploadTags, { choices, searchTerm: term, nextCursor: '', pageCount: 0 });
  }
  uploadTags.status = 'working';
  renderQueue();
  // A single letter is not sent: "a" asks for the unfiltered list, and the reply is treated as
  // such.
  const narrowing = (term.length >= 2 ? path`&q=${term}` : '') + (cursor && path`&after=${cursor}`);
  try {
    const reply = await manager<TagOptions>(path`/upload-tag-options?albumId=${publisher.albumId}` + narrowing);
    if (isWanted()) takeOptions(reply, !narrowing);
  } catch (error) {
    if (isWanted()) uploadTags.status = (error as Failure).status === 403 ? 'noAccess' : 'requestFailed';
  }
  renderQueue();
}

export function searchUploadTags(typed: string): void {
  clearTimeout(searching);
  // Drops the reply to a running request at once, not only after the pause of 250 ms.
  uploadTagGeneration += 1;
  uploadTags.typed = typed;
  renderQueue();
  searching = setTimeout(() => void loadUploadTagOptions(typed.trim()), SEARCH_PAUSE);
}
