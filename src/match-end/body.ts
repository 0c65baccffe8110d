/** What a match came to: who won, the places, and every recorded score. */

import { type JsonRecord, recordsIn } from '../core/json';
import { html, type Markup, personName } from '../core/markup';
import { nameOf } from '../data/document';
import type { CompetitorId, Id, MatchRecord } from '../data/records';
import { type EngineFamily, familyIdOf } from '../domain/match/families';
import { type PlacementRow, vqOrdinal, vqPlacementRows } from '../domain/match/result/ranking';
import { type Contested, isTeamPlay, t65SideOf, t641IsTeamX01, t641SideLabel } from '../domain/sides/sides';
import { table } from '../page/kit';

/** What a family of games shows of a match that is over. Each fills its place when it is loaded. */
export interface ResultParts {
  /** An editable log lets recorded entries be corrected. */
  body(match: MatchRecord, editable: boolean): Markup;
  statistics?(match: MatchRecord): Markup;
  /** What a single leg is played for, where that is not the leg. */
  score?(match: MatchRecord, id: CompetitorId): number;
  /** What has won a single leg whatever the score. */
  decider?(match: MatchRecord): string | false;
}
export const resultParts: Partial<Record<EngineFamily, ResultParts>> = {};

export function partsOf(match: MatchRecord): ResultParts | undefined {
  const id = familyIdOf(match);
  return id ? resultParts[id] : undefined;
}

/** Of a side, or of a player. */
export const competitorName = (match: Contested, id: unknown): string =>
  isTeamPlay(match) ? t641SideLabel(t65SideOf(match, id)) : nameOf(id);

export const hfWinnerName = (match: Contested): string =>
  competitorName(match, isTeamPlay(match) ? match.winnerSideId : match.winnerId);

export const placeLabel = ({ place, tied }: PlacementRow): string => `${tied ? 'Joint ' : ''}${vqOrdinal(place)}`;

function placings(match: MatchRecord): Markup {
  const rows = vqPlacementRows(match);
  if (match.playerIds.length < 2 || !rows.length) return html``;
  return html`
    <section class="stack final-placings">
      <h3>Final Placings</h3>
      ${table({
        label: 'Final Placings',
        kind: 'words',
        head: ['Place', 'Player'],
        rows: rows.map(row => [placeLabel(row), personName(competitorName(match, row.id))]),
      })}
    </section>`;
}

interface EnteredRow extends JsonRecord {
  playerId: Id;
  position: number;
  measurement: string;
}

/** Places and scores that the host has typed in; null for a game that was scored dart by dart. */
export function enteredResult(record: Contested): Markup | null {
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
