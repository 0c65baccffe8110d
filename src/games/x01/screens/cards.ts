/** One card for each player or side: what is left, whose turn it is, and how to finish. */

import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf, state } from '../../../data/document';
import type { CompetitorId, MatchRecord, MatchSide, PlayerId } from '../../../data/records';
import { hfFormatForMatch } from '../../../domain/match-format';
import { resolvePlayerById } from '../../../domain/players/record';
import { competitorIds, t641IsTeamX01, t641SideLabel } from '../../../domain/sides/sides';
import { t641NextRepForSide } from '../../../domain/sides/thrower';
import { v27Avatar } from '../../../page/pictures/avatar';
import { standsInStrip } from '../../../scorers/frame/roster';
import { matchCheckoutSuggestion } from '../checkout';
import { x01Engine } from '../engine';
import { x01Average, x01StatsForMatch } from '../history/stats';
import { lastVisit } from '../history/visits';
import { scorerOf, type Thrower, throwerOf } from '../turn';
import css from './cards.css?inline';

// Registered while the module loads, so no drawing function has to ask for the sheet.
styleSheet('vq-modernization-m1-scorer-shell', 'scorer', css);

/**
 * 15 characters, the length of three segments with two-digit numbers.
 */
const THREE_DARTS = 'T20 · T20 · D20'.length;

/** A route for whoever throws at this score. */
export function m12CheckoutCard(match: MatchRecord, scorer: CompetitorId, playerId: PlayerId): Markup {
  // `scorer` owns the score and `playerId` is who throws at it; they differ when sides play. A
  // missing score counts as 0, and at 0 no route is asked for, so the card shows a dash.
  const remaining = x01Engine(match).remaining[scorer] ?? 0;
  const route = remaining > 0 ? matchCheckoutSuggestion(match, remaining, playerId) : '';
  // Three darts stand on one line. Advice is longer, and the sheet gives it the size that fits.
  const long = route.length > THREE_DARTS;
  // The letter count never drops below 15, so a short route such as D20 reports the same length as
  // a full three-dart one.
  return html`
    <div class="m12-checkout ${route ? 'available' : 'empty'} ${long && 'long'}" style="--letters:${Math.max(THREE_DARTS, route.length)}">
      <span class="m12-checkout-label">CHECKOUT</span> <span class="m12-checkout-route figure">${route || '—'}</span>
    </div>`;
}

const stat = (label: string, value: string | number): Markup =>
  html`<span class="m1-stat" data-m1-stat="${label}">${label} <b>${value}</b></span>`;

/** Darts of recorded visits, and those of the turn in progress. */
export function dartsOf(match: MatchRecord, playerId: PlayerId): number {
  // Only dart-by-dart entry has a turn in progress, and only the thrower gets its darts added: 12
  // recorded darts and 2 in the current turn make 14.
  const throwing = match.inputMode === 'dart' && throwerOf(match).playerId === playerId;
  return x01StatsForMatch(match, playerId).darts + (throwing ? x01Engine(match).currentDarts.length : 0);
}

/**
 * Opening is looked up by player, not by side. Under straight in, which is also the default,
 * nobody waits.
 */
export const waitsToOpen = (match: MatchRecord, playerId: PlayerId) =>
  (match.inMode ?? 'straight') !== 'straight' && !x01Engine(match).opened[playerId];

/**
 * Only an explicit false hides the figures, so a setting that was never saved shows them.
 */
const showsStats = () => state.settings.ui653ShowStats !== false;

const averages = (match: MatchRecord, playerId: PlayerId): Markup[] => {
  // The average is per round of three darts, so PPD is a third of it: a PPR of 60.0 gives a PPD of
  // 20.0.
  const perRound = x01Average(match, playerId);
  return [stat('PPR', perRound.toFixed(1)), stat('PPD', (perRound / 3).toFixed(1))];
};

function m1X01PlayerMeta(match: MatchRecord, playerId: PlayerId): Markup {
  const stats = showsStats() && [
    ...averages(match, playerId),
    stat('CO', x01StatsForMatch(match, playerId).highestCheckout),
    stat('DARTS', dartsOf(match, playerId)),
    stat('LEGS', match.legWins[playerId] ?? 0),
  ];
  // This mark does not depend on the stats setting, so the row is still drawn for a waiting player
  // when the figures are hidden.
  const waiting = waitsToOpen(match, playerId) && html`<span class="m1-waiting">WAITING TO OPEN</span>`;
  return html`${(stats || waiting) && html`<div class="m1-player-meta">${stats} ${waiting}</div>`}`;
}

/** What has been won so far, in matches of more than one leg. */
function wonSoFar(match: MatchRecord, id: CompetitorId): MarkupPart {
  const { mode } = hfFormatForMatch(match);
  if (mode === 'off') return null;
  // In a match of sets these are the legs of the current set; otherwise they are the legs of the
  // whole match.
  const legs = (mode === 'sets' ? match.currentSetLegWins : match.legWins)?.[id] ?? 0;
  const sets = mode === 'sets' && html`<i>SETS</i> ${match.setWins?.[id] ?? 0} · `;
  return html`<span class="m1-won figure">${sets}<i>LEGS</i> ${legs}</span>`;
}

