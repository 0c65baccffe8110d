/** The short tones by which a scorer hears, with the eyes on the board, what has been entered. */

import { clock } from '../core/clock';
import { afterPaint } from '../core/dom';
import { remembered } from '../core/memory';
import { ops } from '../core/operations';
import { state } from '../data/document';
import '../domain/match/throwing/cues';
import type { Cue } from '../domain/match/throwing/cues';

interface Tone {
  /** Of two cues that come together, the higher one is heard. */
  priority: number;
  frequency: number;
  wave: OscillatorType;
}

const tone = (priority: number, frequency: number, wave: OscillatorType = 'sine'): Tone => ({
  priority,
  frequency,
  wave,
});
const TONES: Record<Cue, Tone> = {
  input: tone(1, 440),
  player: tone(2, 520),
  100: tone(3, 620),
  140: tone(4, 720),
  checkout: tone(6, 760),
  180: tone(7, 880),
  bust: tone(8, 180, 'sawtooth'),
  'leg-win': tone(9, 660),
  'set-win': tone(10, 740),
  'match-win': tone(11, 840),
};
const UNKNOWN = tone(1, 440);

/** Milliseconds in which only a higher cue is heard. */
const WINDOW = 220;
/** Milliseconds that a tone waits after its tap's frame: the first tone opens the device's sound, which takes long. */
const AFTER_PAINT = 20;
/** Seconds after which the tone is at its loudest, has faded, and stops. */
const [PEAK, FADED, END] = [0.01, 0.18, 0.2];
const [SILENT, LOUD] = [0.0001, 0.08];

let audio: AudioContext | undefined;

function startTone({ frequency, wave }: Tone): OscillatorNode {
  audio ??= new AudioContext();
  if (audio.state === 'suspended') audio.resume().catch(() => {});
  const now = audio.currentTime;
  const volume = audio.createGain();
  volume.gain.setValueAtTime(SILENT, now);
  volume.gain.exponentialRampToValueAtTime(LOUD, now + PEAK);
  volume.gain.exponentialRampToValueAtTime(SILENT, now + FADED);
  const source = audio.createOscillator();
  source.type = wave;
  source.frequency.value = frequency;
  source.connect(volume);
  volume.connect(audio.destination);
  source.start(now);
  source.stop(now + END);
  return source;
}

/** The device's sound. Tests replace it. */
export const speaker = {
  available: () => 'AudioContext' in globalThis,
  /** Sounds a tone and answers what stops it. */
  play(tone: Tone, ended: () => void): () => void {
    let source: OscillatorNode | undefined;
    let stopped = false;
    const start = () => {
      try {
        if (stopped) return;
        source = startTone(tone);
        source.onended = ended;
      } catch {
        ended();
      }
    };
    afterPaint(start, AFTER_PAINT);
    return () => {
      stopped = true;
      source?.stop();
    };
  },
};

interface Sounding {
  priority: number;
  stop(): void;
}
const cue = remembered(() => ({ sounding: null as Sounding | null, blockedUntil: 0 }));

function sound(next: Tone): void {
  cue.sounding?.stop();
  const started: Sounding = { priority: next.priority, stop: () => {} };
  cue.sounding = started;
  started.stop = speaker.play(next, () => {
    if (cue.sounding === started) cue.sounding = null;
  });
}

ops.hfCue = kind => {
  if (state.settings.soundEnabled === false || !speaker.available()) return false;
  const next = Object.hasOwn(TONES, kind) ? TONES[kind] : UNKNOWN;
  const now = clock.now();
  if (now < cue.blockedUntil && next.priority <= (cue.sounding?.priority ?? 0)) return false;
  sound(next);
  cue.blockedUntil = now + WINDOW;
  return true;
};
