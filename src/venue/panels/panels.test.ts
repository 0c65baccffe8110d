/*
 * Draws the venue cards and notices as strings and checks the words and buttons that a host, a
 * board or a phone is given for a set of shared matches. Each test starts as a host device,
 * online, with the clock fixed at NOW, since many answers turn on a few seconds. Two ways lead to
 * the data: viewOf builds a view for functions that take one as an argument, while hear sets the
 * role and the matches for those that look them up themselves. Globals stubbed in a test are put
 * back after it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clock } from '../../core/clock';
import { state } from '../../data/document';
import { type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import type { RemoteNight } from '../../sync/backend/answers';
import { aLeagueNight, aStage, award, inGroups, inTeams } from '../../testing/nights';
import { aVenueDevice, hear, offered } from '../../testing/venue';
import { vq22DeviceSeen, vq52FriendlyScoringOwner } from '../labels';
import { vq20HostOverdue } from '../nights/overdue';
import { m22Remote } from '../record';
import { vqBoardResultControls } from '../results/board-controls';
import { vqLegReviewStats } from '../results/evidence';
import { vq27ManualPayload } from '../results/manual-payload';
import { vq47LiveTable, vq47SeasonStats } from './dashboard';
import { elsewhereLines } from './elsewhere';
import { m22HostPanel, vq22Tonight } from './host';
import { nextOnBoard, vq36BoardList, vq38BoardRoundList } from './lists';
import { matchInHand, vq113NightSyncNotice } from './parts';
import { vq26PhonePanel } from './phones';
import { vq37RoundMatches, vq51BusyPlayerMessage } from './rounds';

/**
 * Written without a zone, so it is local time: the evening of 5 March wherever the tests run, and
 * the league dates below keep their distance of one or two days.
 */
const NOW = new Date('2026-03-05T20:00:00').getTime();
/**
 * Negative seconds give a time in the future, as from a device whose clock runs ahead.
 */
const ago = (seconds: number) => new Date(NOW - seconds * 1000).toISOString();
/**
 * Tags become blanks and runs of blanks shrink to one, so texts from neighbouring elements can be
 * compared as one line. Escaped characters stay escaped, which is why an ampersand is expected in
 * its escaped form.
 */
const words = (markup: unknown) =>
  String(markup)
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** The id names the players, one letter each. */
const shared = (id: string, change: Partial<VenueMatch> = {}): VenueMatch => ({
  id,
  status: 'ready',
  revision: 1,
  eventKey: 'league:n',
  leagueNightId: 'n',
  participantIds: [...id].map(name => `shared-${name}`),
  ...change,
});
/**
 * The owner is the single device that viewOf knows, so the age given to viewOf decides whether
 * this match counts as abandoned.
 */
const running = { status: 'in_progress', scoringOwnerDeviceId: 'phone' };
/**
 * The second argument is how many seconds ago the phone was last heard of; the default of 0 makes
 * it online.
 */
const viewOf = (matches: VenueMatch[], seen = 0) => ({
  ...m22Remote(),
  matches,
  devices: [{ id: 'phone', deviceLabel: 'Vq 0123abcd', lastSeenAt: ago(seen) }],
});

/**
 * Kept before the first test replaces it, so that afterEach can restore the real clock.
 */
const { now } = clock;
beforeEach(() => {
  aVenueDevice('host');
  clock.now = () => NOW;
  vi.stubGlobal('navigator', { onLine: true });
});
afterEach(() => {
  clock.now = now;
  vi.unstubAllGlobals();
});

// Pins the edges: 210 seconds is still online and 211 is not, and the minutes are rounded down, as
// 211 seconds make 3. A time slightly in the future counts as online, while a full minute ahead is
// reported by its distance. 90,000 seconds are 25 hours, so one day.
it.each([
  [210, 'Online'],
  [211, 'Last seen 3 min ago'],
  [-5, 'Online'],
  [-60, 'Last seen 1 min ago'],
  [3660, 'Last seen 1 h ago'],
  [90_000, 'Last seen 1 days ago'],
])('a device seen %i seconds ago: %s', (seconds, text) => {
  expect(vq22DeviceSeen({ id: 'd', lastSeenAt: ago(seconds) })).toBe(text);
});

