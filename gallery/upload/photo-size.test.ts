/*
 * Feeds previewDimensions real images made by sharp, and headers altered by hand for sizes and
 * paddings that would be costly to produce. The expected text is the scaled size, or null where
 * the photo must not be decoded.
 */
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { previewDimensions } from './photo-size';

const drawing = (width: number, height: number, alpha = 1) =>
  sharp({ create: { width, height, channels: 4, background: { r: 9, g: 9, b: 9, alpha } } });

const JPEG = await drawing(300, 600).jpeg().toBuffer();

/**
 * Writes the size over a 1x1 picture's header, where PNG keeps width at byte 16 and height at 20.
 * The checksum no longer fits, which the reader does not look at.
 */
async function pngHeader(width: number, height: number): Promise<Buffer> {
  const bytes = await drawing(1, 1).png().toBuffer();
  bytes.writeUInt32BE(width, 16);
  bytes.writeUInt32BE(height, 20);
  return bytes;
}

/** With this many segments of 64 KB, each after a fill byte, before its frame. */
function paddedJpeg(segments: number): Buffer {
  // One fill byte, a two-byte marker and a length of 65,535 make 65,538 bytes; the rest is zeros.
  // Three segments fit into the 262,144 bytes that are read, four do not.
  const segment = Buffer.concat([Buffer.from([0xff, 0xff, 0xe1, 0xff, 0xff])], 65_538);
  return Buffer.concat([JPEG.subarray(0, 2), ...Array(segments).fill(segment), JPEG.subarray(2)]);
}

// 300x600 is scaled by 120/600 to 60x120. 6000x4000 is exactly the pixel limit, and 40x30 is not
// enlarged.
it.each([
  ['jpeg', JPEG, '60x120'],
  ['jpeg', await drawing(300, 600).jpeg({ progressive: true }).toBuffer(), '60x120'],
  ['jpeg', paddedJpeg(3), '60x120'],
  ['jpeg', paddedJpeg(4), null],
  ['jpeg', JPEG.subarray(0, 1), null],
  ['png', JPEG, null],
  ['png', await pngHeader(6000, 4000), '160x107'],
  ['png', await pngHeader(6001, 4000), null],
  ['png', await pngHeader(40, 30), '40x30'],
  ['webp', await drawing(320, 100).webp().toBuffer(), '160x50'],
  ['webp', await drawing(320, 100).webp({ lossless: true }).toBuffer(), '160x50'],
  ['webp', await drawing(320, 100, 0.5).webp().toBuffer(), '160x50'],
])('the size to decode a %s at: %#', async (format, bytes, expected) => {
  const size = await previewDimensions(new Blob([new Uint8Array(bytes)], { type: `image/${format}` }));
  expect(size && `${size.width}x${size.height}`).toBe(expected);
});
