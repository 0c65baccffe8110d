/*
 * Puts together answers of the service from generated tournaments, renders them with vq65PlayList
 * or hostTasks, and checks the markup as text. No DOM is needed, because buttons are found by a
 * regular expression on their data-live-play attribute. The public snapshot supplies stages and
 * fixtures; the shared matches beside it refer to those fixtures through localMatchId where a
 * button is expected. The device that looks at the list is called own, and other is a second one.
 */
import { expect, test } from 'vitest';
import { TournamentView } from '../../domain/tournaments/view/view';
import { anEvent, matchesOf } from '../../testing/tournaments';
import type { LiveAnswer } from './answers';
import { hostTasks, vq65PlayList } from './cards';

const cup = anEvent(4, 'knockout');
/**
 * In a knockout of four the first match has both its players, while the final still waits for its
 * feeders. The second semi-final is skipped.
 */
const [first, , final] = matchesOf(cup);

// The third case has an entry in the list and still expects the note: a missing host is told
// whether or not matches are listed.
test.each([
  ['without matches', true, [], 'Waiting for the host to publish'],
  ['without matches', false, [], 'The host is not connected.'],
  ['whose match waits for approval', false, [{ id: 'm', status: 'awaiting_approval' }], 'The host is not connected.'],
])('a list %s tells whether the host is there: %s', (_case, hostConnected, matches, text) => {
  const answer = { event: { ...TournamentView.publicSnapshot(cup), status: 'open' }, matches, hostConnected };
  expect(String(vq65PlayList(answer as unknown as LiveAnswer, 'own'))).toContain(text);
});

test.each([
  ['open', true],
  ['cancelled', false],
])('the next place of one that is %s can be revealed: %s', (status, can) => {
  // One place of four is revealed, so the draw is unfinished in both cases and the status alone
  // decides about the button.
  const event = { ...TournamentView.publicSnapshot(cup), draw: { revealed: 1, total: 4 }, status };
  expect(String(hostTasks({ event } as unknown as LiveAnswer)).includes('REVEAL NEXT PLACE')).toBe(can);
});

// Two different pairs play, so no player of the free match is busy. What holds it back is the
// device: it still owns a match that awaits approval.
test('a device whose last result waits for the host can begin no other match', () => {
  const answer = {
    event: TournamentView.publicSnapshot(cup),
    matches: [
      { id: 'm', status: 'awaiting_approval', participantIds: ['c', 'd'], scoringOwnerDeviceId: 'own' },
      { id: 'free', status: 'ready', participantIds: ['a', 'b'], matchConfig: { localMatchId: first!.id } },
    ],
    permissions: { canPlay: true },
  } as unknown as LiveAnswer;
  // The expression runs up to the closing bracket of the tag, so a disabled attribute is caught
  // along with the id.
  const buttonFor = (device: string) => /data-live-play="free"[^>]*/.exec(String(vq65PlayList(answer, device)))?.[0];
  expect([buttonFor('own'), buttonFor('other')]).toEqual(['data-live-play="free" disabled', 'data-live-play="free"']);
});

test.each(['in_progress', 'awaiting_approval'])('next is a match that nobody of another %s is in', status => {
  const league = anEvent(4, 'round-robin');
  // The shared id of each player equals the local one, so the fixtures' playerIds can serve as
  // participantIds below.
  const roster = league.playerIds!.map(id => ({ id, displayName: id, organizationPlayerId: id }));
  // Only the first match is under way, on the other device; the rest are ready and sent to nobody.
  const matches = matchesOf(league).map(({ id, playerIds }, place) => ({
    id,
    status: place ? 'ready' : status,
    scoringOwnerDeviceId: place ? null : 'other',
    participantIds: playerIds,
    matchConfig: { localMatchId: id },
  }));
  const answer = { event: TournamentView.publicSnapshot(league, roster), matches, permissions: { canPlay: true } };
  const list = String(vq65PlayList(answer as unknown as LiveAnswer, 'own'));
  // Four players leave just one pairing without either player of the first match. That pairing
  // alone may have a button, and the others name whom they wait for.
  const free = matches.find(match => !match.participantIds.some(id => matches[0]!.participantIds.includes(id)));
  expect([...list.matchAll(/data-live-play="([^"]*)"/g)].map(([, id]) => id)).toEqual([free!.id]);
  expect(list).toContain(`${matches[0]!.participantIds[0]} is currently in a match.`);
});

// Each row changes one thing about a match that could be played, in the match or in the answer, so
// a failing row points to the condition behind it. An expected undefined means that there is no
// button at all.
test.each([
  ['a free match', {}, {}, 'PLAY HERE'],
  ['a match of an allowed player', {}, { allowedPlayerIds: ['b'] }, 'PLAY HERE'],
  ['a match of others', {}, { allowedPlayerIds: ['c'] }, undefined],
  ['a viewer who may not play', {}, { permissions: { canPlay: false } }, undefined],
  ['a match whose feeders are open', { matchConfig: { localMatchId: final!.id } }, {}, undefined],
  ['a match that was sent to a device', { scoringOwnerDeviceId: 'other' }, {}, undefined],
  ['a match on another device', { status: 'in_progress', scoringOwnerDeviceId: 'other' }, {}, undefined],
  ['a match on this device', { status: 'in_progress', scoringOwnerDeviceId: 'own' }, {}, 'RESUME'],
])('the button of %s', (_case, ofMatch, ofAnswer, label) => {
  // The participants a and b are shared ids; the fixture is found through localMatchId, not
  // through the players.
  const match = { id: 'm', status: 'ready', participantIds: ['a', 'b'], matchConfig: { localMatchId: first!.id } };
  const answer = {
    event: TournamentView.publicSnapshot(cup),
    matches: [{ ...match, ...ofMatch }],
    permissions: { canPlay: true },
    ...ofAnswer,
  };
  expect(/data-live-play="m">([^<]*)/.exec(String(vq65PlayList(answer as LiveAnswer, 'own')))?.[1]).toBe(label);
});
