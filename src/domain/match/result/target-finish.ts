/** A won leg of Cricket or Mickey: how it is recorded, and how it is taken back. */
import { nowISO, uid } from '../../../core/clock';
import { clone } from '../../../core/json';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { isTargetGame, isTeamPlay } from '../../sides/sides';
import { uncountLeg } from '../lifecycle';

declare module '../../../data/records' {
  interface MatchLeg {
    /** The darts, as the game logs them. */
    events?: unknown;
  }
  interface MatchRecord {
    /** The counts as they were before the latest won leg. It is still there during the next leg. */
    targetFinishUndo?: Pick<
      MatchRecord,
      'legWins' | 'setWins' | 'currentSetLegWins' | 'legs' | 'lastTransition'
    > | null;
  }
}

export function hfRecordTargetLeg(match: MatchRecord, winner: CompetitorId, team = isTeamPlay(match)): void {
  const { legWins, setWins = {}, currentSetLegWins = {}, legs = [], lastTransition = null, engine } = match;
  match.targetFinishUndo = clone({ legWins, setWins, currentSetLegWins, legs, lastTransition });
  const leg = {
    id: uid('leg'),
    number: engine?.legNumber ?? 1,
    winnerId: team ? null : winner,
    winnerSideId: team ? winner : null,
    events: clone(engine?.events ?? []),
    completedAt: nowISO(),
  };
  match.legs = [...legs, leg];
}

/** Takes back the leg that has just been won, where no snapshot of the counts was kept. */
export function dropLastLeg(match: MatchRecord): void {
  const leg = match.legs?.at(-1);
  const won = match.lastTransition;
  if (!leg || !won) return;
  uncountLeg(match, leg.winnerSideId ?? leg.winnerId ?? won.winnerId, won.kind !== 'leg');
  match.legs = match.legs.slice(0, -1);
  match.lastTransition = null;
}

/** Takes back what the win of the engine's leg has counted. Other games are left alone. */
function m27RestoreTargetFinish(match: MatchRecord): void {
  if (!isTargetGame(match)) return;
  if (match.targetFinishUndo) Object.assign(match, clone(match.targetFinishUndo));
  else dropLastLeg(match);
  Object.assign(match, { targetFinishUndo: null, winnerSideId: null });
  if (match.engine) match.engine.phase = 'active';
}

/** Opens the engine's leg again when it has been won; a running leg stays as it is. */
export function reopenWonLeg(match: MatchRecord): void {
  const { status, engine } = match;
  if (!engine || (status !== 'completed' && (engine.phase ?? 'active') === 'active')) return;
  m27RestoreTargetFinish(match);
  engine.phase = 'active';
  Object.assign(match, { status: 'in-progress', winnerId: null, winnerSideId: null, completedAt: null });
  if (match.challengeTies) match.challengeTies = null;
}
