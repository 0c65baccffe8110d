/*
 * Exercises the setup draft from the X01 options through mode, players and turn order to the walk
 * between steps. The tests share one draft held by the modules, so each begins with a new
 * document, a reset draft and the game X01 501. Setters are judged by their return value and by
 * what the draft then holds. Validators mostly get a changed copy of the draft, which lets them
 * see states that the setters would refuse. The league stage is switched through a shared policy
 * hook that has to be closed again afterwards.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState } from '../../data/document';
import type { MatchFormat, PlayerId } from '../../data/records';
import {
  m14SetX01CustomScore,
  m14SetX01Option,
  m14X01CompatibilityGameId,
  m14X01DefaultOptions,
  m14X01Validation,
} from '../../games/x01/setup/options';
import { m14X01SetupAdapter } from '../../games/x01/setup/step';
import { aDocument, aPlayer } from '../../testing/documents';
import { gameSetups } from '../adapters';
import {
  m14ChangeSetupDraft,
  m14CreateSetupDraft,
  m14EnsureSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
  type SetupDraft,
} from '../draft/draft';
import {
  m14ModeSummary,
  m14ModeValidation,
  m14SetMatchFormatType,
  m14SetMatchFormatValue,
  m14SetParticipantMode,
} from '../draft/mode';
import {
  m14ParticipantSource,
  m14PlayerMatchesSearch,
  m14PlayerValidation,
  m14SetIncludeGuests,
  m14TogglePlayer,
} from '../draft/players';
import {
  m14BalanceTeams,
  m14BuildTeams,
  m14MovePlayerToOtherTeam,
  m14MovePlayerToTeam,
  m14SetStartingSide,
  m14SetTeamName,
  m14TeamOrderEntries,
} from '../draft/teams';
import { m14EnsureTurnOrderDefaults, m14MoveIndividualOrder, m14TurnOrderValidation } from '../draft/turn-order';
import { policyPlaces } from '../policy';
import { stagePolicy } from '../stage-policy';
import { m14CanVisitStep, m14Continue, m14GoToStep } from './steps';

// The roster has five active players, one guest and one inactive player, so that refusals can be
// tested as well. The stubbed render operation draws nothing, which lets the setters run without a
// page.
beforeEach(() => {
  const roster = ['a', 'b', 'c', 'd', 'e'].map(id => aPlayer(id));
  const others = [aPlayer('guest', { playerType: 'guest' }), aPlayer('gone', { active: false })];
  replaceState(aDocument({ players: [...roster, ...others] }));
  ops.m14RenderSetupPreview = () => null;
  m14ResetSetupDraft();
  m14ChangeSetupDraft('game', 'x01-501');
});

/**
 * Fetched anew on each call, so an expectation after a change sees the present draft.
 */
const draft = () => m14EnsureSetupDraft();

describe('X01 options', () => {
  it.each([
    [{ startingScore: 999 }, 'Choose one of the supported X01 preset scores or Custom.'],
    [{ startingScore: 999, startingScoreMode: 'custom' }, undefined],
    [{ startingScore: 250.5, startingScoreMode: 'custom' }, 'Starting score must be a whole number from 101 to 1501.'],
    [{ inMode: 'treble' }, 'Choose a supported starting rule.'],
    [{ roundLimit: 11 }, 'Choose a supported round limit.'],
    [{ roundLimit: '15' }, undefined],
  ])('%o: %s', (change, problem) => {
    // Compares the first error alone; undefined stands for no error. The same 999 fails as a
    // preset and passes as a custom score, since it lies between 101 and 1501.
    expect(m14X01Validation({ ...m14X01DefaultOptions('x01-501'), ...change }).errors[0]).toBe(problem);
  });

  it('come back to the score that was typed', () => {
    for (const [text, valid] of [
      ['1502', false],
      ['1501', true],
      ['100', false],
    ] as const) {
      expect(m14SetX01CustomScore(text)).toMatchObject({ valid });
    }
    // After 1502, 1501 and 100, the last valid score stays in customScore and the last text in
    // customScoreInput, while startingScore is null because 100 is too low.
    expect(draft().gameOptions).toMatchObject({ startingScore: null, customScore: 1501, customScoreInput: '100' });
    expect(m14SetX01Option('startingScore', '301')).toBe(true);
    // Choosing the preset 301 leaves the draft's game at x01-501; the id that fits the options is
    // derived by m14X01CompatibilityGameId.
    expect([draft().game, m14X01CompatibilityGameId(draft())]).toEqual(['x01-501', 'x01-301']);
    m14SetX01Option('startingScore', 'custom');
    // Going back to custom brings back the typed '100', not the valid 1501, so the options are
    // invalid again.
    expect(m14X01Validation(draft().gameOptions).valid).toBe(false);
    // 'constructor' exists on every plain object by inheritance, so a bare lookup by name would
    // wrongly accept it as an option.
    expect([m14SetX01Option('outMode', 'treble'), m14SetX01Option('constructor', '1')]).toEqual([false, false]);
  });
});

