/** A submitted score as the host reads it. It comes from another device, so nothing in it is taken for granted. */

import { isRecord, type JsonRecord, listOf, recordsIn } from '../../core/json';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import { perThreeDarts } from '../../domain/darts';
import { badge, fold, table } from '../../page/kit';
import type { ResultSubmission } from '../../sync/backend/answers';
import { saidTime, vqReceiptLabel } from '../labels';
import { m22CanonicalPlayerToLocal } from '../local-records';
import { competitorOf, rankingOf } from '../play/confirmation';

/**
 * Turns an id as the sending board uses it, of a player or a side, into a name to show.
 */
type Label = (key: unknown) => string;

/** No match has more legs or players; a page of all that somebody can send would stand still. */
const MOST_ROWS = 300;

/**
 * Anything that is no record becomes an empty one, so that a lookup in a malformed score gives
 * undefined instead of throwing.
 */
const part = (value: unknown): JsonRecord => (isRecord(value) ? value : {});
/**
 * Only null and undefined become a dash; a 0 is a figure and is shown.
 */
const shown = (value: unknown): string => String(value ?? '—');

function labelsOf(record: JsonRecord): Label {
  // The board's id leads over the participant map to the shared id, and from there to the local
  // player's name. Without an entry the id itself is shown.
  const player: Label = key => {
    const entry = recordsIn(record.vqParticipantMap).find(({ localPlayerId }) => localPlayerId === key);
    return entry ? nameOf(m22CanonicalPlayerToLocal(String(entry.canonicalPlayerId))) : String(key);
  };
  // Sides are tried before players. One without a name of its own is called after its members,
  // joined by a plus.
  return key => {
    if (!key) return 'Unavailable';
    const side = recordsIn(record.sides).find(({ id }) => id === key);
    return side ? String(side.displayName || listOf(side.playerIds).map(player).join(' + ')) : player(key);
  };
}

function legFigures(visits: JsonRecord[]): MarkupPart[] {
  // A missing or unreadable figure counts as 0, so that one bad visit does not spoil the sums.
  const values = (name: string) => visits.map(visit => Number(visit[name]) || 0);
  const sum = (name: string) => values(name).reduce((total, value) => total + value, 0);
  // Reduced step by step, since spreading hundreds of thousands of visits into `Math.max` can
  // exceed the limit on arguments. A best of 0 is shown as a dash.
  const most = (name: string) => values(name).reduce((best, value) => Math.max(best, value), 0) || '—';
  const darts = sum('darts');
  return [
    darts || '—',
    darts ? perThreeDarts(sum('pointsScored'), darts).toFixed(1) : '—',
    visits.filter(visit => !visit.bust && Number(visit.score) >= 100).length,
    most('score'),
    most('checkout'),
  ];
}

function legCard(record: JsonRecord, leg: JsonRecord, place: number, label: Label): Markup {
  const visits = recordsIn(leg.visits);
  const listed = listOf(record.playerIds ?? record.participantIds);
  // Players who appear only in the visits get a row too. Duplicates go before the cut, so 300,000
  // visits of one player make a single row. The cut also bounds the work, as each row goes through
  // all visits again.
  const players = [...new Set([...listed, ...visits.flatMap(visit => visit.playerId ?? [])])].slice(0, MOST_ROWS);
  const row = (id: unknown) => [personName(label(id)), ...legFigures(visits.filter(visit => visit.playerId === id))];
  const title = `Leg ${leg.number ?? place + 1}`;
  // For teams the side that started is named before the player who threw; an id that is missing
  // altogether reads 'Unavailable'.
  const starter = label(leg.starterSideId ?? leg.starterId ?? leg.starterPlayerId);
  const head = ['Player', 'Darts', '3DA', '100+', 'Best', 'Checkout'];
  return html`
    <article class="notice stack">
      <div class="section-head">
        <h4>${title}</h4>
        ${badge(`Winner: ${label(leg.winnerSideId ?? leg.winnerId)}`, 'good')}
      </div>
      <p class="note">Starter: ${starter}${Boolean(leg.decidedBy) && ` · ${leg.decidedBy}`}</p>
      ${players.length > 0 && table({ label: title, head, rows: players.map(row) })}
    </article>`;
}

export function vqLegReviewStats(record: JsonRecord, label: Label): MarkupPart {
  // Cut before any card is built, so legs beyond the limit cost nothing to draw. Without legs the
  // result is false, and the heading is left out as well.
  const legs = recordsIn(record.legs).slice(0, MOST_ROWS);
  return legs.length > 0 && html`<h3>Leg-by-leg</h3>${legs.map((leg, place) => legCard(record, leg, place, label))}`;
}

/** For a record that has not ranked its players itself. */
function plainRows(record: JsonRecord, winner: unknown): JsonRecord[] {
  const { remaining, points, players } = part(record.engine);
  const sides = recordsIn(record.sides).map(side => side.id);
  // Sides compete where there are any, otherwise the players. Only the winner's place is known, so
  // the others get a dash. The measurement is the first figure found, and a remaining 0 counts as
  // found.
  return (sides.length ? sides : listOf(record.playerIds)).map(String).map(key => ({
    participantId: key,
    position: key === winner ? 1 : null,
    measurement:
      part(remaining)[key] ??
      part(points)[key] ??
      part(part(players)[key]).score ??
      recordsIn(record.finalResults).find(row => row.playerId === key)?.total,
  }));
}

