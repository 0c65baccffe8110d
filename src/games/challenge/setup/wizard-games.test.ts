/*
 * Takes practice and party games through the setup wizard, from the chosen game to the started
 * match. `setUp` puts players and entries into the shared state and the wizard's draft, settles
 * and returns the drawn form as text; `start` then makes a match from what was left there, so it
 * has to come second. The cases compare the fields of that match, the markup, or the step and
 * reason at which the form stops. The bare imports are needed for their side effects, since the
 * game families register themselves when loaded. State is module-wide, which is why it is replaced
 * before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clock } from '../../../core/clock';
import { ops } from '../../../core/operations';
import { replaceState, state } from '../../../data/document';
import { settle } from '../../../data/save';
import { vqRememberGameSelection } from '../../../domain/games/selection';
import '../../../domain/match/start/start';
import { renderGameSelector } from '../../../setup/picker/picker';
import { ui658ValidationReason } from '../../../setup/wizard/gates';
import { ui653SwapSetupSides } from '../../../setup/wizard/sides/changes';
import { ui657Ensure } from '../../../setup/wizard/state';
import { choosePlayMode, startChosenGame } from '../../../setup/wizard/steps';
import { aDocument } from '../../../testing/documents';
import { useStorage } from '../../../testing/storage';
import '..';
import { PANELS } from './panels';

// A fresh document keeps the draft and nights of one test out of the next. Drawing the whole app
// is replaced by an empty function, because the tests ask for the markup of the picker directly.
beforeEach(() => {
  useStorage();
  replaceState(aDocument());
  ops.renderApp = () => {};
});
// Puts the real clock back after a test has fixed it. `void` keeps the hook from returning the
// value of the call.
afterEach(() => void vi.restoreAllMocks());

type Entries = Record<string, string | boolean>;

/** `who` is an order, or two sides with a bar between them. Answers the form as it is drawn. */
function setUp(gameId: string, who: string, entries: Entries = {}): string {
  // Player ids are single letters here: 'ca|b' becomes [['c', 'a'], ['b']], 'a|' has an empty
  // second side, and '' gives one empty order.
  const rosters = who.split('|').map(side => [...side]);
  state.ui.page = 'games';
  vqRememberGameSelection(gameId);
  if (rosters.length > 1) {
    state.ui.hfTeamRosters = rosters;
    choosePlayMode('teams');
  } else state.ui.ui653IndividualOrder = rosters[0];
  // A string stands for the value of a field and a boolean for the state of a checkbox, so
  // `'bobs-negative': false` is stored as `{ checked: false }`, which differs from leaving the
  // entry out.
  for (const [id, entry] of Object.entries(entries)) {
    ui657Ensure().draft[id] = typeof entry === 'string' ? { value: entry } : { checked: entry };
  }
  // Comes before the drawing, so that the returned markup shows the settled state.
  settle();
  return String(renderGameSelector());
}

/**
 * Reads the first match of the newest night. If the start was refused and no night exists, this
 * throws instead of returning nothing.
 */
function start() {
  startChosenGame();
  return state.nights.at(-1)!.matches[0]!;
}

/**
 * A row holds the game, the entries by control id and the fields expected in the match. Several
 * rows probe limits and defaults: a minimum of 999 comes out as 120, an empty maximum as 170, and
 * 7 rounds as 20, while 0 rounds stays 0. The panel test below reads the same table, so a game
 * added to PANELS needs a row here too.
 */
