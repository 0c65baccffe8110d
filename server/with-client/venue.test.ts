/*
 * Exercises the sync service directly, without the game screens, against a server whose network
 * each test can replace. The main concern is what holds when an answer is lost, late or refused,
 * or when the session changes in between: claims, results and deletions must not be doubled or
 * undone. Most tests begin with a shared night of three matches that is published and read back,
 * then hold or break certain requests and compare local state with the log in `world.requests`.
 * `state`, `client.side` and the service belong to the device that was started or signed in last,
 * so a test that uses two devices has to start each before looking at it.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import { clone } from '../../src/core/json';
import { state } from '../../src/data/document';
import type { MatchRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { sharedPlay } from '../../src/domain/match/result/shared';
import { eventKeyOf } from '../../src/domain/nights/shared-night';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import type { Publishable } from '../../src/sync/runtime';
import { statusDisplay } from '../../src/sync/screens/status';
import { registrationService as registration, syncService as sync } from '../../src/sync/service';
import { aMatch, aNight, aPlayer, aTournament } from '../../src/testing/documents';
import { wait } from '../testing/client';
import {
  aHost,
  aNightOf,
  aWorld,
  Device,
  finish,
  holdAnswers,
  type Network,
  noNetwork,
  PASSWORD,
  pass,
  refusal,
  settle,
  signedIn,
  unsentKeys,
} from './device';

/**
 * Builds what a device offers to the venue for one match. The event type is the part of the key
 * before the colon, so `tournament:cup` gives `tournament`. The template is a clone, so later play
 * on the match does not change an offer already made.
 */
const offer = (match: MatchRecord, eventKey: string, more: Partial<Publishable> = {}): Publishable => ({
  localMatchId: match.id,
  eventType: eventKey.split(':')[0]!,
  eventKey,
  stageNumber: 1,
  leagueNightLocalId: null,
  localPlayerIds: match.playerIds,
  gameType: '501 X01',
  matchConfig: { localMatchId: match.id, tournamentId: match.tournamentId, template: clone(match) },
  ...more,
});

/** A host who shows a night of three, which is published. */
async function aSharedNight() {
  const world = aWorld();
  const host = aHost(world);
  const device = await signedIn(host, 'abc');
  // A function and not a constant, because a reset or a deletion replaces the night during a test.
  const night = () => state.nights[0]!;
  // Set before the start, since the service asks these callbacks which event is current and what
  // to publish. Without a night the key is null and there is no current event.
  device.venue = {
    currentEventKey: () => (night() ? eventKeyOf(night()) : null),
    publishables: () =>
      night().matches.map(match => offer(match, eventKeyOf(night()), { leagueNightLocalId: night().id })),
  };
  device.start();
  const nightId = await sync.prepareLeagueNightShare(aNightOf('abc').id);
  // Lets the publishing finish and then reads the venue once more, so that `match` below exists
  // and carries the server's id and revision.
  await settle();
  await pass();
  return { world, host, device, night, nightId, match: sync.venueState().matches[0]! };
}

/** What the scorer makes of a claimed match, played and confirmed. */
function score(localId: string, claimed: { id: string; revision?: number }, winner: 0 | 1): MatchRecord {
  // A copy, so playing it leaves the match in the host's night as it was. It goes into a second
  // night marked as the venue's proxy, `state.nights[1]` in a test that has one night.
  const own = clone(state.nights[0]!.matches.find(match => match.id === localId)!);
  const vqParticipantMap = own.playerIds.map(id => ({
    localPlayerId: id,
    canonicalPlayerId: sync.playerCanonicalId(id),
  }));
  Object.assign(own, { vqVenueRemote: true, venueCanonicalId: claimed.id, vqParticipantMap });
  state.nights.push(aNight('proxy', [own], { mode: 'venue-board', vqVenueProxy: true }));
  finish(own, own.playerIds[winner]);
  // A finished match alone must leave nothing to send. The confirmation below, with the revision
  // from the claim, is what releases the result.
  expect(unsentKeys()).toEqual([]);
  change(() => Object.assign(own, { vqQuickConfirmed: { at: '', expectedRevision: claimed.revision } }));
  return own;
}

