/** The backup of everything, as a file. */
import { today } from '../core/clock';
import { setText } from '../core/neighbours';
import { state } from '../data/document';
import { exportFile, savesNatively } from '../page/export-file';
import { rcImportFileSizeAllowed } from './import/import';

/** The line under the export button, made on first use: a redraw takes it away. */
function statusLine(): HTMLElement {
  const shown = document.getElementById('backup-export-status');
  if (shown) return shown;
  const line = document.createElement('p');
  line.id = 'backup-export-status';
  line.setAttribute('aria-live', 'polite');
  document.getElementById('export-data')?.closest('.card')?.append(line);
  return line;
}

/**
 * The text is set before the warning is appended, so each message replaces the one before together
 * with its warning.
 */
function tell(message: string, tooLarge = false): void {
  const line = statusLine();
  setText(line, message);
  if (!tooLarge) return;
  const warning = document.createElement('strong');
  warning.className = 'notice warning stack';
  setText(warning, 'This backup is over the 25 MiB import limit and cannot be imported here.');
  line.append(' ', warning);
}

/**
 * The limit counts UTF-8 bytes, not characters: 'é' has length 1 but takes 2 bytes.
 */
const importable = (text: string) => rcImportFileSizeAllowed(new TextEncoder().encode(text).length);

/** Indented for people to read, unless that alone would keep it from being imported again. */
export function backupText(): string {
  const indented = JSON.stringify(state, null, 2);
  return importable(indented) ? indented : JSON.stringify(state);
}

export function downloadJSON(): void {
  // Read outside the try, because the catch needs it to choose its message.
  const native = savesNatively();
  try {
    const text = backupText();
    const tooLarge = !importable(text);
    // Said before the export starts, so that an answer from the native side cannot be overwritten
    // by this prompt.
    if (native) tell('Choose where to save your backup.', tooLarge);
    // The size warning is repeated only after a success, since a failed save leaves no file to
    // warn about.
    exportFile(`wenlo-and-darts-${today()}.json`, text, (ok, message) =>
      tell(message || (ok ? 'Backup saved' : 'Backup was not saved'), ok && tooLarge),
    );
    // Reached only if exportFile did not throw; it claims no more than a request.
    if (!native) tell('Backup download requested. Check your downloads.', tooLarge);
  } catch {
    const failure = native ? 'Could not open the save dialog.' : 'Could not download the backup.';
    tell(`${failure} Your data is unchanged. Please try again.`);
  }
}
