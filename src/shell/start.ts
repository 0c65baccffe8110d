/** What the shell starts once the document is there. */

import { startControls } from '../core/controls';
import { oncePerFrame } from '../core/dom';
import { ops } from '../core/operations';
import { styleSheet } from '../core/styles';
import { following } from '../data/disk/copies';
import { leavePlay } from '../domain/open-play';
import { startBranding } from '../page/brand/loading';
import { watchDialogViewport } from '../page/dialog-viewport';
import { watchFingers } from '../page/pad-keys';
import { meanings } from '../page/second-tap';
import { collectRuntimeErrors } from './app-shell';
import hubs from './hubs/hubs.css?inline';
import { vqNavKey, watchHistory } from './navigation/history';
import { ui659WireSwipe } from './navigation/swipe';
import { watchScrolling } from './navigation/view-memory';
import { reportProblems } from './problems';
import { watchBusyHands } from './refresh';
import { applyScrollAuthority, refreshViewport } from './screen-marks';
import css from './shell.css?inline';

styleSheet('ui657-no-scroll-interaction-shell', 'shell', css);
styleSheet('vq-hubs-style', 'shell', hubs);

/** The marks follow the size, the orientation, and what a dialog or a script has put on the page without a draw. */
function watchPage(): void {
  const remark = oncePerFrame(() => void applyScrollAuthority());
  const measure = () => {
    refreshViewport();
    remark();
  };
  new MutationObserver(remark).observe(document.documentElement, { childList: true, subtree: true });
  window.addEventListener('resize', measure, { passive: true });
  window.addEventListener('orientationchange', measure, { passive: true });
  window.visualViewport?.addEventListener('resize', measure, { passive: true });
  Object.assign(document.documentElement.dataset, { vqShellContract: 'v6527', vqDensityContract: 'v6528' });
  refreshViewport();
}

const ROTATION_SETTLES = 120;

/** Turning the device can leave the window pushed up, and a scorer has no way to scroll it back. */
function watchRotation(): void {
  window.addEventListener('orientationchange', () => {
    if (document.body.classList.contains('scoring-mode')) setTimeout(() => window.scrollTo(0, 0), ROTATION_SETTLES);
  });
}

export function startShell(): void {
  collectRuntimeErrors();
  reportProblems();
  startControls();
  watchFingers();
  meanings.screen = vqNavKey;
  startBranding();
  watchHistory();
  watchScrolling();
  watchBusyHands();
  watchDialogViewport();
  watchPage();
  watchRotation();
  ui659WireSwipe();
}

/** The first draw of a document. A stored match that cannot be drawn must not lock anybody out: Home comes in its place. */
export function drawFirst(): void {
  try {
    ops.renderApp();
  } catch (error) {
    console.error(error);
    leavePlay({ page: 'home' });
    ops.renderApp();
  }
}

following.draw = drawFirst;
