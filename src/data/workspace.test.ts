/*
 * Each case fills a fake storage, opens the workspace its pointer names and works through the
 * service, as a page does at its start. Reloading is replaced by a spy, so entering and leaving
 * only change the storage, and a case that needs the next page opens the workspace again itself.
 * The first group covers codes, the prefixed view of the storage, and when a workspace may be
 * entered, left or resumed. The second follows the roster from the workspaces' sync documents into
 * its own key and back, often comparing the raw stored text with what the service returns.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { browser } from '../core/dom';
import { store } from '../core/storage';
import { type FakeStorage, useStorage } from '../testing/storage';
import { deviceTexts } from './gateway';
import { workspaceCode } from './keys';
import { forgetRetainedPlayers } from './roster-refresh/retained';
import { openWorkspace } from './workspace';
import { mayResumeNight, workspaceService } from './workspace-service';

const CODE = 'ABCD2345';
const CREDENTIAL = 'a'.repeat(64);
const ORGANISATION = '11111111-1111-4111-8111-111111111111';
/**
 * Only a single digit keeps the first group at eight characters. A longer number would fail the id
 * check, and its row would be skipped without an error.
 */
const player = (digit: number) => `2222222${digit}-2222-4222-8222-222222222222`;
const row = (digit: number, revision = 1, more: object = {}) => ({
  organizationPlayerId: player(digit),
  displayName: `Player ${digit}`,
  revision,
  ...more,
});

let storage: FakeStorage;
/**
 * The order matters: the pointer is read from the storage just filled, and the service takes its
 * workspace from what was opened.
 */
const open = (entries: Record<string, string> = {}) => {
  storage = useStorage(entries);
  openWorkspace(deviceTexts);
  return workspaceService();
};
/**
 * Reads the stored roster itself, before any photo is put back.
 */
const retained = () => JSON.parse(storage.getItem('vq.device-retained-roster.v1')!);

beforeEach(() => {
  browser.reload = vi.fn();
});

describe('a workspace', () => {
  it.each([
    [' abcd-2345 ', CODE],
    ['ABCD2341', null],
    [CREDENTIAL, CREDENTIAL],
    [CREDENTIAL.toUpperCase(), null],
  ])('reads the code %s', (text, code) => expect(workspaceCode(text)).toBe(code));

  it('sees and clears its own keys only', () => {
    const service = open({ 'vq.active-match-phone': CODE, other: '1', [`vq.match-phone.${CODE}.mine`]: '2' });
    expect(service).toMatchObject({ active: true, code: CODE, kind: 'match' });
    expect(storage.getItem(`vq.match-phone.${CODE}.vq.device-role`)).toBe('local');
    // The two keys are `mine` and `vq.device-role`, which opening the workspace writes. `other`
    // lies outside the prefix and is neither seen here nor cleared below.
    expect([store.length, store.getItem('mine'), store.getItem('other')]).toEqual([2, '2', null]);
    store.clear();
    expect(store.length).toBe(0);
    expect(storage.getItem('other')).toBe('1');
  });

  it('opens although nothing can be written', () => {
    storage = useStorage({ 'vq.active-match-phone': CODE });
    // Set between filling and opening, which is why `open` is not used here. The refused write is
    // that of the device role, and `openWorkspace` goes on without it.
    storage.failsFrom = 1;
    openWorkspace(deviceTexts);
    expect(workspaceService().code).toBe(CODE);
  });

  it('is entered by its code, written as it is stored', () => {
    const service = open();
    expect(() => service.enter('12')).toThrow('Enter a valid League Night code or scan a Vq QR.');
    expect(storage.length).toBe(0);
    service.enter('abcd 2345', 'night');
    expect(storage.getItem('vq.active-match-phone')).toBe(CODE);
    expect([service.lastNight(), storage.getItem(`vq.phone-kind.${CODE}`)]).toEqual([CODE, 'night']);
    expect(browser.reload).toHaveBeenCalledTimes(1);
  });

  it('is offered again once it has been left, unless it was over', () => {
    // Opening again stands for the reload: the pointer is gone, so no workspace is current. Plain
    // `leave` keeps the last code and offers it; `leave(true)` also notes it as over, and the two
    // codes match.
    const offered = (...over: boolean[]) => {
      const service = open({ 'vq.active-match-phone': CODE, 'vq.last-scoring-device': CODE });
      service.leave(...over);
      openWorkspace(deviceTexts);
      return mayResumeNight();
    };
    expect([offered(), offered(true)]).toEqual([true, false]);
  });

  it('is not left behind with a result that was never sent, as long as its session can send it', () => {
    const queue = [{ type: 'GOLF_MATCH_COMPLETE', state: 'FAILED' }];
    // There is no pointer here, so the previous workspace is found through the last scoring
    // device.
    const enter = (code: string, expiresAt: number, refusal = 'sync_error') =>
      open({
        'vq.last-scoring-device': CODE,
        [`vq.match-phone.${CODE}.vq.m2.sync.v1`]: JSON.stringify({ queue, lastError: { code: refusal } }),
        [`vq.match-phone.${CODE}.vq.m21.session.fallback`]: JSON.stringify({ expires_at: expiresAt }),
      }).enter(code);
    // In seconds, as the session has it: one minute ahead. Taking 120 off makes it one minute
    // past, which lifts the bar, as does the refusal `unauthorized`.
    const later = Date.now() / 1000 + 60;
    expect(() => enter('WXYZ2345', later)).toThrow('Resume the previous event and send its saved result');
    expect(browser.reload).not.toHaveBeenCalled();
    enter(CODE, later);
    enter('WXYZ2345', later - 120);
    enter('WXYZ2345', later, 'unauthorized');
    expect(browser.reload).toHaveBeenCalledTimes(3);
  });
});

