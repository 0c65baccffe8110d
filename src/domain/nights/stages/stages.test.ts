/*
 * Checks the path from a choice key to a stored night. The first tables turn a key and options
 * into a plan, the next turn plans into matches, and the last group makes whole nights out of
 * plans and looks at `state`, the storage and a backup. A refusal is held to its message, because
 * that text is what the user reads. Where a night is refused or cannot be stored, the whole state
 * is compared as JSON before and after.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fieldsOf } from '../../../core/json';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { StagePlan } from '../../../data/records';
import { expectBackupKeeps } from '../../../testing/backup';
import { aLeagueNight, aStage, inGroups, inTeams, useLeague } from '../../../testing/nights';
import { stageGameCatalog } from '../../games/stage-choices';
import type { NightOptions } from '../start-night';
import { stageConfig } from './config';
import { stagePlanMatches } from './matches';
import type { StageOptions } from './settings';

/**
 * Assigned anew before each test, since one test counts its writes and another sets its quota to
 * zero.
 */
let storage: ReturnType<typeof useLeague>;
beforeEach(() => {
  storage = useLeague();
});

/**
 * Asks for 12 sets, more than a plan takes: the row that uses it expects 9. There the format also
 * beats the key, so `501:5` keeps its name but has a `bestOf` of 1.
 */
const SETS = { mode: 'sets', legsToWin: 1, setsToWin: 12, legsPerSetToWin: 2 } as const;
/**
 * Two wild numbers must differ. The rows expect 7 and 7 to become 7 and 6, 1 and 1 to become 1 and
 * 2, and a pair of zeros to give 14 and 12.
 */
const wilds = (first: number, second: number) => ({
  hammerWildMode: 'custom',
  hammerWild1: first,
  hammerWild2: second,
});

describe('the plan of a stage', () => {
  // Each row lists just the fields that its options should change. A value out of range is brought
  // into it, not refused: a start of 101 becomes 121 and a goal of 300 becomes 100. Limits given
  // the wrong way round, 150 and 60, are swapped. For X01 a round count of 0 is a real choice that
  // wins over `maxRounds`, and for Cricket the scoring is kept in `scoringMode` while the key
  // becomes `cricket:1`.
  it.each<[string, StageOptions, object]>([
    ['301:3', {}, { bestOf: 3, matchFormat: { mode: 'legs', legsToWin: 2 }, roundLimit: 15, maxRounds: 20 }],
    ['501', { maxRounds: 50 }, { bestOf: 1, matchFormat: { mode: 'off' }, roundLimit: 50 }],
    [
      '501:5',
      { matchFormat: SETS, x01Rounds: 0, maxRounds: 50 },
      { choice: '501:5', bestOf: 1, matchFormat: { setsToWin: 9 }, roundLimit: 0 },
    ],
    ['cricket:0', {}, { choice: 'cricket:1', cricketVariant: 'standard', scoringMode: false }],
    ['cricket:other', { scoringMode: false }, { choice: 'cricket:1', scoringMode: false }],
    ['mickey:0', { scoringModeKey: 'scoring' }, { choice: 'mickey:1', scoringMode: true, targets: null }],
    [
      'cricket:tactics',
      { tacticsRange: 13 },
      { maxRounds: 50, targets: ['20', '19', '18', '17', '16', '15', '14', '13', 'D', 'T', 'Bull'] },
    ],
    ['party-hammer-cricket', wilds(7, 7), { hammerWilds: ['7', '6'], challengeCategory: 'party' }],
    ['party-hammer-cricket', wilds(1, 1), { hammerWilds: ['1', '2'] }],
    ['party-hammer-cricket', wilds(0, 0), { hammerWilds: ['14', '12'] }],
    ['party-shanghai', { shanghaiMode: 'seven', maxRounds: 50 }, { maxRounds: 7 }],
    [
      'party-killer',
      { killerNumberMode: 'manual', killerManualNumbers: '20, 7' },
      { killerNumbers: { a: '20', b: '7' } },
    ],
    ['golf', { golfFormat: 'back9' }, { type: 'golf', golfFormat: 'back9' }],
    [
      'practice-random-checkout',
      { randomCheckoutMin: 150, randomCheckoutMax: 60 },
      { randomCheckoutMin: 60, randomCheckoutMax: 150, maxRounds: 20, inputMode: 'dart' },
    ],
    [
      'practice-bobs-27',
      { practiceRounds: 5, bobsSequence: '20', bullGoal: 0 },
      { maxRounds: 0, bobsIncludeBull: false, bullGoal: 10 },
    ],
    ['practice-jdc', {}, { maxRounds: 0 }],
    ['practice-99-at', { practiceTarget: 'DB', practiceStart: 101 }, { practiceTarget: 'DB', practiceStart: 121 }],
    ['practice-20s', { accuracyPenalty: true, accuracyGoal: 300 }, { accuracyPenalty: true, accuracyGoal: 100 }],
  ])('%s with %o', (choice, options, expected) => {
    // The player given twice counts once, at the first place, and the out mode `triple` falls back
    // to `double`. `expected` is spread last, so a row could replace these shared fields.
    expect(stageConfig(choice, ['a', 'b', 'a'], 2, 'triple', options)).toMatchObject({
      number: 2,
      participantIds: ['a', 'b'],
      outMode: 'double',
      ...expected,
    });
  });

  // The last row has 21 letters, each a player, but Killer has only the numbers 1 to 20 to give
  // out, so one player would be left without a number of their own.
  it.each([
    ['party-killer', '', 'Killer requires at least two Players.'],
    ['501:1', '', 'Stage 1 needs at least one player.'],
    ['401:1', 'ab', 'Choose a valid game for Stage 1.'],
    ['practice-nothing', 'ab', 'Choose a valid game for Stage 1.'],
    ['party-killer', 'abcdefghijklmnopqrstu', 'Killer needs exactly 21 player numbers from 1 to 20.'],
  ])('%s for "%s" is refused', (choice, players, message) => {
    // Making the plan is what throws here, before any match is asked for.
    expect(() => aStage(choice, players)).toThrow(message);
  });
});

