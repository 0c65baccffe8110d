/*
 * Runs stage choices through the form of a new night and through the stage editor, and compares
 * the nights that result. The form tests enter values under the names of their controls and then
 * create a night. The editor tests start from a ready-made league night, turn one plan into a
 * draft, enter changes and save it back. Both work on shared module state, so a fresh league and
 * form are set up before each test. Players are single letters: "abc" stands for three of them,
 * and joined ids read as a pair, team or group.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { state } from '../../data/document';
import type { NightRecord, StagePlan } from '../../data/records';
import { vqGameFamilies } from '../../domain/games/families';
import { CHALLENGE_OPTIONS } from '../../domain/games/options';
import { stageGameCatalog } from '../../domain/games/stage-choices';
import { removeNightStage } from '../../domain/nights/stages/changes';
import { stageMatches } from '../../domain/nights/stages/plans';
import { loadHalfItDraft, STAGE_EDITOR } from '../../games/challenge/half-it/builder';
import { t65ReadSetupOptions } from '../../games/challenge/setup/options';
import { expectBackupKeeps } from '../../testing/backup';
import { aLeagueNight, aStage, award, inGroups, inTeams, useLeague } from '../../testing/nights';
import { beginNightForm, createNightFromForm, enterForStage, nightForm, stageDraft } from './draft';
import { saveStage } from './editor';
import { draftOfPlan } from './editor-fields';
import { renderStageOptionPanels } from './panels';
import { renderNightForm } from './screen';
import { choiceKeyOf, type Entry, enter } from './stage-draft';
import { v31PracticePlanOptions } from './stage-options';

type Entries = Record<string, Entry>;

/**
 * Kept outside the tests because the case of a full storage has to make this very storage fail.
 */
let storage: ReturnType<typeof useLeague>;
// The form outlives a test, since its drafts are held in a module. Beginning it again keeps the
// entries of one test out of the next.
beforeEach(() => {
  storage = useLeague();
  beginNightForm();
});

// An option added to CHALLENGE_OPTIONS fails here until both the setup of a game and the form of a
// night return it, or until it is named among the exceptions.
it('every option of a practice or party game is asked for, in the setup of a game and on the form of a night', () => {
  // These are chosen on panels of their own, or in a stage alone.
  const elsewhere = ['halfItMode', 'killerNumberMode', 'atcContinueAll', 'accuracyPenalty'];
  // The check is for containment, so either reader may return further names without failing.
  const names = Object.keys(CHALLENGE_OPTIONS).filter(name => !elsewhere.includes(name));
  expect(Object.keys(t65ReadSetupOptions())).toEqual(expect.arrayContaining(names));
  // The plan is one of golf, so the names have to be there even when the stage is neither a drill
  // nor a party game.
  expect(Object.keys(v31PracticePlanOptions(aStage('golf', 'ab'), []))).toEqual(expect.arrayContaining(names));
});

