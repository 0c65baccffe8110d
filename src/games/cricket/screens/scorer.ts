/** The scorer of every game of the family: the competitors, the turn in progress, the board and its actions. */

import { flag, html, type Markup, nameMark, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf, state } from '../../../data/document';
import type { CompetitorId, MatchRecord, NightRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { canPrevious, canUndoDart } from '../../../domain/match/taking-back/turns';
import { atBull } from '../../../domain/match/throwing/bull-decider';
import { competitorIds, isTeamPlay } from '../../../domain/sides/sides';
import { t65DeciderPanel } from '../../../scorers/bull-decider';
import { endTurnLabel, t65HumanStats } from '../../../scorers/frame/classic';
import { digitsOf, nameLetters } from '../../../scorers/frame/player-cards';
import { standsInStrip } from '../../../scorers/frame/roster';
import { m13bSharedScorerShell } from '../../../scorers/frame/shell';
import { v25Tools } from '../../../scorers/frame/tools';
import { dartsOf, openDarts, pointsOf, targetEngine } from '../engine';
import { closedCount } from '../winning';
import { m13dTargetBoard } from './board/board';
import { type Competitor, dartsOfTurn, m13aCompetitors, m13aCurrent, toneOf } from './competitors';
import { m13dHistory, targetEventLabel, targetRunningLog } from './log';
import css from './scorer.css?inline';
import type { TargetVariantSpec } from './specs';
import { m13dIsSharedTargetMatch } from './variants';

// The inlined CSS is registered when the module loads, so importing the scorer is enough to have
// its styles.
styleSheet('vq-modernization-m13a-target-scorer', 'scorer', css);

/**
 * The total comes from the target list of the spec, so the text fits the board in play: a new
 * no-score standard game reads 0/7, a new Mickey game 0/9.
 */
const closedOf = (match: MatchRecord, id: CompetitorId, { targets }: TargetVariantSpec): string =>
  `${closedCount(targetEngine(match), id, targets)}/${targets.length}`;

/** What the game is won by. */
const figureOf = (match: MatchRecord, id: CompetitorId, spec: TargetVariantSpec): number | string =>
  match.scoringMode ? pointsOf(targetEngine(match), id) : closedOf(match, id, spec);

/**
 * Builds one card from the figure that decides the game and from the smaller counts. Darts and
 * closed targets are looked up by the competitor's id, which stands for a side in team play, so a
 * side's card covers all its members.
 */
function card(match: MatchRecord, competitor: Competitor, spec: TargetVariantSpec): Markup {
  const { id, label, members, team } = competitor;
  const current = m13aCurrent(match);
  // The comparison is with scoreId, not playerId: in team play the side is highlighted, while
  // playerId is kept for naming the member who throws.
  const active = id === current.scoreId;
  const names = members.map(nameOf);
  // A side without a name is called by its members already.
  const named = label !== names.join(' & ');
  // The member list and the CURRENT line appear for sides only, the latter just on the active
  // card. For a and b against c, the first card reads "a & b", then "a · b" and "CURRENT a"; its
  // label equals the joined names, so it does not get the class "named".
  return html`
    <article class="m13-competitor m15c-player-card ${toneOf(competitor)} ${active && 'active'}" data-m13-competitor="${id}" style="${nameLetters(label)}">
      <strong${nameMark(label)}>${label}</strong>
      <output class="card-score figure">${figureOf(match, id, spec)}</output>
      <small class="m13-caption visually-hidden">${match.scoringMode ? 'POINTS' : 'TARGETS CLOSED'}</small>
      <p class="m13-meta card-note">
        ${team && html`<span class="m13-members ${named && 'named'}" data-vq-no-translate>${names.join(' · ')}</span>`}
        ${team && active && html`<span class="m13-thrower">CURRENT ${personName(nameOf(current.playerId))}</span>`}
        <span class="m13-stat">DARTS ${dartsOf(match, id).length}</span>
        <span class="m13-stat">CLOSED ${closedOf(match, id, spec)}</span>
      </p>
    </article>`;
}

/**
 * Gives digitsOf the same figures that the cards print, so the digit style is worked out for the
 * whole group and not card by card. When the roster stands in a strip, the section also gets a
 * tabindex, which lets the keyboard focus it.
 */
export function m13dCompetitorCards(match: MatchRecord, spec: TargetVariantSpec): Markup {
  const ids = competitorIds(match);
  const strip = standsInStrip(ids.length);
  return html`
    <section class="m13-competitors ${isTeamPlay(match) && 'sides'} ${strip && 'roster-strip'}" aria-label="${spec.gameName} competitors"
      style="${digitsOf(ids.map(id => figureOf(match, id, spec)))}"${strip && html` tabindex="0"`}>
      ${m13aCompetitors(match).map(competitor => card(match, competitor, spec))}
    </section>`;
}

/**
 * Combines the number of darts thrown in the open turn with the recorded events of that turn.
 * After T20 and a miss, two darts are thrown: slots 1 and 2 are used, slot 3 is marked next, and
 * the heading reads DART 3 OF 3.
 */
export function m13dCurrentTurn(match: MatchRecord): Markup {
  const { playerId, competitorLabel, team } = m13aCurrent(match);
  const [thrown, darts] = [openDarts(match), dartsOfTurn(match)];
  const ready = thrown === DARTS_A_TURN;
  // A dart is placed by its own dartInTurn first, and by its position in the list when no event
  // carries that number. With neither, the slot shows a dash.
  const slot = (place: number) => {
    const dart = darts.find(({ dartInTurn }) => dartInTurn === place) ?? darts[place - 1];
    return html`
      <li class="${dart && 'used'} ${place === thrown + 1 && 'next'}">
        <small>DART ${place}</small>
        <strong>${dart ? targetEventLabel(match, dart) : '—'}</strong>
      </li>`;
  };
  // The cap matters once the turn is full: three darts thrown would otherwise announce DART 4 OF
  // 3. The status line holds a non-breaking space until then, so the live region stays in place
  // and its text changes when the third dart is recorded.
  return html`
    <section class="m13-current-turn" aria-label="Current turn">
      <header class="visually-hidden">
        <small>CURRENT TURN</small>
        <strong data-vq-no-translate>${nameOf(playerId)}</strong>
        <p>
          ${team && html`<span class="m13-side">${personName(competitorLabel)} · </span>`}
          <span>DART ${Math.min(DARTS_A_TURN, thrown + 1)} OF 3</span>
        </p>
      </header>
      <ol class="m13-darts">${[1, 2, 3].map(slot)}</ol>
      <p class="m13-turn-status ${ready && 'ready'}" role="status" aria-live="polite">${
        ready ? 'THREE DARTS RECORDED · NEXT PLAYER OR UNDO DART' : '\u00a0'
      }</p>
    </section>`;
}

/**
 * The label follows the darts thrown: none gives "3 MISSES / NEXT PLAYER", two give "FILL MISSES /
 * NEXT PLAYER", three give "NEXT PLAYER".
 */
const v6537CricketEndLabel = (match: MatchRecord): string => endTurnLabel(openDarts(match));

/** It is the main button once the turn is full. */
export const endTurnButton = (match: MatchRecord): Markup => html`
  <button type="button" id="target-end" class="${openDarts(match) === DARTS_A_TURN && 'primary'}"${flag('disabled', atBull(match))}>${v6537CricketEndLabel(match)}</button>`;

/**
 * Like the end-turn button, it is disabled while the match is at the Bull, where the decider panel
 * takes the throws.
 */
export const missButton = (match: MatchRecord): Markup =>
  html`<button type="button" id="target-miss"${flag('disabled', atBull(match))}>MISS</button>`;

/**
 * Going back a player and undoing a dart have separate conditions. In the middle of a player's
 * first turn a dart can be undone but there is no previous player; right after a turn has ended it
 * is the other way round.
 */
export const m13dActions = (match: MatchRecord, { key, gameName }: TargetVariantSpec): Markup => html`
  <section class="m13-actions" aria-label="${gameName} actions" data-vq39-actions>
    <button type="button" data-m13c-prev="${key}"${flag('disabled', !canPrevious(match))}>PREVIOUS PLAYER</button>
    <button type="button" id="target-undo"${flag('disabled', !canUndoDart(match))}>UNDO DART</button>
    ${missButton(match)}
    ${endTurnButton(match)}
  </section>`;

/** The drawer adds the selector of the active player by itself. */
const tools = (match: MatchRecord, { gameName, rulesText }: TargetVariantSpec): Markup => html`
  ${isTeamPlay(match) && t65HumanStats(match)}
  <details class="fold rules-box">
    <summary>${gameName} rules</summary>
    <p>${rulesText}</p>
  </details>
  <button type="button" class="danger" id="reset-match">RESET MATCH</button>
  <details class="fold rules-box" data-vq39-history open>
    <summary>Visit history</summary>
    ${m13dHistory(match)}
  </details>
  ${targetRunningLog(match)}`;

/** What the sheet cannot count for itself: the competitors, and their cards by the shape of the screen. */
function layoutOf(match: MatchRecord): string {
  // Five competitors outside the strip give two rows and ceil(5 / 2) = 3 columns; four give one
  // row of 4 columns. A strip keeps one row whatever the count.
  const count = competitorIds(match).length;
  const rows = count > 4 && !standsInStrip(count) ? 2 : 1;
  return `--competitors: ${count}; --card-rows: ${rows}; --card-columns: ${Math.ceil(count / rows)}; --side-columns: ${count > 3 ? 2 : 1}`;
}

/**
 * Joins the parts into the common shell: decider panel, cards, turn and board as the body, the
 * actions as the dock, rules and history as the tools. It returns plain text, not Markup, so that
 * callers can chain renderers with || and treat empty text as a refusal.
 */
export function m13dRenderSharedTargetScorer(
  night: NightRecord | null,
  match: MatchRecord,
  spec?: TargetVariantSpec,
): string {
  // The match is tested again here although the renderers test it first, so a direct call with
  // another match, or without a spec, also gets empty text.
  if (!spec || !m13dIsSharedTargetMatch(match)) return '';
  // Entries that do not apply are false and are filtered out before joining, otherwise the word
  // "false" would become a class. The statistics are hidden only when the setting is exactly
  // false; an undefined setting leaves them visible.
  const classes = [
    'm13-target-shell vq45-target vq39-fitted',
    spec.rootClass,
    isTeamPlay(match) && 'm13-team-target',
    state.settings.ui653ShowStats === false && 'hide-stats',
  ];
  const shell = m13bSharedScorerShell({
    classes: classes.filter(Boolean).join(' '),
    competitors: competitorIds(match).length,
    attrs: html`data-m13d-target-scorer="${spec.key}" style="${layoutOf(match)}"`,
    data: spec.shellData(night, match),
    body: html`
      ${t65DeciderPanel(match)}
      <div class="m13-workbench">
        ${m13dCompetitorCards(match, spec)}
        ${m13dCurrentTurn(match)}
        ${m13dTargetBoard(match, spec)}
      </div>`,
    tools: v25Tools(tools(match, spec)),
    dock: m13dActions(match, spec),
    bodyOwner: 'm13dRenderSharedTargetScorer',
  });
  return String(shell);
}
