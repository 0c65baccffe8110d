/*
 * Checks when a new throwing order takes hold in a game under way. Local builders make a match or
 * a golf game, a change goes in through ui653ApplyIndividualOrder or ui653ApplyTeamConfig, and the
 * tests then cross a boundary with ui653ApplyPending, applyOrderAtRound or a step of the cursor.
 * Unless the caller asks otherwise, an unscored game changes at once, while a scored one holds the
 * change in pendingThrowOrder or pendingTeamOrder. Later groups go back behind a change by
 * snapshot or replay, and the relay group swaps a function in the shared relayRules.
 */
import { afterEach, describe, expect, it } from 'vitest';
import type { EngineRecord, GolfGame, MatchRecord } from '../../data/records';
import { aMatch } from '../../testing/documents';
import { aSidedMatch, startSides, throwers } from '../../testing/games/sides';
import { relayRules, t65AdvanceCursor, t65Current, t641Advance, ui653CurrentPlayerId, ui653Order } from './cursor';
import { t641LegTurnOrder } from './order';
import {
  applyOrderAtRound,
  keepOrderForLeg,
  replayingOrders,
  restoreOrderOfLeg,
  restoreOrderOfSnapshot,
  ui653ApplyIndividualOrder,
  ui653ApplyPending,
  ui653ApplyTeamConfig,
  ui653BoundaryLabel,
  ui653CurrentTurnHasEvidence,
  ui653HasEvidence,
} from './pending-order';

/**
 * One entry is enough to count as scored, so the same list serves as visits, events or darts.
 */
const visit = [{ playerId: 'a' }];
/**
 * For sides a b against x this turns the slots a x b x into x b x a: side two leads, and b throws
 * before a.
 */
const swapped = { sideIds: ['two', 'one'], members: { one: ['b', 'a'], two: ['x'] } };

const playing = (type: string, engine: Partial<EngineRecord> = {}, change: Partial<MatchRecord> = {}) =>
  aMatch('m', {
    type,
    playerIds: ['a', 'b', 'c'],
    status: 'in-progress',
    engine: { kind: type, undoStack: [], activeIndex: 0, ...engine },
    ...change,
  });

/**
 * Index 1 puts b at the throw, so a kept order (b stays) can be told from a new one that starts
 * again at its first place.
 */
const golfing = (change: object = {}) =>
  ({
    id: 'golf',
    status: 'active',
    participantIds: ['a', 'b'],
    currentTurnOrder: ['a', 'b'],
    currentPlayerIndex: 1,
    currentHoleKey: '2',
    darts: [],
    holeResults: [],
    ...change,
  }) as unknown as GolfGame;

