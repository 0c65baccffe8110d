/** The few things that most rows say of a screen, each as one measure. */

import { $$ } from '../../core/dom';
import type { PlayMode } from '../../data/records';
import { showPickerStep, useCrowd } from '../fixtures/forms';
import { showScorer } from '../fixtures/games';
import { find, tap } from '../fixtures/hands';
import { each } from '../fixtures/records';
import type { Check } from '../runner';
import {
  allShown,
  apart,
  boxOf,
  columnsOf,
  displayedParts,
  every,
  inWidth,
  pageStandsStill,
  reachable,
  scrollersOf,
  shown,
  together,
  whole,
} from './measures';
import type { Measure, Screen } from './screens';
import { measured, screen, shared } from './screens';

export const onScreen = (screens: Screen | Screen[], ...measures: Measure[]): Check =>
  measured(screens, measures.length === 1 ? measures[0]! : together(...measures));

/** Something of each kind is shown. */
export const offering =
  (...selectors: string[]) =>
  (page: Document): boolean =>
    each(selectors, selector => $$(selector, page).some(shown));

export const lacking =
  (selector: string) =>
  (page: Document): boolean =>
    !$$(selector, page).some(shown);

/** The texts that can be seen there. */
export const shownText = (root: Element): string =>
  [root, ...displayedParts(root)]
    .filter(element => [...element.childNodes].some(node => node.nodeType === Node.TEXT_NODE && node.nodeValue!.trim()))
    .filter(element => shown(element))
    .map(element => element.textContent!.replace(/\s+/g, ' '))
    .join('\n');

export const saying =
  (...texts: string[]) =>
  (page: Document): boolean => {
    const said = shownText(page.body);
    return texts.every(text => said.includes(text));
  };

export const silentOn =
  (text: string): Measure =>
  page =>
    !find('#main', page).textContent!.includes(text);

/** As the page stands. */
export const atHand =
  (selector: string, wanted?: number): Measure =>
  page => {
    const parts = allShown(selector, page);
    return each(parts, whole) && apart(parts) && parts.length === (wanted ?? parts.length);
  };

/** After scrolling, if need be. */
export const usable = (selector: string): Measure => every(selector, inWidth, element => reachable(element));

export const inColumns =
  (selector: string, wanted: number): Measure =>
  page =>
    columnsOf(allShown(selector, page)) === wanted;

export const inOneRow =
  (selector: string, wanted: number): Measure =>
  page => {
    const tops = allShown(selector, page).map(element => Math.round(boxOf(element).top));
    return tops.length === wanted && new Set(tops).size === 1 && atHand(selector)(page);
  };

const CONTROLS = '#main :is(button, select, summary, label):not(.m14-actions *)';

/** Root and body stand still, one region at most scrolls, and the last control can be reached. */
export const oneScroller: Measure = page => {
  const last = $$(CONTROLS, page).findLast(shown);
  return pageStandsStill(page) && scrollersOf(page).length <= 1 && last && reachable(last);
};

export const ACTION_BAR = '.m14-actions button';

/** The same of a form, whose action bar stays where it is. */
export const fixedFrame = together(oneScroller, atHand(ACTION_BAR));

/** A step of the picker's own form for a practice game, with thirty players: all chosen, or two sides of three. */
export function pickerScreen(step: number, mode: PlayMode = 'individual'): Screen {
  return shared(`picker, step ${step}, ${mode}`, () => {
    const players = useCrowd();
    showPickerStep(step, mode === 'teams' ? { sides: [players.slice(0, 3), players.slice(3, 6)] } : { players });
  });
}

export const optionsDrawer = screen(() => {
  showScorer('x01-501');
  tap('.ui6512-options-button');
});
