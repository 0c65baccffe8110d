/** Between two legs: who has won, how the match stands, and who starts next. */
import { onClick } from '../../core/controls';
import { html, type Markup, personName, trusted } from '../../core/markup';
import { ops } from '../../core/operations';
import { styleSheet } from '../../core/styles';
import { nameOf } from '../../data/document';
import type { MatchRecord, NightRecord, Tally } from '../../data/records';
import { commit } from '../../data/save';
import { m15dFormatLabel, matchTitle } from '../../domain/games/labels/match';
import { hfNextStarterName } from '../../domain/match/lifecycle';
import { hfFormatForMatch } from '../../domain/match-format';
import { playedIn, ui653ActiveMatch } from '../../domain/open-play';
import { type Contested, competitorIds, isTeamPlay, t65SideOf, t641SideLabel } from '../../domain/sides/sides';
import type { Game } from '../../domain/sides/thrower';
import { longestWord } from '../../page/kit';
import { familyScreens, screensOf } from '../family-screens';
import { classicScorer, v25Topbar } from './classic';
import { leagueIdentity } from './league-identity';
import css from './pause.css?inline';
import { m13bSharedScorerShell } from './shell';
import { v25Tools } from './tools';

declare module '../../core/operations' {
  interface Operations {
    hfTransitionSummary(night: NightRecord | null, match: Game): string;
  }
}

styleSheet('vq-leg-pause', 'scorer', css);

/**
 * The winner's id means a side in team play and a player otherwise, so the name comes from a
 * different place for each. Without a recorded winner the heading still gets a word.
 */
function winnerName(match: Game): string {
  const winner = match.lastTransition?.winnerId;
  if (!winner) return 'Winner';
  return isTeamPlay(match) ? t641SideLabel(t65SideOf(match, winner)) : nameOf(winner);
}

/**
 * Joins what was won with the running counts. With leg 3 just won, legs at 2 and 1 and a format
 * without sets, the middle entry is false, gets filtered out, and the line reads "Leg 3 won · Legs
 * 2–1".
 */
function standing(match: Game): string {
  const { kind, legNumber = 1, setNumber = 1 } = match.lastTransition ?? {};
  // Counts follow the order of `competitorIds`, not that of the tally's keys, so sets and legs
  // list the competitors alike. Someone who has won nothing has no entry and shows as 0.
  const counts = (tally: Tally = {}) =>
    competitorIds(match)
      .map(id => tally[id] ?? 0)
      .join('–');
  return [
    kind === 'set' ? `Set ${setNumber} won` : `Leg ${legNumber} won`,
    hfFormatForMatch(match).mode === 'sets' && `Sets ${counts(match.setWins)}`,
    `Legs ${counts(match.legWins)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The longest word of the winner's name goes to the style sheet as `--word`. The review and reset
 * buttons are answered in `match-end/replay-leg`, which opens the review for the value "review"
 * and asks about a replay for any other.
 */
const summary = (match: Game): Markup => html`
  <section class="hf-transition" aria-label="Leg summary">
    <div class="eyebrow">${match.lastTransition?.kind === 'set' ? 'SET COMPLETE' : 'LEG COMPLETE'}</div>
    <h1 style="--word:${longestWord(winnerName(match))}">${personName(winnerName(match))}</h1>
    <p class="hf-standing figure">${standing(match)}</p>
    <p>Next starter: ${hfNextStarterName(match)}</p>
    <div class="button-row">
      <button type="button" data-vq46-leg="review">Review</button>
      <button type="button" data-vq46-leg="reset">Reset leg</button>
    </div>
    <button type="button" class="primary" data-hf-next-leg>Next leg</button>
  </section>`;

// Both pause screens fetch the summary through `ops`, so whatever is assigned here serves them
// both. It hands over a string, which has to be marked as trusted again before it goes into
// markup, or its tags would be escaped.
ops.hfTransitionSummary = (_night, match) => String(summary(match));

/**
 * Reads the leg and set from the engine, unlike the summary, which reads them from the last
 * transition. Leg 2 of set 3 gives "LEG 2 · SET 3" in a sets format and "LEG 2" in others; a match
 * without an engine counts as leg 1.
 */
export function legProgress(match: Game): string {
  const { legNumber = 1, setNumber = 1 } = match.engine ?? {};
  return `LEG ${legNumber}${hfFormatForMatch(match).mode === 'sets' ? ` · SET ${setNumber}` : ''}`;
}

/** The pause of games that draw the plain frame. */
export const pauseScreen = (night: NightRecord, match: MatchRecord): Markup =>
  classicScorer({
    game: 'other',
    classes: 'hf-paused',
    topbar: v25Topbar(matchTitle(match), legProgress(match), 'Scoring paused until the next leg begins', night),
    body: [
      night.mode === 'league' && leagueIdentity(true, night.leagueId),
      trusted(ops.hfTransitionSummary(night, match)),
    ],
    tools: v25Tools(screensOf(match)?.log(match)),
  });

/**
 * The keys do double duty: they name the game's entry in `familyScreens` and go into the class and
 * data attribute of the shell. Golf carries its league night on itself, whereas Half-It has to be
 * judged together with the night.
 */
const PAUSED_GAMES = {
  golf: { name: 'DARTS GOLF', inLeague: (game: Contested) => Boolean(game.leagueNightId) },
  'half-it-custom': {
    name: 'HALF-IT CUSTOM',
    inLeague: (game: Game, night?: NightRecord | null) => playedIn(night, game) === 'league',
  },
} as const;

/** The pause of Golf and Half-It, which are played in the shared frame. */
export function transitionShell(game: Game, kind: keyof typeof PAUSED_GAMES, night: NightRecord | null = null): Markup {
  const { name, inLeague } = PAUSED_GAMES[kind];
  // Built for either game, but only Half-It puts it in its drawer; for Golf that place holds
  // false.
  const reset = html`<button type="button" class="danger" id="reset-match">RESET HALF-IT</button>`;
  return m13bSharedScorerShell({
    classes: `m15c-${kind}-transition hf-paused`,
    attrs: html`data-m15c-scorer="${kind}" data-m15c-transition`,
    data: {
      gameName: name,
      contextLabel: `${inLeague(game, night) ? 'LEAGUE' : 'CASUAL'} · INDIVIDUAL`,
      progressLabel: legProgress(game),
      formatLabel: m15dFormatLabel(hfFormatForMatch(game)),
      secondaryText: 'SCORING PAUSED',
    },
    body: ops.hfTransitionSummary(night, game),
    tools: v25Tools([familyScreens[kind]?.log(game as MatchRecord), kind === 'half-it-custom' && reset]),
    bodyOwner: 'm15cSharedLifecycleTransition',
  });
}

// The leg is advanced before anything is saved. If there is no match, or the advance is refused,
// neither the save nor the cue for the next player happens.
onClick('data-hf-next-leg', () => {
  const match = ui653ActiveMatch();
  if (!match || !ops.hfAdvanceLeg(match)) return;
  commit();
  ops.hfCue('player');
});
