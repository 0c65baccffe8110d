/** A shared night is played again from the start: after a preview, a saved backup, its name typed, and a tick. */

import { clock, nowISO } from '../../core/clock';
import { onChange, onClick, onInput } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html, type Markup, personName } from '../../core/markup';
import { onSetAside } from '../../core/memory';
import { setText } from '../../core/neighbours';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { closeModal, modal } from '../../page/dialog';
import { exportFile, savesNatively } from '../../page/export-file';
import { field, tickBox } from '../../page/kit';
import { toast } from '../../page/toast';
import type { RemoteNight } from '../../sync/backend/answers';
import type { ResetPreview } from '../../sync/venue/nights';
import { client, codeOf } from '../client';

/** One dialog is one attempt: a retry in it is the same request. */
interface Attempt {
  nightId: Id;
  /**
   * Drawn once when the preview has arrived, and sent unchanged with each try from this dialog.
   */
  operationId: Id;
  preview: ResetPreview;
  /**
   * The status line also serves as the sign that this dialog is still on the page: code that
   * resumes after a wait asks whether it is connected.
   */
  line: HTMLElement;
  afterwards(nightId: Id): unknown;
  exported: boolean;
  busy: boolean;
}
/**
 * The input handlers have no other way to reach the attempt. Closing the dialog does not clear it;
 * a later preview replaces it.
 */
let attempt: Attempt | null = null;
// Setting aside takes the current attempt out and returns a function that puts the same one back.
onSetAside(() => {
  const own = attempt;
  attempt = null;
  return () => {
    attempt = own;
  };
});

const TITLE = 'Reset all matches and stats';

/**
 * The reset button starts disabled. It is update that enables it, once the backup, the typed name
 * and the tick are all there.
 */
const questions = ({ name, matches, results, inProgress }: ResetPreview): Markup => html`
  <h3>${personName(name)}</h3>
  <p>Reset ${matches} matches and remove ${results} recorded results from this night. ${inProgress} matches are currently in progress. Every fixture returns to ready and standings start at zero.</p>
  <p class="note">Players, photos, stage settings, other nights and 2025 history are kept. Old unsent scores for this night will be discarded when devices reconnect. Stop scoring on all devices first.</p>
  <button type="button" class="primary" id="venue-reset-backup">Save backup</button>
  ${field('Type the night name', html`<input id="venue-reset-name" autocomplete="off">`)}
  ${tickBox('I have saved the backup and want to reset this night.', false, html`id="venue-reset-sure"`)}
  <button type="button" class="danger" id="venue-reset" disabled>${TITLE}</button>`;

/**
 * The dialog opens before the preview is requested, so the host sees that something is happening.
 * The questions are filled in when the answer arrives.
 */
export async function vq106ResetNight({ id }: RemoteNight, afterwards: Attempt['afterwards']): Promise<void> {
  modal(html`
    <h2>${TITLE}</h2>
    <p id="venue-reset-status" class="notice" role="status">Checking this night…</p>
    <div id="venue-reset-body" class="stack"></div>
    <div class="button-row"><button type="button" data-close-modal>Cancel</button></div>`);
  const line = $('#venue-reset-status')!;
  try {
    const preview = await client().previewNightReset(id);
    // If the dialog was closed during the request, nothing is set, so a newer attempt is not
    // overwritten.
    if (!line.isConnected) return;
    const operationId = client().operationId();
    // The attempt is in place before the controls are drawn, because their handlers do nothing
    // without one.
    attempt = { nightId: id, operationId, preview, line, afterwards, exported: false, busy: false };
    $('#venue-reset-body')!.innerHTML = String(questions(preview));
    setText(line, 'Save the backup before resetting. A second copy is retained securely on the server.');
  } catch (error) {
    // On failure the body stays empty, so there is no reset button to press.
    setText(line, messageOf(error) || 'Could not check this night. Nothing has been reset.');
  }
}

