/*
 * Judges a made-up storage of two keys and checks the verdict on the first, `document`. The other
 * key sways that verdict only through its `writtenAt`, which can raise the moment that the storage
 * as a whole has reached. Single letters do for fingerprints, since these are only compared for
 * equality.
 */
import { expect, it } from 'vitest';
import type { Kept } from './database';
import { compareStorage, type Found } from './newer';

/** A text last written at this moment, that was there before unless told otherwise. */
const kept = (stored: string | null, storedAt: number, changes: Partial<Kept> = {}): Kept => ({
  at: storedAt,
  since: 1,
  stored,
  storedAt,
  ...changes,
});
/**
 * Without `writtenAt` the page never wrote that text; without `known` the disk has no record of
 * the key.
 */
const found = (print: string | null, known?: Kept, writtenAt?: number): Found => ({ print, kept: known, writtenAt });
/** A key that tells how new the storage as a whole is. */
const seenAt = (moment: number): Found => found('note', kept('note', moment), moment);

/** Nothing was given back right before this start. */
const NEVER = -1;

// When the browser was killed, the storage's moment is max(2, 5) = 5 and `b` was stored at 9, so
// `a` is `behind`. Had `b` been stored at 4, the storage must have held it, so `a` came later and
// is `believed`. The number before the verdict is `givenBack`: what was stored at 2 is believed
// with 2, but 9 is past 8.
it.each<[string, Found, Found, number, string]>([
  ['nothing has happened', found('b', kept('b', 5), 5), seenAt(5), NEVER, 'same'],
  ['a long document was not written yet', found('b', kept('b', 5, { at: 8 }), 5), seenAt(5), NEVER, 'behind'],
  ['the browser was killed', found('a', kept('b', 9), 2), seenAt(5), NEVER, 'behind'],
  ['it was killed before the storage had the key', found(null, kept('b', 9, { since: 7 })), seenAt(5), NEVER, 'behind'],
  ['it was killed after the key was removed', found('a', kept(null, 9), 2), seenAt(5), NEVER, 'behind'],
  ['another script has written', found('x', kept('b', 9)), seenAt(5), NEVER, 'believed'],
  ['another script has written an old text again', found('a', kept('b', 4), 2), seenAt(5), NEVER, 'believed'],
  ['another script has removed it', found(null, kept('b', 9)), seenAt(5), NEVER, 'believed'],
  ['an older build has made the storage', found('x'), found('y'), NEVER, 'believed'],
  ['a new storage was killed at once', found(null, kept('b', 2)), found(null, kept('n', 2)), NEVER, 'behind'],
  ['all of it has gone', found(null, kept('b', 2)), found(null, kept('n', 2)), NEVER, 'behind'],
  ['all of it has gone again', found(null, kept('b', 2)), found(null, kept('n', 2)), 2, 'believed'],
  ['another copy has played on since', found('a', kept('b', 9), 2), seenAt(5), 8, 'behind'],
])('when %s, the storage is judged so', (_what, document, other, givenBack, verdict) =>
  expect(
    compareStorage(
      new Map([
        ['document', document],
        ['other', other],
      ]),
      givenBack,
    ).get('document'),
  ).toBe(verdict),
);
