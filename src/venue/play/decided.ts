/** Whoever scores a match that has been decided without them hears of it. The score stays, and so may they. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html } from '../../core/markup';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import type { Id } from '../../data/records';
import { ALREADY_DECIDED, isOver, type Played, vq27Unconfirmed } from '../../domain/match/result/shared';
import { activeGolf, openMatch } from '../../domain/open-play';
import { backToNight } from '../../match-end/leaving/home';
import { closeModal, modal } from '../../page/dialog';
import { layerOpen } from '../../page/focus';
import { sharedMatch } from '../record';

const told = remembered(() => ({
  id: null as Id | null,
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
}));

function decidedElsewhere(): Played | null {
  const golf = activeGolf();
  const game = golf ?? openMatch();
  if (!game?.venueCanonicalId || sharedMatch(game.venueCanonicalId)?.status !== 'completed') return null;
  return !isOver(game) || vq27Unconfirmed(game, Boolean(golf)) ? game : null;
}

function news(): Played | null {
  const game = decidedElsewhere();
  // Who leaves the match and comes back is told again.
  if (!game) told.id = null;
  return game?.id === told.id ? null : game;
}
export const hasNews = (): boolean => news() !== null;

/** Nobody is entering darts who has not touched the page for so long. */
const PAUSE = 2000;
/** Sooner than this nobody has seen what has come: a finger is meant for the key under it. */
const UNSEEN = 500;

function tell(game: Played): void {
  const over = isOver(game);
  modal(html`
    <h2>Score not counted</h2>
    <p>${ALREADY_DECIDED}</p>
    <div class="button-row">
      <button type="button" data-close-modal>${over ? 'Close' : 'Play on'}</button>
      ${!over && html`<button type="button" class="primary" data-leave-decided>View Tonight</button>`}
    </div>`);
  const layer = $('#modal-root .modal-wrap')!;
  layer.classList.add('lets-through');
  setTimeout(() => {
    layer.classList.remove('lets-through');
    if (!ops.m22ScrollBusy(UNSEEN)) told.id = game.id;
    else if (layer.isConnected) closeModal();
  }, UNSEEN);
}

/** Waits for a pause in the play, and until no other dialog is open. */
export function noticeDecided(): void {
  clearTimeout(told.timer);
  if (typeof document === 'undefined' || !hasNews()) return;
  told.timer = setTimeout(() => {
    const game = news();
    if (game && !layerOpen() && !ops.m22ScrollBusy(PAUSE)) tell(game);
    noticeDecided();
  }, UNSEEN);
}

onClick('data-leave-decided', () => {
  closeModal();
  backToNight();
});
