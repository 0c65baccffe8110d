/*
 * Checks the numbers of Killer during setup, from the rows through the stored map to the options
 * for the start. The functions share state.ui, so each test writes there what it needs and the
 * document is replaced before each one.
 */
import { beforeEach, expect, it } from 'vitest';
import { replaceState, state } from '../../../data/document';
import { killerNumbersFor } from '../../../domain/games/killer';
import { aDocument } from '../../../testing/documents';
import { textOf } from '../../../testing/markup';
import { killerNumberChoice, v6536EnsureKillerMap, v6536KillerPanel, v6536KillerRows } from './number-panel';

beforeEach(() => replaceState(aDocument()));

// 'gone' is in the order but gets no row, and d has a number but no place in the order, so neither
// reaches the new map.
it('gives a new player a free number, keeps the typed ones with their players, and forgets who has left', () => {
  Object.assign(state.ui, {
    ui653IndividualOrder: ['b', 'gone', 'a', 'c'],
    v6536KillerAssignments: { a: 7, b: 20, d: 3 },
  });
  const rows = v6536KillerRows(false);
  // The number for c is drawn at random, so it is taken out before the comparison. This call must
  // come before killerNumberChoice, which reads the map that it stores.
  const { c, ...kept } = v6536EnsureKillerMap(rows);
  const { valid, options } = killerNumberChoice(rows);
  expect([kept, valid]).toEqual([{ a: 7, b: 20 }, true]);
  // The options carry the numbers as one text in row order, so the ids have to be given in that
  // same order: b, a, c.
  expect(killerNumbersFor(['b', 'a', 'c'], options.killerNumberMode, options.killerManualNumbers)).toEqual({
    a: '7',
    b: '20',
    c: String(c),
  });
});

// A repeat marks both of its rows, and 21, 2.5 and 0 are not on the board. A single row is not
// marked, yet cannot start, as a game needs more than one.
it.each([
  [{ a: 1, b: 2, c: 1 }, [true, false, true]],
  [{ a: 21, b: 2.5, c: 0 }, [true, true, true]],
  [{ a: 1 }, [false]],
])('does not start with %j', (numbers, bad) => {
  state.ui.v6536KillerAssignments = numbers;
  expect(killerNumberChoice(Object.keys(numbers).map(key => ({ key })))).toMatchObject({ valid: false, bad });
});

// The side without a name is called Team 1. The panel fills in free numbers before it draws, which
// is why it already reads as ready.
it('has a row for each side that has members', () => {
  Object.assign(state.ui, { hfTeamRosters: [['a', 'b'], ['c']], t641TeamNames: ['', 'Owls'] });
  expect(textOf(v6536KillerPanel(v6536KillerRows(true), true))).toContain(
    'for every Side before START KILLER. Team 1 a · b Owls c Numbers confirmed · ready to start.',
  );
});
