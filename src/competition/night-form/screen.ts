/** The form on which any kind of night is made, one page at a time: its details, each stage, and the start. */
import { seasonFor, yearInFull } from '../../core/clock';
import { $, $$ } from '../../core/dom';
import { flag, html, type Markup, personName } from '../../core/markup';
import { stageGameCatalog } from '../../domain/games/stage-choices';
import { numbersUpTo } from '../../domain/games/tables';
import { leagueOptions } from '../../domain/leagues';
import { MOST_BOARDS } from '../../domain/nights/scheduling';
import { MOST_STAGES } from '../../domain/nights/stages/plans';
import { eligiblePlayers } from '../../domain/players/roster';
import { badge, errorLine, field, listRow, type Option, options, rowList } from '../../page/kit';
import { pageHeading } from '../../page/page-head';
import { leagueIdentity } from '../../scorers/frame/league-identity';
import { draftField } from '../../setup/shared/options';
import { actionBar, actionNote, backAction, nextAction, stepper } from '../../setup/shared/parts';
import { counted, namesOf } from '../night/labels';
import { beginNightForm, FORM_ID, lastNightStep, nightForm, nightStep, showsStage, stageDraft } from './draft';
import { nightOption, redraw, scrollToTop } from './drawing';
import { redrawStage, renderStageSetupCard } from './stage-card';
import { stageCategory } from './stage-draft';

/**
 * The stored words are also the keys of the help texts below, so a new type needs an entry in
 * both.
 */
const NIGHT_TYPES: Option[] = [
  ['league', 'Season League Night'],
  ['standalone', 'Standalone Night / Tournament'],
  ['practice', 'Practice Night'],
];
const TYPE_HELP: Record<string, string> = {
  league: 'Results and placement points will go to the selected league season.',
  standalone: 'Full results and history will be saved, but no league season points will be awarded.',
  practice: 'Practice data is isolated from league points and can be permanently deleted from the server.',
};
/**
 * Turned into numbers because they are compared with steps and used to look up drafts. The list
 * covers every stage a night can have, and the chosen count only decides how many are listed at
 * the end.
 */
const STAGES = numbersUpTo(MOST_STAGES).map(Number);
const STAGE_COUNTS = STAGES.map((count): Option => [count, counted(count, 'stage')]);
const BOARD_COUNTS = numbersUpTo(MOST_BOARDS).map((count): Option => [count, count]);

export function vqBoardCountField(id: string, count: unknown): Markup {
  const list = html`<select id="${id}" ${nightOption('boardCount')}>${options(BOARD_COUNTS, count)}</select>`;
  return field('How many boards?', list, {
    hint: 'Uses venue boards in their listed order. Existing registrations stay saved.',
  });
}

/**
 * An emptied date gives an empty label, as no season can be worked out from it.
 */
export const seasonLabel = (): string => (nightForm.date ? seasonFor(yearInFull(nightForm.date)).label : '');

/**
 * The typed name and its error come from the remembered form, so both survive when the page is
 * drawn again.
 */
const rosterShortcut = () => html`
  <div class="stack">
    <h3>Add someone to the roster now</h3>
    <div class="add-player">
      <input ${draftField('inline-player')} maxlength="40" aria-label="New player name" placeholder="New player name" autocomplete="off" value="${nightForm.newPlayer}">
      <button type="button" id="inline-add">Add</button>
    </div>
    ${errorLine(nightForm.playerError, 'inline-error')}
  </div>`;

/**
 * Hidden on the other steps instead of removed, so its fields stay in the form until the night is
 * made. The league is passed on for the heading only when the night belongs to one; its select is
 * still drawn for other types, just hidden.
 */
function details(): Markup {
  const { boardCount, nightType, leagueId, date, stageCount } = nightForm;
  const ofLeague = nightType === 'league';
  return html`
    <section class="night-details"${flag('hidden', nightStep() !== 1)}>
      <div class="stack">
        ${leagueIdentity(true, ofLeague ? leagueId : null)}
        ${pageHeading(
          'Flexible tournament flow',
          'Start a New Night',
          'Choose a Season League Night or a Standalone Night, then configure one to twelve stages from X01, Cricket, Practice or Party.',
        )}
      </div>
      <div class="stack">
        <div class="field-grid">
          ${vqBoardCountField('night-board-count', boardCount)}
          ${field('Night type', html`<select ${draftField('night-type')}>${options(NIGHT_TYPES, nightType)}</select>`)}
          <div id="night-league-field"${flag('hidden', !ofLeague)}>
            ${field('League', html`<select ${draftField('night-league')}>${leagueOptions(leagueId)}</select>`)}
          </div>
          ${field('Night date', html`<input type="date" ${draftField('night-date')} required value="${date}">`)}
          ${field('Number of stages', html`<select ${draftField('night-stage-count')}>${options(STAGE_COUNTS, stageCount)}</select>`)}
        </div>
        <div class="notice">
          <strong id="night-season">${seasonLabel()}</strong>
          <p class="note" id="night-type-help">${TYPE_HELP[nightType]}</p>
        </div>
        ${rosterShortcut()}
      </div>
    </section>`;
}