describe('the round', () => {
  const ids = (matches: VenueMatch[]) => vq37RoundMatches(viewOf(matches), 'league:n').map(match => match.id);
  // A next stage may overlap only if its match carries this setting; the board count limits how
  // many matches can run at once.
  const overlap = (boardCount: number) => ({
    matchConfig: { nightScheduling: { allowStageOverlap: true, boardCount, plans: [{ number: 2 }] } },
  });

  it('is the lowest open stage, and the last one when all are over', () => {
    const over = { status: 'completed' };
    // The round keeps its finished match: ab is over, but it belongs to the same stage as the open
    // cd. The match of stage 2 stays out.
    expect(ids([shared('cd'), shared('ac', { stageNumber: 2 }), shared('ab', over)])).toEqual(['ab', 'cd']);
    expect(ids([shared('ab', over), shared('ac', { ...over, stageNumber: 2 })])).toEqual(['ac']);
  });

  it('takes in the next stage only while no earlier match could be played', () => {
    const next = shared('cd', { stageNumber: 2, ...overlap(2) });
    // While ab is ready, the later match stays out. Once ab runs, nothing earlier can be started
    // and one of the two boards is free, so cd joins the round.
    expect([ids([shared('ab'), next]), ids([shared('ab', running), next])]).toEqual([['ab'], ['ab', 'cd']]);
  });

  // In the first case a is held by another event, and a result that awaits approval still keeps
  // the player busy. In the second, nobody of ab is playing, but the only board is taken. In the
  // third, the match is completed and so frees a, although it still names its scoring device.
  it.each<[string, VenueMatch[]]>([
    ['a is currently in a match.', [shared('ac', { status: 'awaiting_approval', eventKey: 'other' })]],
    ['All boards are busy. Waiting for a match result.', [shared('cd', { ...running, ...overlap(1) })]],
    ['', [shared('ac', { ...running, status: 'completed' })]],
  ])('says why a match waits: %s', (text, others) => {
    expect(vq51BusyPlayerMessage(viewOf([shared('ab'), ...others]), shared('ab'))).toBe(text);
  });
});

// The same four matches are drawn twice, and only the status of the board's own match differs.
it('a board whose result waits for the host offers no other match, and says once why others wait', () => {
  const list = (status: string) => {
    // The board owns ab. No player of cd is in it, so only the undecided result can block that
    // claim, whereas ac and ad both wait for a.
    const matches = [
      shared('ab', { ...running, status, scoringOwnerDeviceId: 'board' }),
      shared('cd'),
      shared('ac'),
      shared('ad'),
    ];
    hear('board', matches);
    // Ties the board to the night without a board id.
    const nightDevices = [{ deviceId: 'board', leagueNightId: 'n', boardId: null }];
    return String(vq38BoardRoundList({ ...m22Remote(), nightDevices }));
  };
  const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;
  const [waiting, decided] = [list('awaiting_approval'), list('completed')];
  // The claim on cd is disabled once while the result waits, and not at all after the decision.
  expect([count(waiting, /data-vq38-claim="cd" disabled/g), count(decided, /data-vq38-claim="cd" disabled/g)]).toEqual([
    1, 0,
  ]);
  // Several matches wait for the same reason, yet the alert may appear only once. The blank before
  // the closing quote is part of the pattern, so an alert with a further class is not counted.
  expect([count(waiting, /class="vq51-player-busy-alert "/g), count(waiting, /visually-hidden/g)]).toEqual([1, 1]);
});

it('the final of two groups says that it is one, wherever it is offered or played', () => {
  const final = (change = {}) => shared('ab', { matchConfig: { template: { vq46Final: true } }, ...change });
  // A second, ordinary match stands beside the final, so a label put on every match would be
  // counted twice.
  const view = (match: VenueMatch) => ({ ...viewOf([match, shared('cd')]), currentDeviceId: 'board' });
  const shown = [
    vq36BoardList(view(final()), 'league:n'),
    vq36BoardList(view(final(running)), 'league:n'),
    nextOnBoard(view(final()), final()),
    matchInHand(final(running), 'Board A'),
  ];
  // Splitting at the label gives one piece more than there are labels, so each place must show it
  // exactly once.
  expect(shown.map(markup => words(markup).split('GROUP WINNERS FINAL').length - 1)).toEqual([1, 1, 1, 1]);
});

it('the host reads that a night is on its way to the boards, then which sides may play now', () => {
  // The first stage has a single match, ab against cd. The second shares players with it and may
  // overlap, but must not add to the count while the first can still be played.
  const plans = [aStage('301:1', 'abcd', inTeams('ab', 'cd')), aStage('301:1', 'abc')];
  const night = aLeagueNight(plans, { allowStageOverlap: true });
  // Nothing has been heard of the night's matches at this point; after hear, the same night is
  // drawn with its offers.
  expect(words(m22HostPanel(night))).toContain('Publishing this League Night…');
  hear('host', offered());
  const card = words(m22HostPanel(night));
  expect(card).toContain('1 match is available');
  expect(card).toContain('a &amp; b vs c &amp; d');
});

