/**
 * Which is newer, the page's storage or its copy on the disk? After the browser has been killed, `localStorage` is what
 * it was minutes ago, as a whole; and another script may have changed it since. No clock is asked.
 */
import type { Kept } from './database';

export type Verdict =
  | 'same'
  /** The text, or its absence, is another script's doing. */
  | 'believed'
  /** The storage has gone back to an earlier moment, or had not been given the latest content yet. */
  | 'behind';

export interface Found {
  /** The fingerprint of the text in `localStorage`; null where there is none. */
  readonly print: string | null;
  readonly kept: Kept | undefined;
  /** When this page wrote that very text first; undefined when it never did. */
  readonly writtenAt: number | undefined;
}

/**
 * `givenBack` is the moment up to which this very start was given back what the storage had lost. Whatever of it is gone
 * again has been taken by a script, which would do so at every start.
 */
export function compareStorage(found: ReadonlyMap<string, Found>, givenBack = -1): Map<string, Verdict> {
  // The storage as a whole is at least as new as its newest text. One that is empty tells nothing: a browser that finds
  // its files damaged begins anew without a word.
  const moment = Math.max(-1, ...[...found.values()].map(({ writtenAt }) => writtenAt ?? -1));

  const verdictOn = ({ print, kept, writtenAt }: Found): Verdict => {
    if (!kept) return print === null ? 'same' : 'believed';
    if (print === kept.stored) return kept.at > kept.storedAt ? 'behind' : 'same';
    if (kept.storedAt <= givenBack) return 'believed';
    if (print === null) return kept.since <= moment ? 'believed' : 'behind';
    return writtenAt === undefined || kept.storedAt <= moment ? 'believed' : 'behind';
  };
  return new Map([...found].map(([key, one]) => [key, verdictOn(one)]));
}
