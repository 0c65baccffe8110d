/** A team night as it is played: who throws first in a game, and what the two teams have won. */
import type { MatchRecord, NightRecord } from '../../../data/records';
import { isTeamPlay, sideMembers, t65SideOf } from '../../sides/sides';
import type { BothTeams, SheetTeam } from '../records';
import { vq46Accepted } from '../stages/plans';
import { SHEET_TEAMS } from './lineup';

/** The team that won the Bull throws first. Not saved here. */
export function recordBullWinner(match: MatchRecord, team: SheetTeam): void {
  const first = <T>(things: T[], wins: (thing: T) => boolean) => [
    ...things.filter(wins),
    ...things.filter(thing => !wins(thing)),
  ];
  match.vq46BullWinner = team;
  if (isTeamPlay(match)) {
    match.sides = first(match.sides!, side => side.vq46Team === team);
    match.playerIds = sideMembers(match.sides);
    match.startingSideKey = team;
  } else {
    match.playerIds = first(match.playerIds, id => match.vq46Sheet![team].includes(id));
    match.startingPlayerId = match.playerIds[0];
    match.startPolicy = 'ordered';
  }
  match.initialTurnOrder = [...match.playerIds];
}

function winningTeam(match: MatchRecord): SheetTeam | undefined {
  if (isTeamPlay(match)) return t65SideOf(match, match.winnerSideId)?.vq46Team;
  return SHEET_TEAMS.find(team => match.vq46Sheet![team].includes(match.winnerId!));
}

/** `home` and `away` are game points, after the deduction. */
export interface SheetTotals extends BothTeams<number> {
  played: number;
  /** Completed, and not yet accepted. */
  received: number;
  penalty: BothTeams<number>;
  names: BothTeams<string>;
}

export function vq46SheetTotals(night: NightRecord): SheetTotals | null {
  const sheet = night.stagePlans?.find(plan => plan.vq46Sheet)?.vq46Sheet;
  if (!sheet) return null;
  const { penalty, names } = sheet;
  const totals = { home: 0 - penalty.home, away: 0 - penalty.away, played: 0, received: 0, penalty, names };
  for (const match of night.matches.filter(game => game.vq46Sheet && game.status === 'completed')) {
    const winner = winningTeam(match);
    if (!vq46Accepted(match)) totals.received += 1;
    else if (winner) {
      totals[winner] += match.vq46Sheet!.points;
      totals.played += 1;
    }
  }
  return totals;
}
