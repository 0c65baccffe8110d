/** Whether a fixture may start now. These rules know no document, so they serve shared matches as well. */

export interface SchedulingRow {
  id: string;
  stage?: number;
  players?: readonly string[];
  status?: string;
  /** Of a shared match: the device that scores it, its board, and the device it is being sent to. */
  owner?: string | null;
  board?: string | null;
  reserved?: string | null;
}

type SchedulingReason =
  'match_not_found' | 'match_not_ready' | 'boards_busy' | 'players_busy' | 'stage_locked' | 'earlier_match_ready';
export type SchedulingVerdict = { ok: true } | { ok: false; reason: SchedulingReason };

interface ScheduledStage {
  number: number;
  type?: string;
  requiresPreviousResults?: boolean;
}

export interface SchedulingQuestion {
  matches?: readonly SchedulingRow[];
  match?: SchedulingRow | null;
  boardCount?: unknown;
  allowStageOverlap?: boolean;
  plans?: readonly ScheduledStage[];
}

/**
 * Upper limit for both board count functions: one refuses a value beyond it, the other falls back
 * to 1.
 */
export const MOST_BOARDS = 32;
const isBoardCount = (count: number) => Number.isInteger(count) && count >= 1 && count <= MOST_BOARDS;

/**
 * For a value someone enters: numeric text such as '4' is converted, while 0, 33 or 2.5 throws.
 */
export function vqBoardCount(value: unknown): number {
  if (!isBoardCount(Number(value))) throw new Error('Choose between 1 and 32 boards.');
  return Number(value);
}

/**
 * The lenient counterpart for stored values: an unusable count becomes one board, so judging a
 * fixture never throws over it.
 */
const count = (value: unknown): number => (isBoardCount(Number(value)) ? Number(value) : 1);

/** A match that is being scored, or whose result waits for the host. */
export const isLive = (status: unknown): boolean =>
  status === 'in-progress' || status === 'in_progress' || status === 'awaiting_approval';

/**
 * A row without a status counts as open.
 */
const terminal = ({ status = '' }: SchedulingRow): boolean => ['completed', 'complete', 'cancelled'].includes(status);

/** It holds a board, and its players. */
const held = (row: SchedulingRow): boolean =>
  !terminal(row) && (isLive(row.status) || Boolean(row.owner || row.board || row.reserved));

/**
 * A missing or zero stage counts as the first.
 */
const stageOf = (row: SchedulingRow) => Number(row.stage) || 1;

export const mayBeginEarly = (plan: ScheduledStage | undefined) =>
  plan && !plan.requiresPreviousResults && !/knockout|qualif|playoff/i.test(plan.type ?? '');

/**
 * Gives the first reason against the match, or null. The order matters, as a full set of boards is
 * reported before busy players, and both before the stage rules.
 */
function objection({ matches = [], match, boardCount, allowStageOverlap, plans = [] }: SchedulingQuestion) {
  if (!match) return 'match_not_found';
  if (terminal(match)) return 'match_not_ready';
  // Of rows with the same id the last one counts, so a duplicate cannot occupy two boards.
  const rows = [...new Map(matches.map(row => [row.id, row])).values()];
  // The match itself is left out, or its own board or reservation would count against it.
  const open = rows.filter(row => row.id !== match.id && !terminal(row));
  const busy = open.filter(held);
  if (busy.length >= count(boardCount)) return 'boards_busy';
  const busyPlayers = new Set(busy.flatMap(row => row.players ?? []));
  const playersFree = ({ players = [] }: SchedulingRow) => !players.some(id => busyPlayers.has(id));
  if (!playersFree(match)) return 'players_busy';

  const stage = stageOf(match);
  const earlier = open.filter(row => stageOf(row) < stage);
  if (!earlier.length) return null;
  // Overlap reaches back one stage only: with stage 1 still open, stage 2 may begin but stage 3
  // stays locked.
  const isNext = earlier.every(row => stageOf(row) === stage - 1);
  const plan = plans.find(({ number }) => Number(number) === stage);
  if (!allowStageOverlap || !isNext || !mayBeginEarly(plan)) return 'stage_locked';
  // An earlier match that could start now goes first. One whose players are busy, or not yet
  // known, does not hold up this match.
  return earlier.some(row => !held(row) && row.players?.length && playersFree(row)) ? 'earlier_match_ready' : null;
}

function evaluate(question: SchedulingQuestion): SchedulingVerdict {
  const reason = objection(question);
  return reason ? { ok: false, reason } : { ok: true };
}

export const VqNightScheduling = Object.freeze({ evaluate, held, terminal, count });
