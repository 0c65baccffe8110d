/*
 * Applies what `comparePieces` answers to a map that stands for the disk, first with nothing
 * known, then after a change to the same season. Both times the pieces joined in their order must
 * give the document's text, with none left over. Only the second round is held to the number of
 * pieces written.
 */
import { expect, it } from 'vitest';
import { piecesOf, textOf } from '../document-text';
import { comparePieces, type KeptPieces } from './pieces';

interface Season {
  nights: { id: number; matches: { id: number; score: number }[] }[];
  ui: { page: string };
}

const score = ({ nights }: Season, night: number) => Object.assign(nights[night]!.matches[0]!, { score: 45 });

const aSeason = (): Season => ({
  nights: [1, 2, 3].map(id => ({ id, matches: [1, 2, 3].map(match => ({ id: 10 * id + match, score: 0 })) })),
  ui: { page: 'home' },
});

// The removed night's score is set before `shift`, while index 2 is still the last night.
it.each<[string, number, (season: Season) => unknown]>([
  ['nothing', 0, () => {}],
  ['a score', 1, season => score(season, 1)],
  ['a score and the page', 2, season => [score(season, 0), Object.assign(season.ui, { page: 'current' })]],
  ['a new match', 1, ({ nights }) => nights[0]!.matches.push({ id: 14, score: 0 })],
  ['a new night before the others', 2, ({ nights }) => nights.unshift({ id: 0, matches: [] })],
  ['a removed night, and a score', 2, season => [score(season, 2), season.nights.shift()]],
  ['everything', 3, season => Object.assign(season, { nights: [], ui: {} })],
])('%s is at most %i pieces to write, and the disk then holds the document', (_what, most, change) => {
  // Lasts over both calls of `store`: a change missing from `changed` would leave old text, one
  // missing from `dropped` a surplus entry.
  const disk = new Map<number, string>();
  let known: KeptPieces | undefined;
  const store = (document: Season) => {
    const { now, changed, dropped } = comparePieces(known, piecesOf(document));
    for (const number of dropped) disk.delete(number);
    for (const [number, text] of changed) disk.set(number, text);
    known = now;
    expect(now.order.map(number => disk.get(number)).join('')).toBe(textOf(piecesOf(document)));
    expect(disk.size).toBe(now.order.length);
    return changed.length;
  };
  const season = aSeason();
  store(season);
  change(season);
  expect(store(season)).toBeLessThanOrEqual(most);
});
