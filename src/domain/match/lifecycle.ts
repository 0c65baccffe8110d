/** Legs and sets: how won legs are counted, when play waits, and how the next leg begins. */
import { fieldsOf } from '../../core/json';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { CompetitorId, EnginePhase, GolfGame, MatchRecord, PlayerId, Tally } from '../../data/records';
import { hfFormatForMatch } from '../match-format';
import { t641LegTurnOrder } from '../sides/order';
import { ui653ApplyPending } from '../sides/pending-order';
import { competitorIds, isTargetGame, isTeamPlay } from '../sides/sides';
import type { Game } from '../sides/thrower';
import { type EngineFamily, familyIdOf, familyOf } from './families';
import { type ByHand, isEnteredByHand } from './result/shared';

export type LegResult = 'leg' | 'set' | 'match';

/** The last won leg, while the match waits for the next one. */
export interface LastTransition {
  kind: LegResult;
  winnerId: CompetitorId;
  legNumber: number;
  setNumber: number;
  adapter?: string;
}

declare module '../../data/records' {
  interface MatchRecord {
    lastTransition?: LastTransition | null;
  }
}

declare module '../../core/operations' {
  interface Operations {
    hfInitLifecycle<Played extends Game>(match: Played): Played;
    hfRecordLegResult(match: Game, winner: CompetitorId): LegResult;
    hfAdvanceLeg<Played extends Game>(match: Played): Played | false;
  }
}

const PHASES: readonly unknown[] = ['active', 'leg-complete', 'set-complete', 'match-complete'] satisfies EnginePhase[];

const phaseOf = ({ phase }: { phase?: EnginePhase }): EnginePhase => (PHASES.includes(phase) ? phase! : 'active');

/** Whether darts can be entered. */
export const isInPlay = ({ status, engine }: MatchRecord): boolean =>
  status === 'in-progress' && engine !== null && phaseOf(engine) === 'active';

/** Whether a won leg or set waits for the next leg. */
export const isPaused = ({ engine }: Game): boolean =>
  engine?.phase === 'leg-complete' || engine?.phase === 'set-complete';

const isGolfGame = (game: Game): game is GolfGame => familyIdOf(game) === 'golf';

const atLeastOne = (value: unknown) => Math.max(1, Number(value) || 1);
const tallyOf = (ids: readonly CompetitorId[], counted: Tally = {}): Tally =>
  Object.fromEntries(ids.map(id => [id, Number(counted[id]) || 0]));

ops.hfInitLifecycle = match => {
  // A golf game has an engine only to count its legs, and older ones have none.
  if (isGolfGame(match)) match.engine ??= familyOf<GolfGame>(match)?.newEngine(match);
  const { engine } = match;
  if (!engine) return match;
  const ids = competitorIds(match);
  engine.phase = phaseOf(engine);
  engine.legNumber = atLeastOne(engine.legNumber);
  engine.setNumber = atLeastOne(engine.setNumber);
  match.legWins = tallyOf(ids, match.legWins);
  match.setWins = tallyOf(ids, match.setWins);
  match.currentSetLegWins = tallyOf(ids, match.currentSetLegWins);
  return match;
};

/** A single game of Cricket counts no leg, though whoever enters its result by hand gives the winner one. */
export function countedLegs(match: Pick<Partial<MatchRecord>, 'legWins' | 'matchFormat' | 'bestOf' | ByHand>): Tally {
  const isSingle = isTargetGame(match) && hfFormatForMatch(match).mode === 'off';
  return isSingle && isEnteredByHand(match) ? {} : (match.legWins ?? {});
}

/** Counts the leg for its winner and tells what it decided. */
function countLeg(match: Game, winner: CompetitorId): LegResult {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormatForMatch(match);
  const add = (tally: Tally) => {
    tally[winner] = (tally[winner] ?? 0) + 1;
    return tally[winner];
  };
  const legs = add(match.legWins!);
  if (mode === 'off') return 'match';
  if (mode === 'legs') return legs >= legsToWin ? 'match' : 'leg';
  if (add(match.currentSetLegWins!) < legsPerSetToWin) return 'leg';
  return add(match.setWins!) >= setsToWin ? 'match' : 'set';
}

