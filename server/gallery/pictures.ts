/** A phone's photo tells where it was taken, so what was uploaded is never kept: only pictures drawn anew from it. */
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Queue } from '../http/queue';
import { refuse } from '../http/refusal';

export const PICTURES = '/photos';

const SIZES = {
  image: { width: 2560, height: 2560, fit: 'inside' },
  thumbnail: { width: 640, height: 480, fit: 'cover' },
} as const;

/** What a phone's camera makes. A small file can unpack to more than the machine's memory. */
const MOST_PIXELS = 51_000_000;

export type PictureSize = keyof typeof SIZES;

const ALL_SIZES = Object.keys(SIZES) as PictureSize[];

export const isPictureSize = (name: string): name is PictureSize => Object.hasOwn(SIZES, name);

export const pictureAddresses = (base: string, photoId: string) => ({
  imageUrl: `${base}${PICTURES}/${photoId}/image`,
  thumbnailUrl: `${base}${PICTURES}/${photoId}/thumbnail`,
});

/** The decoder knows many more formats, and is shown none of them. */
function isPhoto(bytes: Buffer): boolean {
  const start = bytes.toString('latin1', 0, 12);
  return start.startsWith('\xff\xd8\xff') || start.startsWith('\x89PNG\r\n\x1a\n') || /^RIFF.{4}WEBP$/s.test(start);
}

export class Pictures {
  readonly #folder: string;
  readonly #drawing = new Queue(1, 24);

  constructor(folder: string) {
    this.#folder = folder;
  }

  #file(photoId: string, size: PictureSize): string {
    return join(this.#folder, `${photoId}-${size}.jpg`);
  }

  async make(photoId: string, uploaded: Buffer): Promise<void> {
    if (!isPhoto(uploaded)) refuse('photo_type_required');
    await this.#drawing.run(() => this.#draw(photoId, uploaded));
  }

  async #draw(photoId: string, uploaded: Buffer): Promise<void> {
    // Loaded with the first photo: a league without any starts sooner.
    const { default: sharp } = await import('sharp');
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    for (const size of ALL_SIZES) {
      const picture = await sharp(uploaded, { failOn: 'error', limitInputPixels: MOST_PIXELS })
        .autoOrient()
        .resize({ ...SIZES[size], withoutEnlargement: true })
        .flatten({ background: 'white' })
        .jpeg({ quality: 85 })
        .toBuffer()
        .catch(() => refuse('photo_decode_failed'));
      await writeFile(this.#file(photoId, size), picture, { flush: true });
    }
  }

  async read(photoId: string, size: PictureSize): Promise<Uint8Array<ArrayBuffer>> {
    return new Uint8Array(await readFile(this.#file(photoId, size)).catch(() => refuse('photo_not_found')));
  }

  async remove(photoId: string): Promise<void> {
    for (const size of ALL_SIZES) await rm(this.#file(photoId, size), { force: true });
  }
}
