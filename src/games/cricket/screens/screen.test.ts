/*
 * Checks what the Cricket family puts on the screen, from the first dart to the result. Most cases
 * start a match with startTarget, play a short script of darts through throwDarts, and compare the
 * visible text of the drawn markup. Others read the dart labels and the visit history directly
 * from the log functions. The cases also settle which matches the shared scorer draws and which
 * fall to the classic screen. Drawing goes through the active night, so a match has to be started
 * before it is drawn.
 */
import { expect, it } from 'vitest';
import { ops } from '../../../core/operations';
import type { MatchRecord } from '../../../data/records';
import { hfFormat } from '../../../domain/match-format';
import { activeNight } from '../../../domain/open-play';
import { t65BullEvent } from '../../../scorers/bull-decider';
import '../../../match-end/screen';
import { CLOSE_ALL, startTarget, throwDarts } from '../../../testing/games/cricket';
import { textOf } from '../../../testing/markup';
import { targetEngine } from '../engine';
import { m13dHistory, targetEventLabel } from './log';
import { renderMickey } from './screen';

/**
 * The mode is set on a copy of the active night, so the stored night keeps its own. The match
 * argument is evaluated before the body runs, which is why a call may start the match inside the
 * parentheses.
 */
const drawn = (match: MatchRecord, mode = 'casual') => ops.renderMatchScorer({ ...activeNight()!, mode }, match);
/**
 * Returns the first capture group of each find. The pattern needs the g flag, since matchAll
 * throws without it.
 */
const valuesOf = (markup: string, pattern: RegExp) => [...markup.matchAll(pattern)].map(found => found[1]);
/**
 * Takes the text of a disabled button up to its first inner tag, in the order of the markup, so
 * the expected lists have to follow the order on the screen.
 */
const disabledIn = (markup: string) =>
  valuesOf(markup, /<button[^>]* disabled[^>]*>([^<]*)/g).map(text => text!.trim());
/**
 * Two sets to win and three legs to win a set; the tactics row below expects both numbers in the
 * header.
 */
const SETS = { matchFormat: hfFormat({ mode: 'sets', setsToWin: 2, legsPerSetToWin: 3 }) };

// Each row holds the game, the competitors, the changes to the record, the key of the expected
// spec and a piece of the text. A slash separates sides, so "a b / c" plays a and b against c. The
// no-score row keeps the key cricket-standard, because both forms share one spec.
it.each<[string, string, Partial<MatchRecord>, string, string]>([
  ['standard', 'a b', {}, 'cricket-standard', 'STANDARD CRICKET CASUAL ROUND 1 · LEG 1 · SCORING OPTIONS'],
  ['no-score', 'a b', { scoringMode: false }, 'cricket-standard', 'NO SCORING OPTIONS EXIT GAME a 0/7 TARGETS CLOSED'],
  ['random', 'a b', { scoringMode: false }, 'cricket-random', 'NO SCORE · SAVED RANDOM TARGETS'],
  ['cutthroat', 'a b', {}, 'cricket-cutthroat', 'SCORING · LOWEST SCORE WINS'],
  [
    'tactics',
    'a b',
    { maxRounds: 50, tacticsRange: 13, tacticsOverkill: true, ...SETS },
    'cricket-tactics',
    'ROUND 1 / 50 · SET 1 · LEG 1 · SCORING · STRICT · 20 → 13 · OVERKILL ON · SETS FIRST TO 2 · LEGS / SET FIRST TO 3',
  ],
  ['mickey', 'a b / c', {}, 'mickey', 'a & b 0 POINTS a · b CURRENT a DARTS 0 CLOSED 0/9'],
])('%s of %s is drawn by the shared scorer', (game, who, change, key, text) => {
  const markup = drawn(startTarget(game, who, change));
  expect(markup).toContain(`data-m13d-target-scorer="${key}"`);
  // These classes must be absent, since a match refused by the shared renderers would still be
  // drawn by the classic screen and could show similar text.
  expect(markup).not.toMatch(/v25-cricket|t65-team-target/);
  expect(textOf(markup)).toContain(text);
});