const GAMES: [string, Entries, object][] = [
  [
    'practice-around-clock',
    { 'atc-order': 'down', 'atc-mode': 'treble', 'atc-hits': '3' },
    { atcOrder: 'down', atcMode: 'treble', atcHits: 3 },
  ],
  [
    'practice-nine-dart-out',
    { 'practice-start': '81', 'nine-fallback': 'previous' },
    { practiceStart: 81, nineFallback: 'previous' },
  ],
  [
    'practice-99-at',
    { 'practice-section': 'double', 'practice-target': 'Bull' },
    { practiceSection: 'double', practiceTarget: 'Bull' },
  ],
  ['practice-bobs-27', {}, { bobsIncludeBull: true, bobsAllowNegative: true }],
  [
    'practice-bobs-27',
    { 'bobs-sequence': '20', 'bobs-negative': false },
    { bobsIncludeBull: false, bobsAllowNegative: false },
  ],
  [
    'practice-random-checkout',
    { 'practice-out': 'master', 'random-checkout-min': '999', 'random-checkout-max': '' },
    { practiceOutMode: 'master', randomCheckoutMin: 120, randomCheckoutMax: 170 },
  ],
  [
    'practice-cricket-countup',
    { 'practice-cricket-low': '12', 'challenge-rounds': '50' },
    { practiceCricketLow: 12, maxRounds: 50 },
  ],
  ['practice-countup', { 'challenge-rounds': '0' }, { maxRounds: 0 }],
  ['practice-countup', { 'challenge-rounds': '7' }, { maxRounds: 20 }],
  ['practice-170', { 'challenge-rounds': '5' }, { maxRounds: 5 }],
  ['practice-bulls', { 'practice-bulls-goal-input': '13' }, { bullGoal: 15 }],
  [
    'practice-20s',
    { 'number-accuracy-target-input': '7', 'number-accuracy-goal-input': '100' },
    { accuracyTarget: 7, accuracyGoal: 100 },
  ],
  ['practice-41-60', {}, {}],
  ['practice-catch-40', {}, {}],
  ['practice-jdc', {}, {}],
  ['practice-round-world', {}, {}],
  [
    'party-hammer-cricket',
    { 'hammer-section': 'double', 'hammer-wild-mode': 'custom', 'hammer-wild-2': '3' },
    { hammerSection: 'double', hammerWilds: ['14', '3'] },
  ],
  [
    'party-killer',
    { 'killer-lives': '6', 'killer-segment': 'entire', 'killer-self-rule': 'lose-status' },
    { killerLives: 6, killerSegment: 'entire', killerSelfRule: 'lose-status' },
  ],
  ['party-shanghai', { 'shanghai-mode': 'seven' }, { maxRounds: 7 }],
  ['party-bermuda', { 'bermuda-mode': 'random' }, { bermudaMode: 'random' }],
  ['party-gotcha', { 'gotcha-out': 'double', 'party-rounds': '0' }, { gotchaOutMode: 'double', maxRounds: 0 }],
];

// Sides take turns and so do the players within them: with 'ca|b' the order is c, b, a, b, where b
// throws twice because that side has nobody else.
describe.each([
  ['cab', 'cab'],
  ['ca|b', 'cbab'],
])('played by %s', (who, order) => {
  // `toMatchObject` ignores fields that are not named, so a row with `{}` checks just the game,
  // its status and the throwing order.
  it.each(GAMES)('%s starts as it was set up: %o', (gameId, entries, fields) => {
    setUp(gameId, who, entries);
    expect(start()).toMatchObject({ challengeGame: gameId, status: 'in-progress', throwOrder: [...order], ...fields });
  });
});

// The draft holds an out rule and a number of rounds. The 50 rounds reach the match, but
// 'straight' is dropped because this game is not Random Checkout, and the match has 'double'.
it('plays a drill over the rounds that were chosen for the one before, but finishes it in its own way', () => {
  setUp('practice-nine-dart-out', 'c', { 'practice-out': 'straight', 'challenge-rounds': '50' });
  expect(start()).toMatchObject({ practiceOutMode: 'double', maxRounds: 50 });
});

it('has a panel for each of these games, and one control for each id', () => {
  expect(Object.keys(PANELS).sort()).toEqual([...new Set(GAMES.map(([gameId]) => gameId))].sort());
  // The space before `id` keeps attributes that merely end in `id` from matching. Killer is the
  // selected game, yet the ids of the other games' controls are expected too: their panels stay in
  // the form.
  const ids = [...setUp('party-killer', 'ab').matchAll(/ id="([^"]+)"/g)].map(([, id]) => id);
  expect(ids).toEqual([...new Set(ids)]);
  expect(ids).toEqual(expect.arrayContaining(GAMES.flatMap(([, entries]) => Object.keys(entries))));
});