describe('publishing', () => {
  it('sends a night’s configuration and each match once, and makes the boards that are asked for', async () => {
    const { world, device } = await aSharedNight();
    // One configuration and three matches make four requests. The `^PUT` applies to the first
    // alternative alone, so `venue-matches` is counted with any method.
    expect(world.requests.filter(name => /^PUT.*configuration|venue-matches/.test(name))).toHaveLength(4);
    // The new name takes a label that would otherwise be next in line. Asked for four boards, the
    // device adds two and uses the free labels: with A and C taken, these are B and D.
    await sync.renameBoard(sync.venueState().boards[1]!.id, 'Board C');
    device.venue.eventBoardCount = () => 4;
    device.start();
    await pass();
    expect(sync.venueState().boards.map(board => board.label)).toEqual(['Board A', 'Board C', 'Board B', 'Board D']);
    expect(statusDisplay()).toEqual({ text: '● Host connected', tone: 'connected' });
  });

  it('sends no match again because the venue no longer lists it', async () => {
    const { world } = await aSharedNight();
    // The server still has the matches, but the read reports none. An empty list must not be taken
    // as a reason to publish them again.
    world.network = async (deliver, name) => {
      const answer = await deliver();
      return name === 'GET venue-state' ? Response.json({ ...(await answer.json()), matches: [] }) : answer;
    };
    // Drops the requests made while the night was set up, so that the check sees this pass alone.
    world.requests.length = 0;
    await pass();
    expect([sync.venueState().matches, world.requests.filter(name => name.endsWith('venue-matches'))]).toEqual([
      [],
      [],
    ]);
  });

  it.each([
    ['a casual game', 'casual:n', {}, 'not-started', 0],
    ['a tournament of this device', 'tournament:cup', {}, 'not-started', 0],
    ['a tournament of a league', 'tournament:cup', { leagueId: 'league' }, 'not-started', 1],
    ['a match that is scored here', 'tournament:cup', { leagueId: 'league' }, 'in-progress', 0],
  ] as const)('%s', async (_what, eventKey, more, status, published) => {
    const device = await signedIn(aHost(aWorld()), 'ab');
    const match = aMatch('final', { status });
    change(() => state.tournaments?.push({ ...aTournament('cup', [match]), ...more }));
    device.venue = { currentEventKey: () => eventKey, publishables: () => [offer(match, eventKey)] };
    device.start();
    await pass();
    // A match that may not be published is passed over quietly: the venue stays empty and no error
    // is recorded.
    expect([sync.venueState().matches.length, client.side.lastError]).toEqual([published, null]);
  });
});

it.each([
  ['refused', 'not_yours', async () => refusal(403, 'not_yours')],
  ['kept from the league', 'share_incomplete', noNetwork],
])('a night that is %s is not shared, and the host is told why', async (_how, code, answer) => {
  const world = aWorld();
  await signedIn(aHost(world), 'ab');
  // The request that creates the shared night is the one that fails here. A refusal from the
  // server keeps its own code, while a missing answer is reported as `share_incomplete`.
  world.network = (deliver, name) => {
    if (!/^PUT .*league-nights/.test(name)) return deliver();
    wait(50_000);
    return answer();
  };
  await expect(sync.prepareLeagueNightShare(aNightOf('ab').id)).rejects.toMatchObject({ code });
});

