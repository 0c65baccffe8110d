/*
 * Exercises capture, restore and applyReset on one small night held in memory. Two plain functions
 * stand in for the id lookups, adding and stripping a prefix, so a captured night can be carried
 * into another record and its players compared. The reset case works on a state document of Golf
 * games instead.
 */
import { describe, expect, it } from 'vitest';
import { clone } from '../core/json';
import type { NightRecord, StateDocument } from '../data/records';
import { nightConfiguration } from './night-configuration';

/**
 * Built anew on each call, because restore and applyReset change the night they are given in
 * place.
 */
const night = () =>
  ({
    id: 'n1',
    leagueId: 'l1',
    stagePlans: [{ id: 's1', number: 1, type: '501', status: 'in-progress', participantIds: ['a', 'b'] }],
    matches: [
      { id: 'm1', stage: 1, playerIds: ['a', 'b'], status: 'in-progress', legWins: { a: 1 }, engine: { kind: 'x01' } },
    ],
  }) as unknown as NightRecord;
const leagues = [{ id: 'l1', name: 'Friday', active: true, createdAt: '' }];
const shared = (id: string) => `shared-${id}`;
const local = (id: string) => id.replace('shared-', '');

describe('a shared night configuration', () => {
  it('speaks of shared players, carries no score, and comes back on another device', () => {
    const captured = nightConfiguration.capture(night(), shared, leagues)!;
    expect(captured.matches[0]).toMatchObject({ playerIds: ['shared-a', 'shared-b'], legWins: {}, engine: null });
    // One that differed from what the league has would be sent again by every device.
    const members = 'version league nightType stagePlans matches allowStageOverlap boardCount eventKey';
    // The joined text pins the order of the keys too, and nightType counts although its value is
    // undefined here.
    expect(Object.keys(captured).join(' ')).toBe(members);
    // Player b has no shared id, and a single gap makes the whole capture null.
    expect(nightConfiguration.capture(night(), id => (id === 'a' ? 'x' : null), leagues)).toBeNull();

    const other = { id: 'n2', matches: [] } as unknown as NightRecord;
    const restore = () => nightConfiguration.restore(other, clone(captured), local, 3, () => leagues[0]);
    expect(restore()).toBe(true);
    expect(other).toMatchObject({ leagueId: 'l1', participantIds: ['a', 'b'], vqConfigurationRevision: 3 });
    // The first call stored revision 3 on the night, and 3 is not above 3.
    expect(restore()).toBe(false);
  });

  it('changes a stage that has not begun and keeps one that has', () => {
    const begun = night();
    begun.stagePlans!.push({ ...begun.stagePlans![0]!, id: 's2', number: 2, status: 'not-started' });
    const changed = nightConfiguration.capture(begun, shared)!;
    for (const plan of changed.stagePlans) plan.playMode = 'teams';
    nightConfiguration.restore(begun, changed, local, 1, () => null);
    // Capture marks both stages not-started, so it is the status held in the night that shields
    // s1.
    expect(begun.stagePlans!.map(plan => plan.playMode)).toEqual([undefined, 'teams']);
    expect(begun.matches[0]!.legWins).toEqual({ a: 1 });
  });

  it('takes the scores back once for each reset', () => {
    const state = { golfGames: [{ id: 'g1', leagueNightId: 'n1' }, { id: 'g2' }] } as unknown as StateDocument;
    const reset = night();
    // Both lists may be empty but must be arrays, or the reset is ignored.
    const configuration = { stagePlans: [], matches: [], resetOperationId: 'r1' };
    expect(nightConfiguration.applyReset(state, reset, configuration)).toEqual(new Set(['m1', 'g1']));
    expect(reset.matches[0]).toMatchObject({ status: 'not-started', engine: null });
    expect(state.golfGames.map(game => game.id)).toEqual(['g2']);
    expect(nightConfiguration.applyReset(state, reset, configuration)).toBeNull();
  });
});
