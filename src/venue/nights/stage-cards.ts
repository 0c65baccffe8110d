/** The stages of a night in its dialogs: how each stands, and the ways to change one that has not begun. */
import { counted, namesOf, stageTitle } from '../../competition/night/labels';
import { NO_RESULTS, standingsTable } from '../../competition/night/standings/table';
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { NightRecord, StagePlan } from '../../data/records';
import { stageCutShort, stageDone } from '../../domain/nights/progress';
import type { StandingsRow } from '../../domain/nights/records';
import { isLive } from '../../domain/nights/scheduling';
import { isOnBoards } from '../../domain/nights/stages/changes';
import {
  ensureStagePlans,
  golfGameOf,
  hasFixedMatches,
  isGolfStage,
  stageMatches,
  stageStarted,
} from '../../domain/nights/stages/plans';
import { nightById } from '../../domain/open-play';
import { resolveMatchWinner } from '../../domain/sides/sides';
import { hfWinnerName } from '../../match-end/body';
import { closeModal, modal } from '../../page/dialog';
import { badge, listRow, rowList, section } from '../../page/kit';

/**
 * Wins are tallied per winner id, so two players of the same name stay apart. If A wins two
 * completed matches and B wins one, the line names A with 2 before B with 1.
 */
function winsLine(night: NightRecord, plan: StagePlan): string {
  const leaders = new Map<string, { name: string; wins: number }>();
  // The winner of a Golf stage is kept on its plan, so it enters the tally here with one win,
  // ahead of the loop over matches.
  if (isGolfStage(plan) && plan.winnerId) leaders.set(plan.winnerId, { name: nameOf(plan.winnerId), wins: 1 });
  for (const match of stageMatches(night, plan)) {
    // `id` is false for a match that is not completed and undefined for one without a winner.
    // Neither adds to the tally.
    const id = match.status === 'completed' && resolveMatchWinner(match)?.id;
    // Setting the entry again raises the count and takes the name from the latest match won, while
    // the map keeps the place of the first win.
    if (id) leaders.set(id, { name: hfWinnerName(match), wins: (leaders.get(id)?.wins ?? 0) + 1 });
  }
  // The sort is stable, so players level on wins stay in the order in which they first entered the
  // map.
  const ranked = [...leaders.values()].sort((a, b) => b.wins - a.wins);
  return ranked.length
    ? `Wins: ${ranked.map(({ name, wins }) => `${name} ${counted(wins, 'win')}`).join(' · ')}`
    : 'No wins recorded yet.';
}

/**
 * The first check that holds decides. A stage that was cut short is therefore called so even where
 * it would also pass as done.
 */
function stageBadge(night: NightRecord, plan: StagePlan): Markup {
  if (stageCutShort(night, plan)) return badge('Cut short');
  if (stageDone(night, plan)) return badge('Complete', 'good');
  // A Golf stage runs as soon as its plan has a game id. Any other stage runs when one of its
  // matches is live, either by its own status or by the one the venue holds.
  const running = isGolfStage(plan)
    ? plan.golfGameId
    : stageMatches(night, plan).some(match => isLive(match.status) || isLive(match.venueStatus));
  return running ? badge('In progress', 'accent') : badge('Ready');
}

/** A Golf game is no match of its night, so its stage leads to its result. */
export function viewGolf(plan: StagePlan): MarkupPart {
  const game = isGolfStage(plan) ? golfGameOf(plan) : undefined;
  return game?.status === 'complete' && html`<button type="button" data-view-golf="${game.id}">View</button>`;
}

/**
 * `more` goes between the wins and the Golf button. `cancelled` is handed in by the caller and not
 * counted here; at 0 its words are left out.
 */
export const stageSummary = (night: NightRecord, plan: StagePlan, more?: MarkupPart, cancelled = 0): Markup => html`
  <article class="notice stack stage-summary">
    <div class="section-head">
      <h4>${stageTitle(plan)}</h4>
      ${stageBadge(night, plan)}
    </div>
    <p class="note" data-vq-no-translate>${namesOf(plan.participantIds)}</p>
    <p>${winsLine(night, plan)}${cancelled > 0 && ` · ${cancelled} cancelled`}</p>
    ${more}
    ${viewGolf(plan)}
  </article>`;

/** This device and the service have their own words for a match that is ready, and for one that is running. */
export function countsLine(matches: { status: string }[], [ready, running]: [string, string]): string {
  // Statuses are compared as exact words, so a match in any state but the four asked for is in no
  // figure, and the figures can add up to less than the list.
  const count = (status: string) => matches.filter(match => match.status === status).length;
  const cancelled = count('cancelled') ? ` · ${count('cancelled')} cancelled` : '';
  return `${count(ready)} ready · ${count(running)} in progress · ${count('completed')} completed${cancelled}`;
}

export const standingsSection = (rows: StandingsRow[]): Markup =>
  section(
    { eyebrow: 'Tonight', title: 'Wins & standings' },
    rows.length ? standingsTable(rows) : html`<p class="note">${NO_RESULTS}</p>`,
  );

/**
 * Both conditions are needed: a stage that has not begun still may not be changed when its matches
 * are fixed.
 */
export const mayBeChanged = (night: NightRecord, plan: StagePlan): boolean =>
  !stageStarted(night, plan) && !hasFixedMatches(plan);

export const editStagesButton = (night: NightRecord): Markup =>
  html`<button type="button" data-manage-stages="${night.id}">Edit stages</button>`;

/**
 * A stage that may be changed has three looks. Not yet on the boards, it gets the edit button; on
 * the boards, it gets a note and its badge instead. One that may not be changed shows its badge
 * without the note.
 */
function stageRow(night: NightRecord, plan: StagePlan): Markup {
  const players = counted(plan.participantIds?.length ?? 0, 'player');
  const [mayChange, onBoards] = [mayBeChanged(night, plan), isOnBoards(night, plan)];
  return listRow({
    title: stageTitle(plan),
    note: mayChange && onBoards ? html`${players}<br>This stage is already published to scoring devices.` : players,
    trail:
      mayChange && !onBoards
        ? html`<button type="button" data-edit-stage="${plan.number}" data-night-id="${night.id}">Edit stage</button>`
        : stageBadge(night, plan),
  });
}

function manageStages(night: NightRecord): void {
  modal(html`
    <h2>Manage stages</h2>
    ${rowList(ensureStagePlans(night).map(plan => stageRow(night, plan)))}
    <div class="button-row">
      <button type="button" id="add-night-stage" data-night-id="${night.id}">Add another stage</button>
      <button type="button" class="primary" data-close-modal>Done</button>
    </div>`);
}

/**
 * The night is looked up by id at the click, so the next dialog gets the record as it stands then
 * and not the one the old dialog was drawn from. An id that finds nothing just closes the dialog.
 */
function inPlaceOfDialog(nightId: unknown, open: (night: NightRecord) => void): void {
  const night = nightById(nightId);
  // Closing has to come first: after `open` it would act on the dialog that was just opened.
  closeModal();
  if (night) open(night);
}

onClick('data-manage-stages', id => inPlaceOfDialog(id, manageStages));
// The stage number comes out of the attribute as text, hence `Number`. Its night is named by a
// second attribute on the same button.
onClick('data-edit-stage', (number, { dataset }) =>
  inPlaceOfDialog(dataset.nightId, night => ops.stageEditorModal(night, Number(number))),
);
onClick('#add-night-stage', (_value, { dataset }) =>
  inPlaceOfDialog(dataset.nightId, night => ops.addNightStage(night)),
);