it('leads back to a league night', () => {
  expect(textOf(drawn(startTarget('mickey', 'a / b'), 'league'))).toMatch(/MICKEY MOUSE LEAGUE .* OPTIONS NIGHT EXIT/);
});

// Covers an empty turn, a turn in progress, a full one and one just ended. In the last row both
// players have closed 20 with a treble, so the three buttons that read 20 are disabled as well,
// ahead of UNDO DART.
it.each([
  ['', 'DART 1 OF 3 DART 1 —', '3 MISSES / NEXT PLAYER', ['PREVIOUS PLAYER', 'UNDO DART']],
  ['T20 miss', 'DART 3 OF 3 DART 1 T20 DART 2 Miss DART 3 — TARGET', 'FILL MISSES / NEXT PLAYER', ['PREVIOUS PLAYER']],
  ['next S20 S20 S19', 'S19 THREE DARTS RECORDED · NEXT PLAYER OR UNDO DART', 'MISS NEXT PLAYER', []],
  ['T20 next T20 next', 'CURRENT TURN a DART 1 OF 3', '3 MISSES / NEXT PLAYER', ['20', '20', '20', 'UNDO DART']],
])('after "%s" shows the turn, and disables what cannot be done', (darts, turn, end, disabled) => {
  const markup = drawn(throwDarts(startTarget('standard'), darts));
  expect(textOf(markup)).toContain(turn);
  expect(textOf(markup).endsWith(end)).toBe(true);
  expect(disabledIn(markup)).toEqual(disabled);
});

// The doubles of the slop game run to the Bull and its trebles to 1, while strict tactics stops
// both at the chosen range, here 13.
it.each<[string, Partial<MatchRecord>, string]>([
  ['tactics', { tacticsRange: 13 }, 'D20 … D13 | T20 … T13'],
  ['tactics', { tacticsMode: 'slop' }, 'D20 … DB | T20 … T1'],
  ['mickey', {}, 'T1 … T20 | D1 … DB'],
])('the bands of %s %o offer %s', (game, change, offered) => {
  // The greedy pattern swallows everything between the first and the last space, so a whole list
  // of options shrinks to its two ends, such as D20 … D13.
  const lists = valuesOf(drawn(startTarget(game, 'a b', change)), /<select[^>]*>(.*?)<\/select>/g);
  expect(lists.map(list => textOf(list!).replace(/ .* /, ' … ')).join(' | ')).toBe(offered);
});

// With a limit of one round, two empty turns leave the sides level, which leads to the Bull. The
// side a & b then misses and c hits the single Bull, so c wins.
it('at the Bull shows its panel and no action of the game; the result then names no tie', () => {
  const match = throwDarts(startTarget('tactics', 'a b / c', { maxRounds: 1 }), 'next next');
  expect(textOf(drawn(match))).toContain('TEAM BULL DECIDER · ROUND 1 a & b · b to throw');
  expect(disabledIn(drawn(match))).toHaveLength(5);
  t65BullEvent(match, 'MISS', false);
  t65BullEvent(match, 'SB', false);
  expect(textOf(drawn(match))).toContain('c won');
  expect(textOf(drawn(match))).not.toContain('Tied score');
});

// The standard row shows the overflow: D20 gives two marks and T20 three, five in all, so two lie
// beyond the three needed and score 2 × 20 = 40. In cutthroat the same 40 goes to b and to c, who
// still have 20 open. Two double Bulls in Mickey make four marks, one too many, hence +25.
it.each<[string, string, string, Partial<MatchRecord>?]>([
  ['standard', 'D20 T20', 'T20 · +40 pts'],
  ['cutthroat', 'T20 D20', 'D20 · +40 TO b · +40 TO c'],
  ['tactics', 'S5>', 'S5 · no credit'],
  ['tactics', 'T20 T20 T20 next next next T20 T20', 'T20 → 20 · OVERKILL', { tacticsOverkill: true }],
  ['mickey', 'DB DB', 'DB → Bull · +25 pts'],
])('in %s the last of %s reads %s', (game, darts, label, change) => {
  const match = throwDarts(startTarget(game, 'a b c', change), darts);
  expect(targetEventLabel(match, targetEngine(match).events.at(-1)!)).toBe(label);
});

