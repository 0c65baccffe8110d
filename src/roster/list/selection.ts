/** Several players at once. Selecting is neither stored nor drawn anew: the bar and the cards are marked in place. */

import { $, $$ } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { remembered } from '../../core/memory';
import { setLabel, setText } from '../../core/neighbours';
import { nameOf, state } from '../../data/document';
import type { PlayerId } from '../../data/records';

/**
 * The mode is kept apart from the ids, since it may be on with nobody selected, as after the last
 * card is deselected.
 */
export const rosterSelection = remembered(() => ({
  selecting: false,
  /** In the order in which they were selected. */
  ids: new Set<PlayerId>(),
  /** A card has just been held, so the click that ends the hold means nothing. */
  held: false,
}));

/**
 * A Set may lose entries while it is being walked; the rest are still visited. With a and b
 * selected and only b left in the document, the bar then says “1 selected”.
 */
export function dropMissingPlayers(): void {
  const known = new Set(state.players.map(player => player.id));
  for (const id of rosterSelection.ids) if (!known.has(id)) rosterSelection.ids.delete(id);
}

/** What a card shows of the selection. */
export function cardMarks(id: PlayerId, name: string) {
  // The mode is asked before the selection, so outside it a card reads as a way to the profile.
  // Within it the sign shows the present state, but the label names what a press will do: a ticked
  // card says “Deselect”.
  const { selecting, ids } = rosterSelection;
  const selected = ids.has(id);
  if (!selecting) return { selected, label: `Open ${name} profile`, sign: '›' };
  return selected
    ? { selected, label: `Deselect ${name}`, sign: '✓' }
    : { selected, label: `Select ${name}`, sign: '○' };
}

const countText = () => `${rosterSelection.ids.size} selected`;

/**
 * Both states of the bar are always in the markup and one is hidden, so that the refresh needs
 * only to flip attributes. Two blocks bear the part name 'selecting' and must appear and vanish
 * together.
 */
export function p248SelectionBar(): Markup {
  const { selecting, ids } = rosterSelection;
  const nobody = flag('disabled', !ids.size);
  return html`
    <div class="p248-place">
      <div class="p248-bar" data-p248-part="idle"${flag('hidden', selecting)}>
        <button type="button" id="p248-select">Select players</button>
        <small class="note">Or hold a player to select several.</small>
      </div>
    </div>
    <div class="p248-bar selecting" data-p248-part="selecting"${flag('hidden', !selecting)}>
      <strong id="p248-count" role="status">${countText()}</strong>
      <button type="button" id="p248-select-visible">Select visible</button>
      <button type="button" id="p248-cancel">Cancel</button>
    </div>
    <div class="p248-removals" data-p248-part="selecting"${flag('hidden', !selecting)}>
      <button type="button" id="p7117-remove-local"${nobody}>Remove from this tablet</button>
      <button type="button" id="p248-delete" class="danger"${nobody}>League archive / delete</button>
    </div>`;
}

function markCard(card: HTMLElement): void {
  const id = card.dataset.p2PlayerProfile!;
  const marked = card.classList;
  const { selecting, ids } = rosterSelection;
  // The two classes serve as the record of what the card last showed. When both still agree with
  // the selection nothing is written, so a press on one card among many touches just that card.
  if (marked.contains('is-selectable') === selecting && marked.contains('is-selected') === ids.has(id)) return;
  const { selected, label, sign } = cardMarks(id, nameOf(id));
  marked.toggle('is-selectable', selecting);
  marked.toggle('is-selected', selected);
  card.setAttribute('aria-pressed', String(selected));
  setLabel(card, 'aria-label', label);
  $('.p2-card-sign', card)!.textContent = sign;
}

/**
 * Works on whatever stands in the document, and does without the count when the bar is not there.
 * The search calls it after changing the grid, because a card that was out of the grid missed the
 * changes made meanwhile.
 */
export function p248RefreshSelection(): void {
  const shown = rosterSelection.selecting ? 'selecting' : 'idle';
  for (const part of $$('[data-p248-part]')) part.hidden = part.dataset.p248Part !== shown;
  for (const button of $$<HTMLButtonElement>('.p248-removals button')) button.disabled = !rosterSelection.ids.size;
  const count = $('#p248-count');
  if (count) setText(count, countText());
  for (const card of $$('[data-p2-player-profile]')) markCard(card);
}

/** Turns selection mode on, with these players added. */
export function select(ids: readonly PlayerId[]): void {
  rosterSelection.selecting = true;
  for (const id of ids) rosterSelection.ids.add(id);
  p248RefreshSelection();
}

/**
 * Set.delete tells whether the id was there. If it was, it is now gone and select gets an empty
 * list, which only refreshes; if not, select adds it. Either way the mode is on afterwards.
 */
export function p248Toggle(id: PlayerId): void {
  select(rosterSelection.ids.delete(id) ? [] : [id]);
}

/**
 * Mode and ids are reset before the refresh, which reads both.
 */
export function endSelection(): void {
  rosterSelection.selecting = false;
  rosterSelection.ids.clear();
  p248RefreshSelection();
}
