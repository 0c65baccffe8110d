/*
 * Draws the X01 scorer as markup and checks its text and buttons as strings, without a browser
 * page. `begin` puts a match in a night, starts it and enters totals in turn, after which `drawn`
 * renders it with the first night of the shared `state`; a match therefore has to go through
 * `inNight` before it is drawn. The imports without names are loaded for their effects. The last
 * group does not start its matches: it supplies a sparse stored engine or none at all.
 */
import { describe, expect, it } from 'vitest';
import '../../../domain/match/start/start';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { completeDocument } from '../../../intake/defaults/complete';
import { completedMatchBody } from '../../../match-end/body';
import { aMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { aSidedMatch } from '../../../testing/games/sides';
import { textOf } from '../../../testing/markup';
import { x01Engine } from '../engine';
import { enterDart, enterVisit } from '../entry';
import '../index';
import { v25PlayerStripX01 } from './strip';

/** Starts the match and enters these totals. */
function begin(match: MatchRecord, totals: number[] = [], change?: Partial<NightRecord>): MatchRecord {
  const night = inNight(match, change);
  ops.startMatch(night, match);
  // Totals go to whoever is to throw, so between two players they alternate: `[60, 45]` is one
  // visit each.
  for (const total of totals) enterVisit(match, total);
  return match;
}
const drawn = (match: MatchRecord) => ops.renderMatchScorer(state.nights[0]!, match);
/**
 * Takes the first element whose opening tag contains `name`, up to the next closing tag of the
 * same kind. An element that holds another of its own kind is cut at the inner one's end. No match
 * gives an empty string.
 */
const partOf = (markup: string, name: string): string =>
  textOf(new RegExp(`<(\\w+)[^>]*${name}[^>]*>[\\s\\S]*?</\\1>`).exec(markup)?.[0] ?? '');
/**
 * The `!` makes a button that is not drawn throw, so a missing control fails the test and does not
 * pass as enabled.
 */
const isOff = (markup: string, control: string) =>
  / disabled/.test(new RegExp(`<button[^>]*${control}[^>]*>`).exec(markup)![0]);

describe('what is typed', () => {
  // Each row holds a title, the changes to the match, the typed text, the expected panel text and
  // whether ENTER SCORE is enabled. 501 − 60 leaves 441, and 101 with 61 left means 40 was thrown.
  // 179 cannot be scored with three darts, so it blocks the button, while a bust may still be
  // entered.
  it.each<[string, Partial<MatchRecord>, string, string, boolean]>([
    ['nothing', {}, '', '— Enter the score thrown this visit', true],
    ['a visit', {}, '60', '60 Leaves 441', true],
    ['no visit at all', {}, '179', '179 Invalid visit', false],
    ['a bust', { type: '101' }, '100', '100 BUST · score stays 101', true],
    ['nothing that is left', { entryMode: 'remaining' }, '', '— Enter the score you have left', true],
    ['what is left', { entryMode: 'remaining', type: '101' }, '61', '61 Score thrown 40', true],
  ])('%s', (_what, change, typed, shown, enters) => {
    const match = begin(aMatch('m', change));
    // The input is set on the engine directly, so this covers what is drawn from it and not the
    // keys.
    x01Engine(match).input = typed;
    const markup = drawn(match);
    expect(partOf(markup, 'aria-label="Current visit"')).toContain(shown);
    expect(isOff(markup, 'data-v25-submit')).toBe(!enters);
  });
});

it('BUST is there for scores that a visit can overthrow', () => {
  // The 0 is the other player's visit and brings the turn back to the first. 361 − 180 leaves 181,
  // more than the 180 a visit can reach, so the button is off; one point less in the next line
  // turns it on.
  expect(isOff(drawn(begin(aMatch('m', { type: '361' }), [180, 0])), 'data-hf-bust')).toBe(true);
  expect(isOff(drawn(begin(aMatch('m', { type: '360' }), [180, 0])), 'data-hf-bust')).toBe(false);
});

it('a player on 69, or who has just scored it, stands out; a side never does', () => {
  const marked = (match: MatchRecord) => drawn(match).match(/vq-69/g)?.length ?? 0;
  // The first player has 129 − 60 = 69 left and the second has just scored 69, so each of the two
  // reasons is met once. The sides in the next line go through the same scores and get no mark.
  expect(marked(begin(aMatch('m', { type: '129' }), [60, 69]))).toBe(2);
  expect(marked(begin(aSidedMatch('a b', 'c', { type: '129' }), [60, 69]))).toBe(0);
  expect(String(v25PlayerStripX01(begin(aMatch('m', { type: '129' }), [60])))).toContain('vq-69');
});

// Both players wait at the start. The double 20 opens the one who threw it, so the count falls
// from two to one, and the panel then shows one dart, its 40 points and its label.
it('a player who still has to open is told so until a double falls', () => {
  const match = begin(aMatch('m', { inMode: 'double', inputMode: 'dart' }));
  const waiting = () => textOf(drawn(match)).match(/WAITING TO OPEN/g)?.length;
  expect(waiting()).toBe(2);
  enterDart(null, match, 'D', 20);
  expect(waiting()).toBe(1);
  expect(partOf(drawn(match), 'aria-label="Current visit"')).toContain('1/3 darts 40 D20');
});

// After a's 60 their side stands at 501 − 60 = 441 and the turn passes to c. The next turn of that
// side belongs to b, which shows that members alternate. The side of one is labelled like its
// player, hence `c · c`.
it('of two sides, the member who throws and the one who is next are named', () => {
  const match = begin(aSidedMatch('a b', 'c', { legWins: {} }), [60]);
  const text = textOf(drawn(match));
  expect(text).toContain('CURRENT c 501');
  expect(text).toContain('NEXT b 441');
  expect(text).toContain('c · c · Enter the score thrown this visit');
});

// With a limit of two rounds, one visit each makes the second round the last. Two more visits
// complete it without a checkout, and the keypad must then be gone from the markup.
it('the last round is announced, and the Bull then takes the place of the pad', () => {
  const match = begin(aMatch('m', { roundLimit: 2 }), [60, 45]);
  expect(textOf(drawn(match))).toContain('FINAL ROUND 2/2');
  for (const total of [60, 45]) enterVisit(match, total);
  const markup = drawn(match);
  expect(textOf(markup)).toContain('b won Bull');
  expect(markup).not.toContain('data-v25-key');
});

// The league comes from the night and the legs from the match. Two sides of one player each still
// count as team play in the header.
it('the header tells where the match counts, and by which rules', () => {
  const format = { mode: 'legs', legsToWin: 3, setsToWin: 1, legsPerSetToWin: 1 } as const;
  const match = begin(aSidedMatch('a', 'b', { matchFormat: format }), [], { mode: 'league' });
  expect(textOf(drawn(match))).toContain(
    '501 X01 LEAGUE · TEAMS / DOUBLES ROUND 1 / 15 · LEG 1 · Straight in · Double out · VISIT ENTRY · FIRST TO 3 LEGS OPTIONS NIGHT EXIT GAME',
  );
});

// Eighteen visits are nine for each player. Scoring 100 from 101 would leave 1, which no double
// can finish, so every visit is a bust and the score stays 101. Of the nine, eight are kept, so
// the lane begins with round 2.
it('the chalkboard shows the last eight visits of each, and how a bust left the score', () => {
  const match = begin(aMatch('m', { type: '101', roundLimit: 0 }), Array(18).fill(100));
  const lane = partOf(drawn(match), 'm12-lane tone-0');
  expect(lane.match(/EDIT/g)).toHaveLength(8);
  expect(lane).toMatch(/^a R2 · L1 101 → 101 BUST · 100 EDIT 3 DARTS/);
});

describe('a match that an older version has stored', () => {
  it.each(['round', 'dart'] as const)('is played on by %s with no more than its scores', inputMode => {
    // The stored engine has just its kind and the remaining scores. The match is put in the night
    // first because `completeDocument` takes no argument and works on the shared document.
    const engine = { kind: 'x01', remaining: { a: 100, b: 501 } };
    const match = aMatch('m', { inputMode, status: 'in-progress', engine, legWins: undefined } as never);
    const night = inNight(match);
    completeDocument();
    expect(textOf(drawn(match))).toContain('T20 · D20');
    if (inputMode === 'dart') enterDart(night, match, 'T', 20);
    else enterVisit(match, 60);
    // Either way of entering takes 60 from 100 and leaves b's 501 alone. The guide checked above
    // fits the same score: T20 and D20 make 60 + 40 = 100.
    expect(x01Engine(match).remaining).toEqual({ a: 40, b: 501 });
  });

  it.each([
    ['players', aMatch('m', { winnerId: 'a', legWins: undefined })],
    ['sides', aSidedMatch('a', 'b')],
  ])('shows its result, of %s, without an engine', (_kind, match) => {
    // With no engine there is nothing to list, so the log has to fall back to its empty note for
    // players and sides alike.
    inNight(Object.assign(match, { status: 'completed', engine: null }));
    expect(textOf(completedMatchBody(match))).toContain('No visits recorded.');
  });
});
