/** Splitting a stage that is being planned into two groups. Nothing is stored before the night is generated. */
import { onClick } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { html, type Markup } from '../../../core/markup';
import { ops } from '../../../core/operations';
import type { PlayerId, StagePlan } from '../../../data/records';
import { mayHaveGroups, vq46ValidateGroups } from '../../../domain/nights/groups';
import type { StageGroups } from '../../../domain/nights/records';
import { modal } from '../../../page/dialog';
import { errorLine, field, type Option, options, tickBox } from '../../../page/kit';
import { confirmInDialog } from '../dialog-work';
import { GROUP_NAMES } from '../standings/group-tables';
import { assignedTo, assignmentRows } from './assignment';
import { nightDraft } from './draft-place';

const FORMATS: Option[] = [
  ['one', 'One group'],
  ['two', 'Two groups'],
];

/**
 * Groups of three and two with a final read "Group A: 3 · Group B: 2 · Group winners final".
 */
const groupsLine = (groups?: StageGroups): string =>
  groups
    ? `Group A: ${groups.a.length} · Group B: ${groups.b.length} · ${groups.playoff ? 'Group winners final' : 'No playoff'}`
    : 'One round-robin group';

/** For the card of a stage in the setup; nothing where its game has no groups. */
export function groupsOffer(plan: StagePlan | null | undefined): Markup {
  // Scoresheet stages are left out too, as their fixtures come from the captains' lineups.
  if (!plan || plan.vq46Sheet || !mayHaveGroups(plan)) return html``;
  return html`
    <p class="note">${groupsLine(plan.vq46Groups)}</p>
    <button type="button" data-vq46-groups="${plan.number}">Groups / playoff</button>`;
}

/**
 * Does nothing if the draft has no such stage. The format starts at two groups even for a stage
 * that has none yet, so saving without a change does split it.
 */
export function vq46GroupsModal(stageNumber: number): void {
  const plan = nightDraft.planOf(stageNumber);
  if (!plan) return;
  const saved = plan.vq46Groups;
  // Without saved groups the players alternate by place: a, b, c, d, e become a, c, e and b, d.
  // With saved groups, whoever is not in B is shown in A, which includes a player who was added to
  // the stage later.
  const groupOf = (id: PlayerId, place: number) => ((saved ? saved.b.includes(id) : place % 2) ? 'b' : 'a');
  modal(html`
    <h2>Stage ${stageNumber}: groups</h2>
    <p>Everyone plays each player in their own group. Choose any non-empty split. A one-player group plays no matches and earns no automatic wins. Unequal groups have different opportunities to earn win points.</p>
    ${field('Format', html`<select id="stage-group-format">${options(FORMATS, 'two')}</select>`)}
    ${assignmentRows(plan.participantIds, Object.entries(GROUP_NAMES), groupOf)}
    ${tickBox('Group winners play a final', Boolean(saved?.playoff), html`id="stage-group-playoff"`)}
    <p class="note">Group ranking: wins, then leg difference. Unresolved first-place ties require a recorded host choice before the final.</p>
    ${errorLine()}
    <div class="button-row">
      <button type="button" data-close-modal>Cancel</button>
      <button type="button" class="primary" data-save-groups="${stageNumber}">Save groups</button>
    </div>`);
}

/**
 * Reads the open dialog, so it must run before that closes.
 */
function saveGroups(plan: StagePlan): void {
  // One group is stored as no groups at all; the assignments and the tick for the final are then
  // ignored.
  if ($<HTMLSelectElement>('#stage-group-format')!.value === 'one') delete plan.vq46Groups;
  else {
    const playoff = $<HTMLInputElement>('#stage-group-playoff')!.checked;
    const groups = { a: assignedTo('a'), b: assignedTo('b'), playoff };
    // Checked before it is written: if this throws, the plan keeps its earlier groups.
    vq46ValidateGroups(plan, groups);
    plan.vq46Groups = groups;
  }
  ops.renderApp();
}

onClick('data-vq46-groups', number => vq46GroupsModal(Number(number)));
// The plan is looked up again at the click instead of being kept from the opening, so the groups
// go into the stage the draft holds now.
onClick('data-save-groups', (number, button) => {
  const plan = nightDraft.planOf(Number(number));
  if (plan) void confirmInDialog(button, () => saveGroups(plan));
});
