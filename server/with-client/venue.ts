/** A host, boards and phones at one venue. Turning to a device reloads it, so every step of a test survives a restart. */
import { vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import type { MatchRecord, StagePlan } from '../../src/data/records';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import type { NightOptions } from '../../src/domain/nights/start-night';
import { signIn } from '../../src/sync/backend/sign-in';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { aLeagueNight } from '../../src/testing/nights';
import { joinAsScorer } from '../../src/venue/live/joining';
import { claimAndOpen } from '../../src/venue/play/opening';
import { m22Remote } from '../../src/venue/record';
import { templateOf, vq27ManualPayload } from '../../src/venue/results/manual-payload';
import { venueRuntime } from '../../src/venue/runtime';
import { type Answer, aService } from '../testing/client';
import { aHost, aWorld, Device, noNetwork, PASSWORD, pass, settle } from './device';
import { confirmResult, inScorer, onOffer, theNight, throwDarts } from './play';

export { confirmResult, inScorer, onOffer, standings, theNight, throwDarts } from './play';

export class VenueDevice extends Device {
  override venue = venueRuntime;
  /** Of a phone, the code that it was opened on. */
  workspace?: { kind: string; code: string };

  override start(): this {
    super.start();
    if (this.workspace) vi.stubGlobal('VqMatchWorkspace', { ...workspaceService(), active: true, ...this.workspace });
    return this;
  }

  /** Turns to the device, and lets it send and hear all there is. */
  async catchUp(): Promise<this> {
    this.start();
    await settle();
    await pass();
    return this;
  }
}

export async function aVenue(players = 'abcd', service = aService()) {
  const world = aWorld(service);
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.stubGlobal(
    'confirm',
    vi.fn(() => true),
  );
  vi.stubGlobal('VqRegistrationSync', registrationService);
  const account = aHost(world);
  const host = new VenueDevice(players).start();
  await signIn(account.email, PASSWORD);
  await settle();
  let paired = 0;

  async function joinAs(kind: string, code: string): Promise<VenueDevice> {
    const phone = Object.assign(new VenueDevice(), { workspace: { kind, code } }).start();
    await sync.joinMatchPhone(code, 'Phone');
    return phone.catchUp();
  }

  return {
    world,
    account,
    host,
    joinAs,
    async addBoard(board = new VenueDevice(), place = paired++): Promise<VenueDevice> {
      const { boards } = await account.ok('GET venue-state');
      const link = { kind: 'board_pair', scopeType: 'board', scopeKey: boards[place].id, label: 'Board' };
      const { code } = await account.ok('POST registration/links', link);
      board.start();
      await registrationService.pair(code, 'Tablet');
      return board.catchUp();
    },
    /** Of a hosted tournament, by its id on the host's device. */
    async addScorer(tournamentId: string): Promise<VenueDevice> {
      const { events } = await account.ok('GET tournaments');
      const { eventId } = events.find((event: Answer) => event.localId === tournamentId);
      const { code } = await account.ok(`POST tournaments/${eventId}/join-access`, {});
      const phone = Object.assign(new VenueDevice(), { workspace: { kind: 'event', code } }).start();
      await joinAsScorer(code);
      return phone.catchUp();
    },
    async addPhone(): Promise<VenueDevice> {
      const { leagueNights } = await account.ok('GET league-nights');
      return joinAs('night', (await account.ok(`POST league-nights/${leagueNights[0].id}/join-qr`, {})).code);
    },
  };
}
export type Venue = Awaited<ReturnType<typeof aVenue>>;

/** The host's night, with its first stage on offer. */
export async function shareNight({ host }: Venue, plans: StagePlan[], options: NightOptions = {}): Promise<void> {
  host.start();
  change(() => aLeagueNight(plans, options));
  await host.catchUp();
}

export const sharedNightId = (): string => sync.nightSyncEntry(theNight().id)!.canonicalId!;

/** The host clears all that was played in the night. */
export async function resetNight(): Promise<void> {
  const { fingerprint, name } = await sync.previewNightReset(sharedNightId());
  const answer = { operationId: uuid(), fingerprint, confirmName: name, confirmReset: true };
  await sync.resetSharedNight(sharedNightId(), answer);
}

/** The device takes the next match, plays it and sends its result. */
export async function playNext(device: VenueDevice): Promise<void> {
  await device.catchUp();
  await claimAndOpen(onOffer()[0]!);
  device.start();
  throwDarts(inScorer()!);
  device.start();
  confirmResult();
  await settle();
}

/** The running device plays the next match, and its result finds no network. */
export async function playUnsent({ world }: Pick<Venue, 'world'>): Promise<void> {
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!);
  world.network = noNetwork;
  confirmResult();
  await pass();
}

/** The host gives the match to the player, or side, in that place. */
export async function enterByHand(
  { host }: Venue,
  id: string,
  place: number,
  route = 'finalize',
  legs = 31,
): Promise<void> {
  await host.catchUp();
  const match = m22Remote().matches.find(one => one.id === id)!;
  const { sides } = templateOf(match) as unknown as MatchRecord;
  const ids = sides?.map(side => side.id) ?? match.participantIds!;
  const rows = ids.map((id, at) => ({ id, place: at === place ? 1 : 2, score: at === place ? String(legs) : '0' }));
  const resultPayload = vq27ManualPayload(match, rows, ids[place]!);
  await sync.quickCall(`matches/${id}/${route}`, {
    operationId: uuid(),
    expectedRevision: route === 'amend' ? 1 : match.revision,
    winnerOrganizationPlayerId: resultPayload.outcome.winner,
    completedAt: resultPayload.result.completedAt,
    resultPayload,
    reason: 'Gone',
  });
  await host.catchUp();
}

/** The boards play so many matches of a tournament, and the host approves each result. */
export async function playTournament({ account, host }: Venue, board: VenueDevice, matches: number): Promise<void> {
  for (let played = 0; played < matches; played += 1) {
    await playNext(board);
    for (const { id, revision } of (await account.ok('GET result-submissions')).submissions) {
      const body = { operationId: uuid(), expectedRevision: revision, decision: 'accepted' };
      await account.ok(`POST result-submissions/${id}/review`, body);
    }
    await host.catchUp();
  }
}
