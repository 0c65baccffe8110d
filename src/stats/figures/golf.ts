/** Darts Golf, where lower is better. Playoff holes count in totals and holes in one, never in a best course. */
import type { GolfGame, Id, PlayerId } from '../../data/records';
import { v44GolfFormat } from '../../games/golf/rules/courses';
import { golfTotals } from '../../games/golf/rules/scoring';
import { inRosterOrder, Rows } from './rows';
import { ALL, chosenPlayers, golfDate, recordGolfGames } from './scopes';

export interface GolfStatRow {
  playerId: PlayerId;
  gamesPlayed: number;
  gamesWon: number;
  /** Games whose result the host has typed in: they have no strokes to count. */
  gamesEntered?: number;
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

const stretchesOf = (game: GolfGame) =>
  STRETCHES.filter(({ formats }) => formats.some(format => format === v44GolfFormat(game)));

const strokesOn = ({ nines }: Stretch, totals: Record<'front' | 'back', number>) =>
  nines.map(nine => totals[nine]).reduce((sum, strokes) => sum + strokes);

function countStrokes(row: GolfStatRow, game: GolfGame): void {
  const totals = golfTotals(game, row.playerId);
  row.totalGolfScore += totals.total;
  row.averageGame = row.totalGolfScore / (row.gamesPlayed - (row.gamesEntered ?? 0));
  row.holeInOnes += totals.hio;
  for (const stretch of stretchesOf(game)) {
    row[stretch.best] = Math.min(row[stretch.best] ?? Infinity, strokesOn(stretch, totals));
  }
}

function countGame(row: GolfStatRow, game: GolfGame): void {
  row.gamesPlayed += 1;
  if (game.vqManualHostResult) row.gamesEntered = (row.gamesEntered ?? 0) + 1;
  else countStrokes(row, game);
  if (game.winnerId !== row.playerId) return;
  row.gamesWon += 1;
  if (game.playoffRequired) row.playoffWins += 1;
}

function golfRows(games: GolfGame[], playerId: PlayerId): GolfStatRow[] {
  const rows = new Rows(emptyGolfStat);
  for (const game of games) {
    for (const id of chosenPlayers(game.participantIds, playerId)) countGame(rows.of(id), game);
  }
  return rows.list();
}

export const aggregateGolf = (season: string, playerId: PlayerId): GolfStatRow[] =>
  inRosterOrder(golfRows(recordGolfGames(season, ALL), playerId));

export const golfRowsForRecords = (season: string, source: Id): GolfStatRow[] =>
  golfRows(recordGolfGames(season, source), ALL);

/** A stretch with a hole missing sets no record. */
function candidatesOf(game: GolfGame, playerId: PlayerId): RecordCandidate[] {
  const totals = golfTotals(game, playerId);
  const holes = (game.holeResults ?? []).filter(hole => hole.playerId === playerId).map(hole => Number(hole.holeKey));
  const candidate = (metric: string, value: number) => ({ metric, playerId, value, date: golfDate(game) });
  const played = stretchesOf(game)
    .filter(({ first, last }) => holes.filter(hole => hole >= first && hole <= last).length > last - first)
    .map(stretch => candidate(stretch.metric, strokesOn(stretch, totals)));
  return totals.hio ? [...played, candidate('hio', totals.hio)] : played;
}

export const golfRecordCandidates = (season: string, source: Id): RecordCandidate[] =>
  recordGolfGames(season, source).flatMap(game => (game.participantIds ?? []).flatMap(id => candidatesOf(game, id)));
