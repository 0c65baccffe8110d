/** What the controls of a league's night setup do. Only leaving, a new player and the night itself are saved. */
import { today } from '../../core/clock';
import { onChange, onClick, onInput, onSubmit } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { change } from '../../data/save';
import { chosenOptions } from '../../domain/nights/options';
import { addPlayer } from '../../domain/players/roster';
import { closeModal, modal, vqShowDialogError } from '../../page/dialog';
import { errorLine, field } from '../../page/kit';
import { backLayers } from '../../page/layers';
import { plain } from '../../setup/draft/players';
import { FORM_ID, nightForm } from '../night-form/draft';
import { scrollToTop, typedIn } from '../night-form/drawing';
import { m15dR3Generate } from './generate';
import { seasonLine } from './screen';
import { m15dR3OpenStage } from './stage-setup';
import { M15D_R3_STEPS, m15dR3Ui, togglePoolPlayer } from './state';

/**
 * The step comes as text from a mark on the page, so it is checked against the known steps first;
 * an unknown one gives false and changes nothing. The error is cleared before the draw, or the
 * reason for an earlier refusal would still stand on the next step.
 */
function m15dR3SetStep(step: string): boolean {
  if (!M15D_R3_STEPS.some(known => known === step)) return false;
  Object.assign(m15dR3Ui, { step, error: '' });
  ops.renderApp();
  scrollToTop();
  return true;
}

/**
 * Resets just these three fields of the setup; the name, the date, the players and the stages stay
 * in it. The league's id is put into a variable named as the field of `state.ui`, so that the hub
 * of the same league opens.
 */
function m15dR3Exit(): true {
  Object.assign(m15dR3Ui, { active: false, editingStage: null, error: '' });
  const leagueHubId = m15dR3Ui.leagueId;
  change(() => Object.assign(state.ui, { page: 'leagues', leagueHubId, newNightType: null, newNightLeague: null }));
  return true;
}

/**
 * An id that the pool does not know gives false, and then nothing is drawn.
 */
function m15dR3ToggleNightPlayer(playerId: PlayerId): boolean {
  const known = togglePoolPlayer(playerId);
  if (known) ops.renderApp();
  return known;
}

/** Filters the drawn rows, so that the field keeps the caret. */
function m15dR3ApplySearch(text: string): void {
  m15dR3Ui.playerSearch = text;
  // The typed text is reduced by `plain`, while the text on the rows is compared as it stands, so
  // the rows must carry theirs in the same reduced form. An empty search is contained in every
  // text and so brings all rows back.
  const wanted = plain(text);
  for (const row of $$('[data-m15d-r3-night-player]')) {
    row.hidden = !row.dataset.m15dR3PlayerSearchText!.includes(wanted);
  }
}

/**
 * The submit button stands outside the form and belongs to it through its `form` attribute. That
 * id is also what the submit handler below listens for, so the places that name it must change
 * together.
 */
export function m15dR3AddPlayerModal(): void {
  modal(
    html`
      <h2>Add Player</h2>
      <p class="note">Adds to the existing Vq Player source and selects the new Player for this League Night.</p>
      <form id="m15d-r3-add-form" class="stack">
        ${field('Player name', html`<input id="m15d-r3-new-player" maxlength="40" autocomplete="off">`)}
        ${errorLine('', 'm15d-r3-add-error')}
      </form>
      <div class="button-row">
        <button type="button" data-close-modal>Cancel</button>
        <button type="submit" class="primary" form="m15d-r3-add-form">Add Player</button>
      </div>`,
    { initialFocus: '#m15d-r3-new-player' },
  );
}

onSubmit('#m15d-r3-add-form', () => {
  try {
    // If addPlayer throws, nothing is pushed, and the return in the catch skips both closing and
    // drawing, so the dialog stays open with the name that was typed.
    m15dR3Ui.participantIds.push(addPlayer(typedIn($('#m15d-r3-new-player')!)).id);
  } catch (error) {
    return vqShowDialogError('m15d-r3-add-error', messageOf(error));
  }
  closeModal();
  ops.renderApp();
});

onClick('data-m15d-r3-cancel', m15dR3Exit);
onClick('data-m15d-r3-shell-step', m15dR3SetStep);
onClick('data-m15d-r3-prev', () => m15dR3SetStep('players'));
onClick('data-m15d-r3-next', () => m15dR3SetStep('stages'));
onClick('data-m15d-r3-night-player', m15dR3ToggleNightPlayer);
onClick('data-m15d-r3-add-player', m15dR3AddPlayerModal);
onClick('data-m15d-r3-edit-stage', number => m15dR3OpenStage(Number(number)));
onClick('data-m15d-r3-generate', () => {
  // The reason is read after the call, because m15dR3Generate stores it in the state before it
  // returns false for a refused or failed night.
  if (!m15dR3Generate()) vqShowDialogError('m15d-r3-error', m15dR3Ui.error);
});

onInput('#m15d-r3-player-search', (_mark, input) => m15dR3ApplySearch(typedIn(input)));
onInput('#m15d-r3-name', (_mark, input) => {
  // No draw follows: the field already shows the text, and drawing would disturb the typing.
  m15dR3Ui.name = typedIn(input);
});
onChange('#m15d-r3-policy', (_mark, list) => {
  m15dR3Ui.nightType = typedIn(list);
});
/** Also on the form, which stands here for every other night. */
onChange('data-night-option', (name, control) => {
  const { type, checked, value } = control as HTMLInputElement;
  // One handler serves two drafts. A control inside the form with FORM_ID changes `nightForm`, and
  // one anywhere else changes the league's setup.
  const draft = control.closest(`#${FORM_ID}`) ? nightForm : m15dR3Ui;
  // chosenOptions gets the whole draft with the one new value in it, not the value alone, and its
  // answer is written back into the same object, which other code holds on to. A checkbox gives
  // true or false; a list or a text field gives its text.
  Object.assign(draft, chosenOptions({ ...draft, [name]: type === 'checkbox' ? checked : value }));
});
onChange('#m15d-r3-stage-count', (_mark, list) => {
  m15dR3Ui.stageCount = Number(typedIn(list));
  ops.renderApp();
});
onChange('#m15d-r3-date', (_mark, input) => {
  // An empty field stands for today, so no empty date is stored here. In that case the full draw
  // below is what brings the date on the page into line.
  m15dR3Ui.date = typedIn(input) || today();
  // A draw would take the field from under the digits that are being typed.
  if (typedIn(input)) setText($('#m15d-r3-season')!, seasonLine());
  else ops.renderApp();
});

// Without a Previous button on the page this gives false and leaves the step alone. Otherwise it
// goes back to the players.
backLayers.leagueNightStep = () => $('[data-m15d-r3-prev]') !== null && m15dR3SetStep('players');
