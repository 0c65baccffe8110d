/** Colours as numbers: what is needed to make a readable palette from any colour. */
import { A63_ACCENT_PRESETS, type AccentPalette, a63CanonicalHex, DEFAULT_ACCENT } from './accent';

/**
 * Channels run from 0 to 255 and may be fractions until `a63RgbHex` rounds them.
 */
export type Rgb = readonly [red: number, green: number, blue: number];
/**
 * Hue is in degrees, the other two run from 0 to 1.
 */
type Hsl = readonly [hue: number, saturation: number, lightness: number];

const DARKEST_SURFACE = '#030609';
const READABLE = 4.5;
const INK = '#061016';
const WHITE = '#FFFFFF';
const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export function a63HexRgb(color: unknown): Rgb | null {
  const hex = a63CanonicalHex(color);
  if (!hex) return null;
  // Place 0 is the `#`, so the pairs start at 1, 3 and 5: '#12A8C4' gives 18, 168 and 196.
  const channel = (place: number) => Number.parseInt(hex.slice(place, place + 2), 16);
  return [channel(1), channel(3), channel(5)];
}

export const a63RgbHex = (...rgb: Rgb): string =>
  `#${rgb
    .map(channel =>
      Math.round(clamp(channel, 0, 255))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`.toUpperCase();

export function a63RgbHsl(...rgb: Rgb): Hsl {
  const [red, green, blue] = rgb.map(channel => channel / 255) as unknown as Rgb;
  const [high, low] = [Math.max(red, green, blue), Math.min(red, green, blue)];
  const lightness = (high + low) / 2;
  const range = high - low;
  // Greys leave here, black and white among them, for which the divisions below would be by zero.
  if (!range) return [0, 0, lightness];
  const saturation = range / (1 - Math.abs(2 * lightness - 1));
  const sector =
    high === red ? (green - blue) / range : high === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  // With red highest the sector can be negative: -0.5 is -30 degrees, which becomes 330.
  return [(sector * 60 + 360) % 360, saturation, lightness];
}

export function a63HslRgb(...[hue, saturation, lightness]: Hsl): Rgb {
  const amplitude = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    // The remainder keeps the sign in JavaScript, hence the second one. For hue -120 and offset 0
    // it is -4, which becomes 8.
    const place = (((offset + hue / 30) % 12) + 12) % 12;
    return 255 * (lightness - amplitude * Math.max(-1, Math.min(place - 3, 9 - place, 1)));
  };
  return [channel(0), channel(8), channel(4)];
}

function a63RelLumRgb(...rgb: Rgb): number {
  const [red, green, blue] = rgb.map(channel => {
    // The channel is made linear before it is weighted. The weights add up to 1, so white gives 1
    // and black 0.
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as unknown as Rgb;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** The contrast ratio of two colours, 1 when either is none. */
export function a63Contrast(one: unknown, other: unknown): number {
  const [a, b] = [a63HexRgb(one), a63HexRgb(other)];
  // The lowest ratio there is, so that text which is no colour fails a test for readability.
  if (!a || !b) return 1;
  const [first, second] = [a63RelLumRgb(...a), a63RelLumRgb(...b)];
  // The 0.05 keeps the divisor above zero: white on black gives 1.05 / 0.05 = 21.
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

/** How far two colours lie apart in red, green and blue; 999 when either is none. */
export function a63ColorDistance(one: unknown, other: unknown): number {
  const [a, b] = [a63HexRgb(one), a63HexRgb(other)];
  // Two real colours are at most about 442 apart, so 999 can't be mistaken for a distance.
  return a && b ? Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) : 999;
}

export function ui652MixHex(from: string, to: string, weight: number): string {
  // Both texts must be colours. Half way from black to white is 127.5 a channel, rounded to
  // '#808080'.
  const [a, b] = [a63HexRgb(from)!, a63HexRgb(to)!];
  const share = clamp(weight, 0, 1);
  const mix = (channel: 0 | 1 | 2) => a[channel] + (b[channel] - a[channel]) * share;
  return a63RgbHex(mix(0), mix(1), mix(2));
}

export const withAlpha = (color: string, alpha: string): string => `rgba(${a63HexRgb(color)!.join(',')},${alpha})`;

/** The colour made readable on the darkest surface, or null when the text is no colour. */
export function a63SafeAccentHex(color: unknown): string | null {
  const rgb = a63HexRgb(color);
  if (!rgb) return null;
  const [hue, saturation, lightness] = a63RgbHsl(...rgb);
  // Dull colours are made livelier too. A grey has hue 0 and so turns into a muted red: black
  // starts as '#9C4040'.
  const full = clamp(saturation, 0.42, 0.92);
  let light = clamp(lightness, 0.43, 0.7);
  let safe = a63RgbHex(...a63HslRgb(hue, full, light));
  // Only the lightness rises, by 0.035 a step and to 0.76 at most, so that the hue stays the one
  // chosen.
  for (let step = 0; step < 8 && a63Contrast(safe, DARKEST_SURFACE) < READABLE; step += 1) {
    light = Math.min(0.76, light + 0.035);
    safe = a63RgbHex(...a63HslRgb(hue, full, light));
  }
  return safe;
}

/** The strong colour of a palette, moved away from its text colour until that text is readable on it. */
export function readableFill({ strong, text }: AccentPalette): string {
  const away = text === WHITE ? '#000000' : WHITE;
  let fill = strong;
  for (let step = 1; step <= 20 && a63Contrast(text, fill) < READABLE + 0.1; step += 1) {
    // Mixed from `strong` each time, not from the last fill, so the share grows evenly and ends at
    // 60 percent.
    fill = ui652MixHex(strong, away, step * 0.03);
  }
  return fill;
}

export function a63PaletteFromColor(color: unknown, label = 'Custom Accent'): AccentPalette {
  const base = a63SafeAccentHex(color) ?? A63_ACCENT_PRESETS[DEFAULT_ACCENT]!.base;
  const [hue, saturation, lightness] = a63RgbHsl(...a63HexRgb(base)!);
  // Darker than the base, so that white text usually fits: a lightness of 0.5 becomes 0.31, and
  // 0.7 is held at 0.38. `text` falls back to the dark ink when white lacks contrast.
  const strong = a63RgbHex(...a63HslRgb(hue, Math.max(0.42, saturation), clamp(lightness * 0.62, 0.2, 0.38)));
  return {
    id: 'custom',
    label,
    base,
    strong,
    soft: withAlpha(base, '.18'),
    text: a63Contrast(WHITE, strong) >= READABLE ? WHITE : INK,
    border: base,
    glow: withAlpha(base, '.34'),
  };
}
