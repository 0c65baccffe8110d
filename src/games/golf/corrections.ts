/** Putting right what was entered. Whatever changes, a saved hole is scored anew from the darts that remain. */
import { nowISO } from '../../core/clock';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { GolfGame, Id, PlayerId } from '../../data/records';
import { commit } from '../../data/save';
import { isPaused, takeBackLeg } from '../../domain/match/lifecycle';
import { vq37ProtectedResult } from '../../domain/match/result/shared';
import { reopenStage } from '../../domain/match/taking-back/reopen';
import { nightById, openGolf } from '../../domain/open-play';
import { refusedAsShared } from '../../match-end/again/protection';
import { askToConfirm } from '../../page/ask';
import { toast } from '../../page/toast';
import { currentGolfPlayer, type GolfDart, golfPlayerDarts, golfResult, isGolfInPlay } from './record';
import { golfHoleLabel, isBullHole, v44GolfFormatInfo } from './rules/courses';
import { beginCourse } from './rules/holes';
import { newGolfEngine } from './rules/legs';
import { golfHoleScoreFromDarts, isDouble, scoredDart, v6536GolfStatDarts } from './rules/scoring';
import { askWhereItLanded } from './screens/dialogs';

function removeDarts(game: GolfGame, darts: readonly GolfDart[]): void {
  game.darts = game.darts.filter(dart => !darts.includes(dart));
}

/** The golfer throws on: his hole is not saved any more, his darts stay. */
function returnTo(game: GolfGame, playerId: PlayerId): void {
  const saved = golfResult(game, playerId);
  game.holeResults = game.holeResults.filter(result => result !== saved);
  game.currentPlayerIndex = game.currentTurnOrder.indexOf(playerId);
  game.roundComplete = false;
}

/** The current golfer's last dart on the hole; when he has none, that of the last golfer in the order who has. */
export function undoGolfDart(game: GolfGame | undefined): void {
  if (!game || !isGolfInPlay(game)) return;
  const golfers = [...game.currentTurnOrder, currentGolfPlayer(game)];
  const dart = golfers.flatMap(id => golfPlayerDarts(game, id)).at(-1);
  if (!dart) return;
  returnTo(game, dart.playerId);
  removeDarts(game, [dart]);
  commit();
}

export function editGolfDart(game: GolfGame | undefined, dartId: Id): void {
  const dart = game?.status === 'active' && game.darts.find(({ id }) => id === dartId);
  if (dart) askWhereItLanded(dart);
}

/** Changes the dart and its golfer's score on that hole; no order and no playoff is decided anew. Not saved here. */
export function applyGolfDartEdit(game: GolfGame, dartId: Id, type: string): boolean {
  const dart = game.darts.find(({ id }) => id === dartId);
  if (!dart) return false;
  // The leg may have another winner now, so it has to be finished again.
  if (isPaused(game)) takeBackLeg(game);
  const { playerId, holeKey, dartNumber } = dart;
  const editedAt = nowISO();
  Object.assign(dart, scoredDart(type, isBullHole(holeKey), dartNumber), { editedAt });
  const later = golfPlayerDarts(game, playerId, holeKey).filter(other => other.dartNumber > dartNumber);
  if (dartNumber === 1 && isDouble(type)) removeDarts(game, later);
  const darts = golfPlayerDarts(game, playerId, holeKey);
  const [result, score] = [golfResult(game, playerId, holeKey), golfHoleScoreFromDarts(darts)];
  if (result) Object.assign(result, score, { dartsThrown: v6536GolfStatDarts(darts, score), editedAt });
  return true;
}

export function resetGolfPlayer(game: GolfGame | undefined): void {
  const playerId = game && isGolfInPlay(game) && currentGolfPlayer(game);
  if (!playerId) return;
  const [name, hole] = [nameOf(playerId), golfHoleLabel(game.currentHoleKey)];
  if (!askToConfirm(`Reset ${name} on ${hole}? Their saved hole score and darts will be removed.`)) return;
  returnTo(game, playerId);
  removeDarts(game, golfPlayerDarts(game, playerId));
  commit();
  toast(`${name} is ready to rethrow`, 'good');
}

function mayLeaveDarts(game: GolfGame, playerId: PlayerId | undefined): boolean {
  const unsaved = golfResult(game, playerId) ? 0 : golfPlayerDarts(game, playerId).length;
  const [name, darts] = [nameOf(playerId), unsaved === 1 ? 'dart' : 'darts'];
  return (
    !unsaved ||
    askToConfirm(`${name} has ${unsaved} unsaved ${darts}. Switch thrower and leave those darts attached to ${name}?`)
  );
}

/** Within a hole the golfers may throw in any order, and a saved one may be taken up again. */
export function selectGolfPlayer(game: GolfGame | undefined, playerId: PlayerId): void {
  if (!game || !isGolfInPlay(game) || !game.currentTurnOrder.includes(playerId)) return;
  const [current, saved] = [currentGolfPlayer(game), golfResult(game, playerId)];
  if (current === playerId ? !saved : !mayLeaveDarts(game, current)) return;
  const question = `Return to ${nameOf(playerId)} and replace their ${golfHoleLabel(game.currentHoleKey)} score?`;
  if (saved && !askToConfirm(question)) return;
  returnTo(game, playerId);
  commit();
}

function clearLegs(game: GolfGame): void {
  const none = { legs: [], legWins: {}, setWins: {}, currentSetLegWins: {}, lastTransition: null };
  ops.hfInitLifecycle(Object.assign(game, none, { engine: newGolfEngine() }));
}

/** Back to the first hole of the first leg. With `show` its scorer opens, from wherever the game was looked at. */
export function resetGolfGame(game: GolfGame | undefined, { show = false } = {}): void {
  if (!game || refusedAsShared(vq37ProtectedResult(game, true))) return;
  const { label, start } = v44GolfFormatInfo(game);
  const question = `Reset this entire ${label} Golf game to Hole ${start}? Every recorded dart and hole score in this Golf game will be removed.`;
  if (!askToConfirm(question)) return;
  if (game.engine) clearLegs(game);
  beginCourse(game, game.participantIds);
  const night = nightById(game.leagueNightId);
  if (night) reopenStage(game, night);
  if (show) openGolf(game);
  commit();
  toast(`Golf reset to Hole ${start}`, 'good');
}
