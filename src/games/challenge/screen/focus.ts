/** What the thrower aims at, large enough to be read from the oche, and how the turn stands. */

import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { isTeamPlay } from '../../../domain/sides/sides';
import { figures } from '../../../page/kit';
import { challengeEngine, isDart, standingOf, throwerOf } from '../engine';
import { challengeTarget, isCheckoutDrill } from '../rules';
import { hitsNeeded } from '../rules/drills';
import { KILLER } from '../rules/killer';
import { GOTCHA, GOTCHA_GOAL } from '../rules/party';
import { accuracyNumber, BULLS, goalOf } from '../rules/races';
import { dartDue } from './parts';
import { v6536ChallengePrimary } from './summary';

/** A target in the largest type that its length allows. */
export const targetFigure = (target: string): Markup =>
  html`<strong class="target-figure figure" style="--letters: ${Math.max(3, target.length)}">${target}</strong>`;

const counter = (label: string, value: number): Markup =>
  html`<span class="target-aside"><span>${label}</span> <b class="figure">${value}</b></span>`;

/** What the thrower has to know beside the target. */
function aside(match: MatchRecord): MarkupPart {
  // The branches below run from the most specific game to the general case, and the first that
  // fits returns. A game that fits none reaches the list at the end, where both conditions can be
  // false and nothing stands beside the target.
  const own = standingOf(match);
  if (match.challengeGame === BULLS) return html`<span class="target-aside hf-goal">GOAL ${goalOf(match)}</span>`;
  // With one hit per number a count would say nothing, so the line appears from two upwards. A
  // side with no targetHits yet reads 0, as in "0/3 hits".
  if (match.challengeGame === 'practice-around-clock' && hitsNeeded(match) > 1) {
    return html`<span class="target-aside">${own.targetHits ?? 0}/${hitsNeeded(match)} hits</span>`;
  }
  // The rival is found by comparing objects, not ids: this relies on standingOf returning the very
  // entry that the engine's player map holds. A copy would make a side its own opponent. A rival
  // without a number is shown as "?".
  if (match.challengeGame === KILLER && isTeamPlay(match)) {
    // The pad of a relay names no numbers.
    const rival = Object.values(challengeEngine(match).player).find(side => side !== own);
    return html`<span class="target-aside">Opponent · ${rival?.assignedNumber ?? '?'}</span>`;
  }
  // Points of the running visit are held in turnTotal apart from score, so both are taken off the
  // goal. With a goal of 301, a score of 100 and 60 in this visit, 141 remain.
  if (match.challengeGame === GOTCHA) return counter('REMAINING', GOTCHA_GOAL - own.score - own.turnTotal);
  // Where a checkout drill has no remaining stored, the target itself is what is left, hence the
  // conversion from text. At target 42 a single 2 leaves 40.
  return [
    isCheckoutDrill(match) && counter('REMAINING', own.remaining ?? Number(challengeTarget(match))),
    match.challengeGame === 'practice-nine-dart-out' && counter('LIVES', own.lives),
  ];
}

export function targetFocus(match: MatchRecord, caption: string): Markup {
  const due = `Dart ${dartDue(challengeEngine(match).dartsInTurn)} of 3`;
  return html`
    <section class="target-focus">
      <h2>${caption}</h2>
      ${targetFigure(challengeTarget(match))}
      <p class="target-line">
        ${aside(match)}
        <span>${isTeamPlay(match) ? `${nameOf(throwerOf(match).playerId)} · ${due}` : due}</span>
      </p>
    </section>`;
}

/**
 * Wording for the player; no points are worked out from it, so a change to the scoring has to be
 * repeated here by hand.
 */
const TWENTIES_SCORING =
  ' · 3 singles = 1 · 1 treble = 1 (3 with 2 singles) · 2 trebles = 3 (4 with a single) · 3 trebles = 5 · doubles count as singles';

export function v6537TwentyProgressMarkup(match: MatchRecord): Markup {
  const [{ turns }, { dartsInTurn }] = [standingOf(match), challengeEngine(match)];
  // turns counts the finished ones, so the round being played is one higher: after one finished
  // turn it is round 2.
  const [round, number, goal] = [turns + 1, accuracyNumber(match), goalOf(match)];
  const spoken = `Practice 20s round ${round}, target ${number}s, goal ${goal} points`;
  // The class "advanced" marks the moment between turns: at least one is finished and the new one
  // has no dart yet. The first dart takes it away again.
  return html`
    <section class="target-focus twenties-progress ${turns > 0 && !dartsInTurn && 'advanced'}" aria-label="${spoken}">
      ${figures([
        ['ROUND', round],
        ['TARGET', `${number}s`],
        ['GOAL', `${goal} PTS`],
      ])}
      <p class="target-line">Dart ${dartDue(dartsInTurn)} of 3</p>
      <p class="note"><strong>SCORING</strong>${TWENTIES_SCORING}</p>
    </section>`;
}

/** The cards and the dart strip show all this; it is written out for those who hear the page. */
export function v6536ChallengeBar(match: MatchRecord): Markup {
  const [own, { dartsInTurn }] = [standingOf(match), challengeEngine(match)];
  const { label, value } = v6536ChallengePrimary(match, own);
  return html`
    <div class="visually-hidden">
      <p>${personName(nameOf(throwerOf(match).playerId))} <span>${dartsInTurn >= DARTS_A_TURN ? 'CHECK / UNDO / NEXT' : 'TO THROW'}</span></p>
      ${figures([
        [label, value ?? 0],
        ['DARTS', own.darts],
        ['VISIT', `${dartsInTurn} / 3`],
      ])}
    </div>`;
}

const RECENT_DARTS = 6;

export function v6536ChallengeRecent(match: MatchRecord): MarkupPart {
  // Turn ends are filtered out before the cut, so they take none of the six places. filter and
  // slice both make new arrays, so reversing in place leaves the engine's own order of events
  // alone.
  const darts = challengeEngine(match).events.filter(isDart).slice(-RECENT_DARTS).reverse();
  const entries = darts.map(
    ({ id, playerId, label }) =>
      html`<button type="button" data-edit-challenge="${id}">${personName(nameOf(playerId))} <span class="visually-hidden">·</span> <span>${label || 'MISS'}</span></button>`,
  );
  return darts.length > 0 && html`<div class="recent-darts"><small>Recent · tap to correct</small>${entries}</div>`;
}
