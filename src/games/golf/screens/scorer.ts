/** The live scorer: the hole, the golfers, the darts of the one who throws, and the pad. */

import { flag, html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { GolfGame, PlayerId } from '../../../data/records';
import { m15dFormatLabel } from '../../../domain/games/labels/match';
import { hfFormatForMatch } from '../../../domain/match-format';
import { vq65Text } from '../../../page/bilingual';
import { legProgress } from '../../../scorers/frame/pause';
import { cardSizes, nameLetters } from '../../../scorers/frame/player-cards';
import { standsInStrip } from '../../../scorers/frame/roster';
import { m13bSharedScorerShell } from '../../../scorers/frame/shell';
import { v25Tools } from '../../../scorers/frame/tools';
import { golfAvailableCompletionDarts, isLastRegularHole } from '../play';
import { currentGolfPlayer, type GolfDart, golfPlayerDarts, golfResult } from '../record';
import { golfHoleLabel, golfTargetLabel, v44GolfFormatInfo } from '../rules/courses';
import { golfHoleScoreFromDarts, golfTotals } from '../rules/scoring';
import { golfRunningLog } from './history';
import { v44GolfBoardInput } from './pad';
import { scorecardSection, scorecardToggle } from './panel';
import { v35GolfScorecard } from './scorecards';

/**
 * Says which dart is due and the golfer's total so far. The number is the first that
 * golfAvailableCompletionDarts still offers, so a skipped dart is not offered again: with only a
 * second dart entered it says "DART 3 / 3".
 */
function throwLine(game: GolfGame): string {
  if (game.roundComplete) return 'HOLE SAVED';
  // With no dart left to offer, the line stays at 3.
  const [next = 3] = golfAvailableCompletionDarts(game);
  return `DART ${next} / 3 · TOTAL ${golfTotals(game, currentGolfPlayer(game)).total}`;
}

const box = (kind: string, label: string, value: MarkupPart) =>
  html`<div class="${kind}"><dt>${label}</dt><dd>${value}</dd></div>`;

/**
 * Four facts about the turn as a description list. Player and target carry the visually-hidden
 * class, which leaves them to screen readers, while hole and throw are drawn.
 */
const context = (game: GolfGame): Markup => html`
  <dl class="golf-context">
    ${box('visually-hidden', 'CURRENT PLAYER', personName(nameOf(currentGolfPlayer(game))))}
    ${box('golf-hole', 'CURRENT HOLE', golfHoleLabel(game.currentHoleKey))}
    ${box('visually-hidden', 'TARGET / COURSE', `${golfTargetLabel(game)} · ${v44GolfFormatInfo(game).label}`)}
    ${box('golf-throw', 'CURRENT THROW', throwLine(game))}
  </dl>`;

/**
 * One golfer's card, which is also the button to choose that golfer; data-golf-player carries the
 * id, as the names in the scorecard do.
 */
function golferCard(game: GolfGame, id: PlayerId, current: boolean): Markup {
  // Asked without a hole, golfResult answers for the current one.
  const saved = Boolean(golfResult(game, id));
  // A saved hole comes before being current, so a golfer who is both reads "HOLE SAVED".
  const status = saved ? 'HOLE SAVED' : current ? 'CURRENT PLAYER' : vq65Text('AVAILABLE', '待投镖');
  // The leading spaces separate these class names from the one before them. The active mark goes
  // once the round is complete, while the saved mark stays.
  const marks = [current && !game.roundComplete && ' active', saved && ' saved'];
  return html`
    <button type="button" class="m15c-player-card${marks}" data-golf-player="${id}" style="${nameLetters(nameOf(id))}">
      <small class="card-note">${status}</small>
      <strong>${personName(nameOf(id))}</strong>
      <span class="card-score"><span class="visually-hidden">TOTAL</span> <span class="figure">${golfTotals(game, id).total}</span></span>
    </button>`;
}

/**
 * Draws a card for each golfer of the current turn order, not for each participant, so anyone
 * outside that order has none.
 */
function golfPlayers(game: GolfGame, current = currentGolfPlayer(game)): Markup {
  const order = game.currentTurnOrder ?? [];
  // The sizes come from all totals together and are set on the section, so the cards share them.
  const sizes = cardSizes(order.map(id => golfTotals(game, id).total));
  return html`
    <section class="player-cards m15c-golf-players${standsInStrip(order.length) && ' roster-strip'}" aria-label="Players" style="${sizes}">
      ${order.map(id => golferCard(game, id, id === current))}
    </section>`;
}

/**
 * One of the three places for darts. An empty place is plain text, and a filled one is a button
 * that opens its dart for editing by id.
 */
function slot(dart: GolfDart | undefined, place: number): Markup {
  if (!dart) return html`<div class="golf-slot"><strong>—</strong> <small>Dart ${place}</small></div>`;
  const { id, label, waterHazard, adjustedScore } = dart;
  // The hazard is tested first, so a wall reads "WATER +1" whatever its adjusted score. Without a
  // finite score the dart is a miss; Number.isFinite also turns down null and undefined.
  const result = waterHazard ? 'WATER +1' : Number.isFinite(adjustedScore) ? `RESULT ${adjustedScore}` : 'MISS';
  return html`
    <button type="button" class="golf-slot" data-edit-golf-dart="${id}">
      <strong>${label}</strong>
      <small>${result}</small>
    </button>`;
}

/**
 * Previews what the darts so far would score, or asks for one when there is no score yet. A single
 * wall gives "HOLE SCORE 6 · BEST DART 5 · WATER +1", which is 5 and 1 for the hazard.
 */
function liveScore(darts: readonly GolfDart[]): string {
  const score = golfHoleScoreFromDarts(darts);
  if (!score) return 'Tap where the dart landed.';
  const water = score.waterHazardPenalties ? ` · WATER +${score.waterHazardPenalties}` : '';
  return `HOLE SCORE ${score.finalHoleScore} · BEST DART ${score.bestDartScore}${water}`;
}

/**
 * The controls while the hole is still being thrown: slots, preview, pad and actions, all for the
 * current golfer.
 */
function openHole(game: GolfGame): Markup {
  const darts = golfPlayerDarts(game, currentGolfPlayer(game));
  // Stopping, undoing and resetting all act on thrown darts, so the three buttons share this and
  // stay disabled until there is one.
  const needsDart = flag('disabled', !darts.length);
  return html`
    <div class="golf-slots">${[1, 2, 3].map(place => slot(darts[place - 1], place))}</div>
    <p class="golf-live-score${!darts.length && ' note'}" role="status">${liveScore(darts)}</p>
    ${v44GolfBoardInput(game)}
    <div class="m15c-golf-actions">
      <button type="button" class="primary" id="golf-stop"${needsDart}>STOP &amp; SAVE</button>
      <button type="button" id="golf-undo"${needsDart}>UNDO</button>
      <button type="button" id="golf-reset"${needsDart}>RESET PLAYER</button>
      ${scorecardToggle(game)}
    </div>`;
}

/**
 * Replaces openHole once the round is complete, showing each golfer's score and the way on. The
 * undo button has the same id in both, which works because golfBody draws only one of them.
 */
function completeHole(game: GolfGame): Markup {
  // A separator for the text alone: the scores are laid out apart, but read aloud they become "a ·
  // 6 · b · 1".
  const dot = html`<span class="visually-hidden"> · </span>`;
  const scores = game.currentTurnOrder.map(
    (id, place) =>
      html`${place > 0 && dot}<span class="golf-hole-score">${personName(nameOf(id))}${dot}<b>${golfResult(game, id)?.finalHoleScore ?? '—'}</b></span>`,
  );
  // The style is told how many rows of four the scores need, so five golfers give 2.
  return html`
    <div class="notice golf-hole-complete" role="status" style="--golfers: ${scores.length}; --rows: ${Math.ceil(scores.length / 4)}">
      <strong>HOLE COMPLETE</strong>
      <p>${scores}</p>
    </div>
    <div class="m15c-golf-actions">
      <button type="button" id="golf-undo">UNDO LAST DART</button>
      <button type="button" class="primary" id="golf-advance">${isLastRegularHole(game) ? 'FINISH / PLAYOFF' : 'NEXT HOLE'}</button>
      ${scorecardToggle(game)}
    </div>`;
}

/**
 * The order here is the order on screen. The flag roundComplete alone picks the lower half, so it
 * has to be set and cleared together with the saved results.
 */
const golfBody = (game: GolfGame): Markup => html`
  ${context(game)}
  ${golfPlayers(game)}
  ${game.roundComplete ? completeHole(game) : openHole(game)}
  ${scorecardSection(game)}`;

export const golfRecords = (game: GolfGame): Markup => html`${golfRunningLog(game, true)}${v35GolfScorecard(game)}`;

/**
 * Deleting names its game in data-golf-id, while the reset button carries no id. The log and the
 * card follow below the buttons.
 */
const golfTools = (game: GolfGame): Markup => html`
  <div class="button-row">
    <button type="button" id="reset-golf-game">RESET GOLF</button>
    <button type="button" class="danger" id="delete-golf" data-golf-id="${game.id}">DELETE GAME</button>
  </div>
  ${golfRecords(game)}`;

/**
 * Hands the Golf parts to the frame shared by the scorers. The labels come together as "LEG 1 ·
 * SINGLE LEG · Back 9 · Hole 10". A game linked to a league night is labelled LEAGUE, any other
 * CASUAL.
 */
export const golfShell = (game: GolfGame): Markup =>
  m13bSharedScorerShell({
    classes: 'm15c-golf-scorer v47-golf-live',
    competitors: game.currentTurnOrder?.length,
    attrs: html`data-m15c-scorer="golf"`,
    data: {
      gameName: 'DARTS GOLF',
      contextLabel: `${game.leagueNightId ? 'LEAGUE' : 'CASUAL'} · INDIVIDUAL`,
      progressLabel: legProgress(game),
      formatLabel: m15dFormatLabel(hfFormatForMatch(game)),
      secondaryText: `${v44GolfFormatInfo(game).label} · ${golfHoleLabel(game.currentHoleKey)}`,
    },
    body: golfBody(game),
    tools: v25Tools(golfTools(game)),
    bodyOwner: 'golfBody',
  });
