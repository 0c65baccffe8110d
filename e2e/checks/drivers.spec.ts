/*
 * Exercises the globals through which a harness sets up games, throws darts and seeds a venue
 * without playing by hand. Installing a fixture draws a scorer from made-up data, later calls act
 * on that fixture, and each returns a plain description to compare. The stored document is read
 * before and after where a driver promises to leave it alone. The venue seed is the exception: it
 * is meant to be stored, except on a board tablet.
 */
import { expect, test } from '@playwright/test';
import { stored, watchErrors } from '../support/hands';

// biome-ignore lint/suspicious/noExplicitAny: a harness knows the page by its published names
declare const window: Window & Record<string, any>;

let errors: string[];
test.beforeEach(async ({ page }) => {
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

/**
 * Each key is the argument that a driver takes, and each value the label its scorer must then
 * show.
 */
const CONTEXTS = { individual: 'CASUAL', team: 'TEAMS / DOUBLES', league: 'LEAGUE', tournament: 'TOURNAMENT' };
/**
 * What a driver reports as its rows: for some a count, for the others the labels from top to
 * bottom. The form has to match the driver's answer.
 */
const ROWS = {
  VqM13ATargetScorer: 9,
  VqM13DTargetScorer: 7,
  VqM13ERandomCricket: ['20', '16', '12', '8', '4', '1', 'Bull'],
  VqM13FTactics: ['20', '19', '18', '17', '16', '15', 'D', 'T', 'Bull'],
  VqM13GCutthroat: ['20', '19', '18', '17', '16', '15', 'Bull'],
};

test('each driver installs its game in every context, and saves nothing', async ({ page }) => {
  const before = await stored(page);
  for (const [record, rows] of Object.entries(ROWS)) {
    for (const [kind, context] of Object.entries(CONTEXTS)) {
      // A function run in the page cannot see this loop's variables, so both are handed over as a
      // pair. `as const` keeps their types apart.
      const shown = await page.evaluate(([name, as]) => window[name].installRuntimeFixture(as), [
        record,
        kind,
      ] as const);
      const drawn = { root: true, legacy: false, current: true, history: true, undo: 'UNDO DART', rows, context };
      expect(shown, `${record}, ${kind}`).toMatchObject(drawn);
    }
  }
  // Compared once, after five drivers in four contexts, so it covers all twenty installs.
  expect(await stored(page)).toEqual(before);
});

/** What is called, and what its last call answers. */
const CALLS: [string, object | null][] = [
  [
    'VqM13CCorrection.installX01Fixture("team", 301); VqM13CCorrection.testX01Dart()',
    { type: '301', sideId: 'm13c_x_s1', currentDarts: [{ value: 60 }], marks: null, turnCursor: 0 },
  ],
  [
    'VqM13CCorrection.installX01Fixture("tournament", 501, "round"); VqM13CCorrection.testX01Visit()',
    { playerId: 'm13c_p2', sideId: null, remaining: { m13c_p1: 441, m13c_p2: 501 } },
  ],
  ['VqM13CCorrection.testMickeyDart()', null],
  [
    'VqM13ATargetScorer.installRuntimeFixture(); VqM13CCorrection.testMickeyDart("T", 5, "T"); VqM13CCorrection.testEndTargetTurn()',
    { playerId: 'm13a_p2', marks: { m13a_p1: { T: 1 } } },
  ],
  ['VqM13DTargetScorer.installRuntimeFixture("league", false)', { variant: 'no-score' }],
  ['VqM13DTargetScorer.testDart(19, 3); VqM13DTargetScorer.testEndTurn()', { marks: { m13d_p1: { 19: 3 } } }],
  [
    'VqM13ERandomCricket.installRuntimeFixture("team", -1); VqM13ERandomCricket.testDart()',
    { marks: { m13e_s1: { 19: 1 } } },
  ],
  [
    'VqM13FTactics.installRuntimeFixture("individual", { range: 13, mode: "slop", maxRounds: 30 })',
    { range: 13, mode: 'slop', maxRounds: 20, format: expect.stringContaining('SLOP') },
  ],
  ['VqM13FTactics.testDart("D", 7)', { marks: { m13f_p1: { D: 1 } } }],
  [
    'Object.keys(VqM13GCutthroat.installRuntimeFixture("league", 9).points)',
    ['p1', 'p2', 'p3', 'p4', 'p5'].map(id => `m13g_${id}`),
  ],
  [
    'VqM13GCutthroat.installRuntimeFixture(); VqM13GCutthroat.winReadyDiagnostic(null, { m13g_p1: 10, m13g_p2: 20, m13g_p3: 30 })',
    { ready: true, closed: true, id: 'm13g_p1' },
  ],
  ['VqM13GCutthroat.winReadyDiagnostic(null, { m13g_p1: 40, m13g_p2: 20 })', { ready: false, closed: true }],
  ['VqM13DFormatLock.installStandardFormatFixture("team", "sets")', { format: 'sets', phase: 'active', setNumber: 1 }],
  ['VqM13DFormatLock.completeStandardFixture()', { phase: 'set-complete', transition: true, setWins: { m13d_s1: 1 } }],
  ['VqM13DFormatLock.advanceStandardFixture()', { phase: 'active', transition: false, setNumber: 2 }],
  ['VqM13ATargetScorer.auditMarkup(true)', { root: true, rows: 9, double: true, end: '3 MISSES / NEXT PLAYER' }],
  [
    '[WenloDartsTest.golfAdjusted(1, 2), WenloDartsTest.golfHoleScoreFromDarts([{ dartNumber: 2, baseScore: 2, adjustedScore: 3 }])]',
    [2, { additionalDartPenalty: 1, finalHoleScore: 3 }],
  ],
];

// The rows share one page and run in order, so a row may rely on the fixture before it.
// testDart(19, 3) plays on the league fixture of the previous row and leaves three marks on 19.
// Moving or removing a row can break those below it.
test('the drivers throw real darts and tell what came of them', async ({ page }) => {
  for (const [calls, answer] of CALLS) {
    // A string is evaluated as a script, so its last expression is the answer. Both sides are
    // wrapped in an object because an answer can be null, which toMatchObject does not take. In
    // the 501 row a visit of 60 leaves 441 and passes the turn to m13c_p2.
    expect({ answer: await page.evaluate(calls) }, calls).toMatchObject({ answer });
  }
});

test('every scorer can be put into the page without a record of it', async ({ page }) => {
  const before = await stored(page);
  const failed = await page.evaluate(() => {
    const { practice, party, installFixture, installTeamFixture } = window.VqCompleteScorerVisibilityHotfix;
    // A missing scorer gives undefined, which counts as a failure like a missing name does.
    const shows = (name: string) => document.querySelector('#main .v25-scorer')?.textContent?.includes(name);
    // Collects the kinds that fail, so the result names them. Each is installed for players,
    // checked, and only then replaced by its team version.
    return ['x01', 'x01-dart', 'cricket', 'mickey', ...practice, ...party].filter(
      kind => !(installFixture(kind) && shows('BRAVO') && installTeamFixture(kind) && shows('TEAM BRAVO')),
    );
  });
  // Golf has no teams.
  expect(failed).toEqual(['party-golf']);
  expect(await page.evaluate(() => window.VqModernizationM1Runtime.installOwnerFixture())).toBe(true);
  await expect(page.locator('.m1-remaining')).toHaveText(['101', '256', '160', '141']);
  await expect(page.locator('.m1-player-card.active')).toContainText('QA Two');
  // The page's live document is compared with what was stored at the start, so a fixture that
  // leaked into memory without being saved is caught too.
  expect(await page.evaluate(() => window.__VqM16BHost.state)).toEqual(before);
});

test('the seed is made whole, or on a board not at all', async ({ page }) => {
  const before = await stored(page);
  // Left without await, so that the expectation below receives the rejection. The `finally` puts
  // the real sync back although the seed throws, which the later host seed needs.
  const onBoard = page.evaluate(() => {
    const { VqM22Sync } = window;
    window.VqM22Sync = { isBoardDevice: () => true };
    try {
      window.VqM22Runtime.qaSeedFixture();
    } finally {
      window.VqM22Sync = VqM22Sync;
    }
  });
  await expect(onBoard).rejects.toThrow('Board tablets receive matches from the host.');
  // The refusal must come before anything is changed, so both the stored and the live document are
  // checked.
  expect([await stored(page), await page.evaluate(() => window.__VqM16BHost.state)]).toEqual([before, before]);

  const seed = await page.evaluate(() => window.VqM22Runtime.qaApplyVenue());
  expect([seed.leagueMatchIds.length, seed.tournamentMatchIds.length]).toEqual([30, 15]);
  // An object with a length checks how many entries a list has without describing them.
  expect(await stored(page)).toMatchObject({
    players: { length: 24 },
    currentNightId: seed.nightId,
    nights: [{ name: 'QA League Night' }],
    tournaments: [{ id: seed.tournamentId }],
    venue: { mode: 'host', remote: { boards: { length: 3 } } },
  });
  // There are three boards, so the first three matches have one and the fourth is still waiting.
  const boards = await page.evaluate(() =>
    window.__VqM16BHost.state.venue.remote.matches.map((match: { boardId: unknown }) => Boolean(match.boardId)),
  );
  expect(boards.slice(0, 4)).toEqual([true, true, true, false]);
  await expect(page.locator('#main')).toContainText('Stage 1 of 2');
});
