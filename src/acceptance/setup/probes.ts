/** The contracts of the shared setup. Rows of several groups are answered by them, and a harness can ask each. */

import { stableText } from '../../core/json';
import { ops } from '../../core/operations';
import { vqGameDefinition } from '../../domain/games/catalogue';
import { vqGameFamilies } from '../../domain/games/families';
import { vqHandleNativeBack } from '../../page/layers';
import { m14GameCatalog } from '../../setup/catalogue';
import { m14EnsureSetupDraft, m14ResetSetupDraft, m14SetupUi, type SetupDraft } from '../../setup/draft/draft';
import { m14PlayerCapabilities, m14SetPlayerSelected, vqPlayers } from '../../setup/draft/players';
import { m14SelectGame } from '../../setup/steps/game';
import { m14Back, m14Continue, m14StepValid } from '../../setup/steps/steps';
import { useCrowd } from '../fixtures/forms';
import { count, find, goTo, has, tap, textOf, valuesOf } from '../fixtures/hands';
import { CONTINUE } from '../fixtures/open-draft';
import { each, same } from '../fixtures/records';
import { showPicker } from '../fixtures/setup';
import { withLayout } from '../harness/page';
import { size } from '../layout/frame';
import {
  allShown,
  boxOf,
  every,
  highEnough,
  pageStandsStill,
  reachable,
  scrollersOf,
  styleOf,
  whole,
} from '../layout/measures';
import { measured, screen } from '../layout/screens';
import { type Check, passes, tellingErrors } from '../runner';

/** The setup by itself, at its first step, with every game. */
export function openFreshSetup(): void {
  m14ResetSetupDraft();
  m14SetupUi.active = true;
  ops.m14RenderSetupPreview();
}

const v98WithSetupProbe = (probe: () => unknown): Check =>
  tellingErrors(() => {
    openFreshSetup();
    return probe();
  });

function v98PrepareX01(step = 1): SetupDraft {
  m14SelectGame('x01-501');
  for (let shown = 1; shown < step; shown += 1) tap(CONTINUE);
  return m14EnsureSetupDraft();
}

/** Leaves the setup at its fourth step. */
function chooseTwoForTeams(): string[] {
  v98PrepareX01(3);
  tap('[data-m14-participant-mode="teams"]', CONTINUE);
  const ids = valuesOf('data-m14-player-id').slice(0, 2);
  tap(...ids.map(id => `[data-m14-player-id="${id}"]`));
  return ids;
}

const inEveryFamily = (holds: (family: string) => boolean): boolean =>
  each(vqGameFamilies(), ({ id }) => {
    tap(`[data-m14-family-selector-item="${id}"]`);
    return holds(id);
  });

function completeCatalogue(): boolean {
  const games = m14GameCatalog();
  const idsOf = (family: string) => games.filter(game => game.family === family).map(game => game.id);
  const paged = () => has('[data-pagination], [data-page-next], [data-page-prev], .pagination');
  return (
    idsOf('x01').includes('x01-custom') &&
    idsOf('cricket').length > 0 &&
    inEveryFamily(family => same(valuesOf('data-m14-game-id').sort(), idsOf(family).sort()) && !paged())
  );
}

const registryDriven = (): boolean =>
  each(m14GameCatalog(), game => game.family === vqGameDefinition(game.id)?.family) &&
  inEveryFamily(family => each(valuesOf('data-m14-game-family'), shown => shown === family));

const compactStepper = measured(screen(openFreshSetup), page => {
  const steps = allShown('nav.m14-stepper [data-m14-step]', page);
  const tells = (step: HTMLElement) => has('.m14-step-label', step) && has('.m14-step-state', step);
  const inOneRow = new Set(steps.map(step => Math.round(boxOf(step).top))).size === 1;
  return steps.length === 5 && inOneRow && steps.every(step => tells(step) && whole(step) && highEnough(step, 42));
});

const fixedNext = (step: number): Check =>
  v98WithSetupProbe(() => {
    v98PrepareX01(step);
    return m14SetupUi.step === step && m14StepValid(step) && has(`.m14-actions ${CONTINUE}:enabled`);
  });

function teamPlayerSelection(): boolean {
  const ids = chooseTwoForTeams();
  const draft = m14EnsureSetupDraft();
  const least = m14PlayerCapabilities(draft)?.teamsMin ?? 0;
  return ids.length === 2 && same(draft.players, ids) && m14StepValid(4) && least >= 2;
}

/** The move leads from a step to the second, and leaves the draft as it is, with the players chosen before. */
const preserves = (from: number, move: () => boolean) => () => {
  v98PrepareX01(from);
  for (const { id } of vqPlayers().slice(0, 2)) m14SetPlayerSelected(id, true);
  const before = stableText(m14EnsureSetupDraft());
  return move() && m14SetupUi.step === 2 && stableText(m14EnsureSetupDraft()) === before;
};