describe('a claim', () => {
  it('whose answer was lost is repeated after a restart', async () => {
    const { world, device, match } = await aSharedNight();
    // The server carries out the request and then the answer is lost, so the match is claimed
    // there without the device knowing it.
    world.network = deliver => deliver().then(noNetwork);
    // Two taps in a row share one request, and both fail with it.
    const taps = [sync.claimMatch(match.id, match.revision!), sync.claimMatch(match.id, match.revision!)];
    await expect(Promise.all(taps)).rejects.toThrow('Failed to fetch');
    expect(world.requests.filter(name => name.endsWith('claim'))).toHaveLength(1);
    world.network = deliver => deliver();
    device.start();
    await pass();
    // The server's revision is already one higher, but the device has an unanswered claim of its
    // own. Until that is cleared up, the match must not be started.
    expect(sync.canInitializeClaim(match.id, match.revision! + 1)).toBe(false);
    // Repeating the claim returns the revision it was granted with. From then on scoring may
    // begin, and there is nothing left to retry.
    const { revision } = await sync.retryPendingClaim(match.id);
    expect([sync.canInitializeClaim(match.id, revision), sync.canRetryClaim(match.id)]).toEqual([true, false]);
  });

  // The three ways a claim can fail: turned down because revision 99 is not the current one, lost
  // before it reached the server, or carried out with its answer lost.
  it.each<[string, Network, number]>([
    ['refused', deliver => deliver(), 99],
    ['never heard', noNetwork, 1],
    ['heard, but not answered', deliver => deliver().then(noNetwork), 1],
  ])('that was %s can be made anew after another sign-in', async (_what, network, revision) => {
    const { world, host, match } = await aSharedNight();
    world.network = network;
    await expect(sync.claimMatch(match.id, revision)).rejects.toThrow();
    world.network = deliver => deliver();
    await endSession();
    await signIn(host.email, PASSWORD);
    await pass();
    // In the two unanswered cases the device still holds the claim of the former session, so the
    // first new attempt is rejected. The next one goes through. A refused claim leaves nothing
    // open and can be made anew at once.
    if (revision !== 99) await expect(sync.claimMatch(match.id, 1)).rejects.toThrow('another scoring session');
    expect(await sync.claimMatch(match.id, match.revision!)).toMatchObject({ status: 'in_progress' });
    // Whatever the way of failing, the former claim is put aside exactly once.
    expect(client.side.claimIntentHistory).toHaveLength(1);
  });

  it('of which nothing is heard is not sent again once its session has ended', async () => {
    const { world, match } = await aSharedNight();
    // The claim stays unanswered for good and everything else fails, so just a timer could cause a
    // second claim.
    world.network = (_deliver, name) => (name.endsWith('claim') ? new Promise(() => {}) : noNetwork());
    // The timers must be replaced before the claim is made, otherwise its timeouts would run on
    // the real clock and not move with the calls below.
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    // The rejection is caught here and turned into text. It can come while the timers are being
    // advanced, before anything awaits it.
    const claimed = sync.claimMatch(match.id, match.revision!).catch(String);
    await vi.advanceTimersByTimeAsync(1000);
    await endSession();
    // Runs the clock on by 20 seconds after the sign-out, time in which a resend would show up in
    // the log.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(world.requests.filter(name => name.endsWith('claim'))).toHaveLength(1);
    expect(await claimed).toContain('Session changed');
  });

  it('that is still under way holds nothing up after another sign-in', async () => {
    const { world, host, match } = await aSharedNight();
    const answer = holdAnswers(world, /claim$/);
    const first = sync.claimMatch(match.id, match.revision!).catch(String);
    await answer.asked;
    await endSession();
    // Takes the hold off new requests. The old claim remains held until `answer.release()`.
    world.network = deliver => deliver();
    await signIn(host.email, PASSWORD);
    await expect(sync.claimMatch(match.id, match.revision!)).rejects.toThrow('another scoring session');
    // Started while the old claim is still without its answer. The late answer must end the old
    // call with an error and have no effect on this one.
    const second = sync.claimMatch(match.id, match.revision!);
    answer.release();
    expect(await first).toContain('Session changed');
    expect(await second).toMatchObject({ status: 'in_progress' });
  });

  // A 503 on the read after the claim is passing trouble, and the claim stands. A 403 makes the
  // claim fail and blocks the start of scoring.
  it.each([
    [503, false],
    [403, true],
  ])('whose confirming read gets %i is blocked: %s, until the next read', async (status, blocked) => {
    const { world, match } = await aSharedNight();
    world.network = async (deliver, name) => (name === 'GET venue-state' ? Response.json({}, { status }) : deliver());
    // Gives false when the claim succeeds and true when it fails, because `Boolean` of an error
    // object is true.
    const failed = await sync.claimMatch(match.id, match.revision!).then(() => false, Boolean);
    expect([failed, sync.claimStartBlocked(match.id)]).toEqual([blocked, blocked]);
    world.network = deliver => deliver();
    await sync.pullVenueState();
    // The claim itself did reach the server, hence the revision one higher. A single successful
    // read lifts the block.
    expect(sync.canInitializeClaim(match.id, match.revision! + 1)).toBe(true);
  });
});

