/** A stage of a running night is changed, added or removed, until its first score. */

import { onClick, onKeyDown } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { remembered } from '../../core/memory';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord, PlayerId, StagePlan } from '../../data/records';
import { change } from '../../data/save';
import { isSharedNight } from '../../domain/nights/shared-night';
import { isOnBoards, putStage, removeNightStage, succeeding } from '../../domain/nights/stages/changes';
import { stageConfig } from '../../domain/nights/stages/config';
import { stagePlanMatches } from '../../domain/nights/stages/matches';
import {
  ensureStagePlans,
  hasFixedMatches,
  MOST_STAGES,
  stageByNumber,
  stageStarted,
} from '../../domain/nights/stages/plans';
import { nightById } from '../../domain/open-play';
import { addPlayer, eligiblePlayers } from '../../domain/players/roster';
import { halfItChoice, loadHalfItDraft, STAGE_EDITOR } from '../../games/challenge/half-it/builder';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal, vqShowDialogError } from '../../page/dialog';
import { errorLine, fold } from '../../page/kit';
import { toast } from '../../page/toast';
import { draftForms } from '../../setup/shared/options';
import { confirmInDialog } from '../night/dialog-work';
import { putStageEverywhere, stagePlaces } from '../night/planning/team-stage';
import { entered, redraw, typedIn } from './drawing';
import { draftOfPlan, EDITED, editorFields, optionOfField, otherRules } from './editor-fields';
import { m15dSettingsMarkup } from './match-settings';
import { enter, isSetting, newStageDraft, type StageDraft } from './stage-draft';
import { planFromEntries, v31PracticeDefaults, v31PracticePlanOptions } from './stage-options';
import { stagePlayers, wireOrderedChecks } from './stage-players';

declare module '../../core/operations' {
  interface Operations {
    /** Opens the editor of a stage's game, rules and players, or tells why not. */
    stageEditorModal(night: NightRecord, number: number): void;
    /** Appends a stage and opens its editor. */
    addNightStage(night: NightRecord): void;
  }
}

const STARTED = 'A stage can only be changed before its first score';
const ON_BOARDS = 'This stage is already published to scoring devices.';
/**
 * The number is written out here while the checks read MOST_STAGES, so the two have to be changed
 * together.
 */
const TOO_MANY = 'A night supports up to 12 stages';
/**
 * Applied only to the players whom a new stage takes over from the last one.
 */
const MOST_COPIED_PLAYERS = 10;

/** The stage whose editor is open, and what has been entered there. */
const stageEditor = remembered(() => ({
  nightId: '',
  number: 0,
  draft: newStageDraft('501:1'),
  lateArrivals: [] as PlayerId[],
  /** A new stage of a shared night, which enters it when it is saved: the boards would play it at once. */
  coming: undefined as StagePlan | undefined,
  /** The version of a shared night's stage that the editor has begun with. */
  seen: '',
}));

/**
 * Counts on from the last plan's number, not from how many there are: plans 1, 2 and 4 give 5, and
 * a night without plans gives 1. This relies on the last plan having the highest number.
 */
const nextNumber = (night: NightRecord): number => (ensureStagePlans(night).at(-1)?.number ?? 0) + 1;

/**
 * The neighbour is asked only for a shared night, and may be absent or lack the method.
 */
const versionOf = (night: NightRecord, number: number): string =>
  (isSharedNight(night) && neighbour('VqM22Sync')?.stageVersion?.(night.id, number)) || '';

/**
 * The prefix carries the stage number, which optionOfField strips again when a control reports its
 * entry.
 */
const settings = () =>
  m15dSettingsMarkup(stageEditor.number, stageEditor.draft, `edit-stage-${stageEditor.number}-m15d`);

/**
 * Draws from stageEditor alone, so whoever changes the number or the draft does that first and
 * then calls this.
 */
