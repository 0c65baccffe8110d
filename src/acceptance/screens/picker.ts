/** What the picker offers of each family: its tiles, and the options behind them. */

import { state } from '../../data/document';
import { openMatch } from '../../domain/open-play';
import { v30BermudaSequence, v30ShanghaiSequence } from '../../games/challenge/rules/party';
import { vqHandleNativeBack } from '../../page/layers';
import { m14EnsureSetupDraft } from '../../setup/draft/draft';
import { setPage } from '../../shell/navigation/navigation';
import { optionControl, showPickerStep } from '../fixtures/forms';
import { startGame } from '../fixtures/games';
import { fill, goTo, tap, textOf, valuesOf } from '../fixtures/hands';
import { playGame } from '../fixtures/play';
import { same } from '../fixtures/records';
import { showSetup } from '../fixtures/setup';
import { allShown, together } from '../layout/measures';
import { offering, onScreen, saying } from '../layout/promises';
import { setupScreen } from '../layout/screens';
import type { Check } from '../runner';
import { allOf, group, once } from '../runner';
import { PRACTICE_ROUTINES } from './games/practice';

/**
 * Tiles in a hidden panel are left out, so those of another family do not count.
 */
const TILES = '.game-panel:not([hidden]) [data-game-choice]';

/** The tiles that can be seen, as game and title. */
const tilesOf = (family: string) => () => {
  // Navigates and then reads, so calling a reader changes the page. Each result is a pair of game
  // and title, which lets a check find a tile by what it is called and confirm where it leads.
  goTo('games', { gameCategory: family });
  return allShown(TILES, document).map(tile => [tile.dataset.gameChoice!, textOf('strong', tile)] as const);
};
/**
 * These are readers and not lists: nothing is opened while the module loads. Each is one fixed
 * function, and that same function is handed to `once` by the rows that need it.
 */
const [cricketTiles, practiceTiles, partyTiles] = [tilesOf('cricket'), tilesOf('practice'), tilesOf('party')];
/**
 * map makes a new array before sort reorders it, so the list that `once` returned keeps its own
 * order for others who use it.
 */
const gamesAmong = (tiles: typeof cricketTiles) =>
  once(tiles)
    .map(([game]) => game)
    .sort();

/**
 * Filters by title and expects exactly one pair. Two tiles with the same title fail, and so does a
 * single tile that leads to another game.
 */
const oneCricketTile = (title: string, game: string) => () =>
  same(
    once(cricketTiles).filter(([, shown]) => shown === title),
    [[game, title]],
  );
export const oneMickeyTile = oneCricketTile('Mickey Mouse', 'mickey-1');
/**
 * Besides the one Cricket tile, the version without scoring must not have a tile of its own; it is
 * a choice in the options, as offersNoScoring checks.
 */
export const oneStandardTile = allOf(
  oneCricketTile('Cricket', 'cricket-standard'),
  () => !gamesAmong(cricketTiles).includes('cricket-no-score'),
);

/**
 * Kept in alphabetical order, because gamesAmong sorts what it finds and the lists are compared
 * place by place. A new game has to be inserted where it sorts.
 */
const PARTY = ['bermuda', 'golf', 'gotcha', 'half-it', 'hammer-cricket', 'killer', 'shanghai'];
export const sevenPartyTiles = (): boolean =>
  same(
    gamesAmong(partyTiles),
    PARTY.map(game => `party-${game}`),
  );
export const golfTile = (): boolean => gamesAmong(partyTiles).includes('party-golf');

/** The options step of the game shows controls for these fields, and these texts. */
function exposes(game: string, fields: string[], ...texts: string[]): Check {
  // The step is opened when the check runs, not when it is built. Fields are names that
  // optionControl turns into selectors, and controls and texts must hold on the same drawn step.
  return () => {
    showPickerStep(2, { game });
    return together(offering(...fields.map(optionControl)), saying(...texts))(document);
  };
}

/**
 * Proves both ends of the range by overshooting them. A range input holds its value within its
 * limits, so typing 0 lands on 5 and +5 gives 10, while typing 500 lands on 100 and -5 gives 95. A
 * lower end of 0 would give 5 instead.
 */
export const goalRangesTo100 =
  (game: string, field: string): Check =>
  () => {
    showPickerStep(2, { game });
    const goal = `[data-goal-target="${field}"]`;
    // The order matters: the value goes in first, then the step button moves it, and the output is
    // read last. Reading the output shows that the text follows the slider as well as the button.
    const goalAfter = (typed: string, by: number) => {
      fill(`${goal} input[type="range"]`, typed);
      tap(`${goal} [data-goal-delta="${by}"]`);
      return textOf(`${goal} output`);
    };
    return offering(goal)(document) && same([goalAfter('0', 5), goalAfter('500', -5)], ['10', '95']);
  };

/**
 * Named because the option panels and the follow-up group use it as well as its own family's
 * concern.
 */
export const bullGoalRanges = goalRangesTo100('practice-bulls', 'practice-bulls-goal-input');

/** In the shared setup. */
export const offersNoScoring =
  (game: string): Check =>
  () => {
    showSetup(game, 2);
    // The second entry is the one tapped. Both choices are looked for after the tap, so neither
    // may vanish once one is chosen, and the draft must hold the choice and not just the button's
    // look.
    const modes = ['scoring', 'no-score'].map(mode => `[data-m15b-target-value="${mode}"]`);
    tap(modes[1]!);
    return offering(...modes)(document) && m14EnsureSetupDraft().gameOptions.scoringMode === 'no-score';
  };

