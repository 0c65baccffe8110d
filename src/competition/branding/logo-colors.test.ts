/*
 * Feeds made-up pixels to the colour extraction and checks which colours survive, in which order,
 * and that they stay readable on a dark ground. No image or canvas is involved, since the function
 * under test takes plain bytes.
 */
import { expect, test } from 'vitest';
import { a63ColorDistance, a63Contrast, a63SafeAccentHex } from '../../domain/accent/colors';
import { a63ExtractCandidatesFromPixels } from './logo-colors';

type Patch = [count: number, red: number, green: number, blue: number, alpha?: number];
/**
 * Spells out each patch as `count` pixels of four bytes, opaque unless an alpha is given.
 */
const pixels = (patches: Patch[]) =>
  patches.flatMap(([count, red, green, blue, alpha = 255]) => Array(count).fill([red, green, blue, alpha]).flat());

// biome-ignore format: a table
test.each<[string, Patch[], string[]]>([
  ['near-black', [[40, 2, 3, 4], [40, 220, 50, 60]], ['#DC323C']],
  ['near-white', [[40, 250, 250, 250], [40, 50, 160, 210]], ['#32A0D2']],
  ['what is transparent', [[50, 255, 0, 0, 0], [40, 40, 180, 120]], ['#28B478']],
  ['a second shade of one colour', [[40, 220, 70, 80], [31, 40, 150, 220], [30, 45, 155, 225]], ['#2896DC', '#DC4650']],
  ['a stray pixel', [[200, 64, 32, 96], [1, 0, 255, 0]], ['#402060']],
  ['grey', [[40, 128, 128, 128]], []],
])('the colours of a logo leave out %s', (_what, patches, expected) => {
  // In the row with two shades, the blues of 31 and 30 pixels merge to 61 and so overtake the red
  // with 40. The stray pixel is 1 of 201, below the 2 percent share.
  const candidates = a63ExtractCandidatesFromPixels(pixels(patches));
  expect(candidates).toEqual(expected.map(a63SafeAccentHex));
  for (const color of candidates) expect(a63Contrast(color, '#030609')).toBeGreaterThanOrEqual(4.5);
});

test('a text that is no colour is far from every colour', () => {
  expect(a63ColorDistance('#000000', '#FFFFFF')).toBeCloseTo(255 * Math.sqrt(3));
  // The short form is not read as a colour. The answer 999 lies beyond the largest real distance,
  // about 441.7, so such a text can never count as alike.
  expect(a63ColorDistance('#000000', '#fff')).toBe(999);
});
