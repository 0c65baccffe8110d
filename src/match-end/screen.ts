/** The screen of a match that is over: its winner, its scores, and one row of what to do next. */
import { html, type Markup, type MarkupPart, personName } from '../core/markup';
import { styleSheet } from '../core/styles';
import { nameOf } from '../data/document';
import type { MatchRecord, NightRecord } from '../data/records';
import { matchTitle } from '../domain/games/labels/match';
import { tiedForFirst } from '../domain/match/result/ranking';
import { getMatchSides, t641IsTeamX01, t641SideLabel } from '../domain/sides/sides';
import { pageHeading } from '../page/page-head';
import { leagueIdentity } from '../scorers/frame/league-identity';
import { matchScreens } from '../scorers/registry';
import { vq37CompletionHtml } from './actions';
import { partsOf, screenBody } from './body';
import css from './result.css?inline';
import { matchResult } from './scoreboard';

styleSheet('vq-match-result', 'scorer', css);

/** What the tournaments' room says of a match in its heading. */
export const tournamentHeading = { lede: (_match: MatchRecord): string => '' };

/** They stand large below, so only those who hear the page are given them here. */
const competitors = (match: MatchRecord): Markup =>
  html`<span class="visually-hidden">${personName(
    (t641IsTeamX01(match) ? getMatchSides(match).map(t641SideLabel) : match.playerIds.map(nameOf)).join(' · '),
  )}</span>`;

/**
 * Every night but a casual one gets this in its heading.
 */
const nightButton = html`<button type="button" id="back-to-night">NIGHT</button>`;

/**
 * What differs between the kinds of match. Only the kicker is required: without a lede the names
 * of the competitors are used, and without `above` or `exit` nothing is drawn in those places.
 */
interface Frame {
  kicker: string;
  lede?: (match: MatchRecord) => MarkupPart;
  above?: (night: NightRecord) => MarkupPart;
  exit?: Markup;
}

/**
 * The keys are looked up by frameOf: 'tournament' for a match with a tournamentId, otherwise the
 * mode of the night.
 */
const FRAMES: Record<string, Frame> = {
  tournament: {
    kicker: 'MATCH COMPLETE',
    // Read from the object at each drawing, so a lede assigned later takes effect. The default
    // answers an empty string, which falls through to the names.
    lede: match => tournamentHeading.lede(match) || competitors(match),
    exit: html`<button type="button" id="rc-tournament-exit">EXIT TO TOURNAMENT</button>`,
  },
  league: {
    kicker: 'MATCH COMPLETE',
    above: night => leagueIdentity(true, night.leagueId),
    exit: html`<button type="button" id="league-exit">EXIT TO LEAGUE</button>`,
  },
};

function frameOf(night: NightRecord, match: MatchRecord): Frame {
  // The tournament of the match goes before the mode of the night. A mode with no entry gives
  // undefined here, and the plain kicker below takes over.
  const known = FRAMES[match.tournamentId ? 'tournament' : night.mode];
  return known ?? { kicker: t641IsTeamX01(match) ? 'Completed Team match' : 'Completed match' };
}

/**
 * Shown only where t641IsTeamX01 holds.
 */
const TEAM_NOTE =
  'Team result belongs to the MatchSide. Checkouts and throwing statistics remain attached to the actual Player.';

/**
 * Without a tie the list is empty and joins to an empty string, which `&&` hands back as nothing
 * to draw.
 */
function tie(match: MatchRecord): MarkupPart {
  const names = tiedForFirst(match).map(nameOf).join(' · ');
  return (
    names &&
    html`<p class="note tied-score">Tied score: ${names}. ${match.engine?.pendingBull === null ? 'The Bull has decided.' : 'Display order follows the original throwing order.'}</p>`
  );
}

/**
 * Picks the frame, draws the heading, and hands everything below the board to matchResult as its
 * content, so the notes, statistics, body and exit button stand inside the result element, in that
 * order. The default for `lede` applies only where the frame has none.
 */
export function renderCompletedMatch(night: NightRecord, match: MatchRecord): Markup {
  const { kicker, lede = competitors, above, exit } = frameOf(night, match);
  const screen = html`
    <header class="result-head">
      ${above?.(night)}
      ${pageHeading(kicker, matchTitle(match), lede(match), night.mode !== 'casual' && nightButton)}
    </header>
    ${matchResult(
      match,
      html`
        ${t641IsTeamX01(match) && html`<p class="note">${TEAM_NOTE}</p>`}
        ${tie(match)}
        ${match.engine && partsOf(match)?.statistics?.(match)}
        ${screenBody(match)}
        ${exit}`,
    )}`;
  return html`<div class="v6536-completed-results">${vq37CompletionHtml(screen)}</div>`;
}

// Importing this module is what puts the renderer in the registry.
matchScreens.completed = renderCompletedMatch;
