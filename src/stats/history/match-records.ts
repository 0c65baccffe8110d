/** The matches of a night, each to be opened down to its legs, and a leg down to its visits. */

import { counted } from '../../competition/night/labels';
import { listOf } from '../../core/json';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchLeg, MatchRecord, NightRecord } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { matchFormat, matchTitle } from '../../domain/games/labels/match';
import { wonAtBull } from '../../domain/match/throwing/bull-decider';
import { isX01, opponentsOf, t65SideOf, t641SideLabel } from '../../domain/sides/sides';
import type { X01Visit } from '../../games/x01/engine';
import { x01StatsForMatch } from '../../games/x01/history/stats';
import { enteredResult, hfWinnerName } from '../../match-end/body';
import { vq65Text } from '../../page/bilingual';
import { badge, cardGrid, fold, table } from '../../page/kit';
import { screensOf } from '../../scorers/family-screens';
import { dartLegs, x01Visits } from '../figures/throwing';

/**
 * Draws a night's matches as folds within folds: the match, its legs, then what was thrown.
 * `matchRecords` picks the matches and `vantorMatchCard` draws each, with a table of figures if it
 * is X01 with an engine. `vantorLegs` then parts the ways: X01 visits become rows here, while
 * other games use the log of their own scorer's screen. Where legs are folded, `legFold` writes
 * the title from the stored leg. Nothing here changes the records.
 */
function x01VantorStats(match: MatchRecord) {
  // The empty list has two effects in `vantorMatchCard`: no table is drawn, and the match starts
  // folded.
  if (!isX01(match) || !match.engine) return [];
  return match.playerIds.map(id => {
    const { points, darts, scores100, scores140, scores180, highestCheckout } = x01StatsForMatch(match, id);
    // Busts and the other players' visits count as 0. With visits of 60, a bust of 100 and 45, the
    // best is 60.
    const scores = x01Visits(match).map(visit => (visit.playerId === id && !visit.bust && visit.score) || 0);
    return {
      name: nameOf(id),
      darts,
      average: perThreeDarts(points, darts),
      scores100,
      scores140,
      scores180,
      best: Math.max(0, ...scores),
      checkout: highestCheckout,
    };
  });
}

/**
 * The cells follow the order of `head`, so a new column must be added in both places. A best visit
 * or checkout of 0 is shown as a dash.
 */
const x01Table = (lines: ReturnType<typeof x01VantorStats>) =>
  table({
    label: 'Match statistics',
    head: ['Player', '3DA', 'Darts', '100+', '140+', '180', 'Best', 'Checkout'],
    rows: lines.map(line => [
      personName(line.name),
      html`<strong>${line.average.toFixed(1)}</strong>`,
      line.darts,
      line.scores100,
      line.scores140,
      line.scores180,
      line.best || '—',
      line.checkout || '—',
    ]),
  });

/** In a scorer the same words give the visit's score, and their row says so. */
const visitNumber = (number: number) => vq65Text(`Visit ${number}`, `第 ${number} 轮`);

function visitRow({ playerId, bust, score, remainingBefore, remainingAfter }: X01Visit, place: number): Markup {
  // A bust gives the points back, so a visit from 40 reads '40 → 40'. A visit without a stored
  // remainder ends in a dash.
  const after = bust ? remainingBefore : (remainingAfter ?? '—');
  // `place` counts from 0 through all visits of the leg, whoever threw them. With two players
  // taking turns, the second player's first visit is therefore Visit 2.
  return html`
    <li>
      ${personName(nameOf(playerId))}
      <span class="note">${visitNumber(place + 1)}</span>
      <strong class="figure${bust && ' is-bust'}">${bust ? 'BUST' : score}</strong>
      ${Number.isFinite(remainingBefore) && html`<span class="figure note">${remainingBefore} → ${after}</span>`}
    </li>`;
}

declare module '../../data/records' {
  interface MatchLeg {
    /** What older records call `number`. */
    legNumber?: number;
  }
}

/**
 * A leg with neither field gives NaN, which equals nothing: `storedLeg` can't find it, and
 * `x01Legs` drops it.
 */
const numberOf = (leg: MatchLeg) => Number(leg.number ?? leg.legNumber);
const storedLeg = (match: MatchRecord, number: number) => match.legs?.find(leg => numberOf(leg) === number);

