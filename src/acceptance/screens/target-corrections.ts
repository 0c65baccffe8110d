/** Taking play back, at three depths: a dart, the turn before, and any earlier entry. X01 and the Cricket family alike. */

import { ops } from '../../core/operations';
import type { MatchRecord } from '../../data/records';
import { competitorIds } from '../../domain/sides/sides';
import { targetEngine } from '../../games/cricket/engine';
import { applyCricketDart, applyMickeyDart, endTargetTurn } from '../../games/cricket/play';
import { rebuildTargetFromEvents } from '../../games/cricket/replay';
import { x01Engine } from '../../games/x01/engine';
import { enterX01Dart } from '../../games/x01/play';
import { enterVisits, nightOf, startGame } from '../fixtures/games';
import { find, has, tap, textOf } from '../fixtures/hands';
import { leavesDocument, same, withoutDrawing } from '../fixtures/records';
import { scorerMarkup } from '../fixtures/scorer-markup';
import { TWO_PAIRS } from '../fixtures/sides';
import { allOf, type Check } from '../runner';

/**
 * The position gives the marks of a Cricket dart: index plus one makes S 1, D 2 and T 3.
 */
const RINGS = ['S', 'D', 'T'];

/** Darts such as 'T20', each for its number or, as 'T20>T', for another row; '/' is NEXT PLAYER. */
export function throwAtTargets(match: MatchRecord, darts: string): MatchRecord {
  // Mickey and Tactics darts name the row they are credited to, so they need another entry call
  // than the remaining variants, which take a number and a count of marks.
  const [night, credited] = [nightOf(match), match.type === 'mickey' || match.cricketVariant === 'tactics'];
  withoutDrawing(() => {
    for (const dart of darts.split(' ')) {
      // 'T20>T' splits into ring T, number 20 and row T. Plain 'T20' has no second part, so the
      // row falls back to the number, 20.
      const [ring, [number = '', row = number]] = [dart[0]!, dart.slice(1).split('>')];
      // NEXT PLAYER has to be tested first: '/' carries an empty number and is no ring.
      if (dart === '/') endTargetTurn(match);
      else if (credited) applyMickeyDart(night, match, ring, number, row);
      else applyCricketDart(night, match, number, RINGS.indexOf(ring) + 1);
    }
  });
  // The match is changed in place and handed back, so callers may either nest the call or go on
  // with the match they hold.
  return match;
}

/**
 * One selector covers the undo control of both scorers. A control that is absent and one that is
 * disabled both count as no undo.
 */
const mayUndo = (match: MatchRecord) => has(':is(#xundo, #target-undo):enabled', scorerMarkup(match));

/**
 * Undo reaches only the turn in progress: it is not offered before the first dart, nor right after
 * NEXT PLAYER.
 */
const targetUndo =
  (game: string): Check =>
  () => {
    const match = startGame(game);
    // The entries are evaluated in order on one match: fresh, after a finished turn, then with T19
    // thrown by the next player.
    const offered = [mayUndo(match), ...['S20 /', 'T19'].map(darts => mayUndo(throwAtTargets(match, darts)))];
    ops.renderApp();
    tap('#target-undo');
    // The last mayUndo reads the scorer after the tap. Three events remain, S20 and the two misses
    // that filled its turn, so only T19 was taken back.
    return same([...offered, mayUndo(match)], [false, false, true, false]) && targetEngine(match).events.length === 3;
  };

/**
 * T20 brings A1 from 501 to 441; the undo must restore 501 and leave nothing more to undo in that
 * turn.
 */
function x01Undo(): boolean {
  const match = startGame('x01-501', 'A1 C1', { options: { inputMode: 'dart' } });
  const atFirst = mayUndo(match);
  withoutDrawing(() => enterX01Dart(nightOf(match), match, 'T', 20));
  ops.renderApp();
  tap('#xundo');
  return !atFirst && !mayUndo(match) && x01Engine(match).remaining.A1 === 501;
}

/** The control only asks, with this warning; then the question is confirmed. */
function asksFirst(control: string, warning: string): boolean {
  ops.renderApp();
  // A control inside the tools panel is reached through OPTIONS and the running scores, so those
  // are tapped first.
  if (find(control).closest('.match-tools')) tap('.ui6512-options-button', '[data-ui659-running-scores]');
  const asked = leavesDocument(() => tap(control)) && textOf('#modal-root').includes(warning);
  // The question is confirmed even when the warning was wrong. Callers read the game after this
  // call, when the correction has been carried out.
  tap('#modal-root button.danger');
  return asked;
}

