/*
 * Plays challenge games with short dart scripts and checks what the scorer draws: which keys each
 * pad offers, and which texts stand on the screen. Most cases go through drawn, which builds a
 * game, throws the darts and renders it, after which keysOf or textOf reduces the markup to
 * something comparable. In the names, "a b" are two single players and "a | b" two sides of a
 * relay. In a script "-" is one miss, and "/" ends the turn, filling it with misses. The last
 * tests cover engines that are sparse, absent or stored without their counters.
 */
import { expect, it, vi } from 'vitest';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { completeParts } from '../../../intake/defaults/complete';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { aMatch } from '../../../testing/documents';
import { aGame, throwDarts } from '../../../testing/games/challenges';
import { textOf } from '../../../testing/markup';
import { standingOf } from '../engine';
import { halfShell } from '../half-it/screen';
import { challengeRunningLog } from './log';
import { renderChallenge } from './scorer';

vi.mock('../../../page/toast');

/**
 * Fixed numbers, so that the first side owns 7 and the second 3 and the expected keys can be
 * written down.
 */
const KILLERS = { killerNumberMode: 'manual', killerManualNumbers: '7,3' };
const halfIt = (halfItCustom: string) => ({ halfItMode: 'custom', halfItCustom });

function drawn(game: string, who: string, options: CasualOptions, darts = ''): string {
  // The flag counts the Killer numbers as confirmed; without it the confirmation screen would be
  // drawn, which has its own test below. It is set for the other games too.
  const match = Object.assign(aGame(game, who, options), { ui6520KillerReady: true });
  return ops.renderMatchScorer(state.nights[0]!, throwDarts(match, darts));
}

/** The darts that the keys of the pad record; a number takes the chosen ring. */
function keysOf(markup: string): string {
  // The group is greedy up to the last quote of the tag, so for a key with separate ring and
  // number attributes it takes in both values and the attribute name between them.
  const keys = /data-(?:v45-challenge-hit|challenge-direct-ring|challenge-number|challenge-special)="([^>]*)"/g;
  const darts = [...markup.matchAll(keys)].map(([, key]) =>
    key!.replace(/\||" [\w-]+="/, '').replace(/^.(.B|MISS)$/, '$1'),
  );
  // Long pads are compared by their count, which keeps the table readable; the ten keys of the
  // wedge are still spelt out.
  return darts.length > 12 ? `${darts.length} keys` : darts.join(' ');
}

// Each row plays the same script twice, and the last two columns hold the keys for single players
// and for a relay. The counts follow from the pads: 62 is the whole board, 22 is one ring with
// both bulls, 21 is any double with the double bull. Forty empty turns are twenty for each of two,
// which brings Bob's 27 to the bull.
it.each<[game: string, options: CasualOptions, darts: string, players: string, sides: string]>([
  ['practice-around-clock', {}, '', 'S1 D1 T1', 'S1 D1 T1'],
  ['practice-around-clock', { atcMode: 'double' }, '', 'D1', 'D1'],
  ['practice-99-at', { practiceSection: 'treble' }, '', 'T20', 'S20 D20 T20'],
  ['practice-99-at', { practiceTarget: 'Bull' }, '', 'SB DB', 'SB DB'],
  ['practice-jdc', {}, '/ '.repeat(12), 'D1', 'D1'],
  ['practice-round-world', {}, '- -', 'T1', 'T1'],
  ['practice-bobs-27', {}, '/ '.repeat(40), 'DB', 'DB'],
  ['practice-bulls', {}, '', 'SB DB', 'SB DB'],
  ['practice-20s', { accuracyTarget: 19 }, '', 'S19 D19 T19', 'S19 D19 T19'],
  ['practice-cricket-countup', {}, '', '20 19 18 17 16 15 SB DB', '20 19 18 17 16 15 SB DB'],
  ['practice-170', {}, '', '22 keys', '22 keys'],
  ['party-bermuda', {}, '/ '.repeat(6), '21 keys', '22 keys'],
  ['party-hammer-cricket', { hammerSection: 'double' }, '', '62 keys', '22 keys'],
  ['party-gotcha', {}, '', '62 keys', '22 keys'],
  ['party-killer', KILLERS, '', 'D7', '22 keys'],
  ['party-killer', KILLERS, 'D7', 'D7 D3', '22 keys'],
  ['party-half-it', halfIt('Bull'), '', 'SB DB MISS', '22 keys'],
  ['party-half-it', halfIt('Wedge:20'), '', 'S5 D5 T5 S20 D20 T20 S1 D1 T1 MISS', '22 keys'],
])('the pad of %s %j', (game, options, darts, players, sides) => {
  expect([keysOf(drawn(game, 'a b', options, darts)), keysOf(drawn(game, 'a | b', options, darts))]).toEqual([
    players,
    sides,
  ]);
});

