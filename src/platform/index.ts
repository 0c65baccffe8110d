import { keepTitle } from './build';
import { watchNetwork } from './connectivity';
import { markDevice, watchHeight } from './device';
import './modernization';
import './state-export';

export function startPlatform(): void {
  keepTitle();
  markDevice();
  watchNetwork();
  watchHeight();
}
