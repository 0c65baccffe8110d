/** The scorer of the practice and party games, for players and for relays. */

import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { DARTS_A_TURN } from '../../../domain/darts';
import { challengeDefinition } from '../../../domain/games/challenge-games';
import { matchTitle } from '../../../domain/games/labels/match';
import { atBull } from '../../../domain/match/throwing/bull-decider';
import { activeNight } from '../../../domain/open-play';
import { competitorIds, getMatchSides, isTeamPlay, t65SideLabel } from '../../../domain/sides/sides';
import { fact } from '../../../page/kit';
import { t65DeciderPanel } from '../../../scorers/bull-decider';
import { familyScreens } from '../../../scorers/family-screens';
import {
  classicScorer,
  progressLine,
  t65HumanStats,
  t65SideHeader,
  throwerOfSides,
  v25Topbar,
} from '../../../scorers/frame/classic';
import { digitsOf } from '../../../scorers/frame/player-cards';
import { v25Tools } from '../../../scorers/frame/tools';
import { registerScorer } from '../../../scorers/registry';
import {
  type ChallengePlayerState,
  challengeEngine,
  competitorName,
  openDarts,
  ownerOf,
  standingOf,
  throwerOf,
} from '../engine';
import { v6537HalfClarityMarkup } from '../half-it/display';
import { HALF_IT_RULE_TYPES } from '../half-it/rule-types';
import { halfShell } from '../half-it/screen';
import { HALF_IT } from '../half-it/tokens';
import { killerGate } from '../killer/screen';
import { offersFinish } from '../play';
import { challengeLimit, challengeLimitLabel, challengeTarget, isUnlimited } from '../rules';
import { KILLER } from '../rules/killer';
import { TWENTIES } from '../rules/races';
import { canClearVisit } from '../undo';
import { targetFocus, v6536ChallengeBar, v6536ChallengeRecent, v6537TwentyProgressMarkup } from './focus';
import { challengeRunningLog } from './log';
import { practicePad, t65ChallengePad, v45SpecialPad, v46ChallengeTargetPad } from './pads';
import { action, dartPills, dartStrip, nextPlayerButton, playerCards, resetButton, rulesBox } from './parts';
import { challengePlayerSummary, killerMark, shownScore } from './summary';

/** What differs between the kinds of game. */
interface Body {
  /**
   * An extra class for the root element. Kinds without one leave it undefined, and renderChallenge
   * filters it out.
   */
  classes?: string;
  caption: string;
  /** What a dart says that has not counted. */
  noHit: string;
  /**
   * Gets the text of challengeTarget from entry, so the pad and the "Current target" line are
   * built from the same source.
   */
  pad(match: MatchRecord, target: string): MarkupPart;
  hint?: string;
  /** Lines for the drawer. */
  facts?(match: MatchRecord): MarkupPart;
}

/**
 * Has the shape of Body.facts, so PARTY can use it directly, while BASE sets it beside the round
 * limit.
 */
const currentTarget = (match: MatchRecord) => fact('Current target', challengeTarget(match));

/**
 * The fallback of bodyOf: practice games that are not in V46_TARGET_GAMES, and also matches whose
 * game has no definition.
 */
const BASE: Body = {
  caption: 'Current target',
  noHit: 'No score',
  pad: practicePad,
  facts: match => [currentTarget(match), fact('Round limit', challengeLimitLabel(match))],
};
const TARGET_GAME: Body = {
  classes: 'v46-target-game',
  caption: 'CURRENT TARGET',
  noHit: 'Recorded',
  pad: v46ChallengeTargetPad,
};
/**
 * Party games show no round limit in the drawer, and they are the one kind with a hint under the
 * pad.
 */
const PARTY: Body = {
  caption: 'Current target',
  noHit: 'Recorded',
  // The pad is drawn for whoever throws now, so the thrower is looked up at each drawing and not
  // kept.
  pad: (match, target) => v45SpecialPad(match, throwerOf(match).playerId, target),
  hint: 'Choose the actual landing area. The game-specific rule decides whether it scores.',
  facts: currentTarget,
};
const RELAY: Body = { caption: 'CURRENT TEAM TARGET', noHit: 'Recorded', pad: t65ChallengePad };

/**
 * Typed as unknown so that includes accepts challengeGame whatever its type, even when it is
 * undefined.
 */