it('signups that nobody decided in time do not stand before the next match', () => {
  const night = aLeagueNight([aStage('301:1', 'ab')]);
  // The scope key links the night to the signup link, and the registration points to that link by
  // its id. Both have to match for the signup to be counted.
  night.registrationScopeKey = 'signup';
  hear('host', offered());
  const link = { id: 'link', scopeKey: 'signup' };
  const getData = () => ({ links: [link], registrations: [{ status: 'pending', linkId: 'link' }] });
  vi.stubGlobal('VqRegistration', { getData });
  const card = String(m22HostPanel(night));
  expect(words(card)).toContain('1 player signup is waiting Review players');
  // The whole list of primary buttons is compared, so the signup notice may be shown but may not
  // have the highlighted button.
  expect(card.match(/class="primary"[^>]*/g)).toEqual([expect.stringContaining('data-vq48-play-here')]);
});

it('the host’s summary names the most pressing thing', () => {
  const matches = [shared('ab', running), shared('cd', { status: 'awaiting_approval' }), shared('ac')];
  // The slice chooses which matches the summary is about, while the view holds all three in every
  // case.
  const line = (from: number, to: number, seen = 0) =>
    words(vq22Tonight(viewOf(matches, seen), matches.slice(from, to)));
  // The four results go down in urgency: a silent device with a match in progress comes before a
  // result to approve, that before an available match, and plain counts come last. The first two
  // differ only in the phone's age, 211 seconds against 0.
  expect([line(0, 3, 211), line(0, 3), line(2, 3), line(0, 1)]).toEqual([
    'Another scoring device offline, match in progress Finish match manually',
    '1 result needs approval Review results',
    '1 match is available · 0 scoring devices online',
    '0 ready · 1 playing · 0 results to review',
  ]);
  // The host's own lost connection outranks even the silent device, which led the list a moment
  // ago.
  vi.stubGlobal('navigator', { onLine: false });
  expect(line(0, 3, 211)).toBe('Host offline. Saved work is retained. Retry connection');
  // A label given by hand is shown with its outer blanks removed; the one in viewOf leads to the
  // general wording 'Another scoring device'.
  const named = { ...viewOf([]), devices: [{ id: 'phone', deviceLabel: ' Bar tablet ' }] };
  expect(vq52FriendlyScoringOwner(named, matches[0]!)).toBe('Bar tablet');
});

it('the page of a night says first what waits for the host in other events', () => {
  const night = aLeagueNight([aStage('301:1', 'ab')]);
  state.tournaments = [{ id: 't', name: 'Cup' }];
  // Belongs to the tournament and to no night, so it counts as another event for the night's page.
  const inCup = (id: string, change: Partial<VenueMatch>) =>
    shared(id, { eventKey: 'tournament:t', leagueNightId: null, matchConfig: { tournamentId: 't' }, ...change });
  const waiting = { status: 'awaiting_approval' };
  hear('host', [...offered(), inCup('cd', waiting), inCup('ef', waiting)]);
  const card = () => String(m22HostPanel(night));
  // Drawn anew at each call, so that it follows what hear has changed in between.
  const main = () => card().match(/class="primary"[^>]*/g);
  expect(words(card())).toContain('Cup · 2 results need approval Review results');
  // The waiting results take the only primary button from the night's own next match, which gets
  // it back below once nothing waits.
  expect(main()).toEqual([expect.stringContaining('data-vq-review-results')]);
  hear('host', [...offered(), inCup('cd', { status: 'completed' })]);
  expect(main()).toEqual([expect.stringContaining('data-vq48-play-here')]);
  // At 211 seconds the phone is no longer online, so its running match is reported from the other
  // event as well.
  const silent = elsewhereLines(viewOf([inCup('cd', running)], 211), 'league:n', true);
  expect(silent.map(words)).toEqual(['Cup · Another scoring device offline, match in progress Finish match manually']);
});

it('the page of a tournament leads to the night whose group winners are level', () => {
  const night = aLeagueNight([aStage('501:1', 'abcd', inGroups('abc', 'd'))], { name: 'Club night' });
  hear('host', []);
  const lines = () => elsewhereLines(m22Remote(), 'tournament:t', true);
  expect(lines()).toEqual([]);
  // The three matches of group abc go to a, c and b, one win each, so nobody leads. Before that
  // the list is empty, as shown by the check above.
  for (const [place, winner] of [...'acb'].entries()) award(night.matches[place]!, winner);
  expect(lines().map(words)).toEqual(['Club night Resolve tied group winners']);
  expect(String(lines())).toContain(`data-resume-night="${night.id}"`);
});

