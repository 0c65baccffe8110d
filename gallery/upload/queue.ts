/** The photos chosen for publishing, and the rules of their rows. */
import { VqWebsiteSession } from '../../src/identity/session';
import type { CopyKey } from '../copy';
import { type Album, accountIdentity, page, workspace } from '../state';

const MAX_QUEUE = 20;
const LARGEST_PHOTO = 5 * 1024 * 1024;
const PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp'];

export const LONGEST_CAPTION = 300;

/** Who publishes, and where to. */
export interface Publisher {
  epoch: number;
  mode: 'account' | 'guest';
  owner: string;
  /** Empty for a guest. */
  albumId: string;
}

/** Fixed at a row's first attempt and sent with every one, so that the service knows a repeat. */
export interface Attempt {
  requestId: string;
  uploadToken: string;
  caption: string;
  tagKeys: string[];
}

export interface UploadQueueItem {
  file: File | null;
  /** Null once a change of account has emptied the row. */
  name: string | null;
  fingerprint: string;
  state: 'queued' | 'uploading' | 'success' | 'failed' | 'invalid' | 'unknown';
  /** Shown in place of the state's own text. */
  error: CopyKey;
  preview: string;
  previewTried: boolean;
  captionDraft: string;
  /** As it was when the file was chosen, and from the first attempt on as it was then. */
  selection: Publisher | null;
  attempt: Attempt | null;
  photoId: string;
}

export const upload = {
  uploadQueue: [] as UploadQueueItem[],
  uploading: false,
  queueNotice: '' as CopyKey,
  /** "Publish to my album" is ticked. */
  asAccount: true,
};

export const inAccountMode = (): boolean => upload.asAccount && VqWebsiteSession.isSignedIn();

export const destinations = (): Album[] => workspace.manageAlbums.filter(album => album.is_public === true);

export const galleryConfig = (): Publisher => ({
  epoch: page.accountEpoch,
  mode: inAccountMode() ? 'account' : 'guest',
  owner: accountIdentity(),
  albumId: inAccountMode() ? workspace.destination : '',
});

export const isCurrent = (publisher: Publisher | null): boolean =>
  JSON.stringify(publisher) === JSON.stringify(galleryConfig());

/** A row chosen for no album goes wherever its person publishes, until it has been sent. */
export function mayGoNow({ selection, attempt }: UploadQueueItem): boolean {
  const { mode, albumId } = galleryConfig();
  const isFree = selection?.albumId === '' && !attempt;
  return isCurrent(isFree ? { ...selection, mode, albumId } : selection);
}

export const rowsIn = (...states: UploadQueueItem['state'][]): UploadQueueItem[] =>
  upload.uploadQueue.filter(row => states.includes(row.state));

export const hasPendingUploads = (): boolean => upload.uploading || rowsIn('queued', 'failed', 'unknown').length > 0;

/** Nobody here can know whether it was published, so it is neither sent again nor taken away. */
export const unresolvedUpload = (row: UploadQueueItem): boolean => row.state === 'unknown';

export const hexOf = (bytes: Uint8Array): string => [...bytes].map(byte => byte.toString(16).padStart(2, '0')).join('');

async function fingerprintOf({ name, size, type, lastModified }: File): Promise<string> {
  const text = new TextEncoder().encode([name, size, type, lastModified].join('|'));
  return hexOf(new Uint8Array(await crypto.subtle.digest('SHA-256', text)));
}

function newRow(file: File, fingerprint: string, selection: Publisher): UploadQueueItem {
  const valid = PHOTO_TYPES.includes(file.type) && file.size > 0 && file.size <= LARGEST_PHOTO;
  return {
    file,
    name: file.name,
    fingerprint,
    state: valid ? 'queued' : 'invalid',
    error: valid ? '' : 'photoInvalid',
    preview: '',
    previewTried: false,
    captionDraft: '',
    selection,
    attempt: null,
    photoId: '',
  };
}

export async function chooseFiles(files: File[]): Promise<void> {
  const selection = galleryConfig();
  upload.queueNotice = '';
  for (const file of files) {
    const fingerprint = await fingerprintOf(file);
    if (upload.uploading || !isCurrent(selection)) return;
    if (upload.uploadQueue.some(row => row.fingerprint === fingerprint)) upload.queueNotice = 'duplicate';
    else if (upload.uploadQueue.length < MAX_QUEUE) upload.uploadQueue.push(newRow(file, fingerprint, selection));
    else {
      upload.queueNotice = 'queueLimit';
      return;
    }
  }
}

export function releaseFile(row: UploadQueueItem): void {
  if (row.preview) URL.revokeObjectURL(row.preview);
  Object.assign(row, { preview: '', file: null });
}

export function removeRows(rows: UploadQueueItem[]): void {
  for (const row of rows) releaseFile(row);
  upload.uploadQueue = upload.uploadQueue.filter(row => !rows.includes(row));
  upload.queueNotice = '';
}

/** The person who chose these photos has signed in again. Some may have been added meanwhile. */
export function adoptQueue(): void {
  const present = { epoch: page.accountEpoch, owner: accountIdentity() };
  for (const { selection } of upload.uploadQueue) if (selection) Object.assign(selection, present);
  upload.queueNotice = '';
}

export function invalidateQueuedForAccountChange(): void {
  for (const row of upload.uploadQueue) {
    const wasSent = row.attempt !== null || unresolvedUpload(row);
    releaseFile(row);
    Object.assign(row, { name: null, captionDraft: '', selection: null, attempt: null });
    if (row.state === 'success') continue;
    row.state = wasSent ? 'unknown' : 'invalid';
    row.error = wasSent ? 'uploadUnknown' : 'accountChanged';
  }
  if (!upload.uploadQueue.length) return;
  upload.queueNotice = upload.uploadQueue.some(unresolvedUpload) ? 'uploadUnknown' : 'accountChanged';
}
