/** The two tables of a group stage, and the host's word where their leaders are level. */
import { onClick } from '../../../core/controls';
import { $$ } from '../../../core/dom';
import { html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord, StagePlan } from '../../../data/records';
import { commit } from '../../../data/save';
import { resolveFinal } from '../../../domain/nights/group-final';
import { finalIsDue, GROUP_KEYS, mayRemakeFinal, vq46GroupRows, vq46Leaders } from '../../../domain/nights/groups';
import type { GroupKey } from '../../../domain/nights/records';
import { stageByNumber, stageMatches, vq46Accepted } from '../../../domain/nights/stages/plans';
import { activeNight } from '../../../domain/open-play';
import { hfWinnerName } from '../../../match-end/body';
import { closeModal, modal } from '../../../page/dialog';
import { badge, card, cardGrid, field, fold, type Option, options, table } from '../../../page/kit';
import { stageTitle } from '../labels';
import { signed } from './table';

export const GROUP_NAMES: Record<GroupKey, string> = { a: 'Group A', b: 'Group B' };

/**
 * The final is tested first, so it never carries a group's badge as well. A match outside a group
 * stage gets none.
 */
export function groupBadge({ vq46Group, vq46Final }: Pick<MatchRecord, 'vq46Group' | 'vq46Final'>): Markup | undefined {
  if (vq46Final) return badge('GROUP WINNERS FINAL', 'accent');
  return vq46Group && badge(`GROUP ${vq46Group.toUpperCase()}`);
}

const groupTable = (night: NightRecord, plan: StagePlan, key: GroupKey) => html`
  <div>
    <h3>${GROUP_NAMES[key]}</h3>
    ${table({
      label: GROUP_NAMES[key],
      head: ['Player', 'Wins', 'Leg +/-'],
      rows: vq46GroupRows(night, plan, key).map(({ id, wins, diff }) => [personName(nameOf(id)), wins, signed(diff)]),
    })}
  </div>`;

/** A wrong name can be put right until the final has begun. */
const mayRename = (night: NightRecord, plan: StagePlan) =>
  mayRemakeFinal(night, plan.number) && GROUP_KEYS.some(key => vq46Leaders(night, plan, key).length > 1);

/**
 * Has two shapes. Once the final is accepted and the night still runs, the tables are folded under
 * the winner's name. In all other cases they stand open in a card, with whatever the host can
 * still decide above them.
 */
export function groupTables(night: NightRecord, plan: StagePlan): Markup {
  const tables = cardGrid(GROUP_KEYS.map(key => groupTable(night, plan, key)));
  // A final counts only when it has been accepted; until then the stage is shown as undecided.
  const final = stageMatches(night, plan).find(match => match.vq46Final && vq46Accepted(match));
  // While the evening goes on, its winner is all that is still asked of it.
  if (final && night.status !== 'complete') {
    const title = html`<span>${stageTitle(plan)}</span> <strong>${hfWinnerName(final)} won</strong>`;
    // The stage number in the fold's key keeps the folds of several group stages apart.
    return html`<section class="card group-tables">${fold(title, tables, html`data-fold="groups-${plan.number}"`)}</section>`;
  }
  // Both buttons carry the same attribute and so open the same dialog; they differ in when they
  // are offered. A complete night offers neither, and its winner moves to the side of the title.
  return card(
    {
      title: stageTitle(plan),
      kind: 'group-tables',
      aside: final && html`<strong>${hfWinnerName(final)} won</strong>`,
    },
    html`
      ${night.status !== 'complete' && finalIsDue(night, plan) && html`<button type="button" class="primary" data-vq46-final="${plan.number}">Resolve tied group winners</button>`}
      ${night.status !== 'complete' && mayRename(night, plan) && html`<button type="button" class="quiet" data-vq46-final="${plan.number}">Change group winners</button>`}
      ${tables}`,
  );
}

function resolveModal(night: NightRecord, plan: StagePlan): void {
  const chooser = (key: GroupKey) => {
    const leaders = vq46Leaders(night, plan, key).map((id): Option => [id, nameOf(id)]);
    // Only a tie has to be decided.
    const known = leaders.length === 1 ? leaders[0]![0] : '';
    // The prompt is a list of its own, so that `names` applies to the players alone. A finalist
    // chosen earlier goes before the sole leader, so reopening the dialog shows the standing
    // choice.
    const choices = [
      options([['', 'Choose winner']], null),
      options(leaders, plan.vq46Groups?.finalists?.[key] ?? known, { names: true }),
    ];
    return field(GROUP_NAMES[key], html`<select data-group-winner="${key}">${choices}</select>`);
  };
  modal(html`
    <h2>Resolve group winners</h2>
    <p>Select the winner of your tie-break for each tied group.</p>
    ${GROUP_KEYS.map(chooser)}
    <div class="button-row">
      <button type="button" data-close-modal>Cancel</button>
      <button type="button" class="primary" data-create-final="${plan.number}">Create final</button>
    </div>`);
}

function createFinal(night: NightRecord, plan: StagePlan): void {
  // Turns the selects into one object by group, such as { a: 'p1', b: 'p4' }. A group left
  // undecided arrives as ''.
  const choices = $$<HTMLSelectElement>('[data-group-winner]').map(({ dataset, value }) => [
    dataset.groupWinner,
    value,
  ]);
  // When the choice is not taken, the dialog stays open with what was selected and nothing is
  // stored.
  if (!resolveFinal(night, plan, Object.fromEntries(choices))) return;
  closeModal();
  commit();
}

// Both controls hold the stage number as their value. The night and its plan are looked up at the
// press, not when the button was drawn, so a button whose stage has gone does nothing.
for (const [control, act] of Object.entries({ 'data-vq46-final': resolveModal, 'data-create-final': createFinal })) {
  onClick(control, number => {
    const night = activeNight();
    const plan = stageByNumber(night, number);
    if (night && plan) act(night, plan);
  });
}
