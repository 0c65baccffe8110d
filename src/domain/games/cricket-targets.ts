import { type JsonRecord, oneOf } from '../../core/json';
import { v22RoundLimit } from './labels/x01';
import { randomNumbers } from './random-numbers';
import { CRICKET_TARGETS, TACTICS_RANGES } from './tables';

interface TargetOptions {
  cricketVariant?: unknown;
  targets?: unknown;
  tacticsRange?: unknown;
}

const HIGHEST = 20;

/** The numbers from 20 down to the range, then any double, any treble and the Bull. */
export function tacticsTargets(options: TargetOptions): string[] {
  const range = Number(options.tacticsRange);
  const lowest = TACTICS_RANGES.includes(range) ? range : TACTICS_RANGES[0]!;
  const numbers = Array.from({ length: HIGHEST - lowest + 1 }, (_, index) => String(HIGHEST - index));
  return [...numbers, 'D', 'T', 'Bull'];
}

export function cricketTargets(match: TargetOptions): string[] {
  if (Array.isArray(match.targets) && match.targets.length) return match.targets;
  return match.cricketVariant === 'tactics' ? tacticsTargets(match) : [...CRICKET_TARGETS];
}

/** Six numbers that are drawn once for a match, and the Bull. */
export const randomCricketTargets = (): string[] => [
  ...randomNumbers(6)
    .sort((a, b) => b - a)
    .map(String),
  'Bull',
];

const TACTICS_ROUNDS = [0, 20, 50, 80];
const USUAL_ROUNDS = 50;

/** What a Tactics match stores of its options. 0 rounds means any number. */
export const tacticsOptions = ({ tacticsRange, tacticsMode, tacticsOverkill, tacticsRounds }: JsonRecord) => ({
  tacticsRange: oneOf(Number(tacticsRange), TACTICS_RANGES, 15),
  tacticsMode: oneOf(tacticsMode, ['slop'], 'strict'),
  tacticsOverkill: Boolean(tacticsOverkill),
  maxRounds: oneOf(v22RoundLimit(tacticsRounds, USUAL_ROUNDS), TACTICS_ROUNDS, USUAL_ROUNDS),
});