describe('the retained roster', () => {
  it('keeps the newer row, drops removed players and puts photos back', () => {
    const photoPath = 'data:image/png;base64,AAAA';
    const side = { boundOrganizationId: ORGANISATION, queue: [], remote: { players: [row(1, 1, { photoPath })] } };
    const service = open({ [`vq.match-phone.${CODE}.vq.m2.sync.v1`]: JSON.stringify(side) });
    expect(service.retainedPlayers().leagues[ORGANISATION]![player(1)]!.photoPath).toBe(photoPath);
    // The stored row holds only the scope of the sync document; the photo came back from there in
    // the line before.
    expect(retained().leagues[ORGANISATION][player(1)]).not.toHaveProperty('photoPath');

    // A row without an id is skipped and the others are kept, so the answer is still true. Below,
    // revision 4 does not replace 5, and a removed player stays out even with revision 9.
    expect(service.retainPlayers(ORGANISATION, [row(2, 5), row(3), { displayName: 'no id' }])).toBe(true);
    service.retainPlayers(ORGANISATION, [row(2, 4, { displayName: 'older' })]);
    expect(retained().leagues[ORGANISATION][player(2)].displayName).toBe('Player 2');
    service.removeRetainedPlayers([player(3), 'no id']);
    service.retainPlayers(ORGANISATION, [row(3, 9)]);
    expect(Object.keys(retained().leagues[ORGANISATION])).toEqual([player(1), player(2)]);
  });

  it('takes in what other workspaces have received, until somebody clears the device', () => {
    const side = { boundOrganizationId: ORGANISATION, queue: [], remote: { players: [row(1)] } };
    const service = open({ [`vq.match-phone.${CODE}.vq.m2.sync.v1`]: JSON.stringify(side) });
    const players = () => Object.keys(service.retainedPlayers().leagues[ORGANISATION] ?? {});
    service.retainPlayers(ORGANISATION, [row(2)]);
    // Player 2 comes first because it was retained directly; player 1 is added when this call
    // gathers the workspace.
    expect(players()).toEqual([player(2), player(1)]);
    // A start would take long to read them all again.
    const read = vi.spyOn(storage, 'getItem');
    expect(players()).toEqual([player(2), player(1)]);
    expect(read.mock.calls.flat()).not.toContain(`vq.match-phone.${CODE}.vq.m2.sync.v1`);
    // Clearing notes the present workspaces as gathered. The sync document with player 1 is still
    // there, but is not taken in again, while rows retained later are.
    forgetRetainedPlayers(deviceTexts);
    expect(players()).toEqual([]);
    service.retainPlayers(ORGANISATION, [row(3)]);
    expect(players()).toEqual([player(3)]);
  });

  // The saved text has to equal the empty roster character for character. With no list of gathered
  // workspaces beside it, it counts as a clearing, and the workspace is noted without being read.
  it('stays empty where somebody cleared the device before workspaces were noted', () => {
    const side = { boundOrganizationId: ORGANISATION, queue: [], remote: { players: [row(1)] } };
    const service = open({
      [`vq.match-phone.${CODE}.vq.m2.sync.v1`]: JSON.stringify(side),
      'vq.device-retained-roster.v1': '{"version":1,"leagues":{},"removed":{}}',
    });
    expect(service.retainedPlayers().leagues).toEqual({});
    service.retainPlayers(ORGANISATION, [row(2)]);
    expect(Object.keys(service.retainedPlayers().leagues[ORGANISATION]!)).toEqual([player(2)]);
  });

  // Rows of equal revision replace each other, so the second workspace's photo scope overwrites
  // the first's. Gathering both again would swap the scope back and forth and write each time; the
  // list of gathered workspaces prevents that.
  it('is written by no start that finds nothing new, though two workspaces have the same photo', () => {
    const players = [row(1, 1, { photoPath: 'data:image/png;base64,AAAA' })];
    const side = JSON.stringify({ boundOrganizationId: ORGANISATION, queue: [], remote: { players } });
    const keys = [CODE, 'WXYZ2345'].map(code => `vq.match-phone.${code}.vq.m2.sync.v1`);
    const service = open(Object.fromEntries(keys.map(key => [key, side])));
    const first = service.retainedPlayers();
    const { writes } = storage;
    expect([service.retainedPlayers(), storage.writes]).toEqual([first, writes]);
  });

  // Retaining turns the failed read into false, while reading the roster throws. Neither writes,
  // so the unreadable text stays as it was.
  it('is left for review when it cannot be read', () => {
    const service = open({ 'vq.device-retained-roster.v1': '{"version":2}' });
    expect(service.retainPlayers(ORGANISATION, [row(1)])).toBe(false);
    expect(() => service.retainedPlayers()).toThrow('Saved tablet roster needs recovery.');
    expect(storage.writes).toBe(0);
  });
});