// The tick counts for three single players in the game that owns the control. Two players, sides,
// or another game's control turn it off.
it.each([
  ['practice-bulls', 'abc', 'vq-bulls-continue-all', true],
  ['practice-bulls', 'ab', 'vq-bulls-continue-all', false],
  ['practice-bulls', 'ab|c', 'vq-bulls-continue-all', false],
  ['practice-bulls', 'abc', 'atc-continue-all', false],
])('%s of %s with %s ticked plays on: %s', (gameId, who, id, playsOn) => {
  // The lazy `[^>]*?` leaves a closing ` checked` to the second group; a greedy one would swallow
  // it and the box would look unticked.
  const drawn = new RegExp(`<div( hidden)?><label[^>]*><input[^>]* id="${id}"[^>]*?( checked)?>`);
  const [, hidden, checked] = drawn.exec(setUp(gameId, who, { [id]: true }))!;
  expect([!hidden, Boolean(checked)]).toEqual([playsOn, playsOn]);
  // `setUp` put `true` here, so for the last three rows this proves that the draft itself was
  // cleared, not just the drawn box.
  expect(ui657Ensure().draft[id]).toEqual({ checked: playsOn });
  expect(start().continueAllPlacements === true).toBe(playsOn);
});

it.each([
  [undefined, '2026-03-09'],
  ['', '2026-03-09'],
  ['2026-01-31', '2026-01-31'],
])('with the date %j, a form left open for a week starts a game of %s', (date, dated) => {
  // Months count from zero, so 2 is March. The form is drawn on 2 March at 20:00 and the game
  // starts on 9 March at 00:30 local time; without a typed date the match must take the later day.
  const now = vi.spyOn(clock, 'now').mockReturnValue(new Date(2026, 2, 2, 20).getTime());
  setUp('practice-170', 'a|b', date === undefined ? {} : { 'casual-date': date });
  now.mockReturnValue(new Date(2026, 2, 9, 0, 30).getTime());
  start();
  expect(state.nights.at(-1)!.date).toBe(dated);
});

it.each([
  ['practice-170', '', 4, 'Select at least one Player.'],
  ['practice-170', 'a|', 4, 'Fill every required Team slot.'],
  ['party-killer', 'a', 4, 'Killer requires at least two Players.'],
  ['party-half-it', 'ab', 1, ''],
  ['practice-170', 'a', 5, ''],
])('%s of "%s", restored at the last step, opens at step %i', (gameId, who, step, reason) => {
  // Set before the form is drawn, as if an earlier session had ended on step 5. Drawing has to
  // move it back to the step the row expects.
  ui657Ensure().setupStep = 5;
  setUp(gameId, who);
  expect([ui657Ensure().setupStep, ui658ValidationReason(step)]).toEqual([step, reason]);
});

describe("Killer's numbers", () => {
  it.each([
    ['party-killer', 'ba', ['manual', '17, 5']],
    ['party-killer', '', ['automatic', '']],
    ['party-gotcha', 'ba', ['automatic', '']],
  ])('have their controls in the form of %s for "%s"', (gameId, who, values) => {
    // Keyed by player, while the control lists numbers in throwing order: 'ba' gives '17, 5'. With
    // no players, or with another game selected, the list is empty and the mode automatic.
    state.ui.v6536KillerAssignments = { a: 5, b: 17 };
    const controls = setUp(gameId, who).matchAll(/id="killer-(?:number-mode|manual-numbers)"[^>]* value="([^"]*)"/g);
    expect([...controls].map(([, value]) => value)).toEqual(values);
  });

  it('go with their players', () => {
    state.ui.v6536KillerAssignments = { a: 5, b: 17 };
    setUp('party-killer', 'ba');
    expect(start().killerNumbers).toEqual({ a: '5', b: '17' });
  });

  it('go with their sides', () => {
    state.ui.v6536KillerAssignments = { 'team-0': 5, 'team-1': 17 };
    setUp('party-killer', 'a|b');
    // The numbers belong to the slots `team-0` and `team-1` until the start. After the swap the
    // first side is b's, and it must bring its 17 along; in the match the keys are the ids of the
    // sides.
    ui653SwapSetupSides(0, 1);
    const { sides, killerNumbers } = start();
    expect(killerNumbers).toEqual({ [sides![0]!.id]: '17', [sides![1]!.id]: '5' });
  });

  it('are not mended behind the screen by a save', () => {
    setUp('party-killer', 'ab');
    // 25 lies outside 1 to 20. It is set after the form was drawn, so the save alone could alter
    // it, and the start must still refuse it.
    state.ui.v6536KillerAssignments = { a: 25, b: 17 };
    settle();
    expect(start).toThrow('Killer needs exactly 2 player numbers from 1 to 20.');
  });
});
