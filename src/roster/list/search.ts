/** The search leaves its field in place, so that an input method can go on composing; only the list follows it. */
import { $, $$ } from '../../core/dom';
import type { Markup } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { saveSoon } from '../../data/save';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import { rosterEntry } from './card';
import { type MatchCounts, p2RosterData } from './rows';
import { isCompact, p2EmptyState, playersLabel } from './screen';
import { p248RefreshSelection } from './selection';

interface Drawn {
  counts: MatchCounts;
  entries: Map<PlayerId, Element>;
}

/** Counts and cards last as long as their grid: reading everybody's photo anew for every key would be felt. */
const drawnIn = new WeakMap<Element, Drawn>();

function drawnOf(grid: HTMLElement): Drawn {
  const drawn = drawnIn.get(grid) ?? {
    counts: deriveMatchCountsByPlayer(state),
    entries: new Map($$('[data-p2-entry]', grid).map(entry => [entry.dataset.p2Entry!, entry])),
  };
  drawnIn.set(grid, drawn);
  return drawn;
}

function elementOf(markup: Markup): Element {
  const holder = document.createElement('div');
  holder.innerHTML = String(markup);
  return holder.firstElementChild!;
}

function entryOf(player: PlayerRecord, { counts, entries }: Drawn): Element {
  const entry = entries.get(player.id) ?? elementOf(rosterEntry(player, counts, isCompact()));
  entries.set(player.id, entry);
  return entry;
}

/** Only what differs is moved: a card that is put in anew is laid out anew, which takes longer than all the rest. */
function showEntries(grid: HTMLElement, entries: Element[]): void {
  const shown = new Set<Node>(entries);
  for (const node of [...grid.childNodes]) if (!shown.has(node)) node.remove();
  let next = grid.firstChild;
  for (const entry of entries) {
    if (entry === next) next = next.nextSibling;
    else grid.insertBefore(entry, next);
  }
}

export function searchPlayers(text: string): void {
  state.ui.playerSearch = text;
  saveSoon();
  const grid = $('[data-p2-roster-grid]')!;
  const drawn = drawnOf(grid);
  const data = p2RosterData(drawn.counts);
  const { rows } = data;
  showEntries(grid, rows.length ? rows.map(player => entryOf(player, drawn)) : [elementOf(p2EmptyState(data))]);
  setText($('#p2-roster-count')!, playersLabel(rows.length));
  p248RefreshSelection();
}
