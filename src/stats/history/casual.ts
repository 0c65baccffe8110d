/** A casual game in the log of finished play: its card, and all that was thrown. */

import { fmtDate } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';
import { matchFormat, matchTitle } from '../../domain/games/labels/match';
import { hfFormatForMatch, isSingleLeg } from '../../domain/match-format';
import { competitorIds, getMatchSides, t641IsTeamX01, t641SideLabel } from '../../domain/sides/sides';
import { competitorName, completedMatchBody, hfWinnerName, partsOf } from '../../match-end/body';
import { matchResult } from '../../match-end/scoreboard';
import { badge, fact } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { playedCard } from './card';
import { gameKeysOf, type HistoryItem } from './filters';

/** The winner's first. A single leg has none. */
function scoreOf(match: MatchRecord): MarkupPart {
  // Without a score, `playedCard` leaves the line of players visible, so the names still appear
  // once.
  if (isSingleLeg(match)) return null;
  const inSets = hfFormatForMatch(match).mode === 'sets';
  // A match without a tally gives an empty object, and each side then counts 0.
  const wins = (inSets ? match.setWins : match.legWins) ?? {};
  // Wins of 1 for A and 3 for B read 'B 3 · A 1'. On equal wins the sort is stable and keeps the
  // order of `competitorIds`.
  const score = competitorIds(match)
    .map(id => ({ id, won: wins[id] ?? 0 }))
    .sort((a, b) => b.won - a.won)
    .map(({ id, won }) => `${competitorName(match, id)} ${won}`);
  return fact(inSets ? 'Sets won' : 'Legs won', personName(score.join(' · ')));
}

function casualHistoryCard(night: NightRecord): Markup {
  // The card tells of the first match only. The night must hold at least one, since nothing here
  // checks for an empty list.
  const match = night.matches[0]!;
  const team = t641IsTeamX01(match);
  // Teams are named by side with 'vs' between them. Otherwise the night's participants are named,
  // or the match's players where the night has stored none.
  const players = team
    ? getMatchSides(match).map(t641SideLabel).join(' vs ')
    : (night.participantIds ?? match.playerIds).map(nameOf).join(' · ');
  return playedCard({
    kind: badge(team ? 'STANDALONE TEAM GAME' : 'STANDALONE GAME'),
    heading: `${fmtDate(night.date)} · ${matchTitle(match)}`,
    players,
    winners: [hfWinnerName(match)],
    score: scoreOf(match),
    facts: html`<div class="visually-hidden">${fact('League points', 'Not included')}</div>`,
    detail: `casual:${night.id}`,
    button: 'Game Details',
  });
}

/**
 * The game keys of all the night's matches are gathered, so the night is found under each of them.
 * Without `participantIds` the list of players is empty, and the item passes only when no single
 * player is chosen.
 */
export const casualItem = (night: NightRecord): HistoryItem => ({
  date: night.date,
  season: night.season?.key,
  players: night.participantIds ?? [],
  games: night.matches.flatMap(gameKeysOf),
  card: () => casualHistoryCard(night),
});

function heading(night: NightRecord, match: MatchRecord): Markup {
  const date = fmtDate(night.date);
  // A team game's heading leaves out the season and the format.
  if (t641IsTeamX01(match)) {
    return pageHeading('Completed standalone Team game', matchTitle(match), `${date} · Teams / Doubles`);
  }
  // Missing parts are dropped before joining, so a night without a season leaves no stray
  // separator.
  const subtitle = [date, night.season?.label, matchFormat(match)].filter(Boolean).join(' · ');
  return pageHeading('Completed standalone game', matchTitle(match), subtitle);
}

/**
 * Needs a night with at least one match, like the card. `partsOf` may give nothing for a match, so
 * its statistics are optional. A team game draws its body straight from those parts, while others
 * go through `completedMatchBody`. The button's id is what the click handler for reopening listens
 * to.
 */
export function renderCasualDetail(night: NightRecord): Markup {
  const match = night.matches[0]!;
  const parts = partsOf(match);
  return pageOf(
    heading(night, match),
    matchResult(
      match,
      html`
        ${parts?.statistics?.(match)}
        <p class="note">This result does not affect League Night points or standings.</p>
        ${t641IsTeamX01(match) ? parts?.body(match, false) : completedMatchBody(match, false)}
        <button type="button" id="reopen-night">Reopen Standalone Game</button>`,
    ),
  );
}
