/** The targets that a game of Half It calls, one after another. */
import { shuffled } from '../../core/clock';
import { randomNumbers } from './random-numbers';
import { HALF_IT_DEFAULT } from './tables';

export const MOST_TARGETS = 20;
export const MOST_POINTS = 180;

/** By the word that is typed for them. */
const NAMED: Record<string, string> = {
  ANY: 'ANY',
  ANYSCORE: 'ANY',
  D: 'D',
  T: 'T',
  B: 'Bull',
  BULL: 'Bull',
  ODD: 'ODD',
  EVEN: 'EVEN',
  '3C': '3C',
  BWB: 'BWB',
  WBW: 'WBW',
  BOW: 'BOW',
  BOWTIE: 'BOW',
};

const isBoardNumber = (number: number) => number >= 1 && number <= 20;

function exactScore(points: number): string {
  if (points < 1 || points > MOST_POINTS) throw new Error('Exact Half It score must be from 1 to 180.');
  return `Score:${points}`;
}

/** A target as it is stored, from what was typed or chosen; null for nothing. */
export function v45HalfToken(text: unknown): string | null {
  const typed = String(text ?? '').trim();
  if (!typed) return null;
  const word = typed.toUpperCase().replace(/\s/g, '');
  const wedge = Number(/^WEDGE:(\d{1,2})$/i.exec(typed)?.[1]);
  const score = /^SCORE[:=](\d{1,3})$/.exec(word)?.[1];
  const number = /^\d+$/.test(word) ? Number(word) : 0;

  if (isBoardNumber(wedge)) return `Wedge:${wedge}`;
  if (score) return exactScore(Number(score));
  if (isBoardNumber(number)) return String(number);
  if (Object.hasOwn(NAMED, word)) return NAMED[word]!;
  throw new Error(`Invalid Half It target “${typed}”.`);
}

function typedSequence(text: unknown): string[] {
  const targets = String(text ?? '')
    .split(',')
    .map(v45HalfToken)
    .filter(target => target !== null);
  if (!targets.length) throw new Error('Add at least one Half It target.');
  if (targets.length > MOST_TARGETS) throw new Error('Half It supports up to 20 sequence elements.');
  return targets;
}

/** `text` is the sequence of a custom game: its targets with commas between them. */
export function halfItSequenceFor(mode: unknown, text?: unknown): string[] {
  if (mode === 'custom' || mode === 'builder') return typedSequence(text);
  return mode === 'random' ? shuffled([...randomNumbers(6).map(String), 'D', 'T', 'Bull']) : [...HALF_IT_DEFAULT];
}