/** Notes a change, says what there is to say, and lets the button follow. */
function update(open: Attempt, change: Partial<Attempt> = {}, message?: string): void {
  // Object.assign returns `open` itself, so the values taken out here already include the change.
  // It is recorded even if the dialog has gone; just the drawing is skipped.
  const { line, busy, exported, preview } = Object.assign(open, change);
  if (!line.isConnected) return;
  if (message) {
    setText(line, message);
    line.scrollIntoView({ block: 'nearest' });
  }
  // The typed name must match exactly, including capitals and spaces.
  const named = $<HTMLInputElement>('#venue-reset-name')!.value === preview.name;
  const sure = $<HTMLInputElement>('#venue-reset-sure')!.checked;
  // All four conditions are needed. With the backup saved and the box ticked but the name one
  // letter short, the button stays disabled.
  $('#venue-reset')!.toggleAttribute('disabled', busy || !exported || !named || !sure);
}

function saveBackup(open: Attempt): void {
  try {
    // Holds the server's copy from the preview together with the local document and sync data, so
    // unsent work on this device is in the file too.
    const backup = {
      schema: 'vq-night-reset-backup-v1',
      exportedAt: nowISO(),
      server: open.preview.backup,
      localState: state,
      localSync: client().loadSide(),
    };
    exportFile(`Vq-Night-Before-Reset-${clock.now()}.json`, JSON.stringify(backup), (exported, message) =>
      update(open, { exported }, message || (exported ? 'Backup saved.' : 'Backup was not saved.')),
    );
    // With native saving, the callback above reports whether the file was written, so the step is
    // not marked as done here. Otherwise it counts as done at once, and the message asks the host
    // to check the download.
    if (savesNatively()) return;
    update(
      open,
      { exported: true },
      'Confirm the backup downloaded, then type the night name and tick the confirmation.',
    );
  } catch {
    // The empty change leaves `exported` as it was, so an earlier successful backup still counts.
    update(open, {}, 'Backup could not be exported. Nothing has been reset.');
  }
}

const refusalOf = (error: unknown): string =>
  codeOf(error) === 'night_changed_preview_again'
    ? 'The night changed. Close this dialog and preview again before resetting.'
    : messageOf(error) || 'Reset could not be confirmed. Retry safely with the same request.';

async function reset(open: Attempt): Promise<void> {
  const { nightId, operationId, preview, line } = open;
  // Marking the attempt busy disables the button, so a second press cannot send the request again
  // while the first is under way.
  update(open, { busy: true }, 'Resetting this night…');
  try {
    // The fingerprint ties the request to the state that was previewed. If the service answers
    // that the night has changed, refusalOf tells the host to preview again.
    const confirmation = {
      operationId,
      fingerprint: preview.fingerprint,
      confirmName: preview.name,
      confirmReset: true,
    };
    await client().resetSharedNight(nightId, confirmation);
  } catch (error) {
    // Clearing busy makes the button usable again, and a retry reuses this attempt with its
    // operationId.
    return update(open, { busy: false }, refusalOf(error));
  }
  // Until its fixtures have been published again, the night would be shown without any.
  await client().syncNow();
  toast('Night reset. All fixtures are ready; standings start at zero.', 'good');
  // If the host has closed the dialog meanwhile, closeModal could shut a different one, so the
  // toast is all that follows.
  if (!line.isConnected) return;
  closeModal();
  open.afterwards(nightId);
}

/**
 * Turns a function of the attempt into an event handler. Without an attempt nothing happens, and
 * the event itself is not passed on, so update runs with its empty default change.
 */
const withAttempt = (work: (open: Attempt) => unknown) => () => void (attempt && work(attempt));
onInput('#venue-reset-name', withAttempt(update));
onChange('#venue-reset-sure', withAttempt(update));
onClick('#venue-reset-backup', withAttempt(saveBackup));
onClick('#venue-reset', withAttempt(reset));
