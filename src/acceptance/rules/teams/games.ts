/** The Cricket, party and practice games between two sides. */

import { listOf, recordsIn } from '../../../core/json';
import { state } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { t65Complete } from '../../../domain/match/result/completion';
import { deriveMatchCountsByPlayer } from '../../../domain/players/match-counts';
import { t65ValidateEngineRecord } from '../../../domain/sides/engine-records';
import { competitorIds, getParticipantResult, isTeamPlay } from '../../../domain/sides/sides';
import { t65HumanDarts } from '../../../domain/sides/thrower';
import { validateMatchSides } from '../../../domain/sides/validation';
import { challengeEngine, standingOf } from '../../../games/challenge/engine';
import { undoLastEntry } from '../../../games/challenge/play';
import { challengeLimit, challengeTarget } from '../../../games/challenge/rules/index';
import { isMickey, marksOn, pointsOf, targetEngine, targetsOf } from '../../../games/cricket/engine';
import { applyCricketDart, applyMickeyDart, applyTacticsDart, endTargetTurn } from '../../../games/cricket/play';
import { t65BullEvent } from '../../../scorers/bull-decider';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { nightOf } from '../../fixtures/games';
import { keep, playGame, reloaded, sidesScore, throwDarts, throwVisits, whoThrows } from '../../fixtures/play';
import { each, exportAndImport, refuses, same, versionIsCurrent } from '../../fixtures/records';
import { FOUR, sideIdOf, TWO_PAIRS, turnOrderOf } from '../../fixtures/sides';
import { offering, onScreen, saying } from '../../layout/promises';
import { scorerScreen } from '../../layout/screens';
import { group } from '../../runner';
import { PRACTICE_ROUTINES } from '../../screens/games/practice';
import { teamsForAllButGolf } from './setup';
import { createsNoPlayer, orderIsNoProjection } from './x01';

/**
 * Checks games in which a side shares one score while single players throw the darts. A check
 * starts a game between two pairs, plays darts, visits or empty turns into it, then reads each
 * side's standing from the target or challenge engine and compares it, in side order, with the
 * expected values. Play changes the match in place, so the order of steps inside a check matters.
 * The counting and export checks go further and read the shared document. A few Individual games
 * serve as a contrast, since their engines are keyed by player.
 */
const t65Fixture = (choice: string, options?: CasualOptions) => playGame(choice, TWO_PAIRS, options);
const BLANK = '';
/**
 * One full visit worth 60, after which the turn passes to the other side.
 */
const THREE_TWENTIES = 'S20 S20 S20';

/**
 * Values come in the order of competitorIds, so index 0 is the side of A1, who throws first.
 */
const pointsOfSides = (match: MatchRecord) => competitorIds(match).map(id => pointsOf(targetEngine(match), id));
/**
 * A closed target is expected to read 3 however often it is hit afterwards, so two trebles on 20
 * still give 3 and not 6.
 */
export const marksOfAll = (match: MatchRecord, target = '20'): number[] =>
  competitorIds(match).map(id => marksOn(targetEngine(match), id, target));
/**
 * Events of other kinds are dropped, which leaves one player id for each dart, in the order
 * thrown. The engine is asserted to exist, so a match without one throws here.
 */
const throwersOf = (match: MatchRecord) =>
  recordsIn(match.engine!.events).flatMap(event => (event.kind === 'dart' ? [event.playerId] : []));

/** The first treble closes the 20; the second is what the variants differ in. */
const twoTrebles = (choice: string, points: number[]) => () => {
  const match = t65Fixture(choice);
  // Both darts belong to A1's turn. The other side gets no chance to close the 20 in between, so
  // it is still open when the second treble lands.
  for (const _dart of [1, 2]) {
    // Mickey takes the segment letter, the number and the target as text, while the other variants
    // take the number and a count of marks. Either call means treble 20.
    if (isMickey(match)) applyMickeyDart(nightOf(match), match, 'T', 20, '20');
    else applyCricketDart(nightOf(match), match, 20, 3);
  }
  // The second treble is worth 60 points. Expected are [0, 0] where no points are kept, [60, 0]
  // where the thrower gains them and [0, 60] in Cut-Throat, where the opponents receive them.
  return same(marksOfAll(match), [3, 0]) && same(pointsOfSides(match), points);
};

/**
 * The cast only satisfies the type checker. The field can be any name found in a standing, so a
 * misspelt one is not caught when compiling and reads as undefined.
 */
