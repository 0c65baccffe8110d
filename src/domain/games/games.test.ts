/*
 * Checks that the separate tables about games agree with one another and that lookups answer
 * sensibly for ids outside them. The catalogue is the reference: its ids are run through the
 * family, rule and summary lookups, then compared with the picker groups, the relay list and the
 * stage choices. The later cases fix the mapping of stage choices to game ids and the title and
 * format line of a match.
 */
import { describe, expect, it } from 'vitest';
import { aMatch } from '../../testing/documents';
import { gameCatalog, vqGameCatalog, vqGameDefinition } from './catalogue';
import { T65_TEAM_CHALLENGES, V29_PRACTICE_GROUPS, V30_PARTY_GROUPS } from './challenge-games';
import { vqGameFamilies, vqGameFamilyAccentStyle, vqGameFamilyFor } from './families';
import { matchFormat, matchTitle } from './labels/match';
import { gameRuleText } from './labels/rule-texts';
import { gameSubLabel, vqGameSummary } from './labels/summaries';
import { stageDisplayKey, stageGameCatalog } from './stage-choices';

/**
 * The text `gameRuleText` gives for an id it does not know, so a listed game that returns it has
 * no rules of its own.
 */
const NO_RULES = 'Choose a game to see its working rule set.';

describe('the catalogue', () => {
  it('tells of every game its family, rules and summary', () => {
    const games = vqGameCatalog();
    for (const { id, sourceCategory } of games) {
      // The id stands on both sides so that a failure names the game.
      expect([id, vqGameFamilyFor(id)]).toEqual([id, sourceCategory]);
      expect([id, gameRuleText(id)]).not.toContain(NO_RULES);
      expect([id, vqGameSummary(id)]).not.toContain('Play with your chosen rules.');
    }
    const known = new Set(games.map(game => game.id));
    const grouped = [...V29_PRACTICE_GROUPS, ...V30_PARTY_GROUPS].flatMap(group => group.games.map(game => game.id));
    const ofFamilies = (...families: string[]) =>
      games.filter(game => families.includes(game.sourceCategory)).map(game => game.id);
    // Five X01 games and six in the cricket family, counted apart because the picker groups hold
    // neither; a game added there changes this sum.
    expect(ofFamilies('x01', 'cricket')).toHaveLength(5 + 6);
    // Both sides are sorted because the picker orders by group. Comparing whole lists also catches
    // a game that is offered twice.
    expect(grouped.sort(), 'what the picker offers').toEqual(ofFamilies('practice', 'party').sort());
    for (const id of T65_TEAM_CHALLENGES) expect(known).toContain(id);
    for (const { id } of vqGameFamilies()) {
      // A stage writes its choices in another form, so each is turned into a game id before the
      // comparison.
      for (const [choice] of stageGameCatalog(id)) expect(known).toContain(stageDisplayKey(choice));
    }
  });

  it('answers for ids it does not list', () => {
    // 'golf' is no family, so the party games are given, and golf is the last of them.
    expect(gameCatalog('golf').at(-1)).toEqual(['party-golf', 'Darts Golf']);
    // 'constructor' is a name that plain objects inherit, so it shows that the lookup does not
    // mistake an inherited property for a rule text.
    expect([gameRuleText('party-total-darts'), gameRuleText(''), gameRuleText('constructor')]).toEqual(
      Array(3).fill(NO_RULES),
    );
    // 333 is not in the catalogue, yet a custom start still gets the X01 texts.
    expect([gameRuleText('x01-333'), vqGameSummary('x01-333')]).toEqual([
      expect.stringMatching(/^X01 counts down/),
      'Count down to exactly zero.',
    ]);
    expect([gameSubLabel('practice-bulls'), gameSubLabel('cricket:1')]).toEqual(['', 'Scoring or no scoring']);
    expect([vqGameFamilyFor('golf'), vqGameFamilyAccentStyle('golf'), vqGameDefinition('golf')]).toEqual([
      null,
      '',
      null,
    ]);
    // The family comes back as three fields only; `toEqual` would fail if the setup label or
    // description came along.
    expect(vqGameDefinition('mickey-0')!.familyIdentity).toEqual({
      id: 'cricket',
      label: 'Cricket',
      colorToken: '--vq-family-cricket',
    });
  });

  it.each([
    ['501:3', 'x01-501'],
    ['cricket:0', 'cricket-no-score'],
    ['cricket:random', 'cricket-random'],
    ['mickey:0', 'mickey-0'],
    ['golf', 'party-golf'],
    ['practice-170', 'practice-170'],
  ])('knows the stage choice %s as %s', (choice, id) => {
    expect(stageDisplayKey(choice)).toBe(id);
  });
});

/**
 * The sets part is fixed at one set of three legs, which shows only in the 'sets' case. In the
 * cases below 12 legs read as 9, and the mode 'best' reads as a single leg.
 */
const legs = (legsToWin: number, mode = 'legs') => ({ mode, legsToWin, setsToWin: 1, legsPerSetToWin: 3 });

describe('a match in two lines', () => {
  it.each([
    [{ type: '701' }, '701 X01', 'Best of 1 · Straight in · Double out · Visit entry · 15-round limit'],
    [
      { type: '501', bestOf: 5, inMode: 'master', outMode: 'straight', inputMode: 'dart', roundLimit: 0 },
      '501 X01',
      'Best of 5 · Master in · Straight out · Dart entry · Unlimited rounds',
    ],
    [{ type: '501', matchFormat: legs(12) }, '501 X01', 'FIRST TO 9 LEGS'],
    [{ type: '501', matchFormat: legs(1) }, '501 X01', 'FIRST TO 1 LEG'],
    [{ type: '501', matchFormat: legs(3, 'best') }, '501 X01', 'SINGLE LEG'],
    [
      { type: 'cricket', cricketVariant: 'cutthroat', scoringMode: true, matchFormat: legs(1, 'sets') },
      'Cut-Throat Cricket',
      'SCORING · FIRST TO 1 SET · FIRST TO 3 LEGS / SET',
    ],
    [{ type: 'cricket' }, 'Standard Cricket', 'Standard Cricket · 20, 19, 18, 17, 16, 15, Bull'],
    [{ type: 'mickey', scoringMode: false }, 'Mickey Mouse · No Scoring', 'No scoring'],
    [
      { type: 'practice-170', challengeGame: 'practice-170', challengeCategory: 'practice' },
      '170',
      'Practice · Manual dart entry',
    ],
    [{ type: 'party-total-darts' }, 'Total Darts', 'Party · Manual dart entry'],
    [{ type: 'golf' }, 'golf', ''],
  ])('%o', (change, title, format) => {
    const match = aMatch('m', change as object);
    expect([matchTitle(match), matchFormat(match)]).toEqual([title, format]);
  });
});
