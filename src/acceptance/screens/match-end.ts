/** A finished game offers Review, Reset and Continue, and no other way on. */

import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { enterVisits, startGame, startGolf } from '../fixtures/games';
import { count, has, tap, textOf, valuesOf } from '../fixtures/hands';
import { same } from '../fixtures/records';
import { winLeg } from '../launch/legs';

/**
 * Joined into one selector list, so a single match is enough to fail. `[data-nav]` is limited to
 * `#main`, because the navigation bar has such controls of its own.
 */
const OLDER_EXITS = [
  '#m22-continue, #league-continue, #rc-tournament-continue, [data-ui6511-continue], [data-ui6530-new-game]',
  '[data-ui6529-new-game], [data-ui6529-history], [data-ui6529-home], #main [data-nav]',
].join(', ');

/**
 * Renders first, since finishing a game does not redraw the page. Continue must be the only
 * primary button in `#main`, so a second button styled that way fails even if it is not one of the
 * older exits.
 */
function offersThreeActions(kind: 'match' | 'golf'): boolean {
  ops.renderApp();
  return (
    same(valuesOf('data-vq37-action'), ['review', 'reset', 'continue']) &&
    has(`[data-vq37-kind="${kind}"] button[type="button"][data-vq37-action="continue"].primary`) &&
    count('#main button.primary') === 1 &&
    !has(OLDER_EXITS)
  );
}

/**
 * A1 throws 180 and 121, exactly 301. C1's 60 in between matters to the reset check, where that
 * score must be undone too.
 */
const finishMatch = () => enterVisits(startGame('x01-301'), 180, 60, 121);

/** Continue leads to Play, where a new game begins. */
export function matchEnds(): boolean {
  finishMatch();
  // Settled before Continue is tapped, because the result leaves the page with it.
  const shown =
    offersThreeActions('match') && textOf('.match-result').includes('A1') && !textOf().includes('CONTINUE PLAYING');
  tap('[data-vq37-action="continue"]');
  return shown && has('.v47-start-card[data-page="games"]');
}

export function golfEnds(): boolean {
  winLeg(startGolf());
  return offersThreeActions('golf');
}

export function resetThrowsAgain(): boolean {
  finishMatch();
  ops.renderApp();
  tap('[data-vq37-action="reset"]');
  // Read again from the state rather than taken from finishMatch, so the answer concerns what the
  // document holds after the reset. Both players must be back at 301, C1 from 241.
  const match = state.nights[0]?.matches[0];
  return match?.status === 'in-progress' && same(match.engine?.remaining, { A1: 301, C1: 301 });
}