const ofSides = (match: MatchRecord, field: string) =>
  competitorIds(match).map(id => standingOf(match, id)[field as 'score']);

/** After these visits, each field has these values for the two sides. */
const after = (choice: string, visits: string[], fields: Record<string, unknown[]>, options?: CasualOptions) => () => {
  // Visits pass from side to side in the turn order. For Half It, 'D15' by A1 makes 30, C1's blank
  // leaves the second side at 0, and A2's blank halves 30 to the expected 15. In the same way
  // three blanks on 99 Darts give [6, 3], because the first side has thrown twice.
  const match = throwVisits(t65Fixture(choice, options), ...visits);
  // The values of a field are listed as first side, then second side.
  return each(Object.entries(fields), ([field, values]) => same(ofSides(match, field), values));
};

const begins = (choice: string) => () => {
  const match = t65Fixture(choice);
  // Despite its name, player is keyed by side id in a team game; only in an Individual game are
  // its keys player ids.
  const { teamMode, player } = challengeEngine(match);
  // Sides alternate on every turn, and the members of a side alternate within it.
  return teamMode && same(Object.keys(player), competitorIds(match)) && turnOrderOf(match) === 'A1 C1 A2 C2';
};

/**
 * The number in a name is first plus the place in the list: with first 11, party-gotcha at place 4
 * becomes '15 party-gotcha Team engine initializes'. Reordering a list therefore renames its
 * checks.
 */
const numbered = (first: number, games: string[], says: string) =>
  Object.fromEntries(games.map((game, place) => [`${first + place} ${game} ${says}`, begins(game)]));

/**
 * These six take the numbers 11 to 16 and the practice routines start at 17, so a seventh entry
 * here would make two checks share a number.
 */
const PARTY = ['half-it', 'bermuda', 'hammer-cricket', 'shanghai', 'gotcha', 'killer'].map(game => `party-${game}`);

/**
 * A team's win is held in winnerSideId alone, and winnerId has to be null itself, not merely
 * absent.
 */
const wonByFirstSide = (match: MatchRecord) =>
  match.status === 'completed' && match.winnerSideId === sideIdOf(match, 0) && match.winnerId === null;

const counts = (choice: string, count: number) => () => {
  const match = t65Fixture(choice);
  // The result is set directly, with no dart thrown, so the counts below cannot depend on who
  // scored or threw.
  t65Complete(match, sideIdOf(match, 0));
  // The counts are derived from the shared document and not from this match object, so the
  // finished match is kept before they are read.
  keep(match);
  // A player missing from the map counts as 0, which lets the practice check expect 0 for all
  // four.
  return wonByFirstSide(match) && each(FOUR, id => (deriveMatchCountsByPlayer(state).get(id) ?? 0) === count);
};

const survivesExport = (choice: string) => () => {
  // The returned match is not used. What is examined is the copy that comes back through import,
  // so starting the game must leave it in the document, as the first match of the first night.
  t65Fixture(choice);
  const match = exportAndImport().nights[0]!.matches[0]!;
  // The validator throws on a bad record, as check 44 relies on, so a damaged engine may surface
  // here as an error and not as false.
  return match.engine!.teamMode && t65ValidateEngineRecord(match);
};

/**
 * The limit counts visits of one side, at three darts each: 33 visits are the 99 darts of one
 * routine and 19 visits the 57 of the other.
 */
const lastsVisits = (choice: string, visits: number) => () => {
  const match = throwVisits(t65Fixture(choice), BLANK);
  // A blank visit still uses three darts, and they are charged only to the side that threw.
  return challengeLimit(match) === visits && same(ofSides(match, 'darts'), [3, 0]);
};

/** Nobody has scored when the rounds run out. */
function tiedTactics(): MatchRecord {
  // The limit is set on the match already running. With one round allowed, the two turn ends
  // below, one for each side, use it up.
  const match = Object.assign(t65Fixture('cricket-tactics'), { maxRounds: 1 });
  endTargetTurn(match);
  endTargetTurn(match);
  return match;
}
/**
 * A finished match, a named winner or a missing decider each make this false; the optional
 * chaining keeps a match without an engine from throwing.
 */
const waitsForBull = ({ status, engine, winnerSideId }: MatchRecord) =>
  status === 'in-progress' && engine?.decider?.status === 'active' && !winnerSideId;

/**
 * Helpers such as begins, after and counts are called while this object is built, but they only
 * return checks. Their matches are started later, when a check runs.
 */
