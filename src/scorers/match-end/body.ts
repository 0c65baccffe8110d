/** What a match came to: who won, the places, and every recorded score. */

import { type JsonRecord, recordsIn } from '../../core/json';
import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { Id, MatchRecord } from '../../data/records';
import { type FamilyId, familyIdOf } from '../../domain/match/families';
import { type PlacementRow, vqOrdinal, vqPlacementRows } from '../../domain/match/result/ranking';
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

interface EnteredRow extends JsonRecord {
  playerId: Id;
  position: number;
  measurement: string;
}

/** Places and scores that the host has typed in; null for a game that was scored dart by dart. */
export function enteredResult(record: JsonRecord): Markup | null {
  const rows = recordsIn<EnteredRow>(record.finalResults).filter(row => row.manual);
  if (!rows.length) return null;
  const label = (id: Id) => (isTeamPlay(record) ? t641SideLabel(t65SideOf(record, id)) : nameOf(id));
  return table({
    label: 'Final Placings',
    kind: 'words',
    head: ['Place', 'Player', 'Host-entered score'],
    rows: rows
      .sort((a, b) => a.position - b.position)
      .map(row => [vqOrdinal(row.position), personName(label(row.playerId)), row.measurement]),
  });
}

export const completedMatchBody = (match: MatchRecord, editable = true): Markup =>
  enteredResult(match) ?? html`${placings(match)}${partsOf(match)?.body(match, editable)}`;

/** On its own screen, a team X01 match shows its sides without their places. */
export const screenBody = (match: MatchRecord): Markup =>
  t641IsTeamX01(match) && match.engine ? partsOf(match)!.body(match, true) : completedMatchBody(match);
