/** A bracket is wider than a phone: it can be fitted, zoomed and swiped inside its viewer. */

import { onClick } from '../../../core/controls';
import { $, $$, oncePerFrame } from '../../../core/dom';
import { html, type Markup } from '../../../core/markup';
import { rememberedMap } from '../../../core/memory';
import { vq65Text } from '../../../page/bilingual';
import { fold, pressed } from '../../../page/kit';

/**
 * Shows a bracket in a viewer that can fit it to the screen, zoom it and scroll it. The zoom of
 * each bracket is kept in a map outside the page, because the markup always starts at 100% and is
 * replaced on a redraw. A tool button changes that stored view and then sizes its viewer; after a
 * redraw or a change of window size, every viewer is sized again from the stored views.
 */
const SCALE = { least: 0.05, most: 1.5, step: 1.25 };
/**
 * The height a fitted bracket may take: in a window 800 pixels high it is 520, in one of 200 it is
 * 180 and not 130.
 */
const FIT = { leastHeight: 180, shareOfWindow: 0.65 };
const VIEWER = '.vq69-bracket-view';

interface BracketView {
  fit: boolean;
  /** While `fit` is on, the one that was last worked out. */
  scale: number;
}

/** By the tournament's id and the bracket's place on its page; kept until the page is closed. */
const bracketViews = rememberedMap<string, BracketView>();

export const bracketViewer = (bracket: Markup): Markup => html`
  <section class="vq69-bracket-view">
    ${fold(
      vq65Text('Bracket view', '对阵图视图'),
      html`
        <div class="bracket-tools" role="group" aria-label="${vq65Text('Bracket view', '对阵图视图')}">
          <button type="button" data-vq69-fit ${pressed(false)}>${vq65Text('Fit bracket', '查看完整对阵图')}</button>
          <button type="button" data-vq69-minus aria-label="${vq65Text('Zoom out', '缩小')}">−</button>
          <output aria-live="polite">100%</output>
          <button type="button" data-vq69-plus aria-label="${vq65Text('Zoom in', '放大')}">+</button>
          <button type="button" data-vq69-reset>${vq65Text('Normal size', '正常大小')}</button>
        </div>
        <p class="note">${vq65Text('Fit to see every round. Zoom in and swipe to read the matches.', '缩小查看所有轮次，放大并滑动查看比赛详情。')}</p>`,
      html`data-fold="bracket view"`,
    )}
    <div class="bracket-viewport" role="region" tabindex="0" aria-label="${vq65Text('Scrollable knockout bracket', '可滚动的淘汰赛对阵图')}">
      <div class="bracket-space"><div class="bracket-canvas">${bracket}</div></div>
    </div>
  </section>`;

/**
 * Finds the view by position among all viewers on the page, not by element, so a redrawn bracket
 * gets its old zoom back. If the order of brackets in a tournament changes, the zooms stay with
 * the positions.
 */
function viewOf(viewer: HTMLElement): BracketView {
  const id = viewer.closest<HTMLElement>('[data-tournament]')?.dataset.tournament || 'tournament';
  const key = `${id}:${$$(VIEWER).indexOf(viewer)}`;
  if (!bracketViews.has(key)) bracketViews.set(key, { fit: false, scale: 1 });
  return bracketViews.get(key)!;
}

function vq69SizeBracket(viewer: HTMLElement): void {
  const part = <Part extends HTMLElement>(selector: string) => $<Part>(selector, viewer)!;
  const canvas = part('.bracket-canvas');
  // Offset sizes ignore the CSS transform, so these are the unscaled ones even when the canvas is
  // already zoomed. Measured with the transform, each pass would shrink the bracket further.
  const { offsetWidth: width, offsetHeight: height } = canvas;
  const room = viewer.clientWidth;
  // An element that is not laid out measures 0. Dividing by that would store a useless scale, so
  // the view is left untouched.
  if (!width || !height || !room) return;
  const view = viewOf(viewer);
  const roomHigh = Math.max(FIT.leastHeight, FIT.shareOfWindow * window.innerHeight);
  // The tighter of width and height wins, and a small bracket is not enlarged. A canvas of 1200 by
  // 600 in a room of 360 by 520 gives the least of 1, 0.3 and 0.87, so 30%.
  if (view.fit) view.scale = Math.min(1, room / width, roomHigh / height);
  const { fit, scale } = view;
  const scaledHeight = Math.ceil(height * scale);
  canvas.style.transform = `scale(${scale})`;
  // A transform does not change the room an element takes up. The wrapper gets the scaled size, so
  // that scrolling ends where the visible bracket ends.
  Object.assign(part('.bracket-space').style, { width: `${Math.ceil(width * scale)}px`, height: `${scaledHeight}px` });
  part('.bracket-viewport').style.height = `${scaledHeight + 2}px`;
  part('output').textContent = `${Math.round(scale * 100)}%`;
  part('[data-vq69-fit]').setAttribute('aria-pressed', String(fit));
  part<HTMLButtonElement>('[data-vq69-minus]').disabled = scale <= SCALE.least;
  part<HTMLButtonElement>('[data-vq69-plus]').disabled = scale >= SCALE.most;
}

/** Gives every bracket on the page the zoom that it was left at. */
export const vq69EnhanceBrackets = (): void => $$(VIEWER).forEach(vq69SizeBracket);

export const watchBracketRoom = (): void => window.addEventListener('resize', oncePerFrame(vq69EnhanceBrackets));

function tool(control: string, next: (scale: number) => BracketView, toFirstRound = false): void {
  onClick(control, (_value, button) => {
    const viewer = button.closest<HTMLElement>(VIEWER)!;
    const view = viewOf(viewer);
    // Changed in place, because the map holds this same object.
    Object.assign(view, next(view.scale));
    vq69SizeBracket(viewer);
    if (toFirstRound) $('.bracket-viewport', viewer)!.scrollLeft = 0;
  });
}

// The scale passed on here is replaced as soon as the bracket is sized. Being stored, the fitted
// value is also where the next zoom starts: from 30%, one step in gives 37.5%, shown as 38%.
tool('data-vq69-fit', scale => ({ fit: true, scale }), true);
tool('data-vq69-reset', () => ({ fit: false, scale: 1 }), true);
tool('data-vq69-minus', scale => ({ fit: false, scale: Math.max(SCALE.least, scale / SCALE.step) }));
// The limit cuts the last step short: 100%, 125%, then 150% instead of 156%.
tool('data-vq69-plus', scale => ({ fit: false, scale: Math.min(SCALE.most, scale * SCALE.step) }));
