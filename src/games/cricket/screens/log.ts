/** Recorded darts in words: one dart, the running log, and each competitor's latest visits. */

import { flag, html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { dartsOf, type TargetEvent, targetEngine, throwerOf, variantOf } from '../engine';
import { type Competitor, competitorLabel, m13aCompetitors, toneOf } from './competitors';

const RING_LETTERS: Record<number, string> = { 2: 'D', 3: 'T' };
/**
 * A dart without a multiplier counts as a single, and any multiplier other than 2 or 3 also falls
 * back to S. Multiplier 3 on target 20 gives T20.
 */
const cricketHit = ({ multiplier = 1, target }: TargetEvent) => `${RING_LETTERS[multiplier] ?? 'S'}${target}`;

/**
 * SB and DB already hold their ring, so putting it in front again would give DDB.
 */
export const hitName = ({ ring = 'S', number = '' }: Pick<TargetEvent, 'ring' | 'number'>): string =>
  number === 'SB' || number === 'DB' ? number : `${ring}${number}`;

export function targetEventLabel(match: MatchRecord, event: TargetEvent): string {
  // Must come first: a miss has no target or credit worth naming, and the lines below would print
  // one.
  if (event.miss) return 'Miss';
  const variant = variantOf(match);
  // Awards of zero points are dropped, so only competitors who really received points are named.
  const given = Object.entries(event.pointAwards ?? {}).filter(([, points]) => points);
  // In Cut-throat the points go to others, so each receiver is named, as in T20 · +60 TO and the
  // label. A dart that gave nothing away falls through to the common wording.
  if (variant === 'cutthroat' && given.length) {
    const awards = given.map(([id, points]) => `+${points} TO ${competitorLabel(match, id)}`);
    return [cricketHit(event), ...awards].join(' · ');
  }
  const scored = event.points ? ` · +${event.points} pts` : '';
  if (variant !== 'tactics' && variant !== 'mickey') return cricketHit(event) + scored;
  // In these two games the dart and the target it counts for can differ, so both are shown: a
  // treble 19 credited to the band reads T19 → T. A dart without a credit says so.
  const credit = event.creditTarget ? ` → ${event.creditTarget}` : ' · no credit';
  return hitName(event) + credit + scored + (event.overkill ? ' · OVERKILL' : '');
}

const NO_DARTS = html`<p class="note">No darts recorded.</p>`;

function logEntry(match: MatchRecord, dart: TargetEvent, number: number, editable: boolean): Markup {
  const facts = html`
    <span>Dart ${number}</span>
    <span class="figure">${targetEventLabel(match, dart)}</span>
    <span>${editable ? 'Edit' : 'Saved'}</span>`;
  return editable
    ? html`<button type="button" class="log-entry" data-edit-target-event="${dart.id}">${facts}</button>`
    : html`<div class="log-entry">${facts}</div>`;
}

function playerLog(match: MatchRecord, playerId: PlayerId, editable: boolean): Markup {
  const darts = targetEngine(match)?.events.filter(dart => dart.playerId === playerId) ?? [];
  // Numbered before it is reversed, so the newest dart stands on top with the highest number, and
  // a dart keeps its number as more are added.
  const entries = darts.map((dart, index) => logEntry(match, dart, index + 1, editable)).reverse();
  // Only the player now throwing has an open fold. The status is tested first, so a completed
  // match is never asked for its thrower.
  return html`
    <details class="fold"${flag('open', match.status !== 'completed' && throwerOf(match).playerId === playerId)}>
      <summary>${personName(nameOf(playerId))} <span>${darts.length} ${darts.length === 1 ? 'dart' : 'darts'}</span></summary>
      ${entries.length ? entries : NO_DARTS}
    </details>`;
}

export const targetRunningLog = (match: MatchRecord, editable = true): Markup => html`
  <section class="running-log score-history">
    <h3>Running dart log</h3>
    <p class="note">Latest darts are shown first. ${
      editable ? 'Tap any dart to inspect it or correct it.' : 'Reopen the game before changing a dart.'
    }</p>
    ${match.playerIds.map(id => playerLog(match, id, editable))}
  </section>`;

export interface Visit {
  turn: number;
  playerId: PlayerId;
  darts: TargetEvent[];
}

/** One competitor's darts as visits, oldest first. Sides number every turn; a player's visits are counted here. */
export function visitsOf(darts: readonly TargetEvent[]): Visit[] {
  const visits: Visit[] = [];
  // The latest visit counted here, kept apart from those that bring their own turn number. The
  // next count goes on from it.
  let counted: Visit | undefined;
  // push returns the new length, so one less is the index of the visit just added.
  const begin = (turn: number, { playerId }: TargetEvent) => visits[visits.push({ turn, playerId, darts: [] }) - 1]!;
  for (const dart of darts) {
    const { turnNumber, playerId, dartInTurn } = dart;
    if (turnNumber) {
      // Turn and player must both agree, so two members of a side never share a visit even under
      // the same number.
      const visit = visits.findLast(({ turn, playerId: thrower }) => turn === turnNumber && thrower === playerId);
      (visit ?? begin(turnNumber, dart)).darts.push(dart);
    } else {
      // A visit goes on only for the same player, after the first dart of a turn, and while it has
      // room. Darts placed 1, 2, 3, 1 give a visit of three as turn 1 and a new one as turn 2. A
      // dart without a place counts as a first dart and opens a new visit.
      const goesOn = counted?.playerId === playerId && (dartInTurn ?? 1) > 1 && counted.darts.length < DARTS_A_TURN;
      if (!counted || !goesOn) counted = begin((counted?.turn ?? 0) + 1, dart);
      counted.darts.push(dart);
    }
  }
  return visits;
}

const MOST_VISITS = 8;
/**
 * Reversed before it is cut, so the newest visits remain: of turns 1 to 12 it keeps 12 down to 5.
 * Within a visit the darts stay in the order thrown.
 */
const m13dHistoryGroups = (darts: readonly TargetEvent[]): Visit[] => visitsOf(darts).reverse().slice(0, MOST_VISITS);

/**
 * The thrower is named only for a side, since the heading of a single player's lane already says
 * who it is.
 */
const visitRow = (match: MatchRecord, { turn, playerId, darts }: Visit, team: boolean): Markup => html`
  <div class="m13-visit">
    <p class="note">
      <span>R${turn}${team && ` · ${nameOf(playerId)}`}</span>
      <span>${darts.length}/3</span>
    </p>
    ${darts.map(
      dart => html`<button type="button" data-edit-target-event="${dart.id}">${targetEventLabel(match, dart)}</button>`,
    )}
  </div>`;

function lane(match: MatchRecord, competitor: Competitor): Markup {
  // The heading counts all darts of the competitor, including those in visits too old to be listed
  // below it.
  const darts = dartsOf(match, competitor.id);
  return html`
    <section class="m13-lane ${toneOf(competitor)}">
      <h4>${personName(competitor.label)} <span class="note">${darts.length} ${darts.length === 1 ? 'DART' : 'DARTS'}</span></h4>
      ${darts.length ? m13dHistoryGroups(darts).map(visit => visitRow(match, visit, competitor.team)) : NO_DARTS}
    </section>`;
}

export const m13dHistory = (match: MatchRecord): Markup => html`
  <section class="m13-history" aria-label="Recent visits">
    <h3>RECENT VISITS</h3>
    <p class="note">Tap a dart to correct</p>
    ${m13aCompetitors(match).map(competitor => lane(match, competitor))}
  </section>`;