function drawEditor(night: NightRecord): void {
  const { number, draft } = stageEditor;
  const eligible = new Set(eligiblePlayers(true));
  // Players already in the draft are listed even when they are no longer eligible; otherwise they
  // would be in the stage without being seen.
  const roster = state.players.filter(player => eligible.has(player) || draft.players.includes(player.id));
  // A night keeps at least one stage, and in a shared night none is removed from here.
  const mayRemove = !isSharedNight(night) && ensureStagePlans(night).length > 1;
  modal(
    html`
      <h2>Edit Stage ${number}</h2>
      <p class="note">Change the game, house rules, or ordered players before the first score.</p>
      <form id="edit-stage-form" class="stage-editor">
        ${editorFields(draft)}
        ${fold('Rules of other games', otherRules(draft))}
        <div class="stack" data-edit-stage-players>${stagePlayers('edit-stage', draft, roster)}</div>
        <div class="add-player">
          <input id="edit-stage-new-player" maxlength="40" aria-label="Add late arrival" placeholder="Add late arrival" autocomplete="off">
          <button type="button" id="edit-stage-add">Add</button>
        </div>
        ${errorLine('', 'edit-stage-error')}
        ${settings()}
        <div class="button-row">
          <button type="button" data-vq116-team-stage="${number}" data-night-id="${night.id}">Singles / Teams</button>
          ${mayRemove && html`<button type="button" class="danger" id="remove-stage">Remove Stage</button>`}
        </div>
      </form>
      <div class="button-row">
        <button type="button" class="primary" id="save-stage">Save Stage</button>
        <button type="button" data-close-modal>Cancel</button>
      </div>`,
  );
}

/**
 * Starts the editor over from the plan, so whatever was entered before is replaced. Late arrivals
 * are put after the plan's own players.
 */
function openEditor(night: NightRecord, plan: StagePlan, lateArrivals: PlayerId[] = []): void {
  const { number } = plan;
  const draft = draftOfPlan(plan);
  draft.players.push(...lateArrivals);
  // A plan whose number the night does not have yet is a new one, kept here until it is saved.
  const coming = stageByNumber(night, number) ? undefined : plan;
  const seen = versionOf(night, number);
  // The whole state is set together, so nothing of the stage edited before remains.
  Object.assign(stageEditor, { nightId: night.id, number, draft, lateArrivals, coming, seen });
  // Has to come before the draw, which shows the Half-It fields.
  loadHalfItDraft(STAGE_EDITOR, plan);
  drawEditor(night);
}

ops.stageEditorModal = (night, number) => {
  const plan = stageByNumber(night, number);
  // A stage with fixed matches is passed over without a message, unlike the two refusals below.
  if (!plan || hasFixedMatches(plan)) return;
  if (stageStarted(night, plan)) toast(STARTED, 'bust');
  else if (isOnBoards(night, plan)) toast(ON_BOARDS, 'bust');
  else openEditor(night, plan);
};

ops.addNightStage = night => {
  const plans = ensureStagePlans(night);
  if (plans.length >= MOST_STAGES) return toast(TOO_MANY, 'bust');
  // Taken from the last stage, or from the night when that has no list. Of 14 players the first 10
  // are copied.
  const players = (plans.at(-1)?.participantIds ?? night.participantIds ?? []).slice(0, MOST_COPIED_PLAYERS);
  if (!players.length) return toast('Add at least one player first', 'bust');
  const plan = stageConfig('501:1', players, nextNumber(night));
  // Nothing is stored for a shared night at this point, so cancelling leaves no trace. Otherwise
  // the stage is put into the night first and then edited, so cancelling the editor leaves it
  // there with 501 as its game.
  if (isSharedNight(night)) return openEditor(night, plan);
  change(() => putStage(night, plan, stagePlanMatches(plan)));
  // The night is looked up again after the change, not taken from before it.
  ops.stageEditorModal(nightById(night.id)!, plan.number);
};

