/** Keeps open dialogs inside the part of the screen that the on-screen keyboard leaves free. */
import { $$, oncePerFrame } from '../core/dom';

const WRAPS = [
  '#modal-root > .modal-wrap',
  '#p2-submodal-root.active > .p2-submodal-wrap',
  '[data-vq-sync-dialog]',
  '#m31-registration',
  '#m14-setup-preview-root',
].join(', ');

function update(): void {
  const wraps = $$(WRAPS);
  if (!wraps.length) return;
  const viewport = window.visualViewport;
  // Pinch zoom also shrinks the visual viewport, so from a 2% change in scale its numbers are
  // ignored and dialogs get the full window height.
  const unzoomed = !viewport?.scale || Math.abs(viewport.scale - 1) < 0.02;
  // With a window 800 high and a keyboard that leaves 480, the height becomes 480px; without
  // `visualViewport` it stays 800px.
  const visible = unzoomed ? Math.min(window.innerHeight, viewport?.height ?? window.innerHeight) : window.innerHeight;
  const top = unzoomed ? Math.max(0, viewport?.offsetTop ?? 0) : 0;
  const height = `${Math.max(1, visible)}px`;
  for (const wrap of wraps) {
    // Read before the new height is written. A viewport scroll that changes only the top leaves
    // this false, so the focused field isn't pulled back to the centre.
    const resized = wrap.style.getPropertyValue('--vq46-dialog-height') !== height;
    wrap.classList.add('vq46-dialog-viewport');
    wrap.style.setProperty('--vq46-dialog-height', height);
    wrap.style.setProperty('--vq46-dialog-top', `${top}px`);
    // The keyboard must not cover the field that it was opened for.
    const focused = document.activeElement;
    if (resized && wrap.contains(focused)) focused?.scrollIntoView({ block: 'center' });
  }
}

export const VqDialogViewport = Object.freeze({ update });

export function watchDialogViewport(): void {
  // Opening a dialog fires none of these events by itself, so `vqPrepareDialog` calls `update`
  // directly.
  const later = oncePerFrame(update);
  window.visualViewport?.addEventListener('resize', later, { passive: true });
  window.visualViewport?.addEventListener('scroll', later, { passive: true });
  window.addEventListener('resize', later, { passive: true });
  update();
}
