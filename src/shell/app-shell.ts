/** `Vq.Shell.App` and the other records through which scripts outside the application reach its shell. */
import { Vq } from '../core/root';
import {
  vqBindDialogEvent,
  vqCloseOwnedDialog,
  vqDialogCurrent,
  vqMountOwnedDialog,
  vqPrepareDialog,
  vqReplaceDialogContent,
  vqShowDialogError,
} from '../page/dialog';
import { VqDialogViewport } from '../page/dialog-viewport';
import { vqRestoreDialogFocus } from '../page/focus';
import { vqHandleNativeBack } from '../page/layers';
import { setupForm } from '../setup/wizard/form';
import { VqAppearance } from './accent';
import { ui659Navigate } from './navigation/navigation';
import { UI659_LABELS, UI659_SECTIONS } from './navigation/sections';
import { ui659SwipeDestination, ui659SwipeProtected } from './navigation/swipe';
import { vqFinalizeColdStartAfterQa } from './render';
import { applyScrollAuthority, STANDARD_PAGES, scrollOwnerFor, ui659MarkContainedScroll } from './screen-marks';

/**
 * Frozen so that a script outside cannot swap a function for all the others. The strings are
 * selectors for the fixed parts of the page.
 */
const App = Object.freeze({
  owner: 'application-shell',
  header: '#app-header',
  navigation: '#nav',
  main: '#main',
  prepareDialog: vqPrepareDialog,
  returnDialogFocus: vqRestoreDialogFocus,
  mountDialog: vqMountOwnedDialog,
  closeDialog: vqCloseOwnedDialog,
  dialogCurrent: vqDialogCurrent,
  showDialogError: vqShowDialogError,
  replaceDialogContent: vqReplaceDialogContent,
  bindDialogEvent: vqBindDialogEvent,
});
// Adds `App` beside whatever `Vq.Shell` already holds. It happens on import, and `Vq.Shell` must
// exist by then, as `Object.assign` throws on undefined.
Object.assign(Vq.Shell as object, { App });

/**
 * Width before height, so 412 by 915 and 915 by 412 are one screen held upright and sideways.
 */
const VIEWPORTS = [
  [390, 844],
  [412, 915],
  [768, 1024],
  [800, 1100],
  [844, 390],
  [915, 412],
  [1024, 600],
  [1024, 768],
  [1100, 800],
  [1280, 800],
] as const;

/**
 * The names are part of one record below only; the other takes width and height and drops them.
 */
const TARGETS = [
  [360, 800, 'small-phone'],
  [412, 915, 'standard-phone'],
  [915, 412, 'landscape-phone'],
  [800, 1280, 'tablet'],
] as const;

/** The viewports the layout is made for, and how each screen scrolls: A compact, B page, C contained, D scorer. */
const LAYOUT_VIEWPORTS = [
  [320, 568],
  [360, 800],
  [412, 915],
  [915, 412],
  [844, 390],
  [768, 1024],
  [800, 1280],
  [1024, 768],
  [1280, 800],
] as const;
/**
 * Two letters mean that both ways of scrolling occur: 'C/D' is contained in one place and a scorer
 * in another. The table is handed out as information; nothing here looks a screen up in it.
 */
const SCROLL_MATRIX = Object.freeze({
  home: 'A',
  play: 'A/B',
  games: 'C',
  setup: 'C',
  options: 'C',
  individual: 'C',
  teams: 'C',
  players: 'B',
  order: 'C',
  x01: 'D',
  cricket: 'D',
  practice: 'C/D',
  party: 'C/D',
  halfIt: 'C/D',
  killer: 'C/D',
  golf: 'B/D',
  leagues: 'B',
  tournaments: 'B/C',
  awards: 'B',
  history: 'B',
  more: 'B',
  settings: 'B',
  admin: 'B',
  modals: 'C',
});

/** Messages of every error that nobody caught, for diagnostics. */
const runtimeErrors: string[] = [];

/**
 * Call it once for a page: each call adds two more listeners, and every message would then be kept
 * twice.
 */
export function collectRuntimeErrors(): void {
  window.addEventListener('error', event => {
    // `event.error` can be null, for instance when the browser withholds the details of a script
    // from another origin; then the message of the event counts, and last the fixed text.
    runtimeErrors.push(event.error?.message || event.message || 'Runtime error');
  });
  window.addEventListener('unhandledrejection', event => {
    // A promise may be rejected with anything. An Error gives its message, the string 'x' gives
    // 'x', and undefined becomes '' and so the fixed text.
    runtimeErrors.push(event.reason?.message || String(event.reason ?? '') || 'Unhandled rejection');
  });
}

const identity = { stateVersion: 11 };

/**
 * One object serves two of the names below, so a change made through one shows under the other.
 * `runtimeErrors` is the live list: errors that come later appear in it without a new record,
 * which holds only as long as the list is appended to and not replaced.
 */
const normalization = {
  ...identity,
  viewports: LAYOUT_VIEWPORTS,
  scrollMatrix: SCROLL_MATRIX,
  decorate: applyScrollAuthority,
  runtimeErrors,
};

/**
 * The keys are the names that scripts outside ask for, so renaming one breaks them even though
 * nothing in the application complains.
 */
export const shellRecords = {
  vqHandleNativeBack,
  vqFinalizeColdStartAfterQa,
  VqDialogViewport,
  VqAppearance,
  VqResponsiveUIModernizationFoundation: { ...identity, targets: TARGETS },
  VqAndroidResponsiveUsabilityCorrection: {
    ...identity,
    viewports: [...TARGETS.map(([width, height]) => [width, height]), [1280, 800]],
    decorateLayout: ui659MarkContainedScroll,
  },
  VqApplicationWideResponsiveShellNormalization: normalization,
  VqResponsiveDensityStableShellTypographyCorrection: normalization,
  VqApplicationShellHotfix: {
    ...identity,
    sections: UI659_SECTIONS,
    labels: UI659_LABELS,
    viewports: VIEWPORTS,
    navigate: ui659Navigate,
    swipeDestination: ui659SwipeDestination,
    swipeProtected: ui659SwipeProtected,
    apply: applyScrollAuthority,
  },
  VqGlobalScrollAuthoritySetupLayoutCorrection: {
    ...identity,
    standardPages: STANDARD_PAGES,
    scrollOwnerFor,
    applyScrollAuthority,
    /** The form is drawn finished: this tells whether it is there. */
    structureSetupFlow: (form = setupForm()) => form !== null,
    runtimeErrors,
  },
};
