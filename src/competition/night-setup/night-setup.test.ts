/*
 * Checks the setup of a league night in three parts: one stage in the shared setup, the page with
 * its pool of players, and the making of the night. The tests share the in-memory m15dR3Ui, so a
 * hook gives them a new league and a new setup with the pool a, b, c, d before they run. Stages
 * are mostly put in as finished plans, then opened and saved, judged by m15dR3StageStatus, or
 * handed to m15dR3Generate. A refusal shows as a returned false together with an error text in the
 * slot or in the setup.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clock } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { StagePlan } from '../../data/records';
import { NIGHT_OPTIONS } from '../../domain/nights/options';
import { DEFAULT_LEAGUE_ID } from '../../intake/defaults/initial';
import '../../games/challenge';
import '../../games/golf';
import { m14GameCatalog } from '../../setup/catalogue';
import { m14SetupUi, type SetupDraft } from '../../setup/draft/draft';
import { setupPolicy } from '../../setup/policy';
import { expectBackupKeeps } from '../../testing/backup';
import { aLeagueNight, aStage, inGroups, inTeams, useLeague } from '../../testing/nights';
import { renderNightForm } from '../night-form/screen';
import { m15dR3DraftFromPlan, m15dR3PlanFromDraft } from './conversion';
import { m15dR3Generate } from './generate';
import { m15dR3StageStatus } from './readiness';
import { m15dR3ShellMarkup } from './screen';
import { m15dR3CloseStage, m15dR3OpenStage, m15dR3SaveStage } from './stage-setup';
import { emptySlot, m15dR3Ensure, m15dR3Reset, m15dR3Ui, togglePoolPlayer } from './state';

// Closing a stage and resetting the setup both end in closeSetup by way of leaveStage. It is
// emptied here, while the module's other exports stay real. Vitest lifts this call above the
// imports, so state.ts already gets the empty one.
vi.mock('../../setup/leaving', async original => ({ ...(await original()), closeSetup() {} }));

const SETS = { mode: 'sets', legsToWin: 1, setsToWin: 2, legsPerSetToWin: 3 } as const;
const draftOf = (plan: StagePlan): SetupDraft => m15dR3DraftFromPlan(plan)!;

/**
 * Slots count from 1, so the first plan is opened with number 1. The count is set along with them,
 * since m15dR3EnsureStages would otherwise cut the list or fill it up to the old count.
 */
function usePlans(...plans: StagePlan[]): void {
  m15dR3Ui.stages = plans.map((plan, place) => ({ ...emptySlot(place + 1), plan }));
  m15dR3Ui.stageCount = plans.length;
}

let storage: ReturnType<typeof useLeague>;
beforeEach(() => {
  // The returned storage counts its writes and can be told to fail, which the tests of generating
  // use.
  storage = useLeague();
  ops.m14RenderSetupPreview = () => null;
  // The reset returns m15dR3Ui itself, so this sets the pool. A stage with a player from outside
  // it would count as incomplete.
  m15dR3Reset(DEFAULT_LEAGUE_ID).participantIds = [...'abcd'];
});
afterEach(() => vi.unstubAllGlobals());

