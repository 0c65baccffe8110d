/**
 * One device can score for several hosts over time. Each such role has a workspace: its own complete set of keys,
 * told apart by a prefix, entered and left by reloading the page.
 */

import { announce } from '../core/dom';
import { onSetAside } from '../core/memory';
import { device, installStore, type KeyValueStore, keysOf, store, watchWrites } from '../core/storage';
import { POINTER_KEY, workspaceCode, workspacePrefix } from './keys';

export interface Workspace {
  readonly code: string;
  readonly prefix: string;
}

/** The workspace that the device's pointer names, or null. */
export function activeWorkspace(): Workspace | null {
  const code = device.getItem(POINTER_KEY);
  return code !== null && workspaceCode(code) ? { code, prefix: workspacePrefix(code) } : null;
}

/** The workspace this page was started in. */
let current: Workspace | null = null;
onSetAside(() => {
  const own = current;
  current = null;
  return () => {
    current = own;
  };
});
export const currentWorkspace = () => current;
export const keyPrefix = () => current?.prefix ?? '';

/** The bytes under one of the page's keys, exactly as stored. */
export const readPhysical = (key: string) => device.getItem(keyPrefix() + key);

/** The keys behind a prefix as a storage of their own. */
function prefixedView(prefix: string, texts: KeyValueStore): KeyValueStore {
  const own = () =>
    keysOf(texts)
      .filter(key => key.startsWith(prefix))
      .map(key => key.slice(prefix.length));
  return {
    get length() {
      return own().length;
    },
    key: index => own()[index] ?? null,
    getItem: key => texts.getItem(prefix + key),
    setItem: (key, value) => texts.setItem(prefix + key, value),
    removeItem: key => texts.removeItem(prefix + key),
    clear: () => {
      for (const key of own()) texts.removeItem(prefix + key);
    },
  };
}

/** Shows the page only the keys of the active workspace, where there is one. */
export function openWorkspace(texts: KeyValueStore): void {
  current = activeWorkspace();
  if (!current) return;
  const { prefix } = current;
  watchWrites((key, text) => {
    if (key.startsWith(prefix)) announce('vq:match-storage-write', { key: key.slice(prefix.length), value: text() });
  });
  installStore(prefixedView(prefix, texts));
  try {
    store.setItem('vq.device-role', 'local');
  } catch {
    // A storage that is full refuses the document, too, and that brings up its recovery.
  }
}
