import { expect, it } from 'vitest';
import { aSeason } from '../testing/documents';
import { documentText, isTextOf } from './document-text';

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

it.each([
  ['{"list":[1,2]}', true],
  ['{"list":[1,3]}', false],
  ['{"list":[1,2]', false],
  ['{"list":[1,2]} ', false],
])('knows whether %s is the text of a document', (text, same) => expect(isTextOf({ list: [1, 2] }, text)).toBe(same));
