/** Two sides, the builder of Half It and the start of Killer, as a league meets them on its devices. */

import { ops } from '../../core/operations';
import { stageConfig } from '../../domain/nights/stages/config';
import { enterVisits, startGame } from '../fixtures/games';
import { find, has, textsOf } from '../fixtures/hands';
import { addPlayers, refuses, reload, same, versionIsCurrent } from '../fixtures/records';
import { scorerMarkup } from '../fixtures/scorer-markup';
import { TWO_PAIRS } from '../fixtures/sides';
import { halfItBuilderScreen } from '../launch/half-it-builder';
import { PHONE, TABLET } from '../layout/frame';
import {
  allShown,
  apart,
  columnsOf,
  every,
  inWidth,
  reachable,
  scrollsDown,
  together,
  whole,
} from '../layout/measures';
import { formScrolls, sidesResizeAlone } from '../layout/picker-form';
import { pickerScreen } from '../layout/promises';
import { type Measure, measured, pageScreen } from '../layout/screens';
import { allOf, group } from '../runner';
import { probes } from '../setup/probes';
import { previewsThrows } from '../setup/turn-order';
import { twoAgainstOne } from './leaving';

/** A visit is scored, saved and found again. */
export function scoresAndSaves(): boolean {
  // The visit belongs to the side that starts, so 60 takes A1 from 501 down to 441 while C1 keeps
  // its 501. Both numbers are compared, since a visit booked to the wrong side would otherwise
  // pass.
  enterVisits(startGame('x01-501'), 60);
  // The remaining scores are read from what reload() returns, not from the match in hand. A
  // missing night, match or engine becomes undefined through the optional chaining, so it fails
  // the comparison instead of throwing.
  return same(reload().nights[0]?.matches[0]?.engine?.remaining, { A1: 441, C1: 501 }) && versionIsCurrent();
}

/**
 * Checks 03 to 07 all measure this one screen.
 */
const teamsStep = pickerScreen(4, 'teams');

const bothSides: Measure = page => {
  const cards = allShown('.t641-team-card', page);
  // The count comes first because every() is true of an empty list: a page without cards would
  // pass the width test.
  return cards.length === 2 && apart(cards) && cards.every(inWidth);
};
/**
 * The six slots are counted apart from the test of reach, so a slot that drops out of view fails
 * even when the remaining ones can be reached.
 */
const everySlot: Measure = page =>
  allShown('[data-hf-team-slot]', page).length === 6 && every('[data-hf-team-slot]', reachable)(page);

/**
 * Takes the wanted number of columns first and gives back the measure, so that check 11 can ask
 * for 2 on the tablet and 1 on the phone with the same rule.
 */
const workspaceIn =
  (columns: number): Measure =>
  page => {
    const parts = allShown('.half-built, .half-adding', page);
    // Both parts must be found before their columns mean anything; one part alone would also stand
    // in a single column.
    return parts.length === 2 && apart(parts) && columnsOf(parts) === columns;
  };

/**
 * Passed to both refusals of a lone Player, so the casual game and the stage have to give the same
 * reason. Rewording one message breaks its check.
 */
const TOO_FEW = 'at least two Players';

function killerNumbersBySide(): boolean {
  const match = startGame('party-killer', TWO_PAIRS);
  // Numbers are looked up by the id of the side and turned into text to match the markup. A side
  // without one yields 'undefined'; if both lack one, the set below has size 1 and the check
  // fails.
  const numbers = match.sides!.map(({ id }) => String(match.killerNumbers?.[id]));
  // Two sides holding 20 and 20 would agree with the page, yet they leave one entry in the set, so
  // equal numbers are refused as well.
  return new Set(numbers).size === 2 && same(textsOf('.killer-number', scorerMarkup(match)), numbers);
}

/**
 * Check 04 allows one pixel because scrollHeight and clientHeight are whole numbers: 401 in a box
 * of 400 passes, 402 does not. Checks 06 and 07 both include sidesResizeAlone, so one fault there
 * fails the two.
 */
export const usability = group('V6.5.23 PRIVATE LEAGUE PHYSICAL USABILITY STABILIZATION', {
  '02 State version remains 11': versionIsCurrent,
  '03 Team Step 4 has one vertical scroll owner': measured(teamsStep, formScrolls),
  '04 Team setup returns to intrinsic content height': measured(
    teamsStep,
    every('#t641-team-setup', setup => setup.scrollHeight <= setup.clientHeight + 1),
  ),
  '05 Both Team cards remain reachable in portrait': measured(teamsStep, together(bothSides, everySlot)),
  '06 Team sizes use independent touch controls': allOf(
    sidesResizeAlone,
    measured(teamsStep, every('[data-ui6523-team-size-delta]', reachable)),
  ),
  '07 Team markup keeps every configured slot visible': allOf(sidesResizeAlone, measured(teamsStep, everySlot)),
  '08 Odd and unequal Teams remain valid': twoAgainstOne,
  '09 Order screen explains alternating Sides': probes.teamOrderGuidance,
  '10 Team order uses inherited deterministic engine order': previewsThrows,
  '11 Half It Custom uses responsive two-column workspace': allOf(
    measured(halfItBuilderScreen, workspaceIn(2), [TABLET]),
    measured(halfItBuilderScreen, workspaceIn(1), [PHONE]),
  ),
  '12 Half It sequence remains independently reachable': measured(
    halfItBuilderScreen,
    together(every('.half-sequence', scrollsDown), every('.v45-half-row:last-child button', reachable)),
  ),
  '13 New Individual Killer rejects one Player': () => {
    // The Player is added outside the function given to refuses, so that trouble while adding
    // cannot be mistaken for the refusal under test.
    const alone = addPlayers('qa-solo');
    return refuses(() => ops.startCasualGame('2026-09-18', alone, 'party-killer'), TOO_FEW);
  },
  '14 New staged Killer rejects one Player': () => {
    // The same rule on another path: a stage takes its settings from stageConfig without going
    // through startCasualGame, so it needs its own refusal.
    const alone = addPlayers('qa-solo');
    return refuses(() => stageConfig('party-killer', alone, 1), TOO_FEW);
  },
  '15 Killer gate explains activation, attack and survival': () =>
    same(textsOf('.killer-step strong', scorerMarkup(startGame('party-killer'))), [
      '1 · ACTIVATE',
      '2 · ATTACK',
      '3 · SURVIVE',
    ]),
  '16 Team Killer assignment resolves Side numbers': killerNumbersBySide,
  // Home shows the product's name and its logo.
  '17 Home has Vq vantor-control identity': measured(
    pageScreen('home'),
    page =>
      every('#vq-header-home', whole)(page) &&
      has('#vq-header-home img', page) &&
      find('#main', page).textContent!.includes('Vq Vantor Lab'),
  ),
  '18 Existing scoring and state contracts are not replaced': scoresAndSaves,
});
