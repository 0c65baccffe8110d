/** The scorers of Cricket and Mickey Mouse. */

import { openDarts } from '../../../games/cricket/engine';
import { applyCricketDart, endTargetTurn } from '../../../games/cricket/play';
import { v25DartStrip } from '../../../scorers/frame/classic';
import { nightOf, showScorer } from '../../fixtures/games';
import { tap, textOf, textsOf } from '../../fixtures/hands';
import { playGame, whoThrows } from '../../fixtures/play';
import { same } from '../../fixtures/records';
import { allShown } from '../../layout/measures';
import { atHand, lacking, offering, onScreen } from '../../layout/promises';
import { scorerScreen } from '../../layout/screens';

const cricket = scorerScreen('cricket-standard');

/**
 * Reads the value each visible key carries, in page order. The value joins target and ring, so
 * `20|3` is the treble of 20.
 */
const controlsOf = (target: string, page: Document) =>
  allShown(`[data-m13-target="${target}"] button`, page).map(control => control.dataset.cricketDirect);

/**
 * Three keys beside the target replace a separate multiplier, which must not be there.
 */
export const ringsBesideTarget = onScreen(
  cricket,
  atHand('[data-m13-target="20"] button', 3),
  lacking('[data-cricket-mult]'),
  page => same(controlsOf('20', page), ['20|1', '20|2', '20|3']),
);

/**
 * The exact list matters: a third key for the Bull, with no treble to stand for, would fail.
 */
export const bullHasTwoRings = onScreen(cricket, page => same(controlsOf('Bull', page), ['Bull|1', 'Bull|2']));

export const mickeyShowsPoints = onScreen(
  scorerScreen('mickey-1'),
  offering('[data-m13d-target-scorer="mickey"] .m13-competitor output'),
  page => same(textsOf('.m13-caption', page), ['POINTS', 'POINTS']),
);

export const mickeyWithoutScoringShowsNone = onScreen(
  scorerScreen('mickey-0'),
  offering('.m13-competitor output'),
  page => same(textsOf('.m13-caption', page), ['TARGETS CLOSED', 'TARGETS CLOSED']),
);

/**
 * Three singles are thrown, yet A1 must still be the thrower. That answer is kept before the turn
 * is ended, because `endTargetTurn` changes the same match and passes the throw to C1.
 */
export function thirdDartWaits(): boolean {
  const match = playGame('cricket-standard');
  for (const target of [20, 19, 18]) applyCricketDart(nightOf(match), match, target, 1);
  const waits = openDarts(match) === 3 && whoThrows(match) === 'A1';
  endTargetTurn(match);
  return waits && whoThrows(match) === 'C1';
}

/**
 * The 20 must first be seen in the dart line, or its absence after the turn would show nothing.
 * The older strip is also drawn directly, and must leave out S20.
 */
export function newTurnShowsNoDarts(): boolean {
  showScorer('cricket-standard');
  tap('[data-cricket-direct="20|1"]');
  const during = textOf('.m13-darts');
  tap('#target-end');
  const strip = String(v25DartStrip(['S20'], 0, 0));
  return during.includes('20') && !textOf('.m13-darts').includes('20') && !strip.includes('S20');
}
