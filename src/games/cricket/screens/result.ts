/** What is shown of a Cricket or Mickey match that is over. */
import { html, type Markup, personName } from '../../../core/markup';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { competitorIds } from '../../../domain/sides/sides';
import { table } from '../../../page/kit';
import { dartsOf, marksOn, pointsOf, targetEngine, targetsOf } from '../engine';
import { boardDecides, closedCount } from '../winning';
import { glyph } from './board/rows';
import { competitorLabel } from './competitors';
import { targetRunningLog } from './log';

/** The points, or the closed targets where those have decided. */
export function targetScore(match: MatchRecord, id: CompetitorId): number {
  const engine = targetEngine(match);
  return boardDecides(match) ? closedCount(engine, id, targetsOf(match)) : pointsOf(engine, id);
}

/** The marks, to be read. */
function targetBoard(match: MatchRecord, targets = targetsOf(match)): Markup {
  const [engine, ids] = [targetEngine(match), competitorIds(match)];
  const digits = Math.max(2, ...ids.map(id => String(pointsOf(engine, id)).length));
  const row = (label: string, cell: (id: CompetitorId) => Markup | number) => [label, ...ids.map(cell)];
  return table({
    label: 'TARGET BOARD',
    kind: `target-result ${boardDecides(match) ? 'board-decides' : ''}`,
    marks: html`style="--columns:${ids.length + 1};--digits:${digits}"`,
    relaid: true,
    head: ['Target', ...ids.map(id => personName(competitorLabel(match, id)))],
    rows: [
      ...targets.map(target => row(target, id => glyph(marksOn(engine, id, target)))),
      ...(match.scoringMode ? [row('Points', id => pointsOf(engine, id))] : []),
      row('Darts', id => dartsOf(match, id).length),
    ],
  });
}

/** A result that was written down, and not scored dart by dart, has no board. */
export const completedTargetBody = (match: MatchRecord, editable: boolean): Markup =>
  html`${match.engine && [targetBoard(match), targetRunningLog(match, editable)]}`;