/** A game that stays keeps the options that the editor does not show. */
const hiddenOptions = ({ game }: StageDraft, before: StagePlan) =>
  game === before.type ? v31PracticePlanOptions(before, EDITED) : v31PracticeDefaults(game);

/** Throws what the user has to change. */
function enteredPlan(before: StagePlan, draft: StageDraft): StagePlan {
  // The hidden options are spread last, so they win over the Half-It choice where both name the
  // same one.
  const more = { ...halfItChoice(STAGE_EDITOR), ...hiddenOptions(draft, before) };
  return planFromEntries(draft, before.number, more);
}

/** Throws what the user has to change, and the night is as it was. */
export function saveStage(night: NightRecord, before: StagePlan, draft: StageDraft): void {
  // Asked again on saving, because the first score may have come in while the editor was open.
  if (stageStarted(night, before)) throw new Error(STARTED);
  // Plan and matches are both worked out before the change begins, so an error in either leaves
  // the night untouched.
  const plan = succeeding(before, enteredPlan(before, draft));
  const matches = stagePlanMatches(plan);
  change(() => putStage(night, plan, matches));
}

const tell = (message: string) => vqShowDialogError('edit-stage-error', message);

/** Works on the stage as it stands now. What is refused is said in the dialog, which stays. */
function withStage(work: (night: NightRecord, plan: StagePlan) => void): void {
  const night = nightById(stageEditor.nightId);
  // A coming stage is not in the night yet, so it has to be taken from the editor.
  const plan = stageEditor.coming ?? stageByNumber(night, stageEditor.number);
  // Catches only what is thrown before `work` returns. The promise of saveShared runs on past
  // this, and its errors are left to confirmInDialog.
  try {
    if (night && plan) work(night, plan);
    else closeModal();
  } catch (error) {
    tell(messageOf(error));
  }
}

const addLateArrival = () =>
  withStage((night, plan) => {
    const { id } = addPlayer(typedIn($('#edit-stage-new-player')!));
    // In a shared night the arrival joins the draft and the other entries stay. Otherwise the
    // editor is opened again from the plan.
    if (isSharedNight(night)) {
      stageEditor.draft.players.push(id);
      drawEditor(night);
    } else {
      const { lateArrivals, draft } = stageEditor;
      // Earlier arrivals who have been unticked since are dropped: with A and B added, B unticked
      // and C new, the editor opens with A and C.
      const earlier = lateArrivals.filter(one => draft.players.includes(one));
      openEditor(night, plan, [...earlier, id]);
    }
    // Looked up again, since the dialog has been drawn anew and the earlier field is no longer the
    // one on the page.
    $('#edit-stage-new-player')!.scrollIntoView({ block: 'nearest' });
  });

/**
 * Another device of the host may have changed the stage meanwhile, or added one of the same number. Then the editor is
 * drawn anew, with what is to be said there.
 */
function followOthers(night: NightRecord, error: unknown): boolean {
  const { number, coming, seen } = stageEditor;
  const standing = stageByNumber(night, number);
  // Three cases are not the work of another device: the stage is not there, it is this editor's
  // own new one, or its version has not changed. The caller then passes the error on.
  if (!standing || standing.id === coming?.id || versionOf(night, number) === seen) return false;
  if (!coming) {
    // Opened from the stage as it stands now. The message comes after the draw, which brings a
    // new, empty error line.
    openEditor(night, standing);
    tell(messageOf(error));
  } else {
    // If stage 4 was added elsewhere, this one becomes 5. Its draft and id stay, so nothing has to
    // be entered again, and saving it waits for another press.
    stageEditor.number = nextNumber(night);
    stageEditor.coming = { ...coming, number: stageEditor.number };
    drawEditor(night);
    tell(`Stage ${number} was added on another device. Save again to add this one after it.`);
  }
  return true;
}

