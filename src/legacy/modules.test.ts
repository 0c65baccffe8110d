/*
 * Checks the modules on `Vq` from the outside, the way a script on the page would call them.
 * Importing the module files is what puts them on `Vq`, so those imports have to run before the
 * modules are picked from it. Each test starts from fresh storage, a fresh initial document, a
 * mocked `renderApp` and a newly published host adapter. A call then goes from the module through
 * `Legacy` to that adapter, and its effect is read from `state` or `ops`.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ops } from '../core/operations';
import { Vq } from '../core/root';
import { replaceState, state } from '../data/document';
import type { GolfGame } from '../data/records';
import '../domain/match/module';
import { initialState } from '../intake/defaults/initial';
import { useStorage } from '../testing/storage';
import { hostAdapter } from './host';
import { Legacy } from './legacy-module';
import './league/players-module';
import './repositories';
import './router';
import { publish } from './window';

type Module = Record<string, (...args: unknown[]) => unknown>;
const { Router, State11 } = Vq as unknown as Record<string, Module>;
const { Players, Matches, Results } = Vq.Repositories as Record<string, Module>;

// The mock is new for each test, so its count of calls starts at zero, and drawing needs no real
// page.
beforeEach(() => {
  useStorage();
  replaceState(initialState());
  ops.renderApp = vi.fn();
  publish({ __VqM16BHost: hostAdapter() });
});

describe('the modules of the page', () => {
  it('fail only when they are used without a host', () => {
    publish({ __VqM16BHost: undefined });
    const roster = Vq.Players as Module;
    // `normalized` is given an id here, which takes the guarded way; a record, as below, is
    // answered without a host.
    for (const use of [Router!.current!, roster.all!, () => roster.normalized!('demo_p1')]) {
      expect(use).toThrow('Vq legacy compatibility host is unavailable.');
    }
    expect(roster.normalized!({ realName: 'Ann' })).toMatchObject({ displayName: 'Ann' });
  });

  it('replace an operation for every caller inside the application', () => {
    const start = vi.fn();
    const matches = Legacy.matches as Module;
    // The assignment runs through the setter in `Legacy` to the adapter and on to `ops`, where the
    // application's own callers look.
    matches.start = start;
    expect([matches.start, (ops as unknown as Module).startMatch]).toEqual([start, start]);
  });

  it.each(['stagePlanMatches', 'golfTotals', 'newTargetEngine', 'newChallengeEngine', 'v50FindEventMatch'])(
    'reach %s through the host',
    name => expect(hostAdapter()[name]).toBeTypeOf('function'),
  );

  it('tell which game was opened last, whatever Play shows', () => {
    // With the status changed below, the same question has two empty answers: undefined from
    // `Legacy.matches`, null from `Vq.Match`.
    const golf = { id: 'golf', status: 'active' } as GolfGame;
    Object.assign(state, { golfGames: [golf], currentGolfId: 'golf' });
    const answers = () => [(Legacy.matches as Module).activeGolf!(), (Vq.Match as Module).active!()];
    state.ui.playHub = true;
    expect(answers()).toEqual([golf, golf]);
    golf.status = 'complete';
    expect(answers()).toEqual([undefined, null]);
  });

  it('tell the format of a match that stores only its best-of', () => {
    // A best-of of 5 is won with the majority of its legs, 3.
    expect((Legacy.lifecycle as Module).forMatch!({ bestOf: 5 })).toMatchObject({ mode: 'legs', legsToWin: 3 });
  });

  it('change the route with what comes along, and draw it', () => {
    // The `page` in the patch loses to the route given first. `gameCategory` is not in the patch
    // and survives from the initial document.
    expect(Router!.go!('players', { page: 'x', playerSearch: 'a' })).toBe('players');
    expect(state.ui).toMatchObject({ page: 'players', playerSearch: 'a', gameCategory: 'x01' });
    expect(Router!.go!()).toBe('home');
    // One drawing for each of the two calls of `go`.
    expect(ops.renderApp).toHaveBeenCalledTimes(2);
  });

  // 1 and 11 are the ends of the accepted range. 10.5 lies within it but is no whole number, and a
  // missing version counts as 0.
  it.each([
    [11, true],
    [1, true],
    [12, false],
    [10.5, false],
    [undefined, false],
  ])('take a document of version %s: %s', (version, expected) => {
    expect(State11!.compatible!({ version })).toBe(expected);
  });

  it('find the live matches of nights, golf and tournaments, in this order', () => {
    const match = (id: unknown, more: object = {}) => ({ id, ...more });
    // The null stands for an empty place in a round and must be skipped without an error.
    const stage = { id: 's', rounds: [{ matches: [null, match('t')] }], knockout: { rounds: [[match('k')]] } };
    Object.assign(state, {
      nights: [{ id: 'n', matches: [match(7, { status: 'completed', winnerId: 'w' })] }],
      golfGames: [match('7'), match('g', { result: { matchId: 'g', score: 3 } })],
      tournaments: [{ id: 'tour', eventStages: [stage] }],
    });
    expect((Matches!.all!() as { id: unknown }[]).map(({ id }) => id)).toEqual([7, '7', 'g', 't', 'k']);
    // The number 7 and the string '7' are equal as ids, so the first in order wins: the match of
    // the night.
    expect(Matches!.get!('7')).toBe(state.nights[0]!.matches[0]);
    expect(Matches!.get!('t')).toMatchObject({ tournamentId: 'tour', tournamentStageId: 's' });
    // Match 7 is completed without a stored result, so one is built with null for what is unknown.
    // The golf game is not marked completed but has a result, which is handed out as it is.
    expect(Results!.all!()).toEqual([
      { matchId: 7, winnerParticipantId: 'w', winnerSideKey: null, completedAt: null },
      { matchId: 'g', score: 3 },
    ]);
  });

  it('hand out players as copies and store what is given back', () => {
    const player = Players!.get!('demo_p2') as { displayName: string };
    player.displayName = 'Ann';
    // The change to the copy has not reached the document; `save` then replaces the player in
    // place, so order and number stay the same.
    expect(state.players[1]!.displayName).toBe('Sam');
    Players!.save!(player);
    expect(state.players.map(({ displayName }) => displayName)).toEqual(['Alex', 'Ann', 'Robin', 'Charlie', 'Jamie']);
  });
});
