/** A match is what its visits make of it: replayed in order, they give every score, leg and turn again. */

import { clone, listOf } from '../../../core/json';
import { ops } from '../../../core/operations';
import type { CompetitorId, IsoTime, MatchRecord } from '../../../data/records';
import { nextLeg } from '../../../domain/match/lifecycle';
import { vqFinished, vqPlacementWinner, vqRecordPlacement } from '../../../domain/match/result/placements';
import { throwNext } from '../../../domain/match/throwing/current-thrower';
import { restoreOrderOfLeg } from '../../../domain/sides/pending-order';
import { competitorIds, isTeamPlay } from '../../../domain/sides/sides';
import { deciderPending } from '../decider';
import { newX01Engine, type X01Engine, type X01Visit, x01Engine } from '../engine';
import { endTurn } from '../entry';
import { hfAddLeg, type X01Leg } from '../leg';
import { vq46AutoOpen } from '../opening';
import { validFinishSegment, x01OutQualifies, x01Preview } from '../rules';
import { giveTurnTo, scorerOf, throwerOf } from '../turn';
import { checkoutOf, recordVisit } from './visits';

/** What play had come to before the replay, as far as the visits do not tell it. */
interface Before {
  engine: X01Engine | null;
  legs: X01Leg[];
}

/**
 * Looks up the leg the replay has reached, so the answer changes as legNumber rises. It is
 * undefined for a leg that had not been finished before the replay.
 */
const legBefore = (before: Before, match: MatchRecord) =>
  before.legs.find(leg => leg.number === match.engine!.legNumber);

/** A leg starts with whoever started it in play. */
function keepStarter(match: MatchRecord, before: Before): void {
  const engine = x01Engine(match);
  const leg = legBefore(before, match);
  // The old engine knows only the leg it was in, so its turn order and starter count for no other
  // leg.
  const running = before.engine?.legNumber === engine.legNumber ? before.engine : null;
  if (engine.turnOrder) {
    const order = running?.turnOrder ?? engine.turnOrder;
    const first = order.findIndex(turn => turn.playerId === leg?.starterPlayerId);
    // Turns the order round until the recorded starter comes first: with a, b, c and starter c the
    // index is 2, which gives c, a, b. An index of 0 or -1 leaves the order as it is.
    engine.turnOrder = clone(first > 0 ? [...order.slice(first), ...order.slice(0, first)] : order);
    giveTurnTo(match, engine.turnOrder[0]!.playerId);
    return;
  }
  const known = leg ? match.playerIds.indexOf(leg.starterId ?? '') : (running?.starterIndex ?? -1);
  // A starter who is no longer among the players gives -1, and then the starter the engine already
  // has stays.
  if (known >= 0) engine.starterIndex = known;
  engine.activeIndex = engine.starterIndex!;
}

/** Counts a leg that was won in play. Nothing is paused or announced. */
function winAgain(
  match: MatchRecord,
  winner: CompetitorId,
  before: Before,
  completedAt: IsoTime,
  byBull = false,
): void {
  // A placement that is taken here ends the work: no leg is added and no next leg begins.
  if (vqRecordPlacement(null, match, winner)) return;
  const leader = vqPlacementWinner(match, winner);
  const known = legBefore(before, match);
  const leg = hfAddLeg(match, leader);
  // The new leg keeps its old id. One decided at the Bull also takes over its other recorded
  // facts, since the visits cannot give them again, but it holds the visits just replayed.
  if (known) Object.assign(leg, byBull ? { ...known, visits: leg.visits } : { id: known.id });
  leg.completedAt = completedAt;
  if (ops.hfRecordLegResult(match, leader) === 'match') {
    Object.assign(match, { status: 'completed', completedAt });
    match[isTeamPlay(match) ? 'winnerSideId' : 'winnerId'] = leader;
  } else {
    // The engine has to be on the new leg before keepStarter runs, because the starter is looked
    // up by leg number.
    nextLeg(match);
    keepStarter(match, before);
  }
}

