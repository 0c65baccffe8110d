/*
 * Proves that text cut into compressed pieces comes back exactly, that unchanged pieces are used
 * again, and that damage is reported instead of yielding other text. The first group shares one
 * large league, read back once as its known pieces, and cuts edited copies of it against them. The
 * second runs the same damage tests over both stored forms, with one small text.
 */
import { gzipSync, strFromU8, strToU8 } from 'fflate';
import { describe, expect, it } from 'vitest';
import { useSeed } from '../../testing/games/matches';
import { STORAGE_KEY } from '../keys';
import { plainText } from './forms';
import { cutIntoPieces, type Piece, readPieces, UNREADABLE, WHOLE_TAG, writePieces } from './page-codec';

/**
 * The name mixes characters of one to four UTF-8 bytes, so character and byte counts differ. An id
 * like visit_30_5 has ten characters and scores 70, so setting 71 changes a single digit.
 */
const visit = (id: string) => ({ id, score: id.length * 7, by: 'Zoë 飞镖 🎯' });
const night = (number: number) => ({
  id: `night_${number}`,
  visits: Array.from({ length: 200 }, (_, index) => visit(`visit_${number}_${index}`)),
});
const league = () => ({ players: ['Ann'], nights: Array.from({ length: 80 }, (_, index) => night(index)), ui: {} });
type League = ReturnType<typeof league>;

const read = (form: string) => plainText(STORAGE_KEY, form);
/**
 * Compares by identity: a piece used again is the very same object, so whatever is not in `known`
 * was compressed anew.
 */
const madeAnew = (pieces: Piece[], known: Piece[]) => pieces.filter(piece => !known.includes(piece)).length;

describe('a document in pieces', () => {
  const known = readPieces(writePieces(cutIntoPieces(JSON.stringify(league()), [])));

  // The number is an upper limit on new pieces. A deleted night may reach over the border of two
  // pieces, hence 2.
  it.each<[string, (document: League) => unknown, number]>([
    ['nothing', () => {}, 0],
    ['a new visit', ({ nights }) => nights[79]!.visits.push(visit('new')), 1],
    ['one digit of an old night', ({ nights }) => Object.assign(nights[30]!.visits[5]!, { score: 71 }), 1],
    ['a deleted night', ({ nights }) => nights.splice(40, 1), 2],
    ['both ends', document => Object.assign(document, { players: ['Ann', 'Bo'], ui: { page: 'home' } }), 2],
  ])('stores %s and compresses only what differs from what was read', (_what, change, most) => {
    const document = league();
    change(document);
    const text = JSON.stringify(document);
    const pieces = cutIntoPieces(text, known);
    expect(read(writePieces(pieces))).toBe(text);
    expect(known.length).toBeGreaterThan(8);
    expect(madeAnew(pieces, known)).toBeLessThanOrEqual(most);
  });

  it('stays true and in few pieces through any run of changes', () => {
    const random = useSeed(12);
    const below = (limit: number) => Math.floor(random() * limit);
    const { nights } = league();
    let pieces = known;
    for (let step = 0; step < 60; step += 1) {
      // Four steps in five edit visits; steps 0, 5, 10 and so on replace whole nights. Each splice
      // inserts one entry, so no list runs empty.
      if (step % 5) nights[below(nights.length)]!.visits.splice(below(200), below(3), visit(`step_${step}`));
      else nights.splice(below(nights.length), below(3), night(below(80)));
      const text = JSON.stringify({ nights });
      // Each result is the next step's known pieces, so any splintering would add up.
      pieces = cutIntoPieces(text, pieces);
      expect(pieces.map(piece => piece.text).join('') === text).toBe(true);
    }
    expect(pieces.length).toBeLessThan(3 * known.length);
  });

  it('refuses a text that would not come back to the letter', () => {
    // UTF-8 cannot hold half a surrogate pair; it would return as a replacement character.
    expect(() => cutIntoPieces('{"half":"\ud83c"}', [])).toThrow('Compressed storage verification failed');
  });

  it('is unreadable with two pieces changed round, or one left out', () => {
    // Everything before the first comma: the tag and the checksum.
    const [sum] = writePieces(known).split(',');
    for (const pieces of [[known[1]!, known[0]!, ...known.slice(2)], known.slice(0, -1)]) {
      expect(() => read(writePieces(pieces).replace(/^[^,]*/, sum!))).toThrow(UNREADABLE);
    }
  });
});

describe.each([
  ['in pieces', (text: string) => writePieces(cutIntoPieces(text, []))],
  ['as one stream', (text: string) => WHOLE_TAG + strFromU8(gzipSync(strToU8(text), { mtime: 0 }), true)],
])('a document stored %s', (_how, pack) => {
  const text = JSON.stringify(night(1).visits.slice(0, 20));
  const form = pack(text);
  // Both tags have 8 characters; damage starts behind them, so the form is still recognised.
  const places = Array.from({ length: form.length - 8 }, (_, index) => index + 8);
  const outcome = (stored: string) => {
    try {
      return read(stored) === text ? 'whole' : 'wrong';
    } catch (error) {
      return (error as Error).message;
    }
  };

  it('is read', () => expect(outcome(form)).toBe('whole'));

  it('is unreadable wherever it is cut short', () => {
    expect(new Set(places.map(place => outcome(form.slice(0, place))))).toEqual(new Set([UNREADABLE]));
  });

  it('never gives another text when a character has changed', () => {
    const changed = (place: number) =>
      form.slice(0, place) + String.fromCharCode(form.charCodeAt(place) ^ 1) + form.slice(place + 1);
    const outcomes = new Set(places.map(place => outcome(changed(place))));
    // Some changes do no harm, such as one in the gzip header's time.
    outcomes.delete('whole');
    expect(outcomes).toEqual(new Set([UNREADABLE]));
  });
});
