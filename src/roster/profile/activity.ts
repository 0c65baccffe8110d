/** What a player has played, in three details of the profile. */

import { listOf } from '../../core/json';
import { html, type Markup, personName } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { resolvePlayerById } from '../../domain/players/record';
import { card, fact } from '../../page/kit';
import '../../domain/player-figures';

/** Null when the achievements cannot be told. */
export function p2AchievementCount(playerId: PlayerId): number | null {
  // A failure becomes null and not 0, so that “none unlocked” and “cannot be told” stay apart: the
  // profile leaves the figure out for null.
  try {
    // A definition is a tuple whose seventh entry is filled once the achievement is unlocked; the
    // six before it are skipped.
    return ops.v48AchievementDefs(playerId).filter(([, , , , , , unlockedOn]) => unlockedOn).length;
  } catch {
    return null;
  }
}

const sum = <Key extends string>(rows: Record<Key, number>[], key: Key) =>
  rows.reduce((total, row) => total + row[key], 0);

/**
 * Without darts there is nothing to divide by, so a dash stands in. Marks go through the same
 * per-three-darts sum as points: 25 marks in 45 darts give 1.67.
 */
const average = (scored: number, darts: number, decimals: number) =>
  darts ? perThreeDarts(scored, darts).toFixed(decimals) : '—';

/** Over every start score and variant that the player has played. */
function career(playerId: PlayerId): Markup[] {
  // Both calls may give several rows. Points and darts are added up first and divided once, so
  // that long games weigh more: 300 in 30 darts and 1500 in 60 give 60.0, where the mean of the
  // two averages would be 52.5.
  const x01 = ops.performanceX01('all', playerId);
  const cricket = ops.performanceCricket('all', playerId);
  // The leading 0 keeps Math.max from giving -Infinity when there are no rows, and is then shown
  // as a dash. The plain counts stay at 0.
  return [
    fact('X01 3-dart average', average(sum(x01, 'points'), sum(x01, 'darts'), 1)),
    fact('180s', sum(x01, 'scores180')),
    fact('Highest checkout', Math.max(0, ...x01.map(row => row.highestCheckout)) || '—'),
    fact('Cricket MPR', average(sum(cricket, 'marks'), sum(cricket, 'darts'), 2)),
    fact('Golf rounds', sum(ops.aggregateGolf('all', playerId), 'gamesPlayed')),
  ];
}

/**
 * Returning an empty list from flatMap drops the league, which happens when it has no row for the
 * player or no nights played.
 */
const leagues = (playerId: PlayerId): Markup[] =>
  state.leagues.flatMap(league => {
    const [row] = ops.aggregateLeague('all', playerId, 'all', league.id);
    if (!row?.nightsPlayed) return [];
    return fact(personName(league.name), `${row.nightsPlayed} nights · ${row.totalMatchWins} wins`);
  });

/**
 * A document may have no tournaments at all. Anyone but the champion is told “Completed”, so a
 * lost final does not show as such.
 */
const tournaments = (playerId: PlayerId): Markup[] =>
  (state.tournaments ?? [])
    .filter(tournament => listOf(tournament.playerIds).includes(playerId) && ops.v47TournamentComplete(tournament))
    .map(tournament =>
      fact(
        tournament.name ? personName(String(tournament.name)) : 'Tournament',
        ops.v35TournamentChampion(tournament) === playerId ? 'Champion' : 'Completed',
      ),
    );

/**
 * The kind is what p2ProfileActivityDetail is asked for. Career gives its five lines even to
 * someone who never played, so its none text is not reached.
 */
export const ACTIVITIES = [
  { kind: 'career', title: 'Career', lines: career, none: '' },
  { kind: 'leagues', title: 'Leagues', lines: leagues, none: 'No completed league results.' },
  { kind: 'tournaments', title: 'Tournaments', lines: tournaments, none: 'No completed tournament results.' },
];

/**
 * An unknown kind or a player who is gone gives empty markup, so a stale choice simply shows no
 * detail.
 */
export function p2ProfileActivityDetail(playerId: PlayerId, kind: unknown): Markup {
  const activity = ACTIVITIES.find(known => known.kind === kind);
  const player = resolvePlayerById(state, playerId);
  if (!activity || !player) return html``;
  // A full player's page always shows the career, in large figures. On a guest's it is a detail that can be closed.
  const stands = activity.kind === 'career' && player.playerType !== 'guest';
  const lines = activity.lines(playerId);
  return card(
    {
      title: activity.title,
      kind: `p2-detail${stands ? ' is-career' : ''}`,
      marks: html`id="p2-activity-detail"`,
      aside: html`<button type="button" data-p2-profile-activity="">Close</button>`,
    },
    lines.length ? lines : html`<p class="note">${activity.none}</p>`,
  );
}
