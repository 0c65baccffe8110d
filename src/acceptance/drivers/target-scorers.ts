/** By these a harness on a device puts a match of each game into the live page, throws its darts and reads the result. */
import { clone, oneOf } from '../../core/json';
import { ops } from '../../core/operations';
import { gateway } from '../../data/gateway';
import type { MatchRecord, NightRecord } from '../../data/records';
import { change, save } from '../../data/save';
import { tacticsTargets } from '../../domain/games/cricket-targets';
import { CRICKET_TARGETS, TACTICS_RANGES } from '../../domain/games/tables';
import { isPaused } from '../../domain/match/lifecycle';
import { hfFormat } from '../../domain/match-format';
import { activeNight, openMatch } from '../../domain/open-play';
import { competitorIds, isTeamPlay, isX01 } from '../../domain/sides/sides';
import { isMickey, MARKS_TO_CLOSE, scorerOf, targetEngine, targetsOf } from '../../games/cricket/engine';
import {
  applyCricketDart,
  applyMickeyDart,
  applyTacticsDart,
  endTargetTurn,
  enterTacticsDart,
} from '../../games/cricket/play';
import { setMarks } from '../../games/cricket/rules';
import {
  m13dIsStandardCricket,
  m13eIsRandomCricket,
  m13fIsTacticsCricket,
  m13gIsCutthroatCricket,
} from '../../games/cricket/screens/variants';
import { declareWinner, targetClosedAll, targetWinReady } from '../../games/cricket/winning';
import { enterX01Dart, submitX01 } from '../../games/x01/play';
import { install } from './installing';
import { m13aAuditMarkup, m13aFixtureHTML } from './scorer-markup';
import {
  m13aRuntimeSnapshot,
  m13cStateSnapshot,
  m13dRuntimeSnapshot,
  m13eRuntimeSnapshot,
  m13fRuntimeSnapshot,
  m13gRuntimeSnapshot,
  m13hFormatRuntimeSnapshot,
} from './snapshots';

/**
 * Tells whether a match belongs to the game that a driver serves. Each driver is bound to one such
 * test, so a dart meant for one game cannot land in another.
 */
type IsGame = (match: MatchRecord) => boolean;

function openMatchOf(isGame: IsGame): MatchRecord | null {
  const match = openMatch();
  return match && isGame(match) ? match : null;
}

/** Acts on the open match and answers its snapshot; null when it is of another game. */
function play(isGame: IsGame, act: (night: NightRecord | null, match: MatchRecord) => unknown) {
  const match = openMatchOf(isGame);
  // The action is skipped when the open match is of another game, and null is what the caller
  // gets. A missing night is passed on as null, so a match can be played without one.
  if (match) act(activeNight() ?? null, match);
  // Reads the same match object that was acted on, after the action, instead of asking for the
  // open match again. It therefore reports this match even if the action has closed it.
  return m13cStateSnapshot(match);
}

/**
 * Takes the game first and gives the dart function for it. Without a target the dart goes to the
 * first one of the match: on the board ['20', '16', ...] a bare call throws at 20 with multiplier
 * 1. An empty string is not replaced, because `??` reacts to null and undefined alone.
 */
const cricketDart =
  (isGame: IsGame) =>
  (target?: string | number, multiplier = 1) =>
    play(isGame, (night, match) => applyCricketDart(night, match, target ?? targetsOf(match)[0]!, multiplier));

const endTurn = (isGame: IsGame) => () => play(isGame, (_night, match) => endTargetTurn(match));

/**
 * The literal true lets a caller chain a read behind the save with `&&`.
 */
function persist(): true {
  save();
  return true;
}

/**
 * The part that the cricket fixtures have in common. A caller that needs other values, such as
 * `scoringMode` false, must put them after the spread.
 */
const cricket = (cricketVariant: string, targets: readonly string[]) => ({
  type: 'cricket',
  cricketVariant,
  scoringMode: true,
  targets,
});