const V46_TARGET_GAMES: readonly unknown[] = [
  'practice-around-clock',
  'practice-jdc',
  'practice-round-world',
  'practice-bobs-27',
  'practice-99-at',
];

/**
 * The order of the tests matters: team play comes first, so a relay of Bob's 27 gets the relay pad
 * and not the one of TARGET_GAME. The category is asked last and decides only between PARTY and
 * BASE.
 */
function bodyOf(match: MatchRecord): Body {
  if (isTeamPlay(match)) return RELAY;
  if (V46_TARGET_GAMES.includes(match.challengeGame)) return TARGET_GAME;
  return challengeDefinition(match.challengeGame)?.category === 'party' ? PARTY : BASE;
}

function topbar(night: NightRecord | null, match: MatchRecord): Markup {
  const relay = isTeamPlay(match);
  // In a relay throwerOfSides has the first word. If it gives nothing, or the match is no relay,
  // throwerOf of the engine decides.
  const thrower = (relay && throwerOfSides(match)) || throwerOf(match);
  // An unlimited game hands 0 to progressLine as its limit.
  const limit = isUnlimited(match) ? 0 : challengeLimit(match);
  // The round being played is the turns taken plus one, but no more than the limit: after 10 of 10
  // turns it stays 10 and does not become 11. The cap asks challengeLimit again and not the 0
  // above, which would hold the round at 0.
  const round = Math.min(standingOf(match).turns + 1, challengeLimit(match));
  return v25Topbar(
    `${matchTitle(match).toUpperCase()}${relay ? ' · TEAM RELAY' : ''}`,
    progressLine(match, round, limit),
    `${relay ? `${competitorName(match, ownerOf(thrower))} · ` : ''}${nameOf(thrower.playerId)} to throw`,
    night,
  );
}

/** The lives stand large on the card, so only those who hear the page are given them again. */
const killerDetail = (own: ChallengePlayerState): Markup => html`
  <span class="visually-hidden">${own.lives} lives</span> <span class="visually-hidden">·</span> <span>${killerMark(own)}</span>`;

/**
 * Relays get one header for each side, other matches one card for each player. Both take their
 * figure from shownScore, so a game of Killer shows lives in either form.
 */
function competitors(match: MatchRecord): Markup {
  if (isTeamPlay(match)) {
    const sides = getMatchSides(match);
    // Worked out from the scores of all sides together and set once on the strip, so that the
    // headers share one style.
    const digits = digitsOf(sides.map(({ id }) => shownScore(match, standingOf(match, id))));
    return html`<div class="challenge-players t65-side-strip" style="${digits}">${sides.map(side => t65SideHeader(match, side))}</div>`;
  }
  return playerCards(match, id => {
    const own = standingOf(match, id);
    // Other games use the line of challengePlayerSummary. Killer does not, because that line
    // repeats the lives in plain sight beside the large figure.
    const detail = match.challengeGame === KILLER ? killerDetail(own) : challengePlayerSummary(match, id);
    return { value: shownScore(match, own), detail, out: own.finished };
  });
}

/**
 * TWENTIES and HALF_IT have displays of their own, which ignore the caption. Through
 * renderChallenge only relays reach the Half It branch, since other Half It matches have already
 * gone to halfShell.
 */
function focus(match: MatchRecord, { caption }: Body): Markup {
  if (match.challengeGame === TWENTIES) return v6537TwentyProgressMarkup(match);
  return match.challengeGame === HALF_IT ? v6537HalfClarityMarkup(match) : targetFocus(match, caption);
}

/**
 * The label of a pill is chosen in order: points first, then a match without points, then the word
 * of the kind. A dart worth 20 reads "+20", one that matched for 0 points reads "Hit", and the
 * rest read "No score" or "Recorded".
 */
const entry = (match: MatchRecord, { noHit, pad, hint }: Body): Markup => html`
  <div class="challenge-entry">
    ${dartPills(openDarts(match), ({ points, matched }) => (points ? `+${points}` : matched ? 'Hit' : noHit))}
    <div class="challenge-pad">${pad(match, challengeTarget(match))}</div>
    ${hint && html`<p class="note challenge-hint">${hint}</p>`}
  </div>`;

