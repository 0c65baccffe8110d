/** The best single performances, each with its holders and their days. */
import { fmtDate } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { Id } from '../../data/records';
import { badge, card, table } from '../../page/kit';
import { golfRecordCandidates } from '../figures/golf';
import { bigFigure, type ValueFormat } from '../parts';
import { bestPerformance, type RecordResult } from './best';
import { RECORD_BOOK } from './catalogue';
import { vqRecordPref } from './choices';
import {
  type ChallengeRecordGroup,
  challengeRecordGroups,
  type Performance,
  x01RecordCandidates,
} from './performances';

/**
 * Builds two tables of record holders. `recordBook` pools the X01 and golf candidates, picks out
 * those of each record's metric and lets `bestPerformance` find the best with all who share it.
 * `challengeRecords` does the same per practice or party game, whose groups arrive already sorted.
 * Both print holders through `recordHolderMarkup`, where a null result means that nobody has set
 * the record.
 */
type Held = RecordResult<Performance> | null;

function recordHolderMarkup(result: Held): Markup {
  if (!result) return html`<span class="note">No record yet</span>`;
  // Keyed by day and player: someone who reaches the same best twice on one day is named once, but
  // on two days twice, with each date.
  const distinct = new Map(result.leaders.map(held => [`${held.date} ${held.playerId}`, held]));
  return html`${[...distinct.values()].map(
    ({ playerId, date }) => html`
      <div class="record-holder">
        <strong>${personName(nameOf(playerId))}</strong>${date && html`<span> · </span><small class="note">${fmtDate(date)}</small>`}
      </div>`,
  )}`;
}

/** The cells of one record. */
const recordRow = (label: string, result: Held, format: ValueFormat, rule: string): MarkupPart[] => [
  label,
  result ? bigFigure(result.value, format) : '—',
  recordHolderMarkup(result),
  html`<small class="note">${rule}</small>`,
];

export function recordBook(season: string, source: Id): Markup {
  const candidates = [...x01RecordCandidates(season, source), ...golfRecordCandidates(season, source)];
  const rows = RECORD_BOOK.filter(({ key }) => vqRecordPref(key)).map(record => {
    // A record without candidates keeps its row: `bestPerformance` gives null, and the cells show
    // a dash and 'No record yet'. Only a switched-off key removes the row.
    const ofMetric = candidates.filter(({ metric }) => metric === record.metric);
    return recordRow(record.label, bestPerformance(ofMetric, record.direction), record, record.rule);
  });
  return card(
    { title: 'Record book', aside: badge('BEST SINGLE PERFORMANCE') },
    rows.length
      ? table({ label: 'Record book', kind: 'record-table', head: ['Record', 'Result', 'Holder', 'Rule'], rows })
      : html`<p class="note">All Record book categories are hidden in Settings.</p>`,
  );
}

function challengeRow({ label, performances, sessions }: ChallengeRecordGroup): MarkupPart[] {
  // The highest wins in each game. A best of 0 is still a result and is printed, since `??` gives
  // way to the dash only for a missing one.
  const best = bestPerformance(performances);
  return [label, html`<span class="big-figure">${best?.value ?? '—'}</span>`, recordHolderMarkup(best), sessions];
}

export function challengeRecords(season: string, source: Id): MarkupPart {
  // When this kind is switched off the matches are not even walked; no groups, for either reason,
  // means no card.
  const groups = vqRecordPref('practiceParty') ? challengeRecordGroups(season, source) : [];
  if (!groups.length) return null;
  const title = 'Practice & Party records';
  const head = ['Game', 'Best recorded result', 'Holder', 'Recorded player sessions'];
  return card(
    { title, aside: badge('GAME-SPECIFIC') },
    html`
      ${table({ label: title, kind: 'record-table', head, rows: groups.map(challengeRow) })}
      <p class="note small-print">These values remain separated by game because a score from one Practice or Party format is not comparable with another.</p>`,
  );
}
