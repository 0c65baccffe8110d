/** What one dart means: the targets it may count for, its marks, and who gets points for a surplus. */
import type { CompetitorId, MatchRecord, Tally } from '../../data/records';
import { dartHit } from '../../domain/darts';
import { MICKEY_TARGETS } from '../../domain/games/tables';
import { competitorIds } from '../../domain/sides/sides';
import {
  hasClosed,
  MARKS_TO_CLOSE,
  marksOn,
  pointsOf,
  type Target,
  type TargetEngine,
  type TargetEvent,
  targetsOf,
  variantOf,
} from './engine';

const BULL_VALUE = 25;
const MOST_BULL_MARKS = 2;
const OVERKILL_LEAD = 200;

export const isBand = (target: unknown): target is 'D' | 'T' => target === 'D' || target === 'T';

export const actualDartValue = (ring: string, number: string | number): number => dartHit(ring, number).value;

/** The lowest number of a Tactics board. */
export const tacticsRangeOf = ({ tacticsRange }: MatchRecord): number =>
  Math.min(15, Math.max(12, Number(tacticsRange) || 15));

export const isSlop = (match: MatchRecord): boolean => match.tacticsMode === 'slop';

/** Every double and treble counts for its band, the double Bull too. */
function choicesOn(board: readonly Target[], ring: string, number: string): Target[] {
  if (number === 'SB') return ['Bull'];
  if (number === 'DB') return ['Bull', 'D'];
  if (!/^([1-9]|1\d|20)$/.test(number)) return [];
  return [...(board.includes(number) ? [number] : []), ...(isBand(ring) ? [ring] : [])];
}

export const mickeyChoices = (ring: string, number: string | number): Target[] =>
  choicesOn(MICKEY_TARGETS, ring, String(number));

/** Strict Tactics gives a band only the numbers of its range. */
export function tacticsChoices(match: MatchRecord, ring: string, number: string | number): Target[] {
  const choices = choicesOn(targetsOf(match), ring, String(number));
  const qualifies = isSlop(match) || Number(number) >= tacticsRangeOf(match);
  return qualifies ? choices : choices.filter(target => !isBand(target));
}

/** The marks that a Mickey or Tactics dart gives the target it is credited to. */
export function ui6511MickeyMarks(ring: string, number: string | number, credit?: Target | null): number {
  if (!credit) return 0;
  if (isBand(credit)) return 1;
  if (credit === 'Bull') return number === 'DB' ? 2 : 1;
  return { D: 2, T: 3 }[ring] ?? 1;
}

/** What a surplus is worth. A band has no value of its own, and scores the whole dart. */
function ui6511MickeyPoints(credit: Target, overflow: number, faceValue: number): number {
  if (overflow <= 0) return 0;
  return isBand(credit) ? faceValue : overflow * (credit === 'Bull' ? BULL_VALUE : Number(credit));
}

export const cricketMarks = ({ target, multiplier }: Pick<TargetEvent, 'target' | 'multiplier'>): number =>
  Math.min(Number(multiplier) || 1, target === 'Bull' ? MOST_BULL_MARKS : MARKS_TO_CLOSE);

export const surplus = (before: number, marks: number): number =>
  marks - Math.min(marks, Math.max(0, MARKS_TO_CLOSE - before));

/** The rule of the whole family: marks close a target, and those left over score while an opponent has it open. */
export const cricketTransition = (before: number, marks: number, opponentOpen = true, scoring = true, value = 20) => ({
  marks: Math.min(MARKS_TO_CLOSE, before + marks),
  points: scoring && opponentOpen ? surplus(before, marks) * value : 0,
});

/** The same for a dart of one mark. */
export const mickeyTransition = (before: number, opponentOpen = true, scoring = true, value = 0) =>
  cricketTransition(before, 1, opponentOpen, scoring, value);

export const opponentsOf = (match: MatchRecord, id: CompetitorId): CompetitorId[] =>
  competitorIds(match).filter(other => other !== id);