describe('a stage in the shared setup', () => {
  it.each<[string, Partial<StagePlan>]>([
    ['701:1', { inMode: 'double', outMode: 'master', inputMode: 'dart', roundLimit: 0, matchFormat: SETS }],
    ['cricket:1', { scoringMode: false, matchFormat: SETS }],
    ['cricket:tactics', { tacticsMode: 'slop', maxRounds: 0, tacticsOverkill: true }],
    ['cricket:random', {}],
    ['cricket:cutthroat', {}],
    ['mickey:1', { scoringMode: false }],
    ['golf', { golfFormat: 'back9' }],
    ['party-half-it', { halfItMode: 'custom', halfItSequence: ['20', 'Wedge:5', 'Bull'] }],
  ])('is the same when %s is opened and saved again', (choice, change) => {
    // The players stand as c, a, b, so a conversion that sorted them would be noticed.
    const plan = aStage(choice, 'cab', { ...change, playMode: 'individual' });
    expect(m15dR3PlanFromDraft(draftOf(plan), 1, plan)).toEqual({ ...plan, id: expect.any(String) });
  });

  it('keeps uneven teams, and lets the chosen side throw first', () => {
    const plan = aStage('501:1', 'abc', inTeams('ab', 'c'));
    plan.teamSetup!.startingSideKey = 'B';
    const { teamSetup } = m15dR3PlanFromDraft(draftOf(plan), 1);
    expect(teamSetup).toMatchObject(plan.teamSetup!);
    // Side B begins and the sides alternate. B has c alone against a and b, so c throws twice
    // before the round is complete: c, a, c, b.
    expect(teamSetup!.turnOrder!.map(turn => turn.sideKey + turn.playerId)).toEqual(['Bc', 'Aa', 'Bc', 'Ab']);
  });

  it('narrows the setup only while it is open, and keeps unsaved entries beside the plan', () => {
    const offersCustom = () => m14GameCatalog().some(game => game.id === 'x01-custom');
    usePlans(aStage('301:1', 'ab'));
    m15dR3OpenStage(1);
    expect(offersCustom()).toBe(false);
    // Stands for entries that were changed but not saved: closing puts them into the slot's draft,
    // and the plan remains the 301.
    m14SetupUi.draft = draftOf(aStage('golf', 'ab'));
    m15dR3CloseStage();
    expect([offersCustom(), setupPolicy().start.label]).toEqual([true, 'START GAME']);
    expect(m15dR3Ui.stages[0]).toMatchObject({ plan: { type: '301' }, draft: { game: 'party-golf' } });
  });

  it('can be saved again without somebody who has left the pool', () => {
    usePlans(aStage('301:1', 'cab'));
    // The player is in the pool, so the toggle takes him out. The saved plan still names him until
    // the stage is opened and saved again.
    togglePoolPlayer('a');
    m15dR3OpenStage(1);
    expect(m15dR3SaveStage()).toMatchObject({ participantIds: ['c', 'b'] });
  });

  it('carries its groups over, and keeps its plan when they no longer fit', () => {
    usePlans(aStage('301:1', 'abc', inGroups('ab', 'c')));
    m15dR3OpenStage(1);
    const saved = m15dR3SaveStage();
    expect(saved).toMatchObject(inGroups('ab', 'c'));
    // Saving has closed the stage, and m15dR3SaveStage refuses while none is open.
    m15dR3OpenStage(1);
    // The fourth player, d, belongs to neither of the groups ab and c, so checking the groups
    // throws and the slot keeps the plan saved before.
    m14SetupUi.draft = draftOf(aStage('301:1', 'abcd'));
    expect(m15dR3SaveStage()).toBe(false);
    expect(m15dR3Ui.stages[0]).toMatchObject({ plan: saved, error: 'Assign every stage player to exactly one group.' });
  });

  const sides = (a: string, b: string, startingSideKey = 'A') => {
    const teams = inTeams(a, b);
    return { ...teams, teamSetup: { ...teams.teamSetup!, startingSideKey } };
  };
  // The stage has the players a, b and c unless a case changes them. In the failing cases e is
  // outside the pool, "ab" against "b" lists b twice and c nowhere, and C is the key of neither
  // side.
  it.each<[string, Partial<StagePlan>]>([
    ['', sides('ab', 'c')],
    ['SELECT PARTICIPANTS', { participantIds: ['a', 'e'] }],
    ['CHOOSE MATCH FORMAT', { matchFormat: undefined }],
    ['ASSIGN BOTH TEAMS', sides('abc', '')],
    ['CHECK TEAM PLAYERS', sides('ab', 'b')],
    ['CHOOSE THROW FIRST', sides('ab', 'c', 'C')],
  ])('tells what it lacks: "%s"', (detail, change) => {
    const slot = { ...emptySlot(1), plan: aStage('501:1', 'abc', change) };
    expect(m15dR3StageStatus(slot)).toMatchObject({ ready: !detail, detail });
  });
});

