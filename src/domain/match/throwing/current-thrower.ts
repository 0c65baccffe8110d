/** Putting right who throws now. What has been recorded keeps the players who threw it. */
import { fieldsOf } from '../../../core/json';
import type { GolfGame, MatchRecord, PlayerId } from '../../../data/records';
import { ui653CurrentTurnHasEvidence } from '../../sides/pending-order';
import { isTeamPlay, isX01 } from '../../sides/sides';
import { type Game, t65SyncActiveIndex, ui653IsGolf } from '../../sides/thrower';
import { familyOf } from '../families';
import { throwsNoMore } from '../result/placements';

/**
 * Lets a player throw next. A member of a side whose turn it is keeps it; another one takes his first turn from the
 * given one on. False for a stranger.
 */
export function throwNext(match: MatchRecord, playerId: PlayerId, from = 0): boolean {
  const { engine, playerIds } = match;
  if (!engine || !playerIds.includes(playerId)) return false;
  if (!isTeamPlay(match)) {
    engine.activeIndex = playerIds.indexOf(playerId);
    return true;
  }
  const { turnOrder = [], turnCursor = 0 } = engine;
  const ahead = turnOrder.map((_, step) => (from + step) % turnOrder.length);
  const turn = [turnCursor, ...ahead].find(place => turnOrder[place]?.playerId === playerId);
  if (turn === undefined) return false;
  engine.turnCursor = turn;
  t65SyncActiveIndex(match);
  return true;
}

/** Further darts of such a golfer would never be counted. */
export const hasSavedHole = ({ holeResults, currentHoleKey }: GolfGame, playerId: PlayerId): boolean =>
  holeResults.some(result => result.playerId === playerId && String(result.holeKey) === String(currentHoleKey));

function golferNext(game: GolfGame, playerId: PlayerId): boolean {
  const place = hasSavedHole(game, playerId) ? -1 : game.currentTurnOrder.indexOf(playerId);
  if (place >= 0) game.currentPlayerIndex = place;
  return place >= 0;
}

/** False, with nothing changed, once the turn has been scored in, and for a player who has finished. */
export function ui653CorrectCurrentThrower(game: Game, playerId: PlayerId): boolean {
  if (ui653CurrentTurnHasEvidence(game)) return false;
  if (ui653IsGolf(game)) return golferNext(game, playerId);
  return !throwsNoMore(game, playerId) && throwNext(game, playerId);
}

const dartsInTurn = ({ engine }: MatchRecord) => Number(engine?.dartsInTurn) > 0;
const dartsInVisit = ({ engine }: MatchRecord) => Array.isArray(engine?.currentDarts) && engine.currentDarts.length > 0;

const REFUSALS: [applies: (match: MatchRecord) => boolean, message: string][] = [
  [
    match => match.challengeGame === 'party-total-darts' && dartsInTurn(match),
    'End or undo this partial turn before changing players',
  ],
  [
    match => Boolean(match.challengeGame) && dartsInTurn(match),
    'End or undo the current partial turn before changing players',
  ],
  [
    match => isX01(match) && match.inputMode === 'dart' && dartsInVisit(match),
    'Finish or undo the current partial visit before changing players',
  ],
];

/** Makes a player the active one and drops unfinished input. Answers why not, or false where nobody may ask. */
export function activatePlayer(match: MatchRecord, playerId: PlayerId): true | false | string {
  const { engine, playerIds } = match;
  if (match.status !== 'in-progress' || !engine || !playerIds.includes(playerId) || throwsNoMore(match, playerId)) {
    return false;
  }
  const refusal = REFUSALS.find(([applies]) => applies(match));
  if (refusal) return refusal[1];
  familyOf(match)?.leaveTurn?.(match);
  const unfinished = { dartsInTurn: 0, input: '', pendingAllocation: null, pendingFinish: null };
  for (const [field, empty] of Object.entries(unfinished)) if (field in engine) fieldsOf(engine)[field] = empty;
  return throwNext(match, playerId);
}
