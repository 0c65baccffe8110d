/** The darts of a hole, the golfer who throws next, and the way from one hole to the next. */
import { nowISO, uid } from '../../core/clock';
import type { GolfGame, PlayerId } from '../../data/records';
import { change, commit } from '../../data/save';
import { toast } from '../../page/toast';
import { completeGolf } from './completion';
import { currentGolfPlayer, golfPlayerDarts, golfResult, isGolfInPlay } from './record';
import { golfHoleLabel, golfTargetLabel, isBullHole, nextPlayoffKey, v44GolfFormatInfo } from './rules/courses';
import {
  m15dR6GolfNextHoleOrder,
  m15dR6StartRegularHoleExact,
  rotatedOrder,
  setupGolfRound,
  takeWaitingOrder,
} from './rules/holes';
import {
  golfHoleScoreFromDarts,
  golfRegularTotal,
  oneToThree,
  playoffScore,
  scoredDart,
  v6536GolfStatDarts,
} from './rules/scoring';
import { askHowManyDarts } from './screens/dialogs';

/**
 * Narrows the type as well. A complete hole takes no more darts until play moves on or a golfer is
 * returned to it.
 */
const isHoleOpen = (game: GolfGame | undefined): game is GolfGame =>
  game !== undefined && isGolfInPlay(game) && !game.roundComplete;

/** The dart numbers above the highest that the golfer has on the hole. */
export function golfAvailableCompletionDarts(game?: GolfGame, playerId = game && currentGolfPlayer(game)): number[] {
  if (!game || !playerId) return [];
  // The highest number counts, not how many darts there are. After darts 1 and 3 nothing is free,
  // although only two are recorded. The 0 covers a golfer without darts, who gets 1, 2 and 3.
  const highest = Math.max(0, ...golfPlayerDarts(game, playerId).map(dart => dart.dartNumber));
  return [1, 2, 3].filter(number => number > highest);
}

/** Says so when none is left. */
function dartsLeft(game: GolfGame): number[] {
  const free = golfAvailableCompletionDarts(game);
  if (!free.length) toast('Three darts already used', 'bust');
  return free;
}

/** A double ends the hole, so the darts before it need not be entered: it is asked which one it was. */
function golfCompletionDartPrompt(game: GolfGame | undefined, type: string): boolean {
  // A closed hole gives an empty list without a message; only an open hole with no dart left says
  // so.
  const free = isHoleOpen(game) ? dartsLeft(game) : [];
  if (free.length) askHowManyDarts(type, free);
  return free.length > 0;
}

/** The answer to "HOW MANY DARTS?". */
interface Completion {
  /**
   * Without this a double is not recorded; it only brings up the question.
   */
  completionConfirmed?: boolean;
  /**
   * Which dart the double was, from 1 to 3. The darts skipped before it are not added to the
   * record.
   */
  dartsUsed?: number;
}

export function enterGolfDart(game: GolfGame | undefined, type: string, answer: Completion = {}): void {
  if (!isHoleOpen(game)) return;
  const free = dartsLeft(game);
  if (!free.length) return;
  const bull = isBullHole(game.currentHoleKey);
  // At the Bull only 'db' ends the hole; on the numbered holes it is 'double'.
  const double = type === (bull ? 'db' : 'double');
  if (double && !answer.completionConfirmed) return void golfCompletionDartPrompt(game, type);
  // Other darts take the lowest free number. A confirmed double without `dartsUsed` becomes NaN,
  // which is not in the free list and is refused below. After an outer as dart 1, a double
  // answered with 3 is stored as dart 3, and there is no dart 2.
  const dartNumber = double ? Number(answer.dartsUsed) : free[0]!;
  if (!free.includes(dartNumber)) return void toast('That dart is no longer available', 'bust');
  const holeInOne = double && dartNumber === 1;
  // The dart and the hole it may finish belong in one `change`, so that a tap is saved and drawn
  // once, even though `finishGolfPlayer` commits by itself.
  change(() => {
    game.darts.push({
      id: uid('golfdart'),
      gameId: game.id,
      playerId: currentGolfPlayer(game)!,
      holeKey: String(game.currentHoleKey),
      target: golfTargetLabel(game),
      dartNumber,
      ...scoredDart(type, bull, dartNumber),
      ...(holeInOne && { label: 'HOLE IN ONE' }),
      timestamp: nowISO(),
    });
    // This comes after the push because the score is worked out from the darts in the game. Other
    // types end the hole only with the third dart.
    if (double) finishGolfPlayer(game, { dartsUsed: dartNumber });
    else if (dartNumber === 3) finishGolfPlayer(game);
  });
  if (holeInOne) toast('HOLE IN ONE!', 'good');
}

