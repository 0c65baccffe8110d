/** One new player: a full one, a guest, or somebody who is to play the game that is being set up. */
import { onClick, onSubmit } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { showChoice } from '../../data/choices';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { holdSaving, save } from '../../data/save';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import { p2ExactDuplicatePlayers } from '../../domain/players/names';
import { resolvePlayerById } from '../../domain/players/record';
import { addGuestPlayer, enrolPlayer } from '../../domain/players/roster';
import { closeModal, modal } from '../../page/dialog';
import { vqFocusDialogNode } from '../../page/focus';
import { tickLastThrower } from '../../setup/wizard/pick';
import { cancelButton, clearError, dialogForm, entered, finishDialog, submitButton, submitDialog } from '../dialogs';
import { openProfile } from '../navigation';
import { returnToTablet } from '../removal';
import { p2DuplicateMarkup, quickDuplicateMarkup } from './duplicates';
import {
  countryFields,
  emailField,
  enteredDetails,
  enteredNames,
  levelAndYearFields,
  nameField,
  nicknameFields,
  preferredDoubleField,
} from './fields';
import { v32PlayerPhotoEditor } from './photo';

/**
 * A scope is the prefix of its form's field ids: the guest's name stands in `p2-guest-name`. Both
 * full forms share one scope.
 */
const FULL = 'p2-full';
const GUEST = 'p2-guest';
const QUICK = 'p2-quick';

/**
 * Called from `createPlayer`, so this `save` falls within the `holdSaving` of `submitDialog`, and
 * `finishDialog` commits afterwards.
 */
function p2CreateFullFromForm(): PlayerRecord {
  const names = enteredNames(FULL, 'Enter a Player Name.');
  const player = enrolPlayer(names.realName, { ...names, ...enteredDetails(FULL) });
  save();
  return player;
}

/**
 * The name goes on as it was entered, even when empty; unlike the other two forms, this one brings
 * no message of its own for that.
 */
const p2CreateGuestFromForm = (): PlayerRecord =>
  addGuestPlayer({ displayName: entered(`${GUEST}-name`), ...enteredDetails(GUEST) });

/**
 * The setting is changed only after the guest has been added, so a refused name leaves it as it
 * was.
 */
function createQuickGuest(): PlayerRecord {
  const guest = addGuestPlayer({ displayName: enteredNames(QUICK, 'Enter a Guest name.').realName });
  state.ui.p2GameIncludeGuests = true;
  return guest;
}

/**
 * The choice is drawn again only when `tickLastThrower` answers that it did something.
 */
function p2SelectCasualPlayer(playerId: PlayerId): void {
  if (tickLastThrower(playerId)) showChoice({});
}

interface AddForm {
  scope: string;
  warning(existing: PlayerRecord[]): Markup;
  create(): PlayerRecord;
  /** Where the new player is shown. */
  show(playerId: PlayerId): void;
  /** Follows the name in the word of success. */
  told: string;
}

const warning = (existing: PlayerRecord[]) => p2DuplicateMarkup(existing, deriveMatchCountsByPlayer(state));

/**
 * The key of an entry is written into the open form's `data-p2-add-form`, and the handlers below
 * find the entry by it. The two full forms differ only in where the new player is shown.
 */
const FORMS = {
  full: { scope: FULL, warning, create: p2CreateFullFromForm, show: openProfile, told: 'added' },
  fullToPlay: { scope: FULL, warning, create: p2CreateFullFromForm, show: p2SelectCasualPlayer, told: 'added' },
  guest: { scope: GUEST, warning, create: p2CreateGuestFromForm, show: openProfile, told: 'added as Guest' },
  guestToPlay: {
    scope: QUICK,
    // There is a first one, because a warning is asked for only when the list of duplicates is not
    // empty.
    warning: ([first]) => quickDuplicateMarkup(first!),
    create: createQuickGuest,
    show: p2SelectCasualPlayer,
    told: 'added & selected',
  },
} satisfies Record<string, AddForm>;
type FormKind = keyof typeof FORMS;

/**
 * The area for duplicates stands inside the form and starts empty. The focus goes to the scope's
 * name field, so the fields of each form must include one with that id.
 */
function openForm(kind: FormKind, title: string, text: string, fields: MarkupPart, buttons: MarkupPart): void {
  modal(
    html`
      <h2>${title}</h2>
      <p class="note">${text}</p>
      ${dialogForm(html`data-p2-add-form="${kind}"`, [fields, html`<div id="p2-duplicates"></div>`])}
      <div class="button-row">${buttons}</div>`,
    { initialFocus: `#${FORMS[kind].scope}-name` },
  );
}

const folded = (title: string, fields: MarkupPart) => html`
  <details class="p2-more">
    <summary>${title}</summary>
    <div class="p2-form">${fields}</div>
  </details>`;

/**
 * With `selectAfter` the new player is ticked for the game instead of having the profile opened. A
 * given `name` fills the name field beforehand.
 */
