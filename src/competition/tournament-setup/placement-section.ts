/** The draw, shown as the first stage will hold it. */
import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { PlayerId } from '../../data/records';
import type { DraftEventStage } from '../../domain/tournaments/records';
import { groupName, v35SplitGroups, v50PairIds } from '../../domain/tournaments/structures';
import { cardGrid, emptyState, field, type Option, options } from '../../page/kit';
import { tournamentDraft } from './draft';

/**
 * The first of each pair is what the draft stores as its seeding and what the placement is worked
 * out from, so changing one changes more than a label.
 */
const METHODS: Option[] = [
  ['random', 'Random draw'],
  ['ranking', 'Vq player ranking'],
  ['list', 'Player list order'],
];

/**
 * A type that is paired but not listed here has its blocks titled "Opening slot", except the
 * final, which is named on its own.
 */
const PAIR_NAMES: Record<string, string> = { 'semi-final': 'Semi-final', 'quarter-final': 'Quarter-final' };

/**
 * A null seat stands for a bye.
 */
type Block = [title: string, seats: readonly (PlayerId | null)[]];

/**
 * Splits the seeds as the stage's type asks: groups by their count, a round robin as one block
 * with everybody, other types in pairs. The second pair of a semi-final is titled "Semi-final 2",
 * while a final has no number.
 */
function blocksOf({ type, groupCount }: DraftEventStage, seeds: readonly PlayerId[]): Block[] {
  if (type === 'groups') return v35SplitGroups(seeds, groupCount).map((ids, index) => [groupName(index), ids]);
  if (type === 'round-robin') return [['Round Robin field', seeds]];
  return v50PairIds(seeds, type !== 'knockout').map((pair, index) => [
    type === 'final' ? 'Final' : `${PAIR_NAMES[type] ?? 'Opening slot'} ${index + 1}`,
    pair,
  ]);
}

function v50PlacementHtml(seeds: readonly PlayerId[]): Markup {
  if (!seeds.length) return emptyState('Choose participants above.');
  // The seed number is the place in the whole order, not in the block: whoever is third in the
  // draw reads "Seed 3" in whichever group they stand.
  const seat = (id: PlayerId | null) =>
    id
      ? html`<p><strong>${personName(nameOf(id))}</strong> <span class="note">Seed ${seeds.indexOf(id) + 1}</span></p>`
      : html`<p class="note">BYE</p>`;
  const block = ([title, seats]: Block) =>
    html`<section class="card placement-block"><h3 class="eyebrow">${title}</h3>${seats.map(seat)}</section>`;
  // Only the first stage is previewed, as later ones have no known players yet. The draft must
  // hold at least one stage by now.
  return cardGrid(blocksOf(tournamentDraft.v50DraftStages[0]!, seeds).map(block), 'placement-preview');
}

/**
 * Shows the order already held in the draft and draws nothing by itself. The two buttons and the
 * select change that order through the controls, and the redraw then brings the new blocks.
 */
export function placementSection(): Markup {
  const { seeding, v50DraftSeed } = tournamentDraft;
  return html`
    <div class="tournament-fields">
      ${field('Placement / seeding', html`<select id="tourney-seeding">${options(METHODS, seeding)}</select>`, { kind: 'wide' })}
      <button type="button" id="v50-apply-placement">Apply placement</button>
      <button type="button" id="v50-randomise-placement">Randomise</button>
    </div>
    <input type="hidden" id="tourney-seed-order" value="${v50DraftSeed.join()}">
    ${v50PlacementHtml(v50DraftSeed)}`;
}
