/** The places of a game that is over, worked out whenever they are shown. */
import { isRecord } from '../../../core/json';
import type { CompetitorId, Id, MatchRecord, PlayerId } from '../../../data/records';
import { isSingleLeg } from '../../match-format';
import { isTeamPlay } from '../../sides/sides';
import { vqFinishAllEnabled } from './placements';

export interface PlacementRow {
  /** Of a player, or of a side. */
  id: CompetitorId;
  place: number;
  tied: boolean;
  team?: true;
}

/** What the practice and party games tell about their players. */
export const challengeRules = {
  /** The number by which players are ranked. */
  ranking: (_match: MatchRecord, _playerId: PlayerId): number => 0,
};

export function vqOrdinal(place: number): string {
  const teen = Math.floor((place % 100) / 10) === 1;
  return `${place}${(!teen && ['', 'st', 'nd', 'rd'][place % 10]) || 'th'}`;
}

/** The place of a player who has finished before the others. */
export const placeOf = ({ engine }: MatchRecord, playerId: PlayerId): string =>
  vqOrdinal((engine?.completedOrder ?? []).indexOf(playerId) + 1);

/** The best first, a given winner before all; equal scores share a place. */
export function vqRankedRows(
  ids: readonly PlayerId[],
  scoreOf: (id: PlayerId) => number,
  winner: PlayerId | null = null,
): PlacementRow[] {
  const order = [...ids].sort((a, b) => Number(b === winner) - Number(a === winner) || scoreOf(b) - scoreOf(a));
  return order.map(id => {
    if (id === winner) return { id, place: 1, tied: false };
    const equal = order.filter(other => other !== winner && scoreOf(other) === scoreOf(id));
    return { id, place: order.indexOf(equal[0]!) + 1, tied: equal.length > 1 };
  });
}

const inOrder = (ids: readonly PlayerId[]): PlacementRow[] =>
  ids.map((id, index) => ({ id, place: index + 1, tied: false }));

function sideRows({ sides = [], winnerSideId }: MatchRecord): PlacementRow[] {
  const row = (id: Id, place: number): PlacementRow => ({ id, place, tied: false, team: true });
  const others = sides.filter(side => side.id !== winnerSideId);
  return winnerSideId && sides.length === 2 ? [row(winnerSideId, 1), ...others.map(side => row(side.id, 2))] : [];
}

/** How many a player is ahead of: by sets, then by legs, then by the score of the last leg. */
function standingOverLegs(match: MatchRecord): (id: PlayerId) => number {
  const { playerIds, setWins, legWins } = match;
  const figures = new Map(
    playerIds.map(id => [id, [setWins?.[id] ?? 0, legWins?.[id] ?? 0, challengeRules.ranking(match, id)]]),
  );
  const isAhead = (id: PlayerId, other: PlayerId) => {
    const [own, theirs] = [figures.get(id)!, figures.get(other)!];
    const decides = own.findIndex((figure, place) => figure !== theirs[place]);
    return decides >= 0 && own[decides]! > theirs[decides]!;
  };
  return id => playerIds.filter(other => isAhead(id, other)).length;
}

/** Who shares the first place of a practice or party game, which names one winner all the same. */
export function tiedForFirst(match: MatchRecord): PlayerId[] {
  const { challengeTies } = match;
  if (!Array.isArray(challengeTies) || challengeTies.length < 2) return [];
  // Between two sides the Bull has decided, over legs the legs, and under Finish All who finished first.
  return isTeamPlay(match) || !isSingleLeg(match) || vqFinishAllEnabled(match) ? [] : challengeTies;
}

/** Shanghai has a winner whatever the scores, unless the match records a tie; so has a game that the Bull has decided. */
function leader({ challengeGame, challengeTies, engine, winnerId }: MatchRecord): PlayerId | null | undefined {
  if (engine?.pendingBull === null) return winnerId;
  return challengeGame === 'party-shanghai' && !(Array.isArray(challengeTies) && challengeTies.length > 1)
    ? winnerId
    : null;
}

export function vqPlacementRows(match: MatchRecord): PlacementRow[] {
  const { engine, playerIds } = match;
  if (isTeamPlay(match)) return sideRows(match);
  if (!engine) return [];
  const wins = isRecord(engine.disciplineWins) ? engine.disciplineWins : {};
  if (engine.kind === 'total-darts') return vqRankedRows(playerIds, id => Number(wins[id]) || 0, match.winnerId);
  const { completedOrder = [] } = engine;
  if (completedOrder.length === playerIds.length && vqFinishAllEnabled(match)) return inOrder(completedOrder);
  if (engine.kind !== 'challenge') return [];
  if (match.challengeGame === 'party-killer' && completedOrder.length) {
    const alive = playerIds.filter(id => !completedOrder.includes(id));
    alive.sort((a, b) => challengeRules.ranking(match, b) - challengeRules.ranking(match, a));
    // Whoever went out last did best of those who did.
    return inOrder([...alive, ...[...completedOrder].reverse()]);
  }
  if (!isSingleLeg(match)) return vqRankedRows(playerIds, standingOverLegs(match));
  return vqRankedRows(playerIds, id => challengeRules.ranking(match, id), leader(match));
}
