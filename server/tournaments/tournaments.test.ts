/*
 * Plays hosted tournaments through the server's requests, from the first snapshot to completion,
 * cancellation or revoked access. Each test builds its own league, has the host publish a cup and
 * then looks at it mainly through a phone that joined as scorer. The revision numbers tie the
 * steps together: the first snapshot gives 1, and each reveal, changed snapshot or cancellation
 * adds 1. A step added to a test therefore shifts the expectedRevision values after it.
 */
import { expect, it } from 'vitest';
import { MINUTE } from '../store/times';
import { wait } from '../testing/client';
import { aLeague, IN_CUP } from '../testing/league';

const VIEW = 'GET /event-access/view';

it('the draw is revealed place by place; until then nothing gives it away, and no match is published', async () => {
  const league = await aLeague();
  const { host } = league;
  // The argument is the number of places already revealed. With 0 the event stands at revision 1,
  // with 1 at revision 2, and with none given the draw is complete at revision 3.
  const cup = await league.hostCup(0);
  const scorer = await league.cupScorer(cup);
  const hidden = { roster: [{ id: 'A' }, { id: 'B' }], stages: [], stats: [] };
  expect(await scorer.ok(VIEW)).toMatchObject({
    event: { ...hidden, revision: 1, draw: { total: 2, revealed: 0, order: [] } },
    matches: [],
  });
  await host.ok(`POST ${cup}/reveal`, { expectedRevision: 1 });
  expect((await scorer.ok(VIEW)).event).toMatchObject({ ...hidden, draw: { revealed: 1, order: ['B'] } });
  // One of two places is revealed, so the draw is incomplete and expectEventOpen refuses the
  // match.
  expect(await host.outcome('POST venue-matches', league.fixture('BA', IN_CUP))).toBe('409 stage_locked');
  // Revision 0 differs from the 1 that the last reveal was made from, so this is no repeat. It
  // goes on to the revision check and fails there, and the next call can still reveal the second
  // place.
  expect(await host.outcome(`POST ${cup}/reveal`, { expectedRevision: 0 })).toBe('409 stale_revision');
  await host.ok(`POST ${cup}/reveal`, { expectedRevision: 2 });
  const match = await league.publish('BA', IN_CUP);
  expect(await scorer.ok(VIEW)).toMatchObject({
    event: {
      revision: 3,
      draw: { order: ['B', 'A'] },
      stages: [{ matches: [{ id: 'final', a: 'B', canPlay: true }] }],
    },
    matches: [{ id: match.id }],
    permissions: { canPlay: true, canManage: false },
  });
});

it("a phone scores its event's match with live figures, the host approves, and the snapshot ends the event", async () => {
  const league = await aLeague();
  const { host } = league;
  const cup = await league.hostCup();
  const scorer = await league.cupScorer(cup);
  // This match is published without IN_CUP, so it lies outside the event to which the phone's
  // session is bound.
  expect(await league.to(scorer, 'claim', await league.publish('CD'))).toBe('403 night_scope_only');
  const match = await league.claim(scorer, await league.publish('BA', IN_CUP));
  const progressPayload = {
    schema: 'vq-live-progress-v1',
    gameType: 'x01-501',
    stats: { [league.ids.A!]: { points: 180, darts: 3 } },
  };
  await scorer.ok(`POST matches/${match.id}/progress`, { expectedRevision: match.revision, progressPayload });
  // The 180 points from 3 darts show as an average of 180 at once, while wins stays 0 until a
  // snapshot brings the result.
  expect((await scorer.ok(VIEW)).event.stats[0]).toMatchObject({ id: 'A', average: 180, wins: 0 });

  const receipt = await league.submit(scorer, match, 'A');
  // The submission exists but is left out for the scorer, since liveView lists submissions only
  // for those who can manage.
  expect((await scorer.ok(VIEW)).submissions).toEqual([]);
  expect(await host.ok(`GET ${cup}`)).toMatchObject({
    permissions: { canManage: true },
    submissions: [{ id: receipt.submissionId, winnerOrganizationPlayerId: league.ids.A }],
  });
  await league.review(receipt, 'accepted');
  const played = league.snapshot({ status: 'completed' });
  // Accepting the submission does not change the stored tournament. The host's device has to enter
  // the winner in its own record and send that.
  Object.assign(played.tournament.eventStages[0]!.matches[0]!, { status: 'completed', winnerId: 'A' });
  // Progress, submission and approval left the event at revision 3, so this snapshot builds on 3
  // and makes it 4.
  await host.ok('POST tournaments', { ...played, expectedRevision: 3 });
  expect(await scorer.ok(VIEW)).toMatchObject({
    event: { revision: 4, stats: [{ id: 'A', wins: 1 }, { losses: 1 }] },
    permissions: { canPlay: false },
  });
  expect((await host.ok('GET tournaments')).events).toMatchObject([
    { localId: 'cup', name: 'Cup', status: 'completed' },
  ]);
});

