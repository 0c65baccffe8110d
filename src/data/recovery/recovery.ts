/**
 * Data that could not be read or written is never given up: whoever fails registers here, and the recovery screen
 * stays over the page until a retry has succeeded.
 */

import { announce } from '../../core/dom';
import { rememberedMap } from '../../core/memory';
import { STORAGE_KEY } from '../keys';

export interface RecoveryEntry {
  key?: string;
  mode: 'read' | 'write';
  /** The text to export, or nothing when there is no readable copy. */
  raw: () => string | null | undefined;
  retry: () => void;
  /** Completes a half-finished change in memory; runs once, before the retry. */
  beforeRetry?: () => void;
}

export interface RecoveryState {
  readonly pending: boolean;
  readonly entries: readonly { readonly key: string; readonly mode: 'read' | 'write' }[];
}

type Registered = RecoveryEntry & { key: string };
const registry = rememberedMap<string, Registered>();

export const recoveryState = (): RecoveryState =>
  Object.freeze({
    pending: registry.size > 0,
    entries: Object.freeze([...registry.values()].map(({ key, mode }) => Object.freeze({ key, mode }))),
  });

/** What the header says while something is registered. */
export function recoveryLabel(): string | null {
  if (!registry.size) return null;
  return [...registry.values()].some(entry => entry.mode === 'read')
    ? 'Recovery needed'
    : 'Not saved · recovery needed';
}

export const unsavedWork = () => [...registry.values()].some(entry => entry.mode !== 'read' || entry.beforeRetry);

const tellChange = () => announce('vq:storage-recovery-change', recoveryState());

let showScreen: (mode: RecoveryEntry['mode']) => void = () => {};
/** Who covers the page while something is registered. */
export const onRecovery = (show: typeof showScreen) => {
  showScreen = show;
};

/** A later failure of the same key never drops a repair that has not run. */
function joinedRepair(earlier: RecoveryEntry['beforeRetry'], next: RecoveryEntry['beforeRetry']) {
  if (!earlier || earlier === next) return next;
  if (!next) return earlier;
  return () => {
    earlier();
    next();
  };
}

export function recover(options: RecoveryEntry): void {
  const key = options.key ?? STORAGE_KEY;
  const beforeRetry = joinedRepair(registry.get(key)?.beforeRetry, options.beforeRetry);
  registry.set(key, { ...options, key, beforeRetry });
  tellChange();
  showScreen(options.mode);
}

function retryEntry(entry: Registered): void {
  const repair = entry.beforeRetry;
  if (repair) {
    repair();
    delete entry.beforeRetry;
    const now = registry.get(entry.key);
    if (now?.beforeRetry === repair) delete now.beforeRetry;
  }
  entry.retry();
  // Only a reload can prove that unreadable data has become readable.
  if (entry.mode !== 'read' && registry.get(entry.key) === entry) registry.delete(entry.key);
}

/** One pass over everything registered, writes first. */
export function retryAll(): 'done' | 'reload' | 'failed' {
  const entries = [...registry.values()];
  const ordered = [
    ...entries.filter(entry => entry.mode !== 'read'),
    ...entries.filter(entry => entry.mode === 'read'),
  ];
  try {
    for (const entry of ordered) retryEntry(entry);
    if (!registry.size) return 'done';
    return [...registry.values()].every(entry => entry.mode === 'read') ? 'reload' : 'failed';
  } catch {
    return 'failed';
  } finally {
    tellChange();
  }
}

/** Everything registered as one file's text; throws when any part has no readable copy. */
export function recoveryCopy(): string {
  const entries = [...registry.values()].map(({ key, raw }) => {
    const text = raw();
    if (typeof text !== 'string') throw new Error(`No readable copy of ${key}`);
    return { key, raw: text };
  });
  return entries.length === 1 ? entries[0]!.raw : JSON.stringify({ schema: 'vq-storage-recovery-v1', entries });
}
