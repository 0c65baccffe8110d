import { neighbour } from '../core/neighbours';

const ADDRESS_LIFE = 60_000;

/** Hands a text file to the native side, or to the browser as a download. */
export function exportFile(fileName: string, text: string): void {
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
