/** What random seasons do not reach: empty and old documents, settings, filters, and the edges of the rules. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { v47RenderLeagueDetail } from '../competition/leagues/hub';
import { fmtDate, seasonFor, today } from '../core/clock';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { MatchRecord, NightRecord, UiState } from '../data/records';
import { settle } from '../data/save';
import { historyOf, historyPage } from '../domain/history';
import { reopenRecord } from '../domain/match/taking-back/reopen';
import { hfFormat } from '../domain/match-format';
import { completeParts } from '../intake/defaults/complete';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import '../games/cricket';
import '../games/golf';
import '../games/x01';
import { awardAtBull } from '../scorers/bull-decider';
import { aMatch, aNight } from '../testing/documents';
import { aGame, throwDarts as throwAtChallenge } from '../testing/games/challenges';
import { CLOSE_ALL, startTarget, throwDarts } from '../testing/games/cricket';
import { aGolfGame, playCourse } from '../testing/games/golf';
import { textOf } from '../testing/markup';
import { aLeagueNight, aStage, award, useLeague } from '../testing/nights';
import { anEvent, decideRound } from '../testing/tournaments';
import { v48AchievementDefs } from './achievements/definitions';
import { renderAchievements } from './achievements/page';
import { performanceCricket, performanceX01 } from './figures/career';
import { aggregateGolf, golfRecordCandidates } from './figures/golf';
import { aggregateLeague, emptyLeagueStat, sortedLeagueRows } from './figures/league';
import { seasonOptions } from './figures/seasons';
import { x01Measures } from './figures/throwing';
import { vantorLegs, vantorMatchCard } from './history/match-records';
import { renderHistory } from './history/page';
import './index';
import { v32PerformanceAwards } from './records/awards';
import { bestPerformance, leaderResult } from './records/best';
import { VQ_RECORD_CHOICES } from './records/choices';
import { renderRecords } from './records/page';
import { challengeRecordGroups } from './records/performances';
import { v48StatsMoved } from './signpost';

// Vitest lifts this call above the imports, so the modules under test already load with the mocked
// toast.
vi.mock('../page/toast', () => ({ toast: vi.fn() }));

// Pins the league panel to one season. Left unset, it would follow today's date, and nights with
// fixed dates would drop out of it.
beforeEach(() => {
  useLeague();
  Object.assign(state.ui, {
    historySeason: 'all',
    recordsLeague: 'all',
    leagueStatsSeason: { [DEFAULT_LEAGUE_ID]: '20261' },
  });
});

/**
 * Joins the pages into one string, so that a single pattern can be tested against all of them in
 * this order.
 */
const everyPage = () =>
  [
    renderRecords(),
    renderAchievements(),
    renderHistory(),
    v48StatsMoved(),
    v47RenderLeagueDetail(state.leagues[0]!),
  ].join();
/**
 * The words that a missing or miscalculated value leaves behind when it is turned into text.
 */
const BROKEN = /NaN|undefined|Infinity|Invalid Date/;

/** A finished 501 whose visits, by `a` in the first leg unless they say otherwise, have only the given fields. */
const withVisits = (visits: object[], change: Partial<MatchRecord> = {}) =>
  aMatch('m', {
    status: 'completed',
    winnerId: 'a',
    engine: { kind: 'x01', undoStack: [], visits: visits.map(visit => ({ playerId: 'a', legNumber: 1, ...visit })) },
    ...change,
  });

/**
 * Adds a finished league night to the state and returns it. `change` is spread last, so a test can
 * turn it into a casual night or move its date. The id comes from the number of nights stored so
 * far, which keeps it distinct as long as none is removed.
 */
function closed(match: MatchRecord, change: Partial<NightRecord> = {}): NightRecord {
  const night = aNight(`night${state.nights.length}`, [match], {
    mode: 'league',
    leagueId: DEFAULT_LEAGUE_ID,
    status: 'complete',
    ...change,
  });
  state.nights.push(night);
  return night;
}

/**
 * Sets both score fields to the same number, as for a visit that was not bust.
 */
const scoring = (score: number, more = {}) => ({ score, pointsScored: score, ...more });
/**
 * What remained equals what was scored, so the visit ends the leg exactly at zero.
 */