function m13aInstallRuntimeFixture(kind = 'individual') {
  install(kind, { owner: 'm13a', game: { type: 'mickey', scoringMode: true }, gameChoice: 'mickey:1' });
  return m13aRuntimeSnapshot();
}

/**
 * The starting score serves twice: 301 gives the type '301' and the choice '301:1'. It answers the
 * state of the match and not, like the other installers, what the page shows.
 */
function m13cInstallX01RuntimeFixture(kind = 'individual', start = 501, inputMode = 'dart') {
  const game = { type: String(start), inputMode, roundLimit: 15, entryMode: 'visit' };
  install(kind, { owner: 'm13c', prefix: 'm13c_x_', game, gameChoice: `${start}:1` });
  return m13cStateSnapshot(openMatch());
}

/**
 * Scoring picks both the variant and the choice: true gives 'standard' with 'cricket:1', false
 * gives 'no-score' with 'cricket:0'. The `inTournament` part names 'standard' in both cases.
 */
function m13dInstallRuntimeFixture(kind = 'individual', scoringMode = true) {
  const cricketVariant = scoringMode ? 'standard' : 'no-score';
  // `scoringMode` stands after the spread because `cricket` sets it to true.
  install(kind, {
    owner: 'm13d',
    game: { ...cricket(cricketVariant, CRICKET_TARGETS), scoringMode },
    stage: { cricketVariant },
    gameChoice: scoringMode ? 'cricket:1' : 'cricket:0',
    inTournament: { cricketVariant: 'standard' },
  });
  return m13dRuntimeSnapshot();
}

/**
 * Game, stage and choice are all built from one variant, so they cannot disagree. The number of
 * players is left undefined unless the caller gives it.
 */
function installVariant(kind: string, owner: string, variant: string, targets: readonly string[], players?: number) {
  const choice = `cricket:${variant}`;
  const stage = { cricketVariant: variant, choice, targets };
  install(kind, { owner, game: cricket(variant, targets), stage, gameChoice: choice, players });
}

const RANDOM_BOARDS = [
  ['20', '16', '12', '8', '4', '1', 'Bull'],
  ['19', '18', '17', '10', '7', '2', 'Bull'],
];
/**
 * Turns any input into one of the two boards. -3 becomes 3, and 3 % 2 picks the second; 2.9
 * becomes 2 and picks the first. Text that is no number gives NaN, which `|| 0` sends to the first
 * board. The spread hands out a new array, so a caller cannot change the constant.
 */
const m13eFixtureTargets = (set: unknown = 0): string[] => [
  ...RANDOM_BOARDS[Math.abs(Math.trunc(Number(set))) % RANDOM_BOARDS.length || 0]!,
];

function m13eInstallRuntimeFixture(kind = 'individual', set: unknown = 0) {
  installVariant(kind, 'm13e', 'random', m13eFixtureTargets(set));
  return m13eRuntimeSnapshot();
}

type TacticsOptions = Partial<Record<'range' | 'mode' | 'overkill' | 'maxRounds', unknown>>;

/**
 * Brings loose options to values the game knows. A `maxRounds` of '50' becomes 50, while 30 or a
 * missing one becomes 20; null turns into 0, which is in the list and stays. A mode other than
 * 'slop' reads as 'strict'.
 */
function m13fFixtureOptions({ range, mode, overkill, maxRounds }: TacticsOptions) {
  // Settled before the object is built, because the targets must be worked out from the accepted
  // range and not from the one asked for.
  const tacticsRange = oneOf(Number(range), TACTICS_RANGES, 15);
  return {
    tacticsRange,
    tacticsMode: oneOf(mode, ['slop'], 'strict'),
    tacticsOverkill: Boolean(overkill),
    maxRounds: oneOf(Number(maxRounds), [0, 20, 50, 80], 20),
    targets: tacticsTargets({ tacticsRange }),
  };
}

