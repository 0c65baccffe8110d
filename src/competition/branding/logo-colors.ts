/** The colours of a logo that could be its competition's accent. */
import { a63ColorDistance, a63RgbHex, a63SafeAccentHex, type Rgb } from '../../domain/accent/colors';

const LONGEST_SIDE = 96;
const MOST_CANDIDATES = 6;
/** Colours that lie nearer to each other than this are one to the eye. */
const DISTINCT = 64;
/** Of the coloured pixels: less than this is a blurred edge, not a colour of the logo. */
const LEAST_SHARE = 0.02;

/** Black, white and grey have no hue to make an accent of. */
function isColored(rgb: Rgb): boolean {
  const [high, low] = [Math.max(...rgb), Math.min(...rgb)];
  return high >= 48 && high - low >= 32;
}

/** The coloured pixels gathered into shades, each with its mean colour; the largest first. */
function shadesOf(pixels: ArrayLike<number>): { color: string; count: number }[] {
  const shades = new Map<string, Rgb[]>();
  for (let at = 0; at + 3 < pixels.length; at += 4) {
    const rgb: Rgb = [pixels[at]!, pixels[at + 1]!, pixels[at + 2]!];
    if (pixels[at + 3]! < 128 || !isColored(rgb)) continue;
    const key = rgb.map(channel => channel >> 5).join();
    if (!shades.has(key)) shades.set(key, []);
    shades.get(key)!.push(rgb);
  }
  const mean = (shade: Rgb[], channel: 0 | 1 | 2) => shade.reduce((sum, rgb) => sum + rgb[channel], 0) / shade.length;
  return [...shades.values()]
    .map(shade => ({ color: a63RgbHex(mean(shade, 0), mean(shade, 1), mean(shade, 2)), count: shade.length }))
    .sort((one, other) => other.count - one.count);
}

/** From red, green, blue and alpha bytes: distinct colours that are readable on dark, the most used first. */
export function a63ExtractCandidatesFromPixels(pixels: ArrayLike<number>): string[] {
  const candidates: { color: string; count: number }[] = [];
  let colored = 0;
  for (const shade of shadesOf(pixels)) {
    const color = a63SafeAccentHex(shade.color)!;
    const alike = candidates.find(known => a63ColorDistance(known.color, color) < DISTINCT);
    if (alike) alike.count += shade.count;
    else candidates.push({ color, count: shade.count });
    colored += shade.count;
  }
  return candidates
    .filter(({ count }) => count >= colored * LEAST_SHARE)
    .sort((one, other) => other.count - one.count)
    .slice(0, MOST_CANDIDATES)
    .map(({ color }) => color);
}

async function a63LoadLogoPixels(source: string): Promise<Uint8ClampedArray> {
  const image = new Image();
  if (/^https?:/i.test(source)) image.crossOrigin = 'anonymous';
  image.src = source;
  await image.decode().catch(() => {
    throw new Error('The logo image could not be loaded for colour analysis.');
  });
  try {
    const scale = Math.min(1, LONGEST_SIDE / Math.max(image.width, image.height));
    const scaled = (side: number) => Math.max(1, Math.round(side * scale));
    const [width, height] = [scaled(image.width), scaled(image.height)];
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const surface = canvas.getContext('2d', { willReadFrequently: true })!;
    surface.drawImage(image, 0, 0, width, height);
    return surface.getImageData(0, 0, width, height).data;
  } catch {
    throw new Error('This logo cannot be analysed in the current browser. Try an uploaded or pasted image.');
  }
}

export const a63ExtractLogoCandidates = async (source: string): Promise<string[]> =>
  a63ExtractCandidatesFromPixels(await a63LoadLogoPixels(source));