const checkout = (score: number) => scoring(score, { finishDouble: 'D20', checkout: score, remainingBefore: score });

describe('every page', () => {
  // First a document with players but no play, then one without players, where the count of
  // achievements falls to 0 / 0 and the page asks for a player.
  it('draws without play, and without players', () => {
    expect(String(v32PerformanceAwards('all', 'all'))).toBe('');
    expect(textOf(everyPage())).toMatch(
      /establish the first leaders\. Record book .* 0 \/ 17 achieved .* Standings No result —/,
    );
    state.players = [];
    expect(textOf(everyPage())).toMatch(/0 \/ 0 achieved .* Add a player to begin/);
    expect(textOf(everyPage())).not.toMatch(BROKEN);
  });

  it('draws old records, and names as they are written', () => {
    // Markup in a name has to come out escaped; the search for `<i>` at the end of this test
    // proves it on every page.
    state.players[0]!.displayName = '<i>Al</i>';
    state.leagues[0]!.name = 'History';
    const night = closed(withVisits([scoring(60), checkout(101)]));
    // Takes the date away after the night is stored, to see that neither sorting nor formatting
    // prints a broken date.
    Object.assign(night, { date: undefined });
    const game = aGolfGame(['a', 'b'], '18');
    playCourse(game, { a: 'inner' });
    Object.assign(game, { golfFormat: undefined, finalResults: null, date: undefined, season: undefined });
    // An inner hit counts 3 strokes here: 18 holes make 54 and the front nine 27, even though the
    // format and the final results are missing.
    expect(aggregateGolf('all', 'a')).toMatchObject([{ best18: 54, bestFront: 27 }]);
    // The two visits name no number of darts and count as three each: 60 + 101 = 161 points in 6
    // darts, which is 80.5 for every three.
    expect(performanceX01('all', 'a')).toMatchObject([{ game: '501', darts: 6, ppr: 80.5 }]);
    expect(textOf(renderHistory())).toContain('History LEAGUE NIGHT');
    // Draws the list first, then the night and the Golf game in detail, as each takes a different
    // path through `renderHistory`.
    for (const historyDetail of [null, { kind: 'league', id: night.id }, { kind: 'golf', id: game.id }]) {
      state.ui.historyDetail = historyDetail;
      expect(textOf(everyPage())).not.toMatch(BROKEN);
      expect(everyPage()).not.toContain('<i>');
    }
  });
});

