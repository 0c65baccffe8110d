/** Countries and levels are picked, not typed. A pick stays in its field until the dialog reads it. */

import { onClick, onInput } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { remembered } from '../../core/memory';
import { P2_LEVELS, p2CountryName } from '../../core/profile';
import { p2LevelLabel } from '../../domain/players/labels';
import { p2NormText } from '../../domain/players/names';
import { openSubmodal, p2CloseSubmodal } from '../../page/dialog';
import { choice, field, pressed } from '../../page/kit';
import { countryLabel, p2CountryCodes } from '../countries';

/**
 * `multiple` decides the shape of the answer: a list of codes, possibly empty, or a single code
 * with null for "not set".
 */
export type CountryPickerOptions = { title?: string; selected?: readonly (string | null)[] | string | null } & (
  | { multiple: true; onApply(codes: string[]): void }
  | { multiple?: false; onApply(code: string | null): void }
);

/** The picker that was opened last. */
const countryPicking = remembered(() => ({
  options: null as CountryPickerOptions | null,
  chosen: new Set<string>(),
}));

/**
 * Takes its mark from `countryPicking.chosen`, not from the page, so a country that a search
 * filtered out is still marked when it is listed again.
 */
function countryOption(code: string): Markup {
  const chosen = countryPicking.chosen.has(code);
  return html`
    <button type="button" class="list-row ${chosen && 'is-selected'}" data-p2-country="${code}" ${pressed(chosen)}>
      ${countryLabel(code)}
      <small class="note" data-vq-no-translate>${code}</small>
    </button>`;
}

function countryOptions(search: string): Markup {
  // Search text and country names go through the same normalising, so they compare alike. An empty
  // query is contained in every name and lists all countries.
  const query = p2NormText(search);
  const listed = p2CountryCodes().filter(code => p2NormText(p2CountryName(code)).includes(query));
  return html`${listed.map(countryOption)}`;
}

export function p2CountryPicker(options: CountryPickerOptions): void {
  const { title = 'Country', selected, multiple } = options;
  // Brings all forms of `selected` to a list of codes: 'DE' gives ['DE'], ['DE', null] gives
  // ['DE'], and null gives []. The empty string that an unset country button carries is dropped as
  // well.
  const chosen = [selected].flat().filter((code): code is string => Boolean(code));
  // Must come before openSubmodal, whose markup calls countryOptions and reads `chosen` from here.
  // Otherwise the list would be marked with the picks of the previous picker.
  Object.assign(countryPicking, { options, chosen: new Set(chosen) });
  const picker = openSubmodal(html`
    <div class="section-head">
      <h2>${title}</h2>
      <button type="button" id="p2-country-close">Close</button>
    </div>
    <input type="search" id="p2-country-search" placeholder="Search countries…" aria-label="Search countries…"
      autocomplete="off" spellcheck="false">
    <div class="row-list" id="p2-country-list">${countryOptions('')}</div>
    <div class="button-row">
      <button type="button" id="p2-country-clear">${multiple ? 'Clear' : 'Not Set / Clear'}</button>
      ${multiple && html`<button type="button" class="primary" id="p2-country-apply">Apply</button>`}
    </div>`);
  picker.classList.add('p2-country-picker');
  picker.setAttribute('aria-label', title);
}

function markChosen(button: HTMLElement, chosen: boolean): void {
  button.classList.toggle('is-selected', chosen);
  button.setAttribute('aria-pressed', String(chosen));
}

/**
 * Closes the picker before it calls `onApply`, so a callback that opens a submodal of its own does
 * not have it closed again.
 */
function applyCountries(codes: string[]): void {
  const options = countryPicking.options!;
  p2CloseSubmodal();
  // Clearing a single picker arrives as an empty list, whose missing first item becomes null.
  if (options.multiple) options.onApply(codes);
  else options.onApply(codes[0] ?? null);
}

