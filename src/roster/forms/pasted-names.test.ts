/*
 * Runs bulkParse against a roster whose one player is archived, hidden and nicknamed Ace, covering
 * line ends, repeated names, blank pieces and a match by nickname whatever the case.
 */
import { expect, it } from 'vitest';
import { replaceState } from '../../data/document';
import { aDocument, aPlayer } from '../../testing/documents';
import { bulkParse } from './pasted-names';

it.each([
  ['Alpha\r\nAlpha\r\nBeta', ['Alpha', 'Beta']],
  ['  Ann   Lee \nann lee, Bo', ['Ann Lee', 'Bo']],
  [' , ,\n', []],
  ['ACE\nAcer', ['ACE is old', 'Acer']],
])('reads %j as %j', (text, names) => {
  replaceState(aDocument({ players: [aPlayer('old', { nickname: 'Ace', active: false, hiddenOnDevice: true })] }));
  expect(bulkParse(text).map(({ name, existing }) => (existing ? `${name} is ${existing.id}` : name))).toEqual(names);
});
