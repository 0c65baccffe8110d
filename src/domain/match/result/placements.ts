/** Finish All: a game of three or more goes on until everyone has finished, and the finishing order gives the places. */
import { state } from '../../../data/document';
import type { EngineRecord, MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { challengeDefinition } from '../../games/challenge-games';
import { isSingleLeg } from '../../match-format';
import { isTargetGame, isTeamPlay, isX01 } from '../../sides/sides';
import { familyOf } from '../families';

declare module '../../../data/records' {
  interface MatchRecord {
    continueAllPlacements?: boolean;
    /** The older name of the same choice. */
    atcContinueAll?: boolean;
  }
  interface StagePlan {
    atcContinueAll?: boolean;
  }
  interface EngineRecord {
    /** Who has finished, the first one first. */
    completedOrder?: PlayerId[];
  }
}

const nightOf = (match: MatchRecord) => state.nights.find(night => night.matches?.includes(match));

export const vqFinishAllEnabled = (match: MatchRecord | null | undefined, night?: NightRecord | null): boolean =>
  Boolean(match?.continueAllPlacements || match?.atcContinueAll) &&
  match!.playerIds.length > 1 &&
  !isTeamPlay(match) &&
  !match!.venueCanonicalId &&
  !match!.tournamentId &&
  isSingleLeg(match!) &&
  (isX01(match) || isTargetGame(match) || Boolean(challengeDefinition(match!.challengeGame)?.finishAll)) &&
  (night ?? nightOf(match!))?.mode === 'casual';

const placed = (engine: EngineRecord | null): PlayerId[] => engine?.completedOrder ?? [];

export const vqFinished = (match: MatchRecord, playerId: PlayerId): boolean =>
  placed(match.engine).includes(playerId) && vqFinishAllEnabled(match);

/** Whether a player throws no more: with a place, or because the game has put him out. */
export const throwsNoMore = (match: MatchRecord, playerId: PlayerId): boolean =>
  vqFinished(match, playerId) || (familyOf(match)?.isOut?.(match, playerId) ?? false);

/** Who throws after the player at this place of the order. */
export function vqNextUnfinishedIndex(match: MatchRecord, index: number): number {
  const { playerIds } = match;
  const following = playerIds.map((_, step) => (index + 1 + step) % playerIds.length);
  return following.find(next => !vqFinished(match, playerIds[next]!)) ?? index;
}

/** True when the player has got a place and the game goes on without that player. */
export function vqRecordPlacement(night: NightRecord | null, match: MatchRecord, playerId: PlayerId): boolean {
  const { engine, playerIds } = match;
  if (!engine || !playerIds.includes(playerId) || !vqFinishAllEnabled(match, night)) return false;
  engine.completedOrder = [...new Set([...placed(engine), playerId])];
  const { clearTurn, retire } = familyOf(match) ?? {};
  clearTurn?.(match);
  retire?.(match, playerId);
  if (engine.completedOrder.length === playerIds.length) return false;
  Object.assign(match, { status: 'in-progress', winnerId: null, completedAt: null });
  engine.phase = 'active';
  if (!retire) engine.activeIndex = vqNextUnfinishedIndex(match, playerIds.indexOf(playerId));
  return true;
}

/** The first to finish wins, not the last, once everyone has. */
export const vqPlacementWinner = (match: MatchRecord, otherwise: PlayerId): PlayerId =>
  placed(match.engine).length === match.playerIds.length && vqFinishAllEnabled(match)
    ? match.engine!.completedOrder![0]!
    : otherwise;
