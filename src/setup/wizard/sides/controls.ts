/** What the controls of the two side cards do. */
import { onChange, onClick, onInput, onKeyDown } from '../../../core/controls';
import { $, byData } from '../../../core/dom';
import { html } from '../../../core/markup';
import { setText } from '../../../core/neighbours';
import { nameOf } from '../../../data/document';
import { saveSoon } from '../../../data/save';
import { closeModal, modal } from '../../../page/dialog';
import { choiceMade } from '../state';
import { fillSlot, includeGuests, ui654ApplySize } from './changes';
import { t641EnsureUi, ui654EnsureSizes, ui6520TeamMax } from './rosters';

/**
 * Reads marks of two numbers, such as 1|-1 for one place less on side 1, or 0|2 for the third slot
 * of side 0.
 */
const numbersOf = (mark: string) => mark.split('|').map(Number) as [number, number];

const showSliderValue = (slider: HTMLInputElement) => setText($('output', slider.parentElement!)!, slider.value);

/** Asks first when a placed player would leave. */
function ui654RequestSize(side: number, size: number): void {
  // Without applied nothing has been changed yet, and the removed players are those beyond the new
  // size. Going from three placed players to 2 lists the third one.
  const { applied, next, removed } = ui654ApplySize(side, size);
  if (applied) return;
  // The slider already stands at the wish, so it goes back to the stored size until the removal is
  // confirmed. It may be absent, as the size can also be changed by the buttons.
  const slider = byData('data-ui654-team-size', String(side)) as HTMLInputElement | undefined;
  if (slider) {
    slider.value = String(ui654EnsureSizes()[side]);
    showSliderValue(slider);
  }
  modal(html`
    <h2>Remove ${removed.map(nameOf).join(', ')} from Team ${side + 1}?</h2>
    <p>Reducing Team ${side + 1} to ${next} Player${next !== 1 && 's'} removes the highest occupied slot${removed.length > 1 && 's'} from this lineup.</p>
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" data-shrink-side="${side}|${next}">REMOVE</button>
    </div>`);
}

onClick('data-ui6523-team-size-delta', mark => {
  const [side, by] = numbersOf(mark);
  const size = ui654EnsureSizes()[side]! + by;
  // A step outside the range is dropped here. ui654ApplySize would clamp 0 to 1, yet still mark
  // the size as set by hand and reset the starter.
  if (size >= 1 && size <= ui6520TeamMax()) ui654RequestSize(side, size);
});
onClick('data-shrink-side', mark => {
  closeModal();
  // The size is worked out again from the rosters as they stand now, this time with the removal
  // confirmed.
  ui654ApplySize(...numbersOf(mark), true);
});
// While the slider moves only the shown number follows; the size is requested on change, so the
// question does not come up at every step.
onInput('data-ui654-team-size', (_side, slider) => showSliderValue(slider as HTMLInputElement));
onChange('data-ui654-team-size', (side, slider) => {
  ui654RequestSize(Number(side), Number((slider as HTMLInputElement).value));
});

onChange('data-hf-team-slot', (mark, list) => fillSlot(...numbersOf(mark), (list as HTMLSelectElement).value));
onChange('#t641-include-guests', (_mark, box) => {
  includeGuests((box as HTMLInputElement).checked);
  choiceMade();
});

/**
 * Saves without calling choiceMade. The name is stored as typed during input and trimmed once the
 * field reports its change.
 */
function keepName(side: string, name: string): void {
  t641EnsureUi().t641TeamNames![Number(side)] = name;
  saveSoon();
}
onInput('data-t641-team-name', (side, field) => keepName(side, (field as HTMLInputElement).value));
onChange('data-t641-team-name', (side, field) => keepName(side, (field as HTMLInputElement).value.trim()));
// The key that ends the typing on a phone must not start the game.
onKeyDown('data-t641-team-name', (_side, field, event) => {
  // An Enter that belongs to an input method's composition is left to it. Otherwise leaving the
  // field also lets the browser report a changed name, which is then trimmed.
  if (event.key !== 'Enter' || event.isComposing) return;
  event.preventDefault();
  field.blur();
});
