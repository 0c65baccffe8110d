/** Three seasons of random play: every figure that is shown is counted again. */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { v47RenderLeagueDetail } from '../competition/leagues/hub';
import { fmtDate, shuffled } from '../core/clock';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { NightRecord, PlayerId } from '../data/records';
import { v35PhoneRankRows } from '../domain/tournaments/seeding';
import { challengeEngine } from '../games/challenge/engine';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import '../games/cricket';
import '../games/golf';
import '../games/x01';
import { p2ProfileActivityDetail } from '../roster/profile/activity';
import { useSeed } from '../testing/games/matches';
import { textOf } from '../testing/markup';
import { useLeague } from '../testing/nights';
import {
  counts,
  golfOf,
  hasWon,
  legsOf,
  matchesOf,
  recountCricket,
  recountGolf,
  recountX01,
  sum,
} from '../testing/recount';
import { OTHER_LEAGUE_ID, playSeasons, weeks } from '../testing/seasons';
import { renderAchievements } from './achievements/page';
import { renderHistory } from './history/page';
import './index';
import { renderRecords } from './records/page';
import { challengeRecordGroups } from './records/performances';

// Plays whole seasons for two seeds and compares what the pages show with figures counted a second
// time from the stored nights and games. `leagueRow`, `awardValues`, `performances` and
// `unlockDates` do the recount; `bests` reduces it to the best value and its holders, while
// `shownAwards` and `shownRecords` read the same shape back out of the rendered markup. The tests
// share one document, filled once per seed in `beforeAll`, and set only `state.ui` before they
// render.
vi.mock('../page/toast', () => ({ toast: vi.fn() }));

/**
 * Each letter is an id. The pages print names while the recount holds ids, so the comparisons need
 * the two to read the same.
 */
const PLAYERS = [...'abcdef'];
/**
 * The 0 answers for an empty list, where `Math.max` alone would give -Infinity.
 */
const highest = (values: number[]) => Math.max(0, ...values);
/**
 * With nothing finite to compare this gives Infinity, which `bests` then drops as no value.
 */
const lowest = (values: number[]) => Math.min(...values.filter(Number.isFinite));
/**
 * Mirrors the default rule of `leaderResult`: a 0 becomes NaN and does not compete.
 */
const aboveZero = (value: number) => value || Number.NaN;
const played = (id: PlayerId, nights: NightRecord[]) => matchesOf(id, nights).map(({ match }) => match);

/**
 * Recounts one row of `aggregateLeague`. The property names have to be those of the real row,
 * since the two are compared by name.
 */
function leagueRow(id: PlayerId, nights: NightRecord[]) {
  const matches = played(id, nights);
  const x01 = recountX01(id, matches);
  const golfWins = golfOf(id, nights).filter(game => game.winnerId === id);
  // Golf games are not among the matches, so the won ones are given the same two properties,
  // `type` and `stage`; the counts by type and by stage below then cover both.
  const wins = [
    ...matches.filter(match => hasWon(match, id)),
    ...golfWins.map(game => ({ type: 'golf', stage: game.leagueStageNumber })),
  ];
  const winsAt = (type: string) => wins.filter(win => win.type === type).length;
  const results = nights.flatMap(night => night.results!.filter(row => row.playerId === id));
  // Points are 5 less the shared placement, but at least 1: first place gives 4, second 3, third
  // 2, and any lower place 1.
  return {
    playerId: id,
    nightsPlayed: results.length,
    seasonPoints: sum(results.map(row => Math.max(1, 5 - row.sharedPlacement))),
    firstPlaces: results.filter(row => row.sharedPlacement === 1).length,
    totalMatchWins: wins.length,
    stage1Wins: wins.filter(win => win.stage === 1).length,
    stage2Wins: wins.filter(win => win.stage === 2).length,
    wins301: winsAt('301'),
    wins501: winsAt('501'),
    cricketWins: winsAt('cricket'),
    golfWins: winsAt('golf'),
    legsWon: sum(matches.map(match => legsOf(match, id))),
    scores100: x01.scored(100, 139),
    scores140: x01.scored(140, 179),
    scores180: x01.scored(180),
    checkout60: x01.finishes.filter(score => score > 60).length,
    highestCheckout: highest(x01.finishes),
    totalPoints: x01.points,
    totalDarts: x01.darts,
    average: x01.average || 0,
  };
}

