/** Browsing, managing and uploading as one page, and the record by which the native screen drives it. */
import { onClick } from '../src/core/controls';
import { ACCOUNT_CHANGE, VqWebsiteSession } from '../src/identity';
import { close, dialogPlaces } from '../src/identity/dialog';
import { expiredAccount } from '../src/identity/session';
import { askBeforeLeaving } from '../src/page/ask';
import { layerClosed, layerOpened, watchBack } from './back';
import './browse/controls';
import { renderBrowse } from './browse/filters';
import { renderItems } from './browse/grid';
import { applyMetadata, loadPublic, reloadCurrent } from './browse/loading';
import {
  advanceAfterSave,
  closeViewer,
  currentViewerItem,
  hasNext,
  openForEditing,
  renderViewer,
  viewerContext,
  viewerContextMatches,
  watchViewer,
} from './browse/viewer';
import { setPart } from './draw';
import { dropKeptEdits, hasUnsavedEdits } from './editor/editing';
import { labelPage } from './layout';
import { followAccount, renderManagement, resumeGallery } from './manage/workspace';
import { takesUploads } from './service';
import { LANGUAGE_CHANGE } from './site/language';
import { isDeleting, page, workspace } from './state';
import './upload/controls';
import { adoptQueue, hasPendingUploads, invalidateQueuedForAccountChange } from './upload/queue';
import { renderQueue } from './upload/screen';
import { resetUploadTags } from './upload/tags';
import { backToGallery, isUploadView, showUploadView } from './upload/view';

/**
 * Frozen, so that code which reaches it through `window` can call these functions but not replace
 * them.
 */
export const VqGallery = Object.freeze({
  ready: true,
  isDeleting,
  hasPendingUploads,
  closeViewer,
  openUpload: showUploadView,
  backToGallery,
  isUploadView,
  reload: reloadCurrent,
  openForEditing,
  hasNext,
  advanceAfterSave,
  applyMetadata,
  currentViewerItem,
  viewerContext,
  viewerContextMatches,
});

/**
 * Runs once at the start, as the first drawing, and again at each change of language. It redraws
 * from the state held and loads nothing.
 */
function localize(): void {
  labelPage();
  renderBrowse();
  renderItems();
  renderQueue();
  renderManagement();
  renderViewer();
}

function changeAccount(): void {
  // Has to be worked out before `awaited` is overwritten below. When the session of user u1
  // expires, `awaited` becomes u1; if the next account to sign in is u1 again, this is true.
  const isBack = page.awaited !== '' && page.awaited === VqWebsiteSession.info()?.userId;
  page.accountEpoch += 1;
  page.awaited = expiredAccount()?.userId ?? '';
  // The three outcomes: the awaited user is back and takes over the queue; a session has just
  // expired, and the queue and edits are left for its owner; or the account really changed, and
  // all that was prepared under the old one is dropped.
  if (isBack) adoptQueue();
  else if (!page.awaited) {
    invalidateQueuedForAccountChange();
    resetUploadTags();
    // Cleared here because `signedOut`, called through `followAccount`, keeps the destination on
    // purpose.
    workspace.destination = '';
    dropKeptEdits();
  }
  // The account is followed last, since that starts loading for the new one and reads the
  // destination settled above.
  renderQueue();
  followAccount();
}

export function startGallery(): void {
  const album = new URLSearchParams(location.search).get('album') ?? '';
  // Only a value in the form of a UUID is taken from the address; anything else leaves the
  // selection as it was. It must be set before `loadPublic` runs.
  if (/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(album)) page.selectedAlbum = album;
  watchViewer();
  window.addEventListener(ACCOUNT_CHANGE, changeAccount);
  window.addEventListener(LANGUAGE_CHANGE, localize);
  askBeforeLeaving(() => hasPendingUploads() || hasUnsavedEdits());
  localize();
  for (const name of ['open-upload', 'help']) setPart(name, { hidden: !takesUploads() });
  setPart('startup', { hidden: true });
  // Neither load is awaited, so the public photos and the account's workspace arrive in either
  // order, and the page is usable meanwhile.
  void loadPublic();
  if (VqWebsiteSession.isSignedIn()) void resumeGallery();
  if (location.hash === '#upload') showUploadView();
  watchBack();
}

// An open account dialog counts as a layer for the back handling, which is given `close` to shut
// it.
dialogPlaces.shown = isOpen => (isOpen ? layerOpened('account', close) : layerClosed('account'));

onClick('#gallery-open-upload', showUploadView);
onClick('#gallery-back', backToGallery);
