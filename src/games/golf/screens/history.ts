/** Every dart of a game, by golfer; one is chosen from it to be corrected. */
import { listOf } from '../../../core/json';
import { flag, html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { GolfGame, PlayerId } from '../../../data/records';
import { currentGolfPlayer, type GolfDart } from '../record';
import { golfHistoryOrder, golfHoleLabel } from '../rules/courses';

/**
 * A null score is not finite, so darts without a score fall through to the second line, where
 * water is told apart because it still costs a stroke.
 */
function resultOf({ adjustedScore, waterHazard }: GolfDart): string {
  if (Number.isFinite(adjustedScore)) return `Adjusted ${adjustedScore}`;
  return waterHazard ? 'Wall +1' : 'No scoring result';
}

/**
 * Only an editable entry is a button with the id of its dart; otherwise the same facts stand in a
 * plain block that cannot be tapped.
 */
function entry(dart: GolfDart, editable: boolean): Markup {
  const facts = html`
    <span>${golfHoleLabel(dart.holeKey)} · Dart ${dart.dartNumber}</span>
    <span>${dart.label} · ${resultOf(dart)}</span>
    <span>${editable ? 'Edit' : 'Saved'}</span>`;
  return editable
    ? html`<button type="button" class="log-entry" data-edit-golf-dart="${dart.id}">${facts}</button>`
    : html`<div class="log-entry">${facts}</div>`;
}

/**
 * Holes are compared by playing order, so B1, which counts as 101, comes before hole 20. Within a
 * hole the third dart precedes the first.
 */
const latestFirst = (a: GolfDart, b: GolfDart) =>
  golfHistoryOrder(b.holeKey) - golfHistoryOrder(a.holeKey) || b.dartNumber - a.dartNumber;

function group(game: GolfGame, id: PlayerId, editable: boolean): Markup {
  // The filter makes a new list, so sorting it leaves game.darts in the order of entry, which
  // golfPlayerDarts promises.
  const darts = listOf<GolfDart>(game.darts)
    .filter(dart => dart.playerId === id)
    .sort(latestFirst);
  // While the game is active, the fold of the golfer whose turn it is starts open; the others
  // start closed.
  return html`
    <details class="fold"${flag('open', game.status === 'active' && id === currentGolfPlayer(game))}>
      <summary>${personName(nameOf(id))} <span>${darts.length} ${darts.length === 1 ? 'dart' : 'darts'}</span></summary>
      ${darts.length ? darts.map(dart => entry(dart, editable)) : html`<p class="note">No darts recorded.</p>`}
    </details>`;
}

const HOW_TO_EDIT = 'Tap a dart to change its recorded segment; that hole total recalculates automatically.';
const READ_ONLY = 'Reopen Golf before changing a dart.';

/**
 * Unless the caller decides, an active game can be edited and one with another status is shown for
 * reading only. The choice sets both the note and the form of each entry.
 */
export const golfRunningLog = (game: GolfGame, editable = game.status === 'active'): Markup => html`
  <section class="running-log score-history">
    <h3>Running dart history</h3>
    <p class="note">Every recorded dart is grouped by player and shown latest first. ${editable ? HOW_TO_EDIT : READ_ONLY}</p>
    ${(game.participantIds ?? []).map(id => group(game, id, editable))}
  </section>`;