describe('a stage of a league night', () => {
  // Compares ids as strings: 'a' and 'b' come before 'c' and may take part, while the other ids of
  // the roster may not.
  const night = { mayTakePart: ({ id }: { id: string }) => id < 'c', launch: () => {}, exit: () => {} };
  const inStage = (open: boolean) => {
    policyPlaces.stage = () => (open ? stagePolicy(night) : null);
  };
  // Runs after the outer beforeEach, so the draft is reset and its game chosen before the stage
  // opens.
  beforeEach(() => inStage(true));
  // The hook outlives a test; left open, it would put the later groups under stage rules too.
  afterEach(() => inStage(false));

  it('takes the usual X01 games and the players of the night', () => {
    expect(m14SetX01CustomScore('501')).toMatchObject({ valid: true });
    // 401 lies within the range for custom scores, so it is the stage that refuses it.
    expect(m14SetX01CustomScore('401')).toMatchObject({
      errors: ['League Stages support X01 301, 501, 701, or 1001.'],
    });
    expect(() => m14ChangeSetupDraft('game', 'x01-custom')).toThrow('Unknown game choice.');
    expect(m14ParticipantSource().map(player => player.id)).toEqual(['a', 'b']);
  });

  it('has everyone play a party game alone, in one leg', () => {
    // Borrows the X01 adapter and changes the family alone. As that adapter does allow legs, the
    // refusals below must come from the stage, and the same call succeeds once the stage is
    // closed.
    const golf = { ...m14X01SetupAdapter('party-golf'), family: 'party' as const };
    // Serves the one id 'party-golf', so the setups of other games are not affected by this entry.
    gameSetups.golf = { serves: id => id === 'party-golf', adapter: () => golf, optionsSummary: () => '' };
    m14ChangeSetupDraft('game', 'party-golf');
    const refused = [m14SetParticipantMode('teams'), m14SetMatchFormatType('legs'), m14SetMatchFormatType('sets')];
    expect(refused).toEqual([false, false, false]);
    inStage(false);
    expect(m14SetMatchFormatType('legs')).toBe(true);
  });
});

describe('mode and format', () => {
  const format = (mode: MatchFormat['mode'], legsToWin = 1, setsToWin = 1, legsPerSetToWin = 1): MatchFormat => ({
    mode,
    legsToWin,
    setsToWin,
    legsPerSetToWin,
  });

  // Counts that do not belong to the format are errors and are not ignored: legs to 3 with 2 sets
  // left over fails, and so does a single leg that still holds 3 legs.
  it.each([
    [format('off'), 'INDIVIDUAL · SINGLE LEG'],
    [format('legs', 1), 'INDIVIDUAL · FIRST TO 1 LEG'],
    [format('sets', 1, 2, 3), 'INDIVIDUAL · FIRST TO 2 SETS · FIRST TO 3 LEGS PER SET'],
    [format('legs', 6), 'Choose a supported First-To leg value.'],
    [format('legs', 3, 2), 'Leg format contains stale set values.'],
    [format('off', 3), 'Single Leg must not retain hidden multi-leg or set values.'],
    [null, 'Choose a supported match format.'],
  ])('%o: %s', (matchFormat, expected) => {
    const given: SetupDraft = { ...draft(), mode: 'individual', matchFormat };
    // Takes the first error or, if there is none, the summary, so one column of the table serves
    // both outcomes.
    expect(m14ModeValidation(given).errors[0] ?? m14ModeSummary(given)).toBe(expected);
  });

  it('counts belong to their format', () => {
    expect([m14SetMatchFormatType('legs'), m14SetMatchFormatValue('legsToWin', '7')]).toEqual([true, true]);
    // 6 is not among the offered leg counts, and 'toString' is an inherited name that must not
    // pass for a count field.
    expect([m14SetMatchFormatValue('legsToWin', 6), m14SetMatchFormatValue('toString', 1)]).toEqual([false, false]);
    m14SetMatchFormatType('sets');
    // A change of format starts all counts at 1 again: the 7 legs chosen above survive neither the
    // change to sets nor the way back to legs.
    expect(draft().matchFormat).toEqual(format('sets'));
    m14SetMatchFormatType('legs');
    expect(draft().matchFormat).toEqual(format('legs'));
  });
});

