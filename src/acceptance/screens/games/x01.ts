/** The X01 scorer, its keypad and its options. */

import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import { openMatch } from '../../../domain/open-play';
import { deciderPending } from '../../../games/x01/decider';
import { x01Engine } from '../../../games/x01/engine';
import { x01CurrentRound } from '../../../games/x01/history/visits';
import {
  switchEntryMode,
  typeBackspace,
  typeDigit,
  v25InputPreview,
  v25SubmitCurrent,
} from '../../../games/x01/screens/keypad';
import { v25PlayerStripX01 } from '../../../games/x01/screens/strip';
import { vqHandleNativeBack } from '../../../page/layers';
import { ui657Ensure } from '../../../setup/wizard/state';
import { showStageCard } from '../../fixtures/forms';
import { enterVisits, showScorer, startGame } from '../../fixtures/games';
import { find, has, parsed, seenTexts, tap, textOf, textsOf } from '../../fixtures/hands';
import { playX01, scoresLeft } from '../../fixtures/play';
import { same } from '../../fixtures/records';
import { allShown, boxOf, every, highEnough, inViewport, pageStandsStill, styleOf } from '../../layout/measures';
import { atHand, lacking, offering, onScreen } from '../../layout/promises';
import { scorerScreen, screen } from '../../layout/screens';
import type { Check } from '../../runner';
import { group } from '../../runner';

/**
 * Declared once and shared by the rows below that look at a laid-out 501 scorer. The functions
 * that tap and type call showScorer themselves.
 */
const x01 = scorerScreen('x01-501');
export const x01Stage = screen(showStageCard);

/**
 * Visits alternate between A1 and C1, and each scores a single point, so no leg ends however many
 * are entered: 30 visits take only 15 points from each player. A roundLimit of 0 stands for no
 * limit.
 */
const afterRounds = (roundLimit: number, visits: number) =>
  enterVisits(playX01('A1 C1', { roundLimit }), ...Array<number>(visits).fill(1));

/**
 * The visit counts are odd or even on purpose. An odd count stops between the two players, which
 * is where a count by rounds and a count by visits part ways.
 */
export const roundLimits = group('X01 round limits', {
  'Round number advances per player visit': () => {
    // Of 27 visits A1 has thrown 14 and C1 13, so A1 is in round 15 while C1 is still in round 14.
    const match = afterRounds(15, 27);
    return same(
      ['A1', 'C1'].map(id => x01CurrentRound(match, id)),
      [15, 14],
    );
  },
  'Bull decider arms only after every player completes final round': () => {
    // After 29 visits A1 has finished round 15 and C1 has not. The first question has to be
    // answered before enterVisits adds the thirtieth visit, which completes the round for both.
    const match = afterRounds(15, 29);
    return !deciderPending(match) && deciderPending(enterVisits(match, 1));
  },
  'Unlimited disables automatic Bull decider': () => !deciderPending(afterRounds(0, 30)),
});

/**
 * Turns a string into one tap for each character, in order: '69' presses key 6 and then key 9. It
 * goes through the drawn keys, unlike entersAs, which calls the keypad functions directly.
 */
function type(digits: string): void {
  tap(...[...digits].map(digit => `[data-v25-key="${digit}"]`));
}

/**
 * Builds a check for one entry from 301. The score expected is always the points of the visit,
 * even when the digits typed are what remains: 266 typed as remaining must come out as 301 - 266 =
 * 35.
 */
const entersAs = (entryMode: 'visit' | 'remaining', digits: string, score: number) => () => {
  const match = playX01('A1', { start: 301 });
  // A stray 9 goes in first so that there is something to get rid of. Switching the mode or
  // pressing backspace must remove it, or the digits that follow would not give the expected
  // score.
  typeDigit(match, '9');
  if (entryMode === 'remaining') switchEntryMode(match);
  else typeBackspace(match);
  for (const digit of digits) typeDigit(match, digit);
  // Read before the submit, because the preview describes digits that have not been entered yet.
  // The score left is then checked separately, so preview and stored result must agree.
  const preview = v25InputPreview(match);
  v25SubmitCurrent();
  return preview.valid && preview.score === score && same(scoresLeft(match), [301 - score]);
};

