/** What the page holds: its three lists of photos, and whose account they were loaded for. */
import { VqWebsiteSession } from '../src/identity/session';
import type { CopyKey } from './copy';
import type { GalleryPhoto } from './service';

export type Scope = 'all' | 'mine' | 'admin';

export interface PhotoList {
  items: GalleryPhoto[];
  hasMore: boolean;
}

export interface PublicList extends PhotoList {
  nextCursor: string;
  /** The filters that it was loaded with. */
  query: string;
  /** A change made in another scope may have altered it. */
  stale: boolean;
}

export interface NumberedList extends PhotoList {
  /** The last one loaded, from 0. */
  page: number;
  /** A removal has moved the borders of its pages. */
  shifted: boolean;
}

export const noPhotos = (): NumberedList => ({ items: [], hasMore: false, page: 0, shifted: false });

export const lists: { mine: NumberedList; admin: NumberedList; all: PublicList } = {
  mine: noPhotos(),
  admin: noPhotos(),
  all: { items: [], hasMore: false, nextCursor: '', query: '', stale: false },
};

export const page = {
  galleryScope: 'all' as Scope,
  /** The album named in the page's address. */
  selectedAlbum: '',
  statusKey: 'loading' as CopyKey,
  publicLoadGeneration: 0,
  accountEpoch: 0,
  /** Whose sign-in has run out here. What they have begun waits for them, and for nobody else. */
  awaited: '',
  deletingPhotoId: '',
};

export const shownList = (): PhotoList => lists[page.galleryScope];

export const isDeleting = (): boolean => page.deletingPhotoId !== '';

export interface League {
  id: string;
  name: string;
  seasons?: { key: string; label: string }[];
}

/** None before the league's first night. */
export const seasonsOf = (league: League | undefined) => league?.seasons ?? [];

export interface Album {
  id: string;
  is_public: boolean;
  league_name: string;
  season_label: string;
  organization_id: string;
}

export const noWorkspace = () => ({
  auth: null as { email: string } | null,
  organizations: [] as League[],
  manageAlbums: [] as Album[],
  siteAdmin: false,
  leagueId: '',
  seasonKey: '',
  /** The album that uploads go to. */
  destination: '',
  /** The lists are there, so a scope can be chosen. */
  loaded: false,
  failed: false,
  status: '' as CopyKey,
});

/** All that belongs to the signed-in account. */
export const workspace = noWorkspace();

export function accountIdentity(): string {
  const account = VqWebsiteSession.info();
  return account ? `${account.userId}|${account.email}` : '';
}

/** Taken before a wait and asked after it: is it still the same sign-in? */
export function sameAccount(): () => boolean {
  const [epoch, identity] = [page.accountEpoch, accountIdentity()];
  return () => epoch === page.accountEpoch && identity === accountIdentity();
}