describe('a league', () => {
  // Two matches awarded 2 legs each give 2 wins and 4 legs but no darts. Wins alone reach the
  // table and the champions; the record book and the achievements need real throws. Reopening
  // takes the night out of the figures altogether.
  it('counts a result set by hand for its table alone, and no longer once the night is reopened', () => {
    const night = aLeagueNight([aStage('501:1', 'ab'), aStage('mickey:1', 'ab')]);
    for (const match of night.matches) award(match, 'b', 2);
    Object.assign(night, { status: 'complete', results: [] });
    expect(aggregateLeague('all', 'b', 'all', 'all')).toMatchObject([
      { totalMatchWins: 2, mickeyWins: 1, legsWon: 4, totalDarts: 0, seasonPoints: 0 },
    ]);
    expect(textOf(renderRecords())).toMatch(/Mickey Champion 1 wins B b .* Mickey Mouse matches Record book/);
    expect(v48AchievementDefs('b').every(([, , , , current]) => current === 0)).toBe(true);
    expect(textOf(vantorMatchCard(night.matches[0]!))).toMatch(/b won No saved leg visits\.$/);
    reopenRecord(night);
    expect(aggregateLeague('all', 'all', 'all', 'all')).toEqual([]);
  });

  // With one round allowed and no dart thrown at a target, both players are level, so the award at
  // the Bull is what makes `b` the winner.
  it('tells of level players that the Bull has decided', () => {
    const match = startTarget('tactics', 'a b', { maxRounds: 1 });
    state.nights[0]!.mode = 'league';
    awardAtBull(throwDarts(match, 'next next'), 'b');
    expect(textOf(vantorMatchCard(match))).toMatch(/b won Decided at the Bull/);
  });

  // Player `a` has 1 point, `b` and `c` have 4 each. Descending points give `b` and `c` by name
  // and then `a`; an unknown key makes everyone level, which leaves the order by name.
  it.each([
    [{ key: 'seasonPoints', dir: -1 }, 'bca'],
    [{ key: 'seasonPoints', dir: 1 }, 'abc'],
    [{ key: 'playerId', dir: -1 }, 'cba'],
    [{ key: 'gone', dir: -1 }, 'abc'],
  ])('is sorted by %j, then by name', (statsSort, order) => {
    state.settings.statsSort = statsSort;
    // Starts from the order c, a, b, which none of the cases expects, so an unsorted list cannot
    // pass.
    const rows = [...'cab'].map(id => ({ ...emptyLeagueStat(id), seasonPoints: id === 'a' ? 1 : 4 }));
    expect(sortedLeagueRows(rows).map(row => row.playerId)).toEqual([...order]);
  });

  // League `one` stands at what was the current season and moves along with it; `other` differs
  // from `lastSeason`, so its choice stays as it was.
  it('goes on to the next season, unless an earlier one was chosen for it', () => {
    Object.assign(state.ui, { lastSeason: '20252', leagueStatsSeason: { one: '20252', other: '20251' } });
    settle();
    expect(state.ui.leagueStatsSeason).toEqual({ one: seasonFor(today()).key, other: '20251' });
  });

  // No night of that season exists in the document, yet it must remain an option, or the select
  // would show another season than the one in force.
  it('keeps a chosen season on offer when its last night has gone', () => {
    expect(String(seasonOptions('20191'))).toContain('value="20191" selected');
  });
});

