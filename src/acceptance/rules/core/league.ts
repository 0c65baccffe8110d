/** Seasons, pairings, stage plans and standings of league nights. */

import { liveStandings } from '../../../competition/night/standings/standings';
import { seasonFor } from '../../../core/clock';
import { ops } from '../../../core/operations';
import type { NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { dartHit } from '../../../domain/darts';
import { allNightDone } from '../../../domain/nights/progress';
import { stageConfig } from '../../../domain/nights/stages/config';
import { roundRobin, stagePlanMatches } from '../../../domain/nights/stages/matches';
import type { NightOptions } from '../../../domain/nights/start-night';
import { completeGolf } from '../../../games/golf/completion';
import { startGolfStage } from '../../../games/golf/start';
import { x01InQualifies } from '../../../games/x01/rules';
import { DEFAULT_LEAGUE_ID } from '../../../intake/defaults/initial';
import { addPlayers, each, refuses, same, storedDocument, withoutDrawing } from '../../fixtures/records';
import { group } from '../../runner';

/**
 * Checks how a league night is put together and counted. Pure functions are tested directly: the
 * season of a date, the pairings of a round robin and the matches of a stage plan. For the rest,
 * `startNightOf` opens a real night for a and b, `win` lets a take some or all of its matches, and
 * the standings are worked out from that night. Most checks of the standings rest on there being
 * two players, since a stage then has just one match.
 */
const inSeason = (date: string, season: string) => [`${date} is ${season}`, () => seasonFor(date).name === season];

/**
 * Builds a title and its check. The number of pairings is n(n-1)/2, so 3, 4 and 5 players give 3,
 * 6 and 10; it is worked out outside the check because the title shows it too.
 */
function pairings(players: number) {
  const wanted = (players * (players - 1)) / 2;
  const check = () => {
    const ids = Array.from({ length: players }, (_, place) => `p${place + 1}`);
    // Each pair is sorted, so that p1 against p2 and p2 against p1 would count as the same
    // pairing.
    const pairs = roundRobin(ids, 1, players === 3 ? '301' : '501').map(match => match.playerIds.toSorted());
    const playsEveryone = (id: PlayerId) => pairs.filter(pair => pair.includes(id)).length === players - 1;
    // The pairs are turned into text for the set, which would otherwise treat two equal arrays as
    // different. The count alone would not do: each player must also meet all the others.
    return pairs.length === wanted && new Set(pairs.map(String)).size === wanted && ids.every(playsEveryone);
  };
  return [`${players} players create ${wanted} unique pairings`, check];
}

export const SEASONS_AND_SCHEDULE = [
  group(
    'Seasons',
    Object.fromEntries([
      inSeason('2026-01-01', 'Spring'),
      inSeason('2026-04-30', 'Spring'),
      inSeason('2026-05-01', 'Summer'),
      inSeason('2026-08-31', 'Summer'),
      inSeason('2026-09-01', 'Autumn'),
      inSeason('2026-12-31', 'Autumn'),
    ]),
  ),
  group('Schedule', Object.fromEntries([3, 4, 5].map(pairings))),
];

/**
 * Players are given as one text with spaces between them. The stage is numbered 1 unless told
 * otherwise.
 */
const stage = (choice: string, players = 'a b', number = 1): StagePlan =>
  stageConfig(choice, players.split(' '), number);

/** A night of `a` and `b`, with one stage for each choice. */
export function startNightOf(choices: string[], options: NightOptions = {}): NightRecord {
  // The players are added first, since the plans and the night refer to them by id.
  addPlayers('a', 'b');
  // Each plan leaves here with the number 1. The checks that look for stages 2, 4 or 12 rely on
  // `startNight` to number them by their place.
  const plans = choices.map(choice => stage(choice));
  // The options are spread last, so a check can replace the league or the scoring device.
  return ops.startNight('2026-08-05', plans, { leagueId: DEFAULT_LEAGUE_ID, scoringLocation: 'device', ...options });
}

/** The first so many matches are won by `a`. */
function win(night: NightRecord, matches = night.matches.length): NightRecord {
  withoutDrawing(() => {
    // By default all the matches of the night are played; a smaller number leaves the later ones
    // untouched.
    for (const match of night.matches.slice(0, matches)) {
      ops.startMatch(night, match);
      ops.completeMatch(night, match, 'a');
    }
  });
  return night;
}

/**
 * Four stages of two players have one match each, so a must have four wins in all and one in each
 * stage.
 */
function everyStageCounts(): boolean {
  const [first] = liveStandings(win(startNightOf(['501:1', 'cricket:1', '301:1', 'mickey:1'])));
  return first?.playerId === 'a' && first.totalMatchWins === 4 && same(first.stageWins, { 1: 1, 2: 1, 3: 1, 4: 1 });
}

/**
 * Player a wins the three X01 matches and b the golf. The single match win of b can therefore come
 * only from stage 4, which shows that golf counts in both columns.
 */
function golfCounts(): boolean {
  const night = win(startNightOf(['301:1', '301:1', '301:1', 'golf']));
  withoutDrawing(() => completeGolf(startGolfStage(night, 4)!, 'b'));
  const row = liveStandings(night).find(({ playerId }) => playerId === 'b');
  return row?.stageWins[4] === 1 && row.totalMatchWins === 1;
}

/** Nothing is played, so the two are level. */
function tiedInOrder(...displayOrder: PlayerId[]): boolean {
  // The order is set on the night itself. It may change only the sequence of the rows: both
  // players must keep place 1 and 4 points whichever comes first.
  const rows = liveStandings(Object.assign(startNightOf(['501:1']), { displayOrder }));
  const shown = rows.map(({ playerId, sharedPlacement, seasonPoints }) => [playerId, sharedPlacement, seasonPoints]);
  return same(
    shown,
    displayOrder.map(id => [id, 1, 4]),
  );
}

/**
 * One of the two matches is won, so the night is not over yet. Cancelling the other must end it,
 * because a cancelled match is no longer waited for.
 */
function waitsForEveryStage(): boolean {
  const night = win(startNightOf(['501:1', 'cricket:1']), 1);
  const early = allNightDone(night);
  night.matches[1]!.status = 'cancelled';
  return !early && allNightDone(night);
}

/**
 * Three players in the first stage make three matches and two in the second make one. For the
 * number of stages, only the last plan is read: its number must equal the count.
 */
export const LEAGUE_NIGHTS = [
  group('Standings', {
    'Wins from every numbered stage count': everyStageCounts,
    'Golf winner earns a win in its configured stage': golfCounts,
    'Tied first players both receive 4 points': () => tiedInOrder('a', 'b'),
    'Tie ordering does not change shared points': () => tiedInOrder('b', 'a'),
  }),
  group('League flow', { 'Night completion waits for every configured stage': waitsForEveryStage }),
  group('League setup', {
    'Each stage can use a different player list': () =>
      stagePlanMatches(stage('501:1', 'a b c')).length === 3 &&
      stagePlanMatches(stage('cricket:1', 'b c', 2)).length === 1,
    'One through twelve stages are representable': () =>
      [1, 12].every(stages => startNightOf(Array(stages).fill('501:1')).stagePlans?.at(-1)?.number === stages),
  }),
];

/**
 * Master in opens with a double or a treble, so of S20, D20 and T20 only the first is turned away.
 * `stageConfig` is called directly because the shorter `stage` passes no options on.
 */
function masterIn(inputMode: 'round' | 'dart'): boolean {
  const [match] = stagePlanMatches(stageConfig('501:1', ['a'], 1, 'double', { inMode: 'master', inputMode }));
  const opens = ['S', 'D', 'T'].map(ring => x01InQualifies(match!, dartHit(ring, 20)));
  return match?.inMode === 'master' && match.inputMode === inputMode && same(opens, [false, true, true]);
}

export const LEAGUE_KINDS = [
  group('League organizations', {
    'A Season League Night stores its league ID': () => {
      startNightOf(['501:1'], { nightType: 'league' });
      // Read from the stored document and not from the returned night, so the check also needs the
      // night to have been saved.
      const [night] = storedDocument().nights;
      return night?.leagueId === DEFAULT_LEAGUE_ID && night.countsForSeason === true;
    },
    'A Standalone Night awards zero placement points': () =>
      each(liveStandings(win(startNightOf(['501:1'], { nightType: 'standalone' }))), row => row.seasonPoints === 0),
  }),
  group('League setup', {
    'League X01 supports Master in with selected entry mode': () => masterIn('round') && masterIn('dart'),
    'One player creates a solo scorer match': () =>
      same(
        stagePlanMatches(stage('301:1', 'a')).map(match => match.playerIds),
        [['a']],
      ),
  }),
];

/**
 * The error has to come from making the stage configuration; `stagePlanMatches` is never called
 * here. The call is wrapped in a function so that `refuses` can catch it.
 */
export const KILLER_STAGE = group('League setup', {
  'Killer rejects a solo stage before match generation': () =>
    refuses(() => stage('party-killer', 'a', 2), 'at least two Players'),
});
