/** A device sends again what gets no answer. A copy may arrive when the device has long changed the same thing anew. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { clock, uuid } from '../../src/core/clock';
import { aService, Client, contents, wait } from '../testing/client';
import { aLeague, IN_CUP, type League, NIGHT } from '../testing/league';
import { HOUR, MINUTE } from './times';

type Change = [request: string, body: object];
/** Two changes of one thing; what else happens between them is done at once. */
type Case = (league: League) => Promise<[Change, Change | (() => Promise<unknown>)]>;

const stages = (...numbers: number[]) => ({ stagePlans: numbers.map(number => ({ number })), matches: [] });

const CASES: Record<string, Case> = {
  'a name': async ({ ids }) => {
    // Both name revision 1, yet both are taken when sent in order: `expectOwnRevision` lets the
    // latest author name any revision from `authorSince` on. So the revision cannot give away a
    // late copy of 'Ann'; only its place in the device's order can.
    const named = (displayName: string): Change => [
      `PATCH sync/players/${ids.A}`,
      { displayName, expectedRevision: 1 },
    ];
    return [named('Ann'), named('Anna')];
  },
  'the upload of a player': async league => {
    const upload: Change = ['PUT sync/players/0a7ee8cb-5b1c-4b5e-8a40-2f1d6f3f7d11', { displayName: 'E' }];
    // Looks up the id first, so it can run only after the upload. It takes the last player listed
    // for the new one.
    const rename = async () => {
      const { players } = await league.host.ok('GET sync/players');
      const { organizationPlayerId } = players.at(-1);
      await league.host.ok(`PATCH sync/players/${organizationPlayerId}`, { displayName: 'Eve', expectedRevision: 1 });
    };
    return [upload, rename];
  },
  'who is archived': async ({ ids }) => {
    const as = (status: string): Change => [`POST sync/players/${ids.A}/status`, { status, expectedRevision: 1 }];
    return [as('archived'), as('active')];
  },
  'the end of a night': async ({ nightClientId }) => {
    const as = (status: string): Change => [
      `PUT league-nights/by-client/${nightClientId}`,
      { ...NIGHT, status, expectedRevision: 2 },
    ];
    return [as('completed'), as('open')];
  },
  'who takes part': async league => {
    const of = (letters: string): Change => [
      `PUT ${league.night}/participants`,
      { organizationPlayerIds: league.idsOf(letters), expectedRevision: 2 },
    ];
    return [of('AB'), of('ABC')];
  },
  'a pause': async ({ night }) => {
    const to = (action: string): Change => [`POST ${night}/lifecycle`, { action, expectedRevision: 2 }];
    return [to('pause'), to('resume')];
  },
  'a conclusion': async ({ night }) => {
    const to = (action: string): Change => [`POST ${night}/lifecycle`, { action, expectedRevision: 2 }];
    return [to('conclude'), to('resume')];
  },
  'a night that is cleared': async league => {
    const { host, night } = league;
    await league.configure();
    // A reset needs the fingerprint of a preview, which is read only after the clearing, so this
    // cannot be a request written beforehand.
    const playAgain = async () => {
      const { fingerprint } = await host.ok(`GET ${night}/reset/preview`);
      const confirmation = { operationId: uuid(), confirmName: NIGHT.name, confirmReset: true, fingerprint };
      await host.ok(`POST ${night}/reset`, confirmation);
    };
    return [[`POST ${night}/clear`, { confirmClear: true, expectedRevision: 2 }], playAgain];
  },
  'who approves the results': async ({ night }) => {
    const by = (policy: string): Change => [`POST ${night}/result-policy`, { policy }];
    // These bodies name no revision, so only the order tells a late copy from a new choice.
    return [by('host_review'), by('scorer_confirmed')];
  },
  'the stages': async league => {
    await league.configure(stages(1));
    // The count of the numbers is the stage that is sent: `plan(1, 2)` puts stage 2, with plans
    // for 1 and 2.
    const plan = (...numbers: number[]): Change => [
      `PUT ${league.night}/configuration/stage`,
      { stageNumber: numbers.length, configuration: stages(...numbers), expectedRevision: 1 },
    ];
    return [plan(1, 2), plan(1, 2, 3)];
  },
  'a board that is taken off for tonight': async league => {
    const { deviceId } = await league.board();
    const as = (registered: boolean): Change => [
      `PUT ${league.night}/devices/${deviceId}`,
      { registered, expectedAssignmentRevision: 1 },
    ];
    return [as(false), as(true)];
  },
  'a new board': async league => {
    const details = { label: 'Stage', status: 'active', sortOrder: 9 };
    const rename = async () => {
      const { boards } = await league.host.ok('GET venue-state');
      await league.host.ok(`PATCH boards/${boards.at(-1).id}`, { ...details, label: 'Bar', expectedRevision: 1 });
    };
    return [['POST boards', details], rename];
  },
  'a tablet that is disconnected': async league => {
    const board = await league.board();
    // Passes the same client again, so the device that was disconnected is the one that comes
    // back. A late copy of the disconnection would cut it off anew.
    const pairAnew = async () => league.join('board', await league.pairingCode(), board);
    return [[`POST devices/${board.deviceId}/disconnect`, { expectedRevision: 1 }], pairAnew];
  },
  'a phone that is removed': async league => {
    const phone = await league.phone();
    const joinAnew = async () => league.join('night', await league.nightCode(), phone);
    return [[`POST ${league.night}/phones/${phone.deviceId}/disconnect`, {}], joinAnew];
  },
  'a tournament': async league => {
    await league.hostCup();
    const as = (name: string): Change => ['POST tournaments', { ...league.snapshot({ name }), expectedRevision: 3 }];
    return [as('Cup 1'), as('Cup 2')];
  },
  'the players of its match': async league => {
    await league.hostCup();
    const offer = league.fixture('BA', IN_CUP);
    await league.host.ok('POST venue-matches', offer);
    const of = (letters: string): Change => [
      'POST venue-matches',
      { ...offer, organizationPlayerIds: league.idsOf(letters) },
    ];
    return [of('BC'), of('BD')];
  },
  'its code': async league => {
    const cup = await league.hostCup();
    // A scorer is let in first, so that there is access to revoke.
    await league.cupScorer(cup);
    return [[`POST ${cup}/revoke-access`, {}], () => league.cupScorer(cup)];
  },
};

