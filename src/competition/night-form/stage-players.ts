/** The players of a stage, ticked in the order in which they throw. */
import { onChange } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { setText } from '../../core/neighbours';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { cardGrid } from '../../page/kit';
import { playerPickRow } from '../../page/player-pick';
import { typedIn } from './drawing';
import { type StageDraft, tickPlayer } from './stage-draft';

const placeOf = ({ players }: StageDraft, id: PlayerId) => String(players.indexOf(id) + 1 || '');
const selected = ({ players }: StageDraft) => `${players.length} selected`;

/** `prefix` names the boxes and the count. */
export function stagePlayers(
  prefix: string,
  draft: StageDraft,
  roster: readonly PlayerRecord[],
  hint?: MarkupPart,
): Markup {
  const row = (player: PlayerRecord) => {
    const place = placeOf(draft, player.id);
    const marks = html`name="${prefix}-player" data-order="${place}"`;
    return playerPickRow(player, place !== '', marks, html`<b class="throwing-place figure">${place}</b>`);
  };
  return html`
    <div class="section-head">
      <h3>Players</h3>
      <span class="badge" id="${prefix}-count" data-picked-count>${selected(draft)}</span>
    </div>
    ${hint && html`<p class="note">${hint}</p>`}
    ${cardGrid(roster.map(row), 'pick-grid')}`;
}

/** Brings boxes, places and count up to date where they stand. */
export function showPicked(list: HTMLElement, draft: StageDraft): void {
  for (const row of $$('.player-pick-row', list)) {
    const box = $<HTMLInputElement>('input', row)!;
    const place = placeOf(draft, box.value);
    box.checked = place !== '';
    box.dataset.order = place;
    $('.throwing-place', row)!.textContent = place;
  }
  setText($('[data-picked-count]', list)!, selected(draft));
}

/** Keeps the order of ticking in every list that has the attribute; its value tells whose draft that is. */
export function wireOrderedChecks(attribute: string, draftOf: (value: string) => StageDraft): void {
  onChange(attribute, (value, list, { target }) => {
    const box = target as HTMLInputElement;
    tickPlayer(draftOf(value), typedIn(box), box.checked);
    showPicked(list, draftOf(value));
  });
}
