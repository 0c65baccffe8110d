/** What is shown of a practice or party game that is over. */
import { html, type Markup, personName } from '../../../core/markup';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { competitorIds, isTeamPlay } from '../../../domain/sides/sides';
import { resultParts } from '../../../match-end/body';
import { fold, table } from '../../../page/kit';
import { challengeEngine, competitorName } from '../engine';
import { challengeRunningLog } from './log';
import { shownScore } from './summary';

function body(match: MatchRecord, editable: boolean): Markup {
  // A result that was written down has no darts to show.
  if (!match.engine) return html``;
  const ids = competitorIds(match);
  const rows = ids.flatMap(id => {
    const own = challengeEngine(match).player?.[id];
    return own ? [[personName(competitorName(match, id)), shownScore(match, own), own.darts, own.turns]] : [];
  });
  const head = [isTeamPlay(match) ? 'Team' : 'Player', 'Score', 'Darts', 'Turns'];
  const scores = table({ label: 'Scores', head, rows, kind: ids.length > 2 ? '' : 'turned', relaid: true });
  // Of more than two, the score stands beside each name already.
  return html`${editable && ids.length > 2 ? fold('Scores', scores) : scores}${challengeRunningLog(match, editable)}`;
}

const score = (match: MatchRecord, id: CompetitorId): number => {
  const own = challengeEngine(match).player?.[id];
  return own ? shownScore(match, own) : 0;
};

const decider = (match: MatchRecord): string | false =>
  match.challengeGame === 'party-shanghai' &&
  competitorIds(match).some(id => challengeEngine(match).player?.[id]?.shanghais) &&
  'SHANGHAI · instant win';

for (const family of ['half-it-custom', 'half-it', 'challenge'] as const) {
  resultParts[family] = { body, score, decider };
}
