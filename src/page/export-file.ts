import { remembered } from '../core/memory';
import { neighbour } from '../core/neighbours';

const ADDRESS_LIFE = 60_000;

type ExportAnswer = (ok: boolean, message?: string) => void;
const unheard: ExportAnswer = () => {};
const exporting = remembered(() => ({ answered: unheard }));

/** The native side calls this, as `vqNativeExportResult`, when the user has chosen or given up. */
export const nativeExportResult: ExportAnswer = (ok, message) => exporting.answered(ok, message);

export const savesNatively = () => typeof neighbour('VqNative')?.exportJson === 'function';

/** Hands a text file to the native side, or to the browser as a download. */
export function exportFile(fileName: string, text: string, onAnswer: ExportAnswer = unheard): void {
  exporting.answered = onAnswer;
  const bridge = neighbour('VqNative');
  if (bridge?.exportJson) {
    bridge.exportJson(fileName, text);
    return;
  }
  const address = URL.createObjectURL(new Blob([text], { type: 'application/json' }));
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFE);
}
