/** For every route that writes: a request that it takes, with all that must have happened before. */
import { uuid } from '../../src/core/clock';
import { newSecret } from '../accounts/secrets';
import { type Answer, Client } from './client';
import { type League, NIGHT, PROFILE } from './league';

/** `ids` fill the route's path. The host sends it, unless `by` says otherwise. */
interface Write {
  body: Answer;
  /**
   * In the order of the `:` parts in the path: for a night's device, first the night and then the
   * device.
   */
  ids?: string[];
  by?: Client;
}

/**
 * Brings the league to the state the route needs and then gives the request without sending it.
 * The fixed revisions hold for a league as `aLeague` leaves it, so each scene wants a new one.
 */
type Scene = (league: League) => Write | Promise<Write>;

/**
 * `body` is spread last, so a scene for the configuration can put its own revision, 0 or 1, in
 * place of the night's 2.
 */
const ofNight =
  (body: object, before?: (league: League) => Promise<unknown>): Scene =>
  async league => {
    // Must finish before `nightId` is read: for the practice night, `before` opens another night
    // and the request has to name that one.
    await before?.(league);
    return { ids: [league.nightId], body: { expectedRevision: 2, ...body } };
  };

/**
 * A published match that nobody has claimed stands at revision 1. `body` runs after publishing and
 * may go on to change the match.
 */
const ofReadyMatch =
  (body: (league: League, match: Answer) => object | Promise<object> = () => ({})): Scene =>
  async league => {
    const match = await league.publish('AB');
    return { ids: [match.id], body: { expectedRevision: 1, ...(await body(league, match)) } };
  };

/**
 * The board claims the match in either case; `sender` only decides who makes the request. With
 * 'host', the host acts on a match that another device holds.
 */
const ofClaimedMatch =
  (sender: 'host' | 'board', body: (league: League, match: Answer) => object | Promise<object> = () => ({})): Scene =>
  async league => {
    const board = await league.board();
    const match = await league.claim(board, await league.publish('AB'));
    const by = sender === 'board' ? board : league.host;
    // The claim has raised the revision, so it comes from the claimed copy and is not a fixed
    // number.
    return { by, ids: [match.id], body: { expectedRevision: match.revision, ...(await body(league, match)) } };
  };

/**
 * One body serves lookup, join and submit, so it has the fields of all of them. The sender is a
 * new client without a token, as somebody who has just scanned a code.
 */
const withCode =
  (code: (league: League) => Promise<string>): Scene =>
  async league => ({
    by: new Client(league.service),
    body: {
      code: await code(league),
      credential: newSecret(),
      clientRequestId: uuid(),
      deviceLabel: 'Mine',
      displayName: 'Eve',
    },
  });

/**
 * Without reveals the event is still at revision 1. `hostCup` gives a path such as tournaments/x,
 * of which the second part is the id.
 */
const ofCup: Scene = async league => ({
  ids: [(await league.hostCup(0)).split('/')[1]!],
  body: { expectedRevision: 1 },
});

/**
 * The board is paired first, so that there is a device to name next to the night. No
 * expectedRevision is added; `body` goes out as given.
 */
const ofBoardDevice =
  (body: object): Scene =>
  async league => ({ ids: [league.nightId, (await league.board()).deviceId], body });

/**
 * Each call publishes a match of its own, A against B, and puts the code on it.
 */
const matchCode = async (league: League) => league.matchCode(await league.publish('AB'));
const signupCode = async (league: League) => (await league.signupLink()).code;
/**
 * The same answer also has the `code` that `cupScorer` uses; this takes the quickCode. The event
 * has had its two reveals by then.
 */
const cupCode = async (league: League) =>
  (await league.host.ok(`POST ${await league.hostCup()}/join-access`, {})).quickCode;
/**
 * The phone joins the night first, which gives the host a registered device to send the match to.
 */
const toAPhone = async (league: League) => ({ targetDeviceId: (await league.phone()).deviceId });
/**
 * Its only stage is number 2, the stageNumber of the scene that changes one stage; `configure` has
 * set up stage 1 before that.
 */
const configuration = { stagePlans: [{ number: 2, type: 'cricket' }], matches: [] };

async function awaitingScore(league: League) {
  // The policy comes first: under host_review the score that follows waits for a decision.
  await league.hostReview();
  const [board, match] = [await league.board(), await league.publish('AB')];
  // `match` is the copy from before the claim; whoever needs the present revision asks `seen`.
  // `receipt` has the submission's id and revision for `review`.
  return { board, match, receipt: await league.play(board, match, 'A') };
}

/**
 * Keys are written as `Client.send` takes them: without a leading slash the path is under the
 * organisation, with one it is directly under the API. The parts after a colon are filled from
 * `ids`.
 */