function scopeOf(season: string, source: string) {
  // For 'all' the season is not looked at, so a record without one passes there; a named season
  // expects each record to have its own.
  const ofSeason = ({ season: own }: { season?: { key: string } }) => season === 'all' || own!.key === season;
  // A single league takes only its nights that count for it; 'all' takes the other nights too.
  const ofSource = state.nights.filter(night => source === 'all' || (counts(night) && night.leagueId === source));
  const nights = ofSource.filter(night => night.status === 'complete' && ofSeason(night));
  // Golf is given `ofSource`, which is not yet narrowed to complete nights or to the season; the
  // season is tested on each game instead. For 'all' no nights are passed.
  return { nights, golf: (id: PlayerId) => golfOf(id, source === 'all' ? undefined : ofSource).filter(ofSeason) };
}
type Scope = ReturnType<typeof scopeOf>;

/** What a player brings to each award, by its title; where they do not compete, not a number. */
function awardValues(id: PlayerId, scope: Scope): Record<string, number> {
  // Only the league figures are limited to nights that count. The other awards below draw on all
  // nights in scope.
  const league = leagueRow(id, scope.nights.filter(counts));
  const matches = played(id, scope.nights).filter(match => match.engine);
  const [x01, cricket] = [recountX01(id, matches), recountCricket(id, matches)];
  const golf = scope.golf(id).map(game => recountGolf(id, game));
  // Goes by the start of the match type, a different route from the `challengeGameOf` that the
  // page relies on.
  const ofKind = (kind: string) => matches.filter(match => match.type.startsWith(kind));
  // These compete only above 0. Party wins leave out matches with sides, as the page credits a win
  // only to the player who is the winner, not to the members of a side.
  const counted = {
    'Points Leader': league.seasonPoints,
    'Night Champion': league.firstPlaces,
    'Match Winner': league.totalMatchWins,
    'Scoring Leader': league.average,
    '180 Leader': league.scores180,
    'Checkout Leader': league.checkout60,
    'Cricket Champion': league.cricketWins,
    'Golf Champion': golf.filter(game => game.won).length,
    'Hole-in-One Leader': sum(golf.map(game => game.aces)),
    'Playoff Champion': golf.filter(game => game.wonPlayoff).length,
    'High Checkout': highest(x01.finishes),
    'X01 Legs Leader': matches.flatMap(match => match.legs).filter(leg => leg.visits && leg.winnerId === id).length,
    '9-Mark Leader': cricket.nines,
    'Practice Regular': ofKind('practice').length,
    'Party Champion': ofKind('party').filter(match => !match.sides && hasWon(match, id)).length,
    'Versatility Award': new Set([...ofKind('practice'), ...ofKind('party')].map(match => match.type)).size,
  };
  // The titles written out here have rules of their own and skip `aboveZero`. Whoever does not
  // compete still ends up not finite: no golf games give 0 / 0, and no finished nine gives
  // Infinity from `lowest`.
  return {
    ...Object.fromEntries(Object.entries(counted).map(([title, value]) => [title, aboveZero(value)])),
    'First 9 Leader': x01.first9,
    'Finishing Leader': x01.attempts >= 3 ? (x01.finishes.length / x01.attempts) * 100 : Number.NaN,
    'Cricket MPR Leader': cricket.darts >= 9 ? (cricket.marks / cricket.darts) * 3 : Number.NaN,
    'Golf Average': sum(golf.map(game => game.total)) / golf.length,
    'Best 18': lowest(golf.map(game => game.all18)),
    'Best Front Nine': lowest(golf.map(game => game.front)),
    'Best Back Nine': lowest(golf.map(game => game.back)),
  };
}

