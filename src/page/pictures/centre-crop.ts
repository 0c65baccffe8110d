/** A picture from the device becomes a small square of its centre, so that the document stays small. */
import { messageOf } from '../../core/errors';
import { vq65Text } from '../bilingual';

const LARGEST_FILE = 8 * 1024 * 1024;

type Picture = ImageBitmap | HTMLImageElement;

export interface CropRules {
  type: 'image/jpeg' | 'image/webp';
  quality: number;
  /** In bytes; 8 MB unless set. */
  largest?: number;
  /** What a larger file is refused with. */
  tooLarge: string;
  /** What a file of another type is refused with. */
  noImage?: string;
  decode(file: Blob): Promise<Picture>;
}

/** The picture at an address; fails with the given message. */
export const loadImage = (address: string, failure: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error(failure));
    image.src = address;
  });

export async function decodePhoto(file: Blob): Promise<Picture> {
  if (typeof createImageBitmap === 'function') {
    return createImageBitmap(file).catch(error => {
      // The browser says it in English.
      throw new Error(vq65Text(messageOf(error), '无法读取该照片。'));
    });
  }
  const address = URL.createObjectURL(file);
  try {
    return await loadImage(address, 'Could not read that photo.');
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Answers a data address. No background is laid under the picture. */
export async function centreCrop(file: Blob | null | undefined, side: number, rules: CropRules): Promise<string> {
  if (!file?.type.startsWith('image/')) throw new Error(rules.noImage ?? 'Choose an image file.');
  if (file.size > (rules.largest ?? LARGEST_FILE)) throw new Error(rules.tooLarge);
  const picture = await rules.decode(file);
  const { width, height } = picture;
  const kept = Math.min(width, height);
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side });
  const surface = canvas.getContext('2d')!;
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(picture, (width - kept) / 2, (height - kept) / 2, kept, kept, 0, 0, side, side);
  if ('close' in picture) picture.close();
  return canvas.toDataURL(rules.type, rules.quality);
}
