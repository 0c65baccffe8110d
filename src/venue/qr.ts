/** `VqQr`: draws a text as a QR code. Whoever draws one reads it from the page at that moment. */
import { type QRCodeRenderersOptions, toCanvas } from 'qrcode';
import { neighbour } from '../core/neighbours';

declare module '../core/neighbours' {
  interface Neighbours {
    VqQr: typeof VqQr;
  }
}

export const VqQr = Object.freeze({ toCanvas });

const QUIET_ZONE = 4;

export function drawQr(
  canvas: HTMLCanvasElement,
  text: string,
  look: QRCodeRenderersOptions,
  failed: (error: unknown) => void,
): void {
  try {
    neighbour('VqQr')!.toCanvas(canvas, text, { margin: QUIET_ZONE, ...look }, error => error && failed(error));
    // The encoder fixes the size, which a narrow phone must be free to lessen.
    canvas.removeAttribute('style');
  } catch (error) {
    failed(error);
  }
}
