/** The scorer of Half It for players who throw for themselves. */

import { flag, html, type Markup, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { m15dFormatLabel } from '../../../domain/games/labels/match';
import { isPaused } from '../../../domain/match/lifecycle';
import { atBull } from '../../../domain/match/throwing/bull-decider';
import { hfFormatForMatch } from '../../../domain/match-format';
import { playedIn } from '../../../domain/open-play';
import { t65DeciderPanel } from '../../../scorers/bull-decider';
import { legProgress, transitionShell } from '../../../scorers/frame/pause';
import { cardSizes, nameLetters } from '../../../scorers/frame/player-cards';
import { standsInStrip } from '../../../scorers/frame/roster';
import { m13bSharedScorerShell } from '../../../scorers/frame/shell';
import { v25Tools } from '../../../scorers/frame/tools';
import { challengeEngine, openDarts, standingOf, throwerOf } from '../engine';
import { challengeTarget } from '../rules';
import { challengeRunningLog } from '../screen/log';
import { action, dartPills, nextPlayerButton, resetButton } from '../screen/parts';
import { canClearVisit } from '../undo';
import { v6537HalfClarityMarkup, v6537HalfDynamicStatus } from './display';
import { v6537HalfDynamicPad } from './pads';
import css from './screen.css?inline';
import { halfItTargets } from './tokens';

// Runs when the module is loaded, so importing the screen is enough to register its styles.
styleSheet('vq-half-it-scorer', 'scorer', css);

/**
 * One player's card, drawn from the standing that the engine keeps. The hidden words give a screen
 * reader the labels which the card otherwise shows only by its looks.
 */
function playerCard(match: MatchRecord, id: PlayerId): Markup {
  const { score, progress } = standingOf(match, id);
  // The count of targets comes from halfItTargets, so a match without a sequence of its own is
  // counted against the default one. `progress` is the number of targets done: 0 of 10 shows as
  // 1/10. After the last one, progress + 1 would be 11, and Math.min holds the card at 10/10.
  const [active, targets] = [id === throwerOf(match).playerId, halfItTargets(match).length];
  return html`
    <div class="m15c-player-card ${active && 'active'}" style="${nameLetters(nameOf(id))}"${flag('aria-current="true"', active)}>
      <small class="visually-hidden">${active ? 'CURRENT PLAYER' : 'PLAYER'}</small>
      <strong>${personName(nameOf(id))}</strong>
      <p class="card-score"><span class="visually-hidden">SCORE</span> <span class="figure">${score}</span><span class="visually-hidden"> · </span></p>
      <small class="card-note">TARGET ${Math.min(progress + 1, targets)}/${targets}</small>
    </div>`;
}

/**
 * The part of the turn that changes with each dart. Token and open darts are read once and handed
 * to the status, the pills and the pad, so all three speak of the same moment. In the pills a miss
 * is tested first, then a match; a dart that is neither reads 'Recorded', which suits targets that
 * are judged on the whole visit.
 */
function v6537HalfDynamicEntry(match: MatchRecord): Markup {
  const [token, visit] = [challengeTarget(match), openDarts(match)];
  return html`
    <div class="challenge-entry">
      ${v6537HalfDynamicStatus(token, visit)}
      ${dartPills(visit, ({ miss, matched }) => (miss ? 'Miss' : matched ? 'Hit' : 'Recorded'))}
      <div class="challenge-pad">${v6537HalfDynamicPad(token, visit, challengeEngine(match).ring)}</div>
    </div>`;
}

/**
 * Used by halfBody only while no bull decider is running, since it names a thrower and a target.
 */
const halfTurn = (match: MatchRecord): Markup => html`
  <p class="half-turn">CURRENT TURN · ${nameOf(throwerOf(match).playerId)} · ${challengeTarget(match)}</p>
  ${v6537HalfClarityMarkup(match)}
  ${v6537HalfDynamicEntry(match)}`;

/**
 * Everything between the top bar and the dock. The card sizes are worked out from the scores of
 * all players together and set on the group, not on a single card.
 */
function halfBody(match: MatchRecord): Markup {
  // While the bull decides, its panel takes the place of the turn inside the same card. The player
  // cards and the history stay where they are.
  const deciding = atBull(match);
  const strip = standsInStrip(match.playerIds.length) && 'roster-strip';
  const sizes = cardSizes(match.playerIds.map(id => standingOf(match, id).score));
  return html`
  <div class="player-cards m15c-half-players ${strip}" role="group" aria-label="Players" tabindex="0" style="${sizes}">
    ${match.playerIds.map(id => playerCard(match, id))}
  </div>
  <div class="half-main">
    <div class="half-entry-card ${deciding && 'deciding'}">
      ${deciding ? t65DeciderPanel(match) : halfTurn(match)}
    </div>
    <details class="fold half-history">
      <summary>RECENT PROGRESSION / HISTORY</summary>
      ${challengeRunningLog(match)}
    </details>
  </div>`;
}
/**
 * The buttons below the scorer. MISS and the button for the next player are tied to the bull
 * decider; UNDO and CLEAR ALL are not, and follow the undo stack and canClearVisit instead. The
 * length of the stack serves as the flag, with 0 standing for nothing to undo.
 */
function dock(match: MatchRecord): Markup {
  const { undoStack, dartsInTurn } = challengeEngine(match);
  // During the decider the button for the next player is given 0 darts, whatever the engine has
  // counted, because no ordinary turn is being thrown.
  const deciding = atBull(match);
  return html`
    <div class="m15c-half-actions" data-vq39-actions>
      ${action('challenge-miss', 'MISS', !deciding)}
      ${action('challenge-undo', 'UNDO', undoStack.length)}
      ${action('half-it-clear-all', 'CLEAR ALL', canClearVisit(match))}
      ${nextPlayerButton('challenge-end', deciding ? 0 : dartsInTurn, !deciding)}
      <button type="button" class="ui6511-options-launch" data-toggle-match-tools aria-label="Open game options"
        aria-expanded="false">OPTIONS</button>
    </div>`;
}

/**
 * Puts the whole scorer together. `night` may be null, for a match that belongs to no night, and
 * is passed on as it is.
 */
export function halfShell(night: NightRecord | null, match: MatchRecord): Markup {
  // A paused match leaves here, before the turn or the target is looked at, and gets the
  // transition screen instead of a scorer.
  if (isPaused(match)) return transitionShell(match, 'half-it-custom', night);
  // The class turn-ready appears once the turn has its full number of darts, and is held back
  // while the bull decides.
  const ready = challengeEngine(match).dartsInTurn >= DARTS_A_TURN && !atBull(match);
  // The running log is drawn twice, in the fold of the body and among the tools, so a change to it
  // shows in both places. The target stands in the heading as well as in the line of the current
  // turn, both read from challengeTarget.
  return m13bSharedScorerShell({
    classes: `m15c-half-it-scorer vq39-fitted${ready ? ' turn-ready' : ''}`,
    competitors: match.playerIds.length,
    attrs: html`data-m15c-scorer="half-it-custom"`,
    data: {
      gameName: 'HALF-IT CUSTOM',
      contextLabel: `${playedIn(night, match) === 'league' ? 'LEAGUE' : 'CASUAL'} · INDIVIDUAL`,
      progressLabel: legProgress(match),
      formatLabel: m15dFormatLabel(hfFormatForMatch(match)),
      secondaryText: `TARGET ${challengeTarget(match)}`,
    },
    body: halfBody(match),
    tools: v25Tools([challengeRunningLog(match), resetButton('RESET HALF-IT')]),
    dock: dock(match),
    bodyOwner: 'halfBody',
  });
}
