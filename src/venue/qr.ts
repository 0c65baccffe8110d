/** `VqQr`: draws a text as a QR code. Whoever draws one reads it from the page at that moment. */
import { toCanvas } from 'qrcode';

declare module '../core/neighbours' {
  interface Neighbours {
    VqQr: typeof VqQr;
  }
}

export const VqQr = Object.freeze({ toCanvas });
