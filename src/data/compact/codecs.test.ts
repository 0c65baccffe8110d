/*
 * Checks first that the two envelope codecs give a text back to the letter and refuse damaged
 * envelopes, then that the gateway picks the right form when a storage is full. The helpers build
 * documents with deliberate repetition, since only repetition gives an envelope something to save.
 * Refusals are provoked by putting the real tag before an altered body, so that the decoder's own
 * checks are reached. The last group sets the quota below the length of the plain text, so that
 * writes fall through to the compact forms in their order.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { useStorage } from '../../testing/storage';
import { deviceTexts, gateway } from '../gateway';
import { STORAGE_KEY, SYNC_KEY } from '../keys';
import { LARGEST_TEXT } from './paths';
import { decodeSync, encodeSync, SYNC_TAG } from './sync-codec';
import { decodeState, encodeState, UNDO_FORMAT, UNDO_TAG } from './undo-codec';

const visit = (number: number) => ({ id: `visit_${number}`, playerId: 'demo_p1', score: 60, remaining: 501 - number });
const visits = (count: number) => Array.from({ length: count }, (_, index) => visit(index));

/** A document whose engine repeats its log in every undo snapshot, with a member name that is easy to lose. */
function longMatch(count = 40): string {
  // Snapshot 0 holds 15 of the 40 visits and snapshot 24 holds 39, each an exact beginning of the
  // engine's own log. That is what the envelope replaces by a reference with a length.
  const undoStack = Array.from({ length: 25 }, (_, index) => ({ visits: visits(count - 25 + index), input: '' }));
  const engine = { kind: 'x01', visits: visits(count), events: [], undoStack };
  // JSON.parse makes `__proto__` an own member, which stringify writes out. In an object literal
  // the same name would set the prototype and vanish from the text.
  const document = { players: [], nights: [{ matches: [{ engine }] }], odd: JSON.parse('{"__proto__":{"kept":1}}') };
  return JSON.stringify(document);
}

/**
 * The long note makes a row worth sharing; without it the codec would leave the repeats where they
 * are.
 */
const row = (id: number) => ({ organizationPlayerId: `p${id}`, displayName: 'A name', note: 'x'.repeat(200) });
const sideDocument = () =>
  JSON.stringify({ queue: [{ payload: row(1) }], entities: { a: row(1), b: row(2) }, remote: [row(1), row(2), null] });

describe('the compact state document', () => {
  it('gives the text back to the letter and is much shorter', () => {
    const text = longMatch();
    const compact = encodeState(text);
    expect(compact.startsWith(UNDO_TAG)).toBe(true);
    expect(compact.length).toBeLessThan(text.length / 3);
    expect(decodeState(compact)).toBe(text);
    expect(encodeState(text)).toBe(compact);
  });

  it.each(['null', '[]', 'no json', '{"players":[]}', '{"players":[],"nights":[]}'])('leaves %s as it is', text => {
    expect(encodeState(text)).toBe(text);
  });

  it('leaves text alone that it would not give back to the letter', () => {
    // Only the first bracket changes. The text still parses to the same document, but writing it
    // out again would lose the space, so the encoder must answer its input.
    const spaced = longMatch().replace('[', '[ ');
    expect(encodeState(spaced)).toBe(spaced);
  });

  // Parsed anew at each call, because `withRef` changes the body in place and the cases must not
  // see one another's damage.
  const body = () => JSON.parse(encodeState(longMatch()).slice(UNDO_TAG.length));
  const withRef = (change: object) => {
    const changed = body();
    Object.assign(changed.refs[0], change);
    return changed;
  };
  const logPath = ['nights', 0, 'matches', 0, 'engine'];
  // Each case breaks one rule and expects its own message. Length 41 is one more than the 40
  // visits of the log. The log of another name gets length 1, well within the 25 snapshots, so
  // that its length cannot be the reason for the refusal.
  it.each([
    ['another format', 'Unsupported Vq storage format', { ...body(), vqStorageFormat: 'v2' }],
    ['one member more', 'Invalid Vq compact state', { ...body(), extra: 1 }],
    ['a negative length', 'Invalid undo prefix', withRef({ length: -1 })],
    ['a way that leads nowhere', 'Invalid recovery reference', withRef({ path: ['x'] })],
    ['a way that is no list', 'Invalid recovery path', withRef({ path: 'x' })],
    ['one place twice', 'Invalid undo prefix data', withRef({ path: body().refs[1].path })],
    ['too long a beginning', 'Invalid undo prefix data', withRef({ length: 41 })],
    ['a log of another name', 'Invalid undo prefix scope', withRef({ source: [...logPath, 'undoStack'], length: 1 })],
  ])('refuses an envelope with %s', (_what, message, changed) => {
    expect(() => decodeState(UNDO_TAG + JSON.stringify(changed))).toThrow(message);
  });

  it.each([1, 2])('refuses an envelope that %i snapshots would make larger than any storage', snapshots => {
    // The envelope holds the long string once, about half the limit. One snapshot expands to a
    // second copy, and the JSON around the two halves already takes the text over the limit; two
    // snapshots make three halves.
    const engine = { visits: ['x'.repeat(LARGEST_TEXT / 2)], undoStack: Array(snapshots).fill({ visits: [] }) };
    const source = ['nights', 0, 'visits'];
    const refs = engine.undoStack.map((_, index) => ({
      path: ['nights', 0, 'undoStack', index, 'visits'],
      source,
      length: 1,
    }));
    const large = { vqStorageFormat: UNDO_FORMAT, state: { players: [], nights: [engine] }, refs };
    expect(() => decodeState(UNDO_TAG + JSON.stringify(large))).toThrow('Expanded recovery state exceeds safe size');
  });
});