/** The next golfer without a result throws; when there is none, the hole is complete. */
function passTurn(game: GolfGame): void {
  // Must be called after the current golfer's result is saved. He comes last in the rotation and
  // would otherwise be found again, and the hole would not be completed.
  const order = game.currentTurnOrder;
  // The search wraps round. In the order a, b, c, when b has just finished and c already has a
  // result, it goes on to a.
  const next = rotatedOrder(order, game.currentPlayerIndex + 1).find(id => !golfResult(game, id));
  if (next) game.currentPlayerIndex = order.indexOf(next);
  else game.roundComplete = true;
}

/** Saves the current golfer's hole. */
export function finishGolfPlayer(game: GolfGame | undefined, { dartsUsed }: Completion = {}): void {
  if (!isHoleOpen(game)) return;
  const playerId = currentGolfPlayer(game);
  // A second call for the same golfer adds no second result.
  if (!playerId || golfResult(game, playerId)) return;
  const darts = golfPlayerDarts(game, playerId);
  const score = golfHoleScoreFromDarts(darts);
  // Without darts there is no score, and the hole stays open.
  if (!score) return void toast('Throw at least one dart first', 'bust');
  const holeKey = String(game.currentHoleKey);
  // A double hands over its own number for `dartsThrown`, as the darts before it may not be
  // recorded. For a stop or a full turn the number is derived from the darts and the score.
  game.holeResults.push({
    id: uid('golfhole'),
    gameId: game.id,
    playerId,
    holeKey,
    holeNumber: isBullHole(holeKey) ? null : Number(holeKey),
    target: golfTargetLabel(game),
    dartsThrown: dartsUsed ? oneToThree(dartsUsed) : v6536GolfStatDarts(darts, score),
    ...score,
    completed: true,
    completedAt: nowISO(),
  });
  passTurn(game);
  commit();
}

/** Whether the course is over with the hole that is being played. */
export const isLastRegularHole = (game: GolfGame): boolean =>
  game.phase !== 'playoff' && Number(game.currentHoleKey) >= v44GolfFormatInfo(game).end;

function nextRegularHole(game: GolfGame): void {
  const hole = Number(game.currentHoleKey);
  // Only the first hole of a course sets the opening order: hole 1 on the front nine, hole 10 on
  // the back. It has to be copied before the next hole is started, which replaces the turn order.
  if (game.engine && hole === v44GolfFormatInfo(game).start) game.engine.openingOrder = [...game.currentTurnOrder];
  const byScore = m15dR6GolfNextHoleOrder(game);
  // An order that was saved during the hole goes before the one by score, which is used when none
  // is waiting.
  m15dR6StartRegularHoleExact(game, hole + 1, takeWaitingOrder(game, byScore) ?? byScore);
  commit();
}

function lowest(golfers: readonly PlayerId[], scoreOf: (id: PlayerId) => number): PlayerId[] {
  // All who share the best score are returned, in the order given. Scores of 4, 3 and 3 give the
  // last two golfers.
  const best = Math.min(...golfers.map(scoreOf));
  return golfers.filter(id => scoreOf(id) === best);
}

function playOff(game: GolfGame, tied: PlayerId[]): void {
  // Read before the phase is set below, as it tells the first playoff hole from a later one. The
  // first is 19 with round 0; the next is 20 with round 1, and after that come the Bull holes.
  const running = game.phase === 'playoff';
  const holeKey = running ? nextPlayoffKey(game.currentHoleKey) : '19';
  const playoffRound = running ? game.playoffRound + 1 : 0;
  Object.assign(game, { phase: 'playoff', playoffRequired: true, activePlayoffIds: tied, playoffRound });
  setupGolfRound(game, holeKey, tied);
  commit();
  toast(`PLAYOFF · ${golfHoleLabel(holeKey).toUpperCase()}`, 'good');
}

/** After a complete hole: the next one, a playoff between those who lead, or the end. */
export function advanceGolfHole(game: GolfGame | undefined): void {
  // A leg that is won and waiting to go on does not pass this check, so a repeated call cannot
  // score it twice.
  if (!game?.roundComplete || !isGolfInPlay(game)) return;
  const playoff = game.phase === 'playoff';
  if (!playoff && !isLastRegularHole(game)) return void nextRegularHole(game);
  // In a playoff only the current hole decides, and only among those still in it. After the
  // regular course the totals of all golfers are compared.
  const leaders = playoff
    ? lowest(game.activePlayoffIds, id => playoffScore(game, id, game.currentHoleKey))
    : lowest(game.participantIds, id => golfRegularTotal(game, id));
  // One leader wins. Two or more go to another hole, and that repeats until a single golfer is
  // lowest.
  if (leaders.length === 1) completeGolf(game, leaders[0]!);
  else playOff(game, leaders);
}
