/*
 * Exercises the editor's record without a page or a service: small photo states go through
 * newEditor, are changed as a person would change them, and are read back as the payload for each
 * photo. The tables cover refused tag names, the ranking of failures and the days that can be
 * stored.
 */
import { expect, it } from 'vitest';
import type { GalleryTag, PhotoTagState } from '../service';
import { addNewTag, editorChoices, eventDay, hasChanges, newEditor, payloadFor, saveFailure } from './record';

const tag = (key: string): GalleryTag => ({ key, kind: 'custom', label: key });

const photo = (keys: string, more: Partial<PhotoTagState> = {}) => ({ revision: 3, tags: [...keys].map(tag), ...more });

/**
 * Photos become p0, p1 and so on; tag d is on offer though no photo need carry it.
 */
const editorOf = (...states: PhotoTagState[]) =>
  newEditor({ state: states[0]!, tags: [tag('d')] }, new Map(states.map((state, index) => [`p${index}`, state])));

const aBatch = () =>
  editorOf(photo('ab', { caption: 'One', eventDate: '2026-01-01' }), photo('ac', { caption: 'Two' }), photo('a'));

it('a batch changes only the shared tags, also when one photo is left to retry', () => {
  const editor = aBatch();
  expect([[...editor.selected], editor.date, hasChanges(editor)]).toEqual([['a'], '', false]);
  // Swaps the shared a for d: p0 held a and b, so it loses a, keeps its own b and gains d.
  editor.selected = new Set('d');
  expect(editor.ids.map(id => payloadFor(editor, id).tagKeys.join(''))).toEqual(['bd', 'cd', 'd']);
  editor.ids = ['p0'];
  expect(payloadFor(editor, 'p0')).toEqual({
    expectedRevision: 3,
    caption: 'One',
    eventDate: '2026-01-01',
    tagKeys: ['b', 'd'],
    newTags: [],
  });
});

it.each([
  ['2026-03-05', '2026-03-05'],
  ['', null],
])('the date %j, once entered, goes to every photo of a batch', (date, sent) => {
  // The touched mark tells an emptied date from one left alone; without it p0 would send its own
  // 2026-01-01 instead of null.
  const editor = Object.assign(aBatch(), { date, dateTouched: true });
  expect(editor.ids.map(id => payloadFor(editor, id).eventDate)).toEqual([sent, sent, sent]);
});

it('one photo is sent as it was edited, a made tag only while it is selected', () => {
  const editor = Object.assign(editorOf(photo('a')), { caption: ' As typed ' });
  for (const label of ['Dropped', ' The  Crown ']) addNewTag(editor, 'location', label);
  editor.selected.delete(editor.newTags[0]!.key);
  // Both spellings give the key year:2024, so the second adds nothing and is not refused.
  for (const year of [' 2024 ', '2024']) addNewTag(editor, 'year', year);
  expect([...editorChoices(editor).values()].map(({ label }) => label).join()).toBe('d,Dropped,The Crown,2024,a');
  expect(payloadFor(editor, 'p0')).toMatchObject({
    caption: ' As typed ',
    tagKeys: ['a', 'year:2024'],
    newTags: [{ kind: 'location', label: 'The Crown' }],
  });
});

// D clashes with the offered custom tag d because case is ignored, but an album may share that
// name.
it.each([
  ['year', '1899', 'badYear'],
  ['year', '2201', 'badYear'],
  ['year', '02024', 'badYear'],
  ['album', '  ', 'badTagName'],
  ['album', 'x'.repeat(101), 'badTagName'],
  ['custom', 'D', 'tagExists'],
  ['album', 'D', ''],
] as const)('a new %s named %j: %j', (kind, name, refusal) => {
  const editor = editorOf(photo(''));
  expect([addNewTag(editor, kind, name), hasChanges(editor)]).toEqual([refusal, !refusal]);
});

// One 403 outranks a 409, which outranks a 422; otherwise the failures are counted.
it.each([
  [[409, 403], 'saveDenied'],
  [[422, 409], 'saveStale'],
  [[500, 422], 'saveBadTag'],
  [[undefined, 500], { unsaved: 2 }],
])('failures with %j are told as %j', (statuses, told) => expect(saveFailure(statuses)).toEqual(told));

it.each([
  ['', ''],
  ['0026-03-05', '2026-03-05'],
  ['0226-03-05', null],
  ['2026-02-31', null],
])('the date "%s" is stored as %s', (entered, stored) => expect(eventDay(entered)).toBe(stored));
