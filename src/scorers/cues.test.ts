/*
 * Checks which of two cues is heard when they come close together, and when there is silence. The
 * clock and the speaker are replaced, so that time moves only by hand and tones are recorded in
 * `heard` instead of sounded. What the cues remember outlives a single test, which is why the
 * setup moves time on and the cleanup ends every tone.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { clock } from '../core/clock';
import { ops } from '../core/operations';
import { replaceState, state } from '../data/document';
import type { Cue } from '../domain/match/throwing/cues';
import { aDocument } from '../testing/documents';
import { speaker } from './cues';

/**
 * Copies, because the tests write over the members of the very objects that the cues use.
 */
const real = { clock: { ...clock }, speaker: { ...speaker } };

/** The tones that were started: what ends each, and whether it was cut short. */
interface Heard {
  ended(): void;
  cut: boolean;
}
let heard: Heard[];
let now = 0;

beforeEach(() => {
  replaceState(aDocument());
  // Time is never set back. Ten seconds take each test well past the 220 milliseconds in which the
  // last cue of the test before could still block.
  now += 10_000;
  heard = [];
  clock.now = () => now;
  speaker.available = () => true;
  speaker.play = (_tone, ended) => {
    const tone: Heard = { ended, cut: false };
    heard.push(tone);
    return () => {
      tone.cut = true;
    };
  };
});
afterEach(() => {
  // Ending a tone clears it as the one sounding, so no priority is carried into the next test.
  for (const tone of heard) tone.ended();
  Object.assign(clock, real.clock);
  Object.assign(speaker, real.speaker);
});

// The numbers are the milliseconds between the cues. At 100 an equal cue falls within the window
// of 220 and is dropped; at 250 it is past it. At 50 a bust, priority 8, cuts off an input,
// priority 1, but not the other way round.
it.each<[string, Cue, number, Cue, boolean]>([
  ['drops an equal cue that comes too soon', 'input', 100, 'input', false],
  ['plays an equal cue after a while', 'input', 250, 'input', true],
  ['lets a higher cue cut in', 'input', 50, 'bust', true],
  ['drops a lower one', 'bust', 50, 'input', false],
  ["drops the visit's checkout after the leg's own cue", 'leg-win', 0, 'checkout', false],
])('%s', (_what, first, wait, second, plays) => {
  expect(ops.hfCue(first)).toBe(true);
  now += wait;
  expect(ops.hfCue(second)).toBe(plays);
  // A second cue that plays cuts the first, even after the window, since the first has not ended
  // here.
  expect(heard.map(tone => tone.cut)).toEqual(plays ? [true, false] : [false]);
});

it('lets any cue follow a tone that has ended', () => {
  ops.hfCue('bust');
  // With nothing sounding the priority to beat is 0, so an input passes although 50 milliseconds
  // lie within the window.
  heard[0]!.ended();
  now += 50;
  expect(ops.hfCue('input')).toBe(true);
});

it('is silent when sounds are off, or the device has none', () => {
  state.settings.soundEnabled = false;
  expect(ops.hfCue('180')).toBe(false);
  state.settings.soundEnabled = true;
  speaker.available = () => false;
  expect(ops.hfCue('180')).toBe(false);
  expect(heard).toEqual([]);
});