/**
 * The common shape that playerCard and sideCard fill in, so that card() need not know which of
 * them it draws. `player` is set for single players only, and `turn` for sides only.
 */
interface Card {
  id: CompetitorId;
  index: number;
  name: string;
  active: boolean;
  classes?: string;
  player?: PlayerId;
  picture?: MarkupPart;
  /** Two sides: who of them throws. */
  turn?: MarkupPart;
  details: MarkupPart;
}

/** How many tones there are to tell the lanes of the recent visits apart. */
const TONES = 4;
/**
 * Repeats after four, so index 4 gets tone-0 again. The ledger uses the same function, which gives
 * a card and a lane with the same index the same tone.
 */
export const toneOf = (index: number): string => `tone-${index % TONES}`;

function card(
  match: MatchRecord,
  { id, index, name, active, classes = '', player, picture, turn, details }: Card,
): Markup {
  // `??` lets a 0 through, so a competitor who has checked out shows 0 and not the dash.
  const remaining = x01Engine(match).remaining[id] ?? '—';
  const playerMark = player && html` data-m1-player="${player}"`;
  return html`
    <article class="m1-player-card ${active && 'active'} ${toneOf(index)} ${classes}"${playerMark}
      data-m1-competitor="${id}" data-m1-competitor-index="${index}">
      <div class="m1-card">
        <h2 class="m1-player-name">${picture} ${personName(name)} ${wonSoFar(match, id)}</h2>
        ${turn}
        <output class="m1-remaining figure" aria-label="${name} remaining score ${remaining}">${remaining}</output>
        ${details}
      </div>
    </article>`;
}

const LUCKY = 69;
/**
 * Looks the score up by player id, so it suits matches where players keep their own scores;
 * sideCard does not use it.
 */
export const isLucky = (match: MatchRecord, playerId: PlayerId) =>
  x01Engine(match).remaining[playerId] === LUCKY || lastVisit(match, playerId)?.score === LUCKY;

/** At the Bull, each side's member throws in turn; players throw one dart each, in any order. */
function atTheOche(match: MatchRecord): Thrower | undefined {
  // The decider has to be asked first, since it has its own order of throwing. While a Bull is
  // pending without one, nobody is returned and no card is active.
  const { decider, pendingBull } = x01Engine(match);
  if (decider) return decider.representatives[decider.repIndex];
  return pendingBull ? undefined : throwerOf(match);
}
function isUp(match: MatchRecord, id: CompetitorId): boolean {
  // scorerOf turns the thrower into the competitor whose score counts, so a side's card can be
  // active whichever member throws.
  const thrower = atTheOche(match);
  return thrower !== undefined && scorerOf(thrower) === id;
}

function playerCard(match: MatchRecord, playerId: PlayerId, index: number): Markup {
  // A single player is both scorer and thrower, which is why the checkout card below gets the same
  // id twice.
  const active = isUp(match, playerId);
  return card(match, {
    id: playerId,
    index,
    name: nameOf(playerId),
    active,
    classes: isLucky(match, playerId) ? 'vq-69' : '',
    player: playerId,
    picture: v27Avatar(resolvePlayerById(state, playerId), 'small'),
    details: html`
      <details class="m1-player-details" open>
        <summary>Stats &amp; checkout</summary>
        ${m12CheckoutCard(match, playerId, playerId)}
        ${m1X01PlayerMeta(match, playerId)}
      </details>`,
  });
}

function sideCard(match: MatchRecord, side: MatchSide, index: number): Markup {
  const active = isUp(match, side.id);
  // The first member steps in when no next thrower is known. The route, averages and darts on this
  // card are this one member's, while the score and the legs belong to the side.
  const thrower = t641NextRepForSide(match, side.id) ?? side.playerIds[0]!;
  return card(match, {
    id: side.id,
    index,
    name: t641SideLabel(side),
    active,
    classes: side.displayName ? 'named' : '',
    turn: html`<p class="m12-thrower">${active ? 'CURRENT' : 'NEXT'} ${nameOf(thrower)}</p>`,
    details: html`
      <div class="m1-player-details">
        <p class="m12-members" data-vq-no-translate>${side.playerIds.map(nameOf).join(' · ')}</p>
        ${m12CheckoutCard(match, side.id, thrower)}
        <div class="m1-player-meta">
          ${stat('LEGS', x01Engine(match).sideLegWins?.[side.id] ?? 0)}
          ${averages(match, thrower)}
          ${stat('DARTS', dartsOf(match, thrower))}
        </div>
      </div>`,
  });
}

export function m12CompetitorRegion(match: MatchRecord): Markup {
  // Decides which list is read: `sides` must be present for a team match, and the index in the
  // chosen list sets each card's tone.
  const team = t641IsTeamX01(match);
  const cards = team
    ? match.sides!.map((side, index) => sideCard(match, side, index))
    : match.playerIds.map((playerId, index) => playerCard(match, playerId, index));
  return html`
    <section class="m1-player-region${standsInStrip(competitorIds(match).length) && ' roster-strip'}" aria-label="${team ? 'Teams' : 'Players'}">
      ${cards}
    </section>`;
}
