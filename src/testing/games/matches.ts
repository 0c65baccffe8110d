/** Plays matches of any game through its real rules. */
import { clock } from '../../core/clock';
import { ops } from '../../core/operations';
import { replaceState } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';
import { isPaused } from '../../domain/match/lifecycle';
import { aDocument, aNight } from '../documents';
import { useStorage } from '../storage';

/** Random numbers that are the same in every run. */
export function seeded(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Ids and chance of the application follow these numbers. */
export function useSeed(seed: number): () => number {
  clock.random = seeded(seed);
  return clock.random;
}

/** Puts the match, alone in its night, into a document of its own, with nothing to draw. */
export function inNight(match: MatchRecord, change: Partial<NightRecord> = {}): NightRecord {
  const night = aNight('night', [match], change);
  useStorage();
  ops.renderApp = () => {};
  replaceState(aDocument({ nights: [night] }));
  return night;
}

const LONGEST_MATCH = 10_000;

/** Starts the match and lets `turn` enter something until it is over. Won legs are followed by the next. */
export function playMatch(night: NightRecord, match: MatchRecord, turn: (match: MatchRecord) => void): MatchRecord {
  ops.startMatch(night, match);
  for (let turns = 0; match.status !== 'completed'; turns += 1) {
    if (turns > LONGEST_MATCH) throw new Error('The match does not come to an end.');
    if (isPaused(match)) ops.hfAdvanceLeg(match);
    else turn(match);
  }
  return match;
}
