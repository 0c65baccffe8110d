/*
 * Runs the setup of two sides against the shared `state` document: how stored line-ups are read,
 * how changes rewrite them and what a start makes of them. A case writes rosters, sizes and flags
 * into `state.ui` through `sides`, calls the function under test, and mostly reads the result back
 * through `lineUp`, which sees what `hfRosters` lets through and not the raw entries. Since
 * everything lives in that one document, it is replaced before each test. Player ids are single
 * letters, so a whole line-up fits in a short string.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { replaceState, state } from '../../../data/document';
import type { UiState } from '../../../data/records';
import { ui6528ClearTransientSetup } from '../../../domain/fresh-setup';
import '../../../domain/match/start/start';
import '../../../games/x01';
import { fourSlotsValid, startFourSlotX01 } from '../../../legacy/teams/team-setup';
import { aDocument, aPlayer } from '../../../testing/documents';
import { useStorage } from '../../../testing/storage';
import { ui653DropSetup } from '../reorder';
import { fillSlot, includeGuests, seatGuest, ui653SwapSetupSides, ui654ApplySize } from './changes';
import { t65StartTeamGame, t641StartTeamX01 } from './launch';
import { hfRosters, hfTeamValid, t641EnsureUi, ui654EnsureSizes, ui6520TeamValidation } from './rosters';

beforeEach(() => {
  useStorage();
  replaceState(aDocument());
  // Pushed after `replaceState`, because the players belong to the new document. The cases below
  // count on g being a guest and x being inactive.
  state.players.push(aPlayer('g', { playerType: 'guest' }), aPlayer('x', { active: false }));
  // Changes and starts may ask for a redraw; with an empty one they need no page.
  ops.renderApp = () => {};
});

/** `ab|c` is a and b against c. */
function sides(lineUp: string, sizes?: number[], more: Partial<UiState> = {}): void {
  // Spreading a string gives its letters, so `ab|c` becomes [['a', 'b'], ['c']] and `|` becomes
  // two empty sides.
  const hfTeamRosters = lineUp.split('|').map(side => [...side]);
  // `more` is laid on last and can therefore undo a default, as the cases do that set
  // `ui6521TeamSizeMigrated` to undefined.
  Object.assign(state.ui, { hfTeamRosters, ui654TeamSizes: sizes, ui6521TeamSizeMigrated: [true, true] }, more);
}
const lineUp = () =>
  hfRosters()
    .map(side => side.join(''))
    .join('|');

describe('what is stored', () => {
  // An id is read once, on the first side that holds it, and the inactive x and the unknown z drop
  // out while the guest g stays. With a side empty, four filled slots take the place of the
  // rosters, e included; three filled slots do not.
  it.each([
    ['ab|ac', {}, 'ab|c'],
    ['axz|gb', {}, 'a|gb'],
    ['e|', { t641TeamSlots: ['a', 'b', 'c', 'd'] }, 'ab|cd'],
    ['e|', { t641TeamSlots: ['a', 'b', 'c', ''] }, 'e|'],
  ])('%s with %o is read as %s', (stored, more, read) => {
    sides(stored, undefined, more);
    expect(lineUp()).toBe(read);
  });

  // A size is never read below the members present: abc with size 1 gives 3. A stored 9 comes down
  // to 5, or to 6 once guests are included, and 0 falls back to 2. Without the migrated flag a
  // size shrinks to its roster, so 3 and 3 for `ab|c` give 2 and 1, unless that side is marked as
  // touched.
  it.each([
    ['|', undefined, {}, [2, 2]],
    ['abc|', undefined, {}, [3, 2]],
    ['|', [9, 0], {}, [5, 2]],
    ['abc|d', [1, 3], {}, [3, 3]],
    ['ab|c', [3, 3], { ui6521TeamSizeMigrated: undefined }, [2, 1]],
    ['ab|c', [3, 3], { ui6521TeamSizeMigrated: undefined, ui6521TeamSizeTouched: [false, true] }, [2, 3]],
    ['|', [9, 9], { t641IncludeGuests: true }, [6, 6]],
  ])('%s of sizes %j with %o has the sizes %j', (stored, sizes, more, settled) => {
    sides(stored, sizes, more);
    expect(ui654EnsureSizes()).toEqual(settled);
  });

  it('is mended where it is malformed', () => {
    // Each kind of damage has its own outcome: a name of 70 letters is cut to 60, null becomes an
    // empty name, and a roster that is no list, or holds a number, becomes empty.
    Object.assign(state.ui, { t641TeamNames: ['n'.repeat(70), null], t641TeamSlots: 4, hfTeamRosters: [[7], 'a'] });
    expect(t641EnsureUi()).toMatchObject({ t641TeamNames: ['n'.repeat(60), ''], hfTeamRosters: [[], []] });
  });

  it('keeps no size for the next game', () => {
    sides('abc|d', [3, 1]);
    // Searching the text for a part of the key covers the sizes and both of their flags at once.
    expect(JSON.stringify(ui6528ClearTransientSetup().ui)).not.toContain('TeamSize');
    // Reads the shared document again: had abc stayed in it, the first size would be 3.
    expect(ui654EnsureSizes()).toEqual([2, 2]);
  });
});

