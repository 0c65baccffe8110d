import { describe, expect, it } from 'vitest';
import { nowISO, uuid } from '../../src/core/clock';
import { DAY } from '../store/times';
import { type Answer, type Client, wait } from '../testing/client';
import { aLeague, type League, NIGHT } from '../testing/league';

const listedNight = async ({ host }: League, by = host) => (await by.ok('GET league-nights')).leagueNights[0];

describe('an old revision', () => {
  type Edit = (league: League, version: number) => [request: string, body: object];
  const EDITS: Record<string, Edit> = {
    player: ({ ids }, version) => [`PATCH sync/players/${ids.A}`, { displayName: `A${version}` }],
    night: ({ nightClientId }, version) => [
      `PUT league-nights/by-client/${nightClientId}`,
      { ...NIGHT, name: `N${version}` },
    ],
    participants: (league, version) => [
      `PUT ${league.night}/participants`,
      { organizationPlayerIds: league.idsOf(['A', 'B', 'C', 'D', 'AB'][version]!) },
    ],
    configuration: ({ night }, version) => [
      `PUT ${night}/configuration`,
      { configuration: { stagePlans: [], matches: [], version } },
    ],
    tournament: (league, version) => ['POST tournaments', league.snapshot({ name: `Cup ${version}` })],
  };

  it.each(Object.keys(EDITS))(
    "of a %s is taken after the device's own changes, and refused after another's",
    async name => {
      const league = await aLeague();
      const [first, second] = [league.host, await league.secondHostDevice()];
      const send = (by: Client, version: number, expectedRevision: number | null) => {
        const [request, body] = EDITS[name]!(league, version);
        return by.send(request, { ...body, expectedRevision });
      };
      const revisionIn = ({ answer }: Answer) =>
        (answer.player ?? answer.leagueNight ?? answer.event ?? answer).revision;
      const start = revisionIn(await send(first, 0, null));
      expect(revisionIn(await send(first, 1, null))).toBe(start + 1);
      expect(await send(second, 2, start)).toMatchObject({ status: 409, answer: { code: 'stale_revision' } });
      expect(revisionIn(await send(second, 2, start + 1))).toBe(start + 2);
      expect(revisionIn(await send(second, 3, start + 1))).toBe(start + 3);
      expect((await send(second, 4, start)).status).toBe(409);
      expect((await send(first, 4, start + 1)).status).toBe(409);
    },
  );
});

it('a player keeps the profile through an edit without one; devices see neither e-mail nor year born', async () => {
  const league = await aLeague();
  await league.host.ok(`PATCH sync/players/${league.ids.A}`, { displayName: 'Al', expectedRevision: 1 });
  const requestId = uuid();
  const { players, ...rest } = await league.host.ok(`GET sync/players?rosterRefresh=2&requestId=${requestId}`);
  const { organizationId } = league.host;
  expect(rest).toEqual({
    profileContract: 1,
    rosterRefresh: { version: 2, organizationId, requestId, generatedAt: nowISO() },
  });
  expect(players[0]).toMatchObject({ displayName: 'Al', revision: 2, photoPath: null, profile: { yearBorn: 1980 } });
  for (const device of [await league.board(), await league.phone()]) {
    expect((await device.ok('GET sync/players')).players[0].profile).toEqual({ realName: 'A' });
  }
});

