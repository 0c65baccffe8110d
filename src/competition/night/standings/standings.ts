/** The standings of a night, counted from its matches whenever they are asked for. Only wins rank. */
import { listOf } from '../../../core/json';
import type { MatchRecord, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { countedLegs } from '../../../domain/match/lifecycle';
import type { ByHand } from '../../../domain/match/result/shared';
import { stageDone } from '../../../domain/nights/progress';
import type { StandingsRow } from '../../../domain/nights/records';
import { seasonPointsFor } from '../../../domain/nights/season-points';
import { ensureStagePlans, golfGameOf, isGolfStage } from '../../../domain/nights/stages/plans';
import { type Contested, getSideForPlayer, isTeamPlay, isX01, t65SideOf } from '../../../domain/sides/sides';
import { x01StatsForMatch } from '../../../games/x01/history/stats';

/** A match, or a Golf stage in the shape of one. */
export type LeagueGame = Partial<
  Pick<MatchRecord, 'playerIds' | 'participantIds' | 'legWins' | 'matchFormat' | 'bestOf' | 'winnerId' | ByHand>
> &
  Contested & {
    stage: number;
    /**
     * Matches end as 'completed' and Golf games as 'complete', and both reach the count unchanged.
     */
    status: string;
  };

export interface LeagueOutcome {
  ids: PlayerId[];
  /** Every member of a winning side. */
  winners: PlayerId[];
  team: boolean;
}

const playersOf = (game: LeagueGame): PlayerId[] => game.playerIds ?? game.participantIds ?? [];
/**
 * A game without a venue id never waits for confirmation; one with an id does until the venue has
 * completed it too.
 */
const isUnconfirmed = (game: LeagueGame) => Boolean(game.venueCanonicalId) && game.venueStatus !== 'completed';

/** Null for a game that does not count. */
export function vqLeagueOutcome(game: LeagueGame): LeagueOutcome | null {
  if (!['completed', 'complete'].includes(game.status) || isUnconfirmed(game)) return null;
  const ids = playersOf(game);
  const team = isTeamPlay(game);
  // A team's win goes to each member of the side. In singles the winner may be missing here, which
  // the next check catches.
  const winners = team ? listOf<PlayerId>(t65SideOf(game, game.winnerSideId)?.playerIds) : [game.winnerId!];
  // Winners have to be among the players, so a finished game with winner null gives [null] and
  // does not count. The length is tested as well, because `every` is true for an empty list.
  return winners.length && winners.every(id => ids.includes(id)) ? { ids, winners, team } : null;
}

function golfAsGame(plan: StagePlan): LeagueGame {
  const game = golfGameOf(plan);
  const stage = { stage: plan.number, type: 'golf' };
  // A finished Golf stage may have no game of its own; the winner noted in its plan then counts,
  // and no venue has to confirm it.
  if (!game) return { ...stage, playerIds: plan.participantIds, status: 'completed', winnerId: plan.winnerId };
  const { participantIds, status, winnerId, venueCanonicalId, venueStatus } = game;
  return { ...stage, playerIds: participantIds, status, winnerId, venueCanonicalId, venueStatus };
}

/**
 * Golf joins only when its stage is done, whereas matches are listed in any state and sorted out
 * later. `liveStandings` hands in the plans it already has.
 */
const vqLeagueGames = (night: NightRecord, plans = ensureStagePlans(night)): LeagueGame[] => [
  ...(night.matches ?? []),
  ...plans.filter(plan => isGolfStage(plan) && stageDone(night, plan)).map(golfAsGame),
];

export const resultsRecorded = (night: NightRecord): number => vqLeagueGames(night).filter(vqLeagueOutcome).length;

/** Of a member of a side, the side's. */
export const vqLeagueLegs = (game: LeagueGame, playerId: PlayerId, team: boolean): number =>
  Number(countedLegs(game)[(team && getSideForPlayer(game, playerId)?.id) || playerId]) || 0;

const FIRST_STAGES = ['stage1Wins', 'stage2Wins', 'stage3Wins'] as const;
type WinCounts = Pick<
  StandingsRow,
  | 'stageWins'
  | 'otherStageWins'
  | 'totalMatchWins'
  | 'teamMatchWins'
  | 'individualMatchWins'
  | (typeof FIRST_STAGES)[number]
>;

export function vqCreditLeagueWin(row: WinCounts, stage: number, team: boolean): void {
  // Stage 2 reads index 1 and credits `stage2Wins`; stage 5 has no field of its own and goes to
  // `otherStageWins`. `stageWins` counts every stage under its number.
  const ofStage = FIRST_STAGES[stage - 1] ?? 'otherStageWins';
  row.totalMatchWins += 1;
  row[team ? 'teamMatchWins' : 'individualMatchWins'] += 1;
  row.stageWins[stage] = (row.stageWins[stage] ?? 0) + 1;
  row[ofStage] = (row[ofStage] ?? 0) + 1;
}

const emptyRow = (playerId: PlayerId, seat: number): StandingsRow => ({
  playerId,
  seat,
  stageWins: {},
  stage1Wins: 0,
  stage2Wins: 0,
  stage3Wins: 0,
  totalMatchWins: 0,
  individualMatchWins: 0,
  teamMatchWins: 0,
  matchesPlayed: 0,
  losses: 0,
  legsWon: 0,
  legsAgainst: 0,
  legDifference: 0,
  individualLegsWon: 0,
  teamLegsWon: 0,
  scores100: 0,
  scores140: 0,
  scores180: 0,
  checkout60: 0,
  sharedPlacement: 0,
  seasonPoints: 0,
  tied: false,
});

/** Legs and high scores count from the first dart on; wins and losses once the game does. */
function countGame(row: StandingsRow, game: LeagueGame, outcome: LeagueOutcome | null): void {
  const team = isTeamPlay(game);
  const legs = vqLeagueLegs(game, row.playerId, team);
  // Everything won in the game less the player's own is what was won against them, however many
  // competitors there are. At 3 legs to 2 the winner gets 3 for and 2 against.
  const allLegs = Object.values(countedLegs(game)).reduce((sum, won) => sum + (Number(won) || 0), 0);
  row.legsWon += legs;
  row.legsAgainst += allLegs - legs;
  row.legDifference = row.legsWon - row.legsAgainst;
  row[team ? 'teamLegsWon' : 'individualLegsWon'] += legs;
  // A game without an outcome is not counted as played, so it can never turn into a loss.
  if (outcome) {
    row.matchesPlayed += 1;
    if (outcome.winners.includes(row.playerId)) vqCreditLeagueWin(row, game.stage, team);
    else row.losses += 1;
  }
  // Scores come from the recorded throws, so an X01 game without an engine adds legs and wins but
  // no high scores.
  if (game.engine && isX01(game)) {
    const stats = x01StatsForMatch(game as MatchRecord, row.playerId);
    for (const count of ['scores100', 'scores140', 'scores180', 'checkout60'] as const) row[count] += stats[count];
  }
}

/** Equal wins share a place. Among them the display order holds; whoever is missing from it comes last. */
function ranked(rows: StandingsRow[], night: NightRecord): StandingsRow[] {
  // All players are appended and `indexOf` finds the first entry, so repeats do no harm. Display
  // order ['c'] with rows a, b and c gives c, a, b, c, and level players come out as c, a, b.
  const order = [...(night.displayOrder ?? []), ...rows.map(row => row.playerId)];
  const sorted = rows.sort(
    (a, b) => b.totalMatchWins - a.totalMatchWins || order.indexOf(a.playerId) - order.indexOf(b.playerId),
  );
  for (const row of sorted) {
    // The rows are sorted by now, so the first of the equals gives the place for all of them. Wins
    // of 3, 2, 2 and 1 become places 1, 2, 2 and 4.
    const equal = sorted.filter(other => other.totalMatchWins === row.totalMatchWins);
    const ahead = sorted.indexOf(equal[0]!);
    row.sharedPlacement = ahead + 1;
    // Only an explicit false takes the night out of the season; a night that says nothing counts.
    row.seasonPoints = night.countsForSeason === false ? 0 : seasonPointsFor(row.sharedPlacement);
    row.tied = equal.length > 1;
  }
  return sorted;
}

export function liveStandings(night: NightRecord): StandingsRow[] {
  const plans = ensureStagePlans(night);
  // Somebody who is only in a stage gets a row too. The set drops repeats and keeps the first
  // position, which becomes the seat.
  const players = new Set([...(night.participantIds ?? []), ...plans.flatMap(plan => plan.participantIds ?? [])]);
  const rows = new Map([...players].map((id, seat) => [id, emptyRow(id, seat)]));
  for (const game of vqLeagueGames(night, plans)) {
    // The outcome of such a game is null already, but `countGame` would still add its legs and
    // high scores, so it is passed over entirely.
    if (isUnconfirmed(game)) continue;
    const outcome = vqLeagueOutcome(game);
    for (const id of playersOf(game)) {
      const row = rows.get(id);
      // A player of a game who is neither in the night nor in a stage has no row and is skipped.
      if (row) countGame(row, game, outcome);
    }
  }
  return ranked([...rows.values()], night);
}