describe('the matches of a stage', () => {
  // A word is one match and its letters are the players in throwing order. Four players give six
  // pairs. The groups `ace` and `bd` give three matches and one, with none across the groups, and
  // a group of one gives none. Teams take turns, so `ac` against `b` is `acb`, or `bac` when side
  // B starts. Golf has no matches of this kind.
  it.each<[string, string, Partial<StagePlan>, string]>([
    ['501:1', 'abcd', {}, 'ab ac ad bc bd cd'],
    ['501:1', 'a', {}, 'a'],
    ['golf', 'ab', {}, ''],
    ['party-gotcha', 'cab', {}, 'cab'],
    ['practice-170', 'cab', {}, 'cab'],
    ['cricket:1', 'abcde', inGroups('ace', 'bd'), 'ac ae ce bd'],
    ['cricket:1', 'abc', inGroups('a', 'bc'), 'bc'],
    [
      'mickey:0',
      'abc',
      { playMode: 'teams', teamSetup: { ...inTeams('ac', 'b').teamSetup!, startingSideKey: 'B' } },
      'bac',
    ],
    ['party-half-it', 'abc', inTeams('ac', 'b'), 'acb'],
  ])('%s for %s %o', (choice, players, change, pairings) => {
    const matches = stagePlanMatches(aStage(choice, players, change));
    expect(matches.map(match => match.playerIds.join('')).join(' ')).toBe(pairings);
    // The order counts on from 1 without a gap over both groups, so `bd` in the grouped row of
    // five is the fourth match.
    expect(matches.map(match => match.order)).toEqual(matches.map((_, place) => place + 1));
  });

  // What is random is drawn once, in the plan. If each match drew for itself, the players of one
  // stage would play for different targets or numbers.
  it.each<[string, StageOptions, string[]]>([
    ['cricket:random', {}, ['targets', 'scoringMode', 'matchFormat']],
    ['701:5', { x01Rounds: 0, inMode: 'double', inputMode: 'dart' }, ['roundLimit', 'bestOf', 'inMode', 'inputMode']],
    ['party-half-it', { halfItMode: 'random' }, ['halfItMode', 'halfItSequence']],
    ['party-bermuda', { bermudaMode: 'random' }, ['bermudaSequence', 'maxRounds']],
    ['party-hammer-cricket', {}, ['hammerWilds']],
    ['party-killer', { killerLives: 5 }, ['killerNumbers', 'killerLives']],
    ['practice-around-clock', { atcOrder: 'random' }, ['atcSequence']],
  ])('of %s play by what the plan has drawn', (choice, options, fields) => {
    const plan = stageConfig(choice, ['a', 'b'], 1, 'master', options);
    // The team plan is a copy of the same plan, not a second `stageConfig`, which would draw again
    // and could not be compared. Only keys that begin with a digit, `cricket` or `party-half` get
    // one.
    const teams = /^(\d|cricket|party-half)/.test(choice) ? [{ ...plan, ...inTeams('a', 'b') }] : [];
    for (const match of [plan, ...teams].flatMap(stagePlanMatches)) {
      // A field that the plan lacks is compared with `a value`, so that a field missing on both
      // sides fails instead of passing as equal. The name stands beside the value to show which
      // field failed.
      for (const field of fields)
        expect([field, fieldsOf(match)[field]]).toEqual([field, fieldsOf(plan)[field] ?? 'a value']);
    }
  });

  // In the third row b is in both groups; in the fourth the groups are sound, but they cannot be
  // joined with Teams.
  it.each<[Partial<StagePlan>, string]>([
    [inGroups('abc', ''), 'Assign at least one player to each group.'],
    [inGroups('a', 'b'), 'Two groups need at least three players so a match can be played.'],
    [inGroups('ab', 'b'), 'Assign every stage player to exactly one group.'],
    [{ ...inGroups('ab', 'c'), playMode: 'teams' }, 'Two groups use individual X01, Cricket or Mickey matches.'],
    [inTeams('abc', ''), 'Stage 1 needs exactly two non-empty Teams.'],
  ])('are refused for %o', (change, message) => {
    expect(() => stagePlanMatches(aStage('501:1', 'abc', change))).toThrow(message);
  });
});

