/*
 * Removes a photo from the service and then from everything on the page that shows or counts it,
 * without loading the lists again. A request first passes through `leavePhoto`, and only then asks
 * for confirmation and deletes. Time may pass at each step, so the account and the viewer are
 * compared with those of the click. `page.deletingPhotoId` allows one deletion at a time.
 */
import { path } from '../../src/core/paths';
import { askToConfirm } from '../../src/page/ask';
import { uncount } from '../browse/filters';
import { clearRefusal, renderItems, setStatus } from '../browse/grid';
import { changeViewerPhotos, leavePhoto, setViewerStatus, viewerContext, viewerContextMatches } from '../browse/viewer';
import { type CopyKey, tr } from '../copy';
import { type Failure, type GalleryPhoto, manager } from '../service';
import { isDeleting, lists, page, sameAccount } from '../state';
import { setManageStatus } from './workspace';

const REFUSALS: Record<number, CopyKey> = { 401: 'removeExpired', 403: 'removeDenied', 404: 'removeMissing' };

function forgetPhoto(removed: GalleryPhoto): void {
  const without = (photos: GalleryPhoto[]) => photos.filter(photo => photo.id !== removed.id);
  // Looked up before the lists are filtered; afterwards the photo would never be found.
  const wasListed = lists.all.items.some(photo => photo.id === removed.id);
  uncount(removed, wasListed);
  // Only the service knows whether it was on a page that is not loaded.
  lists.all.stale ||= !wasListed && lists.all.hasMore;
  for (const list of Object.values(lists)) list.items = without(list.items);
  lists.mine.shifted = lists.admin.shifted = true;
  changeViewerPhotos(without);
  clearRefusal();
  renderItems();
}

async function deletePhoto(photo: GalleryPhoto, inViewer: () => boolean, isSame: () => boolean): Promise<void> {
  if (isDeleting() || !askToConfirm(tr('confirmDelete')) || !isSame()) return;
  page.deletingPhotoId = photo.id;
  if (inViewer()) setViewerStatus('removingPhoto');
  try {
    await manager(path`/photos/${photo.id}`, 'DELETE');
    if (!isSame()) return;
    forgetPhoto(photo);
    setManageStatus('photoDeleted');
  } catch (error) {
    // A refusal is told where the user is now: in the viewer if it still shows the same photo,
    // otherwise above the grid.
    const tell = inViewer() ? setViewerStatus : setStatus;
    if (isSame()) tell(REFUSALS[(error as Failure).status ?? 0] ?? 'removeFailed');
  } finally {
    page.deletingPhotoId = '';
  }
}

export function requestDelete(photo: GalleryPhoto | null, fromViewer: boolean): void {
  if (isDeleting() || photo?.canDelete !== true) return;
  // Taken at the click, to be compared when the callback runs.
  const [context, isSame] = [viewerContext(), sameAccount()];
  const inViewer = () => fromViewer && viewerContextMatches(context);
  leavePhoto(() => {
    if (isSame() && (!fromViewer || inViewer())) void deletePhoto(photo, inViewer, isSame);
  });
}
