/** Taking up again what was over. */

import { nowISO } from '../../../core/clock';
import { type JsonRecord, recordsIn } from '../../../core/json';
import { state } from '../../../data/document';
import type { GolfGame, MatchRecord, NightRecord, StagePlan } from '../../../data/records';
import { isSharedNight } from '../../nights/shared-night';
import { nightById, openGolf, openNight } from '../../open-play';
import { familyOf } from '../families';
import { golfPlaces } from '../golf-places';
import { takeBackLeg } from '../lifecycle';
import { vq27Unconfirmed } from '../result/shared';
import { wholly } from './wholly';

declare module '../../../data/records' {
  interface NightRecord {
    /** When a sealed casual game was last put back into play: its recorded result goes with it when it is given up. */
    reopenedAt?: IsoTime;
  }
  interface GolfGame {
    /** As above. */
    reopenedAt?: IsoTime;
  }
}

/** Whether the action that won the match can still be taken back. */
export const canTakeBackWin = (match: MatchRecord): boolean =>
  match.status === 'completed' &&
  (familyOf(match)?.canTakeBackWin?.(match) ?? Boolean(match.finishUndo || match.engine?.undoStack.length));

/** Leaves the match as it was before the winning action; false when that is no longer known. */
export const takeBackWin = (match: MatchRecord): boolean =>
  canTakeBackWin(match) && wholly(match, () => familyOf(match)?.takeBackWin?.(match) ?? false);

/** A night that was concluded may be played on. Of a shared night, only the backend can say so. */
function liftConclusion(night: NightRecord): void {
  if (night.vqConcluded && !isSharedNight(night)) night.vqConcluded = false;
}

/** Puts a closed night, or a sealed casual game, back into play. Its matches keep their results. */
export function reopenRecord(night: NightRecord): void {
  const casual = night.mode === 'casual';
  Object.assign(night, { status: 'active', completedAt: null, [casual ? 'casualResult' : 'results']: null });
  liftConclusion(night);
  if (casual) night.reopenedAt = nowISO();
  openNight(night);
  state.ui.historyDetail = null;
}

const LAST_REGULAR_HOLE = 18;
/** Playoff holes are numbered on, or thrown at the Bull. */
export const isPlayoffHole = (holeKey: string) => Number(holeKey) > LAST_REGULAR_HOLE || /^B/.test(holeKey);

/** The stage of its night that a golf game is played for. */
export const stageOfGolf = (game: GolfGame): StagePlan | undefined =>
  nightById(game.leagueNightId)?.stagePlans?.find(
    ({ number, golfGameId }) => number === game.leagueStageNumber || golfGameId === game.id,
  );

/** Puts the stage of a golf game, and its night, back into play. */
export function reopenStage(game: GolfGame, night: NightRecord): void {
  Object.assign(night, { status: 'active', completedAt: null, results: null });
  liftConclusion(night);
  const plan = stageOfGolf(game);
  if (plan) Object.assign(plan, { status: 'in-progress', winnerId: null });
}

/** Has the last hole of a golf game played again by those who played it; false when none was. */
export function reopenLastHole(game: GolfGame): boolean {
  const results = recordsIn(game.holeResults);
  const last = results.at(-1);
  if (!last) return false;
  const holeKey = String(last.holeKey);
  const isLast = (entry: JsonRecord) => String(entry.holeKey) === holeKey;
  const players = [...new Set(results.filter(isLast).map(result => String(result.playerId)))];
  const playoff = isPlayoffHole(holeKey);
  const recorded = !vq27Unconfirmed(game, true);
  wholly(game, () => {
    takeBackLeg(game);
    Object.assign(game, {
      holeResults: results.filter(result => !isLast(result)),
      darts: recordsIn(game.darts).filter(dart => !isLast(dart)),
      status: 'active',
      completedAt: null,
      finalResults: null,
      winnerId: null,
      phase: playoff ? 'playoff' : 'regular',
      ...(playoff && { activePlayoffIds: players }),
    });
    golfPlaces.setupRound(game, holeKey, players);
  });
  const night = nightById(game.leagueNightId);
  if (night) reopenStage(game, night);
  if (recorded) game.reopenedAt = nowISO();
  openGolf(game);
  return true;
}