describe('a night', () => {
  it('keeps its revision through configuration, matches, results, joins and the policy', async () => {
    const league = await aLeague();
    expect(await league.host.ok(`GET ${league.night}/configuration`)).toEqual({ revision: 0, configuration: null });
    await league.configure({ z: 1, a: 2 });
    await league.play(await league.phone(), await league.publish('AB'), 'A');
    await league.hostReview();
    const night = await listedNight(league);
    expect(night).toMatchObject({ id: league.nightId, revision: 2, configurationRevision: 1, canManage: true });
    expect(Object.keys(night.configuration)).toEqual(['stagePlans', 'matches', 'z', 'a']);
    expect(await listedNight(league, await league.board())).toMatchObject({ canManage: false, configuration: null });

    await league.uploadNight({ name: 'Renamed', expectedRevision: 2 });
    expect((await league.host.ok('GET venue-state')).nightPolicies).toEqual([
      { nightId: night.id, policy: 'host_review' },
    ]);
  });

  it.each([
    ['cancel', {}, 'cancelled'],
    ['clear', { confirmClear: true }, 'cancelled'],
    ['lifecycle', { action: 'conclude' }, 'completed'],
  ])('ended by %s %j keeps its results, and no upload reopens it', async (action, body, status) => {
    const league = await aLeague();
    await league.play(league.host, await league.publish('AB'), 'A');
    const unplayed = await league.publish('CD');
    await league.toNight('lifecycle', { action: 'pause' });
    expect(await league.toNight(action, body)).toBe('ok');
    expect(await league.uploadNight({ name: 'Late edit', expectedRevision: 2 })).toMatchObject({
      status,
      paused: false,
    });
    const { matchConfig, ...match } = await league.seen(unplayed);
    expect([match.status, matchConfig.nightPaused, matchConfig.notPlayed]).toEqual([
      'cancelled',
      undefined,
      status === 'completed' || undefined,
    ]);
    expect((await league.host.ok('GET results')).results).toHaveLength(1);
    expect(await league.host.outcome('POST venue-matches', league.fixture('AC'))).toBe('409 stage_locked');
    expect(await league.toNight('lifecycle', { action: 'pause' })).toBe('409 night_closed');
    // Only who has concluded a night by mistake can take it up again.
    await league.toNight('lifecycle', { action: 'resume' });
    expect((await listedNight(league)).status).toBe(status === 'completed' ? 'open' : status);
  });

  it('is paused only while nobody plays, and is played on when resumed', async () => {
    const league = await aLeague();
    const [board, first, second] = [await league.board(), await league.publish('AB'), await league.publish('CD')];
    const pause = () => league.toNight('lifecycle', { action: 'pause' });
    await league.hostReview();
    const claimed = await league.claim(board, first);
    expect([await pause(), await league.toNight('cancel')]).toEqual([
      '409 finish_or_release_active_matches_first',
      '409 league_night_has_live_match',
    ]);
    const receipt = await league.submit(board, claimed, 'A');
    expect(await pause()).toBe('409 resolve_pending_results_first');
    await league.review(receipt, 'accepted');
    expect(await pause()).toBe('ok');
    expect((await league.seen(second)).matchConfig.nightPaused).toBe(true);
    expect(await league.to(board, 'claim', second)).toBe('409 night_paused');
    await league.toNight('lifecycle', { action: 'resume' });
    expect((await league.claim(board, second)).matchConfig).toEqual(second.matchConfig);
  });

  it('without a date keeps the one it has', async () => {
    const league = await aLeague();
    expect(await league.uploadNight({ leagueDate: undefined })).toMatchObject({
      leagueDate: NIGHT.leagueDate,
      revision: 2,
    });
  });

  it('has a stage replaced only until it is published', async () => {
    const league = await aLeague();
    await league.configure();
    await league.publish('AB');
    const replace = (stageNumber: number) =>
      league.host.outcome(`PUT ${league.night}/configuration/stage`, {
        expectedRevision: 1,
        stageNumber,
        configuration: { stagePlans: [], matches: [] },
      });
    expect([await replace(1), await replace(2)]).toEqual(['409 stage_already_published', 'ok']);
  });

  it('counts whoever a stage is given to among those who take part, also for a device that does not know them yet', async () => {
    const league = await aLeague();
    const { host, night } = league;
    const withPlayers = (...stages: string[]) => ({
      stagePlans: stages.map((letters, place) => ({ number: place + 1, participantIds: league.idsOf(letters) })),
    });
    const takePart = async () => (await host.ok('GET league-nights')).leagueNights[0].participantIds;
    const name = (letters: string) =>
      host.ok(`PUT ${night}/participants`, { expectedRevision: 2, organizationPlayerIds: league.idsOf(letters) });
    await name('AB');
    await league.configure(withPlayers('AB'));
    const configuration = { ...withPlayers('AB', 'BC'), matches: [] };
    const second = await league.secondHostDevice();
    await second.ok(`PUT ${night}/configuration/stage`, { expectedRevision: 1, stageNumber: 2, configuration });
    expect(await takePart()).toEqual(league.idsOf('ABC'));
    await name('ABD');
    expect(await takePart()).toEqual(league.idsOf('ABDC'));
  });

  it('once deleted is in the feed with its matches, and never comes back', async () => {
    const league = await aLeague();
    const { host } = league;
    const match = await league.publish('AB');
    await league.play(host, match, 'A');
    expect(await host.outcome(`DELETE ${league.night}/practice`, { expectedRevision: 2 })).toBe(
      '409 not_a_practice_night',
    );
    await host.ok(`DELETE ${league.night}/delete`, { expectedRevision: 2 });
    expect(await host.ok('GET sync/deletions')).toEqual({
      players: [],
      matches: [{ id: match.id, client_match_id: match.clientMatchId, source_device_id: host.deviceId }],
      nights: [{ id: league.nightId, client_league_night_id: league.nightClientId, source_device_id: host.deviceId }],
    });
    expect(await host.ok('GET statistics/players')).toEqual({ statistics: [] });
    expect(await host.outcome(`PUT league-nights/by-client/${league.nightClientId}`, NIGHT)).toBe(
      '410 league_night_deleted',
    );
    expect(await host.outcome('POST venue-matches', league.fixture('AB'))).toBe('409 stage_locked');
  });

  it('is reset as previewed: backed up, emptied, and playable again under new ids', async () => {
    const league = await aLeague();
    const { host, night } = league;
    await league.configure({ matches: [{ id: 'm1', stage: 2, context: { matchId: 'm1' } }] });
    const [board, match] = [await league.board(), await league.publish('AB')];
    const reset = ({ fingerprint }: Answer, confirmName = 'Thursday') =>
      host.outcome(`POST ${night}/reset`, { operationId: uuid(), fingerprint, confirmName, confirmReset: true });
    const early = await host.ok(`GET ${night}/reset/preview`);
    await league.play(board, match, 'A');
    await league.toNight('lifecycle', { action: 'conclude' });
    const preview = await host.ok(`GET ${night}/reset/preview`);
    expect(preview).toMatchObject({ name: 'Thursday', matches: 1, results: 1, inProgress: 0 });
    expect([await reset(early), await reset(preview, 'thursday'), await reset(preview)]).toEqual([
      '409 night_changed_preview_again',
      '400 invalid_request',
      'ok',
    ]);

    expect(league.service.db.nightBackups.find({})!.backup).toEqual(preview.backup);
    expect(preview.backup.submissions[0].resultPayload.match.engine.visits).toHaveLength(3);
    expect((await host.ok('GET sync/deletions')).matches).toMatchObject([{ id: match.id }]);
    expect(await host.ok('GET results')).toEqual({ results: [] });
    const { configuration, ...after } = await listedNight(league);
    expect(after).toMatchObject({ status: 'open', concluded: false, configurationRevision: 2 });
    expect(configuration).toMatchObject({
      eventKey: expect.stringMatching(/^league:/),
      resetOperationId: expect.any(String),
    });
    const [{ id, context }] = configuration.matches;
    expect([id === 'm1', context.matchId]).toEqual([false, id]);
    await expect(league.configure()).rejects.toThrow('stale_revision');
    expect(await host.outcome('POST venue-matches', league.fixture('AB'))).toBe('409 stage_locked');
    const again = await league.publish('AB', { eventKey: configuration.eventKey });
    expect(await league.play(board, again, 'B')).toMatchObject({ approvalState: 'accepted' });
  });
});

