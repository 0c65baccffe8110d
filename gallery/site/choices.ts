/** Language and theme as the device keeps them. The application writes both before it opens this page. */
import { device } from '../../src/core/storage';

type Choice = 'vq.language' | 'vq.theme';

export function storedChoice(key: Choice): string {
  try {
    return device.getItem(key) ?? '';
  } catch {
    return '';
  }
}

export function keepChoice(key: Choice, value: string): void {
  try {
    device.setItem(key, value);
  } catch {
    // The choice still holds for this visit.
  }
}
