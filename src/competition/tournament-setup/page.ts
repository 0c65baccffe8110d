/** The six steps in which a tournament is created. All are drawn, from the draft; one is shown. */
import { flag, html, type Markup, personName } from '../../core/markup';
import { state } from '../../data/document';
import { v35PhoneRankRows } from '../../domain/tournaments/seeding';
import { v50StageDefaultName } from '../../domain/tournaments/stage-types';
import { v50Projection } from '../../domain/tournaments/view/projection';
import { vq65Text } from '../../page/bilingual';
import { badge, cardGrid, emptyState, errorLine, fact } from '../../page/kit';
import { pageHeading } from '../../page/page-head';
import { playerPickRow } from '../../page/player-pick';
import { actionBar, actionNote, backAction, nextAction, stepper, stepTitle } from '../../setup/shared/parts';
import { associationAlone, hubButton } from '../tournament/parts';
import { offeredPlayers, resetTournamentDraft, tournamentDraft, v50SelectedPlayerIds } from './draft';
import { dateField, logoField, nameField } from './identity-fields';
import { placementSection } from './placement-section';
import { structureSection, v50StageConfigCards } from './stage-sections';
import { currentStep, LAST_STEP, STEP_LABELS } from './steps';

/**
 * The name, date and logo shown are those of the draft, so typed text survives a redraw. The
 * league is not chosen here: it comes from the page's state, and the hidden field merely carries
 * it.
 */
function detailsSection(): Markup {
  const { name, date, logoData } = tournamentDraft;
  return html`
    <div class="card">
      <div class="tournament-fields apart">
        ${nameField('Tournament name', 'tourney-name', name)}
        ${dateField('tourney-date', date)}
      </div>
      <input type="hidden" id="tourney-league" value="${state.ui.tournamentLeague}">
      ${logoField('Tournament logo · optional', 'new-tournament', logoData)}
    </div>`;
}

function participantsSection(): Markup {
  // Indexed by id once, so that each player's row can look up its rank without searching the list
  // again.
  const ranks = new Map(v35PhoneRankRows().map(({ id, rank }) => [id, rank]));
  const rows = offeredPlayers().map(player =>
    playerPickRow(
      player,
      tournamentDraft.playerIds.includes(player.id),
      html`name="v50-tourney-player" data-tourney-player="${player.id}"`,
      badge(`#${ranks.get(player.id)}`),
    ),
  );
  // The rows cover everybody on offer, chosen or not. With nobody on offer a hint takes the place
  // of the grid.
  return html`
    <div class="button-row">
      <button type="button" id="v50-select-all">Select all</button>
      <button type="button" id="v50-clear-players">Clear</button>
    </div>
    ${rows.length ? cardGrid(rows, 'tourney-player-grid') : emptyState('Add at least one player first')}`;
}

/**
 * Worked out anew at each call, so the review and the start button judge the same stages and the
 * same number of players. Chosen players who are no longer on offer are not counted.
 */
const projection = () => v50Projection(tournamentDraft.v50DraftStages, v50SelectedPlayerIds().length);

function reviewSection(): Markup {
  // A name of spaces alone is shown as untitled. The draft itself keeps what was typed, since the
  // trimming is for display.
  const name = tournamentDraft.name.trim();
  // Warnings are shown as notices here, while the footer goes by the projection's valid mark to
  // enable the start.
  const { rows, warnings } = projection();
  return html`
    ${cardGrid(
      html`
        <div class="card">
          ${fact('Tournament', name ? personName(name) : 'Untitled Tournament')}
          ${fact('Participants', v50SelectedPlayerIds().length)}
          ${fact('Stages', rows.length)}
          ${fact('Association', associationAlone({ leagueId: state.ui.tournamentLeague }))}
        </div>
        <div class="card">
          ${rows.map(row => fact(`Stage ${row.number} · ${row.name}`, `${row.input} → ${row.output} · ${v50StageDefaultName(row.type)}`))}
        </div>`,
      'tournament-review',
    )}
    ${warnings.map(warning => html`<p class="notice warning">${warning}</p>`)}
    ${errorLine(tournamentDraft.error, 'tourney-error')}`;
}

/**
 * The place in this list is the step's number, so the order must agree with the step labels and
 * the last step. It is a function because each drawing has to read the draft as it is then.
 */
