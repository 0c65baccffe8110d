/** What is being edited, and what is to be sent of it. No page. */
import { isDay, uuid, yearInFull } from '../../src/core/clock';
import type { CopyKey } from '../copy';
import { type GalleryTag, offeredTags, type PhotoTagOptions, type PhotoTagState, type TagKind } from '../service';

export const LONGEST_TAG = 100;

export interface MetadataEditor {
  /** After a failed save, only the photos that did not save. */
  ids: string[];
  /** Of the first photo at opening; its players grow as pages and searches arrive. */
  options: PhotoTagOptions;
  /** As they were read at opening. */
  states: Map<string, PhotoTagState>;
  selected: Set<string>;
  initialSelected: Set<string>;
  caption: string;
  initialCaption: string;
  date: string;
  initialDate: string;
  dateTouched: boolean;
  newTags: GalleryTag[];
  searchSequence: number;
  /** Opened for several photos. It stays so when only one of them is left to save. */
  batchAdditive: boolean;
}

const keysOf = ({ tags = [] }: PhotoTagState): string[] => tags.map(tag => tag.key);

export function newEditor(options: PhotoTagOptions, states: Map<string, PhotoTagState>): MetadataEditor {
  const all = [...states.values()];
  const first = all[0]!;
  const batchAdditive = all.length > 1;
  const shared = keysOf(first).filter(key => all.every(state => keysOf(state).includes(key)));
  const caption = batchAdditive ? '' : (first.caption ?? '');
  const dates = new Set(all.map(state => state.eventDate ?? ''));
  const date = dates.size === 1 ? [...dates][0]! : '';
  return {
    ids: [...states.keys()],
    options,
    states,
    selected: new Set(shared),
    initialSelected: new Set(shared),
    caption,
    initialCaption: caption,
    date,
    initialDate: date,
    dateTouched: false,
    newTags: [],
    searchSequence: 0,
    batchAdditive,
  };
}

/** Each key once: at the place of its first appearance, with the record of its last. */
const byKey = (tags: GalleryTag[]) => new Map(tags.map(tag => [tag.key, tag]));

export function editorChoices({ options, newTags, ids, states }: MetadataEditor): Map<string, GalleryTag> {
  return byKey([...offeredTags(options), ...newTags, ...ids.flatMap(id => states.get(id)!.tags ?? [])]);
}

export function mergePlayers({ options }: MetadataEditor, players: GalleryTag[] = []): void {
  options.players = [...byKey([...(options.players ?? []), ...players]).values()];
}

/** Makes the tag and selects it, or answers what is wrong with it. */
export function addNewTag(editor: MetadataEditor, kind: TagKind, typed: string): CopyKey {
  const label = typed.trim().replace(/\s+/g, ' ');
  const choices = editorChoices(editor);
  const isYear = kind === 'year';
  if (isYear) {
    if (!/^\d{4}$/.test(label) || Number(label) < 1900 || Number(label) > 2200) return 'badYear';
  } else {
    const isSame = (tag: GalleryTag) =>
      tag.kind === kind && tag.label.toLocaleLowerCase() === label.toLocaleLowerCase();
    if (!label || label.length > LONGEST_TAG) return 'badTagName';
    if ([...choices.values()].some(isSame)) return 'tagExists';
  }
  const key = isYear ? `year:${label}` : `new:${uuid()}`;
  if (!choices.has(key)) editor.newTags.push({ key, kind, label, available: true, isNew: !isYear });
  editor.selected.add(key);
  return '';
}

export function hasChanges(editor: MetadataEditor): boolean {
  const { selected, initialSelected } = editor;
  const sameTags = selected.size === initialSelected.size && [...selected].every(key => initialSelected.has(key));
  return !sameTags || editor.caption !== editor.initialCaption || editor.date !== editor.initialDate;
}

/** The day as it is stored, empty for none; null when it is not in the calendar. */
export function eventDay(entered: string): string | null {
  const day = yearInFull(entered);
  return !day || (isDay(day) && day >= '1000') ? day : null;
}

/** A batch adds and removes only the shared tags, and leaves all else of each photo as it is. */
export function payloadFor(editor: MetadataEditor, photoId: string) {
  const { selected, initialSelected, batchAdditive } = editor;
  const state = editor.states.get(photoId)!;
  const own = batchAdditive ? keysOf(state).filter(key => selected.has(key) || !initialSelected.has(key)) : [];
  return {
    expectedRevision: state.revision,
    caption: batchAdditive ? (state.caption ?? '') : editor.caption,
    eventDate: (batchAdditive && !editor.dateTouched ? state.eventDate : editor.date) || null,
    tagKeys: [...new Set([...own, ...selected])].filter(key => !key.startsWith('new:')),
    newTags: editor.newTags
      .filter(tag => tag.isNew && selected.has(tag.key))
      .map(({ kind, label }) => ({ kind, label })),
  };
}

/** What a save says of the statuses that its photos failed with. */
export function saveFailure(statuses: (number | undefined)[]): CopyKey | { unsaved: number } {
  if (statuses.includes(401) || statuses.includes(403)) return 'saveDenied';
  if (statuses.includes(409)) return 'saveStale';
  return statuses.includes(422) ? 'saveBadTag' : { unsaved: statuses.length };
}