/** Takes the latest leg from its winner's counts, and the set when it won one. */
export function uncountLeg(match: Game, winner: CompetitorId, wonSet: boolean): void {
  const { legWins, currentSetLegWins, setWins } = match;
  const sets = hfFormatForMatch(match).mode === 'sets';
  for (const tally of [legWins, sets && currentSetLegWins, sets && wonSet && setWins]) {
    if (tally) tally[winner] = Math.max(0, (tally[winner] ?? 0) - 1);
  }
}

ops.hfRecordLegResult = (match, winner) => {
  ops.hfInitLifecycle(match);
  const result = countLeg(match, winner);
  match.engine!.phase = `${result}-complete`;
  return result;
};

/** Counts a won leg, and keeps what it decided for the pause that follows. */
export function countWonLeg(match: Game, winner: CompetitorId, adapter?: EngineFamily): LegResult {
  const kind = ops.hfRecordLegResult(match, winner);
  const { legNumber = 1, setNumber = 1 } = match.engine!;
  match.lastTransition = { kind, winnerId: winner, legNumber, setNumber, ...(adapter && { adapter }) };
  return kind;
}

/** Takes back the leg that play has stopped for, and what it won; its darts stay. Nothing while a leg is running. */
export function takeBackLeg(match: Game): void {
  const { engine, lastTransition } = match;
  if (!engine || phaseOf(engine) === 'active') return;
  const winner = lastTransition?.winnerId;
  if (!winner) throw new Error('The completed leg has no winner to reverse.');
  uncountLeg(match, winner, engine.phase !== 'leg-complete');
  const legs = match.legs?.filter(leg => leg.number !== (engine.legNumber ?? 1));
  Object.assign(match, { legs, lastTransition: null });
  engine.phase = 'active';
}

/** Begins the next leg of a match that waits for it. */
export function nextLeg<Played extends Game>(match: Played): Played {
  const { phase, legNumber = 1, setNumber = 1 } = match.engine!;
  if (phase === 'set-complete') match.currentSetLegWins = tallyOf(competitorIds(match));
  familyOf(match)?.legs?.reset(match, legNumber + 1);
  ops.hfInitLifecycle(match);
  Object.assign(match.engine!, {
    legNumber: legNumber + 1,
    setNumber: phase === 'set-complete' ? setNumber + 1 : setNumber,
    phase: 'active',
  });
  match.lastTransition = null;
  if ('challengeTies' in match && match.challengeTies) match.challengeTies = null;
  return match;
}

ops.hfAdvanceLeg = match => {
  if (!isPaused(match)) return false;
  // Golf takes a waiting order when it sets its hole up.
  if (!isGolfGame(match)) ui653ApplyPending(match as MatchRecord);
  return nextLeg(match);
};

function nextStarter(match: Game): PlayerId | undefined {
  if (isGolfGame(match)) return familyOf(match)?.legs?.nextStarter(match);
  const { pendingThrowOrder, pendingTeamOrder, engine } = match;
  if (pendingTeamOrder) return pendingTeamOrder.members[pendingTeamOrder.sideIds[0]!]?.[0];
  if (pendingThrowOrder) return pendingThrowOrder.order[0];
  if (isTeamPlay(match)) return t641LegTurnOrder(match, (engine?.legNumber ?? 1) + 1)[0]?.playerId;
  return familyOf(match)?.legs?.nextStarter(match) ?? match.playerIds[0];
}

export const hfNextStarterName = (match: Game): string => nameOf(nextStarter(match));

/** Clears what legs, sets and an earlier result have left on a match that starts again. */
export function m27ResetLifecycle(match: MatchRecord): void {
  match.setWins = tallyOf(competitorIds(match));
  match.currentSetLegWins = tallyOf(competitorIds(match));
  for (const field of OUTCOMES) fieldsOf(match)[field] = null;
}
const OUTCOMES = [
  'lastTransition',
  'targetFinishUndo',
  'winnerSideId',
  'challengeTies',
  'challengePlacementIds',
  'totalDartsWinnerId',
  'result',
];