describe('the form of a new night', () => {
  // Enters the values in the order in which they are written, which matters when a game is chosen
  // after one of its options. Nothing is cleared first, so a second call builds on the draft that
  // the first one left.
  function fill(entries: Entries, players = 'abc'): void {
    nightForm.stageCount = 1;
    stageDraft(1).players = [...players];
    for (const [control, value] of Object.entries(entries)) enterForStage(1, control, value);
  }

  // Each row lists only the fields that matter, and others on the match are ignored. Values are
  // text, as a control gives them: best of "5" becomes three legs to win, and "0" rounds becomes
  // the number 0. A double start brings dart entry without being asked for it. Only the first wild
  // number is entered, so the 12 comes from the draft. The Bull drill gets its continue tick from
  // another drill's control, entered before the game was chosen.
  it.each<[Entries, object]>([
    [{ game: '701' }, { type: '701', bestOf: 3, roundLimit: 15, inputMode: 'round' }],
    [
      { bestof: '5', in: 'double', out: 'master', 'x01-rounds': '0' },
      { matchFormat: { mode: 'legs', legsToWin: 3 }, inputMode: 'dart', outMode: 'master', roundLimit: 0 },
    ],
    [
      { game: 'cricket:1', 'cricket-score-mode': 'no-score', 'm15d-format-mode': 'sets', 'm15d-sets-to-win': '2' },
      { scoringMode: false, matchFormat: { mode: 'sets', setsToWin: 2 } },
    ],
    [
      { game: 'mickey:1', mickey: '0' },
      { type: 'mickey', scoringMode: false },
    ],
    [
      { game: 'cricket:tactics', 'tactics-range': '12', 'tactics-rounds': '0', 'tactics-overkill': true },
      { tacticsRange: 12, maxRounds: 0, tacticsOverkill: true },
    ],
    [
      { game: 'party-gotcha', rounds: '80', 'gotcha-out': 'double' },
      { maxRounds: 80, gotchaOutMode: 'double' },
    ],
    [
      { game: 'party-hammer-cricket', 'hammer-wild-mode': 'custom', 'hammer-wild-1': '3' },
      { hammerWilds: ['3', '12'] },
    ],
    [
      { game: 'party-killer', 'killer-number-mode': 'manual', 'killer-numbers': '20, 7, 14', lives: '5' },
      { killerNumbers: { a: '20', b: '7', c: '14' }, killerLives: 5 },
    ],
    [
      { 'practice-atc-continue-ui': true, game: 'practice-bulls', 'practice-bull-goal': '55' },
      { atcContinueAll: true, bullGoal: 55 },
    ],
    [{ game: 'practice-20s', 'vq-20s-continue': true }, { atcContinueAll: true }],
  ])('plays what was chosen: %j', (entries, match) => {
    fill(entries);
    expect(createNightFromForm().matches[0]).toMatchObject(match);
  });

  // The three calls share one draft. The 50 rounds of the first drill reach the third, while the
  // straight finish entered for the second does not: the nine-dart drill ends on a double.
  it('plays a drill over the rounds that were chosen for the one before, but finishes it in its own way', () => {
    fill({ game: 'practice-countup', 'practice-rounds': '50' });
    fill({ game: 'practice-random-checkout', 'practice-out': 'straight' });
    fill({ game: 'practice-nine-dart-out' });
    expect(createNightFromForm().matches[0]).toMatchObject({ practiceOutMode: 'double', maxRounds: 50 });
  });

  it('makes a night that its backup brings back, of every game as it is offered', () => {
    // One draft goes through the whole catalogue, so each game is also tried with the leftovers of
    // those before it. A key such as "cricket:tactics" has its type before the colon.
    for (const [game] of vqGameFamilies().flatMap(({ id }) => stageGameCatalog(id))) {
      fill({ game });
      expect(createNightFromForm().stagePlans![0]!.type).toBe(game.split(':')[0]);
    }
    // Compared once after the loop, when all the games have been through the state.
    expectBackupKeeps(state);
  });

  // Each case spoils one thing after a good start. With three stages counted and only the first
  // filled, the second is the first to lack players. Killer with manual numbers but none entered
  // asks for three, one for each player. The messages are parts of the full text, which is enough
  // for toThrow.
  it.each<[string, () => unknown]>([
    ['Stage 2 needs at least one player.', () => Object.assign(nightForm, { stageCount: 3 })],
    ['Killer needs exactly 3', () => fill({ game: 'party-killer', 'killer-number-mode': 'manual' })],
    ['storage of this device is full', () => Object.assign(storage, { failsFrom: 1 })],
  ])('leaves no night, and keeps its entries: %s', (message, spoil) => {
    fill({});
    loadHalfItDraft('stage-1', { halfItMode: 'custom', halfItSequence: ['20'] });
    spoil();
    // Taken after the spoiling, so that only what the failed creation itself does could make a
    // difference.
    const before = JSON.stringify(state);
    expect(createNightFromForm).toThrow(message);
    expect([JSON.stringify(state), stageDraft(1).players]).toEqual([before, [...'abc']]);
  });

  // The option panels are drawn apart and joined to the form, so an id shared by two stages, or by
  // a panel and the form, makes the set smaller than the list. The pattern wants a space before
  // "id", which leaves out attributes that merely end in it.
  it('has twelve cards, and no id twice when all have been shown', () => {
    const panels = Array.from({ length: 12 }, (_, place) => renderStageOptionPanels(place + 1));
    const page = [renderNightForm(), ...panels].join('');
    const ids = page.match(/\sid="[^"]+"/g)!;
    expect([page.match(/data-stage-setup=/g)!.length, new Set(ids).size]).toEqual([12, ids.length]);
  });
});

