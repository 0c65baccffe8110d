/** Measurements for a harness, at the size of the real window. They judge nothing. */

import { M15D_R3_STEPS, m15dR3Ui } from '../../competition/night-setup/state';
import { $, $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { m14SetupUi } from '../../setup/draft/draft';
import { count, textsOf } from '../fixtures/hands';
import { m15dR3TestDraft, m15dR3WithState, m15dR4TeamDraft, planStages, useStageFixture } from '../fixtures/stages';
import { withLayout } from '../harness/page';
import { boxOf, inViewport } from '../layout/measures';
import { once } from '../runner';
import { stageStepsShared } from './stages';

/**
 * Draws the pages of a league night and reports where their parts lie, whether they fit the window
 * and what scrolls. Each measurement sets the state, renders, and reads the page straight
 * afterwards, because the next rendering replaces what was measured. The league snapshots run
 * inside `m15dR3WithState`, while the probe at the end works on the page as it stands. The answers
 * are plain data, with null or false for an element that is absent.
 */
const [SHELL, BODY, FOOTER] = ['[data-m15d-r3-league-shell]', '.m15d-r3-shell-body', '.m15d-r3-shell-footer'];

function rectOf(selector: string) {
  const element = $(selector);
  if (!element) return null;
  const { top, left, right, bottom, width, height } = boxOf(element);
  return { top, left, right, bottom, width, height };
}

/**
 * Looks at the first match only, and a missing element counts as not inside instead of raising an
 * error.
 */
const isInside = (selector: string) => $$(selector).slice(0, 1).some(inViewport);
/**
 * Both heights are whole numbers, so one pixel is allowed for rounding: 801 in a height of 800
 * does not count as scrolling, but 802 does.
 */
const overflows = (element: Element | null) => element !== null && element.scrollHeight > element.clientHeight + 1;
const pageScrolling = () => ({ bodyScroll: overflows(document.body), rootScroll: overflows(document.documentElement) });
const viewport = () => ({ width: window.innerWidth, height: window.innerHeight });

function openLeague() {
  withLayout();
  state.ui.page = 'leagues';
  ops.renderApp();
  const rect = rectOf('[data-m15d-r3-open-league]');
  const buttons = $$('[data-v47-start-league-night], [data-v47-league-back], [data-v47-manage-league]');
  // `every` is true for an empty list, so `primaryInside` says something only where the buttons
  // were drawn.
  return { present: rect !== null, rect, primaryInside: buttons.every(inViewport), ...pageScrolling() };
}

function nightSetup() {
  useStageFixture(['A1', 'C1']);
  ops.renderApp();
  const [rect, body] = [rectOf(SHELL), $(BODY)];
  return {
    present: rect !== null,
    rect,
    shellInside: isInside(SHELL),
    footerInside: isInside(FOOTER),
    addInside: isInside('[data-m15d-r3-add-player]'),
    searchInside: isInside('#m15d-r3-player-search'),
    internalScrollable: body !== null && body.scrollHeight >= body.clientHeight,
    ...pageScrolling(),
  };
}

/**
 * The league page must be measured first: it switches the layout on, and the night setup after it
 * relies on that.
 */
export const m15dR3ViewportSnapshot = () =>
  m15dR3WithState(() => ({ viewport: viewport(), openLeague: openLeague(), night: nightSetup() }));

function section(step: string) {
  m15dR3Ui.step = step;
  ops.renderApp();
  return {
    shellInside: isInside(SHELL),
    footerInside: isInside(FOOTER),
    navInside: isInside('.m15d-r3-shell-steps'),
    primaryInside: isInside(step === 'stages' ? '[data-m15d-r3-generate]' : '[data-m15d-r3-next]'),
    bodyInternalScroll: overflows($(BODY)),
    ...pageScrolling(),
    labels: textsOf('.m15d-r4-tab-label'),
    countText: textsOf('.m15d-r4-tab-count')[0] ?? '',
    shell: rectOf(SHELL),
  };
}

export const m15dR4ViewportSnapshot = () =>
  m15dR3WithState(() => {
    withLayout();
    // Runs before the stages are planned, because the check opens stages of its own and would
    // disturb the plan to be measured.
    const sharedStageOwnersIntact = Boolean(once(stageStepsShared));
    planStages(m15dR4TeamDraft(), m15dR3TestDraft('cricket-standard'), m15dR3TestDraft('mickey-1'));
    // Puts every player into the night, which makes the list as long as the data allows.
    m15dR3Ui.participantIds = state.players.map(({ id }) => id);
    const sections = Object.fromEntries(M15D_R3_STEPS.map(step => [step, section(step)]));
    return { viewport: viewport(), sharedStageOwnersIntact, sections };
  });

/** Draws the person's own page again, and tells what became of the shared setup. */
export function rerenderProbe() {
  // Copies single values and not the setup object, so that the first reading cannot change while
  // the page is drawn again.
  const setup = () => {
    const { active, draft, step } = m14SetupUi;
    return { roots: count('#m14-setup-preview-root'), active, game: draft?.game ?? null, step };
  };
  const before = setup();
  ops.renderApp();
  // With `visibilityProperty` a form hidden by `visibility` counts as unseen too, not just one
  // that takes no space. An absent form gives false.
  const legacyVisible = $('#select-game-form')?.checkVisibility({ visibilityProperty: true }) ?? false;
  return { before, after: { ...setup(), legacyVisible } };
}
