/** A pasted list of names becomes full players, each new name once. */
import { onClick, onInput } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, personName } from '../../core/markup';
import { setText } from '../../core/neighbours';
import type { PlayerRecord } from '../../data/records';
import { normalizeBulkName, p2ExactDuplicatePlayers, p2NormText } from '../../domain/players/names';
import { enrolPlayer } from '../../domain/players/roster';
import { modal } from '../../page/dialog';
import { field, listRow } from '../../page/kit';
import { cancelButton, entered, finishDialog } from '../dialogs';
import { playersLabel } from '../list/screen';
import { returnToTablet } from '../removal';

export interface PastedName {
  name: string;
  /**
   * Decides the outcome: null makes a new player, a hidden match is brought back, and a match
   * still on the tablet is left alone.
   */
  existing: PlayerRecord | null;
}

/** Names stand on lines or between commas; of a repeated one the first spelling holds. */
export function bulkParse(text: string): PastedName[] {
  // Keyed by the normalised text with the typed spelling as value. A Map keeps insertion order, so
  // names come out in the order they were pasted.
  const names = new Map<string, string>();
  // Splitting at "\n" leaves a "\r" on lines with Windows ends; normalizeBulkName has to strip it,
  // along with spare spaces.
  for (const name of text.split(/[\n,]/).map(normalizeBulkName)) {
    // Blank pieces, as from " , ,", are dropped. For "Ann   Lee" followed by "ann lee" the key is
    // already there, so "Ann Lee" stays.
    if (name && !names.has(p2NormText(name))) names.set(p2NormText(name), name);
  }
  return [...names.values()].map(name => {
    const known = p2ExactDuplicatePlayers(name);
    // A match still on the tablet wins over a hidden one. If both exist, the entry counts as
    // listed and the hidden player is not brought back.
    return { name, existing: known.find(player => !player.hiddenOnDevice) ?? known[0] ?? null };
  });
}

function openQuickAddPlayers(): void {
  const names = html`<textarea id="vq10-bulk-names" rows="9" placeholder="${'Alex Morgan\nSam Lee\nRobin Clarke'}"
    autocomplete="off" autocapitalize="words" spellcheck="false"></textarea>`;
  modal(
    html`
      <h2>Quick Add Players</h2>
      <p class="note">Paste one player per line. Vq previews duplicates before creating permanent Player IDs.</p>
      ${field('Player names', names)}
      <div class="row-list" id="vq10-bulk-preview" aria-live="polite"></div>
      <div class="button-row">
        <button type="button" id="vq10-bulk-preview-btn">Preview</button>
        <button type="button" class="primary" id="vq10-bulk-create" disabled>Create Players</button>
        ${cancelButton()}
      </div>`,
    { initialFocus: '#vq10-bulk-names' },
  );
}

const isListed = ({ existing }: PastedName) => Boolean(existing) && !existing!.hiddenOnDevice;

function outcome({ existing }: PastedName): string {
  if (!existing) return 'New Full Player';
  return existing.hiddenOnDevice ? 'Returns to this tablet' : `Already exists as ${existing.displayName}`;
}

/**
 * A hidden match is titled with its stored name, since that record returns; other rows show the
 * name as pasted.
 */
const previewRow = (entry: PastedName) =>
  listRow({
    kind: isListed(entry) ? 'p2-pasted existing' : 'p2-pasted',
    lead: html`<b aria-hidden="true">${isListed(entry) ? '↺' : '✓'}</b>`,
    title: personName(entry.existing?.hiddenOnDevice ? entry.existing.displayName : entry.name),
    note: outcome(entry),
  });

const createButton = () => $<HTMLButtonElement>('#vq10-bulk-create')!;

/** Shows what the text would do to the roster as it is now, and answers the names that it lacks. */
function preview(): PastedName[] {
  const entries = bulkParse(entered('vq10-bulk-names'));
  // Hidden players stay in this list beside the new names, so they count towards the button's
  // number although no record is created for them.
  const fresh = entries.filter(entry => !isListed(entry));
  const area = $('#vq10-bulk-preview')!;
  area.innerHTML = String(
    entries.length ? html`${entries.map(previewRow)}` : html`<p class="note">Paste at least one name.</p>`,
  );
  area.scrollIntoView({ block: 'nearest' });
  createButton().disabled = !fresh.length;
  setText(createButton(), `Create ${playersLabel(fresh.length)}`);
  return fresh;
}

onClick('data-vq10-quick-add', openQuickAddPlayers);
onClick('#vq10-bulk-preview-btn', preview);
// Any edit makes the preview stale, so creating is blocked until the next preview finds something
// to add.
onInput('#vq10-bulk-names', () => {
  createButton().disabled = true;
});
onClick('#vq10-bulk-create', () => {
  // The text is parsed again at the click, so the roster as it stands now decides, not the one at
  // the last preview. All entries are matched before the loop changes anything.
  const added = preview();
  // Listed entries are already filtered out, so an `existing` here is a hidden player, who returns
  // under the same id instead of getting a second record.
  for (const { name, existing } of added) existing ? returnToTablet(existing) : enrolPlayer(name);
  // With nothing to add the dialog stays open on its preview. Of three names, one listed, one
  // hidden and one new, the message counts two.
  if (added.length) finishDialog(`${playersLabel(added.length)} added to the Roster`);
});
