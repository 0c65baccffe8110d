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
