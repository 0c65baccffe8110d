/** How players are shown while they are picked and put in order. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord, TurnSlot } from '../../data/records';
import { resolvePlayerById } from '../../domain/players/record';
import { v27Avatar } from '../../page/pictures/avatar';
import { PICTURES } from '../../page/pictures/pictures';

/** What stands on the choice of a play mode. */
export const modeFace = (mode: string, label: string): Markup =>
  html`${mode === 'teams' ? PICTURES.pair : PICTURES.player}${label}`;

export function shownName(id: PlayerId): string {
  const player = resolvePlayerById(state, id);
  return player?.displayName || player?.realName || player?.nickname || id || 'Player';
}

const named = (player: PlayerRecord | null | undefined, name: string, note: MarkupPart) => html`
  ${v27Avatar(player, 'small')}
  <span class="m14-player-names"><strong>${personName(name)}</strong><small>${note}</small></span>`;

/** What a card says of the selection; `place` counts from 1 in the order of picking. */
export const pickMarks = (selected: boolean, place: number): Markup => html`
  <span class="m14-player-marks">
    ${place > 0 && html`<b class="m14-pick figure">${place}</b>`}
    <small class="m14-player-state">${selected ? '✓ SELECTED' : 'SELECT'}</small>
  </span>`;

/** What stands on an `m14-player-card`. */
export const cardFace = (player: PlayerRecord, note: MarkupPart, selected: boolean, place: number): Markup =>
  html`${named(player, player.displayName || 'Player', note)}${pickMarks(selected, place)}`;

/** What stands in a row of an `m14-order`; `index` counts from 0. */
export const orderedPerson = (id: PlayerId, index: number, note: string): Markup => html`
  <span class="m14-order-place figure">${index + 1}</span>
  ${named(resolvePlayerById(state, id), shownName(id), note)}`;

/** Who throws after whom, as far as `most` turns. */
export const throwChips = (
  order: readonly Pick<TurnSlot, 'playerId'>[],
  { most = order.length, kind = '', chipKind = '' } = {},
): Markup => html`
  <ol class="m14-throws ${kind}">
    ${order.slice(0, most).map(({ playerId }, index) => html`<li class="${chipKind}"><b class="figure">${index + 1}</b> ${personName(shownName(playerId))}</li>`)}
    ${order.length > most && html`<li>+${order.length - most} MORE</li>`}
  </ol>`;
