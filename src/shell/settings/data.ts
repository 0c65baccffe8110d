/** The cards that take or replace the whole document: backup and restore, reset, and clear. */
import { uuid } from '../../core/clock';
import { onChange, onClick } from '../../core/controls';
import { messageOf } from '../../core/errors';
import { html, type Markup } from '../../core/markup';
import { ops } from '../../core/operations';
import { following } from '../../data/disk/copies';
import { replaceState, state } from '../../data/document';
import type { StateDocument } from '../../data/records';
import { change } from '../../data/save';
import { sharedPlay } from '../../domain/match/result/shared';
import { downloadJSON } from '../../intake/backup';
import { completeParts } from '../../intake/defaults/complete';
import { initialState } from '../../intake/defaults/initial';
import { importJSON } from '../../intake/import/install';
import { askToConfirm, tell } from '../../page/ask';
import { card } from '../../page/kit';
import { onceOnly } from '../../page/second-tap';
import { toast } from '../../page/toast';
import { endSelection } from '../../roster/list/selection';
import { m14ResetSetupDraft } from '../../setup/draft/draft';
import { closeSetup } from '../../setup/leaving';
import { forgetScreens } from '../navigation/history';
import { resetSettingsDraft } from './draft';

/**
 * Offers export, import, reset and clear, and carries out the replacement of the whole document.
 * Reset and clear ask first and then share one path: a fresh document is completed, given its own
 * id, put in place, and what the screens remembered is dropped. An import leaves the replacing to
 * importJSON and compares the document before and after to learn whether that happened. Both ways
 * end in the same forgetting, because remembered drafts, selections and history refer to the old
 * document.
 */
export const backupCard = (): Markup =>
  card(
    { title: 'Backup & restore' },
    html`
      <div class="button-row">
        <button type="button" class="primary" id="export-data">Export All Data · JSON</button>
        <label class="file-button">
          <span>Import JSON</span>
          <input type="file" id="import-data" class="visually-hidden" accept="application/json,.json">
        </label>
      </div>
      <p class="note">Import replaces the current local dataset after validation.</p>`,
  );

export const demonstrationCard = (): Markup =>
  card(
    { title: 'Demonstration data', note: 'Restore the five sample players and remove all games.' },
    html`<div class="button-row"><button type="button" id="reset-demo">Reset Demonstration Data</button></div>`,
  );

export const clearCard = (): Markup =>
  card(
    { title: 'Danger zone', note: 'Remove every local player, game and setting from this browser.' },
    html`<div class="button-row"><button type="button" class="danger" id="clear-data">Clear All Data</button></div>`,
  );

/** Nothing that is remembered outside the document may lead to a game or a player of the one before. */
function forgetOldDocument(): void {
  closeSetup();
  m14ResetSetupDraft();
  endSelection();
  resetSettingsDraft();
  forgetScreens();
}
// The same forgetting is hung on an object of the data layer, so that layer can run it without
// importing anything from the shell.
following.forget = forgetOldDocument;

const RESULTS_WAIT = 'Results that have not reached the league are lost.';
/**
 * The warning goes on a second line only if shared play reports a loss at the moment of asking.
 * The answer is returned directly, so callers stop on false before anything has changed.
 */
const askToRemove = (question: string): boolean =>
  askToConfirm(sharedPlay.wouldBeLost() ? `${question}\n${RESULTS_WAIT}` : question);

/**
 * The parts and the new id are set before the swap, so the document is whole and has its own
 * identity from the moment it becomes the state.
 */
function startOver(fresh: StateDocument): void {
  completeParts(fresh);
  fresh.documentId = uuid();
  // Replacing and forgetting stay within one change, so no step after it meets the new document
  // together with drafts of the old one.
  change(() => {
    replaceState(fresh);
    forgetOldDocument();
  });
  sharedPlay.startOver();
}

async function restore(file: File | undefined): Promise<void> {
  const before = state;
  await importJSON(file);
  // `state` is a live import, so after the wait it names whatever document is in place by then.
  // The same object means that nothing was replaced, and the drafts and history must stay.
  if (state === before) return;
  forgetOldDocument();
  // The import has drawn its document under what was typed for the old one.
  ops.renderApp();
}

onceOnly.add('#export-data');
onClick('#export-data', () => downloadJSON());

// The file is taken out before the box is emptied, since emptying it also empties its list of
// files. If the choice was cancelled, undefined is passed on.
onChange('#import-data', (_id, control) => {
  const chooser = control as HTMLInputElement;
  const file = chooser.files?.[0];
  // Or the same file could not be chosen again.
  chooser.value = '';
  // Nothing awaits this handler, so a failure has to be caught here. It leaves restore before the
  // forgetting, and the screens keep what they remembered.
  restore(file).catch(error => tell(messageOf(error)));
});

onClick('#reset-demo', () => {
  if (!askToRemove('Reset to the demonstration players and remove all games?')) return;
  startOver(initialState());
  toast('Demonstration data restored', 'good');
});

export function clearAllData(): void {
  if (!askToRemove('Permanently clear every player, League Night, Golf game and setting on this device?')) return;
  // Clearing starts from the same initial document as the reset and only empties its players, so
  // the settings go back to their initial values.
  startOver({ ...initialState(), players: [] });
  toast('All local data cleared');
}
onClick('#clear-data', clearAllData);