// x fills no place, so `ax|c` still lacks one player. Six members exceed the limit of 5 even
// though the stored size says 6, which is why one is too many.
it.each([
  ['ab|c', [2, 1], 'Ready · Team 1: a, b · Team 2: c'],
  ['|', [3, 1], 'Team 1 needs 3 Players · Team 2 needs 1 Player'],
  ['ax|c', [2, 1], 'Team 1 needs 1 Player'],
  ['a|g', [1, 1], 'Team 2 holds a Guest; include Guests or choose another Player'],
  ['abcdef|', [6, 1], 'Team 1 has 1 Player too many · Team 2 needs 1 Player'],
])('%s of sizes %j: %s', (stored, sizes, line) => {
  sides(stored, sizes);
  expect(ui6520TeamValidation()).toBe(line);
  expect(hfTeamValid()).toBe(line.startsWith('Ready'));
});

describe('a change', () => {
  it('of size takes a player off only when that is confirmed', () => {
    sides('abc|d', [3, 3], { hfStarterMode: 'random' });
    // Members go from the end: size 1 keeps a and names b and c. Until the caller confirms, this
    // is only an answer, and the next check finds roster, size and starter mode as they were.
    expect(ui654ApplySize(0, 1)).toEqual({ next: 1, removed: ['b', 'c'], needsConfirmation: true });
    expect([lineUp(), ui654EnsureSizes(), state.ui.hfStarterMode]).toEqual(['abc|d', [3, 3], 'random']);
    // Side 2 holds only d, so going from 3 to 1 removes nobody and applies without confirmation.
    expect(ui654ApplySize(1, 1).applied).toBe(true);
    ui654ApplySize(0, 2, true);
    expect([lineUp(), ui654EnsureSizes(), state.ui.hfStarterMode]).toEqual(['ab|d', [2, 1], 'default']);
  });

  // Slot 2 of a side with one member puts b right behind a. An empty id removes the member and the
  // rest move up. Putting a on the other side takes it from its old place and replaces d there.
  it.each([
    ['a|d', 0, 2, 'b', 'ab|d'],
    ['abc|d', 0, 0, '', 'bc|d'],
    ['ab|d', 1, 0, 'a', 'b|a'],
  ])('of %s at slot %i|%i to "%s" leaves no gap and nobody twice', (before, side, slot, id, after) => {
    sides(before, [3, 3]);
    fillSlot(side, slot, id);
    // Compares the raw rosters, because reading through `hfRosters` drops duplicates and would
    // hide a player stored twice.
    expect(state.ui.hfTeamRosters).toEqual(after.split('|').map(members => [...members]));
  });

  it('that empties a side does not bring the pairs of an earlier document back', () => {
    sides('|', undefined, { t641TeamSlots: ['a', 'b', 'c', 'd'] });
    // The first call turns the pairs `ab|cd` into `b|cd`, the second empties the side. From then
    // on the empty side has to count as a choice, although four slots had been stored.
    fillSlot(0, 0, '');
    fillSlot(0, 0, '');
    expect(lineUp()).toBe('|cd');
  });

  // The guest takes the first free place, side 1 before side 2; when both sides are full, the last
  // member of side 2 makes way.
  it.each([
    ['ab|c', 'ab|cg'],
    ['a|c', 'ag|c'],
    ['ab|cd', 'ab|cg'],
  ])('seats a guest of %s as %s, who stays when guests are left out', (before, after) => {
    sides(before, [2, 2]);
    seatGuest('g');
    expect(state.ui).toMatchObject({ t641IncludeGuests: true, p2GameIncludeGuests: true });
    // Leaving guests out does not unseat g, it only makes the line-up invalid, so the user decides
    // who replaces the guest.
    includeGuests(false);
    expect([lineUp(), hfTeamValid()]).toEqual([after, false]);
  });

  it('of sides takes names, sizes and their flags along', () => {
    sides('ab|c', [3, 1], { t641TeamNames: ['Reds', ''], ui6521TeamSizeTouched: [true, false] });
    // There is no side with index 2, so this call must change nothing; the expected result is that
    // of the second swap alone.
    ui653SwapSetupSides(1, 2);
    ui653SwapSetupSides(0, 1);
    expect(state.ui).toMatchObject({
      hfTeamRosters: [['c'], ['a', 'b']],
      ui654TeamSizes: [1, 3],
      t641TeamNames: ['', 'Reds'],
      ui6521TeamSizeTouched: [false, true],
    });
  });

  // A member moves only within its own side: c dropped on a goes in front of it, while a dropped
  // on d, who plays for the other side, changes nothing. Sides trade places, and one dropped on
  // itself stays.
  it.each([
    ['member-0', 'c', 'a', 'cab|d'],
    ['member-0', 'a', 'd', 'abc|d'],
    ['side', '1', '0', 'd|abc'],
    ['side', '1', '1', 'abc|d'],
  ])('by dropping %s %s on %s gives %s', (kind, dragged, target, after) => {
    sides('abc|d');
    ui653DropSetup(kind, dragged, target, kind);
    expect(lineUp()).toBe(after);
  });
});

