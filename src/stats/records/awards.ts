/** The cards of those who lead. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { Id, PlayerId } from '../../data/records';
import { longestWord } from '../../page/kit';
import { v27Avatar } from '../../page/pictures/avatar';
import { playerOf } from '../../setup/draft/players';
import { golfRowsForRecords } from '../figures/golf';
import { aggregateLeague } from '../figures/league';
import { ALL } from '../figures/scopes';
import { bigFigure, type ValueFormat } from '../parts';
import { leaderResult, type RecordResult } from './best';
import {
  ACTIVITY_HONOURS,
  type Award,
  CRICKET_HONOURS,
  GOLF_HONOURS,
  GOLF_LEADERS,
  LEAGUE_LEADERS,
  X01_HONOURS,
} from './catalogue';
import { vqRecordPref } from './choices';
import { v32HonourRows } from './honour-rows';

/**
 * Turns lists of awards, and the rows they are measured on, into cards. `cards` drops the awards
 * whose kind of record is switched off, ranks the rows for the rest with `leaderResult`, and hands
 * each result to `awardCard`, which prints the value and names the holders. An award without a
 * leader becomes empty markup, so a whole group may come out with no text, which a caller can
 * test.
 */
type AwardKind = 'league' | 'golf' | 'performance';

/** All holders are named; only so many are pictured. */
const MOST_FACES = 3;

function holders(ids: PlayerId[]): Markup {
  // `longestWord` gets each name on its own, before they are joined, and its result goes to the
  // stylesheet as `--word`. Two names are joined with a dot, three or more with commas; the
  // pictures stop at three, so with five holders two have a name only.
  return html`
    <div class="award-holders" style="--word:${longestWord(...ids.map(nameOf))}">
      <span class="award-faces" aria-hidden="true">${ids.slice(0, MOST_FACES).map(id => v27Avatar(playerOf(id), 'small'))}</span>
      <strong>${personName(ids.map(nameOf).join(ids.length > 2 ? ', ' : ' · '))}</strong>
    </div>`;
}

function awardCard(
  title: string,
  result: RecordResult | null,
  format: ValueFormat,
  note = '',
  kind: AwardKind = 'league',
  honour = false,
): Markup {
  if (!result) return html``;
  // Only a single holder gets this label; two or more read 'Shared award', golf or not.
  const alone = kind === 'golf' ? 'Golf honour' : 'Record leader';
  return html`
    <article class="award-card ${kind}${honour && ' performance-honour'}">
      <div class="eyebrow">${result.playerIds.length > 1 ? 'Shared award' : alone}</div>
      <h3>${title}</h3>
      ${bigFigure(result.value, format)}
      ${holders(result.playerIds)}
      ${note && html`<p class="note small-print">${note}</p>`}
    </article>`;
}

const cards = <Row extends { playerId: PlayerId }>(
  awards: Award<Row>[],
  rows: Row[],
  kind: AwardKind,
  honour = false,
): MarkupPart =>
  awards
    .filter(({ shownWith }) => !shownWith || vqRecordPref(shownWith))
    .map(award => {
      // An award without `direction` or `eligible` passes undefined, so the defaults of
      // `leaderResult` apply: the highest wins, and only a value above 0 competes.
      const result = leaderResult(rows, award.field, award.direction, award.eligible);
      return awardCard(award.title, result, award, award.note, kind, honour);
    });

/** An empty text when nobody leads. */
export const leaderAwards = (season: string, source: Id): Markup =>
  html`${[
    cards(LEAGUE_LEADERS, aggregateLeague(season, ALL, ALL, source), 'league'),
    cards(GOLF_LEADERS, golfRowsForRecords(season, source), 'golf'),
  ]}`;

/** An empty text when no honour has a holder. */
export function v32PerformanceAwards(season: string, source: Id): Markup {
  const { x01, cricket, activity, golf } = v32HonourRows(season, source);
  return html`${[
    cards(X01_HONOURS, x01, 'performance', true),
    cards(CRICKET_HONOURS, cricket, 'performance', true),
    cards(ACTIVITY_HONOURS, activity, 'performance', true),
    cards(GOLF_HONOURS, golf, 'golf', true),
  ]}`;
}