describe('a refresh that another pull overtakes', () => {
  /** The match is cancelled elsewhere. The refresh gets its answer while that of the later pull is still on its way. */
  async function overtaken(later: () => Promise<unknown>, network?: Network) {
    const { world, host, match } = await aSharedNight();
    // Cancelled directly on the server, so the device learns of it through a read alone.
    await host.ok(`POST matches/${match.id}/cancel`, { expectedRevision: match.revision });
    const own = holdAnswers(world, /venue-state/);
    const refreshed = sync
      .refreshRecovery()
      .then(view => view.matches.find(({ id }) => id === match.id)!.status, String);
    await own.asked;
    const other = holdAnswers(world, /venue-state/);
    const held = world.network;
    // Runs once the later pull's held answer has been released: a given `network` replaces that
    // answer, and without one it passes unchanged.
    world.network = (deliver, name) => held(deliver, name).then(answer => network?.(deliver, name) ?? answer);
    // The failure of the later pull is dropped here, since the test is about what the refresh
    // makes of it.
    const pulled = later().catch(() => {});
    await other.asked;
    own.release();
    // Gives the refresh time to handle its own answer while the later pull is still out. It must
    // not settle with an outdated view in between.
    await new Promise(resolve => setTimeout(resolve, 20));
    other.release();
    await pulled;
    return refreshed;
  }

  it.each([
    ['a routine one', sync.pullVenueState],
    ['that of another refresh', sync.refreshRecovery],
  ])('shows what is true now, when it is %s', async (_which, later) => {
    expect(await overtaken(later)).toBe('cancelled');
  });

  it('fails when that pull does', async () => {
    // The refresh reports the failure and does not hand out its own, older view as the current
    // one.
    expect(await overtaken(sync.pullVenueState, noNetwork)).toMatch(/Error/);
  });
});

it('a sync that is asked for during a pass shows what has changed since that one read', async () => {
  const { world, host, match } = await aSharedNight();
  const answer = holdAnswers(world, /venue-state/);
  const underWay = pass();
  await answer.asked;
  // The cancellation comes after the running pass has asked for the venue's state, so that read
  // cannot be relied on to show it. The sync asked for next has to read again.
  await host.ok(`POST matches/${match.id}/cancel`, { expectedRevision: match.revision });
  const asked = sync.syncNow();
  answer.release();
  await Promise.all([underWay, asked]);
  expect(sync.matchStatus(match.id)).toBe('cancelled');
});

it.each<[string, RegExp, Network, boolean]>([
  ['that has still to read', /register$/, deliver => deliver(), true],
  ['of which nothing is heard', /deletions$/, noNetwork, false],
])('a sync that is asked for during a pass %s ends with it', async (_which, during, network, outcome) => {
  const { world, device } = await aSharedNight();
  device.start();
  let asked: Promise<boolean> | undefined;
  world.network = (deliver, name) => {
    // The pattern can match more than one request, and `??=` makes sure that the sync is asked for
    // once.
    if (during.test(name)) asked ??= sync.syncNow();
    return network(deliver, name);
  };
  await pass();
  const sent = world.requests.length;
  // The count is taken again after `asked` has settled. It is unchanged, so the request joined the
  // running pass, shares its outcome and started no pass of its own.
  expect([await asked, world.requests.length]).toEqual([outcome, sent]);
});

