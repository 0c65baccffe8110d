/** Sends the queue, one photo at a time, and tells each row what became of it. */
import { uuid } from '../../src/core/clock';
import { announce } from '../../src/core/dom';
import { loadAdmin, loadMy, loadPublic } from '../browse/loading';
import type { CopyKey } from '../copy';
import { type Failure, manager, request } from '../service';
import { page, sameAccount, workspace } from '../state';
import {
  type Attempt,
  galleryConfig,
  hexOf,
  isCurrent,
  LONGEST_CAPTION,
  mayGoNow,
  type Publisher,
  releaseFile,
  rowsIn,
  type UploadQueueItem,
  upload,
} from './queue';
import { renderQueue, uploadStatus } from './screen';
import { uploadTags } from './tag-choices';

/**
 * Takes one snapshot of the publisher and of the rows to send, refuses through `obstacle` if
 * anything stands in the way, and then sends the rows strictly one after another. Each row is
 * changed in place, and its answer of true or false decides whether the next one is tried.
 * `upload.uploading` locks the queue for that time. Only after the lock is released are the lists
 * loaded again and the new photo ids announced.
 */
export const UPLOAD_BATCH = 'vq-gallery-upload-batch';

const MESSAGES: Record<string, CopyKey> = {
  upload_in_progress: 'uploadPending',
  upload_conflict: 'uploadConflict',
  upload_status_unknown: 'uploadUnknown',
  photo_decode_failed: 'photoInvalid',
  photo_type_required: 'photoInvalid',
  photo_invalid: 'photoInvalid',
  photo_too_large: 'photoInvalid',
};

/**
 * The caption is copied here, so a later change of the draft does not reach a row that was already
 * sent. 32 random bytes give a token of 64 hex digits.
 */
const newAttempt = ({ captionDraft }: UploadQueueItem, tagKeys: string[]): Attempt => ({
  requestId: uuid(),
  uploadToken: hexOf(crypto.getRandomValues(new Uint8Array(32))),
  caption: captionDraft.trim(),
  tagKeys,
});

/**
 * A guest's form ends with the photo, caption and the two ids; tags and album go along only for an
 * account.
 */
function send(file: File, attempt: Attempt, { mode, albumId }: Publisher): Promise<{ photoId: string }> {
  const body = new FormData();
  body.set('photo', file);
  for (const name of ['caption', 'requestId', 'uploadToken'] as const) body.set(name, attempt[name]);
  if (mode === 'guest') return request('/public-photos', { method: 'POST', body });
  body.set('tagKeys', JSON.stringify(attempt.tagKeys));
  body.set('newTags', '[]');
  body.set('albumId', albumId);
  return manager('/photos', 'POST', body);
}

/** The state comes from the code, the message from the status first. Answers whether the batch goes on. */
function markFailed(row: UploadQueueItem, { status, code = '' }: Failure, { mode }: Publisher): boolean {
  // An unknown row is not found by `rowsIn('failed')`, so a retry passes over it.
  row.state = code === 'upload_status_unknown' || code === 'upload_conflict' ? 'unknown' : 'failed';
  // Status 429 wins over any code; a code without an entry, or none at all, becomes `uploadRetry`.
  row.error = status === 429 ? 'uploadLimit' : (MESSAGES[code] ?? 'uploadRetry');
  if (row.state === 'unknown' || code === 'upload_in_progress') return false;
  // For a guest the next row is tried even after a 500 or a lost connection; for an account either
  // one ends the batch.
  if (mode === 'guest') return true;
  if (status === 401 || status === 403) upload.queueNotice = 'accountChanged';
  else if (!status || status >= 500) row.error = 'uploadRetry';
  else return true;
  return false;
}

/** Answers whether the batch goes on. */
async function publishRow(row: UploadQueueItem, batch: Publisher, tagKeys: string[]): Promise<boolean> {
  if (!isCurrent(batch)) {
    upload.queueNotice ||= 'accountChanged';
    return false;
  }
  // Must come before the attempt is made, because a row without one counts as never sent. The copy
  // keeps `adoptQueue`, which writes into selections, from altering the batch itself.
  if (!row.attempt) row.selection = { ...batch };
  // A retry keeps the first attempt, with its ids, caption and tags, and ignores the `tagKeys`
  // handed in now.
  row.attempt ??= newAttempt(row, tagKeys);
  Object.assign(row, { state: 'uploading', error: '' });
  renderQueue();
  // A change of account marks the row as unknown, and no reply may say otherwise.
  const isSame = sameAccount();
  try {
    const { photoId } = await send(row.file!, row.attempt, batch);
    if (row.state !== 'uploading') return false;
    Object.assign(row, { state: 'success', photoId });
    releaseFile(row);
    return true;
  } catch (error) {
    if (isSame()) return markFailed(row, error as Failure, batch);
    // The one who comes back can send it again: the service knows a repeat.
    if (row.state === 'uploading') Object.assign(row, { state: 'failed', error: 'uploadRetry' });
    return false;
  }
}

function obstacle(rows: UploadQueueItem[], { mode, albumId }: Publisher): CopyKey {
  // `every` is true for an empty list, so without this line an empty batch would pass as ready.
  if (!rows.length) return 'selectFirst';
  // Whoever removes them instead of signing in again loses their captions.
  if (!rows.every(mayGoNow)) return page.awaited ? 'expiredKept' : 'accountChanged';
  if (mode === 'account' && !albumId) return 'chooseDestination';
  return rows.some(row => row.captionDraft.trim().length > LONGEST_CAPTION) ? 'captionLong' : '';
}

async function showPublished(photoIds: string[], { mode, albumId }: Publisher, isSame: () => boolean): Promise<void> {
  page.selectedAlbum = '';
  await loadPublic();
  // The photos are published, whether or not these lists can be had now.
  if (mode === 'account' && isSame()) await loadMy(0).catch(() => {});
  if (workspace.siteAdmin) await loadAdmin(0).catch(() => {});
  if (mode !== 'account' || !isSame()) return;
  const organizationId = workspace.manageAlbums.find(album => album.id === albumId)?.organization_id ?? '';
  announce(UPLOAD_BATCH, { photoIds, organizationId });
}

export async function publishQueue(retry = false): Promise<void> {
  if (upload.uploading) return;
  // Nothing is awaited between the check of `uploading` and its setting, so a second call cannot
  // slip in.
  const [batch, isSame, rows] = [galleryConfig(), sameAccount(), rowsIn(retry ? 'failed' : 'queued')];
  const refusal = obstacle(rows, batch);
  if (refusal) return uploadStatus(refusal);
  // A copy, since the chosen tags can change or be reset while the batch runs.
  const tagKeys = batch.mode === 'account' ? [...uploadTags.selected] : [];
  Object.assign(upload, { uploading: true, queueNotice: '' });
  try {
    // Rows after a break keep their state: if the third of five gets a 500 in account mode, the
    // last two stay queued.
    for (const row of rows) if (!(await publishRow(row, batch, tagKeys))) break;
  } finally {
    upload.uploading = false;
    if (upload.queueNotice === 'finishUploadFirst') upload.queueNotice = '';
    renderQueue();
  }
  // Counts this batch alone, not photos published earlier that still stand in the queue.
  const photoIds = rows.filter(row => row.state === 'success').map(row => row.photoId);
  if (photoIds.length) await showPublished(photoIds, batch, isSame);
}
