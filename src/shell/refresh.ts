/** A redraw that nobody tapped for: it waits for finger, scroll, typing and dialog. */
import { onSetAside } from '../core/memory';
import { ops } from '../core/operations';
import { following } from '../data/disk/copies';
import { state } from '../data/document';
import { recoveryState } from '../data/recovery/recovery';
import { dialogClosedSteps } from '../page/dialog';
import { layerOpen } from '../page/focus';

declare module '../core/operations' {
  interface Operations {
    /** False when the page is drawn later, or not at all. */
    m22RefreshRemoteView(): boolean;
    /** A finger is down, or the page was touched or moving within the last so many milliseconds. */
    m22ScrollBusy(rest?: number): boolean;
  }
}

const REST = 180;
const FORMS = '#main form, [data-m15d-r3-league-shell]';
const WORK = `.v25-match-scorer, .scoring-mode, ${FORMS}`;
const TYPING = 'input, select, textarea, [contenteditable="true"]';

let wanted = false;
let touching = false;
let lastMove = -Infinity;
let timer: ReturnType<typeof setTimeout> | undefined;
onSetAside(() => {
  const own = { wanted, touching, lastMove, timer };
  [wanted, touching, lastMove, timer] = [false, false, -Infinity, undefined];
  return () => {
    ({ wanted, touching, lastMove, timer } = own);
  };
});

ops.m22ScrollBusy = (rest = REST) => touching || performance.now() - lastMove < rest;

const showsEntry = () => layerOpen() || Boolean(document.activeElement?.matches(TYPING));
const busy = () => ops.m22ScrollBusy() || showsEntry();

/** What somebody is in the middle of is left alone; the draw after their next tap shows what has come. */
const showsWork = () => Boolean(state.ui.nightMatchId || document.querySelector(WORK));

function attempt(): boolean {
  clearTimeout(timer);
  if (!wanted) return false;
  if (busy()) {
    timer = setTimeout(attempt, REST);
    return false;
  }
  wanted = false;
  if (showsWork()) return false;
  ops.renderApp();
  return true;
}

ops.m22RefreshRemoteView = function refresh(): boolean {
  wanted = true;
  return attempt();
};

/** Somebody who has just touched the page looks at it, and may go on. */
const LOOKS = 2000;
following.isLeft = () => !touching && performance.now() - lastMove > LOOKS;
following.isFree = () => !showsEntry() && !document.querySelector(FORMS) && !recoveryState().pending;

export function watchBusyHands(): void {
  const passive = { capture: true, passive: true };
  const touch = (down: boolean) => () => {
    touching = down;
    lastMove = performance.now();
  };
  document.addEventListener('pointerdown', touch(true), passive);
  document.addEventListener('pointerup', touch(false), passive);
  document.addEventListener('pointercancel', touch(false), passive);
  document.addEventListener(
    'scroll',
    () => {
      lastMove = performance.now();
    },
    passive,
  );
}

dialogClosedSteps.refresh = attempt;
