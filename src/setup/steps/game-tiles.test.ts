/*
 * Draws tiles for the picker and for the stages of a night, and reads from the markup which are
 * marked and how the groups are counted.
 */
import { expect, it } from 'vitest';
import { casualTiles, gameTileButtons, tileGroups } from './game-tiles';

/**
 * Needs `class` directly before the data attributes, as it takes both in one match. Splitting the
 * classes makes the mark count only as a whole word.
 */
const marked = (markup: unknown, mark: string) =>
  [...String(markup).matchAll(/class="([^"]*)" data-(?:game-choice|stage-game="\d+" data-stage-choice)="([^"]+)"/g)]
    .filter(([, classes]) => classes!.split(' ').includes(mark))
    .map(([, , choice]) => choice);

// A no-score form marks the tile of its scoring form: `mickey:0` marks `mickey:1`. For X01 in a
// stage, `501:3` marks `501`.
it.each([
  ['cricket', 'mickey-0', undefined, ['mickey-1']],
  ['cricket', 'cricket-no-score', undefined, ['cricket-standard']],
  ['party', 'party-golf', undefined, ['party-golf']],
  ['x01', '501:3', 2, ['501']],
  ['cricket', 'cricket:0', 2, ['cricket:1']],
  ['cricket', 'mickey:0', 2, ['mickey:1']],
  ['party', 'golf', 2, ['golf']],
  ['practice', '', 2, []],
])('of %s, %s is marked (stage %s)', (family, selected, stage, expected) => {
  const tiles = gameTileButtons(family, selected, stage);
  expect(marked(tiles, 'active')).toEqual(expected);
  // A tile of the picker leads on; one of a stage is heard to be chosen.
  expect(String(tiles).match(/aria-pressed="true"/g) ?? []).toHaveLength(stage ? expected.length : 0);
});

it('a favourite is marked whichever of its forms was chosen', () => {
  // `party-golf` has no tile among the cricket games, so it marks nothing there.
  const marks = { favorites: ['mickey-0', 'party-golf'] };
  expect(marked(tileGroups(casualTiles('cricket'), marks), 'favorite')).toEqual(['mickey-1']);
});

it('the groups of the party games count their tiles', () => {
  const text = String(gameTileButtons('party')).replace(/<[^>]+>|\s+/g, ' ');
  expect(text).toMatch(/Party classics\s+5 games/);
  // The space after "game" keeps "1 games" from passing.
  expect(text).toMatch(/Cricket twist\s+1 game /);
  expect(text).not.toContain('Total Darts');
});
