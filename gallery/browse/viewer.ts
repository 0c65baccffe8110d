/** One photo at a time, in a modal dialog. It walks a copy of the list that it was opened from. */
import { announce } from '../../src/core/dom';
import { neighbour } from '../../src/core/neighbours';
import { layerClosed, layerOpened } from '../back';
import { attribution, type CopyKey, photoTitle, tr } from '../copy';
import { draw, part, setPart } from '../draw';
import { type GalleryPhoto, isShowable, safeMedia } from '../service';
import { lists, page } from '../state';
import { shownPhotos } from './grid';

export const EDIT_METADATA = 'vq-gallery-edit-metadata';
export const VIEWER_RESET = 'vq-gallery-viewer-reset';

const SHORTEST_SWIPE = 60;

export interface ViewerContext {
  generation: number;
  photoId: string | null;
  accountEpoch: number;
}

export type Navigation = (saved: boolean, keepEditing: boolean) => void;

const shown = {
  open: false,
  viewerItems: [] as GalleryPhoto[],
  viewerIndex: 0,
  viewerOpener: null as HTMLElement | null,
  viewerGeneration: 0,
  status: '' as CopyKey,
  /** The picture did not load. */
  broken: false,
};

const dialog = () => part<HTMLDialogElement>('viewer');

/** Every way of leaving a photo passes here, so that the editor can ask about unsaved changes. */
export function leavePhoto(action: Navigation, keepEditing = false): boolean {
  const editor = neighbour('VqGalleryMetadata');
  if (editor) return editor.guardNavigation(action, keepEditing);
  action(false, false);
  return true;
}

export const currentViewerItem = (): GalleryPhoto | null => shown.viewerItems[shown.viewerIndex] ?? null;

export const hasNext = (): boolean => shown.viewerIndex < shown.viewerItems.length - 1;

export const viewerContext = (): ViewerContext => ({
  generation: shown.viewerGeneration,
  photoId: currentViewerItem()?.id ?? null,
  accountEpoch: page.accountEpoch,
});

export function viewerContextMatches(noted?: ViewerContext): boolean {
  const { generation, photoId, accountEpoch } = viewerContext();
  return (
    shown.open && noted?.generation === generation && noted.photoId === photoId && noted.accountEpoch === accountEpoch
  );
}

export function renderViewer(): void {
  const photo = shown.open ? currentViewerItem() : null;
  const image = part<HTMLImageElement>('viewer-image');
  const source = photo && safeMedia(photo.imageUrl);
  if (!source) image.removeAttribute('src');
  else if (image.src !== source) image.src = source;
  image.alt = photo ? photoTitle(photo) : '';
  draw('viewer-caption', photo && shown.broken ? tr('viewError') : image.alt);
  draw('viewer-attribution', photo && attribution(photo));
  part('viewer-attribution').title = photo?.publishedAt ?? '';
  draw('viewer-status', photo && tr(shown.status));
  draw('viewer-count', photo && `${shown.viewerIndex + 1} / ${shown.viewerItems.length}`);
  setPart('viewer-edit', { hidden: photo?.canEditTags !== true });
  setPart('viewer-remove', { hidden: photo?.canDelete !== true, disabled: shown.status === 'removingPhoto' });
  setPart('previous', { disabled: !photo || shown.viewerIndex === 0 });
  setPart('next', { disabled: !photo || !hasNext() });
}

export function setViewerStatus(key: CopyKey): void {
  shown.status = key;
  renderViewer();
}

function showViewerPhoto(index: number): void {
  Object.assign(shown, {
    open: true,
    viewerIndex: index,
    status: '',
    broken: false,
    viewerGeneration: shown.viewerGeneration + 1,
  });
  renderViewer();
  if (dialog().open) return;
  dialog().showModal();
  // Back answers the question about unsaved changes first, as the native key does.
  layerOpened('viewer', () => neighbour('VqGalleryMetadata')?.dismissOverlay() ?? closeViewer());
  // On a button the arrow keys move nothing.
  dialog().focus();
}

/** False when the photo is not among them. */
function showAmong(photos: GalleryPhoto[], photoId: string): boolean {
  const index = photos.findIndex(photo => photo.id === photoId);
  if (index < 0) return false;
  if (shown.open && currentViewerItem()?.id === photoId) return true;
  shown.viewerItems = photos;
  showViewerPhoto(index);
  return true;
}

export function openViewer(photoId: string, opener: HTMLElement): void {
  shown.viewerOpener = opener;
  showAmong(shownPhotos(), photoId);
}

