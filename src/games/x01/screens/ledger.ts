/** The chalkboard: the latest visits, each of which can be corrected by a tap. */
import { html, type Markup, nameMark } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { competitorIds, getSideForPlayer, t65SideOf, t641IsTeamX01, t641SideLabel } from '../../../domain/sides/sides';
import { type X01Visit, x01Engine } from '../engine';
import { toneOf } from './cards';

/**
 * Merges these optional fields into the engine's own visit type, so old records can be read here
 * without a cast.
 */
declare module '../engine' {
  interface X01Visit {
    /** Recorded by older versions; else the round is counted. */
    roundNumber?: number;
    visitRound?: number;
    round?: number;
  }
}

/**
 * One visit made ready for drawing, with gaps already filled; a dash replaces a score that was not
 * recorded.
 */
interface LedgerRow {
  visit: X01Visit;
  owner: CompetitorId;
  leg: number;
  round: number;
  before: number | '—';
  after: number | '—';
  score: number;
  darts: number;
}

/**
 * In a team match a visit without a sideId is assigned through its player, and falls to the
 * player's own id if no side is found.
 */
const ownerOf = (match: MatchRecord, { sideId, playerId }: X01Visit): CompetitorId =>
  t641IsTeamX01(match) ? (sideId ?? getSideForPlayer(match, playerId)?.id ?? playerId) : playerId;

/**
 * Takes the first value above 0 in this order, so a recorded 0 is treated like a missing one.
 */
const recordedRound = ({ roundNumber, visitRound, round }: X01Visit) =>
  [roundNumber, visitRound, round].find(value => Number(value) > 0);

/** Every visit of the match, in order, with the round it was thrown in. */
function m12LedgerRows(match: MatchRecord): LedgerRow[] {
  // Counts visits per leg and owner, which relies on the visits being in the order thrown. A
  // competitor's third visit in leg 2 becomes round 3, and each new leg starts again at 1.
  const counts = new Map<string, number>();
  return x01Engine(match).visits.map(visit => {
    const owner = ownerOf(match, visit);
    const leg = Math.max(1, visit.legNumber || 1);
    const counted = (counts.get(`${leg} ${owner}`) ?? 0) + 1;
    counts.set(`${leg} ${owner}`, counted);
    // `??` keeps a real 0. A bust below shows this same value as its result, because the score
    // goes back to what it was.
    const before = visit.remainingBefore ?? '—';
    return {
      visit,
      owner,
      leg,
      round: recordedRound(visit) ?? counted,
      before,
      after: visit.bust ? before : (visit.remainingAfter ?? '—'),
      score: visit.score ?? visit.pointsScored,
      darts: Math.max(1, visit.darts ?? 3),
    };
  });
}

/**
 * A bust still shows the points thrown, without the plus sign, since they were not taken off.
 */
const resultOf = ({ visit, score }: LedgerRow) => (visit.bust ? `BUST · ${score}` : `+${score}`);
const dartCount = ({ darts }: LedgerRow) => `${darts} ${darts === 1 ? 'DART' : 'DARTS'}`;

/**
 * `thrower` is empty when players score for themselves; both mentions of who is throwing are then
 * left out.
 */
function chalk(row: LedgerRow, label: string, thrower: string): Markup {
  const { visit, round, leg, before, after } = row;
  const [result, by] = [resultOf(row), thrower && ` · ${thrower} throwing`];
  return html`
    <button type="button" class="m12-visit" data-edit-xvisit="${visit.id}"
      title="Round ${round} · Leg ${leg} · ${label}${by} · ${before} → ${after} · ${result}">
      <span>R${round} · L${leg}</span>
      ${thrower && html`<span>${thrower} THROWING</span>`}
      <span class="figure"><s>${before}</s> → <b>${after}</b></span>
      <span class="figure">${result}</span>
      <span>EDIT</span> <span>${dartCount(row)}</span>
    </button>`;
}

const LANE_LENGTH = 8;

function lane(match: MatchRecord, rows: LedgerRow[], id: CompetitorId, index: number): Markup {
  const side = t641IsTeamX01(match) ? t65SideOf(match, id) : null;
  const label = side ? t641SideLabel(side) : nameOf(id);
  // Cutting to the latest eight happens after the rounds were counted, so the ninth visit of a leg
  // still reads R9. The oldest of the eight stays on top.
  const own = rows.filter(row => row.owner === id).slice(-LANE_LENGTH);
  return html`
    <div class="m12-lane ${toneOf(index)}">
      <h4${nameMark(label)}>${label}</h4>
      ${side && html`<p data-vq-no-translate>${side.playerIds.map(nameOf).join(' · ')}</p>`}
      ${own.map(row => chalk(row, label, side ? nameOf(row.visit.playerId) : ''))}
      ${!own.length && html`<p>No visits yet</p>`}
    </div>`;
}

export function m12RecentVisits(match: MatchRecord): Markup {
  // Worked out once for the whole match and shared by the lanes, each of which picks its own rows.
  const rows = m12LedgerRows(match);
  return html`
    <section class="m12-recent-visits" aria-label="Recent visits">
      <h3>RECENT VISITS</h3>
      <p>chalkboard · grouped by competitor · tap to correct</p>
      ${competitorIds(match).map((id, index) => lane(match, rows, id, index))}
    </section>`;
}
