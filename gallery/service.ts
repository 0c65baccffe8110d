/** The gallery function of the league's service: its records, its two channels, and which pictures may be shown. */
import { buildSettings } from '../src/core/build-settings';
import { addressIn } from '../src/identity/mail-links';
import { VqWebsiteSession } from '../src/identity/session';
import { type Failure, failure } from '../src/identity/transport';

export type { Failure };

export type TagKind = 'album' | 'year' | 'location' | 'league' | 'player' | 'custom';

export interface GalleryTag {
  key: string;
  kind: TagKind;
  label: string;
  /** False when it can no longer be put on a photo. */
  available?: boolean;
  /** Made in the editor, for the service to create. */
  isNew?: boolean;
}

export interface GalleryPhoto {
  id: string;
  imageUrl: string;
  thumbnailUrl: string;
  caption?: string;
  albumTitle?: string;
  publishedAt?: string;
  uploaderLabel?: string;
  organizationId?: string | null;
  tags?: GalleryTag[];
  eventDate?: string | null;
  canEditTags?: boolean;
  canDelete?: boolean;
}

export interface GalleryFacet {
  id: string;
  kind: TagKind;
  label: string;
  photoCount: number;
}

export interface Listing {
  items?: GalleryPhoto[];
  hasMore?: boolean;
  nextCursor?: string | null;
  facets?: GalleryFacet[];
  total?: number;
}

export interface TagOptions {
  tags?: GalleryTag[];
  league?: GalleryTag | null;
  players?: GalleryTag[];
  nextPlayerCursor?: string | null;
}

export interface PhotoTagState {
  tags?: GalleryTag[];
  caption?: string;
  eventDate?: string | null;
  revision: number;
  uploadedAt?: string;
  uploaderLabel?: string;
}

export interface PhotoTagOptions extends TagOptions {
  state: PhotoTagState;
}

export const offeredTags = ({ tags = [], league, players = [] }: TagOptions): GalleryTag[] => [
  ...tags,
  ...(league ? [league] : []),
  ...players,
];

const DEADLINE = 25_000;
const UPLOAD_DEADLINE = 60_000;

function parsed(text: string) {
  try {
    return JSON.parse(text);
  } catch {
    // Without a status: whatever answered, it was not the gallery.
    throw failure('invalid_response', 'invalid_response');
  }
}

async function timedFetch<Answer>(address: string, options: RequestInit, milliseconds: number): Promise<Answer> {
  const deadline = new AbortController();
  const timer = setTimeout(() => deadline.abort(), milliseconds);
  try {
    const response = await fetch(address, { ...options, signal: deadline.signal });
    const body = parsed(await response.text());
    if (response.ok) return body;
    const code = body?.code || body?.error_code;
    throw failure(code || 'request_failed', code, response.status);
  } finally {
    clearTimeout(timer);
  }
}

/** The public channel. It carries no credentials. */
export function request<Answer>(path: string, options: RequestInit = {}): Promise<Answer> {
  const headers = new Headers(options.headers);
  headers.set('accept', 'application/json');
  const address = `${buildSettings.baseAddress}/functions/v1/vq-gallery${path}`;
  return timedFetch(address, { ...options, headers }, options.body instanceof FormData ? UPLOAD_DEADLINE : DEADLINE);
}

/** What the page asks for by itself. Nobody who only looks at photos is led away from them. */
const UNASKED = /^\/(manage|photo-capabilities)\b/;

let tellExpiry = (_wasAsked: boolean) => {};
export const onExpiry = (tell: typeof tellExpiry) => {
  tellExpiry = tell;
};

/** The signed-in channel. When the sign-in has expired, the account has changed before the failure arrives. */
export async function manager<Answer>(path: string, method = 'GET', body?: unknown): Promise<Answer> {
  try {
    return await VqWebsiteSession.request<Answer>('gallery', path, method, body);
  } catch (error) {
    // A renewal is refused with 400.
    const { status } = error as Failure;
    if ((status === 401 || status === 400) && !VqWebsiteSession.isSignedIn()) tellExpiry(!UNASKED.test(path));
    throw error;
  }
}

export const isTimeout = (error: unknown): boolean => (error as Failure).name === 'AbortError';

export function loginError(error: Failure) {
  if (isTimeout(error)) return 'timeout';
  if (error.name === 'NetworkError') return 'network';
  if (error.status === 429) return 'rateLimit';
  if (error.code === 'email_not_confirmed') return 'confirmEmail';
  const isWrong = error.code === 'invalid_credentials' || error.code === 'invalid_login_credentials';
  return isWrong ? 'invalidCredentials' : 'authFailed';
}

const THIS_MACHINE = ['localhost', '127.0.0.1', '[::1]'];

/** The address when it is the service's own and cannot be tampered with on its way, else the empty text. */
export function safeMedia(address: string, base = buildSettings.baseAddress): string {
  const url = addressIn(address);
  if (!url || url.origin !== base) return '';
  const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && THIS_MACHINE.includes(url.hostname));
  return isSafe ? url.href : '';
}

export const isShowable = (photo: GalleryPhoto): boolean =>
  Boolean(safeMedia(photo.imageUrl) && safeMedia(photo.thumbnailUrl));

export const showsPhotos = (): boolean => Boolean(safeMedia(buildSettings.baseAddress));

/** A page that came over plain HTTP has no digests. */
export const takesUploads = (): boolean => showsPhotos() && Boolean(crypto.subtle);
