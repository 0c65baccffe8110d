/** `Vq.Shell.Devices`: what kind of device this is, for modules that should not know the sync client. */
import { STATE_VERSION, Vq } from '../core/root';
import { Modernization } from '../seams/modernization';
import { sync } from './client';

/**
 * The first yes decides, so a match phone is never reported as a board or a host. Without a sync
 * client the answer is `local`.
 */
function mode(): string {
  const client = sync();
  if (client?.isMatchPhone?.()) return 'league-night-device';
  if (client?.isBoardDevice?.()) return 'legacy-board-device';
  return client?.playerAccountHost?.() ? 'host' : 'local';
}

const Devices = Object.freeze({
  apiVersion: 1,
  stateVersion: STATE_VERSION,
  authoritative: true,
  owner: 'scoring-device-compatibility-shell',
  mode,
  guestLeagueScoring: true,
  // The client is looked up at each call, so one that starts after registration is still found.
  host: () => sync()?.playerAccountHost?.() ?? null,
  sync: () => sync()?.syncNow?.(),
  runtimeAvailable: () => Boolean(sync()),
});

/**
 * `Vq.Shell` must exist by now, since `Object.assign` throws on undefined.
 */
export function registerDevices(): void {
  Object.assign(Vq.Shell as object, { Devices });
  Modernization.use('devices', { provider: 'm2-compatibility-shell', contractVersion: 1, mode, sync: Devices.sync });
}