describe('the compact side document', () => {
  it('keeps a repeated row once and gives the text back to the letter', () => {
    const text = sideDocument();
    const compact = encodeSync(text);
    // The first row stands in three places and the second in two, yet five rows become two values.
    // The real null in `remote` has to survive beside the nulls that mark references.
    expect(JSON.parse(compact.slice(SYNC_TAG.length)).values).toHaveLength(2);
    expect(decodeSync(compact)).toBe(text);
  });

  it('leaves a document alone whose repeated values are short', () => {
    // A reference with its path and index takes about thirty characters, far more than the second
    // 'short' would save.
    const text = JSON.stringify({ queue: [], entities: {}, remote: ['short', 'short'] });
    expect(encodeSync(text)).toBe(text);
  });

  // A reference must point to an existing value, and its place must hold null until it is filled.
  // The cases break this with an empty value list, with a place that holds 1, and with one path
  // named twice.
  it.each([
    ['Invalid compact sync data', { format: 2, state: {}, values: [], refs: [] }],
    ['Invalid sync reference', { format: 1, state: { a: null }, values: [], refs: [{ path: ['a'], index: 0 }] }],
    ['Invalid sync reference', { format: 1, state: { a: 1 }, values: [1], refs: [{ path: ['a'], index: 0 }] }],
    [
      'Duplicate sync reference',
      {
        format: 1,
        state: { a: null },
        values: [1],
        refs: [
          { path: ['a'], index: 0 },
          { path: ['a'], index: 0 },
        ],
      },
    ],
  ])('refuses what says "%s"', (message, body) => {
    expect(() => decodeSync(SYNC_TAG + JSON.stringify(body))).toThrow(message);
  });
});

describe('a full storage', () => {
  // A bridge stub left behind would offer its native form first in the tests that follow.
  afterEach(() => vi.unstubAllGlobals());
  const reversed = (text: string) => [...text].reverse().join('');

  it('stores plain text while there is room', () => {
    const storage = useStorage();
    deviceTexts.setItem(STORAGE_KEY, longMatch());
    expect(storage.getItem(STORAGE_KEY)).toBe(longMatch());
  });

  it.each([
    ['the document', STORAGE_KEY, longMatch(), UNDO_TAG],
    ['the side document of a workspace', `vq.match-phone.ABCDEFGH.${SYNC_KEY}`, sideDocument(), SYNC_TAG],
  ])('stores %s in its own compact form', (_what, key, text, tag) => {
    const storage = useStorage();
    // One character too few for the plain text. With no bridge there is no native form, so the
    // envelope is the first one tried.
    storage.quota = text.length - 1;
    deviceTexts.setItem(key, text);
    expect(storage.getItem(key)!.startsWith(tag)).toBe(true);
    expect(deviceTexts.getItem(key)).toBe(text);
  });

  it("takes the bridge's compressor first, and only when it gives the text back", () => {
    const storage = useStorage();
    storage.quota = longMatch().length - 1;
    // The stub's packed text is only a mark and a number, but its decompressor answers the whole
    // document, so the proof before the write succeeds.
    vi.stubGlobal('VqNative', {
      compressStorage: (text: string) => `#${text.length}`,
      decompressStorage: () => longMatch(),
    });
    deviceTexts.setItem(STORAGE_KEY, longMatch());
    expect(storage.getItem(STORAGE_KEY)).toBe(`VqGZIP1\n#${longMatch().length}`);
    expect(gateway.codec.decode(storage.getItem(STORAGE_KEY))).toBe(longMatch());
    expect(gateway.codec.decode(null)).toBeNull();

    // This decompressor answers 'trohs', which is not the document. The failed proof is thrown
    // instead of moving on to the envelope, and the form stored before stays. The 41st visit makes
    // the new text too long for the quota as well.
    vi.stubGlobal('VqNative', { compressStorage: () => 'short', decompressStorage: reversed });
    expect(() => deviceTexts.setItem(STORAGE_KEY, longMatch(41))).toThrow('Compressed storage verification failed');
    expect(storage.getItem(STORAGE_KEY)).toBe(`VqGZIP1\n#${longMatch().length}`);
    // A native form can be read only through the bridge, so without it the reader must throw and
    // not hand out the packed text.
    vi.unstubAllGlobals();
    expect(() => deviceTexts.getItem(STORAGE_KEY)).toThrow('Compressed app data could not be read');
  });

  it('compresses by itself when nothing else helps', () => {
    // No night has an undo log, so the envelope saves nothing and the page's own compressor is
    // left. The names check that characters beyond one byte survive it.
    const text = JSON.stringify({ players: [], nights: Array.from({ length: 500 }, () => ({ name: 'Ünïcode 飞镖' })) });
    const storage = useStorage();
    storage.quota = text.length / 2;
    deviceTexts.setItem(STORAGE_KEY, text);
    expect(storage.getItem(STORAGE_KEY)!.startsWith('VqPACK2\n')).toBe(true);
    expect(deviceTexts.getItem(STORAGE_KEY)).toBe(text);
  });

  it('passes the quota error on when no form fits, and for every other key', () => {
    const storage = useStorage({ [STORAGE_KEY]: 'before' });
    storage.quota = 30;
    expect(() => deviceTexts.setItem(STORAGE_KEY, longMatch())).toThrow('quota');
    expect(() => deviceTexts.setItem('vq.other', longMatch())).toThrow('quota');
    expect(storage.getItem(STORAGE_KEY)).toBe('before');
    // Refused attempts count too: plain text, envelope and page form for the document, then only
    // the plain text for the other key, which has no compact form. 'before' is too short to give
    // up any room, so it is not rewritten.
    expect(storage.writes).toBe(4);
  });
});
