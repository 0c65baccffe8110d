/** An equal name is warned about, never refused. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { PlayerRecord } from '../../data/records';
import { p2MatchesLabel } from '../../domain/players/labels';
import { listRow } from '../../page/kit';
import { p2Avatar } from '../countries';
import type { MatchCounts } from '../list/rows';

/**
 * p2DuplicateMarkup draws at most this many matches, in the order the caller gives them. With six
 * players of one name the first four get a row.
 */
const MOST_SHOWN = 4;

const warning = (text: string, rows: MarkupPart, buttons: Markup) => html`
  <div class="notice warning stack">
    <h3>Possible duplicate</h3>
    <p>${text}</p>
    ${rows}
    <div class="button-row">${buttons}</div>
  </div>`;

/**
 * The tests run from the strongest state down, so a player who is both hidden and archived reads
 * as removed. Only an exact false archives: a record without `active` counts as active.
 */
function standing({ active, playerType, hiddenOnDevice }: PlayerRecord): string {
  if (hiddenOnDevice) return 'Removed from this tablet';
  if (active === false) return 'Archived';
  return playerType === 'guest' ? 'Active · Guest' : 'Active · Full Player';
}

/**
 * A player without an entry in `counts` passes undefined to p2MatchesLabel, as happens for each
 * row when p2DuplicateMarkup is left with its empty default map.
 */
const existingRow = (player: PlayerRecord, counts: MatchCounts) =>
  listRow({
    lead: p2Avatar(player, 'small'),
    title: personName(player.displayName),
    note: `${standing(player)} · ${p2MatchesLabel(counts.get(player.id))}`,
    trail: html`<button type="button" data-p2-view-existing="${player.id}">View Existing</button>`,
  });

export const p2DuplicateMarkup = (players: PlayerRecord[], counts: MatchCounts = new Map()): Markup =>
  warning(
    'Another player with this name already exists. Duplicate names are allowed.',
    players.slice(0, MOST_SHOWN).map(player => existingRow(player, counts)),
    html`
      <button type="button" class="primary" id="p2-create-anyway">Create Anyway</button>
      <button type="button" id="p2-duplicate-back">Go Back</button>`,
  );

/**
 * The rows stay empty because the sentence already names the one match. "Create Anyway" has the
 * same id as in p2DuplicateMarkup, so only one of the two warnings may be on the page at a time.
 */
export const quickDuplicateMarkup = ({ id, displayName }: PlayerRecord): Markup =>
  warning(
    `${displayName} already exists. You can use that Player or create another with the same name.`,
    '',
    html`
      <button type="button" class="primary" data-p2-use-existing="${id}">Use Existing</button>
      <button type="button" id="p2-create-anyway">Create Anyway</button>`,
  );
