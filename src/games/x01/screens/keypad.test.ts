/*
 * Drives the typed visit from digit to recorded score, on a match that is really started for each
 * test. The local `type` helper sets the score left and feeds digits through the keypad; a test
 * then reads the preview, or submits and looks at the visits, the input that remains, the toast or
 * the sound. Toasts and dialogs are replaced by mocks, while the engine and the play code run for
 * real. Since state lives in the shared document and in the match, a test that submits twice also
 * moves the turn on.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import '../../../domain/match/start/start';
import { toast } from '../../../page/toast';
import { aMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { x01Engine } from '../engine';
import '../family';
import { changeX01Visit } from '../play';
import {
  bustButton,
  switchEntryMode,
  typeBackspace,
  typeDigit,
  v25InputPreview,
  v25PrimaryQuickScores,
  v25RoundInfo,
  v25SetXInput,
  v25SubmitCurrent,
} from './keypad';

// Vitest lifts these calls above the imports, so the keypad already receives the mocks when it
// loads.
vi.mock('../../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));

let match: MatchRecord;
beforeEach(() => {
  // Drops the calls of earlier tests, so that lastCall can only come from the current one.
  vi.mocked(toast).mockClear();
  match = aMatch('m');
  // Submitting looks for the open match by itself, so a match that was merely built would be
  // ignored.
  ops.startMatch(inNight(match), match);
});

/**
 * Sets the score of player `a` only, so it has an effect on previews while `a` is throwing. The
 * input is emptied directly, but digits go through typeDigit and so meet its length limit.
 */
function type(digits: string, remaining = 501, change: Partial<MatchRecord> = {}): void {
  Object.assign(match, change);
  x01Engine(match).remaining.a = remaining;
  x01Engine(match).input = '';
  for (const digit of digits) typeDigit(match, digit);
}
const visits = () => x01Engine(match).visits.map(({ score, bust }) => (bust ? `${score} bust` : score));

// The fourth digit of 1800 is dropped, which leaves 180. From 40, both 50 and 39 are busts: one
// goes below 0 and the other leaves 1.
it.each([
  [501, '', { valid: false, score: null, text: '—' }],
  [501, '1800', { valid: true, score: 180, after: 321, text: '501 → 321' }],
  [501, '179', { valid: false, after: 501, error: 'Invalid visit' }],
  [40, '50', { valid: true, after: 40, text: 'BUST' }],
  [40, '39', { valid: true, after: 40, text: 'BUST' }],
  [40, '40', { valid: true, after: 0, text: '40 → 0' }],
])('previews with %i left the score thrown %s', (remaining, digits, preview) => {
  type(digits, remaining);
  expect(v25InputPreview(match)).toMatchObject(preview);
});

// 310 would mean a visit of 191, and 322 one of 179, which no three darts make. 14410 is cut to
// four digits, and 1501 less 1441 is 60.
it.each([
  [501, '441', { valid: true, score: 60, after: 441, text: '60 scored' }],
  [501, '501', { valid: true, score: 0 }],
  [501, '502', { valid: false, after: 502, error: 'Invalid remaining score' }],
  [501, '310', { valid: false, error: 'Invalid remaining score' }],
  [501, '322', { valid: false, error: 'Invalid remaining score' }],
  [40, '1', { valid: false, error: 'That remaining score would be a bust' }],
  [1501, '14410', { valid: true, score: 60, after: 1441 }],
])('previews with %i left the score left %s', (remaining, digits, preview) => {
  type(digits, remaining, { entryMode: 'remaining' });
  expect(v25InputPreview(match)).toMatchObject(preview);
});

it('submits what is typed, and nothing as 0', () => {
  type('60');
  v25SubmitCurrent();
  // Nothing is typed any more, so this records the visit of 0.
  v25SubmitCurrent();
  expect(visits()).toEqual([60, 0]);
  type('179');
  v25SubmitCurrent();
  // A refused entry stays in the input, where it can still be corrected.
  expect([x01Engine(match).input, vi.mocked(toast).mock.lastCall]).toEqual(['179', ['Invalid visit', 'bust']]);
  switchEntryMode(match);
  expect(x01Engine(match).input).toBe('');
  // With the score left being typed, an empty entry is refused instead of becoming 0, so no third
  // visit appears.
  v25SubmitCurrent();
  expect(vi.mocked(toast).mock.lastCall).toEqual(['Enter a valid score', 'bust']);
  expect(visits()).toEqual([60, 0]);
});

