/*
 * Starts the device watchers; a second call would add second observers and listeners.
 */
import { keepTitle } from './build';
import { watchNetwork } from './connectivity';
import { markDevice, watchHeight } from './device';

export function startDevice(): void {
  keepTitle();
  markDevice();
  watchNetwork();
  watchHeight();
}