describe('a new night', () => {
  it('numbers its stages, seats its players, and is stored once without a draw', () => {
    // Stands in for the real drawing, so that the calls can be counted at the end.
    ops.renderApp = vi.fn();
    // The numbers 3 and 2 are wrong for their places on purpose: the night numbers its stages by
    // their order in this list. The players are seated as they first appear, so `cb`, `ab` and
    // `ad` give c, b, a, d.
    const plans = [
      aStage('501:1', 'cb', { number: 3 }),
      aStage('golf', 'ab'),
      aStage('cricket:1', 'ad', { number: 2 }),
    ];
    // The name is trimmed before it is cut, so all 120 letters that remain are x. An unknown night
    // type falls back to `league`, and the board count arrives as text and is stored as a number.
    const night = aLeagueNight(plans, { name: ` ${'x'.repeat(130)}`, nightType: 'unknown', boardCount: '4' });
    expect(night).toMatchObject({
      nightType: 'league',
      countsForSeason: true,
      boardCount: 4,
      participantIds: [...'cbad'],
    });
    expect(night.name).toHaveLength(120);
    // Stage 2 is Golf and adds no match, which leaves one match each for stages 1 and 3.
    expect(night.matches.map(match => match.context)).toEqual(
      [1, 3].map(stageId => ({ type: 'league', competitionId: night.leagueId, stageId })),
    );
    expect(state).toMatchObject({ currentNightId: night.id, ui: { page: 'current', newNightLeague: night.leagueId } });
    expect([storage.writes, vi.mocked(ops.renderApp).mock.calls.length]).toEqual([1, 0]);
  });

  it('of any game comes back from a backup', () => {
    for (const family of ['x01', 'cricket', 'practice', 'party']) {
      // Runs through each choice that the catalog lists for these families, so a game added there
      // is tried against the backup without a change here.
      for (const [choice] of stageGameCatalog(family)) aLeagueNight([aStage(choice, 'abc')], { nightType: 'practice' });
    }
    expect(state.nights[0]).toMatchObject({ leagueId: null, countsForSeason: false, boardCount: null });
    expectBackupKeeps(state);
  });

  // 0 and 13 lie just outside the allowed 1 to 12 stages. A name of two blanks is trimmed to
  // nothing and counts as missing.
  it.each<[number, NightOptions, string]>([
    [0, {}, 'Choose between 1 and 12 stages.'],
    [13, {}, 'Choose between 1 and 12 stages.'],
    [1, { leagueId: 'gone' }, 'Choose the league for this night.'],
    [1, { nightType: 'league-event', name: '  ' }, 'Enter a name for this league event.'],
    [1, { boardCount: 0 }, 'Choose between 1 and 32 boards.'],
  ])('of %i stages with %o is refused', (stages, options, message) => {
    const before = JSON.stringify(state);
    expect(() => aLeagueNight(Array(stages).fill(aStage('501:1', 'ab')), options)).toThrow(message);
    expect(JSON.stringify(state)).toBe(before);
  });

  // A year typed as 26 arrives as 0026. It must be corrected before the season is worked out, or
  // the night would land in a season of its own.
  it('counts for this season when only its last two digits were typed', () => {
    const night = ops.startNight('0026-02-01', [aStage('501:1', 'ab')], { nightType: 'practice' });
    expect(night).toMatchObject({ date: '2026-02-01', season: { key: '20261' } });
  });

  it('that cannot be stored does not stay', () => {
    const before = JSON.stringify(state);
    // The night is already in `state` when the save fails, unlike in the refusals above, so this
    // tests that `attemptStart` takes it out again and restores `ui`.
    storage.quota = 0;
    expect(() => aLeagueNight([aStage('501:1', 'ab')])).toThrow('The storage of this device is full');
    expect(JSON.stringify(state)).toBe(before);
  });
});