export const listedPhoto = (photoId: string): GalleryPhoto | undefined =>
  Object.values(lists)
    .flatMap(list => list.items)
    .find(photo => photo.id === photoId);

/** `kept` may have been listed on a page that is not loaded. */
export function openForEditing(photoId: string, kept?: GalleryPhoto): boolean {
  const held = [...(kept ? [kept] : []), ...lists.mine.items, ...lists.admin.items, ...lists.all.items].filter(
    isShowable,
  );
  const union = new Map(held.map(photo => [photo.id, photo]));
  return showAmong(shownPhotos(), photoId) || showAmong([...union.values()], photoId);
}

export function askForEditor(): void {
  const photo = currentViewerItem();
  if (photo?.canEditTags) announce(EDIT_METADATA, { photoId: photo.id, organizationId: photo.organizationId });
}

function moveViewerNow(delta: number, reopenEditor: boolean, expected?: ViewerContext): boolean {
  if (expected && !viewerContextMatches(expected)) return false;
  if (!shown.viewerItems[shown.viewerIndex + delta]) return false;
  showViewerPhoto(shown.viewerIndex + delta);
  if (reopenEditor) askForEditor();
  return true;
}

export function moveViewer(step: -1 | 1): void {
  // At either end nothing is left, so an open editor stays.
  if (!shown.viewerItems[shown.viewerIndex + step]) return;
  const wasEditing = neighbour('VqGalleryMetadata')?.isEditing() ?? false;
  leavePhoto((_saved, keepEditing) => moveViewerNow(step, wasEditing || keepEditing), true);
}

export const advanceAfterSave = (context: ViewerContext): boolean => moveViewerNow(1, true, context);

function shut(): void {
  shown.open = false;
  shown.viewerGeneration += 1;
  renderViewer();
  dialog().close();
  layerClosed('viewer');
  shown.viewerOpener?.focus();
  shown.viewerOpener = null;
}

/** True when it was open. It stays so while the editor asks about unsaved changes. */
export function closeViewer(): boolean {
  if (!shown.open) return false;
  leavePhoto(shut);
  return true;
}

export function clearViewer(): void {
  Object.assign(shown, { viewerItems: [], viewerIndex: 0, viewerOpener: null });
  shut();
  announce(VIEWER_RESET);
}

/** The photo in view stays in view; when it is gone, so is the viewer. */
export function changeViewerPhotos(change: (photos: GalleryPhoto[]) => GalleryPhoto[]): void {
  const shownId = currentViewerItem()?.id;
  shown.viewerItems = change(shown.viewerItems);
  shown.viewerIndex = shown.viewerItems.findIndex(photo => photo.id === shownId);
  if (shown.open && shown.viewerIndex < 0) clearViewer();
  else renderViewer();
}

export function swipeStep(dx: number, dy: number): -1 | 0 | 1 {
  if (Math.abs(dx) <= SHORTEST_SWIPE || Math.abs(dx) <= 1.5 * Math.abs(dy)) return 0;
  return dx < 0 ? 1 : -1;
}

function watchSwipes(image: HTMLElement): void {
  let start: Touch | undefined;
  const begin = ({ touches }: TouchEvent) => {
    start = touches.length === 1 ? touches[0] : undefined;
  };
  const end = ({ changedTouches }: TouchEvent) => {
    const last = changedTouches[0];
    const step = start && last && swipeStep(last.clientX - start.clientX, last.clientY - start.clientY);
    start = undefined;
    if (step) moveViewer(step);
  };
  image.addEventListener('touchstart', begin, { passive: true });
  image.addEventListener('touchend', end, { passive: true });
}

function hearKey(event: KeyboardEvent): void {
  const target = event.target as HTMLElement;
  if (!shown.open || event.isComposing || part<HTMLDialogElement>('unsaved').open) return;
  if (event.key === 'Escape') {
    event.preventDefault();
    closeViewer();
  }
  if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return;
  if (target.isContentEditable || target.closest('input, textarea, select, button, #gallery-editor')) return;
  event.preventDefault();
  moveViewer(event.key === 'ArrowLeft' ? -1 : 1);
}

export function watchViewer(): void {
  document.addEventListener('keydown', hearKey);
  watchSwipes(part('viewer-image'));
  part('viewer-image').addEventListener('error', () => {
    shown.broken = true;
    renderViewer();
  });
  dialog().addEventListener('cancel', event => {
    event.preventDefault();
    if (event.cancelable) closeViewer();
  });
  // A browser lets a page refuse its Back gesture only once, and then closes the dialog over unsaved changes.
  dialog().addEventListener('close', () => {
    if (!shown.open || dialog().open) return;
    dialog().showModal();
    closeViewer();
  });
}
