/** The one place where a player is changed, with the ways to promote, archive and delete them. */
import { onSubmit } from '../../core/controls';
import type { JsonRecord } from '../../core/json';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { remembered } from '../../core/memory';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { v27ApplyDisplayName } from '../../domain/players/names';
import { resolvePlayerById } from '../../domain/players/record';
import { playerDependencyInfo, updatePlayerRosterMetadata } from '../../domain/players/roster';
import { modal } from '../../page/dialog';
import { cancelButton, dialogForm, submitButton, submitDialog } from '../dialogs';
import {
  countryFields,
  emailField,
  enteredDetails,
  enteredNames,
  levelAndYearFields,
  nameField,
  nicknameFields,
  preferredDoubleField,
} from '../forms/fields';
import { v32PlayerPhotoEditor } from '../forms/photo';
import { vq21SharedPlayer } from '../removal';
import { promoteButton } from './promote';

/**
 * Ties the fields to their readers: the form is built with this scope, and enteredNames and
 * enteredDetails must be given the same one to find its values.
 */
const SCOPE = 'p2-edit';

export const manageTitle = (player: PlayerRecord) => (player.playerType === 'guest' ? 'Manage Guest' : 'Manage Player');

/**
 * A guest has only photo, name and country here. The other fields are left out altogether, and
 * become available with promotion.
 */
function fields(player: PlayerRecord): MarkupPart {
  const full = player.playerType !== 'guest';
  return [
    html`<div class="choice-group"><h3>Photo</h3>${v32PlayerPhotoEditor(SCOPE, player)}</div>`,
    nameField(SCOPE, 'Player Name', player.realName),
    full && nicknameFields(SCOPE, player, { whenNicknamed: true }),
    countryFields(SCOPE, player),
    full && [
      levelAndYearFields(SCOPE, player),
      html`<h3>Private Contact</h3>`,
      emailField(SCOPE, player.email),
      preferredDoubleField(SCOPE, player.preferredDouble),
    ],
  ];
}

/**
 * A barred button is not disabled. It gives the short reason, and a press still leads to
 * p2DeleteFlow, which explains the refusal and offers the archive.
 */
function deleteButton(playerId: PlayerId): Markup {
  const { canPermanentDelete, hasActiveDependency } = playerDependencyInfo(playerId);
  const reason = hasActiveDependency ? 'In an active event — archive instead' : 'Has game history — archive instead';
  return html`
    <button type="button" class="${canPermanentDelete ? 'danger' : 'p2-barred'}" data-p2-delete="${playerId}">
      <span>Delete Player</span>
      ${!canPermanentDelete && html`<small>${reason}</small>`}
    </button>`;
}

/**
 * A shared player gets no delete button, as only archiving is open to them. The promotion is for
 * guests alone.
 */
function actions({ id, playerType, active }: PlayerRecord): Markup {
  const toggle = active === false ? 'Reactivate Player' : 'Archive (hide everywhere, keep history)';
  return html`
    <div class="row-list p2-manage-actions">
      <button type="button" data-vq30-account-link="${id}">Account link</button>
      ${playerType === 'guest' && promoteButton(id)}
      <button type="button" data-p2-archive-toggle="${id}">${toggle}</button>
      ${!vq21SharedPlayer(id) && deleteButton(id)}
    </div>`;
}

/** What the form held when it was opened. */
const opened = remembered(() => ({ entries: {} as JsonRecord }));

export function p2OpenManage(playerId: PlayerId): void {
  const player = resolvePlayerById(state, playerId);
  if (!player) return;
  // The result is not used here: the call is made for what it does to the record, before the form
  // is filled from it.
  v27ApplyDisplayName(player);
  modal(html`
    <h2>${manageTitle(player)}</h2>
    ${dialogForm(html`data-p2-manage-form="${playerId}"`, fields(player))}
    <div class="button-row p2-manage-answers">${submitButton('Save Player')}${cancelButton()}</div>
    ${actions(player)}`);
  // This has to follow modal, since enteredDetails reads the fields just put on the page. Taking
  // the details from the form and not from the record means that a field nobody touched compares
  // equal on saving, even if the form words its value differently.
  const { realName, nickname, nameMode } = player;
  opened.entries = { realName, nickname, nameMode, ...enteredDetails(SCOPE) };
}

/** Only what was changed here is written: a sync may have brought the player's own edit while the form was open. */
function changesTo(playerId: PlayerId): JsonRecord {
  const entries = Object.entries({ ...enteredNames(SCOPE), ...enteredDetails(SCOPE) });
  // The comparison is strict, so entries have to be plain values; an object built anew on each
  // reading would count as changed every time. If only the email was edited, a country that came
  // by sync in the meantime is left alone.
  const changed = Object.fromEntries(entries.filter(([name, value]) => value !== opened.entries[name]));
  // The record is looked up afresh and copied, with the changes on top. The display name is thus
  // worked out from the newest names, and the stored record is not altered along the way.
  const merged = { ...resolvePlayerById(state, playerId), ...changed } as PlayerRecord;
  const { nameMode, displayName } = v27ApplyDisplayName(merged);
  // These two are written even if no name was touched, and come last so that the worked-out values
  // win over the entered ones.
  return { ...changed, nameMode, displayName };
}

// The changes are gathered inside the callback, at the moment of saving, and the returned text is
// the message for submitDialog.
onSubmit('data-p2-manage-form', playerId =>
  submitDialog(() => {
    updatePlayerRosterMetadata(playerId, changesTo(playerId));
    return 'Player updated';
  }),
);