const sections = (): [title: string, line: string, content: Markup][] => [
  ['Tournament details', vq65Text('Create an independent tournament.', '创建独立锦标赛。'), detailsSection()],
  [
    'Participants',
    'Choose the player field. Placement happens later, after the stages are known. Formal team entries will use the same slots once Vq has durable team rosters.',
    participantsSection(),
  ],
  ['Stages', 'Build the competition structure before placing anyone into it.', structureSection()],
  [
    'Stage configuration',
    'Each stage can use its own match format. Only structure-specific controls are shown.',
    v50StageConfigCards(),
  ],
  [
    'Place players',
    'The field is now placed into a known Stage 1 structure. Later stages receive qualifiers automatically.',
    placementSection(),
  ],
  [
    'Review and start',
    'Confirm the event structure before Vq creates the resumable Tournament container.',
    reviewSection(),
  ],
];

/**
 * With step 3 shown, 1 and 2 are complete, 3 is current and the rest are neither. The mark holds
 * the number that a tap on the step sends to the controls.
 */
const progress = (shown: number): Markup =>
  stepper(
    'Tournament steps',
    STEP_LABELS.map((label, index) => ({
      label,
      current: index + 1 === shown,
      complete: index + 1 < shown,
      marks: html`data-ui657-tournament-progress="${index + 1}"`,
    })),
    'ui657-flow-progress ui657-tournament-progress',
  );

/**
 * The buttons are drawn at every step and merely hidden or disabled: the last step hides NEXT and
 * reveals the start, the first disables BACK.
 */
function footer(shown: number): Markup {
  const last = shown === LAST_STEP;
  // Two players are the least, whatever the stages allow. With one chosen the test fails before
  // the projection is even asked for, and the start stays disabled.
  const ready = v50SelectedPlayerIds().length >= 2 && projection().valid;
  const count = html`<strong>${shown}</strong> / ${LAST_STEP} <span role="alert" data-ui657-tournament-message>${tournamentDraft.message}</span>`;
  // Hidden and disabled are separate: on the last step the button is visible, but it stays
  // disabled until the field and the stages are ready.
  const start = html`id="v50-start-tournament" data-ui657-tournament-start${flag('hidden', !last)}${flag('disabled', !ready)}`;
  return actionBar(
    [
      actionNote(count, 'is-reason', html`data-ui657-tournament-count`),
      backAction('← BACK', html`data-ui657-tournament-back${flag('disabled', shown === 1)}`),
      nextAction('NEXT →', html`data-ui657-tournament-next${flag('hidden', last)}`),
      nextAction('Start Tournament', start, { type: 'submit' }),
    ],
    'ui657-flow-footer',
  );
}

const LEDE =
  'A Tournament is one self-contained competition event. Define the event and stage structure first, then place the field into it.';

/**
 * Builds the whole form from the draft. An empty list of stages is the sign of a draft that was
 * never set up, and it must be filled first, because the placement preview expects a first stage.
 */
export function renderNewTournament(): Markup {
  // A restart comes back to this page without entering it.
  if (!tournamentDraft.v50DraftStages.length) resetTournamentDraft();
  // Read once, so that the progress bar, the visible panel and the footer agree on the step.
  const shown = currentStep();
  // Indexes start at 0 and steps at 1, so with step 2 shown the panel at index 1 is the one not
  // hidden. That same panel is the participants' and has the chosen and offered counts in its
  // title, such as "6 / 9".
  const panels = sections().map(
    ([title, line, content], index) => html`
      <section class="step-flow-body" data-ui657-tournament-step="${index + 1}"${flag('hidden', index + 1 !== shown)}>
        ${stepTitle(title, index === 1 && `${v50SelectedPlayerIds().length} / ${offeredPlayers().length}`)}
        <p class="note">${line}</p>
        ${content}
      </section>`,
  );
  // The browser's own validation is switched off, so a field in a hidden panel cannot hold up the
  // submit. The checks are left to the steps and to the creation.
  return html`
    <form id="new-tournament-form" class="setup-frame step-flow ui657-flow-shell ui657-tournament-wizard" novalidate>
      ${pageHeading('Tournament', 'Create Tournament', LEDE, hubButton)}
      ${progress(shown)}
      <div class="step-flow-body ui657-flow-body">${panels}</div>
      ${footer(shown)}
    </form>`;
}
