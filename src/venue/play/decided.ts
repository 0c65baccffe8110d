/** Whoever scores a match that has been decided without them hears of it at once. The score stays, and so may they. */
import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import { remembered } from '../../core/memory';
import type { Id } from '../../data/records';
import { ALREADY_DECIDED, isOver, type Played, vq27Unconfirmed } from '../../domain/match/result/shared';
import { activeGolf, openMatch } from '../../domain/open-play';
import { backToNight } from '../../match-end/leaving/home';
import { closeModal, modal } from '../../page/dialog';
import { layerOpen } from '../../page/focus';
import { sharedMatch } from '../record';

const told = remembered(() => ({ id: null as Id | null }));

function decidedElsewhere(): Played | null {
  const golf = activeGolf();
  const game = golf ?? openMatch();
  if (!game?.venueCanonicalId || sharedMatch(game.venueCanonicalId)?.status !== 'completed') return null;
  return !isOver(game) || vq27Unconfirmed(game, Boolean(golf)) ? game : null;
}

const newsOf = (game: Played | null) => (game?.id ?? null) !== told.id;
export const hasNews = (): boolean => newsOf(decidedElsewhere());

/** Under a dialog it waits for the next draw. Who leaves the match and comes back is told again. */
export function tellDecided(): void {
  const game = decidedElsewhere();
  if (!newsOf(game) || (game && layerOpen())) return;
  told.id = game?.id ?? null;
  if (!game) return;
  const over = isOver(game);
  modal(html`
    <h2>Score not counted</h2>
    <p>${ALREADY_DECIDED}</p>
    <div class="button-row">
      <button type="button" data-close-modal>${over ? 'Close' : 'Play on'}</button>
      ${!over && html`<button type="button" class="primary" data-leave-decided>View Tonight</button>`}
    </div>`);
}

onClick('data-leave-decided', () => {
  closeModal();
  backToNight();
});
