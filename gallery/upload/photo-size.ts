/** A photo's size, read from its first bytes, so that it never has to be decoded whole. */
export interface Size {
  width: number;
  height: number;
}

export const PREVIEW: Size = { width: 160, height: 120 };

const HEADER_BYTES = 262_144;
/**
 * Compared with width times height, so 6000 by 4000 is just allowed.
 */
const MOST_PIXELS = 24_000_000;

/**
 * Reading past the end of a DataView throws, so callers check the length first. Each character
 * stands for one byte, up to '\xff'.
 */
const holds = (bytes: DataView, at: number, letters: string): boolean =>
  [...letters].every((letter, index) => bytes.getUint8(at + index) === letter.charCodeAt(0));

function pngSize(bytes: DataView): Size | null {
  if (bytes.byteLength < 24 || !holds(bytes, 0, '\x89PNG')) return null;
  return { width: bytes.getUint32(16), height: bytes.getUint32(20) };
}

/**
 * The three left out lie in the range but do not begin a frame; their contents would be misread as
 * a size.
 */
const startsFrame = (marker: number) => marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
const hasNoLength = (marker: number) => marker === 0x01 || (marker >= 0xd0 && marker <= 0xd8);

function jpegSize(bytes: DataView): Size | null {
  const end = bytes.byteLength;
  if (end < 2 || !holds(bytes, 0, '\xff\xd8')) return null;
  let at = 2;
  // The margin of 8 covers the furthest read below: after the step of 2, the width ends at the old
  // position plus 8.
  while (at + 8 < end && bytes.getUint8(at) === 0xff) {
    const marker = bytes.getUint8(at + 1);
    // The scan or the end of the image has come before any frame, so no size will follow in the
    // header.
    if (marker === 0xd9 || marker === 0xda) return null;
    // A second 0xff only fills.
    at += marker === 0xff ? 1 : 2;
    if (marker === 0xff || hasNoLength(marker)) continue;
    // The length counts its own two bytes, so adding it leads straight to the next marker.
    const length = bytes.getUint16(at);
    if (length < 2 || at + length > end) return null;
    // The frame gives height before width, after the length and one byte of precision.
    if (startsFrame(marker)) return { height: bytes.getUint16(at + 3), width: bytes.getUint16(at + 5) };
    at += length;
  }
  return null;
}

function webpSize(bytes: DataView): Size | null {
  if (bytes.byteLength < 30 || !holds(bytes, 0, 'RIFF') || !holds(bytes, 8, 'WEBP')) return null;
  if (holds(bytes, 12, 'VP8X')) {
    // Three bytes, lowest first, holding the side less one: 3f 01 00 is 319, so the side is 320.
    const side = (at: number) => 1 + bytes.getUint16(at, true) + (bytes.getUint8(at + 2) << 16);
    return { width: side(24), height: side(27) };
  }
  if (holds(bytes, 12, 'VP8 ') && holds(bytes, 23, '\x9d\x01\x2a')) {
    // The low 14 bits are the side; the two above them are a scaling hint.
    return { width: bytes.getUint16(26, true) & 0x3fff, height: bytes.getUint16(28, true) & 0x3fff };
  }
  if (!holds(bytes, 12, 'VP8L') || !holds(bytes, 20, '\x2f')) return null;
  // Width less one is in the low 14 bits and height less one in the next 14.
  const bits = bytes.getUint32(21, true);
  return { width: 1 + (bits & 0x3fff), height: 1 + ((bits >>> 14) & 0x3fff) };
}

const READERS: Record<string, typeof pngSize> = {
  'image/png': pngSize,
  'image/jpeg': jpegSize,
  'image/webp': webpSize,
};

/** The size to decode at; null when the header does not tell, or the photo is too large to try. */
export async function previewDimensions(file: Blob): Promise<Size | null> {
  const size = READERS[file.type]?.(new DataView(await file.slice(0, HEADER_BYTES).arrayBuffer()));
  // A type without a reader, an unreadable header and a side of zero all end here.
  if (!size?.width || !size.height || size.width * size.height > MOST_PIXELS) return null;
  const scale = Math.min(PREVIEW.width / size.width, PREVIEW.height / size.height, 1);
  // At least 1, because a 10000x10 photo scales by 0.016 and its height would round to 0.
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: scaled(size.width), height: scaled(size.height) };
}
