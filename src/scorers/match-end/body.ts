/** What a match came to: who won, the places, and every recorded score. */

import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { type FamilyId, familyIdOf } from '../../domain/match/families';
import { type PlacementRow, vqOrdinal, vqPlacementRows } from '../../domain/match/ranking';
import { isTeamPlay, t65SideOf, t641IsTeamX01, t641SideLabel } from '../../domain/sides/sides';
import { table } from '../../page/kit';

/** What a family of games shows of a match that is over. Each fills its place when it is loaded. */
export interface ResultParts {
  /** An editable log lets recorded entries be corrected. */
  body(match: MatchRecord, editable: boolean): Markup;
  statistics?(match: MatchRecord): Markup;
}
export const resultParts: Partial<Record<FamilyId, ResultParts>> = {};

export function partsOf(match: MatchRecord): ResultParts | undefined {
  const id = familyIdOf(match);
  return id ? resultParts[id] : undefined;
}

/** The side, or the player, that has won. */
export const hfWinnerName = (match: MatchRecord): string =>
  isTeamPlay(match) ? t641SideLabel(t65SideOf(match, match.winnerSideId)) : nameOf(match.winnerId);

function placings(match: MatchRecord): Markup {
  const rows = vqPlacementRows(match);
  if (match.playerIds.length < 2 || !rows.length) return html``;
  const label = ({ id, team }: PlacementRow) => (team ? t641SideLabel(t65SideOf(match, id)) : nameOf(id));
  return html`
    <section class="stack final-placings">
      <h3>Final Placings</h3>
      ${table({
        label: 'Final Placings',
        kind: 'words',
        head: ['Place', 'Player'],
        rows: rows.map(row => [`${row.tied ? 'Joint ' : ''}${vqOrdinal(row.place)}`, personName(label(row))]),
      })}
    </section>`;
}

export const completedMatchBody = (match: MatchRecord, editable = true): Markup =>
  html`${placings(match)}${partsOf(match)?.body(match, editable)}`;

/** On its own screen, a team X01 match shows its sides without their places. */
export const screenBody = (match: MatchRecord): Markup =>
  t641IsTeamX01(match) ? partsOf(match)!.body(match, true) : completedMatchBody(match);
