/** What the scorer says when the rounds of a leg run out. */
import { html, type Markup } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { deciderPanel } from '../../../scorers/bull-decider';
import { x01Engine } from '../engine';
import { v25RoundInfo } from './keypad';

/** The last round, and then one button for each player who may have won at the Bull. */
export function v25RoundAlert(match: MatchRecord): Markup {
  const { pending, final, limit } = v25RoundInfo(match);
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
  if (!final) return html``;
  return html`
    <section class="notice warning round-alert">
      <strong>FINAL ROUND ${limit}/${limit}</strong> · If nobody checks out, throw one dart at Bull — nearest wins the leg.
    </section>`;
}

export const t641DeciderPanel = (match: MatchRecord): Markup =>
  deciderPanel(match, 't641', 'Decider darts are isolated from X01 visit statistics.');
