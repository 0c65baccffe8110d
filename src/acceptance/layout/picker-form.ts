/** The picker's own form, in which practice and party games are set up: its steps scroll under a bar that stays. */

import { $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import { ui654EnsureSizes } from '../../setup/wizard/sides/rosters';
import { gameDate } from '../../setup/wizard/state';
import { showPickerStep, useCrowd } from '../fixtures/forms';
import { count, fill, find, has, tap } from '../fixtures/hands';
import { same, versionIsCurrent } from '../fixtures/records';
import { group, once } from '../runner';
import { longestOptions, probes } from '../setup/probes';
import { layOut, size, TABLET } from './frame';
import {
  allShown,
  apart,
  boxOf,
  every,
  pageStandsStill,
  reachable,
  scrollersOf,
  shown,
  together,
  unclipped,
  whole,
} from './measures';
import { ACTION_BAR, pickerScreen } from './promises';
import { type Measure, measured } from './screens';

const SMALL_PHONE = size(360, 640);

/** Nothing scrolls but this, if that; the last control in it can be reached. */
export const scrolledBy =
  (scroller: string, controls = `${scroller} :is(button, select, label):not(${ACTION_BAR})`): Measure =>
  page => {
    // Takes the last control that is really shown, leaving out the action bar, which stays put. If
    // there is none, the measure fails.
    const last = $$(controls, page).findLast(shown);
    // A page on which nothing scrolls passes the scroller test too, as long as the last control
    // can be reached.
    return (
      pageStandsStill(page) && scrollersOf(page).every(region => region.matches(scroller)) && last && reachable(last)
    );
  };

/** The form scrolls with the main region. */
export const formScrolls = together(scrolledBy('#main'), every(ACTION_BAR, whole));

export function sidesResizeAlone(): boolean {
  const players = useCrowd();
  showPickerStep(4, { sides: [players.slice(0, 2), players.slice(2, 3)] });
  // The sides start with 2 and 1 players. The first gains one and has 3; the second goes 1, 2, 3
  // and back to 2. A change that leaked into the other side would spoil [3, 2].
  tap(...['0|1', '1|1', '1|1', '1|-1'].map(change => `[data-ui6523-team-size-delta="${change}"]`));
  return same(
    [ui654EnsureSizes(), count('[data-hf-team-slot^="0|"]'), count('[data-hf-team-slot^="1|"]')],
    [[3, 2], 3, 2],
  );
}

const [LAST_OPTION, SOME_DAY] = ['#casual-date', '2026-09-01'];

/** The longest options of the form on a small phone: one is chosen, then the last is scrolled to and changed. */
function probeOptions() {
  longestOptions.draw();
  // An option not yet pressed is picked, so that finding it pressed later proves the tap took
  // effect.
  const { optionControl, optionValue } = find(
    '[data-casual-options]:not([hidden]) [data-option-control][aria-pressed="false"]',
  ).dataset;
  // The option is remembered by its data and not as an element, because the redraw below may
  // replace the button.
  const earlier = `[data-option-control="${optionControl}"][data-option-value="${optionValue}"]`;
  tap(earlier);
  fill(LAST_OPTION, SOME_DAY);
  // The redraw comes before the page is copied into the frame, so choice and date must survive it
  // to be found.
  ops.renderApp();
  const page = layOut(SMALL_PHONE);
  const [main, last] = [find('#main', page), find(LAST_OPTION, page)];
  // Returns where the region really stands, which the browser keeps within its range, and not what
  // was asked for.
  const scrollTo = (top: number) => {
    main.scrollTo({ top, behavior: 'instant' });
    return main.scrollTop;
  };
  const { clientHeight, scrollHeight, scrollTop: initial } = main;
  // With 900 pixels of content in a region of 500 the furthest scroll is 400; content that fits
  // gives 0 and not a negative number.
  const max = Math.max(0, scrollHeight - clientHeight);
  // The order of these entries matters, as they are worked out from top to bottom: the last option
  // is measured while the form is scrolled to its end, and backTop then scrolls it up again. kept
  // and modified look at the check's own page and state, where the taps were made.
  return {
    clientHeight,
    scrollHeight,
    initial,
    max,
    after: scrollTo(max),
    lastReachable: whole(last),
    noOverlap: boxOf(last).bottom <= boxOf(find('.m14-actions', page)).top + 1,
    backTop: scrollTo(0),
    kept: has(`${earlier}[aria-pressed="true"]`),
    modified: gameDate() === SOME_DAY,
  };
}

/**
 * The checks ask for several readings apiece, so the probe goes through once and they share one
 * set of measurements.
 */
export const fixtureProbe = () => once(probeOptions);

/**
 * A block of choices has to be free of clipping after scrolling, which is less than whole asks: it
 * need not fit the viewport or be met by a finger at its centre.
 */
const optionsFlow = measured(
  longestOptions,
  together(
    formScrolls,
    every('.ui657-step-panel .choices', choices => reachable(choices, unclipped)),
    page => apart(allShown('.ui657-step-panel button', page)),
  ),
  [SMALL_PHONE, TABLET],
);

/**
 * 04 and 08 rest on the same layout measure, while 05 and 06 read different parts of the same
 * probe.
 */
export const setupOptions = group('V6.5.14 SETUP OPTIONS ACCESSIBILITY HOTFIX', {
  '02 State version remains 11': versionIsCurrent,
  '03 Bounded setup fixture owns vertical overflow': probes.boundedSetupOverflow,
  '04 Setup scroll owner preserves intrinsic option flow': optionsFlow,
  '05 Last option is reachable above the fixed action bar': () =>
    fixtureProbe().lastReachable && fixtureProbe().noOverlap,
  '06 Last option remains modifiable after scrolling': () =>
    fixtureProbe().modified && fixtureProbe().kept && fixtureProbe().backTop === 0,
  '07 Step 4 retains deliberate contained roster scrolling': measured(pickerScreen(4), formScrolls),
  '08 Setup Step 2 uses intrinsic vertical flow without clipped option tracks': optionsFlow,
});
