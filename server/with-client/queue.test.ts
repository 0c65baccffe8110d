/*
 * Exercises the queue of shared changes that a device keeps in its side document, from the save
 * that adds a row to the pass that sends it. Saves compare the document with what is already known
 * and add, replace or withdraw rows; a pass then sends them, pulls the service's data and merges
 * it into the local document. The state, the store and the client memory are shared by the whole
 * module, so each test sets up its world and device before it touches them. Tests steer answers
 * through world.network and read world.requests to see what was really asked.
 */
import { describe, expect, it, vi } from 'vitest';
import { vq116ChangeNight } from '../../src/competition/night/administration';
import { clock } from '../../src/core/clock';
import { inMemory, store } from '../../src/core/storage';
import { state } from '../../src/data/document';
import { STORAGE_KEY, SYNC_KEY } from '../../src/data/keys';
import { recoveryState } from '../../src/data/recovery/recovery';
import { change, save } from '../../src/data/save';
import { sharedPlay } from '../../src/domain/match/result/shared';
import { vq45RemoveNightLocal } from '../../src/domain/nights/removal';
import { startGolfStage } from '../../src/games/golf/start';
import { vq17SetPlayerActive } from '../../src/roster/removal';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { mergeRemoteIntoLocal } from '../../src/sync/pull/merge';
import { captureAtStart } from '../../src/sync/queue/capture';
import { drainQueue } from '../../src/sync/queue/drain';
import { enqueue, unsentRow } from '../../src/sync/queue/rows';
import { friendlyStatus } from '../../src/sync/screens/status';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { saveWaitingSide } from '../../src/sync/side';
import { aPlayer } from '../../src/testing/documents';
import { throwAtGolf } from '../../src/testing/games/any-game';
import { seeded } from '../../src/testing/games/matches';
import {
  aHost,
  aNightOf,
  aWorld,
  Device,
  finish,
  holdAnswers,
  names,
  noNetwork,
  PASSWORD,
  pass,
  refusal,
  rename,
  settle,
  signedIn,
  unsentKeys,
} from './device';

vi.mock('../../src/page/toast');

