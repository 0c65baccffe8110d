/** What the scorers of these games have in common. */

import { flag, html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf } from '../../../data/document';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { ui653CurrentPlayerId } from '../../../domain/sides/thrower';
import { endTurnLabel, v25DartStrip } from '../../../scorers/frame/classic';
import { digitsOf, nameLetters } from '../../../scorers/frame/player-cards';
import { standsInStrip } from '../../../scorers/frame/roster';
import type { ChallengeDart } from '../engine';
import css from './scorer.css?inline';

styleSheet('vq-challenge-scorer', 'scorer', css);

/** The dart that is thrown next; a full turn stays at its third. */
export const dartDue = (thrown: number): number => Math.min(DARTS_A_TURN, thrown + 1);

export const dartStrip = (darts: readonly { label: string }[]): Markup =>
  v25DartStrip(
    darts.map(dart => dart.label || 'MISS'),
    darts.length,
    darts.length,
  );

/** One slot for each dart of the turn; `outcome` says what a thrown one came to. */
export function dartPills(darts: readonly ChallengeDart[], outcome: (dart: ChallengeDart) => string): Markup {
  const pill = (place: number) => {
    const dart = darts.find(thrown => thrown.dartInTurn === place);
    return html`
      <div class="dart-pill ${dart && (dart.matched ? 'hit' : 'thrown')}">
        <strong class="figure">${dart ? dart.label : '—'}</strong>
        <small>${dart ? outcome(dart) : `Dart ${place}`}</small>
      </div>`;
  };
  return html`<div class="dart-pills">${[1, 2, 3].map(pill)}</div>`;
}

interface Card {
  value: number;
  detail: MarkupPart;
  /** The player throws no more. */
  out?: boolean;
}

/** What the sheet cannot count for itself: how the cards stand above the target, and beside the pad. */
function gridOf(count: number): string {
  const columns = count > 4 ? Math.ceil(count / 2) : count;
  const wide = Math.ceil(count / 3);
  const rows = (across: number) => (standsInStrip(count) ? 2 : Math.ceil(count / across));
  return `--columns: ${columns}; --rows: ${rows(columns)}; --wide-columns: ${wide}; --wide-rows: ${rows(wide)}`;
}

export function playerCards(match: MatchRecord, cardOf: (id: PlayerId) => Card): Markup {
  const ids = match.playerIds;
  const count = ids.length;
  const cards = ids.map(cardOf);
  const card = ({ value, detail, out }: Card, place: number) => {
    const id = ids[place]!;
    const active = id === ui653CurrentPlayerId(match);
    return html`
      <div class="v25-challenge-player ${active && 'active'} ${out && 'out'}" style="${nameLetters(nameOf(id))}"${flag('aria-current="true"', active)}>
        ${personName(nameOf(id))}
        <output class="figure">${value}</output>
        <small>${detail}</small>
      </div>`;
  };
  const strip = standsInStrip(count) && html`tabindex="0"`;
  return html`
    <div class="challenge-players ${strip && 'roster-strip'}" role="group" aria-label="Players" style="${gridOf(count)}; ${digitsOf(cards.map(({ value }) => value))}" ${strip}>
      ${cards.map(card)}
    </div>`;
}

export const action = (id: string, label: string, enabled: unknown = true, kind = ''): Markup =>
  html`<button type="button" class="${kind}" id="${id}"${flag('disabled', !enabled)}>${label}</button>`;

/** It is the one thing to do once three darts are in. */
export const nextPlayerButton = (id: string, thrown: number, enabled: unknown = true): Markup =>
  action(id, endTurnLabel(thrown), enabled, thrown >= DARTS_A_TURN ? 'end-turn primary' : 'end-turn');

export const rulesBox = (label: string, rules: string): Markup => html`
  <details class="fold rules-box">
    <summary>${label} rules</summary>
    <p>${rules}</p>
  </details>`;

export const resetButton = (label: string): Markup => action('reset-match', label, true, 'danger');
