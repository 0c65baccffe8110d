/** The scorecard under the pad. Whether it is open is all that Golf remembers outside the document. */

import { $$ } from '../../../core/dom';
import { flag, html, type Markup } from '../../../core/markup';
import { remembered } from '../../../core/memory';
import { setText } from '../../../core/neighbours';
import type { GolfGame, Id } from '../../../data/records';
import { v35GolfScorecard } from './scorecards';

/**
 * One record serves the whole page; gameId tells which game the open flag belongs to.
 */
const scorecardPanel = remembered<{ gameId: Id | null; open: boolean }>(() => ({ gameId: null, open: false }));

/**
 * Hands out a copy, so that a caller cannot open or close the panel by changing it.
 */
export const golfScorecardState = () => ({ ...scorecardPanel });

/** Another game starts with it closed. */
function isOpenFor({ id }: Pick<GolfGame, 'id'>): boolean {
  // Asking can change the state: the first question about another game takes over its id and
  // closes the panel. Later questions about the same game leave the flag alone, so toggle and
  // section agree within one draw.
  if (scorecardPanel.gameId !== id) Object.assign(scorecardPanel, { gameId: id, open: false });
  return scorecardPanel.open;
}

const toggleText = (open: boolean) => (open ? 'CLOSE SCORECARD' : 'SCORECARD');

export function scorecardToggle(game: GolfGame): Markup {
  const open = isOpenFor(game);
  return html`<button type="button" data-m15r7-golf-scorecard-toggle aria-expanded="${String(open)}">${toggleText(open)}</button>`;
}

export const scorecardSection = (game: GolfGame): Markup => html`
  <details class="fold golf-panel" data-m15r7-golf-scorecard${flag('open', isOpenFor(game))}>
    <summary>GOLF SCORECARD / HISTORY</summary>
    ${v35GolfScorecard(game)}
  </details>`;

/** Brings every panel and toggle on the page in line, without a draw. */
function m15r7SyncGolfScorecardDom(game?: GolfGame): typeof scorecardPanel {
  // Without a game the flag is used as it stands; with one, a change of game closes the panel
  // first.
  const open = game ? isOpenFor(game) : scorecardPanel.open;
  for (const panel of $$<HTMLDetailsElement>('[data-m15r7-golf-scorecard]')) panel.open = open;
  for (const toggle of $$('[data-m15r7-golf-scorecard-toggle]')) {
    setText(toggle, toggleText(open));
    toggle.setAttribute('aria-expanded', String(open));
  }
  return golfScorecardState();
}

export function showScorecard(open: boolean): void {
  // The flag is set before the page is brought in line, since the sync reads it. A later draw of
  // the same game then finds the same state.
  scorecardPanel.open = open;
  m15r7SyncGolfScorecardDom();
}
