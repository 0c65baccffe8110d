/*
 * Runs the picker on one shared document: a test puts settings or remembered choices into `state`,
 * then enters, chooses, settles or draws, and reads back `state.ui` or the markup. Choosing a
 * game, mending what is stored and drawing are checked apart, because a bad choice can be drawn as
 * a good one while the stored value is still the old one. Many tests write odd values straight
 * into the document, past the functions that would normally set them. The last one comes from the
 * other side, from a scorer that is left back to the game the picker shows.
 */
import { beforeEach, expect, it } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { SettingsState } from '../../data/records';
import { settle } from '../../data/save';
import { vqRememberScorerSelection } from '../../domain/games/selection';
import { aDocument, aMatch } from '../../testing/documents';
import { useStorage } from '../../testing/storage';
import { chosenGame, familyOrder, offeredTiles } from './offered-games';
import { enterGameSelector, renderGameSelector, selectGameCategory } from './picker';
import { m14ProductionSelectedGame } from './routing';

// The tests change `state` in place, so each needs new storage and a new document, or the choices
// of one would leak into the next. With `renderApp` doing nothing, a choice that asks for a draw
// needs no page.
beforeEach(() => {
  useStorage();
  replaceState(aDocument());
  ops.renderApp = () => {};
});

const withSettings = (settings: Partial<SettingsState>) => Object.assign(state.settings, settings);
/**
 * Keeps the groups as inner lists, so that a test sees how the tiles are grouped as well as their
 * order.
 */
const offered = (family: 'x01' | 'cricket' | 'practice') =>
  offeredTiles(family).map(group => group.tiles.map(tile => tile.choice));

it('opens a new document on X01 and its first game', () => {
  enterGameSelector();
  expect(state.ui).toMatchObject({ gameCategory: 'x01', selectedGame: 'x01-301', gameByCategory: { x01: 'x01-301' } });
});

it('turns back to the game that was chosen in a family before', () => {
  selectGameCategory('practice');
  // Replaces the whole map, so cricket has nothing remembered and falls back to its first game,
  // while practice has a game to come back to.
  state.ui.gameByCategory = { practice: 'practice-bulls' };
  selectGameCategory('cricket');
  expect(state.ui.selectedGame).toBe('cricket-standard');
  selectGameCategory('practice');
  expect(state.ui).toMatchObject({ gameCategory: 'practice', selectedGame: 'practice-bulls' });
});

// A remembered game without a tile gives way to one that has a tile: 333 is no preset, so 301 is
// chosen. A no-score form leads to the tile it shares with the scoring form. In the last row the
// next practice game is hidden as well, so the choice moves on to `practice-99-at`.
it.each([
  ['x01', 'x01-333', 'x01-301'],
  ['cricket', 'mickey-0', 'mickey-1'],
  ['cricket', 'cricket-no-score', 'cricket-standard'],
  ['practice', 'practice-bulls', 'practice-99-at'],
] as const)('of %s, %s remembered gives %s', (family, remembered, chosen) => {
  withSettings({ hiddenGames: ['practice-bulls', 'practice-around-clock'] });
  state.ui.gameByCategory = { [family]: remembered };
  expect(chosenGame(family)).toBe(chosen);
});

it.each([
  ['a hidden game', { gameCategory: 'x01', selectedGame: 'x01-301', gameByCategory: { x01: 'x01-301' } }],
  ['no family', { gameCategory: 'snooker' }],
])('leads to the game that it draws when %s is remembered', (_name, remembered) => {
  withSettings({ hiddenGames: ['x01-301'] });
  Object.assign(state.ui, remembered, { page: 'home' });
  settle();
  // On another page settling leaves the remembered choice as it is, even a hidden game or an
  // unknown family. Only with the picker open does the next `settle` mend it.
  expect(state.ui).toMatchObject(remembered);
  state.ui.page = 'games';
  settle();
  // This form has no hidden input, so the answer has to come from the state. `selectedState` shows
  // that the stored game itself was changed, not just the one drawn.
  const noForm = { querySelector: () => null } as unknown as ParentNode;
  expect(m14ProductionSelectedGame(noForm)).toMatchObject({
    category: 'x01',
    gameId: 'x01-501',
    selectedState: 'x01-501',
  });
});

