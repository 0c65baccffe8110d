/** Half It: its sequence builder on a stage card, and what its targets award. */

import { standingOf } from '../../../games/challenge/engine';
import { commitTurn } from '../../../games/challenge/play';
import { rcDuplicateLiveIds } from '../../../legacy/backups';
import { chooseStageGame, FIRST_STAGE, NIGHT_NEXT, showStageCard } from '../../fixtures/forms';
import { count, find, tap } from '../../fixtures/hands';
import { playGame, throwDarts, throwVisits } from '../../fixtures/play';
import { each, same } from '../../fixtures/records';
import { PHONE, TABLET, TABLET_UPRIGHT } from '../../layout/frame';
import { allShown, displayed, every, holdsContent, inWidth, together } from '../../layout/measures';
import { inColumns, lacking, onScreen, saying, usable } from '../../layout/promises';
import { measured, screen } from '../../layout/screens';
import { allOf, once } from '../../runner';

/**
 * Tied to the first stage, as a night may hold several stages with the same buttons.
 */
const mode = (name: string) => `${FIRST_STAGE} [data-half-mode="${name}"]`;
const BUILDER = `${FIRST_STAGE} .half-builder`;

/**
 * The card must be on the page before its mode can be tapped, and the builder is open just under
 * Custom.
 */
function showBuilder(): void {
  showStageCard('party-half-it');
  tap(mode('custom'));
}
const builder = screen(showBuilder);

/**
 * The labels must be among those offered; their order and any further types do not matter. A label
 * that is hidden does not count.
 */
const offersTypes = (...labels: string[]) =>
  onScreen(builder, page => {
    const offered = allShown('.v48-half-types button strong', page).map(label => label.textContent);
    return labels.every(label => offered.includes(label));
  });

export const offersWedgeAndBowtie = offersTypes('Pie Wedge', 'Bowtie', 'Required Score');

export const offersEveryType = allOf(
  offersTypes(
    'Number',
    'Double',
    'Treble',
    'Bull',
    'Odd',
    'Even',
    'Three Colours',
    'BWB',
    'WBW',
    'Pie Wedge',
    'Bowtie',
    'Required Score',
  ),
  onScreen(builder, saying('Black → White → Black')),
);

/**
 * The search for inputs stays inside the builder, so fields elsewhere on the card do not fail it.
 */
export const buildsWithoutTyping = onScreen(
  builder,
  usable('.v49-half-it-live .v48-half-types button'),
  lacking(`${BUILDER} input`),
);

/** Its own width decides, not the window's: on a tablet held sideways it shares the card with the players. */
export const builderFollowsItsWidth = allOf(
  measured(builder, inColumns('.half-workspace > *', 1), [PHONE, TABLET]),
  measured(
    builder,
    together(inColumns('.half-workspace > *', 2), every('.half-workspace > *', inWidth, holdsContent)),
    [TABLET_UPRIGHT],
  ),
);

/** A target is added under Custom; then the mode is changed, and changed back. */
function throughTheModes() {
  showStageCard('party-half-it');
  // The builder and the field are looked up at each call, because a tap may have redrawn the card
  // and left earlier elements behind.
  const seen = () => ({
    open: displayed(find(BUILDER)),
    sequence: find<HTMLInputElement>('#stage-1-half-custom').value,
  });
  // This has to be taken before Custom is tapped, as it records that the builder starts closed.
  const atFirst = seen();
  tap(mode('custom'), `${BUILDER} [data-half-pick="ODD"]`);
  const edited = seen();
  // The names are tapped in the order of the list, so the first entry shows the builder hidden
  // under default and the second shows it back under Custom.
  const later = ['default', 'custom'].map(name => {
    tap(mode(name));
    return seen();
  });
  // Duplicate ids are looked for at the end, when the modes have been switched back and forth and
  // a second copy of the builder could have been left behind.
  return { atFirst, edited, later, twice: rcDuplicateLiveIds() };
}

export function builderOnlyInCustom(): boolean {
  const { atFirst, edited, later } = once(throughTheModes);
  return same(
    [atFirst, edited, ...later].map(({ open }) => open),
    [false, true, false, true],
  );
}

/**
 * The field must hold the same text while the builder is hidden as well as after it returns. The
 * comma before ODD shows that the pick was added behind an existing sequence and did not replace
 * it.
 */
export function customSequenceSurvivesModes(): boolean {
  const { edited, later, twice } = once(throughTheModes);
  return (
    edited.sequence.endsWith(',ODD') && each(later, ({ sequence }) => sequence === edited.sequence) && !twice.length
  );
}

/**
 * The first stage keeps its builder while a second stage also chooses Half It. More than one panel
 * is required, since with a single one the search for duplicate ids would have nothing to compare.
 */
export function halfItStagesHaveOwnIds(): boolean {
  showBuilder();
  tap(NIGHT_NEXT);
  chooseStageGame('party-half-it');
  return count('[data-half-panel]') > 1 && !rcDuplicateLiveIds().length;
}

/** The score after a first visit of 40 and this one. */
export function scoreAfter(target: string, darts: string): number {
  // The target stands second, after a 20 that D20 turns into 40, and a Bull follows it, so the
  // sequence is not yet finished when the score is read.
  const match = playGame('party-half-it', 'A1', { halfItMode: 'custom', halfItCustom: `20,${target},Bull` });
  return standingOf(throwVisits(match, 'D20', darts), 'A1').score;
}

/** The third dart does not end the turn; its end awards the 65, once. */
export function exactScoreAwardsOnce(): boolean {
  const match = playGame('party-half-it', 'A1', { halfItMode: 'custom', halfItCustom: '20,Score:65' });
  const score = () => standingOf(match, 'A1').score;
  // T20, S5 and a miss make 60 + 5 + 0 = 65. `throwDarts` leaves this turn open, while
  // `throwVisits` has closed the one before.
  throwDarts(throwVisits(match, 'D20'), 'T20 S5 MISS');
  const waiting = score();
  commitTurn(match);
  // Ending the turn a second time must change nothing: 40 + 65 = 105, where a repeated award would
  // give 170.
  commitTurn(match);
  return same([waiting, score()], [40, 105]);
}
