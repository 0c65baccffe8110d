/** Small previews of the queue, made one at a time. A photo without one is published all the same. */
import { PREVIEW, previewDimensions } from './photo-size';
import { upload } from './queue';
import { renderQueue } from './screen';

let preparing = false;

async function previewOf(file: File): Promise<Blob | null> {
  const size = await previewDimensions(file);
  if (!size) return null;
  // The width alone: a phone's upright photo is stored on its side, and the header's height would squeeze it.
  const bitmap = await createImageBitmap(file, { resizeWidth: size.width, resizeQuality: 'low' });
  const surface = Object.assign(document.createElement('canvas'), PREVIEW);
  try {
    const scale = Math.max(PREVIEW.width / bitmap.width, PREVIEW.height / bitmap.height);
    const [width, height] = [bitmap.width * scale, bitmap.height * scale];
    const [left, top] = [(PREVIEW.width - width) / 2, (PREVIEW.height - height) / 2];
    surface.getContext('2d')!.drawImage(bitmap, left, top, width, height);
    return await new Promise(resolve => surface.toBlob(resolve, 'image/jpeg', 0.7));
  } finally {
    bitmap.close();
    Object.assign(surface, { width: 0, height: 0 });
  }
}

const nextRow = () => upload.uploadQueue.find(row => row.file && !row.previewTried && row.state !== 'invalid');

export async function preparePreviews(): Promise<void> {
  if (preparing || typeof createImageBitmap !== 'function') return;
  preparing = true;
  for (let row = nextRow(); row; row = nextRow()) {
    row.previewTried = true;
    const preview = await previewOf(row.file!).catch(() => null);
    // A row that was removed, published or emptied meanwhile has let go of its file.
    if (!preview || !row.file) continue;
    row.preview = URL.createObjectURL(preview);
    renderQueue();
  }
  preparing = false;
}