/**
 * The game is looked up in the catalogue of its own category and must be there: 501 is sought
 * among the X01 games. A stage without players gets a warning badge here, before the night is
 * refused for it.
 */
function plannedStage(number: number): Markup {
  const { game, players } = stageDraft(number);
  const [, label] = stageGameCatalog(stageCategory(game)).find(([key]) => key === game)!;
  return listRow({
    title: `Stage ${number} · ${label}`,
    note: personName(namesOf(players)),
    trail: badge(counted(players.length, 'player'), players.length ? undefined : 'warning'),
  });
}

/**
 * Only the counted stages are listed. With a count of 3 the slice gives 1, 2 and 3, and drafts
 * beyond that are left out.
 */
const finalPage = () => html`
  <section class="stack night-start"${flag('hidden', nightStep() !== lastNightStep())}>
    ${rowList(STAGES.slice(0, nightForm.stageCount).map(plannedStage))}
    <div class="notice warning">
      <h3>Late arrivals and early departures</h3>
      <p>Edit any unstarted stage to change its players or game. Finished results are never rewritten.</p>
    </div>
    ${errorLine(nightForm.error, 'night-error')}
  </section>`;

/**
 * Folds all steps into three labels. In a night of four stages, steps 2 to 5 all count as STAGES,
 * since the details come first and the start last.
 */
function progress(): Markup {
  const reached = nightStep() === 1 ? 0 : nightStep() === lastNightStep() ? 2 : 1;
  const steps = ['DETAILS', 'STAGES', 'START'].map((label, place) => ({
    label,
    current: place === reached,
    complete: place < reached,
  }));
  return stepper('Start a New Night', steps, 'ui657-flow-progress');
}

/**
 * Step 1 is the details, so stage numbers run one behind: step 3 of a night with four stages reads
 * "STAGE 2 / 4". BACK and NEXT carry the direction to move in, while the last button submits the
 * form and carries none.
 */
function footer(): Markup {
  const step = nightStep();
  const last = step === lastNightStep();
  const counter = step === 1 ? 'DETAILS' : last ? 'REVIEW' : `STAGE ${step - 1} / ${nightForm.stageCount}`;
  return actionBar(
    [
      backAction('← BACK', html`data-night-step="-1"${flag('disabled', step === 1)}`),
      actionNote(counter),
      last ? nextAction('Generate Night', html``, { type: 'submit' }) : nextAction('NEXT →', html`data-night-step="1"`),
    ],
    'ui657-flow-footer',
  );
}

/** Turns the drawn form to the remembered step. */
export function showNightStep(): void {
  // The form may not be on the page, and then there is nothing to turn.
  const form = $(`#${FORM_ID}`);
  if (!form) return;
  // The details are only shown or hidden, not drawn again, so their fields are left as they stand.
  $('.night-details', form)!.hidden = nightStep() !== 1;
  for (const card of $$('[data-stage-setup]', form)) card.hidden = !showsStage(Number(card.dataset.stageSetup));
  // Just the card that comes into view is drawn again; the hidden ones wait until their own step.
  for (const number of STAGES.filter(showsStage)) redrawStage(number);
  // This page sums up the drafts, so it has to be drawn after any of them may have changed.
  redraw($('.night-start', form)!, finalPage());
  redraw($('.m14-stepper', form)!, progress());
  redraw($('.m14-actions', form)!, footer());
  // Comes last, when the new step has its height.
  scrollToTop();
}

export function renderNightForm(): Markup {
  // A restart comes back to the page without entering it.
  if (!nightForm.begun) beginNightForm();
  // Read once and handed to all the cards, so each offers the same players.
  const players = eligiblePlayers();
  // The date is required but sits on a page that is hidden at the last step. With novalidate the
  // browser does not stop the submit over a field that it cannot show, and messages appear in the
  // form's own error lines.
  return html`
    <form id="${FORM_ID}" class="setup-frame step-flow ui657-flow-shell ui657-night-wizard" novalidate>
      ${progress()}
      <div class="step-flow-body ui657-flow-body">
        ${details()}
        ${STAGES.map(number => renderStageSetupCard(number, players))}
        ${finalPage()}
      </div>
      ${footer()}
    </form>`;
}