describe('records', () => {
  // Two players share the 4 and both are named. `leaderResult` finds no leader among 0 and null,
  // while the lowest performance may be 0. Were null read as 0, `d` would wrongly share that place
  // with `c`.
  it('name every holder; a rule of who competes admits 0, and null is no value', () => {
    const rows = [4, 4, 0, null].map((value, place) => ({ playerId: 'abcd'[place]!, value: value as number }));
    expect(leaderResult(rows, 'value')).toMatchObject({ value: 4, playerIds: ['a', 'b'] });
    expect(leaderResult(rows.slice(2), 'value')).toBeNull();
    expect(bestPerformance(rows, 'min')).toMatchObject({ value: 0, playerIds: ['c'] });
  });

  it('know which visits are attempts at a checkout', () => {
    // The visit is a bust, so it holds no successful checkout and the count rests on what
    // remained. The result is 0 or 1, which `filter` reads as no or yes.
    const isAttempt = (remainingBefore: number) =>
      x01Measures(withVisits([{ remainingBefore, bust: true }]), 'a').checkoutAttempts;
    // With a double to finish, 1 is impossible, 170 is the highest three-dart checkout, and 159,
    // 168 and 169 cannot be finished in three darts although they lie below it.
    expect([1, 2, 158, 159, 160, 168, 169, 170, 171].filter(isAttempt)).toEqual([2, 158, 160, 170]);
  });

  // One setting governs both the honour and the record of the same feat. With every category off,
  // the Golf average still stands above the notice that the record book is hidden.
  it('are hidden with their honours by the settings', () => {
    playCourse(aGolfGame(['a', 'b']), { a: 'inner' });
    expect(textOf(renderRecords())).toMatch(/Best Front Nine .* Lowest Front 9 27 strokes/);
    state.settings.recordVisibility = { golfFront: false };
    expect(textOf(renderRecords())).not.toMatch(/Best Front Nine|Lowest Front 9/);
    state.settings.recordVisibility = Object.fromEntries(VQ_RECORD_CHOICES.map(([key]) => [key, false]));
    expect(textOf(renderRecords())).toMatch(/Golf Average .* All Record book categories are hidden in Settings\.$/);
  });

  // The course is played first so that there is a winner, then its holes are removed. The win
  // still counts, but an average over no holes must not appear as the best one.
  it('give no Golf average of 0 to someone whose only result was typed in', () => {
    const game = aGolfGame(['a', 'b']);
    playCourse(game, { a: 'inner' });
    Object.assign(game, { vqManualHostResult: true, holeResults: [] });
    expect(textOf(renderRecords())).toContain('Golf Champion');
    expect(textOf(renderRecords())).not.toContain('Golf Average');
  });

  // The hole is removed for both players, which spoils the back nine and the full 18. What is left
  // is one front nine each.
  it('take no stretch of Golf with a hole missing', () => {
    const game = aGolfGame(['a', 'b'], '18');
    playCourse(game, { a: 'inner' });
    game.holeResults = game.holeResults.filter(hole => hole.holeKey !== '12');
    expect(golfRecordCandidates('all', 'all').map(({ metric }) => metric)).toEqual(['front', 'front']);
  });

  // Nine trebles at 2 strokes make 18 and nine inners at 3 make 27, so the game totals 45, or 22.5
  // a leg. The two values of 45 belong to `b`, for whom no hits were given: 9 holes at 5 strokes
  // in both legs.
  it('of Golf over several legs are of all its courses', () => {
    const game = aGolfGame(['a', 'b'], 'front9', { mode: 'legs', legsToWin: 2 });
    playCourse(game, { a: 'treble' });
    ops.hfAdvanceLeg(game);
    playCourse(game, { a: 'inner' });
    expect(aggregateGolf('all', 'a')).toMatchObject([
      { gamesPlayed: 1, gamesWon: 1, totalGolfScore: 18 + 27, averageGame: 22.5, bestFront: 18 },
    ]);
    expect(golfRecordCandidates('all', 'all').map(({ value }) => value)).toEqual([18, 27, 45, 45]);
    // Marks a hole of the first leg, which has moved to `legs` by now, so figures read from the
    // current leg alone would miss it.
    game.legs![0]!.holeResults[0]!.holeInOne = true;
    expect(v48AchievementDefs('a').find(([key]) => key === 'golfhio')![4]).toBe(1);
    expect(textOf(renderRecords())).toContain('Most HIO in One Game 1 HIO');
    expect(textOf(renderHistory())).toContain('1 HIO');
  });

  // Killer is measured by lives and Total Darts by disciplines won. The equal scores of 9 are
  // there to be ignored, and a player missing from `disciplineWins` counts as 0.
  it.each([
    ['party-killer', { player: { a: { lives: 2, score: 9 }, b: { lives: 0, score: 9 } } }, 'Killer'],
    ['party-total-darts', { kind: 'total-darts', disciplineWins: { a: 2 } }, 'Total Darts'],
  ])('of %s are not its score', (type, engine, label) => {
    closed(aMatch('m', { type, status: 'completed', engine: { kind: 'challenge', undoStack: [], ...engine } }));
    expect(challengeRecordGroups('all', 'all')).toMatchObject([
      { label, sessions: 2, performances: [{ value: 2 }, { value: 0 }] },
    ]);
  });

  // The engine holds just the last leg, where `a` has 15 and `b` 16. Read from there, `b` would
  // lead; the best leg of `a`, 74, is found in `legs` alone.
  it('of Half It over several legs are the best of them', () => {
    const [first, second] = [74, 15].map(score => ({ a: { score }, b: { score: 16 } }));
    const legs = [first, second].map((scores, index) => ({ id: `${index}`, number: index + 1, winnerId: 'a', scores }));
    const engine = { kind: 'challenge', undoStack: [], player: second };
    closed(Object.assign(aMatch('m', { type: 'party-half-it', status: 'completed' }), { legs, engine }));
    const [group] = challengeRecordGroups('all', 'all');
    expect(group!.performances.map(({ value }) => value)).toEqual([74, 16]);
  });

  // T20, T20 and S1 make 60 + 60 + 1 = 121; the loop then misses every dart until the game ends,
  // so the total stays there. The night has to be marked complete before the records take it up.
  it('of practice are shown until they are switched off', () => {
    const match = aGame('practice-countup', 'a');
    throwAtChallenge(match, 'T20 T20 S1 /');
    while (match.status !== 'completed') throwAtChallenge(match, '- - - /');
    state.nights[0]!.status = 'complete';
    state.ui.recordsLeague = 'all';
    expect(textOf(renderRecords())).toContain('Count Up 121 a');
    state.settings.recordVisibility = { practiceParty: false };
    expect(textOf(renderRecords())).not.toContain('Count Up');
  });
});

