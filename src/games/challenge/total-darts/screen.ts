/** The scorer of Total Darts, its log and its result. */

import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { TOTAL_DARTS_DISCIPLINES } from '../../../domain/games/tables';
import { fact, figures } from '../../../page/kit';
import { renderDartPad } from '../../../scorers/dart-pad';
import { classicScorer, v25Topbar } from '../../../scorers/frame/classic';
import { v25Tools } from '../../../scorers/frame/tools';
import { dartLog, HOW_TO_REWIND, joined } from '../screen/log';
import { action, dartStrip, nextPlayerButton, playerCards, resetButton, rulesBox } from '../screen/parts';
import { disciplineOf, totalDartsScores } from './disciplines';
import { isTotalDart, type TotalDart, type TotalDartsEngine, totalEngine, totalPhase, totalThrower } from './engine';
import css from './screen.css?inline';

// Runs once, when the module is loaded.
styleSheet('vq-total-darts', 'scorer', css);

/**
 * A part that does not apply comes out falsy: 0 points gives 0, not '0 points'. The note is added
 * for Halvers alone, because in 301 and 501 it would repeat BUST.
 */
export const totalDartsEventLabel = ({ label, points, discipline, bust, checkout, note }: TotalDart): string =>
  joined(
    label,
    points && `${points} ${discipline === 'cricket' ? 'marks' : 'points'}`,
    bust && 'BUST',
    checkout && 'CHECKOUT',
    discipline === 'halvers' && note,
  );

export function totalDartsRunningLog(match: MatchRecord, editable = true): Markup {
  // Turn ends and Bull awards are filtered out, and a match without an engine gives an empty list.
  // The place comes from the dart's own `phaseIndex`, since the match may be several disciplines
  // further on.
  const lines = (totalEngine(match)?.events ?? []).filter(isTotalDart).map(dart => ({
    id: dart.id,
    playerId: dart.playerId,
    place: `${TOTAL_DARTS_DISCIPLINES[dart.phaseIndex]?.[1] ?? dart.discipline} · Turn ${dart.turnNumber} · Dart ${dart.dartInTurn}`,
    label: totalDartsEventLabel(dart),
  }));
  const note = `Latest darts first. ${editable ? HOW_TO_REWIND : 'Reopen the game before making corrections.'}`;
  // Without the attribute name the lines get no control for correcting, which is what a log that
  // is not editable needs.
  return dartLog(match, lines, note, editable ? 'data-edit-total' : undefined);
}

function progress({ phaseIndex, disciplineResults }: TotalDartsEngine): Markup {
  const steps = TOTAL_DARTS_DISCIPLINES.map(([key, label], index) => {
    // Done is read from the recorded results and not from the position, so a discipline that is
    // waiting for its tie-break is not yet marked.
    const done = disciplineResults.some(result => result.key === key);
    return html`<li class="${index === phaseIndex && 'active'} ${done && 'done'}">${label}</li>`;
  });
  return html`<ol class="total-progress">${steps}</ol>`;
}

/**
 * Yields null when no tie is waiting, so nothing is drawn. The buttons carry the player's id,
 * which `totalDartsResolveTie` checks against the tied players.
 */
const tieBreak = ({ pendingTieIds, pendingTiePurpose }: TotalDartsEngine): MarkupPart =>
  pendingTieIds &&
  html`
    <section class="notice warning round-alert">
      <h3>${pendingTiePurpose === 'overall' ? 'OVERALL' : 'DISCIPLINE'} TIE · CLOSEST TO BULL</h3>
      <div class="button-row">
        ${pendingTieIds.map(id => html`<button type="button" class="primary" data-total-tie-winner="${id}">${nameOf(id)} won Bull</button>`)}
      </div>
    </section>`;

/**
 * Three wins of five are a majority that can no longer be overtaken.
 */
const RULES = 'Play five disciplines. First to three discipline wins takes the match; otherwise most disciplines wins.';

export function renderTotalDarts(night: NightRecord | null, match: MatchRecord): Markup {
  const engine = totalEngine(match);
  const { key, label } = totalPhase(engine);
  // The scores depend on the discipline being played: points left in 301 and 501, points in High
  // Score and Halvers, closed targets in Cricket.
  const [thrower, scores] = [totalThrower(match), totalDartsScores(match)];
  // 301 and 501 count down, so their figure is labelled as what is left.
  const standing = key === '301' || key === '501' ? 'REMAINING' : 'SCORE';
  // Three darts mark the turn as ready to be ended, but not while a tie waits, because NEXT PLAYER
  // is refused until the Bull winner is chosen.
  const ready = engine.dartsInTurn >= DARTS_A_TURN && !engine.pendingTieIds;
  return classicScorer({
    game: 'other',
    classes: `total-darts${ready ? ' turn-ready' : ''}`,
    competitors: match.playerIds.length,
    topbar: v25Topbar(
      'TOTAL DARTS',
      label,
      `${nameOf(thrower)} to throw · ${disciplineOf(match).aim(engine, thrower)}`,
      night,
    ),
    body: html`
      ${dartStrip(engine.currentTurn)}
      ${progress(engine)}
      <div class="total-body">
        <div class="total-standing">
          ${tieBreak(engine)}
          ${playerCards(match, id => ({
            value: engine.disciplineWins[id] ?? 0,
            detail: html`<span>${standing}</span> <b>${scores[id]}</b>`,
          }))}
        </div>
        <div class="challenge-pad">${renderDartPad('total', engine.ring)}</div>
      </div>`,
    tools: v25Tools([rulesBox('Total Darts', RULES), resetButton('Reset Total Darts'), totalDartsRunningLog(match)]),
    dock: [
      action('total-miss', 'MISS'),
      action('total-undo', 'UNDO', engine.events.length),
      nextPlayerButton('total-end', engine.dartsInTurn),
    ],
  });
}

export function totalDartsResult(match: MatchRecord, editable: boolean): Markup {
  // The defaults let a result be drawn for a match without an engine: no disciplines are listed
  // and each player gets 0 wins. The log below guards itself in the same way.
  const { disciplineResults = [], disciplineWins = {} } = totalEngine(match) ?? {};
  return html`
    <div class="disciplines">${disciplineResults.map(({ label, winnerId }) => fact(label, `${nameOf(winnerId)} won`))}</div>
    ${figures(match.playerIds.map(id => [html`${personName(nameOf(id))} · <span>discipline wins</span>`, disciplineWins[id] ?? 0]))}
    ${totalDartsRunningLog(match, editable)}`;
}