/** Every single performance of a player, by the record that it could set. */
function performances(id: PlayerId, scope: Scope) {
  // One entry per match, not per player, so that a best reached on two days has two holders. The
  // holder is spelled as the page prints it, name, dot and date.
  const ofMatches = matchesOf(id, scope.nights).map(({ match, night }) => {
    const x01 = recountX01(id, [match]);
    const values = {
      'Highest Checkout': aboveZero(highest(x01.finishes)),
      'Best Match PPR / 3DA': x01.average,
      'Most 180s in One Match': aboveZero(x01.scored(180)),
    };
    return { holder: `${id} · ${fmtDate(night.date)}`, values };
  });
  const ofGolf = scope.golf(id).map(game => {
    const { all18, front, back, aces } = recountGolf(id, game);
    const values = {
      'Lowest 18-Hole Golf': all18,
      'Lowest Front 9': front,
      'Lowest Back 9': back,
      'Most HIO in One Game': aboveZero(aces),
    };
    return { holder: `${id} · ${fmtDate(game.date!)}`, values };
  });
  return [...ofMatches, ...ofGolf];
}

/**
 * Tested against the title alone. 'Best Match PPR / 3DA' also begins with 'Best' but is not
 * matched, so there the highest wins; a new title won by the lowest value has to fit this pattern.
 */
const LOWER_IS_BETTER = /^(Lowest|Golf Average|Best (18|Front|Back))/;

/**
 * Keeps only titles for which someone has a finite value, because the page has no card, and no row
 * with a holder, for the others either.
 */
function bests(entries: { holder: string; values: Record<string, number> }[]) {
  const titles = new Set(
    entries.flatMap(({ values }) => Object.keys(values).filter(key => Number.isFinite(values[key]))),
  );
  return Object.fromEntries(
    [...titles].map(title => {
      const all = entries.map(({ values }) => values[title]!).filter(Number.isFinite);
      const best = LOWER_IS_BETTER.test(title) ? Math.min(...all) : Math.max(...all);
      // A set, since the same player on the same day may hold the value twice and is shown once.
      const holders = new Set(entries.filter(({ values }) => values[title] === best).map(({ holder }) => holder));
      // A precision of 0.9 allows a gap of just under 0.063. A figure rounded to one decimal may
      // be off by 0.05 and passes, while a count that is wrong by 1 fails.
      return [title, { value: expect.closeTo(best, 0.9), holders: [...holders].sort() }];
    }),
  );
}

/**
 * Returns the first group of each match. The pattern needs the `g` flag, without which `matchAll`
 * throws.
 */
const pieces = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, piece]) => piece!);
/**
 * Takes the first number right after the opening tag, so a suffix such as ' × 180' in its own
 * element is not read.
 */
const shownValue = (markup: string) => Number(pieces(markup, /big-figure[^>]*>([\d.]+)/g)[0]);

function shownAwards(page: string) {
  const cards = pieces(page, /(<article class="award-card.*?<\/article>)/gs).map(card => {
    // Undoes both ways of joining names, the comma and the dot. A name that held either would be
    // split in two.
    const holders = textOf(pieces(card, /<strong>(.*?)<\/strong>/g)[0]!).split(/, | · /);
    expect(card.includes('Shared award')).toBe(holders.length > 1);
    return [pieces(card, /<h3>(.*?)<\/h3>/g)[0], { value: shownValue(card), holders: holders.sort() }];
  });
  return Object.fromEntries(cards);
}

function shownRecords(page: string) {
  // The table of practice and party records uses the same holder markup, so the page is cut before
  // its heading. The ampersand is looked for in its escaped form.
  const book = page.split('Practice &amp; Party records')[0]!;
  // Leaves out the heading row and the records that nobody holds, neither of which contains a
  // holder.
  const rows = pieces(book, /<tr[^>]*>(.*?)<\/tr>/gs).filter(row => row.includes('record-holder'));
  return Object.fromEntries(
    rows.map(row => [
      pieces(row, /<th[^>]*>(.*?)<\/th>/g)[0],
      {
        value: shownValue(row),
        holders: pieces(row, /"record-holder">(.*?)<\/div>/gs)
          .map(textOf)
          .sort(),
      },
    ]),
  );
}

