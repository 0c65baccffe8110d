/** The classic Cricket screen, for records without a saved board or of a variant that this version does not know. */

import { flag, html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { cricketVariantLabel } from '../../../domain/games/labels/match';
import { getMatchSides, isTeamPlay, t65SideLabel } from '../../../domain/sides/sides';
import { t65DeciderPanel } from '../../../scorers/bull-decider';
import {
  classicScorer,
  progressLine,
  t65HumanStats,
  t65SideHeader,
  v25DartStrip,
  v25TargetTools,
  v25Topbar,
} from '../../../scorers/frame/classic';
import { v25Tools } from '../../../scorers/frame/tools';
import {
  marksOn,
  openDarts,
  pointsOf,
  type Target,
  type TargetEvent,
  targetEngine,
  targetsOf,
  variantOf,
} from '../engine';
import { isSlop } from '../rules';
import { roundLimitOf } from '../winning';
import { cricketHit, hitsOn, numbersDownTo, RING_WORDS, tacticsHit } from './board/hits';
import { glyph, vqTargetDisabledAttrs, vqTargetRowClass } from './board/rows';
import css from './classic.css?inline';
import { type Competitor, currentRound, dartsOfTurn, m13aCompetitors, m13aCurrent } from './competitors';
import { targetEventLabel, targetRunningLog } from './log';
import { endTurnButton, missButton } from './scorer';

styleSheet('vq-classic-cricket', 'scorer', css);

const isTactics = (match: MatchRecord) => variantOf(match) === 'tactics';

function boardRow(match: MatchRecord, target: Target, competitors: readonly Competitor[]): Markup {
  // The marks are those of the other boards, so a tap here carries the same attribute as a tap
  // there. Tactics names the dart, because one dart may fit several targets; every other variant
  // names the row and the multiplier.
  const mark = isTactics(match) ? tacticsHit : cricketHit;
  // A band row gets no buttons, since hitsOn returns nothing for D and T. Its marks are still
  // shown in the cells.
  const buttons = hitsOn(target).map(
    hit =>
      html`<button type="button" ${mark(target, hit)} aria-label="${RING_WORDS[hit.ring]} ${target}"${vqTargetDisabledAttrs(match, target)}>${hit.ring}</button>`,
  );
  // Only team cells get a spoken label, made of the side, the target and the word marks.
  const cell = ({ id, label, team }: Competitor) =>
    html`<td${team && html` aria-label="${label} ${target} marks"`}>${glyph(marksOn(targetEngine(match), id, target))}</td>`;
  return html`
    <tr class="${vqTargetRowClass(match, target)}">
      <th scope="row"><strong>${target}</strong>${buttons}</th>
      ${competitors.map(cell)}
    </tr>`;
}

/**
 * Read by the index of a competitor, 0 for TEAM A and 1 for TEAM B, and only when the board is a
 * scorecard. The order must therefore follow that of m13aCompetitors.
 */
const SIDE_CAPTIONS = ['TEAM A', 'TEAM B'];

/** Two sides have a scorecard, except in Tactics. */
function board(match: MatchRecord): Markup {
  const competitors = m13aCompetitors(match);
  // This one flag decides the captions over the columns, the capital headings, the label of the
  // table and whether the points row may be muted. Teams in Tactics get the plain table.
  const scorecard = isTeamPlay(match) && !isTactics(match);
  // The active column is found by the id that scores, not by the player who throws. In team play
  // that is the side, so its column stays active whichever member is at the board.
  const head = ({ id, index, label }: Competitor) => html`
    <th scope="col" class="${id === m13aCurrent(match).scoreId && 'active'}">
      ${scorecard && html`<small>${SIDE_CAPTIONS[index]}</small>`}
      ${personName(label)}
    </th>`;
  // The number of competitors goes to the style sheet as a custom property. The points row is
  // muted only when the match keeps no score and the board is no scorecard; its figures are
  // printed in either case.
  return html`
    <table class="cricket-grid" style="--ui6512-entities: ${competitors.length}"${scorecard && html` aria-label="Cricket Teams scorecard"`}>
      <thead>
        <tr><th scope="col">${scorecard ? 'TARGET / HIT' : 'Target / hit'}</th>${competitors.map(head)}</tr>
      </thead>
      <tbody>
        ${targetsOf(match).map(target => boardRow(match, target, competitors))}
        <tr class="cricket-points ${!match.scoringMode && !scorecard && 'muted'}">
          <th scope="row">${scorecard ? 'POINTS' : 'Points'}</th>
          ${competitors.map(({ id }) => html`<td>${pointsOf(targetEngine(match), id)}</td>`)}
        </tr>
      </tbody>
    </table>`;
}

function slopPanel(match: MatchRecord): MarkupPart {
  // Outside Slop mode there is nothing to add, and null leaves the place under the board empty.
  if (!isTactics(match) || !isSlop(match)) return null;
  // Gives twenty buttons for a ring, from 20 down to 1, first the doubles and then the trebles.
  // They write the Tactics attribute themselves, as in T|7, because these numbers need not have a
  // row from which hitsOn could build a hit.
  const ringButtons = (ring: string) =>
    numbersDownTo(1).map(
      number => html`<button type="button" data-v45-tactics-hit="${ring}|${number}">${ring}${number}</button>`,
    );
  return html`
    <details class="cricket-slop">
      <summary>Other Double / Treble numbers · Slop mode</summary>
      <div>${['D', 'T'].map(ringButtons)}</div>
    </details>`;
}

/** For those who hear the page; for all others the top bar and the strip say it. */
function v6536ThrowerMarkup(match: MatchRecord): Markup {
  // A full turn is a state of its own: with three darts open the text changes from TO THROW to
  // CHECK / UNDO / NEXT. The test uses DARTS_A_TURN, but the 3 in the text below is written out,
  // so the two must be changed together.
  const ready = openDarts(match) === DARTS_A_TURN;
  return html`
    <p class="v6536-thrower visually-hidden ${ready && 'ready'}" role="status">
      <strong>${personName(nameOf(m13aCurrent(match).playerId))}</strong>
      <span>${ready ? 'CHECK / UNDO / NEXT' : 'TO THROW'}</span>
      <small>${openDarts(match)} / 3 darts</small>
    </p>`;
}

const MOST_RECENT = 6;

function v6536TargetRecent(match: MatchRecord): Markup {
  // The events also hold the ends of turns, which are no darts and must not take up one of the six
  // places. The filter makes a new array, so the reversing below leaves the saved order alone.
  const darts = targetEngine(match).events.filter(event => event.kind !== 'end-turn');
  const button = (dart: TargetEvent) =>
    html`<button type="button" data-edit-target-event="${dart.id}">${nameOf(dart.playerId)} · ${targetEventLabel(match, dart)}</button>`;
  // Newest first: of nine darts the buttons show 9, 8, 7, 6, 5 and 4. The invitation to tap
  // appears only when there is a dart to tap.
  return html`
    <div class="v6536-recent">
      <small>${darts.length ? 'Recent · tap to correct' : 'Recent'}</small>
      <div>
        ${darts.length ? darts.slice(-MOST_RECENT).reverse().map(button) : html`<p class="note">No darts recorded</p>`}
      </div>
    </div>`;
}

/**
 * Single players get the spoken thrower line and the recent darts here. In team play sidesRail
 * takes this place and shows the headers of the sides instead.
 */
const playersRail = (match: MatchRecord): Markup => html`
  ${t65DeciderPanel(match)}
  <p class="cricket-mode">
    <strong>${cricketVariantLabel(match)}</strong>
    <span class="note">Tap S / D / T beside the target hit${isTactics(match) && ' · ambiguous Tactics darts ask where to credit'}</span>
  </p>
  ${v6536ThrowerMarkup(match)}
  ${v6536TargetRecent(match)}`;

const sidesRail = (match: MatchRecord): Markup => html`
  ${t65DeciderPanel(match)}
  <div class="t65-side-strip">${getMatchSides(match).map(side => t65SideHeader(match, side))}</div>`;

/**
 * The team counterpart of v25TargetTools. The log is asked for as not editable, so its entries are
 * plain blocks without the attribute that opens a correction.
 */
const sidesTools = (match: MatchRecord): Markup =>
  v25Tools(html`
    ${getMatchSides(match).map(
      side => html`
        <p class="option-side">
          <strong>${personName(t65SideLabel(side))}</strong>
          <span data-vq-no-translate>${side.playerIds.map(nameOf).join(' · ')}</span>
        </p>`,
    )}
    ${t65HumanStats(match)}
    <button type="button" class="danger" id="reset-match">Reset Match</button>
    ${targetRunningLog(match, false)}`);

export function classicCricket(night: NightRecord | null, match: MatchRecord): Markup {
  const { playerId, competitorLabel, team } = m13aCurrent(match);
  // A limit of 0 means that there is none. The same limit goes to currentRound and to
  // progressLine, so the round shown cannot pass the last one: round 21 under a limit of 20 reads
  // as 20.
  const [label, limit, thrown] = [cricketVariantLabel(match), roundLimitOf(match), openDarts(match)];
  const title = label.toUpperCase() + (team ? ' · TEAMS / DOUBLES' : '');
  // In team play the side stands before the player. For a single player competitorLabel is empty,
  // and the separator has to go with it.
  const thrower = `${team ? `${competitorLabel} · ` : ''}${nameOf(playerId)} to throw`;
  // These labels are narrowed to the current thrower and scorer, while thrown is the plain count
  // of open darts, so the strip gets the two separately.
  const darts = dartsOfTurn(match).map(dart => targetEventLabel(match, dart));
  // The team flag picks the classes, the rail and the tools together. Undo is disabled when the
  // stack is empty, and also when the match has no engine.
  return classicScorer({
    game: 'cricket',
    classes: team ? 'v25-cricket t65-team-target' : 'v25-cricket',
    topbar: v25Topbar(title, progressLine(match, currentRound(match, limit), limit), thrower, night),
    body: html`
      ${v25DartStrip(darts, thrown, thrown)}
      <div class="v25-target-body">
        <div class="cricket-rail">${team ? sidesRail(match) : playersRail(match)}</div>
        <div class="cricket-board">${board(match)}${slopPanel(match)}</div>
      </div>`,
    tools: team ? sidesTools(match) : v25TargetTools(match, label),
    dock: html`
      ${missButton(match)}
      <button type="button" id="target-undo"${flag('disabled', !match.engine?.undoStack.length)}>UNDO</button>
      ${endTurnButton(match)}`,
  });
}
