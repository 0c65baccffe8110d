/*
 * Pins down the colour arithmetic, the contrast that palettes must reach, and which stored choices
 * survive. Contrast is measured with `a63Contrast` itself, so a mistake there would weaken the
 * other checks.
 */
import { describe, expect, it } from 'vitest';
import { A63_ACCENT_PRESETS, a63NormalizeOverride } from './accent';
import {
  a63Contrast,
  a63HexRgb,
  a63HslRgb,
  a63PaletteFromColor,
  a63RgbHex,
  a63RgbHsl,
  a63SafeAccentHex,
  readableFill,
} from './colors';

describe('accent colours', () => {
  // '#808080' is the case without a hue, where the range of the channels is 0.
  it.each(['#12A8C4', '#DC323C', '#28B478', '#808080'])('turn %s into hue and light and back', color => {
    expect(a63RgbHex(...a63HslRgb(...a63RgbHsl(...a63HexRgb(color)!)))).toBe(color);
  });

  // Black and white are the extremes, and the last colour lacks its `#`. '#030609' must match the
  // darkest surface in `colors.ts`.
  it.each(['#402060', '#000000', '#FFFFFF', '12a8c4'])('make %s readable', color => {
    expect(a63Contrast(a63SafeAccentHex(color), '#030609')).toBeGreaterThanOrEqual(4.5);
    const { strong, text } = a63PaletteFromColor(color);
    expect(a63Contrast(strong, text)).toBeGreaterThanOrEqual(4.5);
  });

  it.each<[unknown, boolean, unknown]>([
    [{ kind: 'global' }, false, null],
    [{ kind: 'global', more: 1 }, true, { kind: 'global' }],
    [{ kind: 'color', color: '12a8c4', source: 'logo' }, false, { kind: 'color', color: '#12A8C4', source: 'logo' }],
    [{ kind: 'color', color: 'red;--danger:black', source: 'logo' }, false, null],
    [{ kind: 'preset', presetId: 'toString' }, false, null],
  ])('are stored from %o of a tournament: %s as %o', (value, tournament, stored) => {
    expect(a63NormalizeOverride(value, tournament)).toEqual(stored);
  });
});

it('the text of a main button is readable under every accent', () => {
  // 36 hues at three lightnesses make 108 custom palettes, tested along with the presets.
  // Filtering instead of asserting one by one lets a failure list the palettes at fault.
  const hues = Array.from({ length: 36 }, (_, step) => step * 10);
  const custom = hues.flatMap(hue => [0.3, 0.5, 0.8].map(light => a63RgbHex(...a63HslRgb(hue, 0.9, light))));
  const palettes = [...Object.values(A63_ACCENT_PRESETS), ...custom.map(color => a63PaletteFromColor(color))];
  expect(palettes.filter(palette => a63Contrast(palette.text, readableFill(palette)) < 4.5)).toEqual([]);
});

it('a hue wraps around in both directions', () => {
  // All three are 240 degrees after whole turns: -120 + 360, -480 + 720 and 600 - 360.
  expect([-120, -480, 600].map(hue => a63RgbHex(...a63HslRgb(hue, 1, 0.5)))).toEqual(Array(3).fill('#0000FF'));
});
