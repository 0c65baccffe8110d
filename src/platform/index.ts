/*
 * Runs four start-up steps in a fixed order; the bare imports only load their modules.
 */
import { keepTitle } from './build';
import { watchNetwork } from './connectivity';
import { markDevice, watchHeight } from './device';
import './modernization';
import './player-accounts';
import './player-identity';
import './state-export';

export function startPlatform(): void {
  keepTitle();
  markDevice();
  watchNetwork();
  watchHeight();
}
