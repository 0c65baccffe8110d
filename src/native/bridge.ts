/** `Vq.Native`: the bridge of the Android side, where there is one. */
import { type NativeBridge, neighbour } from '../core/neighbours';
import { Vq } from '../core/root';

declare module '../core/neighbours' {
  interface Neighbours {
    NativeBridge: NativeBridge;
    Android: NativeBridge;
  }
}

/**
 * Looked up at every call and not kept, so a bridge that appears later is still found. The first
 * name present wins.
 */
const bridge = (): NativeBridge | null =>
  neighbour('VqNative') ?? neighbour('NativeBridge') ?? neighbour('Android') ?? null;

Vq.define('Native', {
  owner: 'optional-native-bridge',
  bridge,
  available: () => bridge() !== null,
  // The second method is tried when the first is missing or answers something falsy; with neither,
  // the answer is false.
  pickImage: (...args: unknown[]) => bridge()?.pickImage?.(...args) || bridge()?.openImagePicker?.(...args) || false,
  status: () => ({ available: bridge() !== null, modifiedInM16A: false }),
});
