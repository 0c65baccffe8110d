/** What the scorer says when the rounds of a leg run out. */
import { flag, html, type Markup, type MarkupPart } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { t65SideOf, t641SideLabel } from '../../domain/sides/sides';
import { type TeamBullDecider, x01Engine } from './engine';
import { v25RoundInfo } from './keypad';

/** The last round, and then one button for each player who may have won at the Bull. */
export function v25RoundAlert(match: MatchRecord): Markup {
  const { pending, final, limit } = v25RoundInfo(match);
  // Only players get this set of buttons: it is built from `match.playerIds`, and each button
  // carries the id of the player it would name as winner.
  if (pending) {
    return html`
      <section class="notice warning round-alert">
        <strong>ROUND ${limit} COMPLETE · BULL DECIDER</strong>
        <p>One dart each at Bull · nearest wins Leg ${x01Engine(match).legNumber}</p>
        <div class="button-row">${match.playerIds.map(
          id => html`<button type="button" data-xbull-winner="${id}">${nameOf(id)} won Bull</button>`,
        )}</div>
      </section>`;
  }
  // Before the last round the markup is empty, so the result can be put on the screen whatever the
  // round.
  if (!final) return html``;
  return html`
    <section class="notice warning round-alert">
      <strong>FINAL ROUND ${limit}/${limit}</strong> · If nobody checks out, throw one dart at Bull — nearest wins the leg.
    </section>`;
}

/**
 * The first of each pair goes into `data-t641-bull` as the kind of dart, the second is only the
 * text on the button.
 */
const DARTS = [
  ['MISS', 'MISS'],
  ['SB', 'SINGLE BULL'],
  ['DB', 'DOUBLE BULL'],
] as const;

/**
 * Darts of tied rounds stay in `events`, so after one tie the log begins with the two darts that
 * tied.
 */
function deciderLog({ events }: TeamBullDecider): string {
  if (!events.length) return 'Decider darts are isolated from X01 visit statistics.';
  return events.map(dart => `${nameOf(dart.playerId)} ${dart.label}`).join(' · ');
}

/** The two sides' decider: who throws, with the buttons for the dart. */
export function t641DeciderPanel(match: MatchRecord): Markup {
  const decider = x01Engine(match).decider;
  if (!decider) return html``;
  // May be undefined when `repIndex` points past the last representative; the panel then reads
  // "Resolving…" in place of a name.
  const thrower = decider.representatives[decider.repIndex];
  // Buttons exist only while the decider is active. Undo is disabled until a first dart is in
  // `events`.
  const controls: MarkupPart =
    decider.status === 'active' &&
    html`
    <div class="button-row">
      ${DARTS.map(([kind, label]) => html`<button type="button" data-t641-bull="${kind}">${label}</button>`)}
      <button type="button" data-t641-bull-undo${flag('disabled', !decider.events.length)}>UNDO DECIDER DART</button>
    </div>`;
  return html`
    <section class="notice warning decider-panel">
      <h3>TEAM BULL DECIDER · ROUND ${decider.tieRound}</h3>
      <p>${thrower ? `${t641SideLabel(t65SideOf(match, thrower.sideId))} · ${nameOf(thrower.playerId)} to throw` : 'Resolving…'}</p>
      ${controls}
      <p class="note">${deciderLog(decider)}</p>
    </section>`;
}