function legFold(match: MatchRecord, number: number, count: string, content: MarkupPart): Markup {
  // May be undefined when only the engine knows the leg. The title then has just the number and
  // the count.
  const leg = storedLeg(match, number);
  const { winnerId, winnerSideId } = leg ?? {};
  // A winning side goes before a winning player, so a team's leg is credited to the team. Without
  // either, the title names no winner.
  const winner = winnerSideId ? t641SideLabel(t65SideOf(match, winnerSideId)) : winnerId && nameOf(winnerId);
  const title = html`
    <span><span>Leg ${number}</span> <span class="note">${winner && `${winner} won · `}${leg?.decidedBy === 'bull' && 'Decided at the Bull · '}${count}</span></span>
    <small class="note">VIEW VISITS</small>`;
  return html`<div class="leg-record">${fold(title, content)}</div>`;
}

function x01Leg(match: MatchRecord, number: number): Markup {
  // The leg's own visits come first. If it has none, they are picked from the engine's list by leg
  // number.
  const stored = listOf<X01Visit>(storedLeg(match, number)?.visits);
  const visits = stored.length ? stored : x01Visits(match).filter(visit => visit.legNumber === number);
  const rows = visits.length
    ? html`<ol class="visit-rows">${visits.map(visitRow)}</ol>`
    : html`<p class="note">No visits recorded.</p>`;
  return legFold(match, number, counted(visits.length, 'saved visit'), rows);
}

function x01Legs(match: MatchRecord): MarkupPart {
  // Leg numbers are taken from both places, since either may know a leg that the other lacks.
  // Stored legs 1 and 2 with engine visits in 1, 2 and 3 give 1, 2, 3.
  const named = [...(match.legs ?? []).map(numberOf), ...x01Visits(match).map(visit => visit.legNumber)];
  // The set keeps each number once, and the filter drops NaN and 0. The comparison is numeric
  // because a plain sort would put 10 before 2.
  const numbers = [...new Set(named)].filter(Boolean).sort((a, b) => a - b);
  return numbers.length ? numbers.map(number => x01Leg(match, number)) : html`<p class="note">No saved leg visits.</p>`;
}

/** The engine's log holds only the last leg, so the log of an earlier one is drawn from what the leg has kept. */
function dartLogs(match: MatchRecord): MarkupPart {
  // The screen is chosen by the real match, while `shown` may be a copy that holds another leg's
  // events. A match without a screen gets no log.
  const logOf = (shown: MatchRecord) => screensOf(match)?.log(shown, false);
  const legs = dartLegs(match);
  // A single leg needs no fold of its own. Without an engine there is nothing to lend the earlier
  // legs, so the match is passed on as it is.
  if (legs.length < 2 || !match.engine) return logOf(match);
  return legs.map(({ number, events }) => {
    // An event without a kind counts as a dart. Other kinds stay in the log but out of the count.
    const darts = events.filter(({ kind = 'dart' }) => kind === 'dart').length;
    // Match and engine are both copied before the events are swapped; assigning to the engine
    // itself would overwrite the saved log of the last leg. All else in the copy still comes from
    // the engine as it stands.
    return legFold(match, number, counted(darts, 'dart'), logOf({ ...match, engine: { ...match.engine!, events } }));
  });
}

export const vantorLegs = (match: MatchRecord): Markup => html`${isX01(match) ? x01Legs(match) : dartLogs(match)}`;

/**
 * An entered result takes the place of the legs, which are drawn only if `enteredResult` gives
 * null or undefined. The note about the Bull is kept to games other than X01, whose leg titles
 * carry it instead.
 */
export function vantorMatchCard(match: MatchRecord): Markup {
  const lines = x01VantorStats(match);
  return html`
    <details class="fold match-record"${flag('open', lines.length)}>
      <summary>
        <span class="match-record-title">
          <span>
            Stage ${match.stage || '—'} · ${personName(opponentsOf(match))}
            <small class="note">${[matchTitle(match), matchFormat(match)].filter(Boolean).join(' · ')}</small>
          </span>
          ${match.status === 'completed' ? badge(`${hfWinnerName(match)} won`, 'good') : badge(match.status)}
        </span>
      </summary>
      ${lines.length > 0 && x01Table(lines)}
      ${!isX01(match) && wonAtBull(match) && html`<p class="note">Decided at the Bull</p>`}
      ${enteredResult(match) ?? vantorLegs(match)}
    </details>`;
}

/** `unfolded`: the night is still open, and its log is what somebody came for. */
export function matchRecords(night: NightRecord, unfolded: boolean): Markup {
  // A completed match stays in even without an engine, as when its result was set by hand. One
  // still being played is listed as soon as it has an engine.
  const matches = night.matches.filter(match => match.engine || match.status === 'completed');
  return fold(
    'Match records',
    html`
      <div class="eyebrow">Vantor Log</div>
      <p class="note">Open a match to inspect saved scoring evidence and visits.</p>
      ${
        matches.length
          ? cardGrid(matches.map(vantorMatchCard), 'match-records')
          : html`<p class="note">No recorded match evidence.</p>`
      }`,
    flag('open', unfolded),
  );
}