describe('a device that never signs in', () => {
  it('sends nothing, and writes the side document only when a save changes something shared', async () => {
    const world = aWorld();
    const device = new Device('abc').start();
    const night = aNightOf('abc');
    const [first, second] = night.matches;
    expect(await device.writes(() => finish(first!))).toEqual([STORAGE_KEY, SYNC_KEY]);
    // Merely setting a match in progress is no shared change here, so the main document is written
    // alone. Finishing a match writes both.
    expect(await device.writes(() => change(() => Object.assign(second!, { status: 'in-progress' })))).toEqual([
      STORAGE_KEY,
    ]);
    expect(await device.writes(() => device.start())).not.toContain(SYNC_KEY);
    expect([await drainQueue(), world.requests]).toEqual([false, []]);
  });

  it('may pause a night whose result waits', async () => {
    aWorld();
    new Device('abc').start();
    const night = aNightOf('abc');
    finish(night.matches[0]!);
    await vq116ChangeNight(night, 'pause');
    expect([sync.nightAdminPending(), night.vqPaused]).toEqual([true, true]);
  });

  it('takes start and result back when the match is open again, and a night’s rows when it is deleted', async () => {
    aWorld();
    new Device('ab').start();
    const night = aNightOf('ab');
    const match = night.matches[0]!;
    // Row keys consist of the type, a colon and the id, so the ending picks out all rows of this
    // match.
    const ofMatch = () => unsentKeys().filter(key => key.endsWith(match.id));
    finish(match, 'a');
    change(() => Object.assign(match, { status: 'in-progress' }));
    expect([ofMatch(), sync.resultStatus(match.id)]).toEqual([[], null]);
    finish(match, 'b');
    // Start and result are queued again after the match was reopened, and the payload must name b;
    // a row left over from the first finish would still name a.
    expect(ofMatch()).toHaveLength(2);
    expect(unsentRow('MATCH_COMPLETE', match.id)?.payload.winnerLocalPlayerId).toBe('b');

    // The shared side is told first, while the night is still in the document, and only then is it
    // removed locally. The players stay queued, as they do not belong to the night alone.
    await sharedPlay.deleteNight(night);
    change(() => vq45RemoveNightLocal(night));
    expect(unsentKeys()).toEqual(['PLAYER_UPSERT:a', 'PLAYER_UPSERT:b']);
  });

  it('forgets its queue with its data once it is signed out, and is free for any league', async () => {
    const host = aHost(aWorld());
    const device = new Device('ab').start();
    finish(aNightOf('ab').matches[0]!);
    sharedPlay.startOver();
    expect(device.storedSide.queue).toEqual([]);
    await signedIn(host, 'ab');
    finish(aNightOf('ab').matches[0]!);
    sharedPlay.startOver();
    // While signed in, starting over keeps the unsent result, so nothing would be lost. Once the
    // session has ended the same row would be lost, and starting over then also drops the league
    // and account the device was bound to.
    expect([sync.pendingResultCount(), sharedPlay.wouldBeLost()]).toEqual([1, false]);
    await endSession();
    expect(sharedPlay.wouldBeLost()).toBe(true);
    sharedPlay.startOver();
    expect(client.side).toMatchObject({ queue: [], boundAccountId: null, boundOrganizationId: null });
  });

  it('has no progress left to send of a match that has ended', () => {
    aWorld();
    new Device('ab').start();
    const match = aNightOf('ab').matches[0]!;
    enqueue('MATCH_PROGRESS', match.id, { progressPayload: {} });
    finish(match);
    // The progress row is not removed but marked as settled, with the reason, so it no longer
    // counts as waiting.
    expect(client.side.queue.find(row => row.type === 'MATCH_PROGRESS')).toMatchObject({
      state: 'SYNCED',
      syncOutcome: 'superseded_by_result',
    });
  });

  it('captures another writer’s document, and nothing that is played in memory', () => {
    aWorld();
    new Device().start();
    inMemory(() => change(() => state.players.push(aPlayer('fixture'))));
    // This write goes straight to the store and past change, as another writer's would. The row
    // must still appear at once, while the player pushed inside inMemory leaves none.
    store.setItem(STORAGE_KEY, JSON.stringify({ ...state, players: [aPlayer('imported')] }));
    expect(unsentKeys()).toEqual(['PLAYER_UPSERT:imported']);
  });

  it('queues at its start a new result, and one that was changed behind its back', () => {
    aWorld();
    new Device('abc').start();
    const [changed, added] = aNightOf('abc').matches;
    finish(changed!, 'a');
    const winners = () =>
      [changed, added].map(match => unsentRow('MATCH_COMPLETE', match!.id)?.payload.winnerLocalPlayerId);
    // Both edits bypass change, so nothing is captured when they happen. Capturing at the start
    // has to notice that the queued winner a is outdated and that the other match has no row at
    // all.
    Object.assign(changed!, { winnerId: 'b' });
    Object.assign(added!, { status: 'completed', winnerId: 'c' });
    captureAtStart();
    expect(winners()).toEqual(['b', 'c']);
  });

  it('keeps demonstration players to itself until they play a night', () => {
    aWorld();
    new Device('a').start();
    change(() => state.players.push(aPlayer('demo_p1'), aPlayer('demo_p2')));
    change(() => vq17SetPlayerActive('demo_p2', false));
    // Archiving demo_p2 has queued nothing. Taking part in a night is what makes demo_p1 worth
    // sharing, and its row appears only now.
    change(() => aNightOf('a').participantIds?.push('demo_p1'));
    expect(unsentKeys().filter(key => key.includes('demo'))).toEqual(['PLAYER_UPSERT:demo_p1']);
  });

  it('keeps a row in memory, behind the recovery screen, when the side document does not fit', () => {
    aWorld();
    const { storage } = new Device('a').start();
    const before = storage.getItem(SYNC_KEY);
    const { setItem } = storage;
    storage.setItem = (key, text) => {
      // Only the side document is refused, so the main document can still be saved. The stored
      // side text stays as it was, while the new row lives on in memory.
      if (key === SYNC_KEY) throw new DOMException('Full', 'QuotaExceededError');
      setItem(key, text);
    };
    rename('a', 'Ann');
    expect([storage.getItem(SYNC_KEY), recoveryState().entries]).toEqual([before, [{ key: SYNC_KEY, mode: 'write' }]]);
    expect([friendlyStatus(), unsentRow('PLAYER_UPSERT', 'a')?.payload.displayName]).toEqual([
      'Not saved · recovery needed',
      'Ann',
    ]);
    storage.setItem = setItem;
  });
});