/** The target that a dart counts for, when it is one of the board. */
export function creditOf(match: MatchRecord, { miss, target, creditTarget }: TargetEvent): Target | null {
  const credit = ['mickey', 'tactics'].includes(variantOf(match)) ? creditTarget : target;
  return !miss && credit && targetsOf(match).includes(String(credit)) ? String(credit) : null;
}

export function setMarks(engine: TargetEngine, id: CompetitorId, target: Target, marks: number): void {
  engine.marks[id] = { ...engine.marks[id], [target]: marks };
}

/** Points go only to those who play in the match. */
export function addPoints(engine: TargetEngine, awards: Tally): void {
  for (const [id, points] of Object.entries(awards)) {
    if (Object.hasOwn(engine.marks, id)) engine.points[id] = pointsOf(engine, id) + (Number(points) || 0);
  }
}

/**
 * Puts a dart's marks on the board and into its event. Answers what its surplus scores, and the opponents who have the
 * target open; null for a dart that counts for nothing.
 */
function mark(engine: TargetEngine, match: MatchRecord, id: CompetitorId, event: TargetEvent, marks: number) {
  const target = creditOf(match, event);
  if (!target) return null;
  const before = marksOn(engine, id, target);
  const open = opponentsOf(match, id).filter(other => !hasClosed(engine, other, target));
  const value = ui6511MickeyPoints(target, 1, event.actualValue ?? 0);
  const after = cricketTransition(before, marks, open.length > 0, Boolean(match.scoringMode), value);
  setMarks(engine, id, target, after.marks);
  Object.assign(event, { marks, overflow: surplus(before, marks) });
  return { points: after.points, open };
}

function award(engine: TargetEngine, event: TargetEvent, receivers: readonly CompetitorId[], points: number): void {
  event.pointAwards = points ? Object.fromEntries(receivers.map(id => [id, points])) : {};
  event.points = points * receivers.length;
  addPoints(engine, event.pointAwards);
}

const creditMarks = ({ ring = 'S', number = '', creditTarget }: TargetEvent) =>
  ui6511MickeyMarks(ring, number, creditTarget);

/** Each scores a dart for a player or a side, and writes into the event what came of it. */
type Scoring = (engine: TargetEngine, match: MatchRecord, id: CompetitorId, event: TargetEvent) => TargetEvent;

const scoreCricketEvent: Scoring = (engine, match, id, event) => {
  const marked = mark(engine, match, id, event, cricketMarks(event));
  if (marked) award(engine, event, variantOf(match) === 'cutthroat' ? marked.open : [id], marked.points);
  return event;
};

/** How far an award would put a competitor ahead of the last of the others. */
function tacticsPointLead(engine: TargetEngine, id: CompetitorId, points: number): number {
  const others = Object.keys(engine.points).filter(other => other !== id);
  const lowest = others.length ? Math.min(...others.map(other => pointsOf(engine, other))) : 0;
  return pointsOf(engine, id) + points - lowest;
}

const scoreTacticsEvent: Scoring = (engine, match, id, event) => {
  const marked = mark(engine, match, id, event, creditMarks(event));
  if (!marked) return event;
  const { points } = marked;
  const withheld = points > 0 && match.tacticsOverkill && tacticsPointLead(engine, id, points) >= OVERKILL_LEAD;
  if (withheld) Object.assign(event, { overkill: true, note: 'OVERKILL · points not added' });
  award(engine, event, [id], withheld ? 0 : points);
  return event;
};

const scoreMickeyEvent: Scoring = (engine, match, id, event) => {
  Object.assign(event, { marks: 0, overflow: 0 });
  event.points = mark(engine, match, id, event, creditMarks(event))?.points ?? 0;
  addPoints(engine, { [id]: event.points });
  return event;
};

const SCORING: Record<string, Scoring> = { tactics: scoreTacticsEvent, mickey: scoreMickeyEvent };

export const scoreEvent: Scoring = (engine, match, id, event) =>
  event.miss ? event : (SCORING[variantOf(match)] ?? scoreCricketEvent)(engine, match, id, event);
