/** The classes and attributes that style sheets, and other scripts of the page, know the current screen by. */
import { $, $$ } from '../core/dom';
import { store } from '../core/storage';
import { state } from '../data/document';
import { activeNight, ui653ActiveMatch } from '../domain/open-play';

/**
 * With 'page' the main region scrolls as a whole, with 'contained' regions inside it do, and
 * 'scorer' stands for a match scorer on screen. The value is written to the body and the main
 * region, and decides several classes.
 */
export type ScrollOwner = 'page' | 'contained' | 'scorer';

/**
 * Listed pages leave scrolling to regions inside them; `scrollOwnerFor` makes one exception, for a
 * new night with the league shell.
 */
const CONTAINED_PAGES = ['games', 'golf', 'new-night', 'new-tournament'];
/** The pages that scroll as a whole, Home and Play apart. */
export const STANDARD_PAGES = [
  'players',
  'player-profile',
  'leagues',
  'tournaments',
  'tournament-detail',
  'achievements',
  'stats',
  'records',
  'history',
  'settings',
  'more',
];
/**
 * A page missing here still draws, but gets none of the classes that depend on `primary`.
 */
const UI657_PRIMARY_PAGES: ReadonlySet<string> = new Set(['home', 'current', ...CONTAINED_PAGES, ...STANDARD_PAGES]);
const OPERATIONAL_PAGES = ['current', 'tournament-detail'];
const TOURNAMENT_PAGES = ['tournaments', 'new-tournament', 'tournament-detail'];
const LEAGUE_PAGES = ['leagues', 'new-league', 'new-night', 'league-detail'];

const main = () => document.getElementById('main')!;
/**
 * Looks inside the main region only, so an overlay mounted elsewhere does not change the marks.
 * The answer is about the markup now in place, which is why marking has to come after the draw.
 */
const shows = (selector: string) => $(selector, main()) !== null;
const scorerShown = () => shows('.v25-scorer');

/** Which element scrolls the screen up and down. There is never more than one. */
export function scrollOwnerFor(page: string = state.ui.page || 'home'): ScrollOwner {
  // Asked first, because the scorer is found by its markup and not by the page name; the page
  // rules below would otherwise answer 'page' for a scorer shown on Play.
  if (scorerShown()) return 'scorer';
  if (page === 'new-night' && shows('[data-m15d-r3-league-shell]')) return 'page';
  return CONTAINED_PAGES.includes(page) ? 'contained' : 'page';
}

/** Whether a match or a Golf game is being scored, so that the navigation gives way. */
function isScoring(): boolean {
  return state.ui.page === 'current' && ui653ActiveMatch() !== null;
}

/** Whose colours and texts the page belongs to. */
function sectionOf(page: string, owner: ScrollOwner): string {
  if (owner === 'scorer') return '';
  if (TOURNAMENT_PAGES.includes(page)) return 'tournament';
  if (LEAGUE_PAGES.includes(page)) return 'league';
  // Only Play depends on the night: a casual one makes it 'games', another kind 'league', and
  // without a night the last line answers 'games'.
  const night = page === 'current' ? activeNight() : undefined;
  if (night) return night.mode === 'casual' ? 'games' : 'league';
  return page === 'games' || page === 'golf' || page === 'current' ? 'games' : '';
}

const CONTAINED_REGIONS = [
  'compact-player-pick',
  'history-list',
  'score-history',
  'running-log',
  'tourney-player-grid',
  'p2-player-grid',
  'ui653-order-list',
  'ui653-side-order',
  'ui657-flow-body',
  'ui657-step-panel',
  'table-wrap',
].map(name => `.${name}`);

/** Marks the regions that scroll by themselves and so keep a sideways stroke for themselves. */
export function ui659MarkContainedScroll(root: ParentNode = document): void {
  // Marks are set and never taken away here; those inside the main region go when the next draw
  // replaces its markup. `ui659SwipeProtected` reads them, so a new sideways scroller has to be
  // listed above, or a stroke in it may change the section.
  for (const region of $$(CONTAINED_REGIONS.join(', '), root)) {
    region.dataset.ui659ContainedScroll = '1';
    if (region.matches('.ui657-flow-body, .ui657-step-panel')) region.dataset.ui6525ScrollOwner = '1';
  }
}

function markPlayHub(region: HTMLElement): void {
  // Hidden cards do not count. Three visible cards without a resume grid give both classes and a
  // count of 3; with a resume grid the compact class goes. At zero the count attribute is removed,
  // not set to 0.
  const cards = $$('.v47-start-grid > .v47-start-card:not([hidden])', region).length;
  region.classList.toggle('vq-play-hub', cards > 0);
  region.classList.toggle('vq-play-compact', cards === 3 && !shows('.v47-resume-grid'));
  if (cards) region.dataset.vqPlayCardCount = String(cards);
  else delete region.dataset.vqPlayCardCount;
}

const MOST_SAMPLES = 100;

