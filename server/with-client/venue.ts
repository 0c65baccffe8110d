/** A host, boards and phones at one venue. Turning to a device reloads it, so every step of a test survives a restart. */
import { vi } from 'vitest';
import { liveStandings } from '../../src/competition/night/standings/standings';
import '../../src/competition/night';
import { nameOf, state } from '../../src/data/document';
import type { GolfGame, MatchRecord, NightRecord, StagePlan } from '../../src/data/records';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import { isOver, type Played, sharedPlay } from '../../src/domain/match/result/shared';
import type { VenueMatch } from '../../src/domain/nights/shared-night';
import type { NightOptions } from '../../src/domain/nights/start-night';
import { activeNight, golfById, openMatch } from '../../src/domain/open-play';
import '../../src/scorers';
import { leaveCopy } from '../../src/scorers/match-end/leaving/continue';
import { signIn } from '../../src/sync/backend/sign-in';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { takeTurn, throwAtGolf } from '../../src/testing/games/any-game';
import { seeded } from '../../src/testing/games/matches';
import { aLeagueNight } from '../../src/testing/nights';
import '../../src/venue';
import { vq37RoundMatches, vq51PlayerConflict } from '../../src/venue/panels/rounds';
import { claimAndOpen } from '../../src/venue/play/opening';
import { playersIn } from '../../src/venue/player-ids';
import { isFree, m22Remote } from '../../src/venue/record';
import { venueRuntime } from '../../src/venue/runtime';
import { aHost, aWorld, Device, PASSWORD, pass, settle } from './device';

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

export async function aVenue(players = 'abcd') {
  const world = aWorld();
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.stubGlobal('confirm', () => true);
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
    async addBoard(): Promise<VenueDevice> {
      const { boards } = await account.ok('GET venue-state');
      const link = { kind: 'board_pair', scopeType: 'board', scopeKey: boards[paired++].id, label: 'Board' };
      const { code } = await account.ok('POST registration/links', link);
      const board = new VenueDevice().start();
      await registrationService.pair(code, 'Tablet');
      return board.catchUp();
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

export const theNight = (): NightRecord => state.nights.find(night => !night.vqVenueProxy)!;
export const sharedNightId = (): string => sync.nightSyncEntry(theNight().id)!.canonicalId!;

/** What the device's list offers. */
export const onOffer = (): VenueMatch[] =>
  vq37RoundMatches(m22Remote()).filter(match => isFree(match) && !vq51PlayerConflict(m22Remote(), match));

export const inScorer = (): Played | undefined => golfById(state.currentGolfId) ?? openMatch();

/** Throws up to `turns` turns. The darts follow from who plays, so they are the same on any device. */
export function throwDarts(record: Played, turns = 2000): void {
  const names = playersIn(record).map(nameOf).join('');
  const chance = seeded([...names].reduce((seed, letter) => seed * 31 + letter.charCodeAt(0), 7));
  const night = activeNight()!;
  change(() => {
    for (let thrown = 0; thrown < turns && !isOver(record); thrown += 1) {
      if (record.holeResults) throwAtGolf(record as GolfGame, chance);
      else takeTurn(night, record as MatchRecord, chance);
    }
  });
}

/** "Confirm result & finish", and back to the list. */
export function confirmResult(record = inScorer()!): void {
  const proxy = activeNight();
  sharedPlay.vq27Confirm(record, Boolean(record.holeResults));
  change(() => leaveCopy(proxy));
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

/** By name, as every device has its own ids. */
export const standings = (night = theNight()) =>
  liveStandings(night).map(({ playerId, ...row }) => ({ name: nameOf(playerId), ...row }));