it.each(['closeSharedNight', 'clearSharedNight', 'deleteLeagueNight'] as const)(
  'a pass that has read the nights before %s does not open the night again',
  async end => {
    const { world, nightId } = await aSharedNight();
    // Holds the list of nights while the night is being ended. That list may still show the night
    // as open, and it must not overrule the newer change.
    const answer = holdAnswers(world, /GET league-nights$/);
    const underWay = pass();
    await answer.asked;
    // Lets the requests that end the night through while the old read is still held.
    world.network = deliver => deliver();
    const openNights = () => sync.recoveryState().nights.filter(({ status }) => status === 'open');
    await sync[end](nightId, openNights()[0]!.revision);
    answer.release();
    expect([await underWay, openNights()]).toEqual([true, []]);
  },
);

it('a host’s own result is returned, corrected and accepted', async () => {
  const { host, nightId, match } = await aSharedNight();
  await sync.quickCall(`league-nights/${nightId}/result-policy`, { policy: 'host_review' });
  const own = score(match.matchConfig!.localMatchId!, await sync.claimMatch(match.id, match.revision!), 0);
  const review = async (decision: 'accepted' | 'rejected') => {
    await settle();
    expect(statusDisplay().text).toBe('1 result(s) awaiting host approval');
    // The destructuring takes the first submission, the one that the status line has just counted.
    // Its revision is needed for the decision.
    const [{ id, revision }] = (await sync.listSubmissions()).submissions as [never];
    await sync.reviewSubmission(id, { expectedRevision: revision, operationId: uuid(), decision, reason: 'Seen' });
  };
  await review('rejected');
  expect(await sync.beginResultCorrection(own.id, false, 'Wrong winner')).toMatchObject({
    correctionMatchId: match.id,
  });
  // The correction makes player 1 the winner in place of player 0, so the final check can tell the
  // two results apart.
  finish(own, own.playerIds[1]);
  expect(unsentKeys()).toEqual([]);
  // Submitted twice on purpose. The review that follows expects one result waiting, so the
  // repetition must not create a second.
  sync.submitResultCorrection(own.id);
  sync.submitResultCorrection(own.id);
  await review('accepted');
  expect(sync.resultStatus(own.id)?.approvalState).toBe('accepted');
  const winnerOrganizationPlayerId = sync.playerCanonicalId(own.playerIds[1]!);
  expect((await host.ok('GET results')).results).toMatchObject([{ winnerOrganizationPlayerId }]);
});

it('a manual result keeps its operation over a lost answer', async () => {
  const { world, match } = await aSharedNight();
  const { id, revision, participantIds = [], matchConfig } = await sync.claimMatch(match.id, match.revision!);
  const manual = {
    expectedRevision: revision!,
    winnerOrganizationPlayerId: participantIds[0],
    resultPayload: {
      match: {
        ...matchConfig?.template,
        playerIds: participantIds,
        vqParticipantMap: participantIds.map(own => ({ localPlayerId: own, canonicalPlayerId: own })),
      },
    },
    completedAt: '2026-03-05T19:30:00.000Z',
    reason: 'Phone gone',
  };
  // The server receives the result, but the device cannot know. Until this is settled, a result
  // with another content is turned away as `unconfirmed`.
  world.network = deliver => deliver().then(noNetwork);
  await expect(sync.submitManualHostResult(id, manual)).rejects.toThrow('Failed to fetch');
  await expect(sync.submitManualHostResult(id, { ...manual, reason: 'Other' })).rejects.toThrow('unconfirmed');
  world.network = deliver => deliver();
  expect(await sync.submitManualHostResult(id, manual)).toEqual(await sync.submitManualHostResult(id, manual));
  // Four calls make two requests: the one whose answer was lost and one repetition. The changed
  // result is stopped on the device, and the last call gets the known answer without asking again.
  expect(world.requests.filter(name => name.endsWith('manual-result'))).toHaveLength(2);
});