describe('a changed order', () => {
  // Each row gives the game, whether it counts as scored, and its boundary. Scoring may show in
  // visits, events, open darts, a dart count or a stored leg, and one of them is enough.
  it.each([
    [playing('501'), false, 'NEXT LEG'],
    [playing('501', { visits: visit }), true, 'NEXT LEG'],
    [playing('cricket', { events: visit }), true, 'NEXT LEG'],
    [playing('mickey', { dartsInTurn: 1 }), true, 'NEXT ROUND'],
    [playing('501', { currentDarts: visit }), true, 'NEXT LEG'],
    [playing('party-killer', {}, { legs: [{ id: 'l' }] as unknown as MatchRecord['legs'] }), true, 'NEXT ROUND'],
    [golfing(), false, 'NEXT HOLE'],
    [golfing({ darts: visit }), true, 'NEXT HOLE'],
  ])('applies at once until something is scored, then waits (%#)', (game, scored, boundary) => {
    // Array.reverse works in place, so a copy is reversed and the game's own order stays as it was
    // until the call.
    const change = ui653ApplyIndividualOrder(game, [...ui653Order(game)].reverse());
    expect([ui653HasEvidence(game), change, ui653BoundaryLabel(game)]).toEqual([
      scored,
      scored ? 'pending' : 'immediate',
      boundary,
    ]);
    expect(Boolean(game.pendingThrowOrder)).toBe(scored);
    // A waiting change leaves the thrower alone: b at index 1 in golf, a at index 0 elsewhere. An
    // immediate one hands the throw to the first of the new order, even in golf, where the index
    // stood at 1.
    expect(ui653CurrentPlayerId(game)).toBe(game.id === 'golf' && scored ? 'b' : scored ? 'a' : ui653Order(game)[0]);
  });

  // The rows leave out c, put a stranger in c's place, and add a stranger. An order must name
  // exactly the players of the match, and a refusal must leave the record untouched.
  it.each([[['a', 'b']], [['a', 'b', 'x']], [['a', 'b', 'c', 'x']]])('is refused when it is %j', order => {
    const match = playing('501');
    const before = structuredClone(match);
    expect(ui653ApplyIndividualOrder(match, order, true)).toBe(false);
    expect(match).toEqual(before);
  });

  it('lets its first player start the next leg', () => {
    const x01 = playing('501', { visits: visit, starterIndex: 1, legNumber: 2 });
    const mickey = playing('mickey', { events: visit });
    const halfIt = playing('party-half-it', { events: visit }, { challengeGame: 'party-half-it' });
    for (const match of [x01, mickey, halfIt]) {
      // The second c is dropped, so the order becomes c a b.
      ui653ApplyIndividualOrder(match, ['c', 'a', 'b', 'c']);
      ui653ApplyPending(match);
      expect(match).toMatchObject({ playerIds: ['c', 'a', 'b'], startingPlayerId: 'c', startPolicy: 'ordered' });
      expect(match.pendingThrowOrder).toBeUndefined();
    }
    // Each kind of game keeps its starter in a field of its own. The value −1 is one before the
    // first place, so a starter that moves on by one lands on index 0, which is c.
    expect([x01.engine!.starterIndex, mickey.targetStarterIndex, halfIt.challengeStarterIndex]).toEqual([-1, -1, -1]);
    // The change was made in leg 2, so it counts from leg 3 on.
    expect(x01.orderAnchorLeg).toBe(3);
  });

  it('waits again when play goes back behind it', () => {
    const match = playing('501', { visits: visit, legNumber: 1 });
    ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    ui653ApplyPending(match);
    // The change was made in leg 1 and holds from leg 2. Going back to leg 2 therefore keeps it,
    // while leg 1 brings back a b c, empties the list of replaced orders and sets the change
    // waiting again.
    restoreOrderOfLeg(match, 2);
    expect(match.playerIds).toEqual(['c', 'b', 'a']);
    restoreOrderOfLeg(match, 1);
    expect(match).toMatchObject({ playerIds: ['a', 'b', 'c'], orderAnchorLeg: null, replacedOrders: [] });
    expect(match.pendingThrowOrder!.order).toEqual(['c', 'b', 'a']);
  });

  it('made once the darts are undone replaces the one that waits', () => {
    const match = playing('501', { visits: visit });
    ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    // With no visits left nothing is scored, so the second change applies at once and must also
    // drop the first; otherwise ui653ApplyPending would bring back c b a.
    match.engine!.visits = [];
    expect(ui653ApplyIndividualOrder(match, ['b', 'a', 'c'])).toBe('immediate');
    ui653ApplyPending(match);
    expect(match.playerIds).toEqual(['b', 'a', 'c']);
  });

  it('of individual players waits until play has come round', () => {
    const mickey = playing('mickey', { events: visit });
    const cricket = playing('cricket', { events: visit });
    for (const match of [mickey, cricket]) ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    // The step from place 1 to 2 stays within the round; only 2 to 0 closes it. Cricket refuses
    // even that step, because its change waits for the next leg.
    expect(applyOrderAtRound(mickey, 1, 2)).toBe(false);
    expect(applyOrderAtRound(mickey, 2, 0)).toBe(true);
    expect(ui653CurrentPlayerId(mickey)).toBe('c');
    expect(applyOrderAtRound(cricket, 2, 0)).toBe(false);
  });
});