describe('the stage editor', () => {
  // Goes the way of the editor without its page: plan to draft, entries, save. Players left out
  // keep those of the plan, while an empty text means nobody, hence the comparison with undefined.
  // The plan is read from the night again at the end, as saving may have put another object in its
  // place.
  function edit(night: NightRecord, entries: Entries, players?: string, number = 1): StagePlan {
    const before = night.stagePlans![number - 1]!;
    const draft = draftOfPlan(before);
    for (const [name, value] of Object.entries(entries)) enter(draft, name, value);
    if (players !== undefined) draft.players = [...players];
    // The Half It sequence is held outside the draft under a key of its own, so it has to be
    // loaded before the save.
    loadHalfItDraft(STAGE_EDITOR, before);
    saveStage(night, before, draft);
    return night.stagePlans![number - 1]!;
  }

  // Four legs to win is the same as best of seven, 2 × 4 − 1, so the key becomes 301:7. A match in
  // sets has no such count and its key is the bare 301.
  it.each<[Entries, string]>([
    [{ game: '501:5' }, '501:5'],
    [{ 'm15d-format-mode': 'legs', 'm15d-legs-to-win': '4' }, '301:7'],
    [{ 'm15d-format-mode': 'sets' }, '301'],
    [{ game: 'cricket:0' }, 'cricket:0'],
    [{ game: 'mickey:1', 'm15d-scoring': 'no-score' }, 'mickey:0'],
  ])('keeps game and match settings in step: %j', (entries, key) => {
    const plan = edit(aLeagueNight([aStage('301:1', 'ab')]), entries);
    expect(choiceKeyOf(draftOfPlan(plan))).toBe(key);
  });

  // Nothing is entered and only player c is added, so an option that is lost on the way from plan
  // to draft and back shows up here.
  it.each<[string, Partial<StagePlan>]>([
    ['golf', { golfFormat: 'front9' }],
    ['party-hammer-cricket', { hammerSection: 'double', hammerWildMode: 'custom', hammerWilds: ['3', '7'] }],
    ['party-shanghai', { shanghaiMode: 'seven' }],
    ['party-bermuda', { bermudaMode: 'random' }],
    ['party-gotcha', { gotchaOutMode: 'double', maxRounds: 80 }],
  ])('keeps for a late arrival what it does not show: %s', (game, options) => {
    const night = aLeagueNight([aStage(game, 'ab', options)]);
    expect(edit(night, {}, 'abc')).toMatchObject({ ...options, participantIds: [...'abc'] });
  });

  // Those who stay keep their group, and a newcomer fills the smaller one, or the first when both
  // are equal. So e joins ab when all four stay, and stands alone in the first group when a and b
  // have both left.
  it.each<[players: string, groups: string[] | string]>([
    ['abcde', ['abe', 'cd']],
    ['bcd', ['b', 'cd']],
    ['cde', ['e', 'cd']],
    ['ac', 'Two groups need at least three players so a match can be played.'],
  ])('keeps two groups and their final for %s', (players, expected) => {
    const night = aLeagueNight([aStage('301:1', 'abcd', inGroups('ab', 'cd'))]);
    // The return ends the case here, since a refused edit has no groups to look at.
    if (typeof expected === 'string') return void expect(() => edit(night, {}, players)).toThrow(expected);
    const { a, b, playoff } = edit(night, {}, players).vq46Groups!;
    expect([a.join(''), b.join(''), playoff]).toEqual([...expected, true]);
    expect(night.matches.every(match => match.vq46Group)).toBe(true);
  });

  // The first stage has a result before the second is edited, and must come through unchanged. The
  // night's players become a, b, e, c: b is in both stages but listed once. Three players give
  // three pairings, in the order of "ecb".
  it('replaces the matches of its own stage only', () => {
    const night = aLeagueNight([aStage('301:1', 'ab'), aStage('cricket:1', 'ab')]);
    const [played] = night.matches;
    const { id } = night.stagePlans![1]!;
    award(played!, 'a');
    const plan = edit(night, { game: '501:3' }, 'ecb', 2);
    expect([plan.id, night.matches[0], night.participantIds]).toEqual([id, played, [...'abec']]);
    const fixtures = stageMatches(night, plan).map(
      match => `${match.playerIds.join('')} ${match.type}:${match.bestOf}`,
    );
    expect(fixtures).toEqual(['ec 501:3', 'eb 501:3', 'cb 501:3']);
    expectBackupKeeps(state);
  });

  // With "abdef", c has left, so e joins d in the smaller team; the teams are then equal and f
  // goes to the first. With "abe" the second team is empty and e becomes the whole of it. Killer
  // and golf end up without sides.
  it.each<[game: string, players: string, sides: string[] | undefined]>([
    ['cricket:1', 'abcd', ['ab', 'cd']],
    ['501:1', 'abdef', ['abf', 'de']],
    ['party-half-it', 'abe', ['ab', 'e']],
    ['party-killer', 'abcd', undefined],
    ['golf', 'abcd', undefined],
  ])('gives a team stage changed to %s for %s the sides %j', (game, players, sides) => {
    const night = aLeagueNight([aStage('301:1', 'abcd', inTeams('ab', 'cd'))]);
    const plan = edit(night, { game }, players);
    expect(night.matches[0]?.sides?.map(side => side.playerIds.join(''))).toEqual(sides);
    // Without sides the expected mode is undefined too, not some other word.
    expect(plan.playMode).toBe(sides && 'teams');
  });

  // Players a and b are both in the first team, so the second would be empty. The text taken
  // before the edit shows that a refusal comes before any change to the night.
  it.each([
    ['ab', 'Choose at least one player for each team.'],
    ['', 'Stage 1 needs at least one player.'],
  ])('refuses the players "%s" and changes nothing', (players, message) => {
    const night = aLeagueNight([aStage('301:1', 'abcd', inTeams('ab', 'cd'))]);
    const before = JSON.stringify(night);
    expect(() => edit(night, {}, players)).toThrow(message);
    expect(JSON.stringify(night)).toBe(before);
  });

  it('keeps the options of a drill that stays, and nothing of a game that goes', () => {
    const options = { bobsIncludeBull: false, bobsAllowNegative: false };
    const night = aLeagueNight([aStage('practice-bobs-27', 'ab', options), aStage('party-shanghai', 'ab')]);
    expect(edit(night, {})).toMatchObject(options);
    // The new game brings its own 13 rounds, whatever Shanghai had.
    const bermuda = edit(night, { game: 'party-bermuda' }, 'ab', 2);
    expect(stageMatches(night, bermuda)[0]!.maxRounds).toBe(13);
  });

  // Player e was in the removed golf stage alone and so leaves the night as well. The match that
  // moves up carries its stage in two places, and both must become 2. Once it has a result, the
  // first stage can no longer go, because that would move a started one.
  it('moves the later stages up when one is removed, unless one of them has started', () => {
    const night = aLeagueNight([aStage('301:1', 'ab'), aStage('golf', 'e'), aStage('501:1', 'cd')]);
    removeNightStage(night, 2);
    expect(night.matches[1]).toMatchObject({ type: '501', stage: 2, context: { stageId: 2 } });
    expect([night.stagePlans!.map(plan => plan.number), night.participantIds]).toEqual([[1, 2], [...'abcd']]);
    award(night.matches[1]!, 'c');
    expect(() => removeNightStage(night, 1)).toThrow('A started stage and the stages after it cannot be removed.');
    expect(night.matches).toHaveLength(2);
  });
});