function unlockDates(id: PlayerId) {
  // Nights still under way count towards unlocks; only cancelled ones do not. This is wider than
  // `scopeOf`, which asks for complete nights.
  const nights = state.nights.filter(night => night.status !== 'cancelled');
  const matches = matchesOf(id, nights).filter(({ match }) => match.engine);
  // Repeats the day of a match as often as the thing happened in it, then sorts, so index 9 is the
  // day of the tenth. Two on one day and one later give that day twice and the later day once.
  // True counts as 1 and false as 0.
  const days = (times: (entry: (typeof matches)[number]) => number | boolean) =>
    matches.flatMap(entry => Array<string>(Number(times(entry))).fill(entry.night.date)).sort();
  const maximums = days(({ match }) => recountX01(id, [match]).scored(180));
  // The first day with a finish of at least this score, or undefined when there is none.
  const checkout = (least: number) => days(({ match }) => highest(recountX01(id, [match]).finishes) >= least)[0];
  const aces = golfOf(id)
    .flatMap(game => Array<string>(recountGolf(id, game).aces).fill(game.date!))
    .sort();
  // Each match and each golf game is one activity, so index 24 is the day of the twenty-fifth.
  const activities = [...days(() => 1), ...golfOf(id).map(game => game.date)].sort();
  // Each night is recounted alone to see whether it was won. One without results is passed as an
  // empty list, because `leagueRow` reads the results unchecked.
  const firsts = nights.filter(night => counts(night) && leagueRow(id, night.results ? [night] : []).firstPlaces);
  return {
    first180: maximums[0],
    '180x10': maximums[9],
    '180x50': maximums[49],
    co100: checkout(100),
    co120: checkout(120),
    co150: checkout(150),
    co170: checkout(170),
    leaguewin: days(({ match, night }) => counts(night) && !match.sides && hasWon(match, id))[0],
    leaguenight: firsts.map(night => night.date).sort()[0],
    golfhio: aces[0],
    golfhio10: aces[9],
    cricket9: days(({ match }) => recountCricket(id, [match]).nines)[0],
    career25: activities[24],
    career100: activities[99],
  };
}

/**
 * Three periods by three sources, nine scopes in all for each seed.
 */
const SCOPES = ['all', '20261', '20263'].flatMap(season =>
  ['all', DEFAULT_LEAGUE_ID, OTHER_LEAGUE_ID].map(source => [season, source] as const),
);

