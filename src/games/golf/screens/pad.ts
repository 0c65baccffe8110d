/** Where the dart landed. Each region shows the hole score that it would make, with the water so far. */
import { html, type Markup } from '../../../core/markup';
import type { GolfGame } from '../../../data/records';
import { currentGolfPlayer, golfPlayerDarts } from '../record';
import { golfHoleLabel, isBullHole } from '../rules/courses';
import { golfDartValues, isDouble, m15dr1GolfWaterPenalty } from '../rules/scoring';

/** From the outside in. */
const WEDGE = {
  double: 'Double',
  outer: 'Outer Single',
  treble: 'Treble',
  inner: 'Inner Single',
  wrong: 'Wrong Number',
};
/**
 * Every key here and in WEDGE needs a base score in the matching table of the rules, or the sum on
 * its button would be wrong. Wall and fallout have none, and so are drawn apart with fixed text.
 */
const BULL = { db: 'Double Bull', sb: 'Single Bull', wrong: 'Other Board Hit' };

const region = (type: string, label: string, value: string | number): Markup =>
  html`<button type="button" data-golf-dart="${type}"><span>${label}</span><strong>${value}</strong></button>`;

/**
 * Each figure is the region's base score plus one stroke for each dart in the water: after one
 * wall, a treble shows 2 + 1 = 3.
 */
export function v44GolfBoardInput(game: GolfGame): Markup {
  const bull = isBullHole(game.currentHoleKey);
  const water = m15dr1GolfWaterPenalty(game);
  // Any dart already recorded on the hole, even a miss, turns the label back to the plain double.
  const firstDart = !golfPlayerDarts(game, currentGolfPlayer(game)).length;
  const onBoard = Object.entries(bull ? BULL : WEDGE).map(([type, label]) =>
    region(type, firstDart && isDouble(type) ? 'HOLE IN ONE' : label, golfDartValues(type, bull).base! + water),
  );
  return html`
    <div class="golf-pad${bull && ' at-bull'}" role="group" aria-label="${golfHoleLabel(game.currentHoleKey)}">
      ${onBoard}
      ${region('wall', 'Wall', '+1')}
      ${region('fallout', 'Miss', '—')}
    </div>`;
}