async function saveEverywhere(night: NightRecord, before: StagePlan, button: HTMLElement): Promise<void> {
  // followOthers may have moved a new stage beyond the limit since addNightStage checked it.
  if (before.number > MOST_STAGES) throw new Error(TOO_MANY);
  const plan = succeeding(before, enteredPlan(before, stageEditor.draft));
  try {
    await putStageEverywhere(night, plan, stageEditor.seen);
    toast(`Stage ${plan.number} updated`, 'good');
  } catch (error) {
    // Looked up after the wait, as the night may have changed. A button that has left the page
    // means that the dialog was closed or drawn anew, and then no editor may be opened; the error
    // goes on. It ends here only when followOthers has already told it.
    const current = nightById(night.id);
    if (!current || !button.isConnected || !followOthers(current, error)) throw error;
  }
}

async function saveShared(night: NightRecord, plan: StagePlan, button: HTMLElement): Promise<void> {
  // Held on to because followOthers may draw another form during the wait; releasing the old one
  // then has no effect on the new.
  const form = $('#edit-stage-form')!;
  // What is entered while the stage is on its way would be lost.
  form.inert = true;
  await confirmInDialog(button, () => saveEverywhere(night, plan, button));
  form.inert = false;
}

draftForms['edit-stage-form'] = {
  write(controlId, entry) {
    const { draft } = stageEditor;
    // Found before the entry is made, because the meaning of the rounds field depends on the game
    // the draft has now.
    const name = optionOfField(draft, controlId);
    enter(draft, name, entered(entry));
    // Other entries do not change which fields are shown, so the control in use is left in place.
    if (!isSetting(name)) return;
    // Only the parts that depend on the settings are replaced; the player list and a late
    // arrival's half-typed name stay.
    redraw($('#edit-stage-fields')!, editorFields(draft));
    redraw($('#edit-stage-others')!, otherRules(draft));
    redraw($('#edit-stage-form [data-m15d-league-settings]')!, settings());
  },
};

// Asked for at each use, since openEditor puts a new draft in place of the old one.
wireOrderedChecks('data-edit-stage-players', () => stageEditor.draft);
onClick('#edit-stage-add', addLateArrival);
onKeyDown('#edit-stage-new-player', (_mark, _input, event) => {
  if (event.key === 'Enter' && !event.isComposing) addLateArrival();
});
onClick('#save-stage', (_value, button) =>
  withStage((night, plan) => {
    // A shared night is saved over the network and answers later, so the steps below are for a
    // night on this device only.
    if (isSharedNight(night)) return void saveShared(night, plan, button);
    // When this throws, the dialog is not closed and withStage shows the reason in it.
    saveStage(night, plan, stageEditor.draft);
    closeModal();
    toast(`Stage ${plan.number} updated`, 'good');
  }),
);
onClick('#remove-stage', () =>
  withStage((night, { number }) => {
    // Declining leaves the editor open with its entries.
    if (!askToConfirm(`Remove unstarted Stage ${number}?`)) return;
    change(() => removeNightStage(night, number));
    closeModal();
  }),
);

/** A stage is saved once, together with its teams: in a shared night the boards may have it right afterwards. */
stagePlaces.entered = (nightId, number) => {
  const night = nightById(nightId);
  const before = stageEditor.coming ?? stageByNumber(night, number);
  // The entries count only for the very stage that is open. For any other the answer is undefined.
  const isOpen = $('#edit-stage-form') && stageEditor.nightId === nightId && stageEditor.number === number;
  if (!isOpen || !night || !before) return undefined;
  // The teams are kept out of what succeeding works from and added back unchanged below, only if
  // there were any. Entries that make no valid plan throw here, as they do on saving.
  const { teamSetup, ...rest } = before;
  const plan = succeeding(rest, enteredPlan(before, stageEditor.draft));
  // Whoever stays keeps the team; the dialog refuses one that is left empty.
  return { plan: { ...plan, ...(teamSetup && { teamSetup }) }, seen: stageEditor.seen };
};