/** Darts tell whether they finish; of a total it was recorded. */
const finishes = (match: MatchRecord, { dartsDetail, finishSegment, finishDouble }: X01Visit): boolean =>
  dartsDetail?.length
    ? x01OutQualifies(match, dartsDetail.at(-1)!)
    : validFinishSegment(match, finishSegment || finishDouble);

function replayVisit(match: MatchRecord, visit: X01Visit, before: Before): void {
  // Visits of players who have finished, or who cannot be given the turn, are dropped without a
  // trace.
  if (vqFinished(match, visit.playerId) || !throwNext(match, visit.playerId)) return;
  const engine = x01Engine(match);
  const thrower = throwerOf(match);
  // Worked out from the replayed score, not read from the visit, so that a change to an earlier
  // visit carries through to the later ones.
  const remainingBefore = engine.remaining[scorerOf(thrower)]!;
  const { finishSegment, finishDouble, checkout: _checkout, checkout60Plus: _high, ...thrown } = visit;
  const score = Number(visit.score) || 0;
  const preview = x01Preview(remainingBefore, score, match.outMode);
  const won = preview.finish && finishes(match, visit);
  // Reaching zero without a valid finish is a bust too: 40 scored from 40 on a double-out leg,
  // with a last dart that is no double, leaves won false and preview.finish true. A valid finish
  // outweighs a recorded bust.
  const bust = !won && (visit.bust || preview.bust || preview.finish);

  const facts = { ...thrown, score, bust, darts: visit.darts || 3, remainingBefore };
  const segment = finishSegment || finishDouble!;
  const { timestamp } = recordVisit(
    match,
    thrower,
    won ? { ...visit, ...facts, ...checkoutOf(remainingBefore, segment) } : facts,
  );
  if (!bust && visit.dartsDetail?.some(dart => dart.opened)) engine.opened[scorerOf(thrower)] = true;
  if (won) {
    winAgain(match, scorerOf(thrower), before, timestamp);
  } else {
    vq46AutoOpen(match);
    endTurn(match);
    if (deciderPending(match)) decideAgain(match, before);
  }
}

/** A leg that was decided at the Bull has the same winner again. */
function decideAgain(match: MatchRecord, before: Before): void {
  const leg = legBefore(before, match);
  const winner = leg?.winnerSideId ?? leg?.winnerId;
  // If the old winner no longer competes, or the leg was not decided at the Bull, the decision
  // stays open.
  if (leg?.decidedBy === 'bull' && winner && competitorIds(match).includes(winner)) {
    const engine = x01Engine(match);
    engine.pendingBull = null;
    if (engine.decider) engine.decider = clone(leg.decider);
    winAgain(match, winner, before, leg.completedAt, true);
  }
}

/** Makes the match anew from these visits, in order. Nothing is saved or drawn. */
export function rebuildX01FromVisits(match: MatchRecord, visits: readonly X01Visit[]): MatchRecord {
  // The old engine and legs must be taken before the lines below replace them; keepStarter,
  // winAgain and decideAgain read them throughout the replay.
  const before = { engine: match.engine as X01Engine | null, legs: listOf<X01Leg>(match.legs) };
  match.engine = newX01Engine(match);
  Object.assign(match, {
    status: 'in-progress',
    winnerId: null,
    ...(isTeamPlay(match) && { winnerSideId: null }),
    completedAt: null,
    legs: [],
    legWins: {},
    setWins: {},
    currentSetLegWins: {},
    lastTransition: null,
    finishUndo: null,
  });
  ops.hfInitLifecycle(match);
  keepStarter(match, before);
  for (const visit of clone(visits)) {
    // Once a visit completes the match, the visits after it are left out.
    if (match.status === 'in-progress') replayVisit(match, visit, before);
  }
  return match;
}

/** Takes back a visit and whatever came after it. Its player throws next. */
export function rewindToVisit(match: MatchRecord, visit: X01Visit): void {
  const { visits } = x01Engine(match);
  restoreOrderOfLeg(match, visit.legNumber);
  // The visit must be the very object in the engine's list, because indexOf compares by identity.
  // The order of its leg is restored first, as the rebuild reads the players from the match.
  rebuildX01FromVisits(match, visits.slice(0, visits.indexOf(visit)));
  giveTurnTo(match, visit.playerId);
}