describe('a shared night', () => {
  // Checks that the current device's state could be read back as a backup. It is handed to
  // `expect` uncalled, so that a validation error is caught there.
  const imports = () => rcParseAndValidateImportText(JSON.stringify(state));

  it('is paused and concluded on every device', async () => {
    const { host, device, night } = await aSharedNight();
    // Signing in makes the second device the current one. The line below therefore shows that the
    // night has reached it, and the first device has to be started again before it can pause the
    // night.
    const second = await signedIn(host);
    expect(night().matches).toHaveLength(3);
    device.start();
    await sync.changeNightLifecycle(night().id, 'pause');
    expect(night().vqPaused).toBe(true);
    await sync.changeNightLifecycle(night().id, 'conclude');
    for (const each of [device, second]) {
      each.start();
      await settle();
      // No match was played, so the conclusion marks all three as not played.
      expect(night()).toMatchObject({
        status: 'complete',
        vqConcluded: true,
        matches: Array(3).fill({ notPlayed: true }),
      });
      expect(imports).not.toThrow();
    }
  });

  it('is reset to new matches, which are published again', async () => {
    const { night, nightId, match } = await aSharedNight();
    score(match.matchConfig!.localMatchId!, await sync.claimMatch(match.id, match.revision!), 0);
    // Ties the proxy night to the match on the server, so that the reset can tell that this copy
    // belongs to it.
    Object.assign(state.nights[1]!, { venueCanonicalMatchId: match.id });
    await settle();
    const before = [eventKeyOf(night()), ...night().matches.map(({ id }) => id)];
    // The reset asks for the fingerprint and the name from this preview, so it applies to the
    // night as it was previewed.
    const { fingerprint, name } = await sync.previewNightReset(nightId);
    await sync.resetSharedNight(nightId, { operationId: uuid(), fingerprint, confirmName: name, confirmReset: true });
    await settle();
    const after = [eventKeyOf(night()), ...night().matches.map(({ id }) => id)];
    // One event key and three match ids, before and after, make eight different values: nothing is
    // reused. The single night left shows that the proxy has gone.
    expect([new Set([...before, ...after]).size, state.nights.length]).toEqual([8, 1]);
    expect(sync.venueState().matches).toMatchObject(Array(3).fill({ status: 'ready', eventKey: after[0] }));
    expect(imports).not.toThrow();
  });

  it.each([
    ['closeSharedNight', 'not seen anew'],
    ['clearSharedNight', 'done'],
  ] as const)('stays closed after %s when the line drops', async (close, outcome) => {
    const { world, night, nightId } = await aSharedNight();
    // Changes get through and reads do not, so the night is closed on the server but cannot be
    // read back.
    world.network = (deliver, name) => (name.startsWith('POST') ? deliver() : noNetwork());
    const closing = sync[close](nightId, sync.recoveryState().nights[0]!.revision);
    const told = closing.then(
      () => 'done',
      () => 'not seen anew',
    );
    // Closing reports that the new state could not be read, while clearing counts as done. In both
    // cases the device treats the night as cancelled at once.
    expect([await told, night().status, state.currentNightId]).toEqual([outcome, 'cancelled', null]);
  });

  it('is deleted everywhere, or nowhere', async () => {
    const { world, host, device, night } = await aSharedNight();
    const second = await signedIn(host);
    device.start();
    // Without a line the deletion fails as a whole, and the night stays in place for the second
    // attempt.
    world.network = noNetwork;
    await expect(sharedPlay.deleteNight(night())).rejects.toThrow('Could not confirm the result.');
    world.network = deliver => deliver();
    await sharedPlay.deleteNight(night());
    for (const each of [device, second]) {
      each.start();
      await settle();
      expect([state.nights, sync.venueState().matches]).toEqual([[], []]);
    }
    const getState = vi.fn();
    vi.stubGlobal('VqM22Runtime', { getState });
    // With no night left, a further pass succeeds without asking the runtime for its state.
    expect([await pass(), getState.mock.calls]).toEqual([true, []]);
  });
});