describe('the setup', () => {
  it('asks for every option of a night, and so does the form', () => {
    // Reads the options out of the drawn markup, so an option added to NIGHT_OPTIONS without a
    // control on the page makes the comparison fail.
    const askedOn = (page: unknown) => [...String(page).matchAll(/data-night-option="(\w+)"/g)].map(([, name]) => name);
    m15dR3Ui.step = 'stages';
    expect(askedOn(m15dR3ShellMarkup()).sort()).toEqual(Object.keys(NIGHT_OPTIONS).sort());
    // Stages overlap only in a league's own nights.
    expect([...askedOn(renderNightForm()), 'allowStageOverlap'].sort()).toEqual(Object.keys(NIGHT_OPTIONS).sort());
  });

  it('offers first whoever has come to most nights of the league, and keeps the chosen in the order of the roster', () => {
    const offered = () =>
      [...String(m15dR3ShellMarkup()).matchAll(/data-m15d-r3-night-player="(\w+)"/g)].map(([, id]) => id).join('');
    const roster = offered();
    for (const players of ['cd', 'bd']) aLeagueNight([aStage('501:1', players)]);
    // A night outside the league must not count. If it did, b would have two nights like d and
    // would be offered before d.
    aLeagueNight([aStage('501:1', 'ab')], { nightType: 'standalone', leagueId: null });
    expect([roster.slice(0, 4), offered().slice(0, 4)]).toEqual(['abcd', 'dbca']);
    m15dR3Ui.participantIds = [];
    // Chosen as d, then a, but the pool is rebuilt from the roster at each toggle, which gives a,
    // d.
    for (const id of 'da') togglePoolPlayer(id);
    expect(m15dR3Ui.participantIds).toEqual(['a', 'd']);
  });

  it.each([
    ['the day on which it is taken up again', {}, '2026-02-12'],
    ['a date that was entered', { date: '2026-02-06' }, '2026-02-06'],
  ])('is for %s', (_name, entered, after) => {
    // Months count from 0 in Date, so 1 is February.
    const on = (day: number) => vi.spyOn(clock, 'now').mockReturnValue(new Date(2026, 1, day, 19).getTime());
    on(5);
    Object.assign(m15dR3Reset(DEFAULT_LEAGUE_ID), entered);
    on(12);
    // The setup was made on the 5th. An untouched date still equals the day it was last seen and
    // moves on to the 12th; the entered 6th differs from it and stays.
    expect(m15dR3Ensure(DEFAULT_LEAGUE_ID).date).toBe(after);
    vi.restoreAllMocks();
  });

  it('forgets the stages above a lowered count, and players who are gone from the roster', () => {
    usePlans(aStage('301:1', 'ab'), aStage('golf', 'ab'));
    state.players.shift();
    // Lowering the count to 1 drops the golf slot, and raising it to 2 brings an empty one. The
    // first slot keeps its plan, which names a player who is no longer in the pool.
    for (const stageCount of [1, 2]) {
      m15dR3Ui.stageCount = stageCount;
      m15dR3Ensure(DEFAULT_LEAGUE_ID);
    }
    expect(m15dR3Ui.stages.map(slot => m15dR3StageStatus(slot).detail)).toEqual(['SELECT PARTICIPANTS', 'CHOOSE GAME']);
  });
});

describe('generating', () => {
  const onLeagueGenerated = vi.fn(() => ops.save());
  beforeEach(() => {
    usePlans(aStage('301:1', 'ab'), aStage('mickey:1', 'abc', inTeams('ab', 'c')));
    Object.assign(m15dR3Ui, { scoringLocation: 'boards', registrationScopeKey: 'scope' });
    vi.stubGlobal('VqRegistration', { onLeagueGenerated: onLeagueGenerated.mockClear() });
  });

  it('makes one night with one save, however often it is asked', () => {
    const night = m15dR3Generate();
    // The array is filled from left to right, so the second request has been refused before the
    // nights and writes are read.
    expect([m15dR3Generate(), state.nights, storage.writes]).toEqual([false, [night], 1]);
    expect(onLeagueGenerated.mock.calls).toEqual([[night, 'scope']]);
    expectBackupKeeps(state);
  });

  it.each<[string, () => unknown]>([
    ['Enter a name for this league event.', () => Object.assign(m15dR3Ui, { nightType: 'league-event' })],
    ['Complete every Stage', () => m15dR3Ui.stages.push(emptySlot(3))],
    ['Select at least two Night Players', () => m15dR3Ui.participantIds.splice(1)],
    ['Board tablets cannot create nights.', () => vi.stubGlobal('VqM22Sync', { isBoardDevice: () => true })],
    ['storage of this device is full', () => Object.assign(storage, { failsFrom: 1 })],
    [
      'No list',
      () =>
        onLeagueGenerated.mockImplementationOnce(() => {
          // The callback receives the night, so the night has been made by the time this is
          // thrown, and the state must still end as it was.
          throw new Error('No list');
        }),
    ],
  ])('leaves no night, and keeps the setup: %s', (message, spoil) => {
    spoil();
    // Taken after the spoiling, which may itself change the stages. Text is compared because state
    // is the same object before and after.
    const before = JSON.stringify([state, m15dR3Ui.stages]);
    expect(m15dR3Generate()).toBe(false);
    expect(m15dR3Ui).toMatchObject({ active: true, error: expect.stringContaining(message) });
    expect(JSON.stringify([state, m15dR3Ui.stages])).toBe(before);
  });
});
