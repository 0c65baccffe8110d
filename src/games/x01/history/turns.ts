/** X01 turns that are taken back: darts of the visit in progress, and the last recorded visit. */
import type { MatchRecord } from '../../../data/records';
import { type PreviousTurn, turnRules } from '../../../domain/match/taking-back/turns';
import { getSideForPlayer, isTeamPlay } from '../../../domain/sides/sides';
import { x01Engine } from '../engine';
import { rewindToVisit } from './replay';
import { undoX01Action } from './undo';

const entersDarts = (match: MatchRecord) => match.inputMode === 'dart';

/** Damaged legs are kept as they are: going back would write them anew. */
const hasDamagedLegs = ({ legs }: MatchRecord) => !Array.isArray(legs ?? []);

/** While two sides decide at the Bull, visits stay; players' Bull decision falls due again by itself. */
function previous(match: MatchRecord): PreviousTurn | null {
  const { visits, decider, currentDarts, input } = x01Engine(match);
  const visit = visits.at(-1);
  if (!visit || decider || hasDamagedLegs(match)) return null;
  const { playerId, sideId } = visit;
  return {
    kind: 'x01',
    playerId,
    sideId: sideId ?? getSideForPlayer(match, playerId)?.id ?? null,
    team: isTeamPlay(match),
    partial: entersDarts(match) ? currentDarts.length : 0,
    visit,
    currentInput: !entersDarts(match) && input !== '',
  };
}

turnRules.x01 = {
  canUndoDart(match) {
    const { decider, currentDarts, undoStack } = x01Engine(match);
    return entersDarts(match) && !decider && currentDarts.length > 0 && undoStack.length > 0;
  },
  undo: undoX01Action,
  previous,
  rewind: match => rewindToVisit(match, x01Engine(match).visits.at(-1)!),
};
