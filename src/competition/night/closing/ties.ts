/** Players with equal wins share their place and its points; a tie-break only says who is shown first. */
import type { NightRecord, PlayerId } from '../../../data/records';
import { save } from '../../../data/save';
import type { StandingsRow, TieBreak, TieGroup } from '../../../domain/nights/records';
import { liveStandings } from '../standings/standings';

const UNBROKEN: TieBreak = {
  winnerId: null,
  selectedGame: null,
  gameChooserId: null,
  starterChooserId: null,
  startingPlayerId: null,
  notes: '',
};

/** The lowest tied place first. */
function tieGroupsFor(rows: readonly StandingsRow[]): TieGroup[] {
  const totals = [...new Set(rows.map(row => row.totalMatchWins))].sort((a, b) => a - b);
  return totals
    .map(wins => rows.filter(row => row.totalMatchWins === wins))
    .filter(tied => tied.length > 1)
    .map((tied, index) => ({
      id: `tie_${index}`,
      sharedPlacement: tied[0]!.sharedPlacement,
      playerIds: tied.map(row => row.playerId),
      ...UNBROKEN,
    }));
}

/** What was recorded for a place holds as long as everyone it names is still tied there. */
function withRecorded(group: TieGroup, earlier: readonly TieGroup[]): TieGroup {
  const old = earlier.find(({ sharedPlacement }) => sharedPlacement === group.sharedPlacement);
  if (!old) return group;
  const named = [old.winnerId, old.gameChooserId, old.starterChooserId, old.startingPlayerId];
  return named.every(id => !id || group.playerIds.includes(id))
    ? { ...old, id: group.id, playerIds: group.playerIds }
    : group;
}

/** Answers the rows that the groups were made from. Not saved here. */
export function ensureTieGroups(night: NightRecord): StandingsRow[] {
  const rows = liveStandings(night);
  night.displayOrder ??= [...(night.participantIds ?? [])];
  night.tieGroups = tieGroupsFor(rows).map(group => withRecorded(group, night.tieGroups ?? []));
  return rows;
}

/** The group keeps its positions in the display order; the player takes the first of them. */
export function moveTieFirst(night: NightRecord, group: TieGroup, playerId: PlayerId): void {
  if (!group.playerIds.includes(playerId)) return;
  const order = [...new Set([...(night.displayOrder ?? night.participantIds ?? []), ...group.playerIds])];
  const tied = [playerId, ...order.filter(id => id !== playerId && group.playerIds.includes(id))];
  night.displayOrder = order.map(id => (group.playerIds.includes(id) ? tied.shift()! : id));
  save();
}