function m13fInstallRuntimeFixture(kind = 'individual', options?: TacticsOptions | null) {
  // The parameter may be null, which a default in the signature would let through to the
  // destructuring and a throw. The same rules then go to both the game and the stage.
  const rules = m13fFixtureOptions(options ?? {});
  install(kind, {
    owner: 'm13f',
    game: { ...cricket('tactics', rules.targets), ...rules },
    stage: { cricketVariant: 'tactics', ...rules },
    gameChoice: 'cricket:tactics',
  });
  return m13fRuntimeSnapshot();
}

function m13gInstallRuntimeFixture(kind = 'individual', count: unknown = 3) {
  // Keeps the number of players between 2 and 5: 3.9 gives 3, 9 gives 5, and 0 gives 2. NaN would
  // pass through both `Math.min` and `Math.max`, so `|| 0` removes it first and such input ends at
  // 2.
  const players = Math.min(5, Math.max(2, Math.trunc(Number(count)) || 0));
  installVariant(kind, 'm13g', 'cutthroat', CRICKET_TARGETS, players);
  return m13gRuntimeSnapshot();
}

/** Closes the whole board for one competitor, sets everyone's points, and asks the rule whether he has won. */
function m13gDiagnosticWinReady(scoreId?: string | null, pointMap: Record<string, unknown> = {}) {
  // The marks and points are set on the open match itself, not on a copy, so the match stays
  // changed after the answer.
  const match = openMatchOf(m13gIsCutthroatCricket);
  const ids = match ? competitorIds(match) : [];
  // An empty or missing id means the first competitor. With no match this is undefined, which the
  // next line catches before it is used.
  const id = scoreId || ids[0]!;
  if (!match || !ids.includes(id)) return null;
  const [engine, targets] = [targetEngine(match), targetsOf(match)];
  // Closes the board for this one competitor; the marks of the others stay as they were.
  for (const target of targets) setMarks(engine, id, target, MARKS_TO_CLOSE);
  // Everyone's points are overwritten, including those the map leaves out. With { a: 40 } and
  // competitors a and b, a gets 40 and b gets 0.
  for (const competitor of ids) engine.points[competitor] = Number(pointMap[competitor]) || 0;
  // The rule has to be asked last, once both the marks and the points are in place.
  return {
    ready: targetWinReady(match, id),
    id,
    points: clone(engine.points),
    closed: targetClosedAll(engine, id, targets),
    team: isTeamPlay(match),
  };
}

/**
 * Builds on the plain cricket fixture and then gives its match a format of several legs or sets.
 * Null means that no standard cricket match was open after the install.
 */
function m13hInstallStandardFormatFixture(kind = 'individual', mode = 'legs') {
  m13dInstallRuntimeFixture(kind);
  const match = openMatchOf(m13dIsStandardCricket);
  if (!match) return null;
  const counts = { legsToWin: 1, setsToWin: 1, legsPerSetToWin: 1 };
  // Two wins are needed at one level and one at the others: 'sets' asks for two sets of one leg
  // each, anything else for two legs. One completed leg therefore does not reach the target.
  const format = mode === 'sets' ? { ...counts, mode, setsToWin: 2 } : { ...counts, mode: 'legs', legsToWin: 2 };
  // The win tables are emptied together with the new format, so wins counted under another format
  // cannot carry over.
  Object.assign(match, { matchFormat: hfFormat(format), legWins: {}, setWins: {}, currentSetLegWins: {} });
  // The lifecycle is set up after the match carries its format, and the draw follows, because the
  // snapshot below reads part of its answer from the page.
  ops.hfInitLifecycle(match);
  ops.renderApp();
  return m13hFormatRuntimeSnapshot();
}

function completeStandardFixture() {
  const match = openMatchOf(m13dIsStandardCricket);
  if (!match) return null;
  // Ends the leg without a dart: the competitor that `scorerOf` names is declared the winner,
  // whatever the marks say.
  change(() => declareWinner(activeNight() ?? null, match, scorerOf(match)));
  return m13hFormatRuntimeSnapshot();
}

