/** The drawn page at another size, at once: a copy of it in a frame that nobody sees. */
import { $$ } from '../../core/dom';
import { attributesOf, setAttributes } from '../harness/page';
import { atEndOfRun, once } from '../runner';

export interface Size {
  width: number;
  height: number;
  /** How far the system's bars and cut-outs reach in from every edge. */
  safeArea?: number;
}

export const size = (width: number, height: number): Size => ({ width, height });
export const PHONE = size(390, 844);
export const PHONE_SIDEWAYS = size(844, 390);
export const TABLET_UPRIGHT = size(800, 1280);
export const TABLET = size(1280, 800);
export const withSafeArea = (plain: Size): Size => ({ ...plain, safeArea: 30 });

/** The page as a check has left it, to be laid out at any size. */
export interface Drawing {
  marks: [string, string][];
  body: Node;
}

export const drawing = (): Drawing => ({
  marks: attributesOf(document.documentElement),
  body: document.body,
});

/** It stands beside the body, which every check replaces. */
function openFrame(): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position: fixed; top: 0; left: -10000px; border: 0; max-width: none';
  document.documentElement.append(frame);
  atEndOfRun(() => frame.remove());
  const page = frame.contentDocument!;
  // Without a doctype it would be laid out by the rules of old browsers.
  page.write('<!doctype html><html><head></head><body></body></html>');
  page.close();
  page.head.append(...$$('style', document.head).map(sheet => page.importNode(sheet, true)));
  // Long lists draw a card only once it has been scrolled to, which takes a frame that never comes here.
  page.head.insertAdjacentHTML('beforeend', '<style>* { content-visibility: visible }</style>');
  return frame;
}

const framesOfRun = () => new Map<string, HTMLIFrameElement>();

/** One for phones and one for tablets, in each orientation: to open a frame is dear, and so is to turn it. */
function frameOf({ width, height }: Size): Document {
  const [frames, kind] = [once(framesOfRun), String([width >= height, Math.min(width, height) < 600])];
  if (!frames.has(kind)) frames.set(kind, openFrame());
  const frame = frames.get(kind)!;
  Object.assign(frame.style, { width: `${width}px`, height: `${height}px` });
  return frame.contentDocument!;
}

/** What the page's scripts would have measured in a window of this size. */
function markSize(page: Document, { width, height, safeArea = 0 }: Size): void {
  const { dataset, style } = page.documentElement;
  const orientation = width >= height ? 'landscape' : 'portrait';
  Object.assign(dataset, { interactionOrientation: orientation, scorerOrientation: orientation });
  style.setProperty('--ui657-client-width', `${width}px`);
  for (const name of ['--ui657-client-height', '--vq-tablet-height']) style.setProperty(name, `${height}px`);
  for (const edge of ['top', 'right', 'bottom', 'left']) style.setProperty(`--vq-safe-${edge}`, `${safeArea}px`);
  for (const wrap of $$('.vq46-dialog-viewport', page)) {
    wrap.style.setProperty('--vq46-dialog-height', `${height}px`);
    wrap.style.setProperty('--vq46-dialog-top', '0px');
  }
}

/** A screen that is asked at one size after the other stays in its frame. */
const shownIn = new WeakMap<Document, Drawing>();

/** The frame's document, good until the next call. Its controls do nothing: tap the check's own page. */
export function layOut(at: Size, drawn: Drawing = drawing()): Document {
  const page = frameOf(at);
  setAttributes(page.documentElement, drawn.marks);
  if (shownIn.get(page) !== drawn) page.body.replaceWith(page.importNode(drawn.body, true));
  shownIn.set(page, drawn);
  page.body.style.removeProperty('display');
  markSize(page, at);
  // What fades or slides in is measured where it comes to rest.
  for (const animation of page.getAnimations()) animation.cancel();
  return page;
}