function scoreTable(record: JsonRecord, winner: unknown, label: Label): Markup {
  const result = part(record.result);
  const { basis = 'Recorded score', rows: ranked } = rankingOf(record);
  // The record's own ranking is preferred, then rows put together from its other fields. If
  // neither gives any, the host is told to check with the board.
  const rows = recordsIn(ranked).length ? recordsIn(ranked) : plainRows(record, winner);
  if (!rows.length) {
    return html`<p class="notice warning">Detailed ranking is unavailable in this older result. Verify the score with the board before accepting.</p>`;
  }
  const cells = (row: JsonRecord) => {
    const key = String(competitorOf(row));
    return [
      shown(row.position),
      personName(label(competitorOf(row))),
      shown(row.measurement),
      shown(part(result.legs)[key] ?? part(record.legWins)[key]),
      shown(part(result.sets)[key] ?? part(record.setWins)[key]),
    ];
  };
  const head = ['Place', 'Player / Side', String(basis), 'Legs', 'Sets'];
  return table({ label: 'Recorded score', kind: 'words', head, rows: rows.slice(0, MOST_ROWS).map(cells) });
}

type Payload = ResultSubmission['resultPayload'] | undefined;

/** Who won a record, by the fields that name the winner. */
function winnerOf(record: JsonRecord): unknown {
  const result = part(record.result);
  // A side comes before a player, and for each the summary before the record.
  return result.winnerSideKey ?? record.winnerSideId ?? result.winnerParticipantId ?? record.winnerId;
}

/**
 * A payload that is missing or malformed gives an empty record, whose winner then reads
 * 'Unavailable'.
 */
function read(payload: Payload) {
  const record = part(payload?.match ?? payload?.golf);
  return { record, winner: winnerOf(record), label: labelsOf(record) };
}

export function winnerLine(payload: Payload): Markup {
  const { winner, label } = read(payload);
  return html`<p class="venue-players">Winner: ${label(winner)}</p>`;
}

/** How a match of two ended, in the sets that were won, or the legs; no `score` where neither was counted. */
export function verdictOf(record: JsonRecord, label: Label): { line: string; score: string } | undefined {
  const [result, winner] = [part(record.result), winnerOf(record)];
  const sides = recordsIn(record.sides).map(side => side.id);
  const players = sides.length ? sides : listOf(record.playerIds ?? record.participantIds);
  // The first who is not the winner. This is the loser only if there are exactly two and the
  // winner is one of them, which the next line makes sure of.
  const loser = players.find(key => key !== winner);
  if (players.length !== 2 || !players.includes(winner)) return undefined;
  // A count found in neither place becomes NaN, which the search for a score below treats like 0.
  const counts = (ofResult: unknown, ofRecord: unknown) =>
    [winner, loser].map(key => Number(part(ofResult)[String(key)] ?? part(ofRecord)[String(key)]));
  const both = [counts(result.sets, record.setWins), counts(result.legs, record.legWins)];
  // Sets come first, and legs are used where the winner has no sets. Sets of 3 and 1 with legs of
  // 7 and 8 give '3–1'. With legs of 2 for the winner and none noted for the loser, the missing
  // count is written as 0: '2–0'.
  const score =
    both
      .find(([won]) => won)
      ?.map(count => count || 0)
      .join('–') ?? '';
  return { line: `${label(winner)} beat ${label(loser)}${score && ` ${score}`}`, score };
}

/** What most results are accepted for stands alone. What tells more is folded, unless one cannot do without. */
export function evidence({ resultPayload, approvalState, receivedAt }: ResultSubmission): Markup {
  const { record, winner, label } = read(resultPayload);
  // Undefined for a game of three, or if the winner is not among the players. The page then names
  // the winner alone.
  const verdict = verdictOf(record, label);
  const ruleVersion = part(record.result).ruleVersion ?? record.ruleVersion ?? 'Legacy result';
  const more = html`
    <div class="stack">
      <p class="note">Received ${receivedAt}<br>Rule version: ${String(ruleVersion)}</p>
      ${scoreTable(record, winner, label)}
      ${vqLegReviewStats(record, label)}
    </div>`;
  // The table starts open when the headline carries no score, either because there is no verdict
  // or because neither sets nor legs were counted. In those cases it is the place where the host
  // can read the figures.
  return html`
    <div>
      ${verdict ? html`<h3 class="venue-verdict">${verdict.line}</h3>` : winnerLine(resultPayload)}
      <p class="note"><strong>${vqReceiptLabel(approvalState)}</strong> · <span>Received ${saidTime(receivedAt)}</span></p>
    </div>
    ${fold('Recorded score', more, html`data-fold="evidence"${flag('open', !verdict?.score)}`)}`;
}