describe('going back behind a change at the round', () => {
  const darts = (count: number) => Array.from({ length: count }, () => ({ playerId: 'a' }));
  /** The order became c b a after nine darts. */
  function changed() {
    // Three players with three darts each make nine darts, so the change falls exactly at the end
    // of the first round.
    const match = playing('mickey', { events: darts(9) });
    // A value other than −1 shows later whether the starter from before the change was brought
    // back.
    match.targetStarterIndex = 1;
    ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    applyOrderAtRound(match, 2, 0);
    return match;
  }

  // Darts less the open ones give 6, 6, 9 and 9. The new order stands from nine closed darts on,
  // so nine darts with three still open lie before the change.
  it.each([
    [9, 3, 'a b c', 'c b a'],
    [8, 2, 'a b c', 'c b a'],
    [9, 0, 'c b a', undefined],
    [10, 1, 'c b a', undefined],
  ])('to a snapshot of %i darts, %i of them open, gives %s', (count, dartsInTurn, order, waiting) => {
    const match = changed();
    Object.assign(match.engine!, { events: darts(count), dartsInTurn, activeIndex: 2 });
    restoreOrderOfSnapshot(match);
    expect([match.playerIds.join(' '), match.pendingThrowOrder?.order.join(' ')]).toEqual([order, waiting]);
    // Going back must not touch the active index of the snapshot, here 2, while the starter
    // returns to 1 only when the change is undone.
    expect([match.engine!.activeIndex, match.targetStarterIndex]).toEqual([2, waiting ? 1 : -1]);
  });

  it('leaves a newer change waiting', () => {
    const match = changed();
    // This change is made after c b a took effect. Going back to three darts restores a b c, and
    // the newer wish must not be overwritten by the older one.
    ui653ApplyIndividualOrder(match, ['b', 'a', 'c']);
    match.engine!.events = darts(3);
    restoreOrderOfSnapshot(match);
    expect(match).toMatchObject({ playerIds: ['a', 'b', 'c'], pendingThrowOrder: { order: ['b', 'a', 'c'] } });
  });

  it.each([
    [[3, 6], 'a b c', 'c b a'],
    [[3, 6, 9, 12], 'c b a', undefined],
  ])('by a replay of turns that end at %j gives %s', (turnEnds, order, waiting) => {
    const match = changed();
    // The step passed is 2 to 0 every time, so only the number of darts decides. Replayed turns
    // ending at 3, 6, 9 and 12 take the change once, at 9; those ending at 3 and 6 never reach it,
    // and it waits again.
    const changes = replayingOrders(match, () =>
      turnEnds.filter(count => {
        match.engine!.events = darts(count);
        return applyOrderAtRound(match, 2, 0);
      }),
    );
    expect(changes).toEqual(waiting ? [] : [9]);
    expect([match.playerIds.join(' '), match.pendingThrowOrder?.order.join(' ')]).toEqual([order, waiting]);
  });

  it('by a restart of the leg keeps the new order', () => {
    const match = changed();
    // Without this call a replay that stops short of nine darts would go back to a b c, as the
    // case above shows.
    keepOrderForLeg(match);
    replayingOrders(match, () => {});
    expect([match.playerIds.join(' '), match.pendingThrowOrder]).toEqual(['c b a', undefined]);
  });
});