/** With `vq.scrollDiagnostics` on, keeps what the Play page's scroller measured. */
function sampleScrolling(owner: ScrollOwner): void {
  if (state.ui.page !== 'current' || store.getItem('vq.scrollDiagnostics') !== '1') return;
  // Measured in the next animation frame, once the classes and attributes of this pass are all in
  // place.
  requestAnimationFrame(() => {
    const page = window as unknown as { VqScrollDiagnostics?: unknown[] };
    page.VqScrollDiagnostics ??= [];
    const { clientHeight, scrollHeight } = main();
    const overflowY = getComputedStyle(main()).overflowY;
    const sample = { at: new Date().toISOString(), owner, overflowY, clientHeight, scrollHeight };
    page.VqScrollDiagnostics.push(sample);
    // One sample is added per call, so dropping one is enough to hold the list at 100: the 101st
    // pushes out the oldest.
    if (page.VqScrollDiagnostics.length > MOST_SAMPLES) page.VqScrollDiagnostics.shift();
    console.debug('Vq Current scroll', sample);
  });
}

/** Marks the body and the main region for what they now show; answers who scrolls. */
export function applyScrollAuthority(): ScrollOwner {
  const page = state.ui.page || 'home';
  const owner = scrollOwnerFor(page);
  const scorer = owner === 'scorer';
  const region = main();
  const primary = UI657_PRIMARY_PAGES.has(page) && !scorer;
  const leagueShell = shows('[data-m15d-r3-league-shell]');
  // Each class is listed with its condition, true or false, so that one left from the previous
  // screen is taken off again. Setting a class only where it applies would let it linger, since
  // the body outlives every draw. Other code reads some of them: the swipe stands back for
  // `v25-match-scorer`, and a background refresh does not redraw under that or `scoring-mode`.
  const marks: Record<string, boolean> = {
    'm22-release-shell': true,
    'scoring-mode': isScoring(),
    'v25-match-scorer': scorer,
    'v45-x01-active': shows('.v25-x01'),
    'vq45-x01-mode': shows('.vq45-x01'),
    'vq45-target-mode': shows('.vq45-target'),
    'v47-golf-scoring': shows('.v47-golf-live'),
    'ui657-primary-shell': primary,
    'ui659-application-shell': primary,
    'ui659-scorer-shell': scorer,
    'ui657-game-shell': primary && (page === 'games' || page === 'golf'),
    'ui657-home-mode': primary && page === 'home',
    'vq-v6530-page': owner === 'page',
    'vq-v6530-contained': owner === 'contained',
    'vq-v6530-scorer': scorer,
    'vq-v6528-page': owner === 'page',
    'vq39-selection': shows('#select-game-form') && !document.getElementById('m14-setup-preview-root'),
    'm30-league-active': leagueShell,
    'm15d-r3-league-active': leagueShell,
    'vq-settings-active': page === 'settings',
    'v6536-results-scroll': page === 'history' || shows('.v6536-completed-results'),
    'league-overview':
      page === 'current' &&
      activeNight()?.mode === 'league' &&
      !state.ui.nightMatchId &&
      state.ui.currentKind !== 'golf',
  };
  // The second argument fixes the outcome, so running this again on an unchanged screen changes
  // nothing.
  for (const [name, on] of Object.entries(marks)) document.body.classList.toggle(name, on);
  document.body.dataset.vqScrollOwner = owner;
  document.body.dataset.m22Page = page;
  document.documentElement.dataset.vqScrollContract = 'v6530';
  region.dataset.vqScrollOwner = owner;
  region.dataset.vqSection = sectionOf(page, owner);
  // The stage is drawn anew with the page, but the region stays, so its attribute must be deleted
  // when no stage is found.
  const stage = $('.ui657-generic-stage', region);
  if (stage) region.dataset.ui657Generic = '1';
  else delete region.dataset.ui657Generic;
  const operational = primary && OPERATIONAL_PAGES.includes(page);
  region.classList.toggle('ui657-operational-page', operational);
  stage?.classList.toggle('ui657-operational-region', operational);
  for (const content of $$('.ui6522-admin-content')) content.dataset.vqScrollOwner = 'page';
  for (const mark of ['vq46-league-current', 'vq51-simple-tonight'])
    region.classList.toggle(mark, shows('.league-night'));
  for (const body of $$('.ui657-flow-body', region)) body.dataset.vqScrollOwner = 'contained';
  markPlayHub(region);
  ui659MarkContainedScroll();
  sampleScrolling(owner);
  return owner;
}

/** What the sheets cannot ask for themselves: the visible size and the orientation. */
export function refreshViewport(): void {
  // Falls back to the window's inner size where the browser has no visual viewport.
  const viewport = window.visualViewport;
  const width = Math.round(viewport?.width ?? window.innerWidth);
  const height = Math.round(viewport?.height ?? window.innerHeight);
  const root = document.documentElement;
  // The two orientations can differ. If the visible part shrinks to 390 by 380 in a window of 390
  // by 844, this one turns to landscape while the scorer's, taken from the window, stays portrait.
  // A square counts as landscape in both.
  root.dataset.interactionOrientation = width >= height ? 'landscape' : 'portrait';
  root.dataset.scorerOrientation = window.innerWidth >= window.innerHeight ? 'landscape' : 'portrait';
  root.style.setProperty('--ui657-client-width', `${width}px`);
  root.style.setProperty('--ui657-client-height', `${height}px`);
}