it('stores what it has mended: the settings, and a hidden game in the draft', () => {
  // A repeated family keeps its first place and missing ones follow: party, party, x01 becomes
  // party, x01, cricket, practice. Favourites that are no list become an empty one.
  Object.assign(state.settings, {
    hiddenGames: ['practice-bulls'],
    gameCategoryOrder: ['party', 'party', 'x01'],
    favoriteGames: 'none',
  });
  // The draft holds a second copy of the choice, under the id of the picker's hidden input, and it
  // must be mended too.
  const draft = { 'selected-game-choice': { value: 'practice-bulls' } };
  Object.assign(state.ui, {
    page: 'games',
    gameCategory: 'practice',
    selectedGame: 'practice-bulls',
    ui657: { draft },
  });
  settle();
  expect(state.settings).toMatchObject({
    gameCategoryOrder: ['party', 'x01', 'cricket', 'practice'],
    favoriteGames: [],
  });
  expect(state.ui.ui657!.draft).toEqual({ 'selected-game-choice': { value: 'practice-around-clock' } });
});

it('offers the games as the settings have them, whatever forms and strangers stand there', () => {
  const drills = offered('practice');
  expect(drills).toHaveLength(3);
  // The order names tactics twice, a no-score form and a game of another family. Tactics is
  // offered once, the no-score form gives its place to `cricket-standard`, the X01 game drops out,
  // and games not named follow. Hiding `mickey-0` also takes away the tile of `mickey-1`.
  withSettings({
    hiddenGames: ['mickey-0', 'practice-170'],
    gameOrder: { cricket: ['cricket-tactics', 'cricket-no-score', 'x01-501', 'cricket-tactics'] },
    gameCategoryOrder: ['party', 'party', 'x01', 'golf'],
  });
  expect(offered('cricket')).toEqual([['cricket-tactics', 'cricket-standard', 'cricket-random', 'cricket-cutthroat']]);
  expect(offered('practice')).toEqual([drills.flat().filter(id => id !== 'practice-170')]);
  expect(familyOrder()).toEqual(['party', 'x01', 'cricket', 'practice']);
  // Nothing settles before this draw, so the selector itself has to cope with favourites that are
  // null or hold no ids.
  for (const favoriteGames of [null, [null, 5]]) {
    Object.assign(state.settings, { favoriteGames });
    expect(String(renderGameSelector())).toContain('data-game-choice="x01-501"');
  }
});

it.each([
  ['x01', 'x01-custom', 'Custom X01'],
  ['cricket', 'mickey-0', 'Mickey Mouse'],
  ['practice', 'practice-20s', '20s'],
])('of %s, %s is called %s above its rules', (gameCategory, gameId, name) => {
  // `selectedGame` is not set here, so the name has to follow the game remembered for the family.
  Object.assign(state.ui, { gameCategory, gameByCategory: { [gameCategory]: gameId } });
  expect(String(renderGameSelector())).toContain(`<span id="selected-game-name">${name}</span>`);
});

it('begins afresh, and drawing changes nothing', () => {
  Object.assign(state, { currentNightId: 'night', currentGolfId: 'golf' });
  Object.assign(state.ui, {
    page: 'games',
    gameCategory: 'party',
    nightMatchId: 'match',
    ui657: { setupStep: 4, nightStep: 3, draft: { 'party-rounds': { value: '50' } } },
    hfTeamRosters: [['a'], ['b']],
    t65PlayModeByCategory: { practice: 'teams' },
  });
  // Entering clears the night, the golf game, the rosters, the draft and the setup step. The
  // family, the step of the night and the play modes outlive it.
  enterGameSelector();
  expect(state).toMatchObject({
    currentNightId: null,
    currentGolfId: null,
    ui: {
      gameCategory: 'party',
      nightMatchId: null,
      ui657: { setupStep: 1, nightStep: 3, draft: {} },
      hfTeamRosters: [[], []],
      t65PlayModeByCategory: { practice: 'teams' },
    },
  });
  const before = JSON.stringify(state);
  renderGameSelector();
  expect(JSON.stringify(state)).toBe(before);
});

it.each([
  [aMatch('m'), 'x01-501'],
  [aMatch('m', { type: 'mickey', scoringMode: false }), 'mickey-0'],
  [aMatch('m', { type: 'cricket', cricketVariant: 'tactics' }), 'cricket-tactics'],
  [aMatch('m', { type: 'party-killer', challengeGame: 'party-killer' }), 'party-killer'],
])('remembers the game of a scorer that is left (%#)', (match, gameId) => {
  expect(vqRememberScorerSelection(match)).toBe(true);
  expect(state.ui.selectedGame).toBe(gameId);
  // A golf game given as second argument wins over the match, so the same match now leads to
  // `party-golf`.
  expect(vqRememberScorerSelection(match, { id: 'golf' })).toBe(true);
  expect(state.ui).toMatchObject({ gameCategory: 'party', selectedGame: 'party-golf' });
});
