/*
 * Holds the piecewise writer to the exact output of `JSON.stringify`, first for whole documents,
 * then for comparing pieces with a text, and last for reusing the pieces of unchanged records.
 */
import { expect, it } from 'vitest';
import { aSeason } from '../testing/documents';
import { documentText, isTextOf, noneWritten, piecesOf, textOf } from './document-text';

it.each<[string, unknown]>([
  ['a season', aSeason()],
  ['nothing', {}],
  ['members that JSON leaves out', { first: undefined, kept: null, work() {}, last: undefined }],
  ['lists, empty or with gaps', { empty: [], gaps: [undefined, Number.NaN, [1]], holes: new Array(2) }],
  ['a night', { nights: [{ gone: undefined, matches: [{ id: 1 }, undefined], plans: [{}] }, { matches: [] }] }],
  ['odd names', JSON.parse('{"b":1,"2":[],"a\\"":"é","__proto__":[{}]}')],
  ['a value that writes itself', { toJSON: () => 'own' }],
  ['a list', [{ id: 1 }]],
  ['null', null],
])('writes %s as JSON does', (_what, value) => expect(documentText(value)).toBe(JSON.stringify(value)));

// The last two fail at the end: one text stops before the closing brace, the other has 15
// characters where the pieces cover 14.
it.each([
  ['{"list":[1,2]}', true],
  ['{"list":[1,3]}', false],
  ['{"list":[1,2]', false],
  ['{"list":[1,2]} ', false],
])('knows whether %s is the text of a document', (text, same) =>
  expect(isTextOf(piecesOf({ list: [1, 2] }), text)).toBe(same),
);

it('writes only the changed match anew, and what stands around it', () => {
  const document = aSeason();
  const written = noneWritten();
  piecesOf(document, written);
  const [night, other] = document.nights;
  const match = night!.matches[0]!;
  Object.assign(match, { status: 'paused' });
  Object.assign(night!, { name: 'Club night' });
  Object.assign(document.ui, { page: 'current' });
  const text = JSON.stringify(document);
  // Changed after `text` was taken and not named as `changed`, so its remembered pieces must be
  // reused; writing it anew would break the first comparison.
  Object.assign(other!, { name: 'not looked at' });
  expect(textOf(piecesOf(document, { ...written, changed: match }))).toBe(text);
  // `changed` is null here, so nothing remembered is used.
  expect(textOf(piecesOf(document, written))).toBe(JSON.stringify(document));
});
