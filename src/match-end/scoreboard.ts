/** Who won and by how much, as television shows it: two face one another; of more, the winner leads the others. */
import { onToggle } from '../core/controls';
import { html, type Markup, type MarkupPart, personName } from '../core/markup';
import type { CompetitorId, MatchRecord } from '../data/records';
import { tiedForFirst, vqPlacementRows } from '../domain/match/result/ranking';
import { wonAtBull } from '../domain/match/throwing/bull-decider';
import { hfFormatForMatch, isSingleLeg } from '../domain/match-format';
import { competitorIds, isTeamPlay, isX01 } from '../domain/sides/sides';
import { lettersOf, longestWord } from '../page/kit';
import { competitorName, partsOf, placeLabel } from './body';

interface Score {
  counts: 'legs' | 'sets' | 'score' | 'win';
  of: Record<CompetitorId, number>;
}

const winnerOf = (match: MatchRecord): CompetitorId => (isTeamPlay(match) ? match.winnerSideId : match.winnerId) ?? '';

/** Legs or sets; of a single leg what it was played for, or the win itself where that was equal. */
function scoreOf(match: MatchRecord): Score {
  const ids = competitorIds(match);
  const each = (figure: (id: CompetitorId) => number) => Object.fromEntries(ids.map(id => [id, figure(id)]));
  const { mode } = hfFormatForMatch(match);
  const wins = mode === 'sets' ? match.setWins : match.legWins;
  if (mode !== 'off' && !isSingleLeg(match) && ids.some(id => wins?.[id])) {
    return { counts: mode, of: each(id => wins?.[id] ?? 0) };
  }
  const { score } = partsOf(match) ?? {};
  const scores = score && match.engine ? each(id => score(match, id)) : {};
  const tied = Array.isArray(match.challengeTies) && match.challengeTies.length > 1;
  const differ = new Set(Object.values(scores)).size > 1;
  if (tied || differ) return { counts: 'score', of: scores };
  // Of more than two with the same figure, the name of the winner says it all.
  if (ids.length !== 2) return { counts: 'score', of: ids.length > 2 ? {} : scores };
  return { counts: 'win', of: each(id => Number(id === winnerOf(match))) };
}

/** One of the two, or the winner of more. The sheet takes the size of the text from the longest of `beside`. */
export const sidePanel = (
  text: string,
  figure: number | string | undefined,
  won: boolean,
  beside: readonly string[] = [text],
): Markup => html`
  <div class="match-side ${won && 'won'}" style="--letters:${Math.max(...beside.map(lettersOf))};--word:${longestWord(...beside)}">
    <p class="${won && 'match-winner'}">${won ? text : personName(text)}</p>
    ${figure !== undefined && html`<div class="side-score"><strong class="figure">${figure}</strong></div>`}
  </div>`;

function panel(match: MatchRecord, id: CompetitorId, { of }: Score): Markup {
  const textOf = (each: CompetitorId) => `${competitorName(match, each)}${each === winnerOf(match) ? ' won' : ''}`;
  const won = id === winnerOf(match);
  // The winner's name is as large as it can be, and no other larger.
  return sidePanel(textOf(id), of[id], won, won ? undefined : competitorIds(match).map(textOf));
}

/** Whoever came after the winner, where no table of the game has their name beside their score. */
function others(match: MatchRecord, { counts, of }: Score): MarkupPart {
  const places = vqPlacementRows(match);
  if (!places.length && (counts === 'score' || isX01(match))) return false;
  const rows: [id: CompetitorId, place: string][] = places.length
    ? places.map(row => [row.id, placeLabel(row)])
    : competitorIds(match).map(id => [id, '']);
  const others = rows.filter(([id]) => id !== winnerOf(match));
  return html`
    <ol class="runners-up" style="--rows:${others.length}">${others.map(
      ([id, place]) => html`
        <li>
          ${place && html`<small>${place}</small>`}
          <span class="name" style="--letters:${lettersOf(competitorName(match, id))}">${personName(competitorName(match, id))}</span>
          ${id in of && html`<strong class="figure">${of[id]}</strong>`}
        </li>`,
    )}</ol>`;
}

/** The score alone may speak for somebody else. Below a tied score the tie tells it. */
function deciderNote(match: MatchRecord): MarkupPart {
  if (tiedForFirst(match).length) return false;
  const decider = wonAtBull(match) ? 'Decided at the Bull' : isSingleLeg(match) && partsOf(match)?.decider?.(match);
  return decider && html`<p class="note decided-by">${decider}</p>`;
}

/** The score, and with it all that the match has to tell. */
export function matchResult(match: MatchRecord, content: MarkupPart): Markup {
  const ids = competitorIds(match);
  const score = scoreOf(match);
  const two = ids.length === 2;
  // What has to stand on one line: the sheet takes its sizes from that.
  const large = two ? ids : [winnerOf(match)];
  const figures = large.map(id => String(score.of[id] ?? ''));
  const digits = Math.max(1, ...figures.map(figure => figure.length));
  const board = two
    ? ids.map(id => panel(match, id, score))
    : html`<div class="match-lead">${panel(match, winnerOf(match), score)}${ids.length > 2 && others(match, score)}</div>`;
  return html`
    <div class="match-result ${two ? 'duel' : 'field'} ${isTeamPlay(match) && 'sides'} counts-${score.counts}" data-match-result style="--digits:${digits}">
      ${board}
      ${deciderNote(match)}
      ${content}
    </div>`;
}

// The visits of a name open below it, where the page may end or a bar may lie.
onToggle('data-match-result', (_mark, _result, { target }) => {
  const fold = target as HTMLDetailsElement;
  if (fold.open) fold.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
});