describe.each([1, 2])('the seasons of seed %i', seed => {
  // Whole seasons are played here, which takes its time on a busy machine.
  beforeAll(() => {
    // The seed has to come first: the shuffle and the play after it are random, and a failure can
    // be repeated only if they start from the same seed.
    useSeed(seed);
    useLeague();
    // Nights are not always entered in the order of their days.
    playSeasons(shuffled(weeks(50)));
  }, 60_000);

  it.each(SCOPES)('have a table, awards and records that agree with the recount: %s, %s', (season, source) => {
    const scope = scopeOf(season, source);
    // Players without a night in scope have no row. The comparison goes by position, so the
    // remaining rows must also come in the order of `PLAYERS`.
    const table = PLAYERS.map(id => leagueRow(id, scope.nights.filter(counts))).filter(row => row.nightsPlayed);
    expect(ops.aggregateLeague(season, 'all', 'all', source)).toMatchObject(table);
    // Asking for each player singly and joining the answers must give the same table as asking for
    // all at once.
    expect(table.flatMap(row => ops.aggregateLeague(season, row.playerId, 'all', source))).toMatchObject(table);

    // Sets what the two choosers would set; `renderRecords` takes its scope from here.
    Object.assign(state.ui, { recordsSeason: season, recordsLeague: source });
    const page = String(renderRecords());
    // Works both ways: a card that the recount does not expect fails just as a missing one does.
    expect(shownAwards(page)).toEqual(bests(PLAYERS.map(id => ({ holder: id, values: awardValues(id, scope) }))));
    expect(shownRecords(page)).toEqual(bests(PLAYERS.flatMap(id => performances(id, scope))));

    // Relays are left out because `challengeResult` gives no value to their members.
    const scores = scope.nights
      .flatMap(night => night.matches)
      .filter(match => match.engine?.kind === 'challenge' && !match.sides)
      .flatMap(match => match.playerIds.map(id => `${id} ${challengeEngine(match).player[id]!.score}`));
    const recorded = challengeRecordGroups(season, source).flatMap(group => group.performances);
    // Both sides are sorted as text, so the grouping by game plays no part, while a result
    // recorded twice would still show.
    expect(recorded.map(({ playerId, value }) => `${playerId} ${value}`).sort()).toEqual(scores.sort());
  });

  it.each(PLAYERS)('give %s the unlock dates and the career of the recount', id => {
    // Takes the key and the seventh element, the date. A null becomes undefined, which `toEqual`
    // treats like an absent key, so a locked achievement agrees with a recount that found no day.
    const unlocked = ops.v48AchievementDefs(id).map(([key, , , , , , date]) => [key, date ?? undefined]);
    expect(Object.fromEntries(unlocked)).toEqual(unlockDates(id));

    const matches = played(
      id,
      state.nights.filter(night => night.status !== 'cancelled'),
    );
    const [x01, cricket] = [recountX01(id, matches), recountCricket(id, matches)];
    const mpr = ((cricket.marks / cricket.darts) * 3).toFixed(2);
    // The figures must follow one another in the text in just this order and with this rounding,
    // one decimal for the average and two for the marks.
    expect(textOf(p2ProfileActivityDetail(id, 'career'))).toContain(
      `average ${x01.average.toFixed(1)} 180s ${x01.scored(180)} Highest checkout ${highest(x01.finishes)} Cricket MPR ${mpr} Golf rounds ${golfOf(id).length}`,
    );
  });

  it('seed a tournament by season points', () => {
    const points = PLAYERS.map(id => leagueRow(id, scopeOf('all', 'all').nights.filter(counts)).seasonPoints);
    // Only the points are compared, highest first, so the order among players with equal points is
    // left open. The slice of six matches the number of `PLAYERS`.
    expect(
      v35PhoneRankRows()
        .slice(0, 6)
        .map(row => row.points),
    ).toEqual(points.sort((a, b) => b - a));
  });

  it('open every finished record from History, and no page changes the document', () => {
    state.ui.historySeason = 'all';
    state.ui.historyDetail = null;
    // Taken after the two settings above, since `state.ui` is part of what is compared at the end.
    const before = JSON.stringify(state);
    const list = String(renderHistory());
    // Each link reads as kind, colon, id; an id with a colon of its own would be cut short.
    const links = pieces(list, /data-history-detail="(.*?)"/g).map(link => link.split(':') as [string, string]);
    // A golf game that belongs to a league night is not expected as an entry of its own. The
    // newest come first, and on the same day nights stay ahead of golf games, because the sort is
    // stable.
    const finished = [...state.nights, ...state.golfGames.filter(game => !game.leagueNightId)]
      .filter(record => record.status === 'complete')
      .sort((a, b) => b.date!.localeCompare(a.date!));
    expect(links.map(([, id]) => id)).toEqual(finished.map(record => record.id));

    const pages = [list, renderRecords(), renderAchievements(), ...state.leagues.map(v47RenderLeagueDetail)].map(
      String,
    );
    for (const [kind, id] of links) {
      state.ui.historyDetail = { kind, id };
      const detail = String(renderHistory());
      // Anything but a league night has no matches here, so its detail is expected to show no
      // visits at all.
      const matches = state.nights.find(night => kind === 'league' && night.id === id)?.matches ?? [];
      const visits = matches.flatMap(match => (match.engine?.visits ?? []) as unknown[]);
      expect(detail).toContain(kind === 'golf' ? 'reopen-golf' : 'reopen-night');
      // Each stored visit must appear once in the detail, neither dropped nor doubled.
      expect(pieces(detail, /"note">(Visit) \d/g)).toHaveLength(visits.length);
      pages.push(detail);
    }
    // Put back to what it was when `before` was taken; otherwise the last opened detail would
    // count as a change.
    state.ui.historyDetail = null;
    // Searches the text of all collected pages for values that leaked from failed sums or missing
    // fields. The up to 60 characters in front show in a failure where it happened.
    expect(pages.join().match(/.{0,60}(NaN|undefined|Infinity|Invalid Date)/)?.[0]).toBeUndefined();
    // Compared as a boolean, so a failure does not print two copies of the whole document.
    expect(JSON.stringify(state) === before).toBe(true);
  });
});
