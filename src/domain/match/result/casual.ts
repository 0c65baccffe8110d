/** A casual game that is over is sealed: from then on it is history, and counts for its players. */
import { nowISO } from '../../../core/clock';
import { clone, type JsonRecord } from '../../../core/json';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { settleSteps } from '../../../data/save';
import { matchTitle } from '../../games/labels/match';
import { activeSessions } from '../../open-play';
import { isTeamPlay, isX01 } from '../../sides/sides';

declare module '../../../data/records' {
  interface NightRecord {
    /** What a sealed casual game came to. */
    casualResult?: JsonRecord | null;
  }
}

function resultOf(match: MatchRecord): JsonRecord {
  const team = isTeamPlay(match);
  return {
    winnerId: team ? null : match.winnerId,
    winnerSideId: team ? (match.winnerSideId ?? null) : null,
    gameType: match.type,
    gameLabel: matchTitle(match),
    scoringMode: match.scoringMode,
    bestOf: match.bestOf || 1,
    outMode: match.outMode || 'double',
    inMode: match.inMode || 'straight',
    inputMode: match.inputMode || 'round',
    cricketVariant: match.cricketVariant ?? null,
    challengeGame: match.challengeGame ?? null,
    playMode: team ? 'teams' : 'individual',
    ...(team && { sides: clone(match.sides) }),
  };
}

/** Not saved here. A game that has been sealed before keeps the time it was completed. */
export function ui6511SealCasual(night: NightRecord | null | undefined, match: MatchRecord | undefined): boolean {
  if (night?.mode !== 'casual' || !match) return false;
  Object.assign(night, {
    status: 'complete',
    completedAt: night.completedAt || nowISO(),
    casualResult: resultOf(match),
  });
  return true;
}

/** Nothing is left to resume of a game whose match was cancelled. */
settleSteps.casualGames = () => {
  for (const night of activeSessions()) {
    const [match] = night.matches;
    if (night.mode === 'casual' && match?.status === 'cancelled') night.status = 'cancelled';
  }
};

/** What the record says when it is saved from its overview: less, and of X01 between sides least. */
function archivedResult(match: MatchRecord): JsonRecord {
  const { winnerSideId, playMode, sides, ...players } = resultOf(match);
  if (!isTeamPlay(match)) return players;
  if (!isX01(match)) return { ...players, winnerSideId, playMode, sides };
  const { scoringMode, cricketVariant, challengeGame, ...x01 } = players;
  return { ...x01, winnerSideId, playMode };
}

/** False for a game that is not over. Not saved here. */
export function archiveCasualRecord(night: NightRecord | null | undefined): boolean {
  const match = night?.matches[0];
  if (night?.mode !== 'casual' || match?.status !== 'completed') return false;
  Object.assign(night, { status: 'complete', completedAt: nowISO(), casualResult: archivedResult(match) });
  return true;
}
