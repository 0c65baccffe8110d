/** The last look at a night before it is closed, and its tie-breaks. */
import { onClick } from '../../../core/controls';
import { $$ } from '../../../core/dom';
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { ops } from '../../../core/operations';
import { nameOf } from '../../../data/document';
import type { NightRecord } from '../../../data/records';
import { change } from '../../../data/save';
import { matchTitle } from '../../../domain/games/labels/match';
import { stageCutShort, stageDone } from '../../../domain/nights/progress';
import type { TieBreak, TieGroup } from '../../../domain/nights/records';
import { ensureStagePlans, isGolfStage } from '../../../domain/nights/stages/plans';
import { activeNight, nightById } from '../../../domain/open-play';
import { closeModal, modal } from '../../../page/dialog';
import { badge, card, field, listRow, type Option, options } from '../../../page/kit';
import { counted, stageTitle } from '../labels';
import { liveStandings } from '../standings/standings';
import { standingsTable } from '../standings/table';
import { askToCloseNight } from './close';
import { moveTieFirst } from './ties';
import { winnerBanner } from './winner';

/**
 * `tieGroupsFor` delivers the lowest tied place first, so the CSS `order` turns them round in a
 * flex or grid parent: groups for places 4 and 1 arrive in that sequence, and 1 is shown above 4.
 * The closing sentence needs `winnerId`, which is set by saving the details; the Move buttons
 * change only the display order and leave it empty.
 */
const tieCard = (
  _night: NightRecord,
  { id, sharedPlacement, playerIds, winnerId, selectedGame }: TieGroup,
): Markup => html`
  <div class="notice stack tie" style="order:${sharedPlacement}">
    <h3>Tie for position ${sharedPlacement}</h3>
    <p class="note">Throw one dart each at Bull, then record the display order. Shared season points will not change.</p>
    <div class="chips visually-hidden">${playerIds.map(player => badge(personName(nameOf(player))))}</div>
    <div class="button-row">
      ${playerIds.map(player => html`<button type="button" data-move-tie="${id}" data-player="${player}">Move ${nameOf(player)} first</button>`)}
      <button type="button" class="quiet" data-record-tie="${id}">Record tie-break details</button>
    </div>
    ${winnerId && html`<p><strong>${nameOf(winnerId)} won the ${selectedGame || 'tie-break'} display order.</strong></p>`}
  </div>`;

/** After a conclusion that was lifted, this is what the host has opened the night for. */
function unplayed(night: NightRecord): MarkupPart {
  // Without such a stage the function answers false instead of an empty row, and the card shows
  // the table alone.
  const stages = ensureStagePlans(night).filter(plan => stageCutShort(night, plan));
  return (
    stages.length > 0 &&
    listRow({
      title: 'Cut short',
      note: stages.map((plan, place) => [place > 0 && html`<br>`, stageTitle(plan)]),
      trail: html`<button type="button" data-add-stage="${night.id}">Add another stage</button>`,
    })
  );
}

// The night comes from the id on the button and not from `activeNight`; an id that finds nothing
// is ignored.
onClick('data-add-stage', id => {
  const night = nightById(id);
  if (night) ops.addNightStage(night);
});

/** The winner, the table and the ties, and at the foot what closes the night. */
export function renderNightReview(night: NightRecord): Markup {
  // The rows are worked out afresh at each rendering, while the tie groups are read as they are
  // stored on the night. `ensureTieGroups` is what builds them, so a night that has none yet shows
  // no tie cards.
  const rows = liveStandings(night);
  const ties = (night.tieGroups ?? []).map(group => tieCard(night, group));
  return html`
    ${winnerBanner(
      night,
      rows,
      html`
        <strong>LEAGUE NIGHT COMPLETE</strong>
        <p class="note">All scheduled fixtures are complete. Review the night before final close/freeze.</p>`,
    )}
    ${card(
      {
        kind: 'night-review',
        title: `Review all ${counted(ensureStagePlans(night).length, 'stage')}`,
        aside: badge('READY TO CLOSE', 'good'),
      },
      [unplayed(night), standingsTable(rows)],
    )}
    ${ties.length > 0 && html`<div class="stack night-ties">${ties}</div>`}
    <div class="foot-bar">
      <p class="note">Every scheduled match is complete or deliberately cancelled, and every group game is finished. Check ties before freezing the results.</p>
      <button type="button" class="primary" id="complete-night">Complete &amp; Freeze Night</button>
    </div>`;
}

