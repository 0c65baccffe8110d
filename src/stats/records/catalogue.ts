/** Every award and record, in the order in which they are shown. */
import type { GolfStatRow } from '../figures/golf';
import type { LeagueStatRow } from '../figures/league';
import type { ValueFormat } from '../parts';
import type { Direction } from './best';
import type { ActivityRow, CricketHonourRow, X01HonourRow } from './honour-rows';

/**
 * Holds the awards and records as data: what to read, which end wins, who competes and what to
 * print. Each award list is typed by the rows it is ranked on, so `field` can name only what such
 * a row has. `cards` in awards.ts walks the award lists and `recordBook` walks `RECORD_BOOK`, both
 * in array order. The notes and rules are display text; a limit they mention holds only through
 * `eligible` or through how the figure is counted.
 */
export interface Award<Row> extends ValueFormat {
  title: string;
  field: keyof Row;
  direction?: Direction;
  /** Who competes; without it, everyone with a value above 0. */
  eligible?(row: Row): boolean;
  /** The kind of record whose setting hides this award too. */
  shownWith?: string;
  note: string;
}

/**
 * Ranked on the rows of `aggregateLeague`. All but the average are counts or sums, for which the
 * above-0 default is enough.
 */
export const LEAGUE_LEADERS: Award<LeagueStatRow>[] = [
  {
    title: 'Points Leader',
    field: 'seasonPoints',
    suffix: ' pts',
    note: 'Placement points from completed league nights',
  },
  {
    title: 'Night Champion',
    field: 'firstPlaces',
    suffix: ' wins',
    note: 'Shared first places count',
  },
  {
    title: 'Match Winner',
    field: 'totalMatchWins',
    suffix: ' wins',
    note: 'Wins across every completed league stage',
  },
  {
    title: 'Scoring Leader',
    field: 'average',
    // Having thrown is what counts, not the average: a player with 9 darts and no points competes
    // with 0.0, which the default rule would refuse.
    eligible: row => row.totalDarts > 0,
    decimals: 1,
    suffix: ' PPR',
    note: 'All recorded X01 darts; no minimum-visit rule',
  },
  {
    title: '180 Leader',
    field: 'scores180',
    suffix: ' × 180',
    note: 'Non-bust visits only',
  },
  {
    title: 'Checkout Leader',
    field: 'checkout60',
    suffix: ' checkouts',
    note: 'Finishes that began above 60',
  },
  {
    title: 'Cricket Champion',
    field: 'cricketWins',
    suffix: ' wins',
    note: 'Completed Cricket matches',
  },
  {
    title: 'Mickey Champion',
    field: 'mickeyWins',
    suffix: ' wins',
    note: 'Completed Mickey Mouse matches',
  },
];

export const GOLF_LEADERS: Award<GolfStatRow>[] = [
  {
    title: 'Golf Champion',
    field: 'gamesWon',
    suffix: ' wins',
    note: 'Lowest final total wins each game',
  },
  {
    title: 'Best 18',
    field: 'best18',
    direction: 'min',
    // The lowest wins here, so a missing total must not pass as 0, which would beat any real
    // round.
    eligible: row => row.best18 !== null,
    suffix: ' strokes',
    note: 'Lowest completed 18-hole total',
  },
  {
    title: 'Hole-in-One Leader',
    field: 'holeInOnes',
    suffix: ' HIO',
    note: 'First-dart target doubles only',
  },
  {
    title: 'Playoff Champion',
    field: 'playoffWins',
    suffix: ' wins',
    note: 'Won after an 18-hole tie',
  },
];

export const X01_HONOURS: Award<X01HonourRow>[] = [
  {
    title: 'First 9 Leader',
    field: 'first9',
    // Darts are summed over the matches in scope before this test. Without it, three darts for 180
    // points would lead with 180.0; nine darts are enough, eight are not.
    eligible: row => row.first9Darts >= 9,
    decimals: 1,
    suffix: ' PPR',
    note: 'Best opening-nine average across recorded X01 legs',
  },
  {
    title: 'Finishing Leader',
    field: 'checkoutPct',
    // Two finishes from two attempts, 100 %, do not compete; three from six, 50 %, do.
    eligible: row => row.checkoutAttempts >= 3,
    decimals: 1,
    suffix: '%',
    note: 'Checkout visits converted; minimum three finish visits',
  },
  {
    title: 'High Checkout',
    field: 'highestCheckout',
    shownWith: 'highestCheckout',
    note: 'Highest successful X01 checkout',
  },
  {
    title: 'X01 Legs Leader',
    field: 'legsWon',
    suffix: ' legs',
    note: 'Total recorded X01 legs won',
  },
];

