/** The backup of everything, as a file. */
import { today } from '../core/clock';
import { setText } from '../core/neighbours';
import { state } from '../data/document';
import { exportFile, savesNatively } from '../page/export-file';

/** The line under the export button, made on first use: a redraw takes it away. */
function statusLine(): HTMLElement {
  const shown = document.getElementById('backup-export-status');
  if (shown) return shown;
  const line = document.createElement('p');
  line.id = 'backup-export-status';
  line.setAttribute('aria-live', 'polite');
  // With no export button or card on the page nothing is appended, and the message goes to a line
  // that nobody sees, without an error.
  document.getElementById('export-data')?.closest('.card')?.append(line);
  return line;
}
const tell = (message: string) => setText(statusLine(), message);

export const backupText = () => JSON.stringify(state, null, 2);

export function downloadJSON(): void {
  // Asked once, so that the prompt and a failure message speak of the same way of saving.
  const native = savesNatively();
  try {
    // Told before the export starts, so that the prompt can't overwrite an answer that comes
    // through the callback.
    if (native) tell('Choose where to save your backup.');
    exportFile(`wenlo-and-darts-${today()}.json`, backupText(), (ok, message) =>
      tell(message || (ok ? 'Backup saved' : 'Backup was not saved')),
    );
    if (!native) tell('Backup download requested. Check your downloads.');
  } catch {
    const failure = native ? 'Could not open the save dialog.' : 'Could not download the backup.';
    tell(`${failure} Your data is unchanged. Please try again.`);
  }
}