/**
 * Moves on to the next leg when the match is paused and otherwise changes nothing. Unlike the
 * function above it answers a snapshot in either case, even when the open match is of another
 * game.
 */
function advanceStandardFixture() {
  const match = openMatchOf(m13dIsStandardCricket);
  if (match && isPaused(match)) change(() => ops.hfAdvanceLeg(match));
  return m13hFormatRuntimeSnapshot();
}

/**
 * The outer keys and member names are what a caller holds on to, so renaming one breaks the
 * harness. Most throwing functions have defaults, so that a bare call is already a full dart or
 * visit.
 */
export const targetScorerDrivers = {
  VqM13ATargetScorer: {
    fixtureHTML: m13aFixtureHTML,
    auditMarkup: m13aAuditMarkup,
    installRuntimeFixture: m13aInstallRuntimeFixture,
    runtimeSnapshot: m13aRuntimeSnapshot,
  },
  VqM13CCorrection: {
    snapshot: m13cStateSnapshot,
    // Looks up the open match at the call, while `snapshot` beside it takes whichever match it is
    // handed.
    activeSnapshot: () => m13cStateSnapshot(openMatch()),
    installX01Fixture: m13cInstallX01RuntimeFixture,
    testX01Dart: (ring = 'T', number: string | number = 20) =>
      play(isX01, (night, match) => enterX01Dart(night, match, ring, number)),
    // The score may come as text: '60' is entered as the number 60.
    testX01Visit: (score = 60) => play(isX01, (night, match) => submitX01(night, match, Number(score))),
    // `credit` names the target that receives the dart, apart from the ring and number that were
    // hit. It is passed as text, the form in which targets are kept.
    testMickeyDart: (ring = 'S', number: string | number = 20, credit: string | number = 20) =>
      play(isMickey, (night, match) => applyMickeyDart(night, match, ring, number, String(credit))),
    testEndTargetTurn: endTurn(isMickey),
  },
  VqM13DTargetScorer: {
    installRuntimeFixture: m13dInstallRuntimeFixture,
    runtimeSnapshot: m13dRuntimeSnapshot,
    testDart: cricketDart(m13dIsStandardCricket),
    testEndTurn: endTurn(m13dIsStandardCricket),
  },
  VqM13ERandomCricket: {
    installRuntimeFixture: m13eInstallRuntimeFixture,
    runtimeSnapshot: m13eRuntimeSnapshot,
    testDart: cricketDart(m13eIsRandomCricket),
    fixtureTargets: m13eFixtureTargets,
    // Saves first and then answers what the gateway reads back, so a caller can check what was
    // stored. The other fixtures of this name answer just true.
    persistRuntimeFixture: () => persist() && gateway.readRaw(),
  },
  VqM13FTactics: {
    installRuntimeFixture: m13fInstallRuntimeFixture,
    runtimeSnapshot: m13fRuntimeSnapshot,
    // With a credit the dart is applied to that target at once; without one it takes the entry
    // path, as a dart whose target is not yet settled. Null, '' and 0 all count as no credit.
    testDart: (ring = 'S', number: string | number = 20, credit?: string | number | null) =>
      play(m13fIsTacticsCricket, (night, match) =>
        credit
          ? applyTacticsDart(night, match, ring, number, String(credit))
          : enterTacticsDart(night, match, ring, number),
      ),
    testEndTurn: endTurn(m13fIsTacticsCricket),
    persistRuntimeFixture: persist,
  },
  VqM13GCutthroat: {
    installRuntimeFixture: m13gInstallRuntimeFixture,
    runtimeSnapshot: m13gRuntimeSnapshot,
    testDart: cricketDart(m13gIsCutthroatCricket),
    winReadyDiagnostic: m13gDiagnosticWinReady,
    persistRuntimeFixture: persist,
  },
  VqM13DFormatLock: {
    installStandardFormatFixture: m13hInstallStandardFormatFixture,
    completeStandardFixture,
    advanceStandardFixture,
    runtimeSnapshot: m13hFormatRuntimeSnapshot,
  },
};