function dock(match: MatchRecord): MarkupPart {
  const { dartsInTurn, undoStack } = challengeEngine(match);
  // While the match is at the bull, the conditions of MISS, next player and FINISH GAME are all
  // false, so the decider panel has the turn to itself. UNDO depends on the stack alone and stays
  // usable.
  const decider = atBull(match);
  // Entries that do not apply to this game stay in the list as false, which keeps the order of the
  // others fixed.
  return [
    action('challenge-miss', 'MISS', !decider),
    action('challenge-undo', 'UNDO', undoStack.length),
    match.challengeGame === HALF_IT && action('half-it-clear-all', 'CLEAR ALL', canClearVisit(match)),
    nextPlayerButton('challenge-end', decider ? 0 : dartsInTurn, !decider && (!isTeamPlay(match) || dartsInTurn > 0)),
    offersFinish(match) && action('challenge-finish', 'FINISH GAME', !decider),
  ];
}

/**
 * A relay returns early with the summaries of its sides and the human statistics. The rules box,
 * the facts of the body and the running log belong to matches without teams.
 */
function tools(match: MatchRecord, { facts }: Body): MarkupPart {
  const reset = resetButton('Reset Game');
  if (isTeamPlay(match)) {
    const sides = getMatchSides(match).map(side =>
      fact(personName(t65SideLabel(side)), challengePlayerSummary(match, side.id)),
    );
    return [sides, t65HumanStats(match), reset];
  }
  // A game without a definition is read as an empty object, so both defaults apply. A definition
  // that lacks just one of the two gets just that default.
  const { label = 'Game', rules = 'Every dart is recorded.' } = challengeDefinition(match.challengeGame) ?? {};
  return [rulesBox(label, rules), facts?.(match), reset, challengeRunningLog(match)];
}

/**
 * Two screens can take over before the usual one is built, so their tests must stay ahead of it:
 * Half It without teams has its own shell, and Killer waits behind its gate until
 * ui6520KillerReady is exactly true. A missing flag counts as not ready, in relays too.
 */
export function renderChallenge(night: NightRecord | null, match: MatchRecord): Markup {
  const relay = isTeamPlay(match);
  if (match.challengeGame === HALF_IT && !relay) return halfShell(night, match);
  if (match.challengeGame === KILLER && match.ui6520KillerReady !== true) return killerGate(night, match);
  const body = bodyOf(match);
  const { dartsInTurn } = challengeEngine(match);
  const decider = atBull(match);
  // turn-ready is set once the darts of a full turn are thrown, but not during a bull decider.
  // Entries that are false or undefined are filtered out before joining, so neither word ends up
  // among the class names.
  const classes = [
    'v25-challenge',
    body.classes,
    relay && 't65-team-challenge',
    dartsInTurn >= DARTS_A_TURN && !decider && 'turn-ready',
  ];
  // The dart strip is given an empty list during a decider, so the open darts of the game are not
  // shown as if they belonged to it. The bar and the recent throws are left out for relays.
  return classicScorer({
    game: match.challengeGame ?? 'challenge',
    classes: classes.filter(Boolean).join(' '),
    competitors: competitorIds(match).length,
    topbar: topbar(night, match),
    body: html`
      <div class="challenge-turn">
        ${dartStrip(decider ? [] : openDarts(match))}
        ${!relay && [v6536ChallengeBar(match), v6536ChallengeRecent(match)]}
      </div>
      <div class="v25-challenge-body ${decider && 'deciding'}">
        ${t65DeciderPanel(match)}
        ${competitors(match)}
        ${focus(match, body)}
        ${entry(match, body)}
      </div>`,
    tools: v25Tools(tools(match, body)),
    dock: dock(match),
  });
}

familyScreens.challenge = { scorer: renderChallenge, log: challengeRunningLog };
// The same object under a second key: a later change to a property of one is seen through the
// other.
familyScreens['half-it'] = familyScreens.challenge;
// A copy, so that the paused screen is added to this key alone and not to the two that share an
// object.
familyScreens['half-it-custom'] = { ...familyScreens.challenge, paused: halfShell };

registerScorer('half-it', {
  owner: 'M1.5C Half-It body',
  // The registry is given text, hence the String. A caller may leave out the second argument or
  // the night; then the active night is used, and null if there is none.
  render: (record, { night } = {}) => String(renderChallenge(night ?? activeNight() ?? null, record as MatchRecord)),
  // A fresh array at each call, so a caller that sorts or extends it does not alter
  // HALF_IT_RULE_TYPES.
  ruleCatalog: () => [...HALF_IT_RULE_TYPES],
  format: 'Vq.MatchFormat',
});
