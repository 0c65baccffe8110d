/** A guest who is added while two sides are set up, and takes a slot at once. */
import { onClick, onSubmit } from '../../core/controls';
import { html } from '../../core/markup';
import { addGuestPlayer } from '../../domain/players/roster';
import { modal } from '../../page/dialog';
import { seatGuest } from '../../setup/wizard/sides/changes';
import { cancelButton, dialogForm, entered, submitButton, submitDialog } from '../dialogs';
import { nameField } from './fields';

/**
 * Prefix shared by the name input, the initial focus and the reading in addAndAssign; all three
 * must agree.
 */
const SCOPE = 't641-guest';

function t641OpenQuickAdd(): void {
  modal(
    html`
      <h2>Quick Add Guest</h2>
      <p class="note">Create one canonical Guest Player and place them in the first empty Team slot.</p>
      ${dialogForm(html`data-t641-add-guest`, nameField(SCOPE, 'Name', '', 'e.g. Sam'))}
      <div class="button-row">${submitButton('Add & Assign')}${cancelButton()}</div>`,
    { initialFocus: `#${SCOPE}-name` },
  );
}

function addAndAssign(): string {
  const displayName = entered(`${SCOPE}-name`);
  // Refuses a missing name before the roster is touched, so no guest is created without one.
  if (!displayName) throw new Error('Enter a Guest name.');
  const guest = addGuestPlayer({ displayName });
  // Seating needs the id that addGuestPlayer has just given, so the guest joins the roster first.
  seatGuest(guest.id);
  return `${guest.displayName} added to Team setup`;
}

onClick('#t641-quick-add', t641OpenQuickAdd);
// The function is passed uncalled, so submitDialog runs it and an error for a missing name arises
// inside that call.
onSubmit('data-t641-add-guest', () => submitDialog(addAndAssign));
