/** All filters at once. The sheet itself is the working copy: nothing reaches the document before it is applied. */

import { onClick, onSubmit } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { html, type Markup } from '../../core/markup';
import { isValidYearBorn, thisYear } from '../../domain/players/record';
import { vq65Text } from '../../page/bilingual';
import { closeModal, modal, vqShowDialogError } from '../../page/dialog';
import { errorLine, field, tickBox } from '../../page/kit';
import { countryLabel } from '../countries';
import { cancelButton, entered } from '../dialogs';
import { yearInput } from '../forms/fields';
import { p2CountryPicker, pickerField } from '../forms/pickers';
import {
  chooseFilters,
  defaultFilters,
  FILTER_VALUES,
  p2EnsureUi,
  type RosterFilters,
  type TickedGroup,
} from './choices';

/**
 * `mark` is the attribute that carries a box's value. `tickGroup` writes it and `ticked` searches
 * for it, so both must take it from here.
 */
const TICKS: Record<TickedGroup, { title: string; mark: string }> = {
  types: { title: 'Player Type', mark: 'data-p2-filter-type' },
  roster: { title: 'Roster', mark: 'data-p2-filter-roster' },
  levels: { title: 'Level', mark: 'data-p2-filter-level' },
};

function tickGroup(group: TickedGroup, filters: RosterFilters): Markup {
  const { title, mark } = TICKS[group];
  const boxes = FILTER_VALUES[group].map(([value, label]) =>
    tickBox(label, filters[group].includes(value), html`${mark}="${value}"`),
  );
  return html`<fieldset class="p2-filter-group"><legend>${title}</legend>${boxes}</fieldset>`;
}

/**
 * Reads the boxes as they stand in the page, so it answers for the sheet only while that is open.
 */
const ticked = (group: TickedGroup) =>
  $$(`[${TICKS[group].mark}]:checked`).map(box => box.getAttribute(TICKS[group].mark)!);

/**
 * The comma goes before each country except the first, so one country has none.
 */
const countriesLabel = (codes: readonly string[]) =>
  codes.length ? html`${codes.map((code, place) => html`${place > 0 && ', '}${countryLabel(code)}`)}` : 'Any country';

/**
 * The attribute holds the chosen codes, parted by spaces, and is what `countriesOf` reads back;
 * the label is for the eye only.
 */
const countriesButton = (id: string, title: string, codes: string[]) =>
  pickerField(id, title, countriesLabel(codes), html`data-p2-filter-countries="${codes.join(' ')}"`);

/**
 * Splitting an empty attribute gives one empty string, not an empty list, so `filter(Boolean)` is
 * what makes "no country chosen" come out as `[]`.
 */
const countriesOf = (button: HTMLElement) => button.dataset.p2FilterCountries!.split(' ').filter(Boolean);

/**
 * The current year is written into the form's attribute and comes back on submit as the latest
 * year allowed, so the check uses the year the sheet was drawn with, even if the year turns while
 * it is open. `novalidate` keeps the browser's own messages away and leaves the answer to
 * `filterProblem`. The submit button stands outside the form and belongs to it through its `form`
 * attribute.
 */
export function p2OpenFilter(): void {
  const filters = p2EnsureUi();
  const year = thisYear();
  modal(
    html`
      <div class="section-head">
        <h2>Filter Players</h2>
        <button type="button" id="p2-filter-reset">Reset</button>
      </div>
      <form id="p2-filter-form" class="p2-form" data-p2-filter-until="${year}" novalidate>
        ${tickGroup('types', filters)}
        ${tickGroup('roster', filters)}
        ${tickGroup('levels', filters)}
        <div class="p2-pair">
          ${countriesButton('p2-filter-from', 'From', filters.from)}
          ${countriesButton('p2-filter-lives', 'Lives In', filters.lives)}
        </div>
        <fieldset class="p2-filter-group">
          <legend>Year Born</legend>
          ${field(vq65Text('From', '从'), yearInput('p2-filter-year-from', filters.yearFrom, '1900'))}
          ${field('To', yearInput('p2-filter-year-to', filters.yearTo, String(year)))}
        </fieldset>
        ${errorLine('', 'p2-filter-error')}
      </form>
      <div class="button-row">
        ${cancelButton()}
        <button type="submit" class="primary" id="p2-filter-apply" form="p2-filter-form">Show Players</button>
      </div>`,
    { playerFilter: true },
  );
}

/**
 * An empty field is an open end. Text that is no number becomes NaN, which the range check then
 * refuses.
 */
const enteredYear = (id: string) => (entered(id) ? Number(entered(id)) : null);

const enteredFilters = (): RosterFilters => ({
  types: ticked('types'),
  roster: ticked('roster'),
  levels: ticked('levels'),
  from: countriesOf($('#p2-filter-from')!),
  lives: countriesOf($('#p2-filter-lives')!),
  yearFrom: enteredYear('p2-filter-year-from'),
  yearTo: enteredYear('p2-filter-year-to'),
});

/** The first reason why these filters cannot be applied; empty when there is none. */
export function filterProblem({ types, roster, yearFrom, yearTo }: RosterFilters, latestYear: number): string {
  // An empty group cannot be passed on: `p2EnsureUi` would silently put its default back, and the
  // host would see other players than the boxes said. Levels and countries may be empty, since
  // that means any.
  if (!types.length) return 'Select Full Players, Guests, or both.';
  if (!roster.length) return 'Select Active, Archived, or both.';
  // Must come before the comparison of the two years, because a comparison with NaN is false and
  // would let the entry through.
  if (![yearFrom, yearTo].every(year => isValidYearBorn(year, latestYear))) {
    return `Year Born must be between 1900 and ${latestYear}.`;
  }
  // Equal years are allowed and ask for a single year of birth: 1990 to 1990 passes, 1990 to 1980
  // does not.
  return yearFrom !== null && yearTo !== null && yearFrom > yearTo ? 'From year cannot be after To year.' : '';
}

/**
 * The filters arrive already read, because once the sheet is closed its boxes and fields can no
 * longer be asked.
 */
function apply(filters: RosterFilters): void {
  closeModal();
  chooseFilters(filters);
}

onClick('data-p2-filter-countries', (_codes, button) =>
  p2CountryPicker({
    title: button.dataset.pickerTitle,
    selected: countriesOf(button),
    multiple: true,
    // Attribute and label must change together: the first is what gets applied, the second what
    // the host sees. The list waits until the form is submitted.
    onApply(codes) {
      button.dataset.p2FilterCountries = codes.join(' ');
      button.innerHTML = String(countriesLabel(codes));
    },
  }),
);
// Applies the defaults and closes at once, without waiting for Show Players, so other entries in
// the sheet are dropped.
onClick('#p2-filter-reset', () => apply(defaultFilters()));
// The handler receives the attribute's value as text, hence the `Number`. A problem leaves the
// sheet open with the entries in place.
onSubmit('data-p2-filter-until', latestYear => {
  const filters = enteredFilters();
  const problem = filterProblem(filters, Number(latestYear));
  if (problem) vqShowDialogError('p2-filter-error', problem);
  else apply(filters);
});