describe('players', () => {
  it('stand in the order in which they were picked', () => {
    // The second a takes the player out and the third puts a at the end: c, a, b becomes c, b and
    // then c, b, a. The guest is refused while guests are not included, and the inactive player is
    // refused as well.
    for (const id of ['c', 'a', 'b', 'a', 'a', 'guest', 'gone']) m14TogglePlayer(id);
    expect(draft().players).toEqual(['c', 'b', 'a']);
  });

  it('guests leave with the guests', () => {
    m14SetIncludeGuests(true);
    for (const id of ['guest', 'a']) m14TogglePlayer(id);
    // Turning guests off also removes the guest already picked, and the others keep their places.
    expect(m14SetIncludeGuests(false).players).toEqual(['a']);
  });

  it.each<[PlayerId[], SetupDraft['mode'], string | undefined]>([
    [[], 'individual', 'Select at least 1 Player.'],
    [['a'], 'individual', undefined],
    [['a'], 'teams', 'Select at least 2 Players so two Teams can be built next.'],
    [['a', 'gone'], 'individual', 'gone is not eligible for this match.'],
    [['a', 'x'], 'individual', 'Unknown Player x.'],
    [['a', 'a'], 'individual', 'A Player can only be selected once.'],
  ])('%o as %s: %s', (players, mode, problem) => {
    // The lists are set by hand, because toggling could not produce a duplicate, an unknown id or
    // an inactive player.
    expect(m14PlayerValidation({ ...draft(), players, mode }).errors[0]).toBe(problem);
  });

  it('are found by any part of any name', () => {
    const player = { realName: 'Halvek Faron', displayName: 'HALVEK W.', nickname: 'Gaddy' };
    // Blank text matches, and case does not count. 'ron halv' runs from the end of the real name
    // into the start of the display name, so the names are searched as one joined text.
    const found = ['  ', 'FAR', 'ron halv', 'gadd', 'zzz'].filter(query => m14PlayerMatchesSearch(player, query));
    expect(found).toEqual(['  ', 'FAR', 'ron halv', 'gadd']);
  });
});

