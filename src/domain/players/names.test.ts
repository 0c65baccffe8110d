/*
 * Checks how names are put in order when a document is completed, and how players are found by
 * name. The search reads the shared document, so replaceState has to run before it.
 */
import { expect, it } from 'vitest';
import { replaceState } from '../../data/document';
import type { PlayerRecord } from '../../data/records';
import { completeParts } from '../../intake/defaults/complete';
import { aDocument, aPlayer } from '../../testing/documents';
import { p2ExactDuplicatePlayers } from './names';

// Expected are real name, nickname, mode and shown name. The mode 'both' falls back to 'real', as
// does 'nickname' with a blank nickname.
it.each([
  [{ realName: ' Ann  ', displayName: 'Ann' }, ['Ann', '', 'real', 'Ann']],
  [{ realName: undefined, displayName: ' Ann ', nickname: 7 }, ['Ann', '', 'real', 'Ann']],
  [{ realName: 'Ann', nickname: '  ', nameMode: 'nickname' }, ['Ann', '', 'real', 'Ann']],
  [{ realName: 'Ann', nickname: ' Ace ', nameMode: 'nickname' }, ['Ann', 'Ace', 'nickname', 'Ace']],
  [{ realName: 'Ann', nickname: 'Ace', nameMode: 'both' }, ['Ann', 'Ace', 'real', 'Ann']],
])('a document that is opened has the names %o put in order', (stored, expected) => {
  const document = aDocument({ players: [aPlayer('a', stored as Partial<PlayerRecord>)] });
  completeParts(document);
  const { realName, nickname, nameMode, displayName } = document.players[0]!;
  expect([realName, nickname, nameMode, displayName]).toEqual(expected);
});

it('finds everybody who goes by a name, whatever its case and blanks', () => {
  const players = [aPlayer('a', { nickname: 'Big Al', active: false }), aPlayer('Al'), aPlayer('BIG AL')];
  replaceState(aDocument({ players }));
  // Whole names are compared, so 'Al' is not found, while the archived player is, through the
  // nickname.
  expect(p2ExactDuplicatePlayers('  big   al ')).toEqual([players[0], players[2]]);
  expect(p2ExactDuplicatePlayers('big al', 'a')).toEqual([players[2]]);
  // Without this rule a blank search would match every empty nickname.
  expect(p2ExactDuplicatePlayers(' ')).toEqual([]);
});
