/** The matches of a league night: their scorers, their legs and sets, and the way back to the night. */

import { liveStandings } from '../../competition/night/standings/standings';
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { SINGLE_LEG } from '../../domain/match-format';
import { leaguePlayableFixtures } from '../../domain/nights/progress';
import { stageConfig } from '../../domain/nights/stages/config';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { FIRST_STAGE, showStageCard } from '../fixtures/forms';
import { nightOf } from '../fixtures/games';
import { find, valuesOf } from '../fixtures/hands';
import { m15dLeagueFixture, m15dPlan, m15dWithState, useLeagueFixture } from '../fixtures/league';
import { same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { hasX01Scorer } from '../fixtures/scorer-markup';
import { group, standalone } from '../runner';
import { isGame, keepsRandomTargets } from './cricket';
import { holeInOneByFirstDart, secondDartScoresFour, thirdDartScoresFive, waterAddsOne } from './golf-holes';
import { winLeg, winLegAndGoOn } from './legs';

/** The started first match of a night of one stage. */
function leagueMatch(...stage: Parameters<typeof m15dLeagueFixture>): MatchRecord {
  // The fixture has to stand before the match is made, since the stage is built from its league
  // and players.
  useLeagueFixture();
  return withoutDrawing(() => m15dLeagueFixture(...stage)).match;
}

/**
 * All three must hold: a finished match alone does not show that the person was brought back, and
 * an id left in `nightMatchId` would mean that the match is still open.
 */
export const backAtNight = (match: MatchRecord): boolean =>
  same([match.status, state.ui.currentKind, state.ui.nightMatchId], ['completed', 'league', null]);

/**
 * Works only for a match whose night can be found, because the `!` merely quiets the compiler.
 */
export const offersAnother = (match: MatchRecord): boolean => leaguePlayableFixtures(nightOf(match)!, match).length > 0;

/**
 * A third player leaves matches to be played after the first one, which `offersNextMatch` depends
 * on.
 */
const THREE = ['A1', 'A2', 'C1'];

function readsNoScoreKeys(): boolean {
  useLeagueFixture();
  // Keys that end in `:0` are not among the choices offered below, but must still be read as games
  // without scoring. A key that gives no config yields undefined fields, so the comparison fails
  // instead of throwing.
  const [cricket, mickey] = ['cricket:0', 'mickey:0'].map(choice => stageConfig(choice, ['A1', 'C1'], 1));
  return same(
    [cricket?.cricketVariant, cricket?.scoringMode, mickey?.type, mickey?.scoringMode],
    ['standard', false, 'mickey', false],
  );
}

/**
 * Serves two checks, one on the targets and one on the scoring mode, since both have to outlast
 * the change of leg.
 */
const randomSecondLeg = () => keepsRandomTargets(leagueMatch('cricket:random', firstToLegs(2), 'no-score'));

/**
 * With `firstToSets(2)` a single leg wins a set, so one win and one advance reach set 2.
 * `scoringMode: false` is spread in last, so the fields of a caller cannot loosen it.
 */
function inSecondSet(choice: string, key: string, fields: object = {}, options = {}): boolean {
  const match = leagueMatch(choice, firstToSets(2), 'no-score', ['A1', 'C1'], options);
  winLegAndGoOn(match);
  return match.engine?.setNumber === 2 && isGame(match, key, { ...fields, scoringMode: false });
}

function tacticsSecondSet(): boolean {
  // These rules are given as options of the stage and looked for under the same names in the game.
  // Only the limit of rounds changes its name: `tacticsRounds: 20` goes in and `maxRounds: 20`
  // comes out.
  const rules = { tacticsRange: 13, tacticsMode: 'slop', tacticsOverkill: true };
  return inSecondSet(
    'cricket:tactics',
    'cricket-tactics',
    { ...rules, maxRounds: 20 },
    { ...rules, tacticsRounds: 20 },
  );
}

function pausesAfterLeg(): boolean {
  const match = leagueMatch('501:1', firstToLegs(2));
  // The list is evaluated from left to right, so `winLeg` comes first and the other values are
  // those after the win. Nothing advances the leg here, which is why the match is still the open
  // one of the night.
  return same(
    [winLeg(match), match.status, match.legWins.A1, state.ui.nightMatchId],
    ['leg-complete', 'in-progress', 1, match.id],
  );
}

function returnsAfterLegs(): boolean {
  const match = leagueMatch('501:1', firstToLegs(2));
  winLegAndGoOn(match);
  // The order of the tests carries the meaning: after one leg the person must not be back, the
  // second win ends the match, and only then must the night be showing.
  return !backAtNight(match) && winLeg(match) === 'match-complete' && backAtNight(match);
}

function returnsAfterSets(): boolean {
  const match = leagueMatch('cricket:1', firstToSets(2), 'no-score');
  // Taken before the second win, because the status would be 'completed' afterwards. The first leg
  // already closes a set, so the phase is 'set-complete' and not 'leg-complete'.
  const paused = winLegAndGoOn(match) === 'set-complete' && match.status === 'in-progress';
  winLeg(match);
  return paused && match.setWins?.A1 === 2 && backAtNight(match);
}

function offersNextMatch(): boolean {
  const match = leagueMatch('cricket:1', SINGLE_LEG, 'scoring', THREE);
  winLeg(match);
  return backAtNight(match) && offersAnother(match);
}

function countsOnce(): boolean {
  const match = leagueMatch('cricket:1', SINGLE_LEG, 'scoring', THREE);
  const night = nightOf(match)!;
  // Wins the leg and works out the standings afresh. The second call wins a match that is already
  // completed, and the total must stay at 1 instead of rising to 2. A player without a row gives
  // undefined, which fails the check.
  const winsAfterWin = () => {
    winLeg(match);
    return liveStandings(night).find(row => row.playerId === match.playerIds[0])?.totalMatchWins;
  };
  return (
    same([winsAfterWin(), winsAfterWin()], [1, 1]) && night.matches.filter(({ id }) => id === match.id).length === 1
  );
}

function keepsPlayerIds(): boolean {
  // C1 is named before A1 on purpose: sorting the ids anywhere on the way would turn them round
  // and show up here.
  const match = leagueMatch('cricket:1', SINGLE_LEG, 'scoring', ['C1', 'A1']);
  return same(
    [nightOf(match)?.participantIds, match.playerIds],
    [
      ['C1', 'A1'],
      ['C1', 'A1'],
    ],
  );
}

function noLegAfterEnd(): boolean {
  const match = leagueMatch('cricket:1', firstToLegs(2));
  // The first win leads into leg 2 and the second ends the match. A further advance must then
  // answer false and leave the leg number at 2, where a wrongly opened leg would make it 3.
  winLegAndGoOn(match);
  return same(
    [winLeg(match), ops.hfAdvanceLeg(match), match.engine?.legNumber, match.status],
    ['match-complete', false, 2, 'completed'],
  );
}

/**
 * The whole list is compared, so a second entry for one variant, such as `cricket:0` beside
 * `cricket:1`, breaks the check.
 */
const STAGE_CHOICES = ['cricket:1', 'cricket:tactics', 'cricket:random', 'cricket:cutthroat', 'mickey:1'];

function offersEachCricketOnce(): boolean {
  showStageCard('cricket:1');
  return same(valuesOf('data-stage-choice', find(`${FIRST_STAGE} [data-stage-tiles="cricket"]`)), STAGE_CHOICES);
}

/**
 * The names are more than labels: the suite on the setup of a league night picks two of these
 * checks by the pattern `QA-04[68]` at the start of the name. Renaming them would take them out of
 * that selection.
 */
export const leagueMatches = group('League matches', {
  'R4 ordinary score 4 has no additive point': secondDartScoresFour,
  'R4 ordinary score 5 has no additive point': thirdDartScoresFive,
  'R4 Water adds exactly one': waterAddsOne,
  'R4 Double and HIO semantics remain': holeInOneByFirstDart,
  'League selector exposes one identity per Cricket family variant': offersEachCricketOnce,
  'Legacy Standard and Mickey no-score identities remain readable': readsNoScoreKeys,
  'League Random retains generated targets in No Score': randomSecondLeg,
  'League Tactics retains configuration in No Score': tacticsSecondSet,
  'League Cut-Throat No Score preserves variant and suppresses overflow mode': () =>
    isGame(leagueMatch('cricket:cutthroat', SINGLE_LEG, 'no-score'), 'cricket-cutthroat', {
      cricketVariant: 'cutthroat',
      scoringMode: false,
    }),
  'League X01 launches modern scorer': () => hasX01Scorer(leagueMatch('501:1')),
  'League Standard Cricket launches modern Target scorer': () =>
    isGame(leagueMatch('cricket:1'), 'cricket-standard', { scoringMode: true }),
  'League Mickey No Score launches modern Target scorer': () =>
    isGame(leagueMatch('mickey:1', SINGLE_LEG, 'no-score'), 'mickey', { scoringMode: false }),
  'QA-046 equivalent First To 2 Legs pauses after Leg 1': pausesAfterLeg,
  'League First To 2 Legs completes only on required win and returns': returnsAfterLegs,
  'League Sets feed match and return only after required Sets': returnsAfterSets,
  'QA-048 equivalent completed result exposes next scheduled Match': offersNextMatch,
  'League standings count a completed fixture exactly once': countsOnce,
  'League participants keep authoritative Player IDs': keepsPlayerIds,
  'League scoring mode survives next Leg': randomSecondLeg,
  'League scoring mode survives next Set': () => inSecondSet('mickey:1', 'mickey'),
  'No extra Leg can start after League Match completion': noLegAfterEnd,
  'Existing Golf and Half-It remain valid League stage types': () =>
    m15dWithState(() => ['golf', 'party-half-it'].every(choice => m15dPlan(choice).type === choice)),
  'State remains 11 and storage key is unchanged': versionIsCurrent,
});

/**
 * Only the state version and the tests are taken from other code. The list of games and the golf
 * rule are written by hand, so a change of the stages on offer or of the penalties has to be made
 * here too.
 */
export const VqM15DReleaseCandidate = {
  milestone: 'M1.5D-darts-night-html-release-candidate',
  stateVersion: STATE_VERSION,
  supportedLeagueGames: [
    '301 X01',
    '501 X01',
    '701 X01',
    '1001 X01',
    'Standard Cricket',
    'Mickey Mouse',
    'Random Cricket',
    'Tactics',
    'Cut-Throat',
    'Darts Golf (existing stage)',
    'Half-It (existing stage)',
  ],
  golfRule: { ordinaryAdditivePenalty: 0, waterHazardPenalty: 1 },
  runTests: standalone(leagueMatches),
};