/**
 * The Tactics row builds its control names from the words listed: 'Range' becomes `tacticsRange`.
 * The overkill option is found through its label, since the label is what the row expects to be
 * offered.
 */
export const cricketChoices = group('Cricket interface v2.8', {
  'Cricket selector shows one Mickey Mouse tile': oneMickeyTile,
  'Tactics exposes target, strict/slop, rounds and overkill': onScreen(
    setupScreen('cricket-tactics', 2),
    offering(
      ...['Range', 'Mode', 'Rounds'].map(option => `[data-m15r3-target-option="tactics${option}"]`),
      'label:has([data-m15r3-tactics-overkill])',
    ),
  ),
  'Mickey exposes scoring/no scoring choice': offersNoScoring('mickey-1'),
});

export const aroundTheClockOptions = exposes('practice-around-clock', ['atc-order', 'atc-mode', 'atc-hits']);

/**
 * PRACTICE_ROUTINES is copied before sorting, because sort works in place and would reorder the
 * shared list for its other users. A tile without a routine fails the first row just as a routine
 * without a tile does.
 */
export const practiceChoices = group('Practice interface v2.9', {
  'Practice library groups all 14 routines': () => same(gamesAmong(practiceTiles), [...PRACTICE_ROUTINES].sort()),
  'Around the Clock exposes order, section and hit count': aroundTheClockOptions,
  '9 Darts exposes base and fallback': exposes('practice-nine-dart-out', ['nine-fallback', 'practice-start']),
  '99 Darts exposes section and target grid': exposes('practice-99-at', ['practice-section', 'practice-target']),
  "Bob's 27 exposes Bull and negative-score options": exposes(
    'practice-bobs-27',
    ['bobs-sequence'],
    'Allow negative score',
  ),
  'Random Checkout exposes finish rule and range': exposes('practice-random-checkout', [
    'practice-out',
    'random-checkout-min',
    'random-checkout-max',
  ]),
  'Cricket Count Up exposes target range': exposes('practice-cricket-countup', ['practice-cricket-low']),
});

/** The numbers are drawn, and can be changed by hand, where the players stand in their order. */
export const killerOptions = allOf(
  exposes('party-killer', ['killer-lives', 'killer-segment', 'killer-self-rule']),
  () => {
    // Needs named players, since each number belongs to one of them.
    showPickerStep(5, { game: 'party-killer', players: ['A1', 'C1'] });
    // Looked for before the start button is tapped, because the form is left then.
    const offered = offering('.before-start [data-killer-number]')(document);
    // The two numbers are different and set by hand, so they must replace whatever was drawn. They
    // arrive in the match as the strings '7' and '8', under the players' ids.
    fill('[data-killer-number="A1"]', '7');
    fill('[data-killer-number="C1"]', '8');
    tap('#casual-start-button');
    return offered && same(openMatch()?.killerNumbers, { A1: '7', C1: '8' });
  },
);
export const gotchaOptions = exposes('party-gotcha', ['gotcha-out', 'party-rounds']);

/**
 * Two rows go past the form to the sequence a started game plays, so an option that is shown but
 * has no effect would be caught there. The joined Shanghai targets read 1234567, which fixes both
 * their number and their order.
 */
export const partyChoices = group('Party interface v3.0', {
  'Hammer exposes section and wild-number mode': exposes('party-hammer-cricket', [
    'hammer-section',
    'hammer-wild-mode',
  ]),
  'Killer exposes lives, section, number mode and self-hit rule': killerOptions,
  'Shanghai exposes 7, 20 and random target runs': exposes(
    'party-shanghai',
    ['shanghai-mode'],
    '1 → 7',
    '1 → 20',
    'Random order',
  ),
  'Bermuda exposes default and random sequences': exposes('party-bermuda', ['bermuda-mode'], 'D, T, Bull, DB'),
  'Gotcha exposes out rule and round limit': gotchaOptions,
  'Bermuda default has 13 targets including DB': () => {
    // The length and the last entry are checked together, so a DB that replaced another target or
    // stood elsewhere would fail.
    const targets = v30BermudaSequence(playGame('party-bermuda'));
    return targets.length === 13 && targets.at(-1) === 'DB';
  },
  'Shanghai 1→7 produces seven targets': () =>
    v30ShanghaiSequence(playGame('party-shanghai', 'A1', { shanghaiMode: 'seven' })).join('') === '1234567',
});

export function familiesStandOnce(): boolean {
  // The stored order names one real family and one that does not exist. Party must come first, the
  // unknown name must be dropped, and the families left out of the setting follow as x01, cricket
  // and practice.
  state.settings.gameCategoryOrder = ['party', 'unknown'];
  goTo('games');
  return same(valuesOf('data-game-tab'), ['party', 'x01', 'cricket', 'practice']);
}

export function backKeepsFamily(): boolean {
  // Three families are in play so that the answer shows its source: x01 was browsed, practice
  // belongs to the game started, and party is written in later. Back must give practice.
  goTo('games', { gameCategory: 'x01' });
  startGame('practice-bulls');
  setPage('home');
  // Overwrites the live value after the screen has been left. A Back that restored only the page
  // would leave party standing.
  state.ui.gameCategory = 'party';
  vqHandleNativeBack();
  return state.ui.gameCategory === 'practice';
}