// For a single player the rounds count that player's own visits; for two sides they count the
// turns of both together.
it('lists the latest eight visits of each, by their own count or by the turns of two sides', () => {
  const rounds = (who: string, darts: string) =>
    textOf(m13dHistory(throwDarts(startTarget('standard', who), darts))).match(/R\d+( · \w)?|\d+ DARTS?|No darts/g);
  // Ten turns filled with misses make 30 darts, and S20 is the 31st in round 11. Eight visits back
  // from there ends at R4.
  expect(rounds('a', `${'next '.repeat(10)}S20`)!.join(' ')).toBe('31 DARTS R11 R10 R9 R8 R7 R6 R5 R4');
  expect(rounds('a b', 'S20')).toEqual(['1 DART', 'R1', '0 DARTS', 'No darts']);
  // Turn 1 is a, turn 2 is c and turn 3 is b, so the first side shows R3 and R1 with 3 + 1 = 4
  // darts.
  expect(rounds('a b / c', 'next next S20')).toEqual(['4 DARTS', 'R3 · b', 'R1 · a', '3 DARTS', 'R2 · c']);
});

// The 24 ended turns are 12 for each competitor, so the first dart lies outside the latest eight
// visits. Its edit control therefore has to come from somewhere other than the visit history.
it.each(['a b', 'a / b c'])('lets %s correct the first dart of a long leg during play', who => {
  const match = throwDarts(startTarget('standard', who), `S20${' next'.repeat(24)}`);
  expect(drawn(match)).toContain(`data-edit-target-event="${targetEngine(match).events[0]!.id}"`);
});

// Two kinds of match are refused by the shared scorer: a variant it does not list, such as "old",
// and a random or tactics match whose list of targets is empty.
it.each<[string, string, Partial<MatchRecord>, string[]]>([
  [
    'old',
    'a b',
    {},
    ['STANDARD CRICKET ROUND 1 · LEG 1 a to throw', 'Recent · tap to correct a · T20', '20 S D T ⊗ —'],
  ],
  [
    'random',
    'a / b',
    { targets: [] },
    ['RANDOM CRICKET · TEAMS / DOUBLES', 'TEAM A a TEAM B b', 'Bull S D — — POINTS'],
  ],
  ['tactics', 'a b', { targets: [], tacticsMode: 'slop' }, ['D — — T — — Bull S D', 'Slop mode D20 D19']],
])('%s of %s without a board of its own gets the classic screen', (game, who, change, texts) => {
  const markup = drawn(throwDarts(startTarget(game, who, change), 'T20'));
  expect(markup).toContain('v25-cricket');
  for (const text of texts) expect(textOf(markup)).toContain(text);
});

// The renderers require an engine, so the match is refused and the page offers only the way out
// and the reset. Called directly, the Mickey renderer answers empty text.
it.each(['standard', 'mickey'])('%s without an engine can be left or reset', game => {
  const match = Object.assign(startTarget(game), { engine: null });
  expect(textOf(drawn(match))).toContain('EXIT GAME Match is unavailable. Return to the saved match. Reset Match');
  expect(renderMickey(null, match)).toBe('');
});

// The board shows 8 and 6 darts, and 8 + 6 = 14 is also the number of edit controls: one for each
// dart thrown.
it.each([
  ['a b', 'Target a b', 14],
  ['a b / c', 'Target a & b c', 14],
])('the result of %s shows the board, and lets every dart be corrected', (who, head, editable) => {
  const markup = drawn(throwDarts(startTarget('standard', who), CLOSE_ALL));
  expect(textOf(markup)).toMatch(new RegExp(`${head} 20 ⊗ — .* Bull ⊗ — Points 0 0 Darts 8 6 Running dart log`));
  expect(valuesOf(markup, /(data-edit-target-event)/g)).toHaveLength(editable);
});