/**
 * The games that a tie-break may name: those of completed matches, without the cancelled ones,
 * each title once. Golf is asked of the stage plans, because a golf stage has no match in
 * `night.matches`. Completed matches titled A, A and B with a finished golf stage give A, B and
 * Darts Golf. The title is both value and label, so the title itself is what gets stored.
 */
function gamesPlayed(night: NightRecord): Option[] {
  const titles = night.matches.filter(match => match.status === 'completed').map(matchTitle);
  const golf = ensureStagePlans(night).some(plan => isGolfStage(plan) && stageDone(night, plan));
  return [...new Set([...titles, ...(golf ? ['Darts Golf'] : [])])].map(title => [title, title]);
}

/**
 * Each key is written into the form as `data-tie-detail` and comes back on saving as the field of
 * the group to set, so it must be a real field of `TieBreak`. `notes` is not asked for, and saving
 * leaves it as it was.
 */
const QUESTIONS: [detail: keyof TieBreak, label: string][] = [
  ['winnerId', 'Winner / first in display order'],
  ['selectedGame', 'Selected game'],
  ['gameChooserId', 'Who chose the game?'],
  ['starterChooserId', 'Who chose the starting player?'],
  ['startingPlayerId', 'Who threw first?'],
];

/**
 * Nothing is changed while the dialog is open. The Save button carries the group's id, and its
 * handler looks the group up again.
 */
function tieRecordModal(night: NightRecord, group: TieGroup): void {
  const players = group.playerIds.map((id): Option => [id, nameOf(id)]);
  // One question is answered with a game, the others with one of the tied players. What was
  // recorded earlier is passed along as the current choice.
  const answers = (detail: keyof TieBreak) =>
    detail === 'selectedGame'
      ? options(gamesPlayed(night), group[detail])
      : options(players, group[detail], { names: true });
  modal(html`
    <h2>Record tie-break</h2>
    <p>The tie-break changes display order only. Both players retain placement points for ${group.sharedPlacement}.</p>
    ${QUESTIONS.map(([detail, label]) => field(label, html`<select data-tie-detail="${detail}">${answers(detail)}</select>`))}
    <div class="button-row">
      <button type="button" class="primary" data-save-tie="${group.id}">Save Tie-break</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
}

/**
 * Looks the group up at the time of the click, since `ensureTieGroups` replaces the group objects
 * and one held from an earlier rendering could be stale. If there is no active night or no group
 * with that id, nothing happens.
 */
function onTie(control: string, act: (night: NightRecord, group: TieGroup, button: HTMLElement) => void): void {
  onClick(control, (id, button) => {
    const night = activeNight();
    const group = night?.tieGroups?.find(tie => tie.id === id);
    if (night && group) act(night, group, button);
  });
}

// Only the tied players change places. With the display order A, B, C, D and a tie between B and
// D, moving D first gives A, D, C, B.
onTie('data-move-tie', (night, group, { dataset }) => change(() => moveTieFirst(night, group, dataset.player!)));
onTie('data-record-tie', tieRecordModal);
onTie('data-save-tie', (night, group) => {
  // The answers are read before the dialog is closed, while its selects are still on the page. An
  // unanswered question becomes null, which `withRecorded` takes as nobody named when it decides
  // whether the record still holds.
  const details = $$<HTMLSelectElement>('[data-tie-detail]').map(({ dataset, value }) => [
    dataset.tieDetail,
    value || null,
  ]);
  closeModal();
  change(() => {
    Object.assign(group, Object.fromEntries(details));
    // Comes after the assignment because it reads the winner just stored. If none was chosen, null
    // is not among the tied players, so `moveTieFirst` returns at once and the order stays, while
    // the other details are kept.
    moveTieFirst(night, group, group.winnerId!);
  });
});
// `askToCloseNight` still refuses while submitted results wait for approval, then asks for
// confirmation before it freezes anything.
onClick('#complete-night', () => askToCloseNight(activeNight()));