// Closing seven targets takes 21 marks, done in 8 darts in the first leg. The second adds 7 + 8 +
// 7 = 22 marks in 9 darts, one more than needed because the 20 is hit by a single and a treble.
// Together that makes 43 marks in 17 darts.
it('Cricket over several legs counts and shows each of them', () => {
  const match = startTarget('standard', 'a b', { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) });
  throwDarts(match, CLOSE_ALL);
  ops.hfAdvanceLeg(match);
  throwDarts(match, 'next S20 T20 T19 next next T18 T17 DB next next T16 T15 SB');
  expect(performanceCricket('all', 'a')).toMatchObject([{ variant: 'standard', marks: 43, darts: 17 }]);
  // The slice covers the count reached, the goal and the day of the unlock: 2 where 1 was asked
  // for.
  expect(
    v48AchievementDefs('a')
      .find(([key]) => key === 'cricket9')
      ?.slice(4, 7),
  ).toEqual([2, 1, '2026-02-01']);
  expect(textOf(vantorLegs(match))).toMatch(/Leg 1 a won .* a 8 darts .* Leg 2 a won .* a 9 darts/);
});

describe('achievements', () => {
  // The nights are stored with the later one first. The 121 of January must unlock the checkout
  // from 120, though the 160 of March would do as well; the one from 150 falls to March. Eleven
  // 180s out of 50 fill 22% of the bar.
  it('tell the day of the unlock, or how far there is to go', () => {
    closed(withVisits([checkout(160)]), { date: '2026-03-01' });
    closed(withVisits([checkout(121), ...Array(11).fill(scoring(180))]), { date: '2026-01-05' });
    const page = String(renderAchievements());
    expect(textOf(page)).toContain(`from 120 or more. Unlocked ${fmtDate('2026-01-05')}`);
    expect(textOf(page)).toContain(`from 150 or more. Unlocked ${fmtDate('2026-03-01')}`);
    expect(textOf(page)).toContain('LOCKED Platinum The Big Fish Checkout 170. 160 / 170');
    expect(page).toMatch(/11 \/ 50<\/p>\s*<div[^>]*><span style="width:22%"/);
  });

  // A knockout of two players is decided by one round. Nothing counts before it; afterwards both
  // have progress towards the career goals and the winner has the title too. The exact lists show
  // that the match itself adds no other key.
  it('count a tournament once it is over, and none of its matches', () => {
    const event = anEvent(2, 'knockout');
    const progress = (id: string) => v48AchievementDefs(id).flatMap(([key, , , , current]) => (current ? key : []));
    expect(progress('p1')).toEqual([]);
    decideRound(event);
    expect(progress('p1')).toEqual(['tourwin', 'career25', 'career100']);
    expect(progress('p2')).toEqual(['career25', 'career100']);
  });
});

