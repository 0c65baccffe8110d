/**
 * A photo holds the keys of its tags: `year:2026`, `league:ID`, `player:ID`, or `label:ID` for one that somebody made.
 * Names are looked up when they are shown, so a renamed player is renamed on every photo.
 */
import { Fields, invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Photo, PhotoLabel, Player } from '../store/records';
import { albumOfMember, type GalleryCall, photoToChange } from './rights';

/**
 * Resolves the tag keys on photos into labels, and checks and stores what people put on them.
 * `findTag` is the one place that reads a key; lists, options and checks all go through it, so a
 * key it does not know vanishes from views and is refused as an addition. Writing compares
 * revisions first, then checks the keys and may create labels on the way, so it has to run inside
 * a database write.
 */
const LONGEST_CAPTION = 300;
const LONGEST_LABEL = 100;
const MOST_TAGS = 200;

export interface Tag {
  key: string;
  kind: PhotoLabel['kind'] | 'year' | 'league' | 'player';
  label: string;
  available: boolean;
}

/** A tag with the league that alone may use it. */
type Found = Tag & { organizationId?: string };

/**
 * Full-width letters and capitals fold to the same text, so a search for `cup` finds `ＣＵＰ`. Made
 * labels are also matched by this form, so changing it would part new labels from stored ones.
 */
export const folded = (text: string): string => text.normalize('NFKC').toLowerCase();

export const byLabel = (one: { label: string }, other: { label: string }) => one.label.localeCompare(other.label);

const playerTag = ({ id, displayName, status }: Player): Tag => ({
  key: `player:${id}`,
  kind: 'player',
  label: displayName,
  available: status === 'active',
});

function findTag(db: Db, key: string): Found | undefined {
  // `player:7` gives the source `player` and the id `7`. A key without a colon leaves the source
  // undefined, passes all the branches and ends as undefined.
  const [, source, id = ''] = /^(\w+):(.+)$/.exec(key) ?? [];
  if (source === 'player') {
    const player = db.players.find({ id });
    return player && { ...playerTag(player), organizationId: player.organizationId };
  }
  if (source === 'league') {
    const league = db.organizations.find({ id });
    return league && { key, kind: 'league', label: league.name, available: true, organizationId: id };
  }
  if (source === 'year') {
    // Years have no rows: the key itself is the tag, if it lies from 1900 to 2200.
    return /^(19\d\d|2[01]\d\d|2200)$/.test(id) ? { key, kind: 'year', label: id, available: true } : undefined;
  }
  // A made label carries no league, so the check for foreign tags lets photos of any league use
  // it.
  const made = source === 'label' ? db.photoLabels.find({ id }) : undefined;
  return made && { key, kind: made.kind, label: made.label, available: true };
}

export function tagsWith(db: Db, keys: Iterable<string>): Tag[] {
  const found = [...keys].flatMap(key => findTag(db, key) ?? []);
  // Picks the four members one by one to leave out the league, which serves the checks and is not
  // part of a reply.
  return found.map(({ key, kind, label, available }) => ({ key, kind, label, available }));
}

function keyOfNewTag(db: Db, tag: Fields): string {
  const kind = tag.oneOf('kind', ['album', 'location', 'custom', 'year']);
  const label = tag.text('label', LONGEST_LABEL).trim().replace(/\s+/g, ' ');
  // The year is not checked here. `checkedKeys` looks the key up afterwards, and `year:soon` is
  // refused there as unavailable.
  if (kind === 'year') return `year:${label}`;
  const name = { kind, folded: folded(label) };
  // A label of the same kind and folded form is used again, in its first spelling: after `Finals
  // Day`, a new `finals  day` gets the same key.
  return `label:${(db.photoLabels.find(name) ?? db.photoLabels.insert({ ...name, label })).id}`;
}

/** The keys that a photo is to carry. A tag that is no longer available may stay on it, but not be put on. */
export function checkedKeys(db: Db, body: Fields, photo: Pick<Photo, 'organizationId' | 'tagKeys'>): string[] {
  const [keys, newTags] = [body.texts('tagKeys'), body.records('newTags')];
  // Comes before any label is created, and counts repeated keys too.
  if (keys.length + newTags.length > MOST_TAGS) invalid('tagKeys');
  const all = [...new Set([...keys, ...newTags.map(tag => keyOfNewTag(db, new Fields(tag)))])];
  // Keys already on the photo skip the check, so a player who has since become inactive does not
  // block an edit of the caption.
  for (const key of all.filter(one => !photo.tagKeys.includes(one))) {
    const tag = findTag(db, key);
    // On a photo without a league, any league or player tag counts as foreign.
    const isForeign = tag?.organizationId !== undefined && tag.organizationId !== photo.organizationId;
    if (!tag?.available || isForeign) refuse('tag_unavailable');
  }
  return all;
}

/** The whole roster is one page. A guest's photo belongs to no league, and so has neither league nor players. */
function optionsFor({ db, query }: GalleryCall, organizationId: string | null) {
  const inUse = new Set(db.photos.all({ organizationId }).flatMap(photo => photo.tagKeys));
  const roster = organizationId ? db.players.all({ organizationId, status: 'active' }).map(playerTag) : [];
  const term = folded(query.get('q') ?? '');
  // The term narrows the players alone. League and player tags are taken out of the used ones
  // because they are offered in lists of their own.
  return {
    tags: tagsWith(db, inUse)
      .filter(({ kind }) => kind !== 'league' && kind !== 'player')
      .sort(byLabel),
    league: tagsWith(db, [`league:${organizationId}`])[0],
    players: roster.filter(({ label }) => folded(label).includes(term)).sort(byLabel),
  };
}

/** Never an address: everybody reads it. */
export function uploaderLabel(db: Db, { uploaderId, organizationId }: Photo): string {
  if (!uploaderId) return 'Guest';
  // The name is that of the uploader's player in the photo's own league; a member without a player
  // there gets the general label.
  return db.players.find({ accountId: uploaderId, organizationId: organizationId! })?.displayName ?? 'Vq member';
}

const stateOf = (db: Db, photo: Photo) => ({
  tags: tagsWith(db, photo.tagKeys),
  caption: photo.caption,
  eventDate: photo.eventDate,
  revision: photo.revision,
  uploadedAt: photo.createdAt,
  uploaderLabel: uploaderLabel(db, photo),
});

export const uploadTagOptions = (call: GalleryCall) =>
  optionsFor(call, albumOfMember(call.db, call.account, call.query.get('albumId') ?? '').organizationId);

export function photoTagOptions(call: GalleryCall) {
  const photo = photoToChange(call);
  return { state: stateOf(call.db, photo), ...optionsFor(call, photo.organizationId) };
}

export const readTags = (call: GalleryCall) => stateOf(call.db, photoToChange(call));

export const captionIn = (body: Fields): string => body.optionalText('caption', LONGEST_CAPTION)?.trim() ?? '';

export function writeTags(call: GalleryCall) {
  const { db, body } = call;
  const photo = photoToChange(call);
  // If two people open revision 3, the first to save makes it 4 and the second is refused, instead
  // of overwriting what they have not seen.
  if (body.count('expectedRevision') !== photo.revision) refuse('photo_changed');
  // This replaces the whole state: a caption left out becomes empty, and a missing or blank date
  // becomes null.
  db.photos.update(photo, {
    caption: captionIn(body),
    eventDate: body.optionalText('eventDate') && body.date('eventDate'),
    tagKeys: checkedKeys(db, body, photo),
    revision: photo.revision + 1,
  });
  return stateOf(db, photo);
}
