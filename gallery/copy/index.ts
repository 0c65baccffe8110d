/** Every text of the gallery, in the language of the moment. */
import type { GalleryPhoto, TagKind } from '../service';
import { inLanguage } from '../site/language';
import { PHOTO_COPY, SIGNED_IN_COPY } from './photos';
import { TAG_COPY, TAG_KINDS, UPLOADER_LABELS } from './tags';

const COPY = { ...PHOTO_COPY, ...TAG_COPY };

/** Chosen once, at the start: later sign-ins do not change the texts. */
export const takeSignedInCopy = (): void => void Object.assign(COPY, SIGNED_IN_COPY);

/** The empty key stands for no text. */
export type CopyKey = keyof typeof COPY | '';

export const either = ([english, chinese]: readonly [string, string]): string => inLanguage(english, chinese);

export const tr = (key: CopyKey): string => (key && Object.hasOwn(COPY, key) ? either(COPY[key]) : key);

export const KINDS = Object.keys(TAG_KINDS) as TagKind[];

export const kindHeading = (kind: TagKind): string => either(TAG_KINDS[kind]);

export function countText(count: number, more = false): string {
  const number = `${count}${more ? '+' : ''}`;
  return inLanguage(`${number} ${number === '1' ? 'photo' : 'photos'}`, `${number} 张照片`);
}

export const photoTitle = ({ caption, albumTitle }: GalleryPhoto): string => caption || albumTitle || tr('photo');

const timeFormats: Record<string, Intl.DateTimeFormat> = {};

function timeText(time: string | undefined): string {
  const date = new Date(time || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  const locale = inLanguage('en-US', 'zh-CN');
  timeFormats[locale] ??= new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' });
  return timeFormats[locale].format(date);
}

export function attribution(photo: Pick<GalleryPhoto, 'uploaderLabel' | 'publishedAt'>): string {
  const uploader = photo.uploaderLabel || 'Uploader unavailable';
  const by = inLanguage(`Uploaded by ${uploader}`, `上传者：${UPLOADER_LABELS.get(uploader) ?? uploader}`);
  return [by, timeText(photo.publishedAt)].filter(Boolean).join(' - ');
}
