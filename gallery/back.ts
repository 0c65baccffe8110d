/**
 * A phone's Back closes what lies over the photos, and leaves the gallery only when nothing does. As long as a layer is
 * open, the browser's history holds one entry for Back to take.
 */

/** How each open layer is closed, the topmost last. */
const layers = new Map<string, () => unknown>();
/** The entry is on its way out, and would take a new one along. */
let leaving = false;

const holdsEntry = (): boolean => history.state?.galleryTagDialog === true;

function follow(): void {
  if (leaving || holdsEntry() === layers.size > 0) return;
  leaving = holdsEntry();
  if (leaving) history.back();
  else history.pushState({ galleryTagDialog: true }, '');
}

export function layerOpened(name: string, close: () => unknown): void {
  layers.set(name, close);
  follow();
}

export function layerClosed(name: string): void {
  layers.delete(name);
  follow();
}

export function watchBack(): void {
  // The entry leaves a moment after its layer has closed, when the page may have moved on.
  history.scrollRestoration = 'manual';
  window.addEventListener('popstate', () => {
    if (!leaving) [...layers.values()].at(-1)?.();
    leaving = false;
    follow();
  });
  // A page that was loaded anew over an open layer still has its entry.
  follow();
}