export const teamGames = group('v6.0 Tonight Universal Teams Expansion', {
  '01 Cricket Team match uses canonical MatchSides': () => {
    const match = t65Fixture('cricket-standard');
    // The ids are expected side by side, A1 A2 C1 C2, which differs from the throwing order A1 C1
    // A2 C2.
    return isTeamPlay(match) && validateMatchSides(match) && same(match.playerIds, FOUR);
  },
  '02 Standard Cricket shares Side marks': () => {
    const match = t65Fixture('cricket-standard');
    // Two marks stay below the three that close a target, so this tests sharing without any
    // overflow.
    applyCricketDart(nightOf(match), match, 20, 2);
    // The marks go to the side, while the dart event keeps the human who threw.
    return same(marksOfAll(match), [2, 0]) && same(throwersOf(match), ['A1']);
  },
  '03 No Score Cricket stores no overflow points': twoTrebles('cricket-no-score', [0, 0]),
  '04 Random Cricket has one shared target set': () => {
    const match = t65Fixture('cricket-random');
    // Removing duplicates makes the length a count of distinct targets, and sorting both lists
    // makes the comparison independent of their order.
    const targets = [...new Set(targetsOf(match))].sort();
    return (
      targets.length === 7 &&
      each(competitorIds(match), id => same(Object.keys(targetEngine(match).marks[id]!).sort(), targets))
    );
  },
  '05 Cut-Throat awards each open opposing Side': twoTrebles('cricket-cutthroat', [0, 60]),
  '06 Tactics stores Side board and human evidence': () => {
    const match = t65Fixture('cricket-tactics');
    applyTacticsDart(nightOf(match), match, 'D', 20, '20');
    return same(marksOfAll(match), [2, 0]) && same(throwersOf(match), ['A1']);
  },
  '07 Mickey scoring uses any opposing Side open': twoTrebles('mickey-1', [60, 0]),
  '08 Mickey no-score never adds points': twoTrebles('mickey-0', [0, 0]),
  '09 Cricket rotation A1 C1 A2 C2': () => {
    const match = t65Fixture('cricket-standard');
    // No dart is applied, so the events read below come from ending the turns.
    for (const _turn of FOUR) endTargetTurn(match);
    // An ended turn is recorded as three darts by its thrower, so twelve ids are expected, in four
    // runs of three.
    return same(
      throwersOf(match),
      ['A1', 'C1', 'A2', 'C2'].flatMap(id => [id, id, id]),
    );
  },
  '10 Team target turn order persisted separately from projection': () => orderIsNoProjection('cricket-standard'),
  ...numbered(11, PARTY, 'Team engine initializes'),
  ...numbered(17, PRACTICE_ROUTINES, 'Team Relay initializes'),
  '31 99 Darts workload is Side-owned 99 darts': lastsVisits('practice-99-at', 33),
  '32 Catch 40 attempt state is Side-owned': after('practice-catch-40', [BLANK], { attemptDarts: [3, 0] }),
  '33 Killer numbers belong to Sides': () => {
    const match = t65Fixture('party-killer');
    // A match without killer numbers gives an empty list, which fails against the two side ids
    // instead of throwing.
    return same(Object.keys(match.killerNumbers ?? {}), competitorIds(match));
  },
  '34 Team Challenge event retains human and Side': () => {
    const match = throwDarts(t65Fixture('practice-countup'), 'S20');
    return each(challengeEngine(match).events, dart => dart.playerId === 'A1' && dart.sideId === sideIdOf(match, 0));
  },
  '35 Team Relay advances A1 to C1 after complete visit': () =>
    whoThrows(throwVisits(t65Fixture('practice-countup'), THREE_TWENTIES)) === 'C1',
  '36 Team Relay Undo snapshot restores Side state and cursor': () => {
    const match = throwDarts(t65Fixture('practice-countup'), 'S20');
    // The score is read before the undo, because the undo works on this same match. Without it the
    // check could not show that the dart had counted at all.
    const scored = ofSides(match, 'score');
    undoLastEntry(nightOf(match), match);
    // The score goes from 20 back to 0, and A1 is still the one to throw.
    return same([scored, ofSides(match, 'score'), whoThrows(match)], [[20, 0], [0, 0], 'A1']);
  },
  '37 Team Relay reload preserves current human': () =>
    whoThrows(reloaded(throwVisits(t65Fixture('practice-countup'), THREE_TWENTIES))) === 'C1',
  '38 Practice remains excluded from competitive Match metric': counts('practice-countup', 0),
  '39 Competitive Team Cricket gives all four one Match': counts('cricket-standard', 1),
  '40 Team completed result keeps winnerId null': () => {
    const match = t65Fixture('cricket-standard');
    t65Complete(match, sideIdOf(match, 0));
    return wonByFirstSide(match);
  },
  '41 Zero-dart teammate remains participant with no evidence': () => {
    const match = t65Fixture('cricket-standard');
    // Only A1's turn goes by, so A2 has thrown nothing when the record is read.
    endTargetTurn(match);
    // Taking part follows from membership of a side, not from darts: A2 participates with 0, while
    // A1's ended turn counts as 3.
    return (
      getParticipantResult(match, 'A2').participated &&
      same(
        ['A1', 'A2'].map(id => t65HumanDarts(match, id)),
        [3, 0],
      )
    );
  },
  '42 Golf remains Individual-only': teamsForAllButGolf,
  '44 Invalid Team engine Side reference rejects': () => {
    const match = t65Fixture('cricket-standard');
    // Only the reference in the turn order is spoiled. The match's own sides stay as they were, so
    // the refusal has to come from checking the engine against them.
    match.engine!.turnOrder![0]!.sideId = 'BAD';
    return refuses(() => t65ValidateEngineRecord(match), /turn/i);
  },
  '45 Team v11 roundtrip validates': survivesExport('cricket-standard'),
  '46 No synthetic Player is created by expanded Teams': () => createsNoPlayer('practice-countup'),
  '47 State version remains 11': versionIsCurrent,
  '48 X01 Team path remains inherited': sidesScore,
  '49 Individual target engine remains Player-keyed': () => {
    const { teamMode, marks } = targetEngine(playGame('cricket-standard'));
    // With no sides given, the fixture plays A1 against C1, and the marks are keyed by those
    // player ids.
    return !teamMode && same(Object.keys(marks), ['A1', 'C1']);
  },
  '50 Individual challenge engine remains Player-keyed': () => {
    const { teamMode, player } = challengeEngine(playGame('practice-countup', 'A1'));
    return !teamMode && same(Object.keys(player), ['A1']);
  },
  '53 Contextual Practice Team Relay renderer is side-safe': onScreen(
    scorerScreen('practice-around-clock', TWO_PAIRS),
    offering('.t65-team-challenge .hit-key'),
    saying('A1 & A2', 'C1 & C2'),
  ),
  // The first visit scores on the first target; the side's second is blank.
  '54 Half It blank visit halves shared Team score': after(
    'party-half-it',
    ['D15', BLANK, BLANK],
    { score: [15, 0], progress: [2, 1] },
    { halfItMode: 'custom', halfItCustom: '15,16,17' },
  ),
  '55 Bermuda blank visit halves shared Team score': after('party-bermuda', ['D12', BLANK, BLANK], {
    score: [12, 0],
    progress: [2, 1],
  }),
  '56 Hammer blank visit applies penalty to shared Team score': after('party-hammer-cricket', [BLANK], {
    score: [-60, 0],
    progress: [1, 0],
  }),
  '57 Shanghai S D T by one human wins for Side only': () => {
    // Single, double and treble of the first target in one visit end the match at once, long
    // before the rounds run out.
    const match = throwVisits(t65Fixture('party-shanghai', { shanghaiMode: 'seven' }), 'S1 D1 T1');
    return wonByFirstSide(match) && ofSides(match, 'shanghais')[0] === 1;
  },
  '58 Gotcha resets an opposing Side sharing the landed total': after('party-gotcha', ['T20', THREE_TWENTIES], {
    score: [0, 60],
  }),
  '59 Killer activation and attack mutate Side-owned lives': () => {
    const match = t65Fixture('party-killer');
    // The numbers are read from the match, so the check holds whichever ones the sides were given.
    const [own, other] = ofSides(match, 'assignedNumber');
    // The order matters: the double of the side's own number makes it a killer, and only then does
    // the double of the other number cost the opponents a life.
    throwDarts(Object.assign(match, { ui6520KillerReady: true }), `D${own} D${other}`);
    return same(
      [ofSides(match, 'killer'), ofSides(match, 'lives')],
      [
        [true, false],
        [3, 2],
      ],
    );
  },
  '60 Around the Clock progress is shared by Team': after('practice-around-clock', ['S1', BLANK, 'S2'], {
    progress: [2, 0],
  }),
  '61 JDC Team Relay retains one 57-dart Side workload': lastsVisits('practice-jdc', 19),
  '62 41-60 checkout progress belongs to Side': after(
    'practice-41-60',
    ['S20 S20 S1'],
    { score: [1, 0], progress: [1, 0] },
    { practiceOutMode: 'straight' },
  ),
  '63 Catch 40 attempt count survives teammate relay handoff': after('practice-catch-40', [BLANK, BLANK, BLANK], {
    attemptDarts: [0, 3],
    progress: [1, 0],
  }),
  '64 Nine Darts attempt count is Side-owned across teammate turns': after(
    'practice-nine-dart-out',
    [BLANK, BLANK, BLANK],
    { attemptDarts: [6, 3] },
  ),
  '65 Random Checkout target sequence is shared match data': () => {
    const match = t65Fixture('practice-random-checkout');
    // Turned into text because challengeTarget is compared with the first entry by strict
    // equality.
    const targets = listOf(match.randomTargets).map(String);
    // Both sides must face the first of the ten targets, and neither standing may hold a list of
    // its own, since two lists could drift apart.
    return (
      targets.length === 10 &&
      each(
        competitorIds(match),
        id => challengeTarget(match, id) === targets[0] && !('randomTargets' in standingOf(match, id)),
      )
    );
  },
  '66 Bobs 27 miss penalty applies to Side only': after('practice-bobs-27', [BLANK], { score: [25, 27] }),
  '67 10 Bulls exact goal is Team-owned and Side wins': () => {
    // A double bull counts 2 and a single 1, so 2 + 2 + 1 reaches the goal of 5 exactly.
    const match = throwVisits(t65Fixture('practice-bulls', { bullGoal: 5 }), 'DB DB SB');
    return wonByFirstSide(match) && ofSides(match, 'score')[0] === 5;
  },
  // The visit is awarded when the turn is ended.
  '68 20s three trebles awards five to shared Team score': after('practice-20s', ['T20 T20 T20'], { score: [5, 0] }),
  '69 Count Up teammate contributions accumulate on one Side': after(
    'practice-countup',
    [THREE_TWENTIES, BLANK, 'S20'],
    { score: [80, 0] },
  ),
  '70 Cricket Count Up keeps marks on Side and evidence on Player': () => {
    const match = throwDarts(t65Fixture('practice-cricket-countup'), 'T20');
    // The score here counts marks, so a treble 20 is worth 3 and not 60.
    return same(ofSides(match, 'score'), [3, 0]) && same(throwersOf(match), ['A1']);
  },
  '71 99 Darts count accumulates across Side teammates': after('practice-99-at', [BLANK, BLANK, BLANK], {
    darts: [6, 3],
  }),
  '72 Round the World dart progression is Side-owned': after('practice-round-world', [BLANK, BLANK, BLANK], {
    darts: [6, 3],
  }),
  '73 Tactics exact round-limit tie arms isolated Team Bull': () => {
    const match = tiedTactics();
    // A1 and C1 used the only round, so the next member of each side in the turn order represents
    // it at the bull.
    return (
      waitsForBull(match) &&
      same(
        match.engine!.decider!.representatives.map(({ playerId }) => playerId),
        ['A2', 'C2'],
      )
    );
  },
  '74 Team Bull tie repeats and winner remains stat-isolated': () => {
    const match = tiedTactics();
    // A round of the decider takes one dart from each side. Two equal darts settle nothing and
    // move tieRound on to 2.
    for (const dart of ['SB', 'SB'] as const) t65BullEvent(match, dart);
    // This has to be read now, since the next two darts finish the match and end the waiting
    // state.
    const repeats = waitsForBull(match) && match.engine!.decider!.tieRound === 2;
    // The double bull beats the miss, which gives the match to the first side.
    for (const dart of ['DB', 'MISS'] as const) t65BullEvent(match, dart);
    // A2 and C2 threw only in the decider, so a count of 0 for both shows that its darts stay out
    // of their statistics.
    return repeats && wonByFirstSide(match) && each(['A2', 'C2'], id => !t65HumanDarts(match, id));
  },
  '75 Tied Team Relay result arms Bull rather than array-order winner': () =>
    waitsForBull(throwVisits(Object.assign(t65Fixture('practice-countup'), { maxRounds: 1 }), 'S20', 'S20')),
  '76 Practice Team Relay v11 engine validates': survivesExport('practice-countup'),
  '77 Party Team engine v11 validates': survivesExport('party-half-it'),
  '78 Competitive Team Party gives each participant one Match': counts('party-half-it', 1),
});
