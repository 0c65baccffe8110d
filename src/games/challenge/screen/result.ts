/** What is shown of a practice or party game that is over. */
import { html, type Markup, personName } from '../../../core/markup';
import type { MatchRecord } from '../../../data/records';
import { competitorIds, isTeamPlay } from '../../../domain/sides/sides';
import { table } from '../../../page/kit';
import { resultParts } from '../../../scorers/match-end/body';
import { challengeEngine, competitorName } from '../engine';
import { challengeRunningLog } from './log';
import { shownScore } from './summary';

function body(match: MatchRecord, editable: boolean): Markup {
  // A result that was written down has no darts to show.
  if (!match.engine) return html``;
  const rows = competitorIds(match).flatMap(id => {
    const own = challengeEngine(match).player?.[id];
    return own ? [[personName(competitorName(match, id)), shownScore(match, own), own.darts, own.turns]] : [];
  });
  const head = [isTeamPlay(match) ? 'Team' : 'Player', 'Score', 'Darts', 'Turns'];
  return html`${table({ label: 'Scores', head, rows })}${challengeRunningLog(match, editable)}`;
}

for (const family of ['half-it-custom', 'half-it', 'challenge'] as const) resultParts[family] = { body };
