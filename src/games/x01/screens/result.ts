/** What is shown of an X01 match that is over. */
import type { MatchRecord } from '../../../data/records';
import { t641IsTeamX01 } from '../../../domain/sides/sides';
import { resultParts } from '../../../match-end/body';
import { hfStatsTable, x01StatsForMatch } from '../history/stats';
import { t641TeamCompletedBody, x01RunningLog } from './log';

/**
 * Legs come from the match record and not from the engine, so they can be shown for a result that
 * has no engine. A missing `legWins` or a missing player reads as 0.
 */
function playerLine(match: MatchRecord, id: string): string {
  const { scores100, scores140, scores180 } = x01StatsForMatch(match, id);
  const legs = match.legWins?.[id] ?? 0;
  return `${legs} legs · ${scores100}×100 · ${scores140}×140 · ${scores180}×180`;
}

// The entry is set when the module is loaded. Sides get tiles and statistics for each member
// around the log; single players get their line of figures inside their own fold.
resultParts.x01 = {
  body: (match, editable) =>
    t641IsTeamX01(match)
      ? t641TeamCompletedBody(match, editable)
      : x01RunningLog(match, editable, id => playerLine(match, id)),
  statistics: hfStatsTable,
};
