/** `Vq.Connectivity`: the native side's view of the network goes before the web view's. */
import { announce } from '../core/dom';
import { neighbour } from '../core/neighbours';
import { Vq } from '../core/root';

const browserOnline = () => navigator.onLine !== false;

function nativeOnline(): boolean | null {
  try {
    const online = neighbour('VqNative')?.isOnline?.();
    return online === undefined ? null : Boolean(online);
  } catch {
    return null;
  }
}

export const networkOnline = () => nativeOnline() ?? browserOnline();

declare module '../core/neighbours' {
  interface Neighbours {
    VqNetworkOnline: () => boolean;
  }
}

/** The same test, as it stands on `window` now. */
export function deviceOnline(): boolean {
  try {
    return Boolean((neighbour('VqNetworkOnline') ?? networkOnline)());
  } catch {
    return browserOnline();
  }
}

Vq.define('Connectivity', {
  owner: 'android-aware-connectivity-shell',
  browserOnline,
  nativeOnline,
  online: networkOnline,
});

/** Turns the native side's notices into the page's usual events. */
export function watchNetwork(): void {
  let known = networkOnline();
  window.addEventListener('vq:native-network', event => {
    const online = networkOnline();
    if (online !== known) announce(online ? 'online' : 'offline');
    known = online;
    if ((event as CustomEvent<{ resumed?: boolean } | null>).detail?.resumed === true) announce('vq:resume');
  });
}
