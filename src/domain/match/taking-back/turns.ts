/** Taking back what was entered last: a dart of the turn in progress, or the last completed turn. */
import type { JsonRecord } from '../../../core/json';
import type { EngineRecord, Id, MatchRecord, PlayerId } from '../../../data/records';
import { isTargetGame, isX01 } from '../../sides/sides';
import { ui653CurrentPlayerId } from '../../sides/thrower';
import { wholly } from './wholly';

/** What going back to the previous player removes. */
export interface PreviousTurn {
  kind: 'x01' | 'cricket' | 'mickey';
  playerId: PlayerId;
  sideId: Id | null;
  team: boolean;
  /** Darts of the turn in progress, which are removed too. */
  partial: number;
  /** X01: the visit, and whether digits have been typed since. */
  visit?: object;
  currentInput?: boolean;
  /** Target games: the darts of the turn, and where they stand among the events. */
  turn?: JsonRecord[];
  start?: number;
  end?: number;
}

/** Each kind of game that goes back turn by turn fills its place. */
export interface TurnRules {
  /** Whether a dart of the turn in progress can be taken back. */
  canUndoDart(match: MatchRecord): boolean;
  undo(match: MatchRecord): boolean;
  previous(match: MatchRecord): PreviousTurn | null;
  /** Leaves the match as if the turn, and all since, had never been thrown; its player throws next. */
  rewind(match: MatchRecord, turn: PreviousTurn): void;
}

export const turnRules: Record<'x01' | 'target', TurnRules | null> = { x01: null, target: null };

const rulesOf = (match?: MatchRecord | null): TurnRules | null => {
  if (match?.status !== 'in-progress' || !match.engine) return null;
  if (isX01(match)) return turnRules.x01;
  return isTargetGame(match) ? turnRules.target : null;
};

export const canUndoDart = (match: MatchRecord): boolean => rulesOf(match)?.canUndoDart(match) ?? false;
export const previousTurn = (match: MatchRecord): PreviousTurn | null => rulesOf(match)?.previous(match) ?? null;
export const canPrevious = (match: MatchRecord): boolean => previousTurn(match) !== null;

/** Who would throw if the latest snapshot were put back. */
const throwerBefore = (match: MatchRecord) =>
  ui653CurrentPlayerId({ ...match, engine: match.engine!.undoStack.at(-1) as EngineRecord });

/** Takes back one dart of the turn in progress; it never changes who throws. */
export function takeBackDart(match: MatchRecord): boolean {
  if (!canUndoDart(match)) return false;
  const [now, before] = [ui653CurrentPlayerId(match), throwerBefore(match)];
  if (now === before) return rulesOf(match)!.undo(match);
  console.warn(`A dart of ${before} is not taken back while ${now} is to throw.`);
  return false;
}

/** Takes back the last completed turn; false when there is none. */
export function takeBackTurn(match: MatchRecord): PreviousTurn | false {
  const turn = previousTurn(match);
  if (!turn) return false;
  wholly(match, () => rulesOf(match)!.rewind(match, turn));
  Object.assign(match, {
    status: 'in-progress',
    winnerId: null,
    ...('winnerSideId' in match && { winnerSideId: null }),
    completedAt: null,
    finishUndo: null,
  });
  return turn;
}