it('lists only events that are open or lately changed, and counts them all', async () => {
  const league = await aLeague();
  const board = await league.board();
  await league.play(board, await league.publish('AB'), 'A');
  await league.uploadNight({ status: 'completed', expectedRevision: 2 });
  await league.openNight();
  await league.play(board, await league.publish('CD'), 'C');
  const listed = async () => [
    (await board.ok('GET venue-state')).matches.length,
    (await board.ok('GET results?summary=1')).results.length,
    (await board.ok('GET statistics/players')).statistics.length,
  ];
  wait(13 * DAY);
  expect(await listed()).toEqual([2, 2, 4]);
  wait(2 * DAY);
  expect(await listed()).toEqual([1, 1, 4]);
});

it("the dashboard ranks tonight by wins, and the season by its completed nights' points", async () => {
  const league = await aLeague();
  const play = async (letters: string, stageNumber = 1) =>
    league.play(league.host, await league.publish(letters, { stageNumber }), letters[0]!);
  for (const letters of ['AB', 'AC', 'BC']) await play(letters);
  await league.uploadNight({ status: 'completed', expectedRevision: 2 });
  const friday = { name: 'Friday' };
  const uncounted = [
    [{ practiceNight: true }],
    [{ leagueDate: '2025-12-31' }],
    [{}, { league: null }],
    [{}, { league: friday, nightType: 'league-event' }],
    [{}, { league: { name: 'Sunday' } }],
  ];
  for (const [night, configuration] of uncounted) {
    await league.openNight(night);
    if (configuration) await league.configure({ ...configuration, matches: [] });
    await play('DA');
    await league.uploadNight({ ...night, status: 'completed', expectedRevision: 2 });
  }
  await league.openNight();
  await play('DA');
  await league.toNight('clear', { confirmClear: true });
  await league.openNight();
  await league.configure({ league: friday, stagePlans: [{ number: 3, type: 'golf' }], matches: [{}, {}, {}] });
  await play('CA');
  await play('BD', 2);
  const { live, season } = await (await league.phone()).ok('GET league-dashboard');
  const columns = (rows: Answer[], ...names: string[]) =>
    rows.map(row => ['displayName', 'position', 'tied', ...names].map(name => row[name]));
  expect([live.acceptedResults, live.totalMatches, season.label]).toEqual([2, 4, '2026 Spring']);
  expect(columns(live.rows, 'stageWins', 'losses')).toEqual([
    ['B', 1, true, { 2: 1 }, 0],
    ['C', 1, true, { 1: 1 }, 0],
    ['A', 3, true, {}, 1],
    ['D', 3, true, {}, 1],
  ]);
  expect(
    columns(season.rows, 'seasonPoints', 'nightsPlayed', 'matchesPlayed', 'scores180', 'totalDarts', 'highestCheckout'),
  ).toEqual([
    ['A', 1, false, 4, 1, 3, 2, 18, 121],
    ['B', 2, false, 3, 1, 3, 2, 18, 121],
    ['C', 3, true, 2, 1, 3, 1, 9, 121],
    ['D', 3, true, 2, 1, 1, 0, 0, 0],
  ]);
  expect(season.rows[0].average).toBeCloseTo(301 / 3);
});

it('what one league tells of its deleted nights keeps no other from deleting one', async () => {
  const league = await aLeague();
  const [{ id }, other] = [await league.publish('AB'), await aLeague(league.service)];
  const deletedNights = [{ leagueNightId: id, clientLeagueNightId: uuid() }];
  await other.host.ok('POST sync/meeting', { localMatchIds: [], deletedNights });
  const { revision } = await listedNight(league);
  expect(await league.host.outcome(`DELETE ${league.night}/delete`, { expectedRevision: revision })).toBe('ok');
});