export const CRICKET_HONOURS: Award<CricketHonourRow>[] = [
  {
    title: 'Cricket MPR Leader',
    field: 'mpr',
    eligible: row => row.darts >= 9,
    decimals: 2,
    note: 'Marks per round; minimum nine darts',
  },
  {
    title: '9-Mark Leader',
    field: 'nineMarkTurns',
    suffix: ' turns',
    note: 'Perfect nine-mark Cricket turns',
  },
];

export const ACTIVITY_HONOURS: Award<ActivityRow>[] = [
  {
    title: 'Practice Regular',
    field: 'practiceSessions',
    suffix: ' sessions',
    note: 'Most completed Practice sessions',
  },
  {
    title: 'Party Champion',
    field: 'partyWins',
    suffix: ' wins',
    note: 'Most completed Party-game wins',
  },
  {
    title: 'Versatility Award',
    field: 'versatility',
    suffix: ' games',
    note: 'Most different Practice/Party formats played',
  },
];

/**
 * All three are won by the lowest value, so each states its own `eligible` in place of the above-0
 * default.
 */
export const GOLF_HONOURS: Award<GolfStatRow>[] = [
  {
    title: 'Golf Average',
    field: 'averageGame',
    direction: 'min',
    // A row without any golf score is kept out, since an average of 0 would otherwise win as the
    // lowest.
    eligible: row => row.totalGolfScore > 0,
    decimals: 1,
    note: 'Lowest average completed 18-hole total',
  },
  {
    title: 'Best Front Nine',
    field: 'bestFront',
    direction: 'min',
    // Null marks a player without a front nine to rank. Switching off `golfFront` in the settings
    // hides this award together with the record of that key.
    eligible: row => row.bestFront !== null,
    shownWith: 'golfFront',
    suffix: ' strokes',
    note: 'Lowest recorded front nine',
  },
  {
    title: 'Best Back Nine',
    field: 'bestBack',
    direction: 'min',
    eligible: row => row.bestBack !== null,
    shownWith: 'golfBack',
    suffix: ' strokes',
    note: 'Lowest recorded back nine',
  },
];

export interface BookRecord extends ValueFormat {
  /** Its setting. */
  key: string;
  label: string;
  /**
   * Has to equal the `metric` of the candidates letter for letter; a name that none carries raises
   * no error and leaves the row at 'No record yet'.
   */
  metric: string;
  direction?: Direction;
  rule: string;
}

/**
 * The keys are those of `VQ_RECORD_CHOICES`, less `practiceParty`, which governs a table of its
 * own.
 */
export const RECORD_BOOK: BookRecord[] = [
  {
    key: 'highestCheckout',
    label: 'Highest Checkout',
    metric: 'checkout',
    rule: 'Highest successful X01 finish',
  },
  {
    key: 'bestPpr',
    label: 'Best Match PPR / 3DA',
    metric: 'average',
    decimals: 1,
    rule: 'Points per three darts in one match',
  },
  {
    key: 'most180',
    label: 'Most 180s in One Match',
    metric: '180s',
    rule: 'Non-bust 180 visits',
  },
  {
    key: 'golf18',
    label: 'Lowest 18-Hole Golf',
    metric: '18',
    direction: 'min',
    suffix: ' strokes',
    rule: 'Front 9 + Back 9; playoff excluded',
  },
  {
    key: 'golfFront',
    label: 'Lowest Front 9',
    metric: 'front',
    direction: 'min',
    suffix: ' strokes',
    rule: 'Completed holes 1–9',
  },
  {
    key: 'golfBack',
    label: 'Lowest Back 9',
    metric: 'back',
    direction: 'min',
    suffix: ' strokes',
    rule: 'Completed holes 10–18',
  },
  {
    key: 'golfHio',
    label: 'Most HIO in One Game',
    metric: 'hio',
    suffix: ' HIO',
    rule: 'First-dart doubles',
  },
];
