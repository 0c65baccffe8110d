/** What the page has to know of the device it runs on. */
import { oncePerFrame } from '../core/dom';

/** Whether the page runs in the web view of an Android app. */
export function vqIsAndroidShell(userAgent: string, scheme: string): boolean {
  if (!/Android/i.test(userAgent)) return false;
  const marks = [/VqNativeProject\//i, /; *wv\)/i, /Version\/4\.0.*Chrome\/.*Mobile Safari/];
  return scheme === 'file:' || marks.some(mark => mark.test(userAgent));
}

export function markDevice(): void {
  const { userAgent } = navigator;
  const { classList } = document.documentElement;
  classList.toggle('vq-native-project', /VqNativeProject\//i.test(userAgent));
  classList.toggle('android-webview', vqIsAndroidShell(userAgent, location.protocol));
}

const ACTIVE_COLUMN = '.roster-strip ~ .m13-target-board .m13-column.active';
const ACTIVE_CARD = `.m28-large-roster :is(.roster-strip > *, .m13-competitor, .m15c-player-card).active,
  :is(.m15c-half-players, .challenge-players) > .active`;
const STRIP_MARGIN = 12;

/** Keeps the thrower's card, and column of marks, in view when the players no longer fit side by side. */
export function showActiveCard(): void {
  document.querySelector(ACTIVE_COLUMN)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const card = document.querySelector<HTMLElement>(ACTIVE_CARD);
  const strip = card?.parentElement;
  if (!card || !strip) return;
  const [cardBox, stripBox] = [card.getBoundingClientRect(), strip.getBoundingClientRect()];
  if (cardBox.left >= stripBox.left && cardBox.right <= stripBox.right) return;
  strip.scrollLeft = Math.max(0, strip.scrollLeft + cardBox.left - stripBox.left - STRIP_MARGIN);
}

let visibleHeight = 0;

/** Follows the on-screen keyboard and rotation, but not pinch zoom. */
function measureHeight(): void {
  const viewport = window.visualViewport;
  const zoomed = !viewport || Math.abs(viewport.scale - 1) > 0.01;
  const height = Math.round(zoomed ? window.innerHeight : Math.min(window.innerHeight, viewport.height));
  if (height <= 0 || height === visibleHeight) return;
  visibleHeight = height;
  document.documentElement.style.setProperty('--vq-tablet-height', `${height}px`);
}

export function watchHeight(): void {
  const later = oncePerFrame(measureHeight);
  window.addEventListener('resize', later);
  window.addEventListener('orientationchange', later);
  window.visualViewport?.addEventListener('resize', later);
  measureHeight();
}

export const tabletFit = {
  version: 'V6.5.30',
  viewport: () => ({
    width: window.innerWidth,
    height: window.innerHeight,
    contentHeight: visibleHeight,
    scale: window.visualViewport?.scale ?? 1,
  }),
};
