/*
 * Checks how quick scores are read, how a document's settings are completed, and how games are
 * hidden, marked and ordered. The tests work on the real shared state and compare what
 * managed-games reports with what the picker offers, since both must understand the same stored
 * values. Each test starts from a new document and may therefore spoil the settings freely.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { replaceState, state } from '../../data/document';
import { completeParts } from '../../intake/defaults/complete';
import { toast } from '../../page/toast';
import { familyOrder, offeredTiles, v6518Order } from '../../setup/picker/offered-games';
import { aDocument } from '../../testing/documents';
import { useStorage } from '../../testing/storage';
import {
  resetGameOrder,
  v6518EnsureSettings,
  v6518Favorite,
  v6518ManagedRows,
  v6518Move,
  v6518SetFavourite,
  v6518SetShown,
} from './managed-games';
import { readQuickScores } from './quick-scores';

// Vitest lifts this above the imports, so managed-games receives the mocked toast too, and the
// calls to it can be checked.
vi.mock('../../page/toast');

// The storage is prepared before the document is put in place, so that both are ready when a test
// first saves.
beforeEach(() => {
  useStorage();
  replaceState(aDocument());
});

/**
 * The numbers 1 to 30 are six more than the limit of 24, so the list must be cut.
 */
const thirty = Array.from({ length: 30 }, (_, index) => index + 1);

// An empty item reads as 0, and the second one in '60,,45,' is dropped as a duplicate. In the
// third case the break between 26 and 41 parts them, while the breaks beside a comma or at the end
// are mere white space. Words and fractions are dropped, and null follows if nothing is left. A
// whole number that is no possible visit, such as 179, rejects the entire text instead.
it.each([
  ['60, 45,60 ,26', [60, 45, 26]],
  ['60,,45,', [60, 0, 45]],
  ['26\n41,\n60\n', [26, 41, 60]],
  ['ton, 4.5, 100', [100]],
  [thirty.join(), thirty.slice(0, 24)],
  ['60, 179', null],
  ['181', null],
  ['-1', null],
  ['ton', null],
])('reads the quick scores "%s"', (text, expected) => {
  expect(readQuickScores(text)).toEqual(expected);
});

it('completes the settings of a document, and overwrites none', () => {
  // These three differ on purpose from what completing would have to fill in, so the test would
  // notice if they were overwritten. The other expected fields come from the defaults.
  Object.assign(state.settings, { soundEnabled: false, ui653Average: 'ppd', hiddenGames: ['x01-701'] });
  completeParts(state);
  expect(state.settings).toMatchObject({
    soundEnabled: false,
    ui653Average: 'ppd',
    hiddenGames: ['x01-701'],
    gameCategoryOrder: ['x01', 'cricket', 'practice', 'party'],
    golfSort: { key: 'gamesWon', dir: -1 },
    preferredMusicLabel: 'Spotify',
  });
});

it('gives music settings that cannot be used their defaults at the load', () => {
  // The text 'no' is not a boolean and the label is empty, so both give way to defaults, while the
  // package name is kept as it stands.
  Object.assign(state.settings, { musicShortcutVisible: 'no', preferredMusicPackage: 'mine', preferredMusicLabel: '' });
  completeParts(state);
  expect(state.settings).toMatchObject({
    musicShortcutVisible: true,
    preferredMusicPackage: 'mine',
    preferredMusicLabel: 'Spotify',
  });
});

describe('games management', () => {
  // Hidden games are left out here, so the list shrinks as a test hides them; tiles asks the
  // picker for the same family.
  const labels = (family: 'x01' | 'cricket' | 'party') => v6518ManagedRows(family).map(([, label]) => label);
  const tiles = () => offeredTiles('cricket').flatMap(group => group.tiles.map(tile => tile.choice));

  it('names the games shortly', () => {
    expect(labels('x01')).toEqual(['301', '501', '701', '1001', 'Custom X01']);
    expect(labels('cricket')).toEqual(['Cricket', 'Tactics', 'Random', 'Cut-Throat', 'Mickey Mouse']);
    expect(labels('party')).toContain('Hammer Cricket');
  });

  // The second 'mickey-1' is dropped, 'cricket-no-score' counts as the 'cricket-standard' before
  // it, and the games not mentioned follow in their usual order. Among the families the repeated
  // 'party' and the unknown 'darts' go, and the two missing ones are added at the end.
  it('makes sense of whatever is stored, as the picker does', () => {
    Object.assign(state.settings, {
      gameOrder: { cricket: ['mickey-1', 'cricket-standard', 'cricket-no-score', 'mickey-1'], x01: 7 },
      gameCategoryOrder: ['party', 'party', 'x01', 'darts'],
      hiddenGames: ['', 'gone', 'gone'],
      favoriteGames: 'all',
    });
    const cricket = ['mickey-1', 'cricket-standard', 'cricket-tactics', 'cricket-random', 'cricket-cutthroat'];
    expect(tiles()).toEqual(cricket);
    expect(familyOrder()).toEqual(['party', 'x01', 'cricket', 'practice']);
    expect(v6518EnsureSettings()).toMatchObject({ gameOrder: { cricket }, hiddenGames: ['gone'], favoriteGames: [] });
  });

  it('hides a game under both its ids, and keeps a favourite under the scoring one', () => {
    // One id is used to hide and the other to show, which proves that either reaches both stored
    // forms.
    v6518SetShown('cricket', 'mickey-0', false);
    expect(state.settings.hiddenGames).toEqual(['mickey-1', 'mickey-0']);
    expect(tiles()).not.toContain('mickey-1');
    v6518SetShown('cricket', 'mickey-1', true);
    expect(state.settings.hiddenGames).toEqual([]);

    // The favourite is stored under one id and removed through another. The last step adds
    // 'mickey-0', which is kept as 'mickey-1'.
    state.settings.favoriteGames = ['cricket-no-score'];
    expect(v6518Favorite('cricket-standard')).toBe(true);
    v6518SetFavourite('cricket-standard', false);
    v6518SetFavourite('mickey-0', true);
    expect(state.settings.favoriteGames).toEqual(['mickey-1']);
  });

  it('keeps the last game of a family shown', () => {
    // The games are hidden one after another in their order, so four succeed and the fifth, Custom
    // X01, is refused as the only one left.
    const hidden = v6518Order('x01').map(game => v6518SetShown('x01', game, false));
    expect(hidden).toEqual([true, true, true, true, false]);
    expect(labels('x01')).toEqual(['Custom X01']);
    expect(toast).toHaveBeenCalledWith('Keep at least one game shown in each category', 'bust');
  });

  it('moves a game by one place, never past an end, and back to the usual order', () => {
    // The calls run from left to right. The first two stand at an end and the third game belongs
    // to another family, so the order is still untouched when the fourth puts 301 behind 501.
    expect([
      v6518Move('x01', 'x01-301', 'up'),
      v6518Move('x01', 'x01-custom', 'down'),
      v6518Move('x01', 'party-golf', 'up'),
      v6518Move('x01', 'x01-301', 'down'),
    ]).toEqual([false, false, false, true]);
    expect(labels('x01').slice(0, 3)).toEqual(['501', '301', '701']);
    resetGameOrder('x01');
    expect(labels('x01').slice(0, 3)).toEqual(['301', '501', '701']);
  });
});