/**
 * The three entry rows leave 266, 299 and 121 of 301. The 2-point row shows that a high remaining
 * number is taken as a small visit, and the 180 row that visit mode is unaffected by the other
 * mode.
 */
export const scorerEntry = group('Scorer UI v2.5', {
  'Remaining-score entry converts 266 from 301 to a 35 visit': entersAs('remaining', '266', 35),
  'Remaining-score mode supports a 2-point visit': entersAs('remaining', '299', 2),
  'Visit mode still validates 180': entersAs('visit', '180', 180),
  'X01 scorer renders remaining-score mode control': onScreen(x01, atHand('[data-v25-entry-mode]', 1)),
  'Practice uses full-screen challenge shell': onScreen(
    scorerScreen('practice-bulls'),
    pageStandsStill,
    every('.v25-challenge-body', inViewport),
    lacking('#nav'),
  ),
});

/**
 * Builds the control's name behind the prefix `stage-1-`, so 'in' looks for `stage-1-in`. The
 * whole list of labels is compared, so a missing, extra or renamed option fails the row.
 */
const stageOffers = (control: string, labels: string[]) =>
  onScreen(x01Stage, page =>
    same(
      allShown(`[data-option-control="stage-1-${control}"]`, page).map(one => one.textContent!.trim()),
      labels,
    ),
  );

export const x01StageOptions = group('Profiles & X01 setup v2.7', {
  'X01 setup offers Straight/Double/Master In': stageOffers('in', ['Straight in', 'Double in', 'Master in']),
  'X01 setup offers 15/20/50/80/Unlimited rounds': stageOffers('x01-rounds', ['15', '20', '50', '80', 'Unlimited']),
});

/** A typed 69 waits for ENTER, and is nobody's lucky number yet. */
export function typedScoreWaits(): boolean {
  showScorer('x01-301');
  const timers: unknown[] = [];
  // Kept before the swap, so that the real function can be put back afterwards.
  const { setTimeout } = window;
  // Collects the work instead of scheduling it, whatever its delay. push returns the new length,
  // so a caller still gets a number in place of a timer id.
  Object.assign(window, { setTimeout: (work: unknown) => timers.push(work) });
  try {
    type('69');
  } finally {
    // Runs even if a tap throws; otherwise later checks would be left with a setTimeout that never
    // runs anything.
    Object.assign(window, { setTimeout });
  }
  // Everything that typing scheduled is run now, without waiting. A timer that entered the score
  // by itself would move A1 off 301 and fail the next comparison.
  for (const work of timers) (work as () => void)();
  const waits = same(scoresLeft(openMatch()!), [301, 301]) && !has('.vq-69') && !textOf().includes('AUTO');
  tap('[data-v25-submit]');
  // Only now may the score move: 301 - 69 = 232, with C1 untouched.
  return waits && same(scoresLeft(openMatch()!), [232, 301]);
}

/**
 * The quick key is tapped without ENTER afterwards. A1 must already stand at 301 - 60 = 241; a key
 * that merely filled the input would leave 301.
 */
export function quickScoreEnters(): boolean {
  showScorer('x01-301');
  tap('[data-v25-quick="60"]');
  return same(textsOf('.m1-remaining'), ['241', '301']);
}

/**
 * A start of 169 less a visit of 100 leaves A1 exactly 69, while C1 stays at 169. One mark is
 * therefore expected, both in the strip's own markup and on the drawn page, and the page has to be
 * rendered first to show the new score.
 */
export function marksLuckyNumber(): boolean {
  const match = enterVisits(startGame('x01-custom', 'A1 C1', { customScore: 169 }), 100);
  ops.renderApp();
  const strip = parsed(v25PlayerStripX01(match));
  return same(textsOf('.vq-69 .v25-player-score', strip), ['69']) && same(seenTexts('.vq-69 .m1-remaining'), ['69']);
}

