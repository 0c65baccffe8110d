/** A redraw that nobody tapped for: it waits for finger, scroll, typing and dialog. */
import { ops } from '../core/operations';
import { dialogClosedSteps } from '../page/dialog';
import { layerOpen } from '../page/focus';

const REST = 400;
const TYPING = 'input, select, textarea, [contenteditable="true"]';

let wanted = false;
let touching = false;
let lastScroll = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

const busy = () =>
  touching || layerOpen() || Boolean(document.activeElement?.matches(TYPING)) || performance.now() - lastScroll < REST;

function attempt(): void {
  clearTimeout(timer);
  if (!wanted) return;
  if (busy()) {
    timer = setTimeout(attempt, REST);
    return;
  }
  wanted = false;
  ops.renderApp();
}

export function refresh(): void {
  wanted = true;
  attempt();
}

export function watchBusyHands(): void {
  const passive = { capture: true, passive: true };
  const touch = (down: boolean) => () => {
    touching = down;
  };
  document.addEventListener('pointerdown', touch(true), passive);
  document.addEventListener('pointerup', touch(false), passive);
  document.addEventListener('pointercancel', touch(false), passive);
  document.addEventListener(
    'scroll',
    () => {
      lastScroll = performance.now();
    },
    passive,
  );
}

dialogClosedSteps.refresh = attempt;
