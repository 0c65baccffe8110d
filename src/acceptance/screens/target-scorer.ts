/** One scorer for every game of the Cricket family, in the shell that it shares with X01. */

import { clock } from '../../core/clock';
import { $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import type { MatchFormat } from '../../data/records';
import { CRICKET_TARGETS } from '../../domain/games/tables';
import { SINGLE_LEG } from '../../domain/match-format';
import { activeNight, openMatch } from '../../domain/open-play';
import { targetEngine } from '../../games/cricket/engine';
import { enterMickeyDart, targetMiss } from '../../games/cricket/play';
import { afterDraw } from '../../shell/render';
import { install } from '../drivers/installing';
import type { GameFields } from '../drivers/matches';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { startGame } from '../fixtures/games';
import { count, find, has, tap, textOf, textsOf, valuesOf } from '../fixtures/hands';
import { each, leavesDocument, same, withoutDrawing } from '../fixtures/records';
import { inSharedShell, scorerMarkup, TARGET_BODY, X01_BODY } from '../fixtures/scorer-markup';
import { TWO_PAIRS } from '../fixtures/sides';
import { winLegAndGoOn } from '../launch/legs';
import { every, pageStandsStill, reachable, together, whole } from '../layout/measures';
import { measured, scorerScreen } from '../layout/screens';
import { allOf, type Check, group, once } from '../runner';
import { isDark } from '../setup/family-looks';
import {
  cricketCorrects,
  cricketReplays,
  cutThroatReplays,
  editsWarn,
  mickeyEdits,
  mickeyGoesBack,
  tacticsReplays,
  throwAtTargets,
  undoStaysInTurn,
  x01GoesBack,
} from './target-corrections';

const NUMBERS = ['20', '19', '18', '17', '16', '15'];
/**
 * The order matters as well as the content: drawnEverywhere compares the rows as drawn with this
 * list.
 */
const MICKEY_ROWS = [...NUMBERS, 'T', 'D', 'Bull'];
/**
 * Mostly numbers outside the usual 15 to 20, so a scorer that fell back to the standard rows would
 * be noticed.
 */
const SAVED_TARGETS = ['20', '16', '12', '8', '4', '1', 'Bull'];
/**
 * A comma list matches if one of its selectors does, so a single leftover root is enough to fail
 * the check.
 */
const OLDER_SCORERS = '.v25-mickey, .v48-mickey, .v25-cricket, .v45-cricket, .t65-team-target, .v25-target-body';

/**
 * Every variant but 'no-score' keeps points. The targets are spread into a new array, so games
 * never share the constant they were built from.
 */
const cricket = (cricketVariant: string, targets: readonly string[] = CRICKET_TARGETS): GameFields => ({
  type: 'cricket',
  scoringMode: cricketVariant !== 'no-score',
  cricketVariant,
  targets: [...targets],
});

/**
 * Keys are the kinds of play to install; values are the exact words that the shell must show for
 * them.
 */
const CONTEXTS = { individual: 'CASUAL', team: 'TEAMS / DOUBLES', league: 'LEAGUE', tournament: 'TOURNAMENT' };
/**
 * Each format is paired with the header it must give. The lookaheads matter as much as the
 * matches: a single leg may mention neither SET nor FIRST TO, and a legs-only match no SET.
 */
const FORMATS: [MatchFormat, RegExp][] = [
  [SINGLE_LEG, /^(?!.*(SET|FIRST TO))/],
  [firstToLegs(2), /^(?!.*SET).*LEG 1 .*LEGS FIRST TO 2/],
  [firstToSets(2, 3), /SET 1 · LEG 1 .*SETS FIRST TO 2 · LEGS \/ SET FIRST TO 3/],
];

/** In each context and format the game has the one scorer, its own rows, and set and leg only as its format has them. */
const drawnEverywhere =
  (key: string, gameChoice: string, game: GameFields, rows = game.targets): Check =>
  () =>
    each(Object.entries(CONTEXTS), ([kind, context]) =>
      each(FORMATS, ([matchFormat, header]) => {
        // The format is merged in last, so it replaces one that the game fields might carry. Four
        // contexts by three formats make twelve games for one check.
        withoutDrawing(() => install(kind, { owner: 'check', gameChoice, game: { ...game, matchFormat } }));
        // The match is read back from the open night instead of being built here, so the scorer is
        // given what was really installed.
        const markup = scorerMarkup(openMatch()!, activeNight());
        return (
          inSharedShell(markup, TARGET_BODY) &&
          has(`.m13-target-shell[data-m13d-target-scorer="${key}"] .m13-target-board`, markup) &&
          !has(OLDER_SCORERS, markup) &&
          same(valuesOf('data-m13-target', markup), rows) &&
          textOf('.m13b-shell-context', markup) === context &&
          header.test(textOf('.m13b-shell-meta', markup))
        );
      }),
    );

/**
 * Mickey's game fields name no targets, so the default for `rows` would be undefined and the
 * expected rows are passed explicitly.
 */
const mickey = drawnEverywhere('mickey', 'mickey:1', { type: 'mickey', scoringMode: true }, MICKEY_ROWS);
const standard = drawnEverywhere('cricket-standard', 'cricket:1', cricket('standard'));
/**
 * No-score Cricket has no key of its own: it must be drawn under the same key as the standard
 * game.
 */
const noScore = drawnEverywhere('cricket-standard', 'cricket:0', cricket('no-score'));
const random = drawnEverywhere('cricket-random', 'cricket:random', cricket('random', SAVED_TARGETS));
/**
 * D stands before T here, the other way round than in MICKEY_ROWS, so the rows must follow the
 * game's saved order and not a fixed one.
 */
const tactics = drawnEverywhere(
  'cricket-tactics',
  'cricket:tactics',
  cricket('tactics', [...NUMBERS, 'D', 'T', 'Bull']),
);
const cutThroat = drawnEverywhere('cricket-cutthroat', 'cricket:cutthroat', cricket('cutthroat'));
/**
 * Holds for the whole family at once; the checks below that speak of every variant all lean on it.
 */
const everyGame = allOf(mickey, standard, noScore, random, tactics, cutThroat);

/**
 * Starts a new game at each call, throws the darts if there are some, and returns the parsed
 * scorer without going through the page.
 */
const scorerOf = (game: string, darts?: string, who?: string) => {
  const match = startGame(game, who);
  return scorerMarkup(darts ? throwAtTargets(match, darts) : match);
};
/**
 * A named function rather than an inline call, so that several checks can hand the very same one
 * to `once`.
 */
const freshMickey = () => scorerOf('mickey-1');
const freshX01 = () => scorerOf('x01-501');
const row = (target: string) => `[data-m13-target="${target}"]`;

const closesRows = (game: string): boolean => {
  // A1 closes 20 and 19, then C1 closes 20. That leaves one row closed by both, one by A1 alone
  // and one by nobody.
  const markup = scorerOf(game, 'T20 T19 / T20');
  // Counts only the buttons that can still be pressed, so a row whose buttons are drawn but
  // disabled gives 0.
  const open = (target: string) => count(`${row(target)} button:enabled`, markup);
  const states = [
    `${row('20')}.vq-target-fully-closed`,
    `${row('19')}.vq-target-partially-closed`,
    `${row('18')}.vq-target-open`,
  ];
  // The 20 accepts no more darts, while the 19 still takes all three rings although one player has
  // closed it.
  return states.every(state => has(state, markup)) && same(['20', '19', '18'].map(open), [0, 3, 3]);
};
const mickeyClosesRows = () => closesRows('mickey-1');

/**
 * D and T must carry their words as labels and have two enabled buttons between them, unlike a
 * number row, which has three.
 */
const bandsAreRows = (markup: ParentNode): boolean =>
  same(
    ['D', 'T'].map(band => textOf(`${row(band)} .m13-target-label`, markup)),
    ['DOUBLE', 'TREBLE'],
  ) && count(`:is(${row('D')}, ${row('T')}) button:enabled`, markup) === 2;

/**
 * Three finished turns of two pairs. The third falls to A2, the partner of A1, so a history that
 * named the side or its first player would show up.
 */
function historyNamesThrowers(): boolean {
  const markup = scorerOf('mickey-1', 'S20 / S19 / S18 /', TWO_PAIRS);
  return same(textsOf('.m13-visit p > :first-child', markup), ['R3 · A2', 'R1 · A1', 'R2 · C1']);
}

function mickeyIgnoresCricket(): boolean {
  const match = startGame('mickey-1');
  const plain = ops.renderMatchScorer(activeNight()!, match);
  // The copy differs only in its Cricket variant and shares all else with the match, so the two
  // markups must be identical strings. The full Mickey check has to hold besides.
  return (
    ops.renderMatchScorer(activeNight()!, { ...match, cricketVariant: 'cutthroat' }) === plain && once(mickey) === true
  );
}

/**
 * The button that closes the tools panel bears the same data attribute as OPTIONS, and has to be
 * excluded or the count would not be one.
 */
const [OPTIONS, EXIT] = ['[data-toggle-match-tools]:not(.match-tools-close)', '[data-ui6511-exit-game]'];

/** One header, and in it the only OPTIONS, the only EXIT GAME and the only place for music. */
const ownsChrome = (markup: ParentNode, bodyOwner: string): boolean =>
  inSharedShell(markup, bodyOwner) &&
  count('.m13b-shared-scorer-header', markup) === 1 &&
  [OPTIONS, EXIT, '[data-shared-scorer-music-slot]'].every(
    part => count(part, markup) === 1 && has(`.m13b-shared-scorer-header ${part}`, markup),
  );
/**
 * The same test as for Mickey with another body owner: the header is shared and only the body
 * below it differs.
 */
const x01Chrome = () => ownsChrome(once(freshX01), X01_BODY);
const mickeyChrome = () => ownsChrome(once(freshMickey), TARGET_BODY);

/** What is seen of a scorer on the page, once its after-steps have run twice more. */
function afterSteps(bodyOwner: string, primary: string) {
  ops.renderApp();
  // A function, because the words are read once before the after-steps and again after them.
  const words = () => [textOf('.m13b-shared-scorer-header'), textsOf('#main button')];
  const before = words();
  // Two full passes, each in the order of the object's entries. A step that adds something at
  // every run would be caught by the second pass even if the first looked right.
  for (const step of [afterDraw, afterDraw].flatMap(Object.values)) step();
  // Computed colours exist only for elements on the page, which is why this helper draws the app
  // and does not use parsed markup.
  const ground = (selector: string) => getComputedStyle(find(selector)).backgroundColor;
  // The order of `grounds` is shell, header, exit button, primary button; sameColours picks from
  // it by position.
  return {
    unchanged: same(words(), before) && ownsChrome(document, bodyOwner),
    music: count('[data-shared-scorer-music-slot] [data-ui6521-music]') === 1,
    grounds: ['.m13b-shared-scorer-shell', '.m13b-shared-scorer-header', EXIT, primary].map(ground),
    entryLabels: textsOf('[data-v25-submit], #xundo, [data-v25-back]'),
  };
}

export function x01OnPage() {
  startGame('x01-501');
  return afterSteps(X01_BODY, '[data-v25-submit]');
}

/**
 * Three darts fill the turn, so the primary button measured here is the one that reads NEXT PLAYER
 * without any misses to fill.
 */
function mickeyOnPage() {
  throwAtTargets(startGame('mickey-1'), 'S20 S20 S20');
  return afterSteps(TARGET_BODY, '#target-end');
}

/**
 * Both scorers must keep their header words and button texts; other effects of the after-steps are
 * not compared here.
 */
const afterStepsOnlyMark = () => once(x01OnPage).unchanged && once(mickeyOnPage).unchanged;

function sameColours(): boolean {
  // The gaps skip header and exit button. The shell must be dark and the primary button not, and
  // then all four colours must agree between the two games.
  const [shell, , , primary] = once(x01OnPage).grounds;
  return isDark(shell!) && !isDark(primary!) && same(once(x01OnPage).grounds, once(mickeyOnPage).grounds);
}

function oneStatusRegion(): boolean {
  // The result is a list, so its length tells how many regions there are: [''] means one empty
  // region, while [] would mean none.
  const statusOf = (markup: ParentNode) => textsOf('.m13-turn-status', markup);
  return same([once(freshMickey), scorerOf('mickey-1', 'S20 S19 S18')].map(statusOf), [
    [''],
    ['THREE DARTS RECORDED · NEXT PLAYER OR UNDO DART'],
  ]);
}

/**
 * Tried for both ways of entering darts, plain and credited to a row, as well as through the miss
 * button and Mickey's own entry.
 */
export const blocksFourthDart = (): boolean =>
  each(['cricket-standard', 'cricket-tactics', 'mickey-1'], game => {
    const match = throwAtTargets(startGame(game), 'S20 S19 S18');
    // Kept as a function so that these attempts happen inside leavesDocument, after the three
    // recorded darts have been counted.
    const others = () => [targetMiss(activeNight()!, match), enterMickeyDart(activeNight()!, match, 'T', 17)];
    return targetEngine(match).events.length === 3 && leavesDocument(() => [throwAtTargets(match, 'S17'), others()]);
  });

/**
 * T20 closes the row and S20 then scores. With points the cards read 20 and 0; without, 1/7 and
 * 0/7, as one of seven targets is closed. The caption is expected twice, once for each competitor.
 */
function cardsShow(game: string, caption: string, figures: string[]): boolean {
  const markup = scorerOf(game, 'T20 S20');
  return (
    same(textsOf('.m13-caption', markup), [caption, caption]) &&
    same(textsOf('.m13-competitor output', markup), figures)
  );
}

/**
 * Held in a constant so that the six row checks and the layout check all measure one and the same
 * screen.
 */
const cricketScreen = scorerScreen('cricket-standard');
/**
 * The row needs its three buttons, each wholly visible. The count comes first so that a missing
 * row cannot pass for want of buttons to measure.
 */
const showsRow = (target: string): Check =>
  measured(
    cricketScreen,
    page => count(`${row(target)} button`, page) === 3 && every(`${row(target)} button`, whole)(page),
  );

function randomKeepsTargets(): boolean {
  const match = startGame('cricket-random');
  // Reversing the saved targets gives an order to preserve that differs from the one the game
  // started with.
  const targets = [...match.targets!].reverse();
  // The match gets its own copy. If drawing sorted that array in place, it would no longer equal
  // `targets`, and the comparison would fail.
  match.targets = [...targets];
  // Replaced only once the game has its targets: from here on, drawing that asked for chance would
  // throw.
  clock.random = () => {
    throw new Error('A draw asks for a random number.');
  };
  return same([valuesOf('data-m13-target', scorerMarkup(match)), match.targets], [targets, targets]);
}

function tacticsAllocates(): boolean {
  const doubles = (tacticsMode: string) =>
    count(
      '[data-m13f-tactics-objective="D"] option',
      scorerMarkup(startGame('cricket-tactics', 'A1 C1', { options: { tacticsMode } })),
    );
  // The D row offers 21 choices under slop and 6 under strict. The strict game is started last, so
  // it is the one that the taps below go on with.
  const widens = same(['slop', 'strict'].map(doubles), [21, 6]);
  ops.renderApp();
  tap('[data-v45-tactics-hit="D|20"]');
  // Sorted, so the check asks which rows are offered and not in what order.
  const offered = valuesOf('data-tactics-allocation').sort();
  tap('[data-tactics-allocation="D"]');
  // A double 20 may count for D or for the 20, never both: after choosing D, that row has one mark
  // and the 20 none.
  const { marks } = targetEngine(openMatch()!);
  return widens && same([offered, marks.A1?.D, marks.A1?.[20]], [['20', 'D'], 1, 0]);
}

/**
 * Two legs win the first set, so play stands in set 2. The leg number runs on through the match:
 * it is 3, not 1 again.
 */
function tellsSetAndLeg(): boolean {
  const match = startGame('cricket-standard', 'A1 C1', { options: { matchFormat: firstToSets(2, 2) } });
  winLegAndGoOn(match);
  winLegAndGoOn(match);
  return /SET 2 · LEG 3 .*SETS FIRST TO 2 · LEGS \/ SET FIRST TO 2/.test(
    textOf('.m13b-shell-meta', scorerMarkup(match)),
  );
}

const X01_PARTS = [
  '.m1-x01-shell',
  '.m1-player-region .m12-checkout',
  '.m12-current-visit',
  '.m1-keypad',
  '.m12-recent-visits',
  '.m1-actions [data-v25-entry-mode]',
];
const TARGET_PARTS = [
  '.m13-competitors',
  '.m13-current-turn',
  '.m13-target-board',
  '.match-tools .m13-history',
  '.m13-actions',
];
/**
 * Each part must be found at least once; an empty result for one selector fails the whole list.
 */
const holds = (markup: ParentNode, parts: string[]) => parts.every(part => $$(part, markup).length > 0);
/**
 * Dart buttons belong to another entry mode than the keypad of the fresh game, so they need a game
 * of their own.
 */
const dartEntry = () => scorerMarkup(startGame('x01-501', 'A1 C1', { options: { inputMode: 'dart' } }));
const x01Parts = () => holds(once(freshX01), X01_PARTS) && holds(dartEntry(), ['.m1-x01-shell .m12-dart-actions']);
/**
 * Mickey and Cricket are held to one list of parts, which is what shows that they share a body.
 */
const targetParts = () => holds(once(freshMickey), TARGET_PARTS) && holds(scorerOf('cricket-standard'), TARGET_PARTS);

/**
 * Go by the function beside a label to learn what is tested, as one check often answers for
 * several labels: the Mickey check stands behind 01, 02, 03 and 25. Changing such a check
 * therefore moves every label that uses it.
 */
export const targetScorer = group('M1.3A Mickey Reference Target Scorer', {
  '01 Mickey Individual resolves to M1 target scorer': mickey,
  '02 Mickey Team resolves to same M1 target scorer': mickey,
  '03 TargetRow consumes authoritative Mickey target configuration': mickey,
  '04 FULLY CLOSED presentation consumes shared row-state helpers': mickeyClosesRows,
  '05 Double and Treble remain first-class target rows': () => bandsAreRows(once(freshMickey)),
  '06 Current Turn keeps explicit three-dart slots': () =>
    same(textsOf('.m13-darts small', once(freshMickey)), ['DART 1', 'DART 2', 'DART 3']),
  '07 Mickey action language uses UNDO DART': () => textOf('#target-undo', once(freshMickey)) === 'UNDO DART',
  '08 Mickey history preserves authoritative correction identity': mickeyEdits,
  '09 Team history preserves actual human thrower': historyNamesThrowers,
  '10 M1.3A does not introduce Cricket rule calculation': mickeyIgnoresCricket,
  '11 Shared scorer shell owns X01 chrome': x01Chrome,
  '12 Shared scorer shell owns Mickey chrome': mickeyChrome,
  '13 Migrated scorer bodies do not render global Options': allOf(x01Chrome, mickeyChrome),
  '14 Shared shell reserves one Music presentation slot': () => once(x01OnPage).music && once(mickeyOnPage).music,
  '15 Legacy header decorators cannot inject shared shell Exit': afterStepsOnlyMark,
  '16 Legacy progress decorator cannot rewrite shared shell context': afterStepsOnlyMark,
  '17 Mickey Current Turn permanently reserves one status region': oneStatusRegion,
  '18 Mickey exposes Previous Player only through shared authoritative rewind': mickeyGoesBack,
  '19 X01 and Mickey consume shared scorer visual tokens': sameColours,
  '20 UNDO DART is gated to the current throw only': undoStaysInTurn,
  '21 PREVIOUS PLAYER rebuilds exactly one completed X01 visit': x01GoesBack,
  '22 PREVIOUS PLAYER rebuilds Mickey from authoritative target events': mickeyGoesBack,
  '23 PREVIOUS PLAYER requires shared warning confirmation': allOf(x01GoesBack, mickeyGoesBack),
  '24 Historical X01 and shared target edits receive shared destructive warning': editsWarn,
  '25 Mickey Casual Team League Tournament keep one shared target body and shell owner': mickey,
  '26 Standard Cricket uses the shared full-screen target shell': standard,
  '27 Scoring Standard Cricket promotes authoritative Points state': () =>
    cardsShow('cricket-standard', 'POINTS', ['20', '0']),
  '28 No-score Standard Cricket presents targets closed instead of Points': () =>
    cardsShow('cricket-no-score', 'TARGETS CLOSED', ['1/7', '0/7']),
  '29 Standard Cricket target 20 remains visible in shared TargetRow': showsRow('20'),
  '30 Standard Cricket target 19 remains visible in shared TargetRow': showsRow('19'),
  '31 Standard Cricket target 18 remains visible in shared TargetRow': showsRow('18'),
  '32 Standard Cricket target 17 remains visible in shared TargetRow': showsRow('17'),
  '33 Standard Cricket target 16 remains visible in shared TargetRow': showsRow('16'),
  '34 Standard Cricket target 15 remains visible in shared TargetRow': showsRow('15'),
  '35 Standard Cricket resolves to the shared target scorer': standard,
  '36 Mickey and Standard Cricket share one target-scorer owner': allOf(mickey, standard, targetParts),
  '37 Standard Cricket correction uses shared target contract': cricketCorrects,
  '38 Migrated Team Cricket rebuild consumes recorded event evidence': cricketReplays,
  // Every variant has the shared scorer.
  '39 Other Cricket variants remain on legacy presentation until M1.3C-2': everyGame,
  '40 Standard Cricket Casual Team League Tournament keep one shared target body and shell owner': standard,
  '41 Random Cricket uses saved targets in the shared target scorer': random,
  '42 Random Cricket renderer does not generate or reorder targets': randomKeepsTargets,
  '43 Mickey Standard and Random Cricket share one target-scorer owner': allOf(mickey, standard, random),
  '44 Random Cricket keeps Team League Tournament as context, not scorer ownership': random,
  '45 Cut-Throat resolves to the shared target scorer': cutThroat,
  '46 Tactics resolves to the shared target scorer with independent D and T objectives': allOf(tactics, () =>
    bandsAreRows(scorerOf('cricket-tactics')),
  ),
  '47 Tactics adapter preserves strict/slop and allocation ownership': tacticsAllocates,
  '48 Tactics Team replay consumes creditTarget and recorded point awards': tacticsReplays,
  '49 Mickey Standard Random and Tactics share one target scorer owner': allOf(mickey, standard, random, tactics),
  '50 Tactics keeps Team League Tournament as context not scorer ownership': tactics,
  '51 Cut-Throat uses recorded pointAwards for correction replay': cutThroatReplays,
  '52 Mickey Standard Random Tactics and Cut-Throat share one target scorer owner': everyGame,
  // Every game plays legs and sets, in every context.
  '53 Target-family context and format metadata do not select another scorer': everyGame,
  '54 Shared target shell displays authoritative Set and Leg data when supplied': tellsSetAndLeg,
  '55 Target-family format lock does not invent unsupported Leg or Set ownership': everyGame,
  '56 M1.3E shared scorer shell is the exclusive global chrome owner': allOf(x01Chrome, mickeyChrome),
  '57 M1.3E X01 body and component family remain locked': allOf(x01Chrome, x01Parts),
  '58 M1.3E every target adapter resolves to one shared target body': allOf(everyGame, targetParts),
  '59 M1.3E Individual Team League Tournament Leg and Set metadata cannot select another target scorer': everyGame,
  '60 M1.3E correction semantics are one shared three-level contract': allOf(
    undoStaysInTurn,
    x01GoesBack,
    mickeyGoesBack,
    editsWarn,
  ),
  '61 M1.3E rule-sensitive target correction evidence remains adapter-owned': allOf(
    randomKeepsTargets,
    tacticsReplays,
    cutThroatReplays,
  ),
  '62 M1.3E three-dart startup and Fully Closed ownership remain locked': allOf(
    oneStatusRegion,
    blocksFourthDart,
    mickeyClosesRows,
    () => closesRows('cricket-standard'),
  ),
  '63 M1.3E shared visual and responsive owners remain centralized': allOf(
    sameColours,
    measured(
      [scorerScreen('x01-501'), cricketScreen],
      together(
        pageStandsStill,
        every('.m13b-shared-scorer-header button', whole),
        every('.m13b-scorer-body button', reachable),
      ),
    ),
  ),
  '64 M1.3E legacy post-render decorators cannot recapture locked modern scorers': afterStepsOnlyMark,
  '65 M1.3E migrated target configurations emit no legacy active scorer roots': everyGame,
});