/**
 * Backspace must turn 45 into 4 and enter nothing. The value is read before ENTER is tapped, and
 * the visit of 4 then leaves 297; a backspace that submitted would already have taken 45 from A1.
 */
export function backspaceIsNotEnter(): boolean {
  showScorer('x01-301');
  type('45');
  tap('[data-v25-back]');
  const typed = textOf('.m12-visit-value');
  tap('.m1-actions [data-v25-submit]');
  return typed === '4' && same(scoresLeft(openMatch()!), [297, 301]);
}

/**
 * Leaves through the save-for-later choice and returns with the native Back handler. The absence
 * of the scorer is noted before Back restores it. A single 7 then has to appear alone, which shows
 * that the restored keys respond and that no older digits are in the way.
 */
export function keysWorkAfterBack(): boolean {
  showScorer('x01-501');
  tap('[data-vq-scorer-home]', '[data-ui6521-save-later]');
  const left = !has('.v25-scorer');
  vqHandleNativeBack();
  type('7');
  return left && textOf('.m12-visit-value') === '7';
}

/** The control reads OPTIONS, and its drawer leads to the log. */
export const optionsLeadToLog =
  (choice: string, log: string): Check =>
  () => {
    showScorer(choice);
    const named = textOf('.v25-topbar [data-toggle-match-tools]') === 'OPTIONS';
    // Asked before the drawer is opened, so that a log which is on the page all the time does not
    // pass.
    const closed = lacking(log)(document);
    tap('.v25-topbar [data-toggle-match-tools]', '[data-ui659-running-scores]');
    return named && closed && offering(log)(document);
  };

/** The recent visits are drawn but hidden; a visit is corrected from the log. */
export function visitsCanBeCorrected(): boolean {
  const [visit] = x01Engine(enterVisits(startGame('x01-501'), 60)).visits;
  const control = `[data-edit-xvisit="${visit!.id}"]`;
  ops.renderApp();
  const chalked = textOf(`.m12-recent-visits ${control}`);
  // The same edit control is drawn in the recent visits and in the drawer, so the selector is
  // narrowed to `.match-tools`. The rewind takes the 60 back, and both players stand at 501 again.
  // The recent-visits text has to be read before this.
  tap('.ui6512-options-button', '[data-ui659-running-scores]', `.match-tools ${control}`, '[data-x01-rewind]');
  const told = ['R1 · L1', '501 → 441', '+60'].every(part => chalked.includes(part));
  return told && same(textsOf('.m1-remaining'), ['501', '501']);
}

/** The screen of a result has no HOME, so it is tapped on the scorer as it was drawn before the checkout. */
export function homeBeginsAfresh(): boolean {
  showScorer('x01-301');
  // A1 throws 180 and 121, which make exactly 301, with a zero from C1 in between. The match is
  // over, yet nothing has been redrawn.
  enterVisits(openMatch()!, 180, 0, 121);
  // Leftovers from an earlier setup: a chosen order and the fifth step. HOME must empty the order,
  // go back to step 1 and let go of the current night.
  state.ui.ui653IndividualOrder = ['A1'];
  ui657Ensure().setupStep = 5;
  tap('[data-vq-scorer-home]');
  const { page, ui653IndividualOrder } = state.ui;
  return page === 'home' && !ui653IndividualOrder!.length && ui657Ensure().setupStep === 1 && !state.currentNightId;
}

/**
 * ENTER has to be strictly taller than Bust but only at least equal in area, so it may be narrower
 * as long as its height makes up for it. Both must still reach the required height, and their
 * background colours must differ.
 */
export const enterOutweighsBust = onScreen(x01, atHand('[data-v25-submit], [data-hf-bust]', 2), page => {
  const [enter, bust] = ['[data-v25-submit]', '[data-hf-bust]'].map(control => find(control, page));
  const area = (control: Element) => boxOf(control).width * boxOf(control).height;
  return (
    highEnough(enter!) &&
    highEnough(bust!) &&
    boxOf(enter!).height > boxOf(bust!).height &&
    area(enter!) >= area(bust!) &&
    styleOf(enter!).backgroundColor !== styleOf(bust!).backgroundColor
  );
});
