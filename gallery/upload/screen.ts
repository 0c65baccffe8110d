/** The upload form, drawn from the queue. */
import { flag, html, type Markup } from '../../src/core/markup';
import { VqWebsiteSession } from '../../src/identity/session';
import { field, options, tickBox } from '../../src/page/kit';
import { type CopyKey, tr } from '../copy';
import { draw, setPart } from '../draw';
import { inLanguage } from '../site/language';
import { type Album, seasonsOf, workspace } from '../state';
import {
  destinations,
  inAccountMode,
  LONGEST_CAPTION,
  rowsIn,
  type UploadQueueItem,
  unresolvedUpload,
  upload,
} from './queue';
import { renderUploadTags } from './tag-choices';

/**
 * Draws the whole upload form anew from the queue, the workspace and the session each time
 * `renderQueue` is called. The helpers only turn that state into markup and change nothing, so
 * whoever alters a row or the lock has to call `renderQueue` afterwards to make it visible.
 * `uploadStatus` is the exception that writes: it stores a notice and then draws.
 */
const whileIdle = (): Markup => flag('disabled', upload.uploading);

const albumName = (album: Album): string => `${album.league_name} · ${album.season_label}`;

/** An album is made of a season, and the first of those begins with the league's first night. */
const mayHaveAlbum = () =>
  !workspace.organizations.length || workspace.organizations.some(league => seasonsOf(league).length);

/**
 * Guest mode is asked about before the album, because a signed-in person who publishes as a guest
 * may still have a destination set.
 */
function destinationLine(): string {
  const album = destinations().find(({ id }) => id === workspace.destination);
  if (!inAccountMode()) return tr('guestDestination');
  if (!album) return tr(mayHaveAlbum() ? 'noDestination' : 'noNightYet');
  return `${inLanguage('Publishing as ', '发布账户：')}${VqWebsiteSession.info()?.email} · ${albumName(album)}`;
}

function identityGroup(): Markup {
  const albums = destinations().map(album => [album.id, albumName(album)] as const);
  // While no destination is set, an empty option stands selected. Without it the browser would
  // show the first album as if it had been chosen.
  const chooser = html`
    <select id="gallery-album"${flag('disabled', upload.uploading || !inAccountMode())}>
      ${!workspace.destination && albums.length > 0 && html`<option value="" selected></option>`}
      ${options(albums, workspace.destination)}
    </select>`;
  const asAccount = html`<span data-gallery="publishAsAccount">${tr('publishAsAccount')}</span>`;
  return html`
    <legend data-gallery="uploadIdentity">${tr('uploadIdentity')}</legend>
    <p id="gallery-destination">${destinationLine()}</p>
    ${tickBox(asAccount, upload.asAccount, html`id="gallery-as-account"${whileIdle()}`)}
    ${field(tr('uploadDestination'), chooser)}
    ${renderUploadTags()}
    <p class="note" data-gallery="guestModeNote">${tr('guestModeNote')}</p>`;
}

/**
 * The fingerprint serves as the row's key in the markup; `chooseFiles` turns away a second file
 * with the same one, so it is unique within the queue.
 */
function queueRow(row: UploadQueueItem): Markup {
  const { fingerprint, state, preview, attempt } = row;
  const name = row.name ?? tr('previousAccount');
  // Once an attempt exists its caption is shown instead of the draft, since that is what a retry
  // sends. For the same reason only a queued row can be edited.
  const caption = html`
    <input type="text" data-upload-caption="${fingerprint}" maxlength="${LONGEST_CAPTION}"
      aria-label="${tr('captionEach')} ${name}" value="${attempt?.caption ?? row.captionDraft}"
      ${flag('disabled', upload.uploading || state !== 'queued')}>`;
  // Left out below for a row that is being sent or whose fate is unknown; on the other rows it is
  // merely disabled while a batch runs.
  const remove = html`
    <button type="button" data-upload-remove="${fingerprint}" aria-label="${tr('remove')} ${name}"${whileIdle()}>${tr('remove')}</button>`;
  // An error replaces the state's text. Without one the state's name is itself the copy key, so a
  // new state needs a text of its own.
  return html`
    <li class="upload-row" data-key="${fingerprint}" data-state="${state}">
      <div class="upload-preview">${preview && html`<img src="${preview}" alt="">`}</div>
      <div class="list-row-text">
        <strong>${name}</strong>
        <small>${tr(row.error || state)}</small>
        ${state === 'success' && html`<small>${tr('staysPublished')}</small>`}
      </div>
      ${field(tr('captionEach'), caption)}
      ${state !== 'uploading' && !unresolvedUpload(row) && remove}
    </li>`;
}

function queueArea(): Markup {
  const { uploadQueue } = upload;
  return html`
    <ul id="gallery-queue" aria-label="${tr('selection')}">
      ${uploadQueue.length ? uploadQueue.map(queueRow) : html`<li class="empty-state note" data-key="none">${tr('queueEmpty')}</li>`}
    </ul>`;
}

/**
 * The first button looks at queued rows alone. Failed ones have their own button, so a queue
 * holding nothing but failures leaves the first disabled and shows the second.
 */
const uploadActions = (): Markup => html`
  <button type="submit" class="primary" data-gallery="upload"
    ${flag('disabled', upload.uploading || !rowsIn('queued').length)}>${tr(upload.uploading ? 'uploading' : 'upload')}</button>
  <button type="button" id="gallery-retry-failed" data-gallery="retryFailed"
    ${flag('hidden', !rowsIn('failed').length)}${whileIdle()}>${tr('retryFailed')}</button>
  <button type="button" id="gallery-clear-done" data-gallery="clearDone"
    ${flag('hidden', !rowsIn('success').length)}${whileIdle()}>${tr('clearDone')}</button>`;

/**
 * Invalid and unknown rows count as failed, and the row being sent counts nowhere: two published,
 * one on its way and two queued give "2 published - 0 failed - 2 ready". The blank at the end
 * parts it from the notice that follows.
 */
function summary(): string {
  const [done, failed, ready] = [rowsIn('success'), rowsIn('failed', 'invalid', 'unknown'), rowsIn('queued')];
  if (!upload.uploadQueue.length) return '';
  return inLanguage(
    `${done.length} published - ${failed.length} failed - ${ready.length} ready. `,
    `${done.length} 已发布 - ${failed.length} 失败 - ${ready.length} 待发布. `,
  );
}

export function renderQueue(): void {
  const signedIn = VqWebsiteSession.isSignedIn();
  draw('upload-note', tr(inAccountMode() ? 'accountNote' : 'guestNote'));
  // Signed out, the group is both emptied and hidden, so no album chooser or tag box stays in the
  // page.
  draw('upload-identity', signedIn && identityGroup());
  setPart('upload-identity', { hidden: !signedIn });
  // Matches `chooseFiles`, which adds nothing more once an upload has begun.
  setPart('files', { disabled: upload.uploading });
  draw('queue-area', queueArea());
  draw('upload-actions', uploadActions());
  draw('upload-status', summary() + tr(upload.queueNotice));
}

/**
 * The notice is stored rather than only drawn, so it outlasts later redraws until another step
 * replaces or clears it.
 */
export function uploadStatus(notice: CopyKey): void {
  upload.queueNotice = notice;
  renderQueue();
}
