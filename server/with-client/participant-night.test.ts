/** A player enters nights in their own app, with their own account, and leaves them again. */
import { expect, it, vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import { ops } from '../../src/core/operations';
import { replaceState, state } from '../../src/data/document';
import { change } from '../../src/data/save';
import { sharedPlay } from '../../src/domain/match/result/shared';
import { activeSessions } from '../../src/domain/open-play';
import { activeInProgress } from '../../src/intake/checkpoint';
import { signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { syncService as sync } from '../../src/sync/service';
import { aDocument } from '../../src/testing/documents';
import { x01 } from '../../src/testing/nights';
import { vq27NightPhonePanel } from '../../src/venue/panels/phones';
import { claimAndOpen, m22OpenRemoteMatch } from '../../src/venue/play/opening';
import { heldMatch, m22Remote, nightSessionIsOpen } from '../../src/venue/record';
import { setPassword } from '../accounts/accounts';
import { issueTokens } from '../accounts/tokens';
import { linkPlayer } from '../members/linking';
import { Client } from '../testing/client';
import { aCopiedVenue } from './copies';
import { aHost, names, noNetwork, PASSWORD, pass, settle, unsentKeys } from './device';
import {
  aVenue,
  confirmResult,
  inScorer,
  onOffer,
  playUnsent,
  shareNight,
  throwDarts,
  type Venue,
  VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');

/** The phone has a player of its own, and belongs to the league's first. */
async function aPlayersPhone({ world, account }: Pick<Venue, 'world' | 'account'>) {
  // The account is written straight into the service's data and linked to the first player of the
  // league. The phone starts before `caller` is made, because the installation id has to be that
  // of the phone.
  const { db } = world.service;
  const own = setPassword(db, `${uuid()}@example.com`, 'hash');
  const { organizationPlayerId: id } = (await account.ok('GET sync/players')).players[0];
  linkPlayer(db, db.players.find({ id })!, own.id);
  const phone = new VenueDevice('z').start();
  const caller = Object.assign(new Client(world.service), {
    token: issueTokens(db, own).access_token,
    installationId: sync.installationId(),
  });
  return {
    phone,
    // The player's own account joins the night at the service, and the answer is then activated on
    // the phone that runs. The night has to be shared already. `hear` is how the test waits
    // afterwards, for a test that needs something other than `settle`.
    async enter(name: string, hear: () => Promise<unknown> = settle): Promise<void> {
      const { leagueNights } = await caller.ok('GET /player-account/league-nights');
      const night = leagueNights.find((one: { name: string }) => one.name === name);
      const route = `POST /player-account/league-nights/${night.id}/join`;
      await sync.activateParticipantNight(await caller.ok(route, { deviceLabel: 'Mine' }));
      await hear();
    },
  };
}

const share = (venue: Venue, name: string) => shareNight(venue, [x01('ab')], { name });

async function aPhoneInNight(name: string) {
  const venue = await aVenue('ab');
  await share(venue, name);
  const player = await aPlayersPhone(venue);
  await player.enter(name);
  return { venue, ...player };
}

it('a night is left for what the phone was before, and what it has of its own stays there', async () => {
  const { venue, phone } = await aPhoneInNight('First');
  expect([unsentKeys(), sync.nightPhoneName(), onOffer()]).toMatchObject([[], 'First', [{ status: 'ready' }]]);
  // The token is kept from before the phone leaves, to try it again afterwards: the service itself
  // has to refuse it, not just the phone forget it.
  const { access_token: token } = client.session!;

  phone.start();
  sync.leaveMatchPhone();
  expect(confirm).not.toHaveBeenCalled();
  // `leaveMatchPhone` is not awaited, so the service is asked until the phone has gone from its
  // list.
  await vi.waitFor(async () => expect((await venue.account.ok('GET venue-state')).nightPhones).toEqual([]));
  const { organizationId } = venue.account;
  const late = Object.assign(new Client(venue.world.service), { token, organizationId });
  expect(await late.outcome('GET venue-state')).toBe('401 night_session_ended');
  phone.start();
  // The upsert of the phone's own player z was not among the unsent keys during the night. It is
  // there again now, so the night has neither sent nor dropped it.
  expect([sync.sessionInfo(), unsentKeys(), state.ui.page, client.side]).toMatchObject([
    null,
    ['PLAYER_UPSERT:z'],
    'players',
    { device: null, boundAccountId: null, boundOrganizationId: null },
  ]);
});

it('an unsent result is asked about, stands in History, bars no other night, and goes once its player is back', async () => {
  const { venue, phone, enter } = await aPhoneInNight('First');
  const { id } = onOffer()[0]!;
  await claimAndOpen(onOffer()[0]!);
  // The network goes before the darts are thrown, so the confirmed result can only wait on the
  // phone.
  venue.world.network = noNetwork;
  throwDarts(inScorer()!);
  confirmResult();
  await pass();
  // The refusal holds for one call. The first attempt to leave therefore changes nothing, and the
  // second one goes through.
  vi.mocked(confirm).mockReturnValueOnce(false);
  sync.leaveMatchPhone();
  expect([sync.isNightPhone(), sync.pendingResultCount()]).toEqual([true, 1]);
  sync.leaveMatchPhone();
  expect(confirm).toHaveBeenLastCalledWith(expect.stringContaining('has not reached the host'));
  expect(state.nights).toMatchObject([{ mode: 'casual', status: 'complete', matches: [{ status: 'completed' }] }]);

  venue.world.network = deliver => deliver();
  // The host's account is asked, so this is what the service knows of the match, whatever the
  // phone holds.
  const statusOf = async () =>
    (await venue.account.ok('GET matches')).matches.find((one: { matchId: string }) => one.matchId === id)?.status;
  await share(venue, 'Second');
  phone.start();
  await enter('Second');
  // In the second night the held result is not counted as pending, and it is not sent either: the
  // service still has the match in progress. Only entering the first night again completes it.
  expect([sync.pendingResultCount(), await statusOf()]).toEqual([0, 'in_progress']);
  sync.leaveMatchPhone();
  await enter('First');
  expect([sync.pendingResultCount(), await statusOf()]).toEqual([0, 'completed']);
});

it('a result that has arrived is not said to be lost when the data of the phone are cleared afterwards', async () => {
  await aPhoneInNight('First');
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!);
  confirmResult();
  // The result reaches the service before the phone leaves, which is the whole difference from a
  // result that is held unsent.
  await settle();
  sync.leaveMatchPhone();
  expect(sharedPlay.wouldBeLost()).toBe(false);
});

it('an unsent result goes once its player is back, also when an older copy of the data was put back meanwhile', async () => {
  const venue = await aCopiedVenue('ab');
  const { phone, enter } = await aPlayersPhone(venue);
  venue.host.start();
  await share(venue, 'First');
  // The copy has the shared night but not yet the phone in it, so putting it back undoes the
  // joining, while the phone still holds its result.
  venue.copy();
  phone.start();
  await enter('First');
  await playUnsent(venue);
  venue.putBack();
  venue.world.network = deliver => deliver();
  phone.start();
  for (let passes = 0; passes < 6; passes += 1) await pass();
  // The service no longer knows the phone's place in the night, so the panel offers to join anew,
  // and leaving needs no question.
  expect(String(vq27NightPhonePanel())).toContain('JOIN NIGHT');
  sync.leaveMatchPhone();
  expect(confirm).not.toHaveBeenCalled();
  await enter('First', drainQueue);
  expect(String(vq27NightPhonePanel())).not.toContain('JOIN NIGHT');
  // Exactly one accepted result: it was neither lost with the older copy nor sent twice.
  expect([unsentKeys(), (await venue.accepted()).length]).toEqual([[], 1]);
});

it('a match that is left unfinished can be gone on with in the night alone', async () => {
  const { venue, phone, enter } = await aPhoneInNight('First');
  await claimAndOpen(onOffer()[0]!);
  // A single turn leaves the match begun but undecided, so the question on leaving is another one
  // than for an unsent result.
  throwDarts(inScorer()!, 1);
  sync.leaveMatchPhone();
  expect(confirm).toHaveBeenLastCalledWith(expect.stringContaining('is not finished'));
  phone.start();
  // Outside the night nothing offers the match, neither as a session nor as one in progress. It
  // can be opened again only after the phone is back in.
  expect([activeSessions(), activeInProgress()]).toEqual([[], undefined]);
  await enter('First');
  expect(m22OpenRemoteMatch(heldMatch())).toBe(true);
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  expect((await venue.account.ok('GET matches')).matches).toMatchObject([{ status: 'completed' }]);
});

it('a phone whose data are cleared stays in its night, and gets its matches and players back', async () => {
  const { phone } = await aPhoneInNight('First');
  const isDrawnOpen: boolean[] = [];
  // Each drawing notes whether the night was open at that moment, so the last entry tells what the
  // player sees after the clearing.
  vi.spyOn(ops, 'renderApp').mockImplementation(() => void isDrawnOpen.push(nightSessionIsOpen(m22Remote())));
  change(() => replaceState({ ...aDocument({ players: [] }), documentId: uuid() }));
  sharedPlay.startOver();
  // This is checked before anything settles: the players are back at once, without waiting for the
  // service.
  expect([isDrawnOpen.at(-1), names()]).toEqual([true, ['a', 'b']]);
  await settle();
  expect([onOffer(), names()]).toMatchObject([[{ status: 'ready' }], ['a', 'b']]);
  phone.start();
  sync.leaveMatchPhone();
  // Unlike after an ordinary leaving, no upsert of z is left, since the player went with the
  // cleared document.
  expect(unsentKeys()).toEqual([]);
});

it('an unsent result of another league keeps no night of its player’s own league back', async () => {
  const { venue, phone } = await aPhoneInNight('First');
  await claimAndOpen(onOffer()[0]!);
  venue.world.network = noNetwork;
  throwDarts(inScorer()!);
  confirmResult();
  await pass();
  sync.leaveMatchPhone();
  venue.world.network = deliver => deliver();
  phone.start();
  // A second host with a league of its own signs in on the same phone, while the result of the
  // first league is still held there.
  const owner = aHost(venue.world);
  await signIn(owner.email, PASSWORD);
  await pass();
  await pass();
  expect([unsentKeys(), sync.nightAdminPending(), client.side.lastError]).toEqual([[], false, null]);
  // The foreign result does not hold up the new league, but it is not thrown away in silence
  // either: it counts as something to lose until the data are cleared.
  expect(sharedPlay.wouldBeLost()).toBe(true);
  sharedPlay.startOver();
  expect(sharedPlay.wouldBeLost()).toBe(false);
});