export const p2OpenAddFull = ({ selectAfter = false, name = '' } = {}): void =>
  openForm(
    selectAfter ? 'fullToPlay' : 'full',
    'Add Full Player',
    'Add someone to your normal roster. Optional details can be completed now or later.',
    [
      nameField(FULL, 'Player Name *', name, 'e.g. Alex'),
      v32PlayerPhotoEditor(FULL, { displayName: 'New player' }),
      folded('Optional Details', [
        nicknameFields(FULL, {}),
        countryFields(FULL),
        levelAndYearFields(FULL, {}, 'Optional · year only.'),
        emailField(FULL),
        preferredDoubleField(FULL),
      ]),
    ],
    [cancelButton(), submitButton('Add Player')],
  );

const p2OpenAddGuest = (): void =>
  openForm(
    'guest',
    'Add Guest Player',
    'Guests are real Vq Players with stable history. Only a name is required.',
    [
      nameField(GUEST, 'Name *', '', 'e.g. Sam'),
      folded('Add Details', [v32PlayerPhotoEditor(GUEST, { displayName: 'Guest' }), countryFields(GUEST)]),
    ],
    [cancelButton(), submitButton('Add Guest')],
  );

const p2OpenQuickAddGuest = (): void =>
  openForm(
    'guestToPlay',
    'Quick Add Guest',
    'Create a stable Guest Player and add them to this game.',
    nameField(QUICK, 'Name', '', 'e.g. Sam'),
    [
      submitButton('Add & Select'),
      html`<button type="button" id="p2-quick-full">Add Full Player</button>`,
      cancelButton(),
    ],
  );

const addChoice = (id: string, title: string, text: string) => html`
  <button type="button" id="${id}">
    <strong>${title}</strong>
    <span class="note">${text}</span>
  </button>`;

export function p2OpenAddChoice(): void {
  modal(html`
    <h2>Add Player</h2>
    <p class="note">Choose how much profile information you need right now.</p>
    <div class="p2-add-choices">
      ${addChoice('p2-add-full', 'Full Player', 'Add someone to your normal roster. Only Player Name is required.')}
      ${addChoice('p2-add-guest', 'Guest Player', 'Quickly add someone for casual play with a stable Vq identity.')}
    </div>
    <div class="button-row">${cancelButton()}</div>`);
}

/**
 * Which form is open is read from the page and kept nowhere else, so this works only while one of
 * these dialogs is shown.
 */
const openedForm = (): AddForm => FORMS[$('[data-p2-add-form]')!.dataset.p2AddForm as FormKind];
const warningArea = () => $('#p2-duplicates')!;

/**
 * Creating and showing are one piece of work for `submitDialog`: if either throws, the dialog
 * stays open with the reason. Otherwise it closes, the change is committed, and the answer is the
 * toast, such as 'Sam added as Guest'.
 */
function createPlayer(): void {
  const { create, show, told } = openedForm();
  submitDialog(() => {
    const player = create();
    show(player.id);
    return `${player.displayName} ${told}`;
  });
}

// Nothing is created while the name matches an existing player: the warning appears and takes the
// focus, and its buttons decide how to go on. Each submit draws the area anew, so an old warning
// goes once the name has no match.
onSubmit('data-p2-add-form', () => {
  const form = openedForm();
  const existing = p2ExactDuplicatePlayers(entered(`${form.scope}-name`));
  clearError();
  warningArea().innerHTML = existing.length ? String(form.warning(existing)) : '';
  if (existing.length) vqFocusDialogNode(warningArea(), true);
  else createPlayer();
});
// Goes round the duplicate check, as the person has seen the warning. The fields are read now and
// not at the earlier submit.
onClick('#p2-create-anyway', createPlayer);
// Only the warning is removed; what was typed stays, and the name is ready to be changed.
onClick('#p2-duplicate-back', () => {
  warningArea().replaceChildren();
  vqFocusDialogNode($(`#${openedForm().scope}-name`), true);
});
// Leaves the form without creating anybody; what was typed is dropped with the dialog.
onClick('data-p2-view-existing', id => {
  closeModal();
  openProfile(id);
});
// Takes the existing player into the game instead of making a second one. A guest also turns on
// the setting that `createQuickGuest` does. With no word of success given, `finishDialog` closes
// and commits without a toast.
onClick('data-p2-use-existing', id => {
  const player = resolvePlayerById(state, id);
  returnToTablet(player);
  if (player?.playerType === 'guest') state.ui.p2GameIncludeGuests = true;
  holdSaving(() => p2SelectCasualPlayer(id));
  finishDialog();
});

// Wrapped, because a click handler is handed arguments, and this opener would take the first for
// its options.
onClick('#p2-add-full', () => p2OpenAddFull());
onClick('#p2-add-guest', p2OpenAddGuest);
onClick('#p2-quick-add-player', p2OpenQuickAddGuest);
// The name is read before the full form opens, so it need not be typed again.
onClick('#p2-quick-full', () => p2OpenAddFull({ selectAfter: true, name: entered(`${QUICK}-name`) }));
