/** The buttons that pause, resume and conclude a night, and their question. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, type Markup } from '../../core/markup';
import { ops } from '../../core/operations';
import type { NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { isBoardDevice, isSharedNight, mayManage, type NightAction } from '../../domain/nights/shared-night';
import { nightById, nightCanResume } from '../../domain/open-play';
import { modal } from '../../page/dialog';
import { errorLine } from '../../page/kit';
import { vq116ChangeNight } from './administration';
import { showInHistory } from './closing/close';
import { confirmInDialog } from './dialog-work';

/**
 * The label serves three times: on the control, as the heading of the question and on the button
 * that confirms it.
 */
const ACTIONS: Record<NightAction, { label: string; text: string }> = {
  pause: {
    label: 'Pause night',
    text: 'Keep the night and fixtures for later. Hide the remaining-match list while you play casual games. Resume when ready.',
  },
  resume: { label: 'Resume night', text: 'Bring the remaining fixtures back into the active queue.' },
  conclude: {
    label: 'Conclude night',
    text: 'Keep completed results and stats. All unfinished fixtures will be marked not played and removed from the queue. No losses or scores are invented.',
  },
};

export function vq116NightControls(night: NightRecord | undefined): Markup {
  if (!nightCanResume(night) || night.mode === 'casual' || night.vqVenueProxy) return html``;
  // A board device gets no controls, whoever uses it, nor does anyone who may not manage this
  // night.
  if (isBoardDevice() || !mayManage(night)) return html``;
  const button = (action: NightAction) =>
    html`<button type="button" class="${action === 'resume' && 'primary'}" data-vq116-night="${action}" data-night-id="${night.id}">${ACTIONS[action].label}</button>`;
  // Pause and resume share one place, chosen by `vqPaused`; concluding is offered beside either.
  return html`<div class="button-row night-controls">${button(night.vqPaused ? 'resume' : 'pause')}${button('conclude')}</div>`;
}

// This click only asks. The action and the night's id are handed on to the confirming button, so
// the answer applies to the night that was asked about, even if another has become active
// meanwhile.
onClick('data-vq116-night', (action, { dataset }) => {
  const { label, text } = ACTIONS[action as NightAction];
  modal(html`
    <h2>${label}</h2>
    <p>${text}</p>
    ${errorLine()}
    <div class="button-row">
      <button type="button" class="${action === 'conclude' ? 'danger' : 'primary'}" data-confirm-night="${action}" data-night-id="${dataset.nightId}">${label}</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
});

/** The page then says something else, and says it at its top. What is over shows how it ended. */
async function changeNight(night: NightRecord | undefined, action: NightAction): Promise<void> {
  // Tested again because the night may have ended while the question stood open. The error ends up
  // in `confirmInDialog`, which shows it in the dialog and enables the button again.
  if (!nightCanResume(night)) throw new Error('That game is no longer active');
  // Waits for the backend when the night is shared. If the change is refused, the error skips the
  // lines below and the page stays as it is.
  await vq116ChangeNight(night, action);
  // A concluded night is shown in History. For pause and resume a night that is not shared has
  // already gone through `change` in `vq116ChangeNight`, so just the shared one is rendered here.
  if (action === 'conclude') change(() => showInHistory(night));
  else if (isSharedNight(night)) ops.renderApp();
  $('#main')?.scrollTo(0, 0);
}

onClick('data-confirm-night', (action, button) => {
  // Wrapped in a function so that the night is looked up anew at every attempt, and so that
  // `confirmInDialog` can disable the button before the work starts.
  const work = () => changeNight(nightById(button.dataset.nightId), action as NightAction);
  // The last text appears only when the error brings no message of its own. The promise can be
  // left alone because errors from the work are caught inside.
  void confirmInDialog(button, work, 'Nothing changed. Please try again.');
});
