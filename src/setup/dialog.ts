/** The setup as one dialog over the page: drawn whole from the draft after every change. */

import { onClick } from '../core/controls';
import { $, $$ } from '../core/dom';
import { html, trusted } from '../core/markup';
import { remembered } from '../core/memory';
import { ops } from '../core/operations';
import { styleSheet } from '../core/styles';
import { state } from '../data/document';
import { vqGameFamilyAccentStyle } from '../domain/games/families';
import { ui660ApplyOwnerBranding } from '../page/brand/loading';
import { vqMountOwnedDialog, vqReplaceDialogContent } from '../page/dialog';
import { backLayers } from '../page/layers';
import { m14PreviewAdapter } from './adapters';
import compact from './compact.css?inline';
import { m14EnsureSetupDraft, m14SetupUi, type SetupDraft } from './draft/draft';
import { m14BuildTeams, m14MovePlayerToTeam } from './draft/teams';
import { m14RenderActions, m14StepHead, m14Stepper, setupHead } from './frame';
import { m14FinalValidation, m14LaunchX01 } from './launch/launch';
import { BODY_MARK, m14ExitSetupPreview, m14UnmountSetupPreview, PREVIEW_HASH, SETUP_ROOT, setupRoot } from './leaving';
import css from './setup.css?inline';
import { m14RenderGameStep } from './steps/game';
import { m14RenderModeStep } from './steps/mode';
import { m14Placeholder } from './steps/placeholder';
import { m14RenderPlayersStep } from './steps/players';
import { fillDefaults, m14Back, m14Continue, m14GoToStep } from './steps/steps';
import { m14SummarySlot } from './steps/summary';
import { m14RenderTurnOrderStep } from './steps/turn-order';

styleSheet('vq-modernization-m14a-setup-shell', 'screens', css);
styleSheet('vq-modernization-m15c-r2-compact-setup', 'screens', compact);

/**
 * What each step number draws. A game without an options panel, or no offered game at all, gets
 * the placeholder in step 2, and step 5 puts the summary below the turn order.
 */
const CONTENT: Record<number, (draft: SetupDraft) => string> = {
  1: m14RenderGameStep,
  2: draft => m14PreviewAdapter(draft.game)?.optionsRenderer?.(draft) ?? m14Placeholder('options'),
  3: m14RenderModeStep,
  4: m14RenderPlayersStep,
  5: draft => m14RenderTurnOrderStep(draft) + m14SummarySlot(draft),
};

/**
 * A number outside the table gives an empty string, not an error.
 */
export const m14RenderSetupStep = (step: number, draft: SetupDraft = m14EnsureSetupDraft()): string =>
  CONTENT[step]?.(draft) ?? '';

/**
 * Builds the whole dialog as text from the draft and the current step. Two attributes matter for
 * the next redraw: data-m14-step-content tells replace which step was on screen, and
 * data-m14-scroll names the lists whose position is kept.
 */
export function m14RenderSetupShell(): string {
  const draft = m14EnsureSetupDraft();
  const { step } = m14SetupUi;
  const family = draft.gameFamily ?? '';
  return String(html`
    <section class="m14-setup-shell setup-frame" aria-label="Vq shared game setup" style="${trusted(vqGameFamilyAccentStyle(family))}" data-vq-visual-system="m14g" data-m14-setup-shell data-vq-dialog-content data-m14-active-family="${family}"${draft.context === 'league-stage' && html` data-m15d-r3-league-stage="true"`}>
      ${setupHead(draft)}
      ${trusted(m14Stepper())}
      <div class="m14-content" data-m14-scroll="content" data-m14-step-content="${step}">
        ${m14StepHead(draft)}
        ${trusted(m14RenderSetupStep(step, draft))}
      </div>
      ${trusted(m14RenderActions())}
    </section>`);
}

const TITLE = '.m14-step-head h2';
/**
 * Reads the step from the page and not from the setup's state, which may already have moved on.
 * Without the attribute this is NaN, which equals no step, so the redraw counts as a change of
 * step.
 */
const shownStep = (root: HTMLElement) => Number($('[data-m14-step-content]', root)?.dataset.m14StepContent);

/** Gives back, after a redraw, how far each list was scrolled. */
function rememberScrolling(root: HTMLElement): () => void {
  // A function, because the redraw puts new elements in place of the old ones and they must be
  // looked up again.
  const lists = () => $$('[data-m14-scroll]', root);
  // Positions are stored by the list's name, since the elements do not survive. A list that was
  // not there before starts at 0.
  const tops = new Map(lists().map(list => [list.dataset.m14Scroll, list.scrollTop]));
  return () => {
    for (const list of lists()) list.scrollTop = tops.get(list.dataset.m14Scroll) ?? 0;
  };
}

/**
 * The page that was showing when the setup was mounted; leaveSetupWithPage compares the current
 * page with it.
 */
const setupDialog = remembered(() => ({ openedOver: null as string | null }));

/**
 * Used when no setup is on the page yet. It notes the page underneath and names the step's heading
 * as the place for the focus.
 */