export const WRITES: Record<string, Scene> = {
  'POST /devices/register': () => ({ body: { deviceLabel: 'Bar' } }),
  'POST /registration/pair': withCode(league => league.pairingCode()),
  'POST /registration/night-lookup': withCode(league => league.nightCode()),
  'POST /registration/night-join': withCode(league => league.nightCode()),
  'POST /registration/match-lookup': withCode(matchCode),
  'POST /registration/pickup-claim': withCode(matchCode),
  'POST /registration/lookup': withCode(signupCode),
  'POST /registration/submit': withCode(signupCode),
  'POST /registration/event-lookup': withCode(cupCode),
  'POST /registration/event-join': withCode(cupCode),

  'PUT sync/players/:player': () => ({ ids: [uuid()], body: { displayName: 'Eve', profile: { nickname: 'E' } } }),
  'PATCH sync/players/:player': ({ ids }) => ({ ids: [ids.A!], body: { displayName: 'Al', expectedRevision: 1 } }),
  'POST sync/players/:player/status': ({ ids }) => ({
    ids: [ids.A!],
    body: { status: 'archived', expectedRevision: 1 },
  }),

  'POST sync/recognised-matches': () => ({ body: { localMatchIds: ['match'] } }),

  'POST sync/meeting': () => ({ body: { localMatchIds: ['match'], deletedNights: [] } }),
  'POST sync/meeting/player': () => ({
    body: {
      ...{ organizationPlayerId: uuid(), clientPlayerId: uuid(), revision: 7 },
      ...{ displayName: 'Eve', profile: PROFILE, status: 'archived' },
    },
  }),
  'POST sync/meeting/night': league => ({
    body: {
      ...{ leagueNightId: uuid(), clientLeagueNightId: uuid(), revision: 7, ...NIGHT, resultPolicy: 'host_review' },
      ...{ participantIds: league.idsOf('AB'), configuration, configurationRevision: 3 },
    },
  }),

  'PUT league-nights/by-client/:client': () => ({ ids: [uuid()], body: NIGHT }),
  'PUT league-nights/:night/participants': league => ofNight({ organizationPlayerIds: league.idsOf('AB') })(league),
  'POST league-nights/:night/result-policy': ofNight({ policy: 'host_review' }),
  'PUT league-nights/:night/configuration': ofNight({ expectedRevision: 0, configuration }),
  'PUT league-nights/:night/configuration/type': ofNight({ nightType: 'league-event' }, league => league.configure()),
  'PUT league-nights/:night/configuration/stage': ofNight(
    { expectedRevision: 1, stageNumber: 2, configuration },
    league => league.configure(),
  ),
  'DELETE league-nights/:night/delete': ofNight({}, awaitingScore),
  'DELETE league-nights/:night/practice': ofNight({}, league => league.openNight({ practiceNight: true })),
  'POST league-nights/:night/lifecycle': ofNight({ action: 'conclude' }, league => league.publish('AB')),
  'POST league-nights/:night/cancel': ofNight({}, league => league.publish('AB')),
  'POST league-nights/:night/clear': ofNight({ confirmClear: true }, awaitingScore),
  'POST league-nights/:night/join-qr': ofNight({}),
  'POST league-nights/:night/reset': async league => {
    await league.configure();
    await awaitingScore(league);
    // Read after the configuration and the score are in place, so that the fingerprint belongs to
    // the night as the reset will find it. The name goes back as the confirmation.
    const { fingerprint, name } = await league.host.ok(`GET ${league.night}/reset/preview`);
    return { ids: [league.nightId], body: { operationId: uuid(), fingerprint, confirmName: name, confirmReset: true } };
  },
  'PUT league-nights/:night/devices/:device': ofBoardDevice({ registered: false, expectedAssignmentRevision: 1 }),
  'POST league-nights/:night/phones/:device/disconnect': async league => ({
    ids: [league.nightId, (await league.phone()).deviceId],
    body: {},
  }),

  'POST boards': () => ({ body: { label: 'Board A', status: 'active', sortOrder: 1 } }),
  'PATCH boards/:board': async league => ({
    ids: [(await league.addBoard()).id],
    body: { label: 'Snug', status: 'active', sortOrder: 1, expectedRevision: 1 },
  }),
  'PUT devices/:device/assignment': ({ host }) => ({
    ids: [host.deviceId],
    body: { mode: 'host', expectedRevision: null },
  }),
  'POST devices/:device/disconnect': async league => {
    // The board disconnects itself: the sender and the device in the path are the same.
    const by = await league.board();
    return { by, ids: [by.deviceId], body: { expectedRevision: 1 } };
  },

  'POST matches': league => ({ body: { ...league.fixture('AB'), startedAt: '2026-03-05T19:00:00Z' } }),
  'POST venue-matches': league => ({ body: league.fixture('AB') }),
  'POST matches/:match/claim': ofReadyMatch(),
  'POST matches/:match/dispatch': ofReadyMatch(toAPhone),
  'PATCH matches/:match/board': ofReadyMatch(async league => ({ boardId: (await league.addBoard()).id })),
  'POST matches/:match/player-qr': ofReadyMatch(() => ({ code: newSecret() })),
  'POST matches/:match/progress': ofClaimedMatch('board', () => ({ progressPayload: { sequence: 1 } })),
  'POST matches/:match/release': ofClaimedMatch('board'),
  'POST matches/:match/cancel': ofClaimedMatch('board'),
  'POST matches/:match/takeover': ofClaimedMatch('host', toAPhone),
  'POST matches/:match/free-board': ofClaimedMatch('host', () => ({ confirmDiscard: true })),
  'POST pickup': async league => {
    // The sender must already hold a pickup token, so it comes in through a first match, C against
    // D.
    const first = await league.publish('CD');
    const by = await league.join('pickup', await league.matchCode(first));
    // `first` is older than the code that was put on it, but `claim` reads the revision anew.
    await league.play(by, first, 'C');
    // A second match, A against B, supplies the code; the first one has been played to its end by
    // now.
    return { by, body: { code: await matchCode(league) } };
  },

  'POST matches/:match/submissions': ofClaimedMatch('board', (league, match) => league.result(match, 'A')),
  'POST matches/:match/manual-result': ofClaimedMatch('host', (league, match) => league.byHand(match, 'A')),
  'POST matches/:match/finalize': ofClaimedMatch('host', (league, match) => league.byHand(match, 'A')),
  'POST matches/:match/amend': ofReadyMatch(async (league, match) => {
    // There must be a result before it can be amended. A wins first and the amendment names B, so
    // it really changes something.
    await league.play(league.host, match, 'A');
    return league.byHand(match, 'B');
  }),
  'POST matches/:match/corrections': async league => {
    const { board, match, receipt } = await awaitingScore(league);
    // Only after the host has rejected the score is there something to correct.
    await league.review(receipt, 'rejected');
    const correction = { correctsSubmissionId: receipt.submissionId, correctionReason: 'Miscounted' };
    // The match is read again because its revision has moved on since publishing. The board that
    // sent the rejected score also sends the correction, now with B as the winner.
    return { by: board, ids: [match.id], body: { ...league.result(await league.seen(match), 'B'), ...correction } };
  },
  'POST result-submissions/:submission/review': async league => ({
    ids: [(await awaitingScore(league)).receipt.submissionId],
    body: { expectedRevision: 1, operationId: uuid(), decision: 'accepted', reason: 'Seen' },
  }),
  'POST result-conflicts/:submission/resolve': async league => {
    const match = await league.publish('AB');
    // `play` submits A as the winner from its own claimed copy; `match` stays as it was published.
    await league.play(league.host, match, 'A');
    // The second result names B for the same match and so contradicts the first. Its answer gives
    // an evidenceId, which is what the path takes as the submission.
    return { ids: [(await league.submit(league.host, match, 'B')).evidenceId], body: { resolution: 'kept_official' } };
  },

  'POST registration/links': async league => ({
    body: { kind: 'board_pair', scopeType: 'board', scopeKey: (await league.addBoard()).id, label: 'Board A' },
  }),
  'POST registration/links/:link/close': async league => ({ ids: [(await league.signupLink()).link.id], body: {} }),
  'POST registration/requests/:request/review': async league => {
    // Only the body of that scene is used; the host sends it here in place of the new client.
    const { body } = await withCode(signupCode)(league);
    const { registration } = await league.host.ok('POST /registration/submit', body);
    // No player is named for the accepted request, so organizationPlayerId is null.
    return { ids: [registration.id], body: { decision: 'accepted', organizationPlayerId: null } };
  },

  'POST tournaments': league => ({ body: league.snapshot() }),
  'POST tournaments/:event/reveal': ofCup,
  'POST tournaments/:event/cancel': ofCup,
  'POST tournaments/:event/join-access': ofCup,
  'POST tournaments/:event/revoke-access': async league => {
    // Somebody has to join the event first, so that there is access to revoke.
    await league.cupScorer(await league.hostCup());
    // Posts the same snapshot once more and takes the event's id from that answer.
    return ofCup(league);
  },

  'POST player-accounts/:player/link-self': league => ({ ids: league.idsOf('A'), body: { confirm: true } }),
  'POST community/invitations': league => ({ body: { email: 'ann@example.com', organizationPlayerId: league.ids.A } }),
  'POST community/invitations/:invitation/revoke': async league => {
    // The answer has the token but `invite` does not pass on the id, so that is looked up in the
    // database by player. `find` gives the oldest, which is this one as long as A had no earlier
    // invitation.
    await league.invite('A', 'ann@example.com');
    return { ids: [league.service.db.invitations.find({ playerId: league.ids.A })!.id], body: {} };
  },
  'POST /player-account/accept': async league => ({
    by: league.stranger('ann@example.com'),
    body: { token: await league.invite('A', 'ann@example.com') },
  }),
  'POST /player-account/register': league => ({
    by: league.stranger(),
    body: { organizationId: league.host.organizationId, displayName: 'Eve' },
  }),
  'PATCH /player-account/:player': async league => ({
    by: await league.member('A'),
    ids: league.idsOf('A'),
    body: { expectedRevision: 1, displayName: 'Ann', photoPath: null, profile: PROFILE },
  }),
  'POST /player-account/league-nights/:night/join': async league => ({
    by: await league.member('A'),
    ids: [league.nightId],
    body: { deviceLabel: 'Mine' },
  }),
  'POST /player-account/tournaments/:event/join': async league => ({
    ...(await ofCup(league)),
    by: await league.member('A'),
    body: { credential: newSecret(), installationId: uuid() },
  }),
};