describe('turn order', () => {
  // Mode and players are set before the defaults are made, since these depend on both: one list
  // for individuals, two sides for teams.
  function pick(mode: 'individual' | 'teams', players: PlayerId[]): void {
    m14ChangeSetupDraft('mode', mode);
    m14ChangeSetupDraft('players', players);
    m14EnsureTurnOrderDefaults();
  }
  const rosters = () => draft().teams.map(team => team.playerIds.join(''));

  it('of players begins as they were picked, and moves one place at a time', () => {
    pick('individual', ['c', 'a', 'b']);
    // From c, a, b the player b moves up twice to b, c, a. The third move up and the move of a
    // down hit the ends of the list and change nothing.
    for (const [id, step] of [
      ['b', -1],
      ['b', -1],
      ['b', -1],
      ['a', 1],
    ] as const)
      m14MoveIndividualOrder(id, step);
    expect(draft().turnOrder).toEqual({ kind: 'individual', playerIds: ['b', 'c', 'a'] });
  });

  it('of two sides: nobody is lost, names and starting side stay', () => {
    pick('teams', ['a', 'b', 'c']);
    // Players are dealt to the sides in turn: a to the first, b to the second, c to the first.
    expect(rosters()).toEqual(['ac', 'b']);
    m14SetTeamName(0, `  ${'x'.repeat(80)}\n`);
    m14SetStartingSide('B');
    // Both are refused: b is the last member of the second side, which must not become empty, and
    // b is not on the first side at all.
    expect([m14MovePlayerToOtherTeam(1, 'b'), m14MovePlayerToOtherTeam(0, 'b')]).toEqual([false, false]);
    // The first call moves c; the second finds c already there, and the third names a side that
    // does not exist.
    expect([m14MovePlayerToTeam('c', 'B'), m14MovePlayerToTeam('c', 'B'), m14MovePlayerToTeam('c', 'C')]).toEqual([
      true,
      false,
      false,
    ]);
    expect(rosters()).toEqual(['a', 'bc']);
    m14BalanceTeams();
    expect(rosters()).toEqual(['ac', 'b']);
    // The name loses its outer white space and is cut from 80 to 70 letters. Name and starting
    // side have outlasted the moves and the balancing.
    expect(draft()).toMatchObject({
      teams: [{ displayName: 'x'.repeat(70) }, {}],
      turnOrder: { startingSideKey: 'B' },
    });
    // Side B starts, so b throws first. The sides have two and one members, so a full round takes
    // 2 turns for each side, 4 in all, with b throwing twice.
    expect(m14TurnOrderValidation(draft())).toMatchObject({
      valid: true,
      derivedOrder: { length: 4, 0: { playerId: 'b' } },
    });
  });

  it.each([
    [['aac', 'b'], 'A Player can appear on only one Team.'],
    [['ac', 'ab'], 'A Player can appear on only one Team.'],
    [['abc', ''], 'Each Team must keep at least one Player.'],
    [['a', 'b'], 'Every selected Player must appear exactly once across the two Teams.'],
    [['a', 'bc'], undefined],
  ])('of the sides %o: %s', (sides, problem) => {
    pick('teams', ['a', 'b', 'c']);
    // Building from nobody gives two empty sides, which are then filled letter by letter: 'aac'
    // becomes a, a, c. Faulty sides can reach the validation this way.
    const teams = m14BuildTeams([]).map((team, index) => ({ ...team, playerIds: [...sides[index]!] }));
    expect(m14TurnOrderValidation({ ...draft(), teams }).errors[0]).toBe(problem);
  });

  it('lets every member throw equally often', () => {
    const order = (players: string) => m14TeamOrderEntries(m14BuildTeams([...players])).map(slot => slot.playerId);
    // The sides are a, c, e and b, d, and they throw in turn. Both rotations end together after 6
    // turns each, the least common multiple of 3 and 2, which makes 12 entries: a, c and e throw
    // twice, b and d three times.
    expect(order('abcde').join('')).toBe('abcdebadcbed');
    // Two sides of six end their rotation together after 6 turns each, so 12 entries are enough.
    expect(order('abcdefghijkl')).toHaveLength(12);
  });
});

it('a step opens once those before it are complete, and not past the furthest one reached', () => {
  // Step 3 cannot be jumped to from the start; three continues then lead from step 1 to step 4.
  expect([m14GoToStep(3), m14Continue(), m14Continue(), m14Continue()]).toEqual([false, true, true, true]);
  // Nobody is picked yet, so step 4 is incomplete and holds the walk there.
  expect([m14Continue(), m14SetupUi.step]).toEqual([false, 4]);
  expect(draft()).toMatchObject({ mode: 'individual', matchFormat: { mode: 'off' } });
  m14TogglePlayer('a');
  // Step 5 is closed although step 4 is now complete, because it has not been reached; continuing
  // reaches it, and going back is allowed.
  expect([m14CanVisitStep(5), m14Continue(), m14GoToStep(2)]).toEqual([false, true, true]);
  m14SetX01CustomScore('7');
  // A score of 7 makes the options of step 2 invalid. That step stays open to be corrected, while
  // 3 to 5 close although they had been reached.
  expect([1, 2, 3, 4, 5].filter(m14CanVisitStep)).toEqual([1, 2]);
  m14SetupUi.normalRoute = true;
  // On the normal route the game was settled before the setup, so step 1 cannot be visited.
  expect(m14CanVisitStep(1)).toBe(false);
  m14SetupUi.normalRoute = false;
  expect(m14TurnOrderValidation(m14CreateSetupDraft()).valid).toBe(true);
});