function mount(markup: string): HTMLElement {
  const root = document.createElement('div');
  root.id = SETUP_ROOT;
  root.innerHTML = markup;
  setupDialog.openedOver = state.ui.page;
  document.body.classList.add(BODY_MARK);
  return vqMountOwnedDialog(root, $(TITLE, root));
}

function replace(root: HTMLElement, markup: string): HTMLElement {
  // Has to be read before the content is replaced; afterwards the old step number is gone. Within
  // one step, as after ticking a player, focus and scrolling are kept, while a new step starts at
  // its heading.
  const sameStep = shownStep(root) === m14SetupUi.step;
  // The positions are read now and put back after the replacement, when the new lists exist.
  const restoreScrolling = sameStep ? rememberScrolling(root) : null;
  vqReplaceDialogContent(root, markup, { preserveFocus: sameStep, initialFocus: TITLE });
  restoreScrolling?.();
  return root;
}

declare module '../core/operations' {
  interface Operations {
    m14FinalValidation: typeof m14FinalValidation;
    m14BuildTeams: typeof m14BuildTeams;
    m14RenderGameStep: typeof m14RenderGameStep;
    m14RenderModeStep: typeof m14RenderModeStep;
    m14RenderPlayersStep: typeof m14RenderPlayersStep;
    m14RenderTurnOrderStep: typeof m14RenderTurnOrderStep;
    m14RenderSetupStep: typeof m14RenderSetupStep;
  }
}
Object.assign(ops, {
  m14FinalValidation,
  m14BuildTeams,
  m14MovePlayerToTeam,
  m14RenderGameStep,
  m14RenderModeStep,
  m14RenderPlayersStep,
  m14RenderTurnOrderStep,
  m14RenderSetupStep,
});

ops.m14RenderSetupPreview = function m14RenderSetupPreview() {
  // Either the flag or the address is enough to draw. With neither, the setup is taken off the
  // page and the answer is null, which is how followAddress closes it.
  if (!m14SetupUi.active && location.hash !== PREVIEW_HASH) {
    m14UnmountSetupPreview();
    return null;
  }
  m14SetupUi.active = true;
  // Comes before the markup, which is drawn from the draft and needs the defaults already in it.
  fillDefaults(m14SetupUi.step);
  // Whether a root exists decides between the two ways: an open dialog has its content replaced,
  // otherwise a new one is mounted.
  const open = setupRoot();
  const markup = m14RenderSetupShell();
  const root = open ? replace(open, markup) : mount(markup);
  // Repeated on each draw, because the markup it applies to has just been replaced.
  ui660ApplyOwnerBranding();
  return root;
};

/** Opens the setup by itself, with every game. */
export function m14OpenSetupPreview(): HTMLElement | null {
  // Set before the address changes, so that followAddress accepts the coming event as its own.
  // That event arrives later and redraws the open dialog at the same step; the call below draws at
  // once without waiting for it.
  Object.assign(m14SetupUi, { active: true, normalRoute: false });
  if (location.hash !== PREVIEW_HASH) location.hash = PREVIEW_HASH;
  return ops.m14RenderSetupPreview();
}

/** Whether the setup, if it is open, was opened by the address rather than from a page. */
export const followsAddress = (): boolean =>
  !m14SetupUi.normalRoute && m14EnsureSetupDraft().context !== 'league-stage';

function followAddress(): void {
  // A setup opened from a page or for a league stage ignores address changes; without this, any
  // other hash would close it.
  if (!followsAddress()) return;
  // Set before drawing: when the address has moved away, the flag is false and the draw unmounts
  // the setup.
  m14SetupUi.active = location.hash === PREVIEW_HASH;
  ops.m14RenderSetupPreview();
}

export function watchSetupAddress(): void {
  window.addEventListener('hashchange', followAddress);
  // A page loaded with the address already in place fires no hashchange, so the first look is
  // taken here.
  if (location.hash === PREVIEW_HASH) followAddress();
}

/** Leaves the setup when the page under it has changed, except for the game that it starts itself. */
export function leaveSetupWithPage(): void {
  // Opened over 'home' with the page now at 'stats', the setup is left. While it launches a match
  // the page changes as well, and the launch flag keeps this from cutting in.
  if (setupRoot() && state.ui.page !== setupDialog.openedOver && !m14SetupUi.launchInProgress) m14ExitSetupPreview();
}

// Goes back one step if it can and otherwise leaves the setup; both count as handled and give
// true. False means that no setup was open.
backLayers.setup = () => {
  if (!setupRoot()) return false;
  if (!m14Back()) m14ExitSetupPreview();
  return true;
};

// The attribute's value is text, so it is turned into a number before it is used as a step.
onClick('data-m14-step', step => void m14GoToStep(Number(step)));
onClick('data-m14-back', () => void m14Back());
onClick('data-m14-continue', () => void m14Continue());
onClick('data-m14-start', () => void m14LaunchX01());
onClick('data-m14-exit', m14ExitSetupPreview);