it('boards count as scoring devices: those of the night, and all for a tournament', () => {
  const seen = (id: string) => ({ id, lastSeenAt: ago(0) });
  // One word serves as device, board and night, so each board stands in a night of its own.
  const inPlace = (board: string) => ({
    deviceId: board,
    mode: 'board' as const,
    boardId: board,
    leagueNightId: board,
  });
  const view = {
    ...viewOf([]),
    devices: ['host', 'n', 'other'].map(seen),
    assignments: [{ deviceId: 'host', mode: 'host' as const, boardId: null }, inPlace('n'), inPlace('other')],
    nightDevices: [inPlace('n'), inPlace('other')],
  };
  // All three devices were seen just now. The host is not counted, and the board of the other
  // night does not serve this match, which leaves one; without a night both boards count.
  expect(words(vq22Tonight(view, [shared('ab')]))).toBe('1 match is available · 1 scoring device online');
  const ofTournament = shared('ab', { leagueNightId: null });
  expect(words(vq22Tonight(view, [ofTournament]))).toBe('1 match is available · 2 scoring devices online');
});

it('a board warns of results that its own nights wait for, and of no other event’s', () => {
  const waiting = { status: 'awaiting_approval' };
  const nightDevices = [{ deviceId: 'board', leagueNightId: 'n', boardId: 'board-1' }];
  // The board is tied to night n throughout; only the event of the waiting match changes.
  const warning = (match: VenueMatch) => {
    hear('board', [match]);
    return words(vq113NightSyncNotice({ ...m22Remote(), nightDevices }));
  };
  expect(warning(shared('ab', { ...waiting, leagueNightId: null, eventKey: 'tournament:t' }))).toBe('');
  expect(warning(shared('ab', waiting))).toContain('Results awaiting host approval.');
});

it('a phone opens a match of which nothing is scored yet, and resumes any other', () => {
  hear('board', [shared('ab', running)]);
  const copy = aLeagueNight([aStage('301:1', 'ab')]);
  // The local copy points to the shared match ab, and the missing engine means that no score has
  // been kept yet.
  const match = Object.assign(copy.matches[0]!, { venueCanonicalId: 'ab', engine: null });
  Object.assign(copy, { vqVenueProxy: true, venueCanonicalMatchId: 'ab' });
  expect(words(vq26PhonePanel())).toContain('Open match scorer');
  // Changes the same match object in place, so the panel drawn next finds a saved game.
  Object.assign(match, { engine: { kind: 'x01' } });
  expect(words(vq26PhonePanel())).toContain('Resume saved score');
});

it.each<[object | null, string]>([
  [null, 'RESUME MATCH'],
  [
    { retryPaused: true, deliveryError: 'No.' },
    'rejected delivery: No. Automatic retries are paused. Retry saved result once',
  ],
  [{ approvalState: 'reconciled' }, 'Previous attempt saved for host reconciliation.'],
  [{ approvalState: 'rejected' }, 'Review the score with the host. Begin score correction'],
  [
    { approvalState: 'correcting', correctionReason: 'Typo' },
    'Typo Review / correct saved game Submit corrected result',
  ],
  [{ approvalState: 'accepted' }, 'Awaiting the host update.'],
])('a board whose result is %j says: %s', (receipt, text) => {
  // The match is the same in every case, so the differences in the text come from the receipt
  // alone. The delivery error and the correction reason are expected word for word.
  vi.stubGlobal('VqM22Sync', { resultStatus: () => receipt });
  expect(words(vqBoardResultControls(shared('ab', running)))).toContain(text);
});

