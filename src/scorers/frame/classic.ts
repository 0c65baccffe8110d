/** The plain frame of games that draw their own screen: practice, party and relay games, and the pause between legs. */

import { isRecord } from '../../core/json';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord, MatchSide, NightRecord } from '../../data/records';
import { gameRuleText } from '../../domain/games/labels/rule-texts';
import { dueAtBull } from '../../domain/match/throwing/bull-decider';
import { hfFormatForMatch } from '../../domain/match-format';
import { t65IsTeamTarget, t65SideLabel } from '../../domain/sides/sides';
import { t65Current, t65HumanDarts } from '../../domain/sides/thrower';
import { fact } from '../../page/kit';
import { screensOf } from '../family-screens';
import { vqScorerHomeButton } from './home-button';
import { nameLetters } from './player-cards';
import { rosterMark } from './roster';
import { headerActions } from './shell';
import { v25Tools } from './tools';

export const v25Topbar = (title: string, meta: string, sub: string, night?: NightRecord | null): Markup => html`
  <div class="v25-topbar">
    ${vqScorerHomeButton()}
    <div class="m13b-shell-copy">
      <div class="v25-topbar-main"><strong>${title}</strong> <span>${meta}</span></div>
      ${sub && html`<div class="v25-topbar-sub">${sub}</div>`}
    </div>
    <div class="v25-topbar-actions">${headerActions(night && night.mode !== 'casual' ? 'NIGHT' : '')}</div>
  </div>`;

export interface ClassicScorer {
  /** What the game is known by: the id of a practice or party game. */
  game: string;
  classes?: string;
  competitors?: number;
  topbar: Markup;
  body: MarkupPart;
  tools: MarkupPart;
  /** The row of actions that stays in reach at the foot. */
  dock?: MarkupPart;
}

export const classicScorer = ({
  game,
  classes = '',
  competitors = 0,
  topbar,
  body,
  tools,
  dock,
}: ClassicScorer): Markup => html`
  <div class="v25-scorer ui6512-scorer vq39-fitted ${classes} ${rosterMark(competitors)}" data-ui6512-game="${game}">
    ${topbar}
    ${body}
    ${tools}
    ${dock && html`<div class="v25-action-row" data-vq39-actions>${dock}</div>`}
  </div>`;

/** Where the match stands, for the top bar. A limit of 0 is none. */
export function progressLine(match: MatchRecord, round: number, limit = 0): string {
  const { legNumber = 1, setNumber = 1 } = match.engine ?? {};
  const sets = hfFormatForMatch(match).mode === 'sets';
  return [`ROUND ${round}${limit > 0 ? ` / ${limit}` : ''}`, `LEG ${legNumber}`, sets && `SET ${setNumber}`]
    .filter(Boolean)
    .join(' · ');
}

/** The button that ends a turn says what becomes of the darts not thrown. */
export function endTurnLabel(dartsThrown: number): string {
  if (dartsThrown >= 3) return 'NEXT PLAYER';
  return dartsThrown > 0 ? 'FILL MISSES / NEXT PLAYER' : '3 MISSES / NEXT PLAYER';
}

/** The three darts of the turn. While none is used it shows no label, so that those of the last turn never linger. */
export function v25DartStrip(labels: readonly string[], used: unknown, current: number): Markup {
  const count = Math.min(3, Math.max(0, Number(used) || 0));
  const slot = (index: number) =>
    html`<span class="v25-dart ${index < count && 'used'} ${index === current && 'current'}">${count > 0 && labels[index]}</span>`;
  return html`<div class="v25-dart-strip">${[0, 1, 2].map(slot)}</div>`;
}

/** How many darts each member of two sides has thrown. */
export const t65HumanStats = (match: MatchRecord): Markup => html`
  <section class="t65-human-stats">
    <h3>Human throwing evidence</h3>
    ${match.playerIds.map(id => fact(personName(nameOf(id)), `${t65HumanDarts(match, id)} darts`))}
  </section>`;

const entryOf = (part: unknown, id: string): unknown => (isRecord(part) ? part[id] : undefined);

function sideScore(match: MatchRecord, side: MatchSide): unknown {
  const { points, player } = match.engine ?? {};
  if (t65IsTeamTarget(match)) return entryOf(points, side.id);
  return entryOf(entryOf(player, side.id), match.challengeGame === 'party-killer' ? 'lives' : 'score');
}

/** While the Bull decides, whoever is due there. */
export function throwerOfSides(match: MatchRecord): { sideId: string; playerId: string } | null {
  const decider = match.engine?.decider;
  return (decider && dueAtBull(decider)) || t65Current(match);
}

/** One side of a relay: its score, and who of it throws. */
export function t65SideHeader(match: MatchRecord, side: MatchSide): Markup {
  const thrower = throwerOfSides(match);
  const active = thrower?.sideId === side.id;
  return html`
    <div class="v25-challenge-player ${active && 'active'}" style="${nameLetters(t65SideLabel(side))}">
      ${personName(t65SideLabel(side))}
      <output class="figure">${String(sideScore(match, side) ?? 0)}</output>
      <small>${active ? `${nameOf(thrower.playerId)} TO THROW` : side.playerIds.map(nameOf).join(' · ')}</small>
    </div>`;
}

const TARGET_RULES = 'Each credited dart adds one hit. Qualifying doubles and trebles are allocated once.';

/** The tools of Cricket and Mickey where they stand in this frame. */
export function v25TargetTools(match: MatchRecord, label: string): Markup {
  const { type, cricketVariant = 'standard' } = match;
  return v25Tools(html`
    ${screensOf(match)?.log(match)}
    <details class="fold rules-box">
      <summary>${label} rules</summary>
      <p>${type === 'cricket' ? gameRuleText(`cricket-${cricketVariant}`) : TARGET_RULES}</p>
    </details>
    <button type="button" class="danger" id="reset-match">Reset Match</button>`);
}
