/** The two reports on screen: the snapshot in a dialog of its own, the fuller one inside Account & Sync. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { flag, html } from '../../core/markup';
import { exportFile, savesNatively } from '../../page/export-file';
import { vqFocusDialogNode } from '../../page/focus';
import { field } from '../../page/kit';
import { client } from '../memory';
import { mountPanel, panelById, panelOf, say, statusLine } from './panel';
import { readOnlyDiagnosticSnapshot, syncDiagnostics } from './reports';

/**
 * The header chip in chip.ts repeats this id as a literal in its aria-controls, so the two must
 * change together.
 */
const ID = 'vq-readonly-sync-diagnostics';
const CLOSE = '[data-vq-sync-close]';
const SAVE_LINE = 'vq-sync-report-status';

/**
 * Both reports pass through here, with an indent of two spaces. The sync report's save button
 * later reads its text back from this textarea, so what is rendered here is also what gets
 * exported.
 */
const jsonField = (label: string, name: string, rows: number, report: object) =>
  field(
    label,
    html`<textarea readonly rows="${rows}" aria-label="${name}" data-vq-no-translate>${JSON.stringify(report, null, 2)}</textarea>`,
  );

/** Makes no request, and changes nothing. */
export function openReadOnlyDiagnostics(): void {
  // A second tap while the dialog is open moves the focus to its Close button. The snapshot on
  // view is then the earlier one; a fresh one needs closing and opening again.
  const open = panelById(ID);
  if (open) return void vqFocusDialogNode($(CLOSE, open));
  mountPanel(
    { id: ID, label: 'Sync diagnostics', focus: CLOSE },
    html`
      <h2>Sync diagnostics</h2>
      <p class="note">This is a snapshot of saved state. It does not verify a live connection or upload pending work.</p>
      ${jsonField('Saved connection and queue status', 'Saved sync diagnostic snapshot', 20, readOnlyDiagnosticSnapshot())}
      <button type="button" class="primary" data-vq-sync-close>Close</button>`,
  );
}

type Report = ReturnType<typeof syncDiagnostics>;

function operationLine({ type, state, attempts, error, blockedDependencies }: Report['queue'][number]): string {
  const missing = blockedDependencies.map(
    ({ kind, localId, removed }) => `${kind} ${localId}${removed ? ' (removed locally)' : ''}`,
  );
  // An operation waiting for one removed record reads: type · PENDING · attempts 0 · No error
  // recorded · waiting for kind and id (removed locally). An absent HTTP status or an empty list
  // yields a falsy entry, which the filter drops.
  const known = [type, state, `attempts ${attempts}`, error?.code ?? 'No error recorded'];
  return [...known, error?.status && `HTTP ${error.status}`, missing.length && `waiting for ${missing.join(', ')}`]
    .filter(Boolean)
    .join(' · ');
}

/**
 * One report object feeds the file name, the list and the JSON, so the three describe the same
 * moment.
 */
export function showSyncReport(section: HTMLElement): void {
  const report = syncDiagnostics();
  // Colons and dots become dashes to suit file systems: 10:20:30.123Z turns into 10-20-30-123Z.
  const fileName = `Vq-Vantor-Lab-sync-diagnostics-${report.generatedAt.replace(/[:.]/g, '-')}.json`;
  const lines = report.queue.filter(row => row.state !== 'SYNCED').map(operationLine);
  const unavailable = savesNatively()
    ? ''
    : 'File export is unavailable. Select the report text or screenshot the operation list.';
  // The section must be visible before the last line focuses the textarea, because a hidden
  // element cannot take focus.
  section.hidden = false;
  section.innerHTML = String(html`
    <h3>Sync report</h3>
    <p class="note">This snapshot shows the saved queue. It does not send or delete pending items. Screenshot the operation list below, or save the report.</p>
    <p>${report.version} · ${report.generatedAt} · ${report.lastError?.code ?? 'No global error recorded'}</p>
    <ol>${(lines.length ? lines : ['No outstanding queue operations in this snapshot.']).map(line => html`<li>${line}</li>`)}</ol>
    ${jsonField('Report JSON', 'Sync report JSON', 8, report)}
    <button type="button" data-vq-save-sync-report="${fileName}"${flag('disabled', unavailable)}>Save this sync report</button>
    ${statusLine(SAVE_LINE, unavailable)}`);
  vqFocusDialogNode($('textarea', section));
}

onClick('data-vq-sync-diagnostics', () => {
  // A side document that could not be read has the recovery screen in its place.
  if (client.side) openReadOnlyDiagnostics();
});

onClick('data-vq-save-sync-report', (fileName, button) => {
  const panel = panelOf(button);
  try {
    // The shown text is exported instead of a newly built report, so the file matches the screen.
    // A missing textarea throws inside the try and leads to the same advice as a failed export.
    exportFile(fileName, $<HTMLTextAreaElement>('#vq-sync-report textarea', panel)!.value);
    say(panel, SAVE_LINE, `Save dialog requested for ${fileName}. Keep this screen if saving fails.`);
  } catch {
    say(panel, SAVE_LINE, 'Could not open file export. Select the report text or screenshot the operation list.');
  }
});