describe('a pass', () => {
  it('that learns nothing new writes and copies neither document', async () => {
    const device = await signedIn(aHost(aWorld()), 'ab');
    finish(aNightOf('ab').matches[0]!);
    await settle();
    await registrationService.refresh();
    const getState = vi.fn();
    vi.stubGlobal('VqM22Runtime', { getState });
    // Resets the time of the last full pull, so that the pass has to do the whole work and still
    // find nothing to write.
    client.m34FullPullAt = 0;
    expect(await device.writes(() => pass().then(pass))).toEqual([]);
    expect([getState.mock.calls, friendlyStatus(), await device.writes(save)]).toEqual([
      [],
      'Up to date',
      [STORAGE_KEY],
    ]);
  });

  it('hands the results over without going through their darts', async () => {
    await signedIn(aHost(aWorld()), 'ab');
    finish(aNightOf('ab').matches[0]!);
    await settle();
    const [applyRemoteVenueState, applyRemoteResults, toJSON] = [vi.fn(), vi.fn(), vi.fn()];
    vi.stubGlobal('VqM22Runtime', { applyRemoteVenueState, applyRemoteResults });
    const [result] = client.side.remote.results;
    // JSON.stringify calls a toJSON method where it finds one, so this spy reveals any attempt to
    // serialise the match with its darts. The results must be handed over as they are.
    Object.assign(result!.resultPayload!.match!, { toJSON });
    await sync.pullVenueState();
    expect(applyRemoteVenueState.mock.calls[0]![0].results).toEqual([result]);
    expect(applyRemoteResults).toHaveBeenCalledWith([result]);
    expect(toJSON).not.toHaveBeenCalled();
  });

  it('gives its time to whoever reads the side document, and never writes it over a later one', async () => {
    await signedIn(aHost(aWorld()), 'a');
    await pass();
    expect(JSON.parse(store.getItem(SYNC_KEY)!).lastSyncAt).toBe(client.side.lastSyncAt);
    await pass();
    // Another writer replaces the side document after the second pass. A time still waiting to be
    // written must not overwrite that later text.
    store.setItem(SYNC_KEY, '{}');
    saveWaitingSide();
    expect(store.getItem(SYNC_KEY)).toBe('{}');
  });

  // Three kinds of damage: objects where lists belong, a list with an empty entry, and nothing at
  // all. Readers must answer with empty values, and the stored copy stays untouched until a pass
  // replaces it.
  it.each([{ boards: {}, assignments: {} }, { matches: [null] }, {}])(
    'replaces the damaged venue copy %j, which stops nothing until then',
    async venue => {
      const device = await signedIn(aHost(aWorld()));
      store.setItem(SYNC_KEY, JSON.stringify({ ...client.side, remote: { venue } }));
      device.start();
      expect([sync.isBoardDevice(), sync.matchStatus('m'), sync.venueState().boards]).toEqual([false, null, []]);
      expect(device.storedSide.remote.venue).toEqual(venue);
      expect([await pass(), device.storedSide.remote.venue.boards.length]).toEqual([true, 2]);
    },
  );

  it('takes a decision that is listed under the revision it has already', async () => {
    await signedIn(aHost(aWorld()), 'ab');
    const match = aNightOf('ab').matches[0]!;
    finish(match);
    await settle();
    // The state is set back locally but the revision is not. A pass that skipped rows with a known
    // revision would leave this result waiting for ever.
    client.side.entities.results[match.id]!.approvalState = 'awaiting_approval';
    await pass();
    expect(sync.resultStatus(match.id)?.approvalState).toBe('accepted');
  });

  // Status 0 means no answer at all. The third column tells whether the second player's row is
  // still sent in the same pass, the fourth how often the first row is tried again in the next
  // one: refusals such as 409 and 422 are not repeated, while 408, 503 and silence are.
  it.each([
    [409, 'CONFLICT', 'goes on', 0],
    [422, 'FAILED', 'goes on', 0],
    [408, 'FAILED', 'goes on', 1],
    [503, 'FAILED', 'ends', 1],
    [0, 'FAILED', 'goes on', 1],
  ])('answered %i leaves its row %s, %s, and repeats it %i times', async (status, rowState, going, repeats) => {
    const world = aWorld();
    await signedIn(aHost(world), 'ab');
    rename('a', 'Ann');
    rename('b', 'Bob');
    const route = `PATCH sync/players/${sync.playerCanonicalId('a')}`;
    world.network = async (deliver, name) =>
      name !== route ? deliver() : status ? refusal(status, 'no') : noNetwork();
    expect(await pass()).toBe(false);
    expect([unsentRow('PLAYER_UPDATE', 'a')?.state, unsentRow('PLAYER_UPDATE', 'b') ? 'ends' : 'goes on']).toEqual([
      rowState,
      going,
    ]);
    await pass();
    expect(world.requests.filter(name => name === route)).toHaveLength(1 + repeats);
    expect(friendlyStatus()).toBe('Sync needs attention');
  });

  it('takes the network for gone after two rows without an answer', async () => {
    const world = aWorld();
    await signedIn(aHost(world), 'abcd');
    for (const id of 'abcd') rename(id, id.toUpperCase());
    world.network = async (deliver, name) => (name.startsWith('PATCH') ? noNetwork() : deliver());
    await pass();
    // Four rows wait, but the pass stops after the second one without an answer. A single silence,
    // as in the table above, still lets it go on.
    expect(world.requests.filter(name => name.startsWith('PATCH'))).toHaveLength(2);
  });

  it('waits longer after every failure, and sends a refused row once more when asked', async () => {
    const world = aWorld();
    await signedIn(aHost(world), 'a');
    rename('a', 'Ann');
    let status = 503;
    world.network = async (deliver, name) => (name.startsWith('PATCH') && status ? refusal(status, 'no') : deliver());
    const waits = [];
    for (let failures = 0; failures < 7; failures += 1) {
      await pass();
      waits.push((unsentRow('PLAYER_UPDATE', 'a')!.nextAttemptAt - clock.now()) / 1000);
    }
    // The wait doubles from 2 up to 32 seconds. The sixth failure would give 64 and is held at 60,
    // as is the seventh.
    expect(waits).toEqual([2, 4, 8, 16, 32, 60, 60]);
    status = 422;
    await pass();
    status = 0;
    // The service would accept the row by now, but the first pass leaves a refused row alone. Only
    // after the request to retry does the next pass send it and succeed.
    expect([await pass(), sync.retryRejectedOperations('a'), await pass()]).toEqual([false, true, true]);
  });

  it('does not hammer a service that is down with a result that stays due', async () => {
    const world = aWorld();
    await signedIn(aHost(world), 'ab');
    finish(aNightOf('ab').matches[0]!);
    await pass();
    world.network = noNetwork;
    const timers = vi.spyOn(globalThis, 'setTimeout');
    // Reads the delay of the last timer set during the pass, which is the wait until the next
    // attempt. It grows from 2 to 10 seconds and must not fall back, although the result stays
    // due.
    const nextWait = () => pass().then(() => timers.mock.lastCall?.[1]);
    expect([await nextWait(), await nextWait(), await nextWait()]).toEqual([2000, 10_000, 10_000]);
    timers.mockRestore();
  });

  it('keeps a row that changed on its way, and the edit outlives the pull', async () => {
    const world = aWorld();
    const host = aHost(world);
    await signedIn(host, 'a');
    rename('a', 'Ann');
    const held = holdAnswers(world, /^PATCH/);
    client.m34FullPullAt = 0;
    const running = pass();
    await held.asked;
    // The request with Ann has reached the service and its answer is held, so this edit falls in
    // between. The row must survive the answer, because what was confirmed is no longer what the
    // device holds, and the pull must not bring Ann back.
    rename('a', 'Anna');
    held.release();
    await running;
    expect([names(), unsentKeys()]).toEqual([['Anna'], ['PLAYER_UPDATE:a']]);
    await settle();
    expect((await host.ok('GET sync/players')).players).toMatchObject([{ displayName: 'Anna' }]);
  });

  it('opens no night again that was called off here', async () => {
    await signedIn(aHost(aWorld()), 'ab');
    const { id } = aNightOf('ab');
    await pass();
    const status = () => state.nights.find(night => night.id === id)!.status;
    change(() => Object.assign(state.nights.find(night => night.id === id)!, { status: 'cancelled' }));
    const { remote } = client.side;
    // The raised revision makes the open night look like news, so the merge cannot pass over it as
    // already known. The local cancellation must win all the same.
    remote.leagueNights = remote.leagueNights.map(row => ({ ...row, status: 'open', revision: row.revision + 1 }));
    mergeRemoteIntoLocal();
    expect([remote.leagueNights.length, status()]).toEqual([1, 'cancelled']);
  });

  it('looks at a result once more before it leaves, and never again afterwards', async () => {
    const host = aHost(aWorld());
    await signedIn(host, 'ab');
    const match = aNightOf('ab').matches[0]!;
    finish(match);
    // The edit falls between queueing and sending, so the payload must be taken afresh when the
    // row leaves. After that the result is fixed, and even another winner queues nothing.
    change(() => Object.assign(match, { engine: { kind: 'x01', undoStack: [], edited: 1 } }));
    await settle();
    finish(match, match.playerIds[1]);
    expect(unsentKeys()).toEqual([]);
    expect((await host.ok('GET results')).results).toMatchObject([
      { resultPayload: { match: { engine: { edited: 1 } } } },
    ]);
  });

  it('shares who is archived, also from before the first sign-in', async () => {
    const host = aHost(aWorld());
    await signedIn(host, 'a');
    change(() => state.players.push(aPlayer('b', { active: false })));
    change(() => vq17SetPlayerActive('a', false));
    // A new player travels whole, with the archived state included; a player the league already
    // has sends only the change of status.
    expect(unsentKeys()).toEqual(['PLAYER_UPSERT:b', 'PLAYER_STATUS:a']);
    await settle();
    await sync.refreshRecovery();
    expect((await host.ok('GET sync/players')).players).toMatchObject([{ status: 'archived' }, { status: 'archived' }]);
    expect(state.players.map(player => player.active)).toEqual([false, false]);
  });
});

