/** The page also works with a service that has only the published routes, and none of those that this one has added. */
import { expect, it, vi } from 'vitest';
import { state } from '../../src/data/document';
import { change } from '../../src/data/save';
import { signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { x01 } from '../../src/testing/nights';
import { startPublisher } from '../../src/venue/live/hosting/meeting';
import { type Answer, aService } from '../testing/client';
import { names, PASSWORD, pass, rename, settle } from './device';
import { hostTournament, standings } from './play';
import { aVenue, playNext, playTournament, shareNight, theNight, VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * A star stands for an id. The list is split at white space, so its line breaks mean nothing.
 */
const PUBLISHED =
  `token me/organizations devices/register devices/*/assignment boards registration/pair registration/links
  sync/players sync/players/* sync/deletions venue-state venue-matches statistics/players
  league-nights league-nights/by-client/* league-nights/*/participants league-nights/*/configuration league-nights/*/delete
  matches matches/*/claim matches/*/submissions results result-submissions result-submissions/*/review
  tournaments tournaments/* tournaments/*/reveal`.split(/\s+/);

/** `sent` has the requests that change something. */
function aPlainService() {
  const service = aService();
  const { request } = service;
  const sent: [name: string, body: Answer][] = [];
  service.request = async (address, init, ...rest) => {
    // What stands before the route goes, with the organization and the query, so that
    // "…/v1/organizations/7/sync/players?since=1" becomes "sync/players".
    const name = String(address).replace(/^.*\/v1\/(organizations\/[^/]+\/)?|\?.*$/g, '');
    if (!PUBLISHED.includes(name.replace(/[0-9a-f-]{36}/g, '*')))
      return Response.json({ message: 'Not found' }, { status: 404 });
    if (init?.method !== 'GET') sent.push([name, JSON.parse(String(init?.body ?? '{}'))]);
    const reply = await request(address, init, ...rest);
    const { tournaments, ...answer }: Answer = await reply.json();
    // Only `venue-state` loses its tournaments. In other answers the field goes back in, and where
    // there was none, undefined vanishes in the JSON.
    return Response.json(name === 'venue-state' ? answer : { ...answer, tournaments }, { status: reply.status });
  };
  return { service, sent };
}

it('an edit, a night, a deletion and a tournament go as they always went', async () => {
  const ticks: (() => void)[] = [];
  // The timers are caught before the publisher starts, so that its ticks run only when the test
  // calls them.
  vi.stubGlobal('setInterval', (tick: () => void) => ticks.push(tick));
  startPublisher();
  const { service, sent } = aPlainService();
  const venue = await aVenue('abc', service);
  const { world, account, host } = venue;
  const asked = () => world.requests.splice(0).map(name => name.replace(/[0-9a-f-]{36}/g, '…'));
  // The page asks for `sync/meeting`, which this service answers with 404, and goes on with the
  // players all the same.
  expect(asked().slice(0, 7)).toEqual([
    'POST token?grant_type=password',
    'GET me/organizations',
    'POST devices/register',
    'POST sync/meeting',
    'GET sync/players',
    'GET sync/deletions',
    'PUT sync/players/…',
  ]);
  expect((await account.ok('GET sync/players')).players).toHaveLength(3);

  rename('a', 'Anna');
  await settle();
  const [player] = (await account.ok('GET sync/players')).players;
  expect(sent.at(-1)).toMatchObject([
    `sync/players/${player.organizationPlayerId}`,
    { displayName: 'Anna', expectedRevision: 1 },
  ]);

  await shareNight(venue, [x01('abc')]);
  const [, offer] = sent.find(([name]) => name === 'venue-matches')!;
  // The names are compared as one text, so an added field fails here.
  expect(Object.keys(offer).join(' ')).toBe(
    'clientMatchId leagueNightId eventType eventKey stageNumber gameType organizationPlayerIds matchConfig boardId',
  );
  const board = await venue.addBoard();
  await playNext(board);
  await host.catchUp();
  const shown = standings();
  expect(shown[0]).toMatchObject({ legsWon: 1 });
  new VenueDevice().start();
  await signIn(account.email, PASSWORD);
  await settle();
  // A device that has just signed in has to work out the same table from what the service gives it
  // alone.
  expect([names(), standings()]).toEqual([['Anna', 'b', 'c'], shown]);

  // Somebody else deletes the night that the host has just changed.
  host.start();
  // The revision is taken before the local change, so the deletion fits what the service has,
  // while the new name is still only on the host.
  const { canonicalId, revision } = sync.nightSyncEntry(theNight().id)!;
  change(() => Object.assign(theNight(), { name: 'Later' }));
  await account.ok(`DELETE league-nights/${canonicalId}/delete`, { expectedRevision: revision });
  sent.length = 0;
  await host.catchUp();
  // The deletion wins: the host drops its changed night and sends nothing that would bring it
  // back.
  expect([state.nights, sent.filter(([name]) => name.startsWith('league-nights'))]).toEqual([[], []]);

  await hostTournament('abc');
  await host.catchUp();
  await playTournament(venue, board, 2);
  // The list is emptied before the ticks, so the first request in it is the publisher's word that
  // the tournament is over.
  sent.length = 0;
  for (const tick of ticks) tick();
  await pass();
  expect(sent[0]).toMatchObject(['tournaments', { tournament: { status: 'completed' }, expectedRevision: 4 }]);
  const { events } = await account.ok('GET tournaments');
  expect(events).toMatchObject([{ name: 'Cup', status: 'completed' }]);
});