describe('a device without an account', () => {
  it('is paired with the same credential after a lost answer, shares nothing of its own, and leaves', async () => {
    const { world, host } = await aSharedNight();
    const link = { kind: 'board_pair', scopeType: 'board', scopeKey: sync.venueState().boards[0]!.id, label: 'A' };
    const { code } = await registration.manage<{ code: string }>('links', link);
    // A fresh device with no session. From here on, `state` and the service are its own and not
    // the host's.
    new Device().start();
    world.network = deliver => deliver().then(noNetwork);
    await expect(registration.pair(code, 'Tablet')).rejects.toThrow();
    world.network = deliver => deliver();
    // The first pairing may have used up the code on the server. The same code works again because
    // the device repeats its credential, and the check at the end finds no leftover assignment.
    await registration.pair(code, 'Tablet');
    await settle();
    change(() => state.players.push(aPlayer('guest')));
    // A player added on a paired board stays there and is not queued for sending.
    expect([statusDisplay().text, unsentKeys()]).toEqual(['● Board A connected', []]);
    const answer = holdAnswers(world, /venue-state/);
    const left = sync.leaveBoard();
    await answer.asked;
    // The next pass falls due meanwhile.
    const passed = pass();
    answer.release();
    // Leaving wins over the pass that falls due meanwhile: the pass returns false, and the session
    // is gone and is not restored by it.
    expect([await left, await passed, sync.sessionInfo()]).toEqual([true, false, null]);
    expect((await host.ok('GET venue-state')).assignments).toMatchObject([{ mode: 'host' }]);
  });

  it('joins a night by its code, and gets its players and matches', async () => {
    const { nightId } = await aSharedNight();
    const { code } = await sync.quickCall<{ code: string }>(`league-nights/${nightId}/join-qr`, {});
    new Device().start();
    await expect(sync.joinMatchPhone(code)).rejects.toThrow('Open the match workspace first.');
    // Joining needs an active workspace, so the same call that has just failed now succeeds. Once
    // a night is joined, another code is refused.
    vi.stubGlobal('VqMatchWorkspace', { active: true, kind: 'night', retainPlayers() {} });
    await sync.joinMatchPhone(code, 'Ann’s phone');
    await expect(sync.joinMatchPhone('another')).rejects.toThrow('Resume the saved match first.');
    expect([sync.isNightPhone(), state.players.length, sync.venueState().matches.length, await pass()]).toEqual([
      true,
      3,
      3,
      true,
    ]);
  });

  it('is itself again when a player’s night cannot be opened', async () => {
    const host = aHost(aWorld());
    await signedIn(host, 'a');
    const before = [sync.sessionInfo(), sync.venueState(), client.side.boundOrganizationId];
    // None of these ids or the credential is known to the server, so opening the night ends in a
    // 401.
    const [organization, device, account] = [{ id: uuid() }, { id: uuid() }, { id: uuid(), email: null }];
    const answer = {
      credential: registration.code(),
      organization,
      device,
      account,
      nightId: uuid(),
      expiresAt: '2027-01-01',
    };
    await expect(sync.activateParticipantNight(answer)).rejects.toMatchObject({ status: 401 });
    // The device had already begun to change over to the participant. After the failure its
    // session, venue state and organization must be the host's again, and a normal pass must work.
    expect([sync.sessionInfo(), sync.venueState(), client.side.boundOrganizationId]).toEqual(before);
    expect(await pass()).toBe(true);
  });
});