it('replaces a total that was put back for a correction, or shortens it', () => {
  const retyped = (again: () => void) => {
    type('60');
    v25SubmitCurrent();
    // Puts the recorded 60 back as input. The next digit replaces it whole, so 4 and 5 give 45,
    // whereas a backspace first shortens it to 6 and the 5 then makes 65.
    changeX01Visit(null, match, x01Engine(match).visits[0]!.id);
    expect(x01Engine(match).input).toBe('60');
    again();
    typeDigit(match, '5');
    return x01Engine(match).input;
  };
  expect(retyped(() => typeDigit(match, '4'))).toBe('45');
  expect(retyped(() => typeBackspace(match))).toBe('65');
});

it('enters a quick score as typed digits would be', () => {
  v25SetXInput(match, 60);
  type('', 501, { entryMode: 'remaining' });
  // Returns the turn to player `a`, whose score was just set.
  x01Engine(match).activeIndex = 0;
  // Now 60 means the score left, so it would be a visit of 441. That is refused and the input is
  // emptied, not kept as a typed entry would be.
  v25SetXInput(match, 60);
  expect([x01Engine(match).input, visits()]).toEqual(['', [60]]);
  type('', 100);
  // From 100, leaving 60 records a visit of 40.
  v25SetXInput(match, 60);
  expect(visits()).toEqual([60, 40]);
});

it.each([
  [40, 'input'],
  [100, '100'],
  [160, '140'],
])('can be heard when a total of %i asks for its darts: %s', (remaining, cue) => {
  const heard = vi.spyOn(ops, 'hfCue');
  // Typing exactly what is left makes the total a finish that still waits for its number of darts.
  type(String(remaining), remaining);
  v25SubmitCurrent();
  expect(heard.mock.calls).toEqual([[cue]]);
  heard.mockRestore();
});

it('forgets a finish that was left open as soon as something is typed', () => {
  type('40', 40);
  v25SubmitCurrent();
  expect(x01Engine(match).pendingFinish).toMatchObject({ score: 40 });
  // The input is already empty here; the key press alone is enough to drop the pending finish.
  typeBackspace(match);
  expect(x01Engine(match).pendingFinish).toBeNull();
});

// Usual scores that are saved come first and in their own order, then other saved ones, then the
// remaining usual ones up to seven. In the second case 60 is saved twice but offered once, and 26
// comes before the fillers.
it.each([
  [
    [26, 32, 40, 41, 45, 50, 60, 81, 85, 100, 121, 140, 180],
    [41, 45, 60, 81, 85, 100, 140],
  ],
  [
    [100, 60, 26, 60],
    [60, 100, 26, 41, 45, 81, 85],
  ],
  [[], [41, 45, 60, 81, 85, 100, 140]],
  [null, [41, 45, 60, 81, 85, 100, 140]],
])('offers of the quick scores %j', (saved, picks) => {
  state.settings.quickScores = saved!;
  expect(v25PrimaryQuickScores()).toEqual(picks);
});

it('has a BUST button from 180 down, and a last round before the Bull', () => {
  type('', 180);
  expect(bustButton(match).available).toBe(true);
  type('', 181);
  expect(bustButton(match)).toEqual({ available: false, title: 'BUST unavailable above 180 · 181 remaining' });
  match.roundLimit = 1;
  expect(v25RoundInfo(match)).toEqual({ limit: 1, pending: false, round: 1, final: true });
  // A limit of 0 means that rounds are not limited, so no round is ever the final one.
  match.roundLimit = 0;
  expect(v25RoundInfo(match)).toMatchObject({ limit: 0, final: false });
});