/** One country is applied at once; several are marked until "Apply". */
function pickCountries(codes: string[]): void {
  if (!countryPicking.options?.multiple) {
    applyCountries(codes);
    return;
  }
  // The buttons are re-marked in place instead of redrawn, which keeps the search and the scroll
  // position. Picks outside the current search have no button but stay in the set.
  countryPicking.chosen = new Set(codes);
  for (const option of $$('[data-p2-country]')) markChosen(option, codes.includes(option.dataset.p2Country!));
}

// For several countries a click toggles: with DE and FR chosen, FR leaves [DE], while IT gives
// [DE, FR, IT].
onClick('data-p2-country', code => {
  const { options, chosen } = countryPicking;
  if (!options?.multiple) pickCountries([code]);
  else pickCountries(chosen.has(code) ? [...chosen].filter(other => other !== code) : [...chosen, code]);
});
// In a single picker this applies null and closes. In a multiple one it only removes the marks,
// and nothing reaches the caller until "Apply".
onClick('#p2-country-clear', () => pickCountries([]));
// Codes are handed over in the order in which they were picked, not in that of the list.
onClick('#p2-country-apply', () => applyCountries([...countryPicking.chosen]));
onClick('#p2-country-close', () => p2CloseSubmodal());
onInput('#p2-country-search', (_id, search) => {
  const list = $('#p2-country-list')!;
  list.innerHTML = String(countryOptions((search as HTMLInputElement).value));
  // A new search starts at the top; otherwise the first matches could lie above the visible part.
  list.scrollTop = 0;
});

/** A field whose button shows what is picked and opens the picker of that title. */
export const pickerField = (id: string, title: string, picked: MarkupPart, marks: Markup): Markup =>
  field(
    html`<span id="${id}-title">${title}</span>`,
    html`<button type="button" class="p2-picker-button" id="${id}" aria-labelledby="${id}-title ${id}"
      aria-haspopup="dialog" data-picker-title="${title}" ${marks}>${picked}</button>`,
  );

const pickedCountry = (code: string | null | undefined) => (code ? countryLabel(code) : 'Not set');

export const p2CountryButton = (id: string, title: string, code?: string | null): Markup =>
  pickerField(id, title, pickedCountry(code), html`data-country-value="${code}"`);

/**
 * `||` rather than `??`, because an unset button holds an empty string, which has to come back as
 * null, as does a missing button.
 */
export const countryOf = (buttonId: string): string | null =>
  document.getElementById(buttonId)?.dataset.countryValue || null;

// The button itself stores the pick: its attribute supplies the selection when the picker opens,
// and `onApply` writes the answer back to it for countryOf to read.
onClick('data-country-value', (selected, button) =>
  p2CountryPicker({
    title: button.dataset.pickerTitle,
    selected,
    onApply(code: string | null) {
      // Clearing leaves the attribute in place with an empty value, since this click handler finds
      // the button by that attribute.
      button.dataset.countryValue = code ?? '';
      button.innerHTML = String(pickedCountry(code));
    },
  }),
);

/** Makes one button of a row of choices the chosen one, and writes its value into the hidden field. */
export function chooseInto(fieldId: string, value: string, button: HTMLElement): void {
  // The hidden field must be on the page, or this line throws before any button is re-marked.
  (document.getElementById(fieldId) as HTMLInputElement).value = value;
  for (const other of $$('button', button.parentElement!)) markChosen(other, other === button);
}

export function p2LevelPicker(fieldId: string, level?: number | null): Markup {
  // No level becomes an empty string, which equals the first of the values below and marks that
  // choice. `??` keeps a level of 0 as '0'.
  const current = String(level ?? '');
  const values = ['', ...P2_LEVELS.map(([value]) => String(value))];
  return html`
    <div class="choices p2-level-grid" role="group" aria-label="Level" data-p2-level-picker="${fieldId}">
      ${values.map(value => choice(p2LevelLabel(value), value === current, html`data-p2-level-value="${value}"`))}
    </div>
    <input type="hidden" id="${fieldId}" value="${current}">`;
}

// The parent of the button names the hidden field, so the choices must stay direct children of the
// grid.
onClick('data-p2-level-value', (level, button) =>
  chooseInto(button.parentElement!.dataset.p2LevelPicker!, level, button),
);