const [PREVIOUS, HISTORICAL] = ['ONE-TURN CORRECTION', 'HISTORICAL CORRECTION'];
/**
 * A1 scores 60, C1 45 and A1 100, which leaves 341 and 456.
 */
const threeVisits = () => enterVisits(startGame('x01-501'), 60, 45, 100);

/**
 * Only the 100 is taken back, so A1 returns to 441 and C1 keeps 456.
 */
export function x01GoesBack(): boolean {
  const match = threeVisits();
  return asksFirst('#xundo', PREVIOUS) && same(x01Engine(match).remaining, { A1: 441, C1: 456 });
}

/**
 * Choosing C1's 45 drops that visit and the 100 after it: A1 is left with 441 and C1 with 501.
 */
function x01Edits(): boolean {
  const match = threeVisits();
  const second = `.match-tools [data-edit-xvisit="${x01Engine(match).visits[1]!.id}"]`;
  return asksFirst(second, HISTORICAL) && same(x01Engine(match).remaining, { A1: 441, C1: 501 });
}

/**
 * Seven events: A1's two S20 and a filled miss, C1's T19 and two filled misses, then A1's S18 in
 * an open turn.
 */
const twoTurnsAndDart = (game: string) => throwAtTargets(startGame(game), 'S20 S20 / T19 / S18');

/**
 * Both ways of correcting must end here: three events, two marks for A1 on the 20, nothing from
 * T19 or S18, and index 1, C1, to throw again.
 */
function onlyFirstTurnStands(match: MatchRecord): boolean {
  const { events, marks, activeIndex } = targetEngine(match);
  return same([events.length, marks.A1?.[20], marks.A1?.[18], marks.C1?.[19], activeIndex], [3, 2, 0, 0, 1]);
}

const targetGoesBack =
  (game: string): Check =>
  () => {
    const match = twoTurnsAndDart(game);
    return asksFirst('[data-m13c-prev]', PREVIOUS) && onlyFirstTurnStands(match);
  };

const targetEdits =
  (game: string): Check =>
  () => {
    const match = twoTurnsAndDart(game);
    // Index 3 is T19, the first dart of the second turn, so the correction removes everything from
    // that turn on.
    const fourth = `.m13-history [data-edit-target-event="${targetEngine(match).events[3]!.id}"]`;
    return asksFirst(fourth, HISTORICAL) && onlyFirstTurnStands(match);
  };

export const mickeyGoesBack = targetGoesBack('mickey-1');
export const mickeyEdits = targetEdits('mickey-1');
export const undoStaysInTurn = allOf(x01Undo, targetUndo('mickey-1'));
export const editsWarn = allOf(x01Edits, mickeyEdits);
export const cricketCorrects = allOf(
  ...[targetUndo, targetGoesBack, targetEdits].map(check => check('cricket-standard')),
);

/** The award of the last dart is changed to what no rule gives, so that only the record can tell it. */
const replaysRecord =
  (game: string, who: string, darts: string): Check =>
  () => {
    const match = throwAtTargets(startGame(game, who), darts);
    // The events are cloned so that altering the award cannot touch the match's own engine, whose
    // marks are the yardstick below.
    const { events, marks } = structuredClone(targetEngine(match));
    const { pointAwards = {} } = events.at(-1)!;
    const [awarded] = Object.keys(pointAwards);
    // Without a recorded award there is nothing to alter, and the check fails instead of passing
    // on nothing.
    if (!awarded) return false;
    pointAwards[awarded] = 7;
    const replayed = targetEngine(rebuildTargetFromEvents(match, events));
    // Marks must come out as before. The first treble only closes its row, so the changed 7 is the
    // whole score and every other competitor stays at 0.
    return (
      same(replayed.marks, marks) && competitorIds(match).every(id => replayed.points[id] === (id === awarded ? 7 : 0))
    );
  };

export const cricketReplays = replaysRecord('cricket-standard', TWO_PAIRS, 'T20 T20');
export const tacticsReplays = replaysRecord('cricket-tactics', TWO_PAIRS, 'T19>T T20 T20');
/**
 * Played by two individuals and by two pairs, since awards are keyed by competitor and that is a
 * side in team play.
 */
export const cutThroatReplays = allOf(
  ...['A1 C1', TWO_PAIRS].map(who => replaysRecord('cricket-cutthroat', who, 'T20 T20')),
);