describe('History', () => {
  // Collects the kind in front of the colon from each card's attribute, in page order, so that one
  // string tests both the filter and the sorting.
  const listed = () =>
    [...String(renderHistory()).matchAll(/data-history-detail="(\w+):/g)].map(([, kind]) => kind).join();

  // The plain Cricket filter finds both games, the no-score filter just the one with `scoringMode`
  // off. Golf is played first yet listed last, as nights go before Golf on the same day.
  it.each([
    ['all', 'casual,league,golf'],
    ['cricket-no-score', 'casual'],
    ['cricket-standard', 'casual,league'],
    ['golf', 'golf'],
    ['501', ''],
  ])('finds under %s: %s', (historyGame, kinds) => {
    const cricket = { type: 'cricket', cricketVariant: 'standard', status: 'completed' } as const;
    playCourse(aGolfGame(['a', 'b']), { a: 'inner' });
    closed(aMatch('bare', { ...cricket, scoringMode: false }), { mode: 'casual' });
    closed(aMatch('points', { ...cricket, scoringMode: true }));
    state.ui.historyGame = historyGame;
    expect(listed()).toBe(kinds);
  });

  // `b` comes second in the leg counts but won, so the order in the text must follow the winner
  // and not the record.
  it('tells a casual game by the legs of its winner, then of the other', () => {
    const matchFormat = hfFormat({ mode: 'legs', legsToWin: 2 });
    const match = aMatch('m', { matchFormat, status: 'completed', winnerId: 'b', legWins: { a: 1, b: 2 } });
    closed(match, { mode: 'casual' });
    expect(textOf(renderHistory())).toContain('Winner b Legs won b 2 · a 1');
  });

  // `settle` moves a filter that stood at the previous season on to the current one, and leaves a
  // deliberate choice or `all` alone. The last two checks choose the old season again after the
  // move: a second `settle` must respect that.
  it.each([
    ['what was the current season', { historySeason: '20252', lastSeason: '20252' }, 'casual'],
    ['what a document of an older build names', { historySeason: '20252', seasonKey: '20251' }, 'casual'],
    ['an older season that somebody chose', { historySeason: '20252', lastSeason: '20253' }, 'league'],
    ['all seasons', { historySeason: 'all' }, 'casual,league'],
  ])('shows in a new season under %s: %s', (_name, ui, kinds) => {
    closed(aMatch('old'), { date: '2025-06-01', season: seasonFor('2025-06-01') });
    closed(aMatch('new'), { mode: 'casual', date: today(), season: seasonFor(today()) });
    Object.assign(state.ui, ui);
    settle();
    expect(listed()).toBe(kinds);
    state.ui.historySeason = '20252';
    settle();
    expect(listed()).toBe('league');
  });

  // `historyOf` opens the list of one player as a visit, and the next plain opening returns to
  // everybody. A player set through the filter itself survives any number of plain openings.
  it('keeps a player in its filter, but for one whose own list was only visited', () => {
    state.ui.historyPlayer = 'a';
    const opened = (ways: Partial<UiState>) => Object.assign(state.ui, ways).historyPlayer;
    expect(opened(historyPage())).toBe('a');
    expect(opened(historyOf('b'))).toBe('b');
    expect(opened(historyPage())).toBe('all');
    state.ui.historyPlayer = 'b';
    expect(opened(historyPage())).toBe('b');
  });

  // The first `completeParts` treats the stored player as a leftover visit and lets it go. The
  // second run must not do so again, or a filter chosen since would be lost.
  it('shows everybody after an update, though a list of one player was opened last before it', () => {
    Object.assign(state.ui, { historyPlayer: 'b', lastSeason: undefined });
    completeParts(state);
    settle();
    expect(Object.assign(state.ui, historyPage()).historyPlayer).toBe('all');
    state.ui.historyPlayer = 'b';
    completeParts(state);
    expect(Object.assign(state.ui, historyPage()).historyPlayer).toBe('b');
  });

  // Each kind looks its record up in its own way, so each needs its own proof that a failed lookup
  // ends in the list.
  it.each(['league', 'casual', 'golf', 'tournament'])('shows the list when a record of kind %s is gone', kind => {
    state.ui.historyDetail = { kind, id: 'gone' };
    expect(textOf(renderHistory())).toContain('No completed games match these filters.');
  });

  // The first leg keeps no visits, the second exists in the engine alone, and the third is
  // numbered by `number` and has no visits at all. A bust leaves 40 at 40, the second visit shows
  // a dash for want of a remaining score, and the visit numbers start again at 1 in each leg.
  it('finds the visits of a leg in the engine when the leg has kept none', () => {
    const visits = [
      { score: 60, bust: true, remainingBefore: 40 },
      scoring(26, { legNumber: 2, remainingBefore: 501 }),
    ];
    const legs = [{ legNumber: 1, winnerId: 'b' }, { number: 3 }] as unknown as MatchRecord['legs'];
    expect(textOf(vantorLegs(withVisits(visits, { legs })))).toBe(
      'Leg 1 b won · 1 saved visit VIEW VISITS a Visit 1 BUST 40 → 40 ' +
        'Leg 2 1 saved visit VIEW VISITS a Visit 1 26 501 → — Leg 3 0 saved visits VIEW VISITS No visits recorded.',
    );
  });
});
