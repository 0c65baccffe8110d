/** How a match begins, or is taken up again, and becomes the open match of the scorer. */
import { nowISO } from '../../../core/clock';
import { emit } from '../../../core/events';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { Vq } from '../../../core/root';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { attemptStart, openNight } from '../../open-play';
import { hfStarterIndex, t641LegTurnOrder } from '../../sides/order';
import { setStarterIndex } from '../../sides/pending-order';
import { isTeamPlay } from '../../sides/sides';
import { t65SyncActiveIndex } from '../../sides/thrower';
import { adopt } from '../contract';
import '../throwing/cues';
import { newEngine } from '../families';
import { refill } from '../taking-back/undo';
import { engineOwnerOf } from './engine-owners';
import { hfApplySetup } from './setup-choices';

declare module '../../../core/operations' {
  interface Operations {
    /** False when the start was declined; a refusal is an error whose message is for the user. */
    startMatch(night: NightRecord, match: MatchRecord): false | undefined;
  }
}

const isNew = (match: MatchRecord) => match.status === 'not-started';

const notCancelled = (night: NightRecord, match: MatchRecord) =>
  night.status !== 'cancelled' && match.status !== 'cancelled';

function begin(night: NightRecord, match: MatchRecord): void {
  if (night.mode === 'casual') hfApplySetup(match);
  match.engine = newEngine(match);
  match.status = 'in-progress';
  match.startedAt = nowISO();
  setFirstThrower(match);
}

/** For a match that has just got its engine. */
export const setFirstThrower = (match: MatchRecord): void => (isTeamPlay(match) ? orderSides : orderPlayers)(match);

function orderPlayers(match: MatchRecord): void {
  const engine = match.engine!;
  const starter = hfStarterIndex(match, match.playerIds);
  match.resolvedStartingPlayerId = match.playerIds[starter] ?? null;
  if (engine.activeIndex !== undefined) engine.activeIndex = starter;
  setStarterIndex(match, starter);
}

function orderSides(match: MatchRecord): void {
  const engine = match.engine!;
  engine.turnOrder = t641LegTurnOrder(match, engine.legNumber);
  engine.turnCursor = 0;
  t65SyncActiveIndex(match);
}

/** A leg under way keeps its order and its thrower; only older records lack an order. */
function completeOrder(match: MatchRecord): void {
  if (isTeamPlay(match) && match.engine && !match.engine.turnOrder?.length) orderSides(match);
}

function open(night: NightRecord, match: MatchRecord): void {
  night.currentMatchId = match.id;
  openNight(night, match);
}

/** A step that answers false declines the start, one that throws refuses it; the match has not begun then. */
type StartStep = (night: NightRecord, match: MatchRecord) => unknown;
const nothing: StartStep = () => {};

/** Who has a say before a match begins or is taken up again, in order. */
export const startSteps = {
  /** A group's result that has chosen the finalists. */
  groupResult: nothing,
  /** Asks a scoresheet night who won the bull, and starts again once that is known. */
  bullWinner: nothing,
  nightPause: nothing,
  notCancelled,
  venueRoute: nothing,
  leagueGate: nothing,
  /** A match that is over is opened again only when the user says so. */
  reopen: nothing,
};

interface ScorerModule {
  adapterFor(match: MatchRecord): { owner: string } | null;
}
const scorerOwnerOf = (match: MatchRecord) => (Vq.Scorer as ScorerModule | undefined)?.adapterFor(match)?.owner ?? null;

/** What is put back when the start fails, its save included. */
function rememberBefore(night: NightRecord, match: MatchRecord): () => void {
  const record = isNew(match) ? clone(match) : null;
  const { currentMatchId } = night;
  return () => {
    if (record) refill(match, record);
    night.currentMatchId = currentMatchId;
  };
}

ops.startMatch = (night, match) => {
  const fresh = isNew(match);
  adopt(match, night);
  const engineOwner = engineOwnerOf(match);
  emit('match:starting', { matchId: match.id, context: clone(match.context), engineOwner });
  if (Object.values<StartStep>(startSteps).some(step => step(night, match) === false)) return false;
  attemptStart(
    () => {
      if (fresh) begin(night, match);
      ops.hfInitLifecycle(match);
      completeOrder(match);
      open(night, match);
    },
    rememberBefore(night, match),
  );
  if (fresh) ops.hfCue('player');
  emit('match:started', { matchId: match.id, engineOwner, scorerOwner: scorerOwnerOf(match) });
};
