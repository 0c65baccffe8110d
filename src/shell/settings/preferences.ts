/** The small choices: which records are shown, the order of the game families, and sound. */
import { onChange, onClick } from '../../core/controls';
import { byData } from '../../core/dom';
import { isRecord } from '../../core/json';
import { html, type Markup } from '../../core/markup';
import { state } from '../../data/document';
import { commit, save } from '../../data/save';
import { type GameFamilyId, vqGameFamilies, vqGameFamily } from '../../domain/games/families';
import { card, listRow, rowList, tickBox } from '../../page/kit';
import { toast } from '../../page/toast';
import { familyOrder } from '../../setup/picker/offered-games';
import { VQ_RECORD_CHOICES, vqRecordPref } from '../../stats/records/choices';
import { arrows, focusArrow, swapped } from './arrows';

/**
 * Draws the cards for visible records, category order and sound, and stores what is chosen in
 * them. Each handler writes straight into the settings of the shared document and then calls save
 * or commit; without that call the change would stay in memory. The category arrows use the same
 * swapping and focus helpers as the games list, but here the focused row is looked up again after
 * the order is stored.
 */
const isTicked = (control: HTMLElement) => (control as HTMLInputElement).checked;

export const recordsCard = (): Markup =>
  card(
    {
      title: 'Records shown',
      note: 'Choose which supported record categories appear in Records. This only changes presentation; saved games and historical results are not deleted.',
    },
    html`
      <div>
        ${VQ_RECORD_CHOICES.map(([key, label]) => tickBox(label, vqRecordPref(key), html`data-record-pref="${key}"`))}
      </div>`,
  );

onChange('data-record-pref', (key, control) => {
  const { settings } = state;
  const chosen = isRecord(settings.recordVisibility) ? settings.recordVisibility : {};
  // The new object keeps the choices for the other records and replaces only this key. A stored
  // value that is no record counts as empty.
  settings.recordVisibility = { ...chosen, [key]: isTicked(control) };
  save();
  toast('Record display preference saved', 'good');
});

/**
 * Made to be passed to map, whose third argument is the whole list; its length tells the last row
 * to disable its down arrow.
 */
function categoryRow(family: GameFamilyId, place: number, { length: count }: GameFamilyId[]): Markup {
  const { label } = vqGameFamily(family)!;
  return listRow({
    title: label,
    marks: html`data-v46-category="${family}"`,
    trail: arrows({
      attribute: 'data-v46-cat-move',
      value: family,
      labels: [`Move ${label} earlier`, `Move ${label} later`],
      place,
      count,
    }),
  });
}

export const categoryOrderCard = (): Markup =>
  card(
    {
      title: 'Games category order',
      note: 'Reorder the main Games tabs. Favourite games are highlighted independently, so there is no need to customise every tile.',
    },
    html`
      ${rowList(familyOrder().map(categoryRow))}
      <div class="button-row"><button type="button" data-v46-cat-reset>Reset default order</button></div>`,
  );

function storeCategoryOrder(order: GameFamilyId[], done: string): void {
  state.settings.gameCategoryOrder = order;
  commit();
  toast(done, 'good');
}

onClick('data-v46-cat-move', value => {
  // The value reads like "cricket|up". The empty defaults only keep both parts strings; an empty
  // family is not in the order, so nothing would be moved.
  const [family = '', direction = ''] = value.split('|');
  const order = swapped(familyOrder(), family, direction);
  // Null means the family is at that end or not in the list, so nothing is stored and no toast
  // appears.
  if (!order) return;
  storeCategoryOrder(order, 'Games category order saved');
  // The row is looked up only now, because an element fetched before the commit might no longer be
  // the one on the page.
  focusArrow(byData('data-v46-category', family), direction);
});

onClick('data-v46-cat-reset', () => {
  // The usual order is simply the order in which the families are defined.
  const usual = vqGameFamilies().map(({ id }) => id);
  storeCategoryOrder(usual, 'Default Games order restored');
});

export function soundCard(): Markup {
  // Only a stored false turns the sound off; a setting that is missing counts as on.
  const on = state.settings.soundEnabled !== false;
  return card(
    { title: 'Scoring sounds' },
    html`
      ${tickBox(`Sound ${on ? 'On' : 'Off'} · bundled offline cues`, on, html`id="hf-sound-toggle"`)}
      <p class="note">Input, turn, ton-plus, 180, checkout, bust, leg, set and match cues use generated local tones.</p>`,
  );
}

onChange('#hf-sound-toggle', (_id, control) => {
  state.settings.soundEnabled = isTicked(control);
  commit();
});
