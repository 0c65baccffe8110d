/** A tournament's name, date, league and looks can change at any time; its stages and results are not touched. */
import { enteredDay, nowISO, today } from '../../core/clock';
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { commit } from '../../data/save';
import { v35TournamentById } from '../../domain/tournaments/records';
import { closeModal, modal } from '../../page/dialog';
import { field, type Option, options } from '../../page/kit';
import { toast } from '../../page/toast';
import { a63CompetitionBlock } from '../branding/accent-block';
import { pickedLogo } from '../branding/logo-fields';
import { dateField, logoField, nameField } from './identity-fields';

/**
 * Starts the ids of the dialog's own fields, and is used again to find them when saving. Both
 * sides must keep the same endings, such as "-league".
 */
const SCOPE = 'edit-tournament';

// An unknown id opens nothing. The id is written into the save button, so no other state links the
// open dialog to its tournament.
ops.v50EditTournamentModal = id => {
  const tournament = v35TournamentById(id);
  if (!tournament) return;
  const { name = '', date, leagueId, logoData } = tournament;
  const leagues = state.leagues.map((league): Option => [league.id, league.name]);
  // The standalone choice has the empty value, which a missing league falls back to. It is built
  // apart from the leagues because only they get the names option.
  const associations = [
    options([['', 'Standalone tournament']], leagueId ?? ''),
    options(leagues, leagueId, { names: true }),
  ];
  modal(html`
    <h2>Edit Tournament</h2>
    <p class="note">Identity and appearance can change without rebuilding stages or historical results.</p>
    ${nameField('Name', `${SCOPE}-name`, name)}
    ${dateField(`${SCOPE}-date`, date || today())}
    ${field('League association · optional', html`<select id="${SCOPE}-league">${associations}</select>`)}
    ${logoField('Tournament logo', SCOPE, logoData)}
    ${a63CompetitionBlock('tournament', tournament)}
    <div class="button-row">
      <button type="button" class="primary" data-save-tournament="${id}">Save Tournament</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
};

/**
 * Works only while the dialog is open, as it expects the field to exist. Trimming makes a name of
 * nothing but spaces count as empty.
 */
const entry = (name: string) => $<HTMLInputElement>(`#${SCOPE}-${name}`)!.value.trim();

function saveEdit(id: Id): void {
  // Looked up afresh by id, because the record may have gone since the dialog was opened. Then it
  // just closes.
  const tournament = v35TournamentById(id);
  if (!tournament) {
    closeModal();
    return;
  }
  // Returning with the dialog still open keeps what was typed, so it can be put right and saved
  // again.
  if (!entry('name')) {
    toast('Enter a tournament name', 'bust');
    return;
  }
  let date = tournament.date;
  try {
    // An emptied date keeps the stored one. A date that is refused throws, and the tournament is
    // still untouched because nothing has been assigned yet.
    date = enteredDay(entry('date')) || date;
  } catch (error) {
    toast(messageOf(error), 'bust');
    return;
  }
  // All fields are read here, before the dialog closes and takes them away. An empty league
  // becomes null, which stands for a standalone tournament.
  Object.assign(tournament, {
    name: entry('name'),
    date,
    leagueId: entry('league') || null,
    logoData: pickedLogo(SCOPE),
    updatedAt: nowISO(),
  });
  // The record is already changed at this point, so the commit has the new values to save.
  closeModal();
  commit();
  toast('Tournament updated', 'good');
}

onClick('data-v50-edit-tournament', id => ops.v50EditTournamentModal(id));
onClick('data-save-tournament', saveEdit);
