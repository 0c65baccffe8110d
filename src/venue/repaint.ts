/** Remote changes come every few seconds. They repaint the venue's card, never the page under a finger. */
import { onSetAside } from '../core/memory';
import { ops } from '../core/operations';
import { m22RefreshVenuePanel } from './panels/panel';
import { noticeDecided } from './play/decided';
import { vq37OpenPickup } from './play/pickup';

const REST = 180;
let timer: ReturnType<typeof setTimeout> | undefined;
onSetAside(() => {
  const own = timer;
  timer = undefined;
  return () => {
    timer = own;
  };
});

function paint(): void {
  if (ops.m22ScrollBusy()) return void m22RequestRemotePaint();
  m22RefreshVenuePanel();
  void vq37OpenPickup();
  noticeDecided();
}

/** A burst of requests paints once. */
export function m22RequestRemotePaint(): void {
  clearTimeout(timer);
  if (typeof document !== 'undefined') timer = setTimeout(paint, REST);
}
