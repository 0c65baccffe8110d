import { expect, it } from 'vitest';
import { aSeason } from '../testing/documents';
import { documentText } from './document-text';

it.each<[string, unknown]>([
  ['a season', aSeason()],
  ['nothing', {}],
  ['members that JSON leaves out', { first: undefined, kept: null, work() {}, last: undefined }],
  ['lists, empty or with gaps', { empty: [], gaps: [undefined, Number.NaN, [1]], holes: new Array(2) }],
  ['odd names', JSON.parse('{"b":1,"2":[],"a\\"":"é","__proto__":[{}]}')],
  ['a value that writes itself', { toJSON: () => 'own' }],
  ['a list', [{ id: 1 }]],
  ['null', null],
])('writes %s as JSON does', (_what, value) => expect(documentText(value)).toBe(JSON.stringify(value)));
