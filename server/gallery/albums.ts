/** A league has one album for each season in which it has played. */
import { seasonFor } from '../../src/core/clock';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Album } from '../store/records';
import { type GalleryCall, needMembership } from './rights';

/**
 * The id must belong to an existing organization: a missing one throws here.
 */
const leagueName = (db: Db, id: string): string => db.organizations.find({ id })!.name;

export const albumTitle = (db: Db, album: Album): string =>
  `${leagueName(db, album.organizationId)} · ${album.seasonLabel}`;

/** The latest first. */
function seasonsOf(db: Db, organizationId: string) {
  const nights = db.nights.select('organizationId = ? ORDER BY leagueDate DESC', organizationId);
  const seasons = nights.map(night => seasonFor(night.leagueDate));
  // Many nights fall into one season. A Map keeps a key at the place where it first came, so
  // nights of seasons 20261, 20261, 20252 give 20261, 20252, still the latest first.
  return [...new Map(seasons.map(({ key, label }) => [key, { key, label }])).values()];
}

const albumView = (db: Db, { id, organizationId, seasonLabel }: Album) => ({
  id,
  is_public: true,
  league_name: leagueName(db, organizationId),
  season_label: seasonLabel,
  organization_id: organizationId,
});

export function managementData({ db, account }: GalleryCall) {
  const leagueIds = db.memberships.all({ accountId: account.id }).map(membership => membership.organizationId);
  // A gallery administrator without a league passes and gets empty lists.
  if (!leagueIds.length && !account.galleryAdmin) refuse('account_not_linked', { status: 403 });
  const albums = leagueIds.flatMap(id => db.albums.select('organizationId = ? ORDER BY seasonKey DESC', id));
  return {
    organizations: leagueIds.map(id => ({ id, name: leagueName(db, id), seasons: seasonsOf(db, id) })),
    albums: albums.map(album => albumView(db, album)),
    siteAdmin: account.galleryAdmin,
  };
}

export function createAlbum({ db, account, body }: GalleryCall) {
  const [organizationId, seasonKey] = [body.text('organizationId'), body.text('seasonKey')];
  needMembership(db, account, organizationId);
  const known = db.albums.find({ organizationId, seasonKey });
  // A repeat gets the album that exists, before the seasons are looked at, so a second member who
  // asks makes no duplicate.
  if (known) return { album: albumView(db, known) };
  // Only a season with a night in this league will do. The label is taken from that season and not
  // from the request.
  const season = seasonsOf(db, organizationId).find(({ key }) => key === seasonKey) ?? refuse('season_not_found');
  return { album: albumView(db, db.albums.insert({ organizationId, seasonKey, seasonLabel: season.label })) };
}
