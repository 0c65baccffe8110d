/** Darts Golf, where lower is better. Playoff holes count in totals and holes in one, never in a best course. */
import { recordsIn } from '../../core/json';
import type { GolfGame, Id, PlayerId } from '../../data/records';
import type { GolfHoleResult, GolfLegRecord } from '../../games/golf/record';
import { v44GolfFormat } from '../../games/golf/rules/courses';
import { golfTotals } from '../../games/golf/rules/scoring';
import { inRosterOrder } from './rows';
import { ALL, chosenPlayers, golfDate, recordGolfGames } from './scopes';

/**
 * Turns golf games into two things: a row of totals and bests for each player, and single
 * performances that may stand as records. Both ways first split a game into its courses, take the
 * strokes of a player on each from golfTotals, and ask the table of stretches which parts of the
 * course count. They part after that: rows keep adding to and lowering one object, while
 * candidates stay separate, each with the date of its game.
 */
export interface GolfStatRow {
  playerId: PlayerId;
  gamesPlayed: number;
  gamesWon: number;
  totalGolfScore: number;
  averageGame: number;
  /** These three are null until such a course has been played. */
  best18: number | null;
  bestFront: number | null;
  bestBack: number | null;
  holeInOnes: number;
  playoffWins: number;
}

/** What one player did in one match or game. */
export interface RecordCandidate {
  metric: string;
  playerId: PlayerId;
  value: number;
  date: string;
}

const emptyGolfStat = (playerId: PlayerId): GolfStatRow => ({
  playerId,
  gamesPlayed: 0,
  gamesWon: 0,
  totalGolfScore: 0,
  averageGame: 0,
  best18: null,
  bestFront: null,
  bestBack: null,
  holeInOnes: 0,
  playoffWins: 0,
});

/** The stretches of a course on which a best can be set, and the formats that hold each. */
const STRETCHES = [
  { metric: '18', best: 'best18', formats: ['18'], first: 1, last: 18, nines: ['front', 'back'] },
  { metric: 'front', best: 'bestFront', formats: ['18', 'front9'], first: 1, last: 9, nines: ['front'] },
  { metric: 'back', best: 'bestBack', formats: ['18', 'back9'], first: 10, last: 18, nines: ['back'] },
] as const;
type Stretch = (typeof STRETCHES)[number];

/**
 * A course of 18 holes can set all three bests, a front9 or back9 course only its own. Any other
 * format sets none.
 */
const stretchesOf = (game: GolfGame) =>
  STRETCHES.filter(({ formats }) => formats.some(format => format === v44GolfFormat(game)));

/**
 * The sum has no starting value, so a stretch must name at least one nine. For the full course, 40
 * on the front and 42 on the back give 82.
 */
const strokesOn = ({ nines }: Stretch, totals: Record<'front' | 'back', number>) =>
  nines.map(nine => totals[nine]).reduce((sum, strokes) => sum + strokes);

/** Each leg is a course of its own, and the game holds the last. A result that the host has typed in has none. */
export function golfCourses(game: GolfGame): GolfGame[] {
  if (game.vqManualHostResult) return [];
  // The leg that the engine is on is left out, because the game itself is added below as that leg;
  // otherwise its strokes would count twice. With legs 1, 2 and 3 stored and the engine on 3, the
  // result is 1, 2 and the game. Without an engine the game is taken to be leg 1.
  const earlier = recordsIn<GolfLegRecord>(game.legs).filter(leg => leg.number !== (game.engine?.legNumber ?? 1));
  return [
    ...earlier.map(({ holeResults }) => ({ ...game, holeResults: recordsIn<GolfHoleResult>(holeResults) })),
    game,
  ];
}

/**
 * Changes the row in place, so it must run exactly once for each course.
 */
function countStrokes(row: GolfStatRow, course: GolfGame): void {
  const totals = golfTotals(course, row.playerId);
  row.totalGolfScore += totals.total;
  row.holeInOnes += totals.hio;
  for (const stretch of stretchesOf(course)) {
    // Infinity lets the first course replace null. Math.min would take null as 0, and no score
    // could ever get below that.
    row[stretch.best] = Math.min(row[stretch.best] ?? Infinity, strokesOn(stretch, totals));
  }
}

/**
 * The average is for each course, not each game: two games, one of them with two legs, and 240
 * strokes in all give 80. A game whose result was typed in counts as played, and as won, but adds
 * no course. With no courses at all the average is 0.
 */
function golfRow(playerId: PlayerId, games: GolfGame[]): GolfStatRow {
  const row = emptyGolfStat(playerId);
  const won = games.filter(game => game.winnerId === playerId);
  const courses = games.flatMap(golfCourses);
  for (const course of courses) countStrokes(row, course);
  return {
    ...row,
    gamesPlayed: games.length,
    gamesWon: won.length,
    averageGame: courses.length && row.totalGolfScore / courses.length,
    playoffWins: won.filter(game => game.playoffRequired).length,
  };
}

function golfRows(games: GolfGame[], playerId: PlayerId): GolfStatRow[] {
  // The set gives a player one row, however many of the games they took part in.
  const players = new Set(games.flatMap(game => chosenPlayers(game.participantIds, playerId)));
  const gamesOf = (id: PlayerId) => games.filter(game => game.participantIds?.includes(id));
  return [...players].map(id => golfRow(id, gamesOf(id)));
}

export const aggregateGolf = (season: string, playerId: PlayerId): GolfStatRow[] =>
  inRosterOrder(golfRows(recordGolfGames(season, ALL), playerId));

/**
 * Unlike aggregateGolf, this keeps to one source, takes in every player and leaves the rows in the
 * order in which the players were found.
 */
export const golfRowsForRecords = (season: string, source: Id): GolfStatRow[] =>
  golfRows(recordGolfGames(season, source), ALL);

/** A stretch with a hole missing sets no record. */
function playedStretches(course: GolfGame, playerId: PlayerId): Stretch[] {
  // A key that is not a number becomes NaN, which lies within no stretch.
  const holes = (course.holeResults ?? []).filter(hole => hole.playerId === playerId).map(hole => Number(hole.holeKey));
  // The difference is one less than the number of holes: for the front, 9 - 1 is 8, so more than 8
  // results are needed, which is all nine.
  return stretchesOf(course).filter(
    ({ first, last }) => holes.filter(hole => hole >= first && hole <= last).length > last - first,
  );
}

function candidatesOf(game: GolfGame, playerId: PlayerId): RecordCandidate[] {
  const candidate = (metric: string, value: number) => ({ metric, playerId, value, date: golfDate(game) });
  const courses = golfCourses(game).map(course => ({ course, totals: golfTotals(course, playerId) }));
  const strokes = courses.flatMap(({ course, totals }) =>
    playedStretches(course, playerId).map(stretch => candidate(stretch.metric, strokesOn(stretch, totals))),
  );
  // Aces are added up over all legs of the game: one in the first and two in the second make a
  // single candidate of 3. A game without any offers none.
  const aces = courses.reduce((sum, { totals }) => sum + totals.hio, 0);
  return aces ? [...strokes, candidate('hio', aces)] : strokes;
}

export const golfRecordCandidates = (season: string, source: Id): RecordCandidate[] =>
  recordGolfGames(season, source).flatMap(game => (game.participantIds ?? []).flatMap(id => candidatesOf(game, id)));