describe('a round of Golf in a night', () => {
  async function playedSignedOut() {
    const host = aHost(aWorld());
    vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
    new Device('ab').start();
    const game = startGolfStage(aNightOf('ab', 'golf'), 1)!;
    // Gives just the types of the rows that belong to this game, in queue order.
    const ofGame = () => unsentKeys().flatMap(key => (key.endsWith(game.id) ? key.split(':')[0] : []));
    expect(ofGame()).toEqual(['GOLF_MATCH_START']);
    expect(sync.nightAdminPending()).toBe(false);
    const chance = seeded(7);
    // All throws fall within one change, so the game is saved once, when it is complete. The fixed
    // seed makes the throws the same in every run.
    change(() => {
      while (game.status !== 'complete') throwAtGolf(game, chance);
    });
    return { host, game, ofGame };
  }

  it('reaches the league with its start', async () => {
    const { host, game, ofGame } = await playedSignedOut();
    expect(ofGame()).toEqual(['GOLF_MATCH_START', 'GOLF_MATCH_COMPLETE']);
    await signIn(host.email, PASSWORD);
    await settle();
    expect(sync.resultStatus(game.id, true)?.approvalState).toBe('accepted');
    expect((await host.ok('GET results')).results).toMatchObject([
      { winnerOrganizationPlayerId: sync.playerCanonicalId(game.winnerId!), resultPayload: { localGolfId: game.id } },
    ]);
  });

  it('stays on a device that has its cancelled night from a backup', async () => {
    const { ofGame } = await playedSignedOut();
    const backup = JSON.stringify({ ...state, nights: [{ ...state.nights[0], status: 'cancelled' }] });
    // The new device starts with an empty queue, and the backup is then written straight to the
    // store. It holds the finished game, but its night is cancelled, so neither start nor result
    // may be queued.
    new Device().start();
    store.setItem(STORAGE_KEY, backup);
    expect(ofGame()).toEqual([]);
  });
});
