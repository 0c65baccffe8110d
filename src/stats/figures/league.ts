/** A league's table. Points and first places are those frozen with each night; the rest is counted from its matches. */
import { vqCreditLeagueWin, vqLeagueLegs, vqLeagueOutcome } from '../../competition/night/standings/standings';
import { nameOf, state } from '../../data/document';
import type { Id, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { stageDone } from '../../domain/nights/progress';
import { ensureStagePlans, golfGameOf, isGolfStage } from '../../domain/nights/stages/plans';
import { isTeamPlay, isX01 } from '../../domain/sides/sides';
import { x01StatsForMatch } from '../../games/x01/history/stats';
import { inRosterOrder, Rows } from './rows';
import { chosenPlayers, isChosen, leagueStatisticsNights } from './scopes';

/**
 * Adds up league nights into one row for each player, starting from the zeros set here. Each night
 * is counted in three steps that write to the same rows: attendance with its frozen points, then
 * the completed matches, then the golf stages. Averages are worked out only when all nights are
 * in, since they need the full points and darts. Sorting by the stored setting is a separate step
 * for the caller.
 */
export const emptyLeagueStat = (playerId: PlayerId) => ({
  playerId,
  nightsPlayed: 0,
  seasonPoints: 0,
  firstPlaces: 0,
  totalMatchWins: 0,
  individualMatchWins: 0,
  teamMatchWins: 0,
  stageWins: {} as Record<number, number>,
  stage1Wins: 0,
  stage2Wins: 0,
  stage3Wins: 0,
  otherStageWins: 0,
  wins301: 0,
  wins501: 0,
  wins701: 0,
  wins1001: 0,
  cricketWins: 0,
  mickeyWins: 0,
  golfWins: 0,
  legsWon: 0,
  scores100: 0,
  scores140: 0,
  scores180: 0,
  checkout60: 0,
  highestCheckout: 0,
  totalPoints: 0,
  totalDarts: 0,
  average: 0,
});
export type LeagueStatRow = ReturnType<typeof emptyLeagueStat>;

/**
 * The keys are match types as text, and golf, which creditWin is given for a golf stage. A type
 * without an entry adds to no game's count.
 */
const WINS_BY_GAME = new Map([
  ['301', 'wins301'],
  ['501', 'wins501'],
  ['701', 'wins701'],
  ['1001', 'wins1001'],
  ['cricket', 'cricketWins'],
  ['mickey', 'mickeyWins'],
  ['golf', 'golfWins'],
] as const);

function creditWin(row: LeagueStatRow, stage: number, type: string, team = false): void {
  vqCreditLeagueWin(row, stage, team);
  // The cast only satisfies the type of the map; at run time any text is looked up, and an unknown
  // one gives undefined.
  const ofGame = WINS_BY_GAME.get(String(type) as 'golf');
  if (ofGame) row[ofGame] += 1;
}

function countAttendance(row: LeagueStatRow, night: NightRecord): void {
  // A participant without a result still has the night counted, with 0 points and no first place.
  const result = night.results?.find(({ playerId }) => playerId === row.playerId);
  row.nightsPlayed += 1;
  row.seasonPoints += Number(result?.seasonPoints) || 0;
  if (result?.sharedPlacement === 1) row.firstPlaces += 1;
}

/** A member of a side has the side's win and legs, and only their own darts. */
function countMatch(row: LeagueStatRow, match: MatchRecord): void {
  const team = isTeamPlay(match);
  if (vqLeagueOutcome(match)?.winners.includes(row.playerId)) creditWin(row, match.stage, match.type, team);
  row.legsWon += vqLeagueLegs(match, row.playerId, team);
  // The win and the legs are already counted at this point, so a Cricket match, or one without an
  // engine, still brings those but no scores or darts.
  if (!match.engine || !isX01(match)) return;
  const thrown = x01StatsForMatch(match, row.playerId);
  row.scores100 += thrown.scores100;
  row.scores140 += thrown.scores140;
  row.scores180 += thrown.scores180;
  row.checkout60 += thrown.checkout60;
  row.highestCheckout = Math.max(row.highestCheckout, thrown.highestCheckout);
  row.totalPoints += thrown.points;
  row.totalDarts += thrown.darts;
}

function countNight(rows: Rows<LeagueStatRow>, night: NightRecord, playerId: PlayerId): void {
  // Attendance goes by the participants of the night, matches by their own players. Someone found
  // only in a match gets a row with 0 nights.
  for (const id of chosenPlayers(night.participantIds, playerId)) countAttendance(rows.of(id), night);
  for (const match of night.matches ?? []) {
    if (match.status !== 'completed') continue;
    for (const id of chosenPlayers(match.playerIds, playerId)) countMatch(rows.of(id), match);
  }
  for (const plan of ensureStagePlans(night)) {
    // A golf stage counts only once it is done. The winner named in the plan goes before that of
    // its game, and with neither nobody is credited.
    const winner = isGolfStage(plan) && stageDone(night, plan) && (plan.winnerId || golfGameOf(plan)?.winnerId);
    if (winner && isChosen(playerId, winner)) creditWin(rows.of(winner), plan.number, 'golf');
  }
}

/** Every game counts, whichever type is named. */
export function aggregateLeague(season: string, playerId: PlayerId, _gameType: string, leagueId: Id): LeagueStatRow[] {
  const rows = new Rows(emptyLeagueStat);
  for (const night of leagueStatisticsNights(season, leagueId)) countNight(rows, night, playerId);
  // Drops a row that has no night, no win and no darts, such as that of a player listed only in a
  // lost match without an engine.
  const played = rows.list().filter(row => row.nightsPlayed || row.totalMatchWins || row.totalDarts);
  for (const row of played) row.average = perThreeDarts(row.totalPoints, row.totalDarts);
  return inRosterOrder(played);
}

const byName = (a: LeagueStatRow, b: LeagueStatRow) => nameOf(a.playerId).localeCompare(nameOf(b.playerId));

/** Sorts in place, by the stored order. */
export function sortedLeagueRows(rows: LeagueStatRow[]): LeagueStatRow[] {
  // With nothing stored, the most season points come first.
  const { key = 'seasonPoints', dir = -1 } = state.settings.statsSort ?? {};
  // A column that holds no number, such as stageWins, counts as 0 for every row, which leaves the
  // order to the names.
  const figure = (row: LeagueStatRow) => Number(row[key as keyof LeagueStatRow]) || 0;
  // The direction turns only the chosen column. Rows that are level there run by name from A to Z
  // either way: with 12, 9 and 12 points, the two on 12 are ordered by name.
  return rows.sort((a, b) => dir * (key === 'playerId' ? byName(a, b) : figure(a) - figure(b)) || byName(a, b));
}
