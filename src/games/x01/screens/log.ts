/** The running log: every visit of the match, from which one is chosen to be corrected. */
import { flag, html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { CompetitorId, MatchRecord, PlayerId } from '../../../data/records';
import { competitorIds, isTeamPlay, t65SideOf, t641SideLabel } from '../../../domain/sides/sides';
import { cardGrid, listRow } from '../../../page/kit';
import { type X01Visit, x01Engine } from '../engine';
import { x01StatsForMatch } from '../history/stats';
import { scorerOf, throwerOf } from '../turn';

/**
 * Keyed by the segment name a visit stores. `resultOf` falls back to the stored text itself when a
 * segment has no entry here.
 */
const FINISH_NAMES: Record<string, string> = { OUT: 'straight out', DOUBLE: 'double out', MASTER: 'master out' };

/**
 * The tests run from the special to the plain: a bust is settled first, so a finish segment on a
 * busted visit has no effect. Then a finish segment marks a checkout, and what is left is an
 * ordinary visit, such as `501 → 441`.
 */
function resultOf(visit: X01Visit): string {
  const { bust, sideId } = visit;
  // The oldest visits do not say what was left.
  const [remainingBefore, remainingAfter] = [visit.remainingBefore ?? '—', visit.remainingAfter ?? '—'];
  if (bust) return `BUST · ${remainingBefore} stays`;
  // `||` and not `??`, so that an empty `finishSegment` also gives way to `finishDouble`. Either
  // field being filled is what makes the visit a checkout; the remaining score is not consulted.
  const segment = visit.finishSegment || visit.finishDouble;
  if (!segment) return `${remainingBefore} → ${remainingAfter}`;
  // A visit thrown for a side leaves out the way of finishing. One without a side adds it, for
  // example `Checkout double out · 40 → 0`.
  return sideId
    ? `Checkout ${remainingBefore} → 0`
    : `Checkout ${FINISH_NAMES[segment] ?? segment} · ${remainingBefore} → 0`;
}

/**
 * Both forms carry the same facts. Only the editable one is a button with the visit's id in
 * `data-edit-xvisit`; the other is a plain block that offers nothing to press.
 */
function entry(visit: X01Visit, number: number, editable: boolean): Markup {
  const { playerId, sideId, legNumber, score } = visit;
  // Members of a side share one group, so their entries name the thrower in place of the visit
  // number. A single player's entries need no name, because the group's heading has it.
  const place = sideId ? `${nameOf(playerId)} · Leg ${legNumber}` : `Leg ${legNumber} · Visit ${number}`;
  const facts = html`<span>${place}</span> <span class="figure">${score} · ${resultOf(visit)}</span> <span>${editable ? 'Edit' : 'Saved'}</span>`;
  return editable
    ? html`<button type="button" class="log-entry" data-edit-xvisit="${visit.id}">${facts}</button>`
    : html`<div class="log-entry">${facts}</div>`;
}

/**
 * One fold for one competitor. `id` is compared with what `scorerOf` returns, so it has to be an
 * id from `competitorIds`, which stands for a side in team play and for a player otherwise.
 */
function group(match: MatchRecord, id: CompetitorId, editable: boolean, line?: (id: CompetitorId) => string): Markup {
  // A result that came from elsewhere has no engine.
  const visits = (x01Engine(match)?.visits ?? []).filter(visit => scorerOf(visit) === id);
  // The engine is tested first, so `throwerOf` is not asked about a match that has none. The fold
  // starts open just for the competitor whose turn it is, and stays shut once the match is
  // completed.
  const throws = match.engine && scorerOf(throwerOf(match)) === id;
  const team = isTeamPlay(match);
  const label = team ? t641SideLabel(t65SideOf(match, id)) : nameOf(id);
  const count = `${visits.length} ${visits.length === 1 && !team ? 'visit' : 'visits'}`;
  // Numbers are given before the order is turned round, so the first visit keeps number 1 although
  // the latest stands on top: three visits read 3, 2, 1. `reverse` works on the array that `map`
  // has just made, not on the engine's visits.
  const entries = visits.map((visit, index) => entry(visit, index + 1, editable)).reverse();
  return html`
    <details class="fold"${flag('open', throws && match.status !== 'completed')}>
      <summary>${personName(label)} <span>${count}</span></summary>
      ${line && html`<p class="note">${line(id)}</p>`}
      ${entries.length ? entries : html`<p class="note">No visits recorded.</p>`}
    </details>`;
}

function noteOf(match: MatchRecord, editable: boolean): string {
  if (isTeamPlay(match)) {
    return 'Shared score belongs to the Team; every recorded visit remains attached to the actual human Player.';
  }
  return `Latest entries are shown first. ${
    editable ? 'Tap an entry to check it or correct it.' : 'Reopen the game before changing an entry.'
  }`;
}

/** `line` sums up what each of them has thrown. */
export const x01RunningLog = (match: MatchRecord, editable = true, line?: (id: CompetitorId) => string): Markup => html`
  <section class="running-log score-history">
    <h3>Running scores</h3>
    <p class="note">${noteOf(match, editable)}</p>
    ${competitorIds(match).map(id => group(match, id, editable, line))}
  </section>`;

/** A tile for each player of the match: the name above a line of figures. */
export const playerTiles = (match: MatchRecord, line: (id: PlayerId) => string): Markup =>
  cardGrid(
    match.playerIds.map(id => listRow({ title: personName(nameOf(id)), note: line(id) })),
    'match-tiles',
  );

/** A team match that is over: the sides' legs, what each of their members has thrown, and the log. */
export function t641TeamCompletedBody(match: MatchRecord, editable = true): Markup {
  // The engine's count of legs comes first and the stored `legWins` stands in when there is no
  // engine or no such count. With neither, each tile falls back to 0 legs.
  const legs = x01Engine(match)?.sideLegWins ?? match.legWins;
  const sides = (match.sides ?? []).map(side =>
    listRow({ title: personName(t641SideLabel(side)), trail: html`<strong>${legs?.[side.id] ?? 0} legs</strong>` }),
  );
  // Figures are asked for by player and not by side, so the members of a team are told apart here
  // even though they share one score.
  const thrown = (id: PlayerId) => {
    const { darts, scores180, highestCheckout } = x01StatsForMatch(match, id);
    return `${darts} darts · ${scores180}×180 · high CO ${highestCheckout}`;
  };
  return html`
    ${cardGrid(sides, 'match-tiles')}
    <details class="fold">
      <summary>Human throwing statistics</summary>
      ${playerTiles(match, thrown)}
    </details>
    ${x01RunningLog(match, editable)}`;
}
