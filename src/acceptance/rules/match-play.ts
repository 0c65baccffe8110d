/** Legs, sets and visits, as they are played at a board. */

import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchFormat, MatchRecord } from '../../data/records';
import { newEngine } from '../../domain/match/families';
import { isInPlay } from '../../domain/match/lifecycle';
import { hfFormat } from '../../domain/match-format';
import { openMatch } from '../../domain/open-play';
import { t641LegTurnOrder } from '../../domain/sides/order';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig, ui653HasEvidence } from '../../domain/sides/pending-order';
import { resolveMatchWinner } from '../../domain/sides/sides';
import { playersOf } from '../../domain/sides/thrower';
import { openDarts, pointsOf, targetEngine, targetsOf } from '../../games/cricket/engine';
import { applyCricketDart, applyMickeyDart, endTargetTurn } from '../../games/cricket/play';
import { rebuildTargetFromEvents } from '../../games/cricket/replay';
import { enterGolfDart } from '../../games/golf/play';
import type { GolfDart } from '../../games/golf/record';
import { golfHoleScoreFromDarts } from '../../games/golf/rules/scoring';
import { x01Engine } from '../../games/x01/engine';
import { hfStatsTable } from '../../games/x01/history/stats';
import { resetMatch } from '../../match-end/again/reset';
import { undoDart } from '../../scorers/corrections/previous-player';
import { ui657Ensure } from '../../setup/wizard/state';
import { firstToLegs } from '../fixtures/formats';
import { shownPickerStep } from '../fixtures/forms';
import { enterVisits, nightOf, showScorer, startGame, startGolf } from '../fixtures/games';
import { find, parsed, seenTexts, tap, textsOf } from '../fixtures/hands';
import { dartsIn, playGame, playX01, reloaded, whoThrows } from '../fixtures/play';
import { each, same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { sideIdOf, sized, TWO_PAIRS, turnOrderOf } from '../fixtures/sides';
import { scorerFollowsAccent } from '../layout/accent';
import { TABLET } from '../layout/frame';
import { boxOf, every, inWidth, pageStandsStill, styleOf, together, whole } from '../layout/measures';
import { atHand, onScreen, saying } from '../layout/promises';
import type { Measure, Screen } from '../layout/screens';
import { measured, scorerScreen, screen } from '../layout/screens';
import { drawerKeepsClose, drawerScrollsByItself, finishedMatch, scorerTurns } from '../layout/single-screen';
import { allOf, group } from '../runner';
import { twentiesVisit } from '../screens/games/practice';
import { marksOfAll } from './teams/games';
import { rotates, THREE_AGAINST_TWO, twoAgainstOneResume, twoAgainstOneRotate } from './teams/sizes';

/**
 * A start of 101 lets a single visit win a leg, which keeps the rows about legs and sets short.
 */
const of101 = (matchFormat: MatchFormat) => playX01('A1 C1', { start: 101, matchFormat });
/**
 * Two sets win the match; the argument says how many legs win a set.
 */
const inSets = (legsPerSetToWin: number) => of101(hfFormat({ mode: 'sets', setsToWin: 2, legsPerSetToWin }));

/** A1 wins the leg, whoever begins it; answers what that has ended. */
function winLeg(match: MatchRecord): string | undefined {
  // Visits go to whoever is at the board, so when C1 begins the leg a 0 passes the turn to A1
  // first.
  if (whoThrows(match) !== 'A1') enterVisits(match, 0);
  return enterVisits(match, 101).engine!.phase;
}

/**
 * A1 closes every target with one treble each while C1 scores nothing. Answers the match status,
 * the engine's phase and the number of legs recorded.
 */
function winCricketLeg(match: MatchRecord): unknown[] {
  if (whoThrows(match) !== 'A1') endTargetTurn(match);
  // The extra Bull at the end is needed because a bull dart makes two marks and closing takes
  // three. The turn is checked before each dart, not after it, so nothing is ended once the last
  // dart has won the leg. After three darts two turns end: A1's full one and C1's empty one.
  for (const target of [...targetsOf(match), 'Bull']) {
    // The other one throws nothing.
    if (openDarts(match) === 3) for (const _ of ['A1', 'C1']) endTargetTurn(match);
    applyCricketDart(nightOf(match), match, target, target === 'Bull' ? 2 : 3);
  }
  return [match.status, match.engine!.phase, match.legs.length];
}

/**
 * Builds a check that plays one game per goal. The label must equal an element's whole text, so
 * GOAL 50 cannot pass for GOAL 5.
 */
const showsBullGoals =
  (...goals: number[]) =>
  () =>
    each(goals, bullGoal => {
      // The match goes through saving and loading before it is drawn, so the goal shown has to
      // come from the record.
      reloaded(startGame('practice-bulls', 'A1', { options: { bullGoal } }));
      ops.renderApp();
      return seenTexts('.v25-challenge-body *').includes(`GOAL ${bullGoal}`);
    });

function bustRestoresScore(): boolean {
  showScorer('x01-custom', 'A1 C1', { customScore: 101 });
  // A bust keeps a visit in the record but takes nothing off: 101 remains in the visit and on both
  // cards.
  tap('[data-hf-bust]');
  const { visits } = x01Engine(openMatch()!);
  return (
    each(visits, visit => visit.bust && visit.remainingAfter === 101) && same(textsOf('.m1-remaining'), ['101', '101'])
  );
}

function blankEnterScoresNothing(): boolean {
  showScorer('x01-501');
  // No key is tapped first. The empty entry must still count as a visit of 0 and hand the turn to
  // C1.
  tap('[data-v25-submit]');
  return each(x01Engine(openMatch()!).visits, visit => visit.score === 0) && whoThrows(openMatch()!) === 'C1';
}

function remainderFollowsKeys(): boolean {
  showScorer('x01-custom', 'A1', { customScore: 160 });
  // The digits are tapped one after another and the text read after each: 6 gives 160 - 6 = 154,
  // then 60 gives 100. Waiting for Enter would miss the first.
  return same(
    [...'60'].map(digit => {
      tap(`[data-v25-key="${digit}"]`);
      return seenTexts('[data-x01-detail]').join();
    }),
    ['Leaves 154', 'Leaves 100'],
  );
}

function statisticsCountVisits(): boolean {
  // A1 throws 180 and 121, which is 301 in two visits and so an average of 150.5; the 45 belongs
  // to C1.
  const match = enterVisits(playX01('A1 C1', { start: 301 }), 180, 45, 121);
  const table = parsed(hfStatsTable(match)).textContent!;
  return (
    table.includes('150.5') &&
    table.includes('Heatmap unavailable: visit totals cannot be converted into invented dart locations.')
  );
}

/**
 * Shared by several rows below, each of which measures them in its own way.
 */
const x01 = scorerScreen('x01-501');
const cricket = scorerScreen('cricket-standard');
/**
 * Measures in the tablet frame alone, for rows that concern the landscape layout.
 */
const sideways = (screens: Screen | Screen[], measure: Measure) => measured(screens, measure, [TABLET]);
/**
 * The share is taken of the page body's width, and the element must also lie within the page: 0.9
 * asks for nine tenths of it.
 */
const takesWidth = (share: number) => (element: HTMLElement) =>
  inWidth(element) && boxOf(element).width >= element.ownerDocument.body.clientWidth * share;

export const matchPlay = group('v6.0 V6.5.1 Physical Hotfix', {
  '01 premature ending waits at leg-complete': () => {
    // One leg of the two needed: the engine pauses on the leg while the match goes on.
    const match = of101(firstToLegs(2));
    return winLeg(match) === 'leg-complete' && match.status === 'in-progress';
  },
  '02 round display is unambiguous': onScreen(scorerScreen('x01-501', TWO_PAIRS), saying('ROUND 1 / 15')),
  '03 leg set match transitions separate': () => {
    // With one leg to a set, the first leg ends a set at once, and the phase must name the set
    // rather than the leg. The second set is still to play.
    const match = inSets(1);
    return winLeg(match) === 'set-complete' && match.status === 'in-progress';
  },
  '04 Next Leg advances exactly once': () => {
    const match = of101(firstToLegs(2));
    winLeg(match);
    // The second call must be refused; otherwise a double tap on Next Leg would skip a leg. The
    // leg number confirms that only one step was taken.
    return ops.hfAdvanceLeg(match) && !ops.hfAdvanceLeg(match) && isInPlay(match) && match.engine!.legNumber === 2;
  },
  '05 starter choice rotates persisted order': () => {
    // The order A1 C1 A2 C2 is turned until C1 leads, giving C1 A2 C2 A1, so the sides still
    // alternate. It is worked out from the reloaded match, which shows that the choice was saved.
    const match = Object.assign(playX01(TWO_PAIRS), { startPolicy: 'chosen', startingPlayerId: 'C1' });
    return same(playersOf(t641LegTurnOrder(reloaded(match), 1)), ['C1', 'A2', 'C2', 'A1']);
  },
  '06 uneven 2v1 rotation persists': twoAgainstOneRotate,
  '07 active Player Team uses dominant surface classes': onScreen([x01, scorerScreen('x01-501', TWO_PAIRS)], page => {
    // The same card class with and without .active, so the two colours compare like with like.
    const [active, waiting] = ['.active', ':not(.active)'].map(kind => styleOf(find(`.m1-player-card${kind}`, page)));
    return active!.backgroundColor !== waiting!.backgroundColor && atHand('.m1-player-card.active', 1)(page);
  }),
  '08 accent reaches major surfaces': scorerFollowsAccent,
  '09 tablet landscape fills viewport': sideways(
    [x01, cricket],
    together(pageStandsStill, every('.v25-scorer', takesWidth(0.9))),
  ),
  // Cards and pad each have their own part of the screen, one above the other or side by side.
  '10 X01 landscape has dedicated columns': sideways(x01, atHand('.m1-player-card, .m1-keypad')),
  '11 Cricket landscape expands board': sideways(cricket, every('.m13-target-board', whole, takesWidth(0.5))),
  '12 blank Enter submits zero contract': blankEnterScoresNothing,
  '13 Bust event restores score': bustRestoresScore,
  '14 projected remainder remains live': remainderFollowsKeys,
  '15 Double Bull equals two Mickey marks': () => {
    const match = playGame('mickey-1');
    // One dart in the double bull, credited to Bull: two marks for the thrower's side and none for
    // the other.
    applyMickeyDart(nightOf(match), match, 'D', 'DB', 'Bull');
    return same(marksOfAll(match, 'Bull'), [2, 0]);
  },
  '16 20s uses visit scoring rather than successful-dart count': twentiesVisit('T20 T20 S20', 4),
  '17 Bull goal display binds saved value': showsBullGoals(25),
  '19 end stats use canonical visits': statisticsCountVisits,
  '20 sound Off prevents cue': () => {
    // The setting is shared by all rows, so it is turned on again before the second cue, which
    // must then be given.
    state.settings.soundEnabled = false;
    const silent = !ops.hfCue('180');
    state.settings.soundEnabled = true;
    return silent && ops.hfCue('180');
  },
  'A03 first-to-2 sets never ends on a single set': () => {
    const match = inSets(2);
    // Two sets of two legs make four legs in a row for A1. The first and third end only a leg, the
    // second a set, the fourth the match; every stops at the first that differs.
    const ends = ['leg', 'set', 'leg', 'match'].every(end => {
      // Also called before the first leg, when there is nothing to advance; its answer is not
      // looked at.
      ops.hfAdvanceLeg(match);
      return winLeg(match) === `${end}-complete`;
    });
    return ends && match.setWins?.A1 === 2;
  },
  'A04 Standard Cricket uses deliberate multi-leg lifecycle': () => {
    const match = playGame('cricket-standard', 'A1 C1', { matchFormat: firstToLegs(2) });
    const paused = same(winCricketLeg(match), ['in-progress', 'leg-complete', 1]);
    // The second leg may begin with C1, which winCricketLeg allows for. Only now is the match
    // completed, with two legs on record.
    return paused && ops.hfAdvanceLeg(match) && same(winCricketLeg(match), ['completed', 'match-complete', 2]);
  },
  'A06 2v1 persisted cursor resolves exact human': twoAgainstOneResume,
  'A07 3v2 alternates Sides and rotates members': rotates('x01-501', sized(3, 2), THREE_AGAINST_TWO),
  'A08 3v3 and historical 2v2 rotations remain valid': allOf(
    rotates('x01-501', sized(3, 3), 'A1 C1 A2 C2 A3 C3'),
    rotates('x01-501', TWO_PAIRS, 'A1 C1 A2 C2'),
  ),
  'A12 Cricket DB applies two marks and Undo restores both': () => {
    const match = playGame('cricket-standard');
    applyCricketDart(nightOf(match), match, 'Bull', 2);
    // Read before the undo, which must take back both marks of the one dart and not just one.
    const marked = marksOfAll(match, 'Bull');
    undoDart(match);
    return same(
      [marked, marksOfAll(match, 'Bull')],
      [
        [2, 0],
        [0, 0],
      ],
    );
  },
  'A14 every Bull goal is rendered from the saved Match': showsBullGoals(5, 10, 15, 20, 25, 50, 75, 100),
  'A15 responsive render preserves canonical state object': scorerTurns,
});

function exitLeadsToPicker(): boolean {
  startGame('x01-301');
  // Moved away from step 1 on purpose: without this, finding the picker at step 1 would not show
  // that leaving resets it.
  ui657Ensure().setupStep = 5;
  ops.renderApp();
  // Two taps in this order: the exit button first, then the choice to abandon. Afterwards neither
  // a night nor a Golf game may be current.
  tap('[data-ui6511-exit-game]', '[data-ui6521-abandon]');
  return state.ui.page === 'games' && shownPickerStep() === 1 && !state.currentNightId && !state.currentGolfId;
}

/** A finished match is played anew by RESET; before its first dart, another order holds at once. */
function playedAnew(who: string): MatchRecord {
  // A single visit of 101 wins the match, so the reset starts from a finished record.
  const match = enterVisits(playX01(who, { start: 101 }), 101);
  resetMatch(nightOf(match), match);
  return match;
}
/**
 * No trace of play, no winner and in play again: all three must hold, as a reset that left any of
 * them behind would block or spoil a new order.
 */
const isFresh = (match: MatchRecord) => !ui653HasEvidence(match) && !resolveMatchWinner(match) && isInPlay(match);

/** The marks that darts leave on the target they are credited to, each in a game of its own. */
const mickeyMarks = (darts: string, marks: number) => () =>
  each(dartsIn(darts), ([ring, number]) => {
    // DB is split into D and B, and a number ending in B is credited to Bull; S20 is credited to
    // 20.
    const [match, target] = [playGame('mickey-1'), number.endsWith('B') ? 'Bull' : number];
    applyMickeyDart(nightOf(match), match, ring, number, target);
    return marksOfAll(match, target)[0] === marks;
  });

/**
 * All darts fall in the first player's turn, since no turn is ended here. A double and a treble
 * make 2 + 3 = 5 marks: three close the 20 and the two left over score 2 × 20 = 40.
 */
function mickeyTwenties(who: string, ...rings: string[]): MatchRecord {
  const match = playGame('mickey-1', who);
  for (const ring of rings) applyMickeyDart(nightOf(match), match, ring, 20, '20');
  return match;
}

/**
 * A dart in the water has no score of its own but adds one stroke to the best of the others: 3
 * with two waters is 5. Without water the lowest score stands, so 4, 3, 7 gives 3, and 4 once the
 * 3 is taken out.
 */
const WATER = null;
/** Hand-made scores: these rows are about the choice of the best dart. */
const holeScore = (...scores: (number | null)[]) =>
  golfHoleScoreFromDarts(
    scores.map(
      (score, place) =>
        ({
          id: `d${place}`,
          dartNumber: place + 1,
          baseScore: score,
          adjustedScore: score,
          waterHazard: score === WATER,
        }) as GolfDart,
    ),
  )?.finalHoleScore;

function finishHole() {
  const game = startGolf('A1', 'front9');
  // The dart is entered with drawing off and the page drawn once afterwards, so that the finished
  // hole is on screen for whoever taps or measures it.
  withoutDrawing(() => enterGolfDart(game, 'double', { completionConfirmed: true, dartsUsed: 1 }));
  ops.renderApp();
  return game;
}
/**
 * The same finished hole as a screen, for measuring the undo button; undoReopensHole plays its own
 * and taps it.
 */
const completeHole = screen(finishHole);

function undoReopensHole(): boolean {
  const game = finishHole();
  tap('#golf-undo');
  // Undoing the only dart must also remove the hole's result, or the hole would stay closed with
  // no darts behind it.
  return same([game.darts, game.holeResults, game.roundComplete], [[], [], false]);
}

export const gameFlow = group('V6.5.11 PHYSICAL GAMEPLAY / FLOW HOTFIX', {
  '01 Exit reset targets PLAY Step 1': exitLeadsToPicker,
  '02 Active scorer Options launcher is forced visible': onScreen(
    [x01, cricket, scorerScreen('practice-bulls'), scorerScreen('party-golf')],
    atHand('.ui6511-options-launch', 1),
  ),
  '03 Options drawer uses contained scrolling': drawerScrollsByItself,
  '04 Options Close remains in fixed drawer header': drawerKeepsClose,
  '05 Final completion actions are Review Reset Continue': onScreen(
    finishedMatch,
    atHand('.match-actions button', 3),
    page => same(textsOf('.match-actions button', page), ['Review', 'Reset', 'Continue']),
  ),
  '06 Fresh individual match keeps participants in chosen order': () => {
    // The match has been won and reset, so the row also shows that a reset match accepts a new
    // order. Player list, starter and thrower must all agree on C1.
    const match = playedAnew('A1 C1');
    ui653ApplyIndividualOrder(match, ['C1', 'A1']);
    return (
      isFresh(match) && same([match.playerIds, match.startingPlayerId, whoThrows(match)], [['C1', 'A1'], 'C1', 'C1'])
    );
  },
  '07 Fresh Team match keeps humans and chosen side/member order': () => {
    const match = playedAnew(TWO_PAIRS);
    // Both ids are taken before the change, because sideIdOf goes by place and the places are
    // about to be swapped.
    const [first, second] = [sideIdOf(match, 0), sideIdOf(match, 1)];
    // Turns round both the sides and the members within each, so a change applied to only one of
    // the two would show.
    ui653ApplyTeamConfig(match, {
      sideIds: [second, first],
      members: { [first]: ['A2', 'A1'], [second]: ['C2', 'C1'] },
    });
    // Sides alternate from the new first one, each with its own members in turn: C2, A2, C1, A1.
    return isFresh(match) && sideIdOf(match, 0) === second && turnOrderOf(match) === 'C2 A2 C1 A1';
  },
  '08 Mickey Single number = 1 mark': mickeyMarks('S20', 1),
  '09 Mickey Double number = 2 marks': mickeyMarks('D20 D18', 2),
  '10 Mickey Treble number = 3 marks': mickeyMarks('T20 T18', 3),
  '11 Mickey Double Bull remains two Bull marks': mickeyMarks('DB', 2),
  '12 Mickey overflow uses extra numeric marks only': () =>
    pointsOf(targetEngine(mickeyTwenties('A1 C1', 'D', 'T')), 'A1') === 40,
  '13 Golf Outer Single → Treble → Double = 3': () => holeScore(4, 3, 3) === 3,
  '14 Golf best dart aggregation ignores worse ordinary darts': () => holeScore(4, 3, 7) === 3,
  '15 Golf one Water adds exactly +1': () => holeScore(3, WATER) === 4,
  '16 Golf two Waters add exactly +2': () => holeScore(3, WATER, WATER) === 5,
  '17 Golf removing Water recalculates penalty': () => holeScore(3, WATER) === 4 && holeScore(3) === 3,
  '18 Golf removing current best exposes next-best dart': () => holeScore(4, 3, 7) === 3 && holeScore(4, 7) === 4,
  '19 Mickey undo snapshot restores prior marks atomically': () => {
    // A single and a double make 1 + 2 = 3 marks. Undo takes off only the double, leaving one mark
    // and one dart in the open turn.
    const match = mickeyTwenties('A1 C1', 'S', 'D');
    undoDart(match);
    return same(marksOfAll(match), [1, 0]) && openDarts(match) === 1;
  },
  '20 Golf completed-hole UI keeps Undo Last Dart reachable': allOf(
    onScreen(completeHole, atHand('#golf-undo:enabled', 1), saying('UNDO LAST DART')),
    undoReopensHole,
  ),
  '21 Team Mickey Double/Treble keep Side-owned multiplier marks': () =>
    same(
      ['D', 'T'].map(ring => marksOfAll(mickeyTwenties(TWO_PAIRS, ring))),
      [
        [2, 0],
        [3, 0],
      ],
    ),
  '22 Team Mickey rebuild preserves Side-owned marks and cursor': () => {
    const match = mickeyTwenties(TWO_PAIRS, 'D', 'S');
    // The events are taken out before the engine is replaced; read afterwards, they would come
    // from the new and empty one.
    const { events } = targetEngine(match);
    // The new engine is put on the match first, so the marks can only come from the replayed
    // darts.
    rebuildTargetFromEvents(Object.assign(match, { engine: newEngine(match) }), events);
    // The double and the single give the side 3 marks, counted by side rather than by player. Two
    // darts are open, so it is still A1's turn and the cursor may not have moved on.
    return same([marksOfAll(match), whoThrows(match), openDarts(match)], [[3, 0], 'A1', 2]);
  },
  '23 State version remains 11': versionIsCurrent,
});
