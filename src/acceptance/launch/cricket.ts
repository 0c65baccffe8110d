/** The Cricket family from its setup into its scorer, with and without points. */
import { fieldsOf } from '../../core/json';
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { state } from '../../data/document';
import type { MatchFormat, MatchRecord, PlayMode } from '../../data/records';
import { m15bCanonicalGameId } from '../../domain/games/catalogue';
import { SINGLE_LEG } from '../../domain/match-format';
import { targetEngine } from '../../games/cricket/engine';
import { applyCricketDart, applyTacticsDart } from '../../games/cricket/play';
import { m15bBuildTargetLaunchConfig, m15bLaunchTarget } from '../../games/cricket/setup/launch';
import { targetWinReady } from '../../games/cricket/winning';
import { m14PreviewAdapter } from '../../setup/adapters';
import { m14GameCatalog } from '../../setup/catalogue';
import { type GameOptions, m14EnsureSetupDraft, m14SetupUi } from '../../setup/draft/draft';
import { m15bTestDraft, m15bWithTestState, m15r3TestDraft, useSetupFixture } from '../fixtures/drafts';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { nightOf } from '../fixtures/games';
import { count, has, parsed, tap, textOf, valuesOf } from '../fixtures/hands';
import { openDraft, START } from '../fixtures/open-draft';
import { each, same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { targetScorerKey } from '../fixtures/scorer-markup';
import { allOf, allPass, type Check, group, once, standalone } from '../runner';
import { setupLooks } from '../setup/family-looks';
import { noOldTeamControls, searchOnlyFilters } from '../setup/mode-and-players';
import { scorersShareShell } from '../setup/structure';
import { casualSidesFollowControls, previewsThrows } from '../setup/turn-order';
import { continuesIntoOptions, halfItAndGolf } from './half-it-and-golf';
import { lifecycleHolds, storageAndLooksHold, winLeg, winLegAndGoOn } from './legs';

/**
 * The order is kept as written: fiveGames sorts a copy, and VqM15CR2R3 publishes another copy.
 */
export const CRICKET_GAMES = ['cricket-standard', 'mickey-1', 'cricket-random', 'cricket-tactics', 'cricket-cutthroat'];
/**
 * The setup knows this choice as the string 'no-score', while the launched match holds it as
 * scoringMode false. Checks on a match therefore compare with false.
 */
const NO_SCORE = { scoringMode: 'no-score' };

/**
 * Takes a game through the real path of draft, launch config and match. The options come second
 * because most callers give them, whereas m15r3TestDraft takes them last, after mode and format.
 */
function launch(
  game: string,
  options: GameOptions = {},
  format: MatchFormat = SINGLE_LEG,
  mode?: PlayMode,
): MatchRecord {
  // The fixture comes first, because the config is built and the match launched on top of the
  // state it prepares.
  useSetupFixture();
  const config = m15bBuildTargetLaunchConfig(m15r3TestDraft(game, mode, format, options));
  return withoutDrawing(() => m15bLaunchTarget(config))!;
}

/**
 * An omitted format arrives as undefined, which makes the default of `launch` apply, so the sides
 * then play a single leg.
 */
const launchSides = (game: string, options: GameOptions, format?: MatchFormat) =>
  launch(game, options, format, 'teams');

/** The match has these fields, and is drawn by the shared scorer under this key. */
export const isGame = (match: MatchRecord, key: string, fields: object): boolean =>
  Object.entries(fields).every(([name, value]) => same(fieldsOf(match)[name], value)) && targetScorerKey(match) === key;

/** Everyone's points, the thrower's first, after the thrower has closed the first row and hit it once more. */
function pointsAfterSurplus(match: MatchRecord): number[] {
  // The target is read from the match and not written down here, since Random Cricket draws its
  // own order.
  const [night, target] = [nightOf(match), match.targets![0]!];
  // Tactics has its own function for a dart, which takes the kind of hit and the number apart. The
  // others take the target and its count of marks, here 3.
  const treble = () =>
    match.cricketVariant === 'tactics'
      ? applyTacticsDart(night, match, 'T', target, target)
      : applyCricketDart(night, match, target, 3);
  // The first treble closes the row with three marks, so the second is surplus as a whole. With 20
  // as the target in Cut-Throat it is worth 60, which goes to the opponent.
  withoutDrawing(() => [treble(), treble()]);
  const { events, points } = targetEngine(match);
  // Without this, a refused dart would leave the points at zero, and the checks that expect [0, 0]
  // would pass though nothing was played.
  if (events.length !== 2) throw new Error('A dart is refused.');
  // Points are kept under the id of a side when there are sides, else under that of the player.
  // Someone without an entry counts as 0, so the list has one number for each of them.
  return (match.sides?.map(side => side.id) ?? match.playerIds).map(id => points[id] ?? 0);
}

/**
 * The game is launched when the check runs, not when the group is put together, so each check has
 * a match of its own. The arguments after the points are those of `launch`, in its order.
 */
const surplusGives =
  (points: number[], ...game: Parameters<typeof launch>): Check =>
  () =>
    same(pointsAfterSurplus(launch(...game)), points);

function compactHeader(): boolean {
  openDraft(m15bTestDraft('cricket-standard'), 2, true);
  // Counts the step markers, so a missing or doubled step fails as well as a missing header.
  return (
    has('.m15r2-compact-header') &&
    count('[data-m14-step]') === 5 &&
    !textOf('[data-m14-setup-shell]').includes('Shared Select-a-Game Setup')
  );
}

function compactSummary(): boolean {
  openDraft(m15bTestDraft('cricket-standard'), 5);
  return textOf('.m15r2-summary-primary').includes('READY') && !has('.m14-summary-row');
}

function fiveGames(): boolean {
  // Both lists are compared whole after sorting, so an extra Cricket game in the catalogue fails
  // just as a missing one does, while the catalogue's order does not matter.
  const offered = m14GameCatalog().filter(({ family }) => family === 'cricket');
  return same(offered.map(({ id }) => id).sort(), [...CRICKET_GAMES].sort());
}

const scoringIsChosen = (): boolean =>
  each(CRICKET_GAMES, game => {
    // The options are drawn from a fresh draft of each game and parsed apart from the page, so no
    // setup has to be open.
    const panel = parsed(m14PreviewAdapter(game)!.optionsRenderer!(m15r3TestDraft(game)));
    // The order counts here: scoring is offered first.
    return same(valuesOf('data-m15b-target-value', panel), ['scoring', 'no-score']);
  });

const playedEveryWay = (): boolean =>
  each(CRICKET_GAMES, game => {
    const { family, capabilities: can } = m14PreviewAdapter(game)!;
    // Missing capabilities end the chain with undefined, which counts as a failure and does not
    // throw.
    return family === 'cricket' && can?.supportsIndividual && can.supportsTeams && can.supportsLegs && can.supportsSets;
  });

/** For a Random Cricket without points, of two legs or more. */
export function keepsRandomTargets(match: MatchRecord): boolean {
  // Copied before the leg is won, so that the comparison below is with the old order even if the
  // match's own list should be changed in place.
  const targets = [...match.targets!];
  winLegAndGoOn(match);
  // The second leg must be running with the same seven targets. A newly drawn order would fail,
  // since the lists are compared in sequence.
  return (
    targets.length === 7 &&
    same([match.engine?.phase, match.engine?.legNumber], ['active', 2]) &&
    isGame(match, 'cricket-random', { scoringMode: false, targets })
  );
}

function keepsTacticsOptions(): boolean {
  // These values must reach the config under the same names, unlike in tacticsForSides, where a
  // launched match holds the rounds as maxRounds.
  const options = { tacticsRange: 12, tacticsMode: 'slop', tacticsRounds: 80, tacticsOverkill: true };
  const draft = m15r3TestDraft('cricket-tactics', 'individual', SINGLE_LEG, options);
  const config = m15bWithTestState(() => m15bBuildTargetLaunchConfig(draft));
  // Laying the options over the config changes nothing only if the config already holds each of
  // them with the same value. Other fields of the config are left free.
  return same({ ...config, ...options }, config);
}

function tacticsWithoutPoints(): boolean {
  // A launched match is needed here, since the surplus is played with real darts. The last three
  // targets are the objectives that must remain when points are off.
  const match = launch('cricket-tactics', NO_SCORE);
  return same(pointsAfterSurplus(match), [0, 0]) && same(match.targets?.slice(-3), ['D', 'T', 'Bull']);
}

/** More points would lose a Cut-Throat that scores. */
function closureRace(): boolean {
  const match = launch('cricket-cutthroat', NO_SCORE);
  // The marks and points are the engine's own records, so what is written to them below is what
  // targetWinReady reads.
  const { marks, points } = targetEngine(match);
  // Asked before any mark is set, so that the result at the end is known to come from closing the
  // targets and not to have held from the start.
  const early = targetWinReady(match, 'A1');
  // Three marks close a target. A1 closes them all and is given 20 points while C1 has none, and
  // must still be ready to win, because without points only the closing counts.
  for (const target of match.targets!) marks.A1![target] = 3;
  points.A1 = 20;
  return !early && targetWinReady(match, 'A1');
}

/**
 * Undefined for a match without sides, which then fails the comparison in smallerSideStarts.
 */
const membersOf = (match: MatchRecord) => match.sides?.map(side => side.playerIds);
/**
 * The fixture's sides are uneven, one player against two, and the smaller is set to throw first.
 * Both the order of the sides and the first thrower depend on that.
 */
const SMALLER_SIDE_FIRST = [['C1'], ['A1', 'A2']];
/**
 * Checks the sides and the turn order separately: the sides could be listed rightly while the
 * first turn still went to A1.
 */
export const smallerSideStarts = (match: MatchRecord): boolean =>
  match.playMode === 'teams' &&
  same(membersOf(match), SMALLER_SIDE_FIRST) &&
  match.engine?.turnOrder?.[0]?.playerId === 'C1';

function randomForSides(): boolean {
  const match = launchSides('cricket-random', NO_SCORE);
  return smallerSideStarts(match) && match.targets?.length === 7 && match.scoringMode === false;
}

function tacticsForSides(): boolean {
  // These two keep their names from setup to match, so they serve as options and as expected
  // fields. The rounds change theirs: tacticsRounds 20 is expected as maxRounds 20. The overkill
  // option is compared in keepsTacticsOptions.
  const rules = { tacticsRange: 13, tacticsMode: 'slop' };
  const match = launchSides('cricket-tactics', { ...NO_SCORE, ...rules, tacticsRounds: 20, tacticsOverkill: true });
  return isGame(match, 'cricket-tactics', { ...rules, playMode: 'teams', maxRounds: 20, scoringMode: false });
}

function secondLeg(): boolean {
  const match = launch('cricket-standard', NO_SCORE, firstToLegs(2));
  // The phase and A1's win must be read while the match is paused between the legs, before the
  // next line moves it on.
  const paused = winLeg(match) === 'leg-complete' && match.legWins.A1 === 1;
  ops.hfAdvanceLeg(match);
  const { phase, legNumber, activeIndex } = match.engine!;
  // An activeIndex of 1 means that the second player opens the second leg, though A1 opened the
  // first. The scoring mode must still be off after the reset.
  return paused && same([phase, legNumber, activeIndex, match.scoringMode], ['active', 2, 1, false]);
}

function secondSet(): boolean {
  const match = launch('cricket-tactics', { ...NO_SCORE, tacticsMode: 'strict' }, firstToSets(2));
  // One won leg completes the set in this format. The returned phase is that of the pause, while
  // the engine read on the next line is already in the second set.
  const paused = winLegAndGoOn(match) === 'set-complete';
  const { phase, setNumber } = match.engine!;
  return paused && same([phase, setNumber, match.scoringMode, match.tacticsMode], ['active', 2, false, 'strict']);
}

function startsOnce(): boolean {
  // The draft is opened at its last step, where START is, so the launch goes through the button
  // and not through the launch function as in the other checks.
  openDraft(m15r3TestDraft('cricket-random', 'individual', SINGLE_LEG, NO_SCORE), 5, true);
  tap(START);
  // Exactly one night shows that a single tap launched once. The setup must also be gone from the
  // page and the scorer drawn in its place, so a match that was merely stored does not pass.
  return (
    state.nights.length === 1 &&
    !has('#m14-setup-preview-root') &&
    state.ui.currentKind === 'casual' &&
    state.nights[0]!.matches[0]!.scoringMode === false &&
    has('#main [data-m13d-target-scorer="cricket-random"]')
  );
}

/**
 * Several names share one check, so changing a check can affect more than one line here and in
 * cricketSetup. The Golf R1 entry picks checks of halfItAndGolf by a pattern on their names, so
 * renaming those with "Golf production START" there changes what is covered here.
 */
export const scoringModes = group(
  'M1.5C-R2/R3 COMPACT SETUP + CRICKET SCORING MODE',
  {
    'R2 shell uses compact header and all five conceptual steps': compactHeader,
    'R2 final summary is compact without legacy summary rows': compactSummary,
    'R2 density CSS forbids zoom and transform scaling': () => once(setupLooks).cricket.shell.unscaled,
    'R2 Team-size sliders remain absent': noOldTeamControls,
    'R3 exposes exactly five modern Cricket identities': fiveGames,
    'R3 all five expose shared Scoring and No Score options': scoringIsChosen,
    'R3 all five adapters support Individual Teams Legs and Sets': playedEveryWay,
    'Legacy Cricket and Mickey no-score identities normalize without State migration': allOf(
      () => same(['cricket-no-score', 'mickey-0'].map(m15bCanonicalGameId), ['cricket-standard', 'mickey-1']),
      versionIsCurrent,
    ),
    'Standard Cricket No Score launches through shared Target scorer': () =>
      isGame(launch('cricket-standard', NO_SCORE), 'cricket-standard', {
        type: 'cricket',
        cricketVariant: 'standard',
        scoringMode: false,
      }),
    'Mickey No Score remains one Mickey identity and shared scorer': () =>
      isGame(launch('mickey-1', NO_SCORE), 'mickey', { type: 'mickey', scoringMode: false }),
    'Random Cricket retains one generated target order in No Score': () =>
      keepsRandomTargets(launch('cricket-random', NO_SCORE, firstToLegs(2))),
    'Random Cricket Scoring retains overflow behavior': () => {
      // The expected points are worked out from the drawn target, which is a string. If the first
      // is 17, the surplus treble gives the thrower 51 and the opponent 0.
      const match = launch('cricket-random');
      return same(pointsAfterSurplus(match), [Number(match.targets![0]) * 3, 0]);
    },
    'Random Cricket No Score suppresses overflow points': surplusGives([0, 0], 'cricket-random', NO_SCORE),
    'Tactics options retain range Strict Slop round limit and overkill': keepsTacticsOptions,
    'Tactics No Score suppresses overflow while retaining objectives': tacticsWithoutPoints,
    'Cut-Throat Scoring still gives overflow points to open opponents': surplusGives([0, 60], 'cricket-cutthroat'),
    'Cut-Throat No Score suppresses opponent transfer': surplusGives([0, 0], 'cricket-cutthroat', NO_SCORE),
    'Cut-Throat No Score completion becomes pure closure race': closureRace,
    'Team Random No Score uses uneven Teams and saved shared target set': randomForSides,
    'Team Tactics No Score preserves Team target architecture': tacticsForSides,
    'Team Cut-Throat No Score suppresses opponent transfer': surplusGives(
      [0, 0],
      'cricket-cutthroat',
      NO_SCORE,
      SINGLE_LEG,
      'teams',
    ),
    'Scoring mode survives next Leg': secondLeg,
    'Scoring mode survives next Set': secondSet,
    'Actual modern START wiring launches Random Cricket exactly once': startsOnce,
    'One shared Target scorer owner remains authoritative': allOf(scorersShareShell, scoringIsChosen),
    'Player search Balance Teams uneven Teams and starter controls remain shared': allOf(
      searchOnlyFilters,
      casualSidesFollowControls,
      previewsThrows,
    ),
    'Golf R1 production Start regression remains green': allPass(halfItAndGolf, /Golf production START/),
    'M1.5A lifecycle regression remains green': lifecycleHolds,
    'State 11 and storage key remain unchanged': versionIsCurrent,
  },
  true,
);

function mickeyWithoutPoints(): boolean {
  // The older id 'mickey-0' goes in, and the draft must come out as 'mickey-1' with points
  // switched off. The draft is read after entering, since that is what fills it.
  const entered = continuesIntoOptions('mickey-0');
  const { game, gameOptions } = m14EnsureSetupDraft();
  return entered && same([game, gameOptions.scoringMode], ['mickey-1', 'no-score']);
}

function sidesInSets(game: string, key: string, fields: object, options: GameOptions = {}): boolean {
  // Two sets of two legs each. The same format is launched and then expected in the match, so it
  // must pass through the setup unchanged.
  const matchFormat = firstToSets(2, 2);
  const match = launchSides(game, options, matchFormat);
  return smallerSideStarts(match) && isGame(match, key, { ...fields, matchFormat });
}

/**
 * Reuses the checks above where the older promise is the same, and adds those for Mickey, for
 * sides in sets and for entering from the picker.
 */
export const cricketSetup = group(
  'M1.5B CRICKET + MICKEY SETUP MIGRATION',
  {
    'Cricket setup catalog exposes one Mickey Mouse identity': fiveGames,
    'Standard Cricket adapter enables Individual Teams Legs and Sets': playedEveryWay,
    'Mickey exposes Scoring and No Score in one options renderer': scoringIsChosen,
    'Production Cricket Continue enters shared setup at Options': () =>
      continuesIntoOptions('cricket-standard') && m14SetupUi.draft?.game === 'cricket-standard',
    'Production Mickey No Score route keeps one Mickey identity': mickeyWithoutPoints,
    'Standard Cricket Individual Legs launches shared modern Target scorer': () =>
      isGame(launch('cricket-standard', {}, firstToLegs(2)), 'cricket-standard', {
        type: 'cricket',
        cricketVariant: 'standard',
        matchFormat: firstToLegs(2),
        playerIds: ['A1', 'C1'],
      }),
    'Standard Cricket unequal Teams Sets honors Throw First side': () =>
      sidesInSets('cricket-standard', 'cricket-standard', { type: 'cricket' }),
    'Mickey Scoring Individual launches canonical shared scorer': () =>
      isGame(launch('mickey-1'), 'mickey', { type: 'mickey', scoringMode: true }),
    'Mickey No Score unequal Teams launches with Sets lifecycle': () =>
      sidesInSets('mickey-1', 'mickey', { type: 'mickey', scoringMode: false }, NO_SCORE),
    'Target completion returns to shared Leg transition and reset adapter': secondLeg,
    'Balance Teams and starting-side behavior remain available': casualSidesFollowControls,
    'State 11 storage and M1.4G visual contract remain intact': storageAndLooksHold,
  },
  true,
);

/**
 * Both records below publish this same array, in the order in which the options panel offers the
 * choices.
 */
const SCORING_MODES = ['scoring', 'no-score'];

export const VqM15CR2R3 = {
  milestone: 'M1.5C-R3-compact-setup-cricket-scoring-mode-unification',
  stateVersion: STATE_VERSION,
  cricketGames: [...CRICKET_GAMES],
  scoringModes: SCORING_MODES,
  runTests: standalone(scoringModes),
};

/**
 * Besides the checks, it hands out the setup's own functions, not copies, so a caller can build a
 * config and launch it in the same way as `launch` does.
 */
export const VqM15BCricketMickey = {
  milestone: 'M1.5B-cricket-mickey-setup-migration',
  stateVersion: STATE_VERSION,
  migratedGames: ['cricket-standard', 'mickey-1'],
  mickeyOptions: SCORING_MODES,
  adapterFor: m14PreviewAdapter,
  buildConfig: m15bBuildTargetLaunchConfig,
  launchConfig: m15bLaunchTarget,
  runTests: standalone(cricketSetup),
};
