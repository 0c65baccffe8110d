/** Legs and sets: how won legs are counted, when play waits, and how the next leg begins. */
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { CompetitorId, EnginePhase, EngineRecord, MatchRecord, PlayerId, Tally } from '../../data/records';
import { hfFormatForMatch } from '../match-format';
import { t641LegTurnOrder } from '../sides/order';
import { ui653ApplyPending } from '../sides/pending-order';
import { competitorIds, isTeamPlay } from '../sides/sides';
import { familyOf } from './families';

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
    hfInitLifecycle(match: MatchRecord): MatchRecord;
    hfRecordLegResult(match: MatchRecord, winner: CompetitorId): LegResult;
    hfAdvanceLeg(match: MatchRecord): MatchRecord | false;
  }
}

const PHASES: readonly unknown[] = ['active', 'leg-complete', 'set-complete', 'match-complete'] satisfies EnginePhase[];

const phaseOf = (engine: EngineRecord): EnginePhase => (PHASES.includes(engine.phase) ? engine.phase! : 'active');

/** Whether darts can be entered. */
export const isInPlay = ({ status, engine }: MatchRecord): boolean =>
  status === 'in-progress' && engine !== null && phaseOf(engine) === 'active';

/** Whether a won leg or set waits for the next leg. */
export const isPaused = ({ engine }: MatchRecord): boolean =>
  engine?.phase === 'leg-complete' || engine?.phase === 'set-complete';

const atLeastOne = (value: unknown) => Math.max(1, Number(value) || 1);
const tallyOf = (ids: readonly CompetitorId[], counted: Tally = {}): Tally =>
  Object.fromEntries(ids.map(id => [id, Number(counted[id]) || 0]));

ops.hfInitLifecycle = match => {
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

/** Counts the leg for its winner and tells what it decided. */
function countLeg(match: MatchRecord, winner: CompetitorId): LegResult {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormatForMatch(match);
  const add = (tally: Tally) => {
    tally[winner] = (tally[winner] ?? 0) + 1;
    return tally[winner];
  };
  const legs = add(match.legWins);
  if (mode === 'off') return 'match';
  if (mode === 'legs') return legs >= legsToWin ? 'match' : 'leg';
  if (add(match.currentSetLegWins!) < legsPerSetToWin) return 'leg';
  return add(match.setWins!) >= setsToWin ? 'match' : 'set';
}

/** Takes the latest leg from its winner's counts, and the set when it won one. */
export function uncountLeg(match: MatchRecord, winner: CompetitorId, wonSet: boolean): void {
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

/** Begins the next leg of a match that waits for it. */
export function nextLeg(match: MatchRecord): MatchRecord {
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
  if (match.challengeTies) match.challengeTies = null;
  return match;
}

ops.hfAdvanceLeg = match => {
  if (!isPaused(match)) return false;
  ui653ApplyPending(match);
  return nextLeg(match);
};

function nextStarter(match: MatchRecord): PlayerId | undefined {
  const { pendingThrowOrder, pendingTeamOrder, engine } = match;
  if (pendingTeamOrder) return pendingTeamOrder.members[pendingTeamOrder.sideIds[0]!]?.[0];
  if (pendingThrowOrder) return pendingThrowOrder.order[0];
  if (isTeamPlay(match)) return t641LegTurnOrder(match, (engine?.legNumber ?? 1) + 1)[0]?.playerId;
  return familyOf(match)?.legs?.nextStarter(match) ?? match.playerIds[0];
}

export const hfNextStarterName = (match: MatchRecord): string => nameOf(nextStarter(match));

/** Clears what legs, sets and an earlier result have left on a match that starts again. */
export function m27ResetLifecycle(match: MatchRecord): void {
  match.setWins = tallyOf(competitorIds(match));
  match.currentSetLegWins = tallyOf(competitorIds(match));
  for (const field of OUTCOMES) match[field] = null;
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
