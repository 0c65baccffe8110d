/** The Players page. */
import { html, type Markup } from '../../core/markup';
import { state } from '../../data/document';
import { badge, chips, emptyState, options, tickBox } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { rosterEntry } from './card';
import { P2_SORTS, p2FilterChips, p2FilterIsDefault } from './choices';
import { p2RosterData, playersOnDevice, type RosterData } from './rows';
import { dropMissingPlayers, p248SelectionBar } from './selection';

/**
 * Each entry is keyed by the density now in force. Its name tells that density, while label and
 * title tell what a press of the button would bring: with normal cards the note reads “Normal
 * cards” and the button “Compact cards”.
 */
const DENSITIES = {
  normal: { name: 'Normal cards', sign: '☷', label: 'Use compact player cards', title: 'Compact cards' },
  compact: { name: 'Compact cards', sign: '▤', label: 'Use normal player cards', title: 'Normal cards' },
};

/**
 * Anything but 'compact', a missing value included, counts as normal, so DENSITIES is looked up
 * only with a key it has.
 */
export const isCompact = () => state.ui.p2RosterDensity === 'compact';
const density = () => DENSITIES[isCompact() ? 'compact' : 'normal'];

/**
 * Shared with the search, which rewrites the count in place and must word it as a full drawing
 * does: 0 gives “0 Players”, 1 gives “1 Player”.
 */
export const playersLabel = (count: number) => `${count} ${count === 1 ? 'Player' : 'Players'}`;

/**
 * The first reason that applies is told, so a search text wins over any filters. The search puts
 * only the first element of this markup into the grid, so the whole message has to sit in one root
 * element.
 */
export function p2EmptyState({ filters }: RosterData): Markup {
  const searched = state.ui.playerSearch?.trim();
  if (searched) return emptyState(`No players match “${searched}”.`);
  // With the default filters and no search, every active full player would be listed.
  if (p2FilterIsDefault(filters)) {
    const add = html`<button type="button" class="primary" data-p2-add-player>+ Add Player</button>`;
    return emptyState('No active full players yet.', '', add);
  }
  // A list turned into a string is joined with commas, so this holds only when 'archived' is the
  // sole choice, not when it is ticked beside another. A player without an active flag counts as
  // active.
  if (String(filters.roster) === 'archived' && playersOnDevice().every(player => player.active !== false)) {
    return emptyState('No archived players.');
  }
  const clear = html`<button type="button" data-p2-clear-filters>Clear Filters</button>`;
  return emptyState('No players match these filters.', '', clear);
}

const HEAD_ACTIONS = html`
  <div class="p2-head-actions">
    <button type="button" data-vq30-player-account>My player account</button>
    <div class="p2-add-actions">
      <button type="button" data-vq10-quick-add>Quick Add</button>
      <button type="button" class="primary" data-p2-add-player>+ Add</button>
    </div>
  </div>`;

/**
 * The number passed in is that of the chips drawn below, so badge and chips agree. The field takes
 * its value from the state, which lets a typed search outlast a full drawing.
 */
function toolbar(activeFilters: number): Markup {
  const { playerSearch, p2RosterSort } = state.ui;
  const { sign, label, title } = density();
  return html`
    <div class="p2-toolbar">
      <input type="search" id="player-search" value="${playerSearch}" placeholder="Search players…"
        aria-label="Search players" autocomplete="off" spellcheck="false" enterkeyhint="search">
      <div class="p2-tools">
        <button type="button" data-p2-open-filter>
          <span>Filter</span>
          ${activeFilters > 0 && badge(activeFilters, 'accent')}
        </button>
        <select id="p2-player-sort" aria-label="Sort players">${options(P2_SORTS, p2RosterSort)}</select>
        <button type="button" data-p2-density aria-label="${label}" title="${title}">${sign}</button>
      </div>
    </div>`;
}

const filterChip = ([key, label]: [string, string]) =>
  html`<button type="button" class="choice is-selected" data-p2-remove-filter="${key}"><span>${label}<span> ×</span></span></button>`;

/** Up to so many players leave room on an upright tablet for large cards. */
const SHORT_ROSTER = 8;

/**
 * Players who are gone must leave the selection first, because the bar counts the selected ids
 * while it is being built.
 */
export function renderPlayers(): Markup {
  dropMissingPlayers();
  const data = p2RosterData();
  const { rows, counts, filters } = data;
  const active = p2FilterChips(filters);
  // The 'short' class goes by all players in the document, not by the rows found, so that a search
  // does not change the layout: 8 players give it, 9 do not. The search looks up the count and the
  // grid by the id and the attribute given here and takes their presence for granted.
  return pageOf(
    pageHeading('Roster', 'Players', 'Find, filter and manage the people who play in Vq.', HEAD_ACTIONS),
    html`
      <section class="card p2-roster ${state.players.length <= SHORT_ROSTER && 'short'}">
        ${p248SelectionBar()}
        ${tickBox('Show archived', filters.roster.includes('archived'), html`id="vq21-show-archived"`)}
        ${toolbar(active.length)}
        ${active.length > 0 && chips('Filters', active.map(filterChip))}
        <p class="p2-count-line">
          <strong id="p2-roster-count" role="status">${playersLabel(rows.length)}</strong>
          <span class="note">${density().name}</span>
        </p>
        <div class="p2-player-grid" data-p2-roster-grid>
          ${rows.length ? rows.map(player => rosterEntry(player, counts, isCompact())) : p2EmptyState(data)}
        </div>
      </section>`,
  );
}