function twoChoiceMode(): boolean {
  v98PrepareX01(3);
  return same(valuesOf('data-m14-participant-mode'), ['individual', 'teams']) && m14StepValid(3);
}

function stepOneValidation(): boolean {
  const refused = !m14StepValid(1) && !m14Continue() && m14SetupUi.step === 1;
  v98PrepareX01();
  return refused && m14StepValid(1) && m14Continue() && m14SetupUi.step === 2;
}

function teamOrderGuidance(): boolean {
  chooseTwoForTeams();
  tap(CONTINUE);
  const text = textOf('[data-m14-turn-panel="teams"]');
  const explains = text.includes('Sides alternate from') && text.includes('Players rotate within their own side');
  return explains && count('[data-m14-draft-team]') === 2;
}

/** The options step of the picker's own form, with the longest of its panels. */
export const longestOptions = screen(() => {
  showPicker('party');
  tap('[data-game-choice="party-killer"]', '[data-ui657-next]');
});

/** The panel scrolls with the region around it, under an action bar that stays. */
const boundedSetupOverflow = measured(
  longestOptions,
  page => {
    const [scroller, another] = scrollersOf(page);
    return (
      scroller?.contains(allShown('.ui657-step-panel', page)[0]!) &&
      !another &&
      styleOf(scroller).overscrollBehaviorY === 'contain' &&
      pageStandsStill(page) &&
      every('.ui657-step-panel button', reachable)(page) &&
      every('[data-ui657-next]', whole)(page)
    );
  },
  [size(360, 400)],
);

/** Both pages are longer than any window, so only a reset brings the second to its top. */
function pageResetOwner(): boolean {
  withLayout();
  useCrowd();
  const main = find('#main');
  main.style.maxHeight = '200px';
  goTo('players');
  main.scrollTo({ top: 60, behavior: 'instant' });
  const scrolled = main.scrollTop > 0;
  goTo('settings');
  return scrolled && main.scrollTop === 0 && main.scrollHeight > main.clientHeight + 60;
}

/** As checks, for the rows. */
export const probes = {
  completeCatalogue: v98WithSetupProbe(completeCatalogue),
  compactStepper: tellingErrors(compactStepper),
  fixedNext,
  teamPlayerSelection: v98WithSetupProbe(teamPlayerSelection),
  backPreserves: v98WithSetupProbe(preserves(3, m14Back)),
  nextPreserves: v98WithSetupProbe(preserves(1, m14Continue)),
  twoChoiceMode: v98WithSetupProbe(twoChoiceMode),
  stepOneValidation: v98WithSetupProbe(stepOneValidation),
  registryDriven: v98WithSetupProbe(registryDriven),
  boundedSetupOverflow: tellingErrors(boundedSetupOverflow),
  teamOrderGuidance: v98WithSetupProbe(teamOrderGuidance),
  pageResetOwner: tellingErrors(pageResetOwner),
  backWithinSetup: v98WithSetupProbe(preserves(3, vqHandleNativeBack)),
};

export const VqV98SetupContracts = Object.freeze({
  ...Object.fromEntries(Object.entries(probes).map(([name, probe]) => [name, () => passes(name, probe as Check)])),
  fixedNext: (step: number) => passes('fixedNext', fixedNext(step)),
});

/** The rows that the probes answer. */
const REPLACEMENTS = [
  'NO-SCROLL INTERACTION SHELL|26 Live family selection exposes the complete current catalogue without pagination',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|12 Setup progress is compact and informational',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|13 Step 1 has fixed NEXT',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|14 Step 2 has fixed NEXT',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|15 Step 3 has fixed NEXT',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|26 Team Player selection remains operational',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|31 Back preserves setup state',
  'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX|32 Next preserves setup state',
  'V6.5.6 APPLICATION SHELL HOTFIX|34 Step 3 remains a one-screen two-choice mode',
  'V6.5.6 TABLET-FIRST APPLICATION SHELL CORRECTION|30 Step 1 Next validation remains active',
  'M1.4B-R7 SHARED GAME FAMILY REGISTRY + STEP 1 OWNERSHIP|06 Step 1 selector and grouping are registry driven',
  'V6.5.14 SETUP OPTIONS ACCESSIBILITY HOTFIX|03 Bounded setup fixture owns vertical overflow',
  'V6.5.23 PRIVATE LEAGUE PHYSICAL USABILITY STABILIZATION|09 Order screen explains alternating Sides',
  'V6.5.28 GLOBAL RESPONSIVE DENSITY / PAGE SCROLL / ABANDONED SETUP STATE CORRECTION|05b Page navigation resets the real main scroll owner',
  'V6.5.28 GLOBAL RESPONSIVE DENSITY / PAGE SCROLL / ABANDONED SETUP STATE CORRECTION|12 Back-within-setup remains draft preserving',
];

export const VqV98AcceptanceMigration = Object.freeze({
  release: 'V98',
  replacements: REPLACEMENTS,
  count: REPLACEMENTS.length,
  filtersFailures: false,
});
