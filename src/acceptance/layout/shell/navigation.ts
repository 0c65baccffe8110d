/** Home, the header and the bar of the seven sections, and the swipe between them. */

import { $$ } from '../../../core/dom';
import { state } from '../../../data/document';
import { UI659_SECTIONS } from '../../../shell/navigation/sections';
import { find, goTo, has, tap } from '../../fixtures/hands';
import { each, same, withoutDrawing } from '../../fixtures/records';
import type { Check } from '../../runner';
import { allOf, once } from '../../runner';
import type { Size } from '../frame';
import { PHONE, PHONE_SIDEWAYS, TABLET, TABLET_UPRIGHT, withSafeArea } from '../frame';
import {
  boxOf,
  clearOfSafeAreas,
  every,
  holdsContent,
  inside,
  inViewport,
  inWidth,
  pageStandsStill,
  scrollersOf,
  styleOf,
  together,
  unclipped,
} from '../measures';
import { atHand, inColumns, inOneRow, lacking, oneScroller, onScreen, silentOn } from '../promises';
import { measured, pageScreen } from '../screens';

/**
 * Checks that the bar leads to each section without being rebuilt, that Home fits its frames, and
 * that a sideways stroke changes the page where it should. Checks made with `measured` or
 * `onScreen` pair a screen with measures. The walk and the strokes instead work on the live page
 * and on `state.ui.page`. The section checks read the record of the walk through `once`, so
 * reaching a section and keeping the bar are judged from the same taps.
 */
const home = pageScreen('home');
const EVERY_SIZE = [PHONE, PHONE_SIDEWAYS, TABLET_UPRIGHT, TABLET];
const TILES = '[data-open-category]';

/** One tap on each button of the bar; answers what stood in the page at each. */
function walkSections() {
  // Home comes first, and the buttons and the logo are gathered before any tap. Gathered inside
  // the loop, they would include freshly drawn replacements, and `kept` would prove nothing.
  goTo('home');
  const lasting = $$('#nav button, #app-header img');
  return UI659_SECTIONS.map(section => {
    tap(`[data-nav="${section}"]`);
    // The marked buttons must equal a list of one, so a mark left behind on the previous section
    // fails just as a missing one does.
    const marked = same(
      $$('#nav [aria-current]').map(button => button.dataset.nav),
      [section],
    );
    return {
      reached: state.ui.page === section && marked && has('#main h1'),
      kept: lasting.filter(part => part.isConnected),
    };
  });
}

/**
 * The walk follows whatever `UI659_SECTIONS` holds, so the count of seven is what notices a
 * section lost from that list.
 */
export const navigatesEverySection = (): boolean =>
  once(walkSections).length === 7 && each(once(walkSections), ({ reached }) => reached);

/** The same element, never one that is drawn anew. */
export const keptOnEverySection =
  (selector: string): Check =>
  () =>
    each(once(walkSections), ({ reached, kept }) => reached && kept.some(part => part.matches(selector)));

export const oneNavigation = allOf(
  navigatesEverySection,
  keptOnEverySection('#nav button'),
  onScreen(home, inOneRow('#nav button', 7)),
);

export const labelsFit = measured(home, every('#nav [class^="nav-label"]', holdsContent, inside('button')), EVERY_SIZE);

/**
 * One pixel of slack allows for fractional edges: in a body 390 pixels high, the lower edge of the
 * bar has to reach 389.
 */
export const barAtBottom = measured(
  home,
  every(
    '#nav',
    inViewport,
    bar => boxOf(bar).bottom >= bar.ownerDocument.body.clientHeight - 1 && boxOf(bar).height <= 44,
  ),
  [PHONE_SIDEWAYS, TABLET],
);

const clearOfRails = (selector: string) =>
  measured(home, every(selector, clearOfSafeAreas), [withSafeArea(PHONE), withSafeArea(PHONE_SIDEWAYS)]);
export const headerClearsRails = clearOfRails('#app-header button');
export const barClearsRails = clearOfRails('#nav button');

const homeIsOneScreen = together(oneScroller, atHand(TILES, 4), atHand('.ui657-home-empty button'));
export const homeFits = (...sizes: Size[]): Check => measured(home, homeIsOneScreen, sizes);

export const homeHasNoPages = allOf(
  homeFits(PHONE, TABLET),
  onScreen(home, lacking('[data-ui657-home-page], [data-ui657-home-switch]'), silentOn('1 / 2')),
);

export const titleFits = (selector: string, title: string, holder: string): Check =>
  measured(
    home,
    every(selector, shown => shown.textContent === title, inside(holder), holdsContent, unclipped),
    EVERY_SIZE,
  );

export const tileTitleFits = (family: string, title: string): Check =>
  titleFits(`[data-open-category="${family}"] strong`, title, TILES);

export const quickPlayIsSquare = measured(home, together(atHand(TILES, 4), inColumns(TILES, 2)), [PHONE, TABLET]);

const PRIMARY_PAGES = [...UI659_SECTIONS, 'games'].map(pageScreen);
export const nothingScrollsSideways = onScreen(PRIMARY_PAGES, pageStandsStill, every('#main > *', inWidth));
export const pagesHaveOneScroller = onScreen(PRIMARY_PAGES, oneScroller);

/** The body names who scrolls, and on an ordinary page that is the main region. */
export const scrollOwnerIsNamed = onScreen(UI659_SECTIONS.map(pageScreen), page => {
  const main = find('#main', page);
  // An empty list of scrollers passes the last test, so `overflowY` is what shows that the main
  // region can scroll at all.
  return (
    page.body.dataset.vqScrollOwner === 'page' &&
    styleOf(main).overflowY === 'auto' &&
    scrollersOf(page).every(region => region === main)
  );
});

interface Stroke {
  dx: number;
  dy?: number;
  /** What the finger comes down on. */
  on?: string;
  milliseconds?: number;
}

/** Where a stroke on a page leads. */
export function afterStroke(page: string, { dx, dy = 0, on = '#main', milliseconds = 200 }: Stroke): string {
  // Only the state is set and nothing is drawn, so `on` is looked up in whatever markup the page
  // holds at this moment.
  state.ui.page = page;
  const touched = find(on);
  const touch = (kind: string, x: number, y: number, timeStamp: number) => {
    const finger = {
      bubbles: true,
      isPrimary: true,
      pointerId: 1,
      pointerType: 'touch',
      clientX: 200 + x,
      clientY: 200 + y,
    };
    // The `timeStamp` of an event is read-only, so an own property covers it. A stroke can then
    // claim to last 200 milliseconds without any waiting.
    touched.dispatchEvent(Object.defineProperty(new PointerEvent(kind, finger), 'timeStamp', { value: timeStamp }));
  };
  withoutDrawing(() => {
    touch('pointerdown', 0, 0, 0);
    touch('pointerup', dx, dy, milliseconds);
  });
  return state.ui.page;
}

export const swipes =
  (dx: number, ...moves: [from: string, to: string][]): Check =>
  () =>
    each(moves, ([from, to]) => afterStroke(from, { dx }) === to);

/** Beside these, the same stroke does lead on. */
export const swipeSpares =
  (show: () => unknown, ...selectors: string[]): Check =>
  () => {
    // Has to run before the strokes, which look their selectors up in the page as it stands.
    show();
    return (
      each(selectors, on => afterStroke('players', { dx: -100, on }) === 'players') &&
      afterStroke('players', { dx: -100 }) !== 'players'
    );
  };
