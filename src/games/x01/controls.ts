/** What the buttons and keys of the X01 scorer do, each to the match that is open. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import type { MatchRecord, NightRecord } from '../../data/records';
import { saveSoon } from '../../data/save';
import type { Ring } from '../../domain/darts';
import type { BullDart } from '../../domain/match/throwing/bull-decider';
import { activeNight, openMatch } from '../../domain/open-play';
import { layerOpen } from '../../page/focus';
import { padKeys } from '../../page/pad-keys';
import { showRing } from '../../scorers/dart-pad';
import { x01Engine } from './engine';
import {
  awardX01BullDecider,
  cancelFinish,
  changeX01Visit,
  confirmX01Finish,
  editX01Visit,
  enterX01Dart,
  hfBustVisit,
  t641BullEvent,
  undoDeciderDart,
} from './play';
import { FINISH_WORDS } from './rules';
import { switchEntryMode, typeBackspace, typeDigit, v25SetXInput, v25SubmitCurrent } from './screens/keypad';
import { showTyped } from './screens/readout';

type Act = (match: MatchRecord, value: string, night: NightRecord | null) => unknown;
/**
 * Looks the match up at each press, not when the control is bound, so a handler cannot act on a
 * match opened earlier. With no open match the press does nothing. The night is null when none is
 * active.
 */
const onOpenMatch = (control: string, act: Act) =>
  onClick(control, value => {
    const match = openMatch();
    if (match) act(match, value, activeNight() ?? null);
  });

/**
 * Redraws the typed total after the act has run, so the readout shows what the act left in the
 * match.
 */
const onTyped = (control: string, type: Act) =>
  onOpenMatch(control, (match, value, night) => {
    type(match, value, night);
    showTyped(match);
  });
onTyped('data-v25-key', typeDigit);
onTyped('data-v25-back', typeBackspace);

onTyped('data-v25-quick', v25SetXInput);
onTyped('data-v25-submit', v25SubmitCurrent);
onTyped('data-hf-bust', hfBustVisit);
onOpenMatch('data-v25-entry-mode', switchEntryMode);

// The ring stays in the engine between presses, and a number key reads it from there: T and then
// 20 enters T20.
onOpenMatch('data-xdart-ring', (match, ring) => {
  x01Engine(match).ring = ring as Ring;
  saveSoon(match);
  showRing('xdart', ring);
});
onOpenMatch('data-xdart-number', (match, number, night) => enterX01Dart(night, match, x01Engine(match).ring, number));
// Bulls and misses pass a fixed S, because their name alone settles the value and the chosen ring
// must not matter.
onOpenMatch('data-xdart-special', (match, bull, night) => enterX01Dart(night, match, 'S', bull));
onOpenMatch('data-xdart-miss', (match, _value, night) => enterX01Dart(night, match, 'S', 'MISS'));

// The button supplies only the number of darts, as text. The segment word comes from the out rule,
// since a finish is refused when its word does not fit that rule.
onOpenMatch('data-x01-finish', (match, darts, night) =>
  confirmX01Finish(night, match, FINISH_WORDS[match.outMode], Number(darts)),
);
onOpenMatch('data-x01-finish-cancel', cancelFinish);

onOpenMatch('data-edit-xvisit', (match, id, night) => editX01Visit(night, match, id));
onOpenMatch('data-x01-rewind', (match, id, night) => changeX01Visit(night, match, id));

onOpenMatch('data-xbull-winner', (match, playerId, night) => awardX01BullDecider(night, match, playerId));
onOpenMatch('data-t641-bull', (match, kind) => t641BullEvent(match, kind as BullDart));
onOpenMatch('data-t641-bull-undo', undoDeciderDart);

padKeys('touch', 'data-v25-key', 'data-v25-back');
padKeys('touch', 'data-xdart-ring', 'data-xdart-number', 'data-xdart-special', 'data-xdart-miss');
padKeys('lift', 'data-v25-quick', 'data-v25-submit', 'data-hf-bust');

/**
 * Elements that use Enter themselves. A focused button, for instance, is already clicked by it, so
 * submitting as well would act twice.
 */
const TAKES_KEYS = 'input, select, textarea, button, [contenteditable]';

/** A keyboard's Enter submits what has been typed, unless it was meant for something else. */
export function watchEnterKey(): void {
  document.addEventListener('keydown', event => {
    // A held key repeats its event, which could submit again after the first total went in.
    if (event.key !== 'Enter' || event.repeat || !$('.v25-x01') || layerOpen()) return;
    const match = openMatch();
    const engine = match && x01Engine(match);
    // Covers a missing match and an empty input alike. A total waiting for its dart count, or a
    // leg waiting for the Bull, must be settled first.
    if (!engine?.input || engine.pendingFinish || engine.pendingBull) return;
    // The target can be the document itself, which has no closest method, hence the optional call.
    if ((event.target as Element).closest?.(TAKES_KEYS)) return;
    event.preventDefault();
    v25SubmitCurrent();
  });
}
