/** The players of a match in one compact strip. */
import { html, type Markup } from '../../../core/markup';
import { nameOf, state } from '../../../data/document';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { resolvePlayerById } from '../../../domain/players/record';
import { v27Avatar } from '../../../page/pictures/avatar';
import { type X01Visit, x01Engine } from '../engine';
import { type X01MatchStats, x01Average, x01StatsForMatch } from '../history/stats';
import { lastVisit } from '../history/visits';
import { throwerOf } from '../turn';
import { dartsOf, isLucky, waitsToOpen } from './cards';

/**
 * The average is held per round of three darts, so the figure per dart is a third of it: 60 shows
 * as `PPR 60.0` or `PPD 20.0`.
 */
function average(match: MatchRecord, playerId: PlayerId): string {
  const perRound = x01Average(match, playerId);
  return state.settings.ui653Average === 'ppd' ? `PPD ${(perRound / 3).toFixed(1)}` : `PPR ${perRound.toFixed(1)}`;
}

function v6537X01PlayerMeta(
  match: MatchRecord,
  playerId: PlayerId,
  stats: X01MatchStats,
  darts: number,
  waiting: boolean,
  last?: X01Visit,
): Markup {
  // `legWins` is read without a guard, so the match must have it by the time the strip is drawn. A
  // player without an entry in it shows 0.
  const facts = [
    `LEGS ${match.legWins[playerId] ?? 0}`,
    average(match, playerId),
    `CO ${stats.highestCheckout}`,
    `DARTS ${darts}`,
  ];
  // Only an explicit `false` hides the figures; an unset option shows them.
  const shown = state.settings.ui653ShowStats !== false;
  // The notice about opening does not depend on that option: a player who is still waiting gets it
  // even with the figures hidden. With neither to show, no empty block is left behind.
  if (!shown && !waiting) return html``;
  return html`
    <div class="v25-player-meta">
      ${shown && facts.map(text => html`<span>${text}</span> `)}
      ${shown && last && html`<span class="context">LAST ${last.bust ? 'BUST' : last.score}</span>`}
      ${waiting && html`<span class="warn">WAITING TO OPEN</span>`}
    </div>`;
}

const MOST_COLUMNS = 5;

/**
 * The score is the engine's own remaining value, and the highlighted player is the one `throwerOf`
 * names, so the strip needs a match with an engine.
 */
export function v25PlayerStripX01(match: MatchRecord): Markup {
  const player = (id: PlayerId) => html`
    <div class="v25-player ${throwerOf(match).playerId === id && 'active'} ${isLucky(match, id) && 'vq-69'}">
      ${v27Avatar(resolvePlayerById(state, id), 'small')} <strong data-vq-no-translate>${nameOf(id)}</strong>
      <span class="v25-player-score figure">${x01Engine(match).remaining[id]}</span>
      ${v6537X01PlayerMeta(match, id, x01StatsForMatch(match, id), dartsOf(match, id), waitsToOpen(match, id), lastVisit(match, id))}
    </div>`;
  // The cap limits the columns and not the players: seven players give `--players: 5`, and all
  // seven are still drawn.
  const columns = Math.min(match.playerIds.length, MOST_COLUMNS);
  return html`<div class="v25-player-strip" style="--players: ${columns}">${match.playerIds.map(player)}</div>`;
}