// Some rows need arithmetic. Two treble 20s make 120, which is 55 over the required 65. A total of
// 15 halves to 7, rounded down. For three colours, 20 and 18 are both black, so one distinct
// colour fails.
it.each<[game: string, who: string, options: CasualOptions, darts: string, texts: string[]]>([
  [
    'practice-41-60',
    'a b',
    {},
    '/ / S2',
    ['ROUND 2 / 20 · LEG 1', 'Current target 42 REMAINING 40 Dart 2 of 3', 'S2 No score', '0 finishes · 40 left'],
  ],
  ['practice-bulls', 'a b', { bullGoal: 5 }, 'DB - -', ['GOAL 5', 'CHECK / UNDO / NEXT', 'DB +2', 'FINISH GAME']],
  ['practice-20s', 'a | b', {}, 'T20 / /', ['ROUND 2 TARGET 20s GOAL 10 PTS Dart 1 of 3', '20S · TEAM RELAY']],
  ['practice-countup', 'a b | c', { challengeRounds: 1 }, '/ /', ['TEAM BULL DECIDER · ROUND 1', 'b TO THROW']],
  ['party-killer', 'a | b', KILLERS, 'D7', ['Own 7 · Attack matching double Opponent · 3']],
  ['party-half-it', 'a', halfIt('20'), 'T20 S20', ['VISIT 80 · TOTAL 0 · DART 3 OF 3 LAST: —']],
  ['party-half-it', 'a', halfIt('15,20'), 'S15 / - - -', ['HALF IT ON NEXT PLAYER · 15 → 7']],
  ['party-half-it', 'a | b', halfIt('D,20'), '/', ['LAST: ANY DOUBLE · HALF IT', 'CLEAR ALL']],
  ['party-half-it', 'a', halfIt('Score:65'), 'T20 T20', ['REQUIRED SCORE 65', 'VISIT 120 · 55 OVER']],
  ['party-half-it', 'a', halfIt('ODD'), 'S1 S2 -', ['Current visit 3 · ODD · PASS ✓']],
  ['party-half-it', 'a', halfIt('3C'), 'S20 - S18', ['D1 BLACK · D2 — · D3 BLACK · 1 distinct · FAIL · HALF IT']],
  ['party-half-it', 'a', halfIt('BWB'), 'S20', ['DART 2 · WHITE required']],
  ['party-half-it', 'a', halfIt('BOW'), 'S6', ['BOWTIE · 6 · BULL · 11', '6 ✓ HIT BULL TO HIT 11 TO HIT']],
])('%s for %s %j after %s', (game, who, options, darts, texts) => {
  const shown = textOf(drawn(game, who, options, darts));
  // Each text is looked for by itself, so a row does not check the order in which its texts
  // appear.
  for (const text of texts) expect(shown).toContain(text);
});

it('Killer shows only its numbers until they are confirmed', () => {
  // Rendered directly and without the ready flag, so the confirmation step is what appears. Both
  // members of the first side share the number 7.
  const shown = textOf(renderChallenge(null, aGame('party-killer', 'a b | c', KILLERS)));
  expect(shown).toContain('a & b a · b 7 c c 3');
  expect(shown).not.toContain('MISS');
});

it('the log lists the darts of each player, the latest first, and escapes what it shows', () => {
  const match = aGame('party-gotcha', '<i> b c');
  // The second player's S1 is filled up with two misses, which makes three darts. They belong to
  // turn 2 because turns are numbered across all players.
  const log = String(challengeRunningLog(throwDarts(match, 'S1 / S1 /'), false));
  // This has to look at the raw markup: textOf turns the escaped name back into "<i>", as the next
  // expectation shows.
  expect(log).not.toContain('<i>');
  expect(textOf(log)).toContain(
    'b 3 darts Turn 2 · Dart 3 Miss at Exactly 301 · Gotcha · <i> reset Saved Turn 2 · Dart 2',
  );
  expect(textOf(log)).toContain('c 0 darts No darts recorded.');
});

it('Half It is drawn from an engine with hardly any fields', () => {
  const engine = {
    activeIndex: 0,
    dartsInTurn: 0,
    events: [],
    undoStack: [],
    player: { x: { score: 0, progress: 0 } },
  };
  // The cast is needed because this object lacks much of what MatchRecord requires. With no
  // progress, the first of ten targets is due.
  const match = { ...aMatch('m'), challengeGame: 'party-half-it', playerIds: ['x'], engine };
  expect(textOf(halfShell(null, match as unknown as MatchRecord))).toContain('SCORE 0 · TARGET 1/10');
});

it.each(['party-gotcha', 'party-half-it', 'party-total-darts'])('lets %s without an engine be left or reset', game => {
  // With the engine set to null there is no game to draw, and the screen has to offer the way out
  // and the reset instead of throwing.
  const match = Object.assign(aGame(game), { engine: null });
  expect(textOf(ops.renderMatchScorer(state.nights[0]!, match))).toContain(
    'EXIT GAME Match is unavailable. Return to the saved match. Reset Match',
  );
});

it.each([
  ['party-gotcha', 'T20 /', { score: 60, finished: false }],
  ['practice-catch-40', 'S11 DB', { score: 3, progress: 1 }],
])('plays on a stored %s whose engine lacks counters', (game, darts, standing) => {
  const match = aGame(game);
  // A function, so that each player gets an object of their own; one shared object would credit
  // the darts of a to b as well.
  const bare = () => ({ score: 0, progress: 0 });
  Object.assign(match, { engine: { kind: 'challenge', player: { a: bare(), b: bare() } } });
  // Has to run before the darts are thrown, since it fills in the counters that the bare standings
  // lack. The comparison then looks at the listed fields alone.
  completeParts(state);
  expect(standingOf(throwDarts(match, darts), 'a')).toMatchObject(standing);
});
