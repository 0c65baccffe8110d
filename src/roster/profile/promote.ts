/** A guest becomes a full player, under the same id and so with all that they have played. */
import { onSubmit } from '../../core/controls';
import { html, type Markup, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { resolvePlayerById } from '../../domain/players/record';
import { promoteGuestPlayerToFull } from '../../domain/players/roster';
import { modal } from '../../page/dialog';
import { cancelButton, dialogForm, submitButton, submitDialog } from '../dialogs';
import {
  countryFields,
  emailField,
  enteredDetails,
  enteredNames,
  levelAndYearFields,
  nameField,
} from '../forms/fields';
import { v32PlayerPhotoEditor } from '../forms/photo';

/**
 * Differs from the scope of the manage form, so the fields of the two do not share ids. The
 * initial focus below is built from it too.
 */
const SCOPE = 'p2-promote';

export const promoteButton = (playerId: PlayerId, kind = ''): Markup =>
  html`<button type="button" class="${kind}" data-p2-promote="${playerId}">Promote to Full Player</button>`;

/**
 * An id without a record stops here as well, since undefined is not 'guest'; so does a player who
 * has been promoted already.
 */
export function p2OpenPromote(playerId: PlayerId): void {
  const guest = resolvePlayerById(state, playerId);
  if (guest?.playerType !== 'guest') return;
  // A guest without a real name starts with the display name in the field. Level, year and email
  // are given no record to fill from, unlike photo, name and country.
  modal(
    html`
      <h2>Promote to Full Player</h2>
      <p><strong>${personName(guest.displayName)}</strong> will remain the same Vq player. Previous matches and history will stay attached.</p>
      ${dialogForm(html`data-p2-promote-form="${playerId}"`, [
        v32PlayerPhotoEditor(SCOPE, guest),
        nameField(SCOPE, 'Player Name', guest.realName || guest.displayName),
        countryFields(SCOPE, guest),
        levelAndYearFields(SCOPE),
        emailField(SCOPE),
      ])}
      <div class="button-row">${cancelButton()}${submitButton('Promote')}</div>`,
    { initialFocus: `#${SCOPE}-name` },
  );
}

onSubmit('data-p2-promote-form', playerId =>
  submitDialog(() => {
    // The form is read at the press of the button. The message below takes its name from the
    // record that comes back, as the name may have been changed in the form.
    const player = promoteGuestPlayerToFull(playerId, { ...enteredNames(SCOPE), ...enteredDetails(SCOPE) });
    // Comes after the promotion, so a promotion that throws leaves the chosen profile as it was.
    state.ui.playerProfileId = playerId;
    return `${player.displayName} is now a Full Player`;
  }),
);
