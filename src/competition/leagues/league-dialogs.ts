/** Creating a league, and changing one. Leagues are never deleted. */
import { nowISO, uid } from '../../core/clock';
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, League } from '../../data/records';
import { attempt, change } from '../../data/save';
import { leagueById } from '../../domain/leagues';
import { closeModal, modal } from '../../page/dialog';
import { errorLine, field, tickBox } from '../../page/kit';
import { toast } from '../../page/toast';
import { a63CompetitionBlock } from '../branding/accent-block';
import { leagueLogoPicker } from '../branding/league-logo';
import { pickedLogo } from '../branding/logo-fields';
import { confirmInDialog } from '../night/dialog-work';

const LONGEST_NAME = 60;
/**
 * Trimming comes before the cut, so leading blanks don't use up any of the 60 characters. Null and
 * undefined become an empty name, which both createLeague and saveLeague refuse.
 */
const asName = (typed: unknown) =>
  String(typed ?? '')
    .trim()
    .slice(0, LONGEST_NAME);

/** Stored and drawn whole or not at all. Throws what the user has to change. */
function createLeague(typed: unknown, logoData = ''): League {
  const name = asName(typed);
  if (!name) throw new Error('Enter a league name.');
  if (state.leagues.some(other => other.name.toLocaleLowerCase() === name.toLocaleLowerCase())) {
    throw new Error('That league already exists.');
  }
  // Without a logo nothing is spread, so the record has no logoData key at all.
  const league = { id: uid('league'), name, active: true, createdAt: nowISO(), ...(logoData && { logoData }) };
  // Read before the change, because these two values are the way back if storing or drawing fails.
  const {
    leagues,
    ui: { statsLeague },
  } = state;
  // The list is replaced and never pushed to, so the array held in `leagues` stays as it was and
  // can be put back whole.
  const use = (all: League[], chosen?: Id) => {
    state.leagues = all;
    state.ui.statsLeague = chosen;
  };
  // The first function makes the change and selects the new league, the second restores both the
  // list and the selection.
  attempt(
    () => use([...leagues, league], league.id),
    () => use(leagues, statsLeague),
  );
  return league;
}

/**
 * The picker is drawn under this key and pickedLogo reads under it, so both have to use the same
 * one.
 */
const LOGO_SCOPE = 'new-league';

function newLeagueModal(): void {
  modal(
    html`
      <h2>Create a new league</h2>
      <p>A league groups its nights, seasons, points and leaderboard. Add a square logo from this device or paste an image / HTTPS image URL.</p>
      ${field('League name', html`<input id="new-league-name" maxlength="${LONGEST_NAME}" placeholder="Example: Wenlo &amp; Darts" autocomplete="off">`)}
      <section class="choice-group">
        <h3>Square league logo · optional</h3>
        ${leagueLogoPicker(LOGO_SCOPE)}
      </section>
      ${errorLine('', 'new-league-error')}
      <div class="button-row">
        <button type="button" class="primary" id="create-league">Create League</button>
        <button type="button" data-close-modal>Cancel</button>
      </div>`,
    { initialFocus: '#new-league-name' },
  );
}

// An id without a league opens nothing. A league that has no `active` value is shown as active;
// only an explicit false clears the box.
ops.v47ManageLeague = leagueId => {
  const league = leagueById(leagueId);
  if (!league) return;
  modal(html`
    <h2>Manage ${league.name}</h2>
    ${field('League name', html`<input id="v47-league-name" maxlength="${LONGEST_NAME}" value="${league.name}" autocomplete="off">`)}
    ${tickBox('League is active', league.active !== false, html`id="v47-league-active"`)}
    ${a63CompetitionBlock('league', league)}
    <p class="note">Logo management remains in Settings. Completed league history is not deleted here.</p>
    <div class="button-row">
      <button type="button" class="primary" data-save-league="${league.id}">Save League</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
};

/**
 * The assertion holds only while the dialog with that field is on the page.
 */
const input = (id: string) => $<HTMLInputElement>(`#${id}`)!;

function saveLeague(leagueId: Id): void {
  const league = leagueById(leagueId);
  // Both fields are read before closeModal, since they belong to the dialog.
  const entered = { name: asName(input('v47-league-name').value), active: input('v47-league-active').checked };
  // An empty name leaves the dialog open, so it can be corrected there.
  if (!entered.name) return void toast('Enter a league name', 'bust');
  closeModal();
  if (!league) return;
  // Only name and active are overwritten; the logo, the id and the rest of the record stay.
  change(() => Object.assign(league, entered));
  toast('League updated', 'good');
}

onClick('data-v47-new-league', newLeagueModal);
onClick('data-v47-manage-league', id => ops.v47ManageLeague(id));
onClick('data-save-league', saveLeague);
onClick('#create-league', (_value, button) => {
  // The fields are read when the work runs. createLeague throws on an empty or taken name, so the
  // toast is reached only for a league that was made.
  void confirmInDialog(button, () => {
    const league = createLeague(input('new-league-name').value, pickedLogo(LOGO_SCOPE));
    toast(`${league.name} created`, 'good');
  });
});
