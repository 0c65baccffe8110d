/** The way between the photos and the upload form, which keeps its selection meanwhile. */
import { layerClosed, layerOpened } from '../back';
import { setDrawer } from '../browse/filters';
import { clearViewer, leavePhoto } from '../browse/viewer';
import { part, setPart } from '../draw';
import { takesUploads } from '../service';
import { upload } from './queue';
import { uploadStatus } from './screen';

let browseScroll = 0;

export const isUploadView = (): boolean => !part('upload-view').hidden;

function showView(uploads: boolean, scroll: number): void {
  setPart('upload-view', { hidden: !uploads });
  for (const name of ['head', 'browse-view']) setPart(name, { hidden: uploads });
  part(uploads ? 'upload-title' : 'title').focus({ preventScroll: true });
  window.scrollTo(0, scroll);
  if (uploads) layerOpened('upload', backToGallery);
  else layerClosed('upload');
}

/** True when it opened at once; the editor may have to ask first. */
export function showUploadView(): boolean {
  if (!takesUploads()) return false;
  return leavePhoto(() => {
    clearViewer();
    setDrawer(false);
    if (!isUploadView()) browseScroll = window.scrollY;
    showView(true, 0);
  });
}

/** True when the upload view was open, also when a running upload keeps it so. */
export function backToGallery(): boolean {
  if (!isUploadView()) return false;
  if (upload.uploading) uploadStatus('finishUploadFirst');
  else showView(false, browseScroll);
  return true;
}
