import { watchNetwork } from './connectivity';
import { markDevice, watchHeight } from './device';

export function startPlatform(): void {
  markDevice();
  watchNetwork();
  watchHeight();
}