// The first change goes out three times with the place `start + 1`: once in earnest, once as a
// repeat, which `isRepeat` knows by the equal place, and once after the next change has used
// `start + 2`, when its place is the lower one. Neither copy may alter the data.
it.each(Object.keys(CASES))('a late copy of a change changes nothing: %s', async name => {
  const league = await aLeague();
  const { host, service } = league;
  const [first, next] = await CASES[name]!(league);
  const held = () => contents(service.db, 'latestChanges');
  const start = clock.now();
  host.order = start + 1;
  await host.ok(...first);
  const before = held();
  await host.ok(...first);
  expect(held()).toEqual(before);

  host.order = start + 2;
  await (typeof next === 'function' ? next() : host.ok(...next));
  const after = held();
  // Had the next change done nothing, the last comparison would prove nothing.
  expect(after).not.toEqual(before);
  host.order = start + 1;
  // `send` and not `ok`, since the copy may well be refused. What counts is that the data stays.
  await host.send(...first);
  expect(held()).toEqual(after);
});

it('nor does what a tablet has sent for its host before it was paired', async () => {
  const league = await aLeague();
  const { host } = league;
  host.order = clock.now();
  wait(1);
  // The tablet shares the installation id of the host's client. The host's place was set before
  // the pairing, so its `register` below comes late and must not cost the tablet its access as a
  // board.
  const tablet = Object.assign(new Client(league.service), { installationId: host.installationId });
  await league.join('board', await league.pairingCode(), tablet);
  await host.register();
  expect(await tablet.outcome('GET venue-state')).toBe('ok');
});

const renamed = (league: League, displayName: string) =>
  league.host.ok(`PATCH sync/players/${league.ids.A}`, { displayName, expectedRevision: 1 });

it('nor does it after a start of the service, when it is the first to arrive, or from a device that runs ahead', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'late-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const league = await aLeague(aService(join(folder, 'league.sqlite')));
  // One minute ahead is within `FAR_AHEAD`, which is two, so this place is not dropped as one from
  // before a clock was set back. It is a row of `latestChanges`, so 'Ann', one step earlier, is
  // still refused after the restart.
  league.host.order = clock.now() + MINUTE;
  await renamed(league, 'Anna');
  league.service.restart();
  league.host.order -= 1;
  await expect(renamed(league, 'Ann')).rejects.toThrow('stale_revision');
});

it('a refused change keeps none back, nor does one from before a clock was set', async () => {
  const league = await aLeague();
  const start = clock.now();
  league.host.order = start + 2;
  // Revision 9 is refused, but `isRepeat` notes the place `start + 2` before the revision is
  // checked. That note must go with the refusal, or 'Ann' at `start + 1` would count as late.
  await league.host.send(`PATCH sync/players/${league.ids.A}`, { displayName: 'Al', expectedRevision: 9 });
  league.host.order = start + 1;
  expect((await renamed(league, 'Ann')).player.displayName).toBe('Ann');
  // The place of 'Ann' now lies about three minutes ahead, beyond the two of `FAR_AHEAD`.
  // `isRepeat` therefore drops it, and 'Anna' passes although her place is lower.
  wait(-3 * MINUTE);
  league.host.order = clock.now();
  expect((await renamed(league, 'Anna')).player.displayName).toBe('Anna');
  wait(HOUR);
  // An order of 0 counts as none: `isRepeat` returns at once and compares no places.
  league.host.order = 0;
  expect((await renamed(league, 'Annie')).player.displayName).toBe('Annie');
});