describe('a changed order of sides', () => {
  it('lets its first turn start before anything is scored', () => {
    const match = startSides(aSidedMatch('a b', 'x'));
    expect(ui653ApplyTeamConfig(match, swapped)).toBe('immediate');
    // playerIds lists each player once, by side and then by member, whereas throwOrder lists the
    // slots, so x stands in it twice.
    expect(match).toMatchObject({ playerIds: ['x', 'b', 'a'], throwOrder: ['x', 'b', 'x', 'a'] });
    expect(match.sides!.map(side => side.id)).toEqual(['two', 'one']);
    expect([ui653CurrentPlayerId(match), match.engine!.activeIndex]).toEqual(['x', 0]);
  });

  // In turn: one side named twice, a player moved across to the other side, and a side without its
  // members.
  it.each([
    [{ ...swapped, sideIds: ['two', 'two'] }],
    [{ ...swapped, members: { one: ['a', 'x'], two: ['b'] } }],
    [{ ...swapped, members: { one: ['a', 'b'] } as unknown as typeof swapped.members }],
  ])('is refused when it changes who plays with whom (%#)', config => {
    const match = startSides(aSidedMatch('a b', 'x'));
    expect(ui653ApplyTeamConfig(match, config)).toBe(false);
    expect(match.playerIds).toEqual(['a', 'b', 'x']);
  });

  it('opens the next leg of X01 and Cricket, not the next round', () => {
    for (const type of ['501', 'cricket']) {
      // The cursor stands on the last of four slots, so the next step closes the round. It still
      // gives a, the old first thrower, because these games wait for the leg. X01 reads its
      // scoring from visits and Cricket from events, so both are filled.
      const match = startSides(aSidedMatch('a b', 'x', { type }), { turnCursor: 3, visits: visit, events: visit });
      expect(ui653ApplyTeamConfig(match, swapped)).toBe('pending');
      const next = type === '501' ? t641Advance(match) : t65AdvanceCursor(match);
      expect([next!.playerId, match.playerIds]).toEqual(['a', ['a', 'b', 'x']]);
      ui653ApplyPending(match);
      // Leg 2 opens with side two, and leg 3 passes the start to side one, with b still ahead of
      // a.
      expect([2, 3].map(leg => throwers(t641LegTurnOrder(match, leg)))).toEqual(['x b x a', 'b x a x']);
    }
  });

  it('opens the next round of Mickey, but not in a replay', () => {
    const match = startSides(aSidedMatch('a b', 'x', { type: 'mickey' }), { turnCursor: 2, events: visit });
    ui653ApplyTeamConfig(match, swapped);
    // This x is slot 3 of the old order; the round closes only with the step after it.
    expect(t65AdvanceCursor(match)!.playerId).toBe('x');
    // The replay moves the cursor, so it gets a copy and the live match can then take the same
    // step from slot 3.
    const replayed = structuredClone(match);
    expect(replayingOrders(replayed, () => t65AdvanceCursor(replayed))!.playerId).toBe('a');
    expect(t65AdvanceCursor(match)).toEqual({ sideId: 'two', playerId: 'x', memberIndex: 0 });
    expect([match.engine!.turnCursor, match.pendingTeamOrder]).toEqual([0, undefined]);
  });
});

describe('a relay', () => {
  const { finished } = relayRules;
  // relayRules is one object for all tests, so a replaced function would reach the tests that
  // follow.
  afterEach(() => {
    relayRules.finished = finished;
  });
  const relay = () => startSides(aSidedMatch('a b', 'x', { type: 'party-half-it', challengeGame: 'party-half-it' }));

  it('passes over a side that has finished', () => {
    const match = relay();
    relayRules.finished = (_match, side) => side === 'two';
    // From slot 0 the cursor skips x in slot 1 to b in slot 2, then skips slot 3 to a in slot 0,
    // and so on.
    expect([1, 2, 3].map(() => t65AdvanceCursor(match)!.playerId)).toEqual(['b', 'a', 'b']);
    relayRules.finished = () => true;
    expect(t65AdvanceCursor(match)).toBeNull();
    // When no side may throw, the step returns null before it writes the cursor, so b stays the
    // current thrower.
    expect(t65Current(match)!.playerId).toBe('b');
  });

  it('does so too when a changed order lets that side lead', () => {
    const match = relay();
    relayRules.finished = (_match, side) => side === 'two';
    // With false the change waits although nothing is scored. The first step gives b in the old
    // slot 2; the second closes the round, takes x b x a and passes over x to b in slot 1. An
    // immediate change would have given b and then a.
    ui653ApplyTeamConfig(match, swapped, false);
    expect([1, 2].map(() => t65AdvanceCursor(match)!.playerId)).toEqual(['b', 'b']);
    expect(match.playerIds).toEqual(['x', 'b', 'a']);
  });
});

// No game at all counts as scored, so nothing can be corrected. A completed visit belongs to an
// earlier turn, but an open finish blocks. In golf only darts at the current hole count, and the
// number 2 matches the key '2'.
it.each([
  [null, true],
  [playing('501', { visits: visit }), false],
  [playing('501', { pendingFinish: { total: 40 } }), true],
  [golfing({ darts: [{ playerId: 'b', holeKey: 1 }] }), false],
  [golfing({ darts: [{ playerId: 'b', holeKey: 2 }] }), true],
])('the thrower can be corrected until the turn is scored in (%#)', (game, scored) => {
  expect(ui653CurrentTurnHasEvidence(game)).toBe(scored);
});