it('a cancelled tournament stops its matches, keeps their scores, and no snapshot reopens it', async () => {
  const league = await aLeague();
  const { host } = league;
  const cup = await league.hostCup();
  const match = await league.publish('BA', IN_CUP);
  const { submissionId } = await league.play(await league.cupScorer(cup), match, 'A');
  await host.ok(`POST ${cup}/cancel`, { expectedRevision: 3 });
  expect((await league.seen(match)).status).toBe('cancelled');
  // The cancelled match's score no longer waits for approval, yet the next line can still read it
  // by its id.
  expect((await host.ok('GET result-submissions')).submissions).toEqual([]);
  expect(await host.outcome(`GET result-submissions/${submissionId}`)).toBe('ok');
  // The new name makes this a real change and not a repeat, so the status is shown to survive an
  // edit.
  expect(
    (await host.ok('POST tournaments', { ...league.snapshot({ name: 'Again' }), expectedRevision: 4 })).event.status,
  ).toBe('cancelled');
});

it('steps that another tablet of the host makes keep no result of the one that runs the tournament back', async () => {
  const league = await aLeague();
  const other = await league.secondHostDevice();
  const cup = await league.hostCup(1);
  // It keeps sending revision 2, the last one the running device knows of, although the other
  // tablet's steps raise the event's own revision further.
  const published = (name: string) =>
    league.host.ok('POST tournaments', { ...league.snapshot({ name }), expectedRevision: 2 });
  await other.ok(`POST ${cup}/reveal`, { expectedRevision: 2 });
  // The snapshot does not take back the place that the other tablet revealed, because
  // publishTournament keeps the larger of the two counts.
  expect((await published('On')).event.draw).toMatchObject({ revealed: 2 });
  expect(await other.outcome(`POST ${cup}/cancel`, { expectedRevision: 1 })).toBe('409 stale_revision');
  // Reveal to 3, snapshot to 4: the cancellation must name 4, as it comes from a device that is
  // not the author.
  await other.ok(`POST ${cup}/cancel`, { expectedRevision: 4 });
  expect((await published('Later')).event.status).toBe('cancelled');
});

it('revoked access ends the code and the phones that came by it', async () => {
  const league = await aLeague();
  const cup = await league.hostCup();
  const { code } = await league.host.ok(`POST ${cup}/join-access`, {});
  const scorer = await league.join('event', code);
  await league.host.ok(`POST ${cup}/revoke-access`, {});
  expect(await scorer.outcome(VIEW)).toBe('403 event_session_ended');
  expect(await scorer.outcome('POST /registration/event-lookup', { code })).toBe('410 registration_closed');
  // Revoking ends what existed at that moment. A phone let in afterwards can view the event again.
  expect(await (await league.cupScorer(cup)).outcome(VIEW)).toBe('ok');
});

it('tells its followers when the device that runs it has gone', async () => {
  const league = await aLeague();
  // Registered before the cup is published, because hostConnected is read from the device stored
  // as the event's author.
  await league.host.register();
  const scorer = await league.cupScorer(await league.hostCup());
  const isThere = async () => (await scorer.ok(VIEW)).hostConnected;
  expect(await isThere()).toBe(true);
  // The scorer's own requests do not count as a sign of the host, so four silent minutes are
  // enough to show it as gone.
  wait(4 * MINUTE);
  expect(await isThere()).toBe(false);
  await league.host.register();
  expect(await isThere()).toBe(true);
});
