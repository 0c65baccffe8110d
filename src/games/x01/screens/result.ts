/** What is shown of an X01 match that is over. */
import { html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { t641IsTeamX01 } from '../../../domain/sides/sides';
import { resultParts } from '../../../scorers/match-end/body';
import { hfStatsTable, x01StatsForMatch } from '../history/stats';
import { t641TeamCompletedBody, x01RunningLog } from './log';

function playerLine(match: MatchRecord, id: string): Markup {
  const { scores100, scores140, scores180 } = x01StatsForMatch(match, id);
  const legs = match.legWins?.[id] ?? 0;
  return html`<p>${personName(nameOf(id))} <span class="figure">${legs} legs · ${scores100}×100 · ${scores140}×140 · ${scores180}×180</span></p>`;
}

resultParts.x01 = {
  body: (match, editable) =>
    t641IsTeamX01(match)
      ? t641TeamCompletedBody(match, editable)
      : html`${match.playerIds.map(id => playerLine(match, id))}${x01RunningLog(match, editable)}`,
  statistics: hfStatsTable,
};