describe('an open night is overdue', () => {
  // Held by the phone on the board that signIn assigns to it, so the phone's age tells whether
  // anybody is still there.
  const onBoard = [shared('ab', { ...running, boardId: 'board-1' })];
  function signIn(night: Partial<RemoteNight>, matches: VenueMatch[] = [], seen = 0) {
    // Without changes the night is open and dated two days before NOW; each case overrides only
    // what it is about.
    const nights = [{ id: 'n', name: 'Old', status: 'open', leagueDate: '2026-03-03', ...night }];
    const assignments = [{ deviceId: 'phone', mode: 'board', boardId: 'board-1' }];
    vi.stubGlobal('VqM22Sync', {
      sessionInfo: () => ({ activeOrganization: { id: 'org' } }),
      recoveryState: () => ({ ...viewOf(matches, seen), assignments, nights }),
    });
  }

  // The night of two days ago is overdue without further proof, yesterday's only after long
  // silence: 43,260 seconds are a minute over twelve hours, 39,600 are eleven. If nothing was ever
  // heard, yesterday's night is not reported. A match in progress protects an old night only while
  // its board is online, 200 seconds against 211.
  it.each<[string, boolean, Partial<RemoteNight>, VenueMatch[]?, number?]>([
    ['of the day before yesterday', true, {}],
    ['of yesterday, silent for over twelve hours', true, { leagueDate: '2026-03-04', updatedAt: ago(43_260) }],
    ['of yesterday, heard of eleven hours ago', false, { leagueDate: '2026-03-04', updatedAt: ago(39_600) }],
    ['of yesterday, never heard of', false, { leagueDate: '2026-03-04' }],
    ['on a board that is there', false, {}, onBoard, 200],
    ['on a board that is gone', true, {}, onBoard, 211],
  ])('%s: %s', (_when, overdue, night, matches, seen) => {
    signIn(night, matches, seen);
    // True becomes 1 and false 0, so exactly one overdue night or none is expected.
    expect(vq20HostOverdue()).toHaveLength(Number(overdue));
  });

  it('and holds up a new event, but not while it is the current one, nor on a board', () => {
    signIn({});
    expect(String(vq22Tonight(viewOf([]), []))).toContain('data-vq17-manage="n"');
    // The host declines the question, and the refusal must come as an error that stops the
    // creation of the event. The function is passed uncalled, because toThrow calls it.
    vi.stubGlobal('confirm', () => false);
    expect(venuePlaces.vq22NewEventWarning).toThrow('Event not created.');
    state.currentNightId = 'n';
    expect(vq20HostOverdue()).toEqual([]);
    // Cleared again, so that the empty list on a board cannot be explained by the current night.
    state.currentNightId = null;
    hear('board', []);
    expect(vq20HostOverdue()).toEqual([]);
  });
});

it('the tables of a phone, and a leg under review, count as they say', () => {
  const row = { displayName: 'Ann', position: 1, stageWins: { 10: 1, 2: 3 }, average: 52.36 };
  // Stage columns go by number, S2 before S10, which sorting as text would reverse. The wins
  // follow in that order, 3 and then 1, and the three missing totals read as 0.
  expect(words(vq47LiveTable({ live: { rows: [row] } }))).toContain('Pos S2 S10 MP W L Ann 1 3 1 0 0 0');
  // The average is shown only with darts behind it: the first row has none and gets a dash, the
  // second has nine and shows 52.36 rounded to 52.4.
  expect(words(vq47SeasonStats({ season: { rows: [row, { ...row, totalDarts: 9 }] } }))).toMatch(
    /0 — — Ann .* 52\.4 —/,
  );
  // The third visit is a bust: its darts count, its points do not. So 180 points from nine darts
  // give 60.0 for three darts, where counting the bust would give 100.0, and the highest visit is
  // 120.
  const visits = [60, 120, 120].map((score, at) => ({
    playerId: 'a',
    darts: 3,
    score,
    bust: at > 1,
    pointsScored: at > 1 ? 0 : score,
  }));
  expect(words(vqLegReviewStats({ playerIds: ['a'], legs: [{ visits }] }, String))).toContain('a 9 60.0 1 120 —');
});

it('a result by hand needs whole legs, and a player for each participant', () => {
  // The match has two participants throughout, so a third player id leaves somebody without a
  // partner.
  const match = (playerIds: string[]) => shared('ab', { matchConfig: { template: { type: '501', playerIds } } });
  const rows = (second: string) => [
    { id: 'shared-a', place: 1, score: '3' },
    { id: 'shared-b', place: 2, score: second },
  ];
  // Scores are typed as text and come out as numbers, stored under the local ids a and b instead
  // of the shared ones.
  expect(vq27ManualPayload(match(['a', 'b']), rows('1'), 'shared-a').match).toMatchObject({ legWins: { a: 3, b: 1 } });
  expect(() => vq27ManualPayload(match(['a', 'b']), rows('x'), 'shared-a')).toThrow('whole-number legs');
  expect(() => vq27ManualPayload(match(['a', 'b', 'c']), rows('1'), 'shared-a')).toThrow('player map is incomplete');
});