describe('a start', () => {
  const DAY = '2026-03-01';

  it('of X01 lets the sides alternate from the first member of the first', () => {
    sides('a|bcd', [1, 3], { t641TeamNames: [' Solo ', ' '] });
    // Sides take turns and the shorter one starts over, so a throws before each of b, c and d.
    // Names are trimmed, and one of blanks alone becomes null.
    expect(t641StartTeamX01(DAY, 'x01-custom', 1, 333)).toMatchObject({
      type: '333',
      sides: [{ displayName: 'Solo' }, { displayName: null }],
      throwOrder: [...'abacad'],
      startingPlayerId: 'a',
    });
  });

  it('from the four slots needs four different players', () => {
    sides('|', undefined, { t641TeamSlots: ['d', 'c', 'b', 'a'] });
    // Without an argument the stored slots are checked. A repeated a fails, and so does the guest
    // g.
    expect([fourSlotsValid(), fourSlotsValid([...'abca']), fourSlotsValid([...'abcg'])]).toEqual([true, false, false]);
    // The slots d, c, b, a form the pairs dc and ba, which alternate as d, b, c, a.
    expect(startFourSlotX01(DAY, 'x01-301').throwOrder).toEqual([...'dbca']);
  });

  // The starts are wrapped in functions so that they run only after the line-up is stored. The
  // expected text needs to be just a part of the message.
  it.each([
    ['a|b', () => t65StartTeamGame(DAY, 'party-golf'), 'Team Golf is not included'],
    ['a|b', () => t65StartTeamGame(DAY, 'party-total-darts'), 'not available for this game'],
    ['a|', () => t65StartTeamGame(DAY, 'practice-170'), 'Team 2 needs 1 Player'],
    ['a|b', () => t641StartTeamX01(DAY, 'mickey-1'), 'only for X01'],
    ['a|', () => t641StartTeamX01(DAY, 'x01-501'), 'Choose the required unique'],
    ['a|b', () => t641StartTeamX01(DAY, 'x01-custom', 1, 100), 'from 101 to 1501'],
    ['a|b', () => startFourSlotX01(DAY, 'x01-501'), 'exactly four'],
  ])('is refused and stores nothing (%#)', (stored, start, message) => {
    sides(stored, [1, 1]);
    // A copy, since a start that added to `state.nights` in place would otherwise be compared with
    // itself.
    const nights = clone(state.nights);
    expect(start).toThrow(message);
    expect([state.nights, lineUp()]).toEqual([nights, stored]);
  });
});
