/** How a turn ends: no fourth dart, misses for those not thrown, and awards that wait for NEXT PLAYER. */

import { messageOf } from '../../core/errors';
import { stableText } from '../../core/json';
import { STATE_VERSION } from '../../core/root';
import type { MatchRecord } from '../../data/records';
import { challengeEngine, throwerOf } from '../../games/challenge/engine';
import { applyChallengeDart, endChallengeTurnAction } from '../../games/challenge/play';
import { undoChallenge } from '../../games/challenge/undo';
import { targetEngine } from '../../games/cricket/engine';
import { v25PlayerStripX01 } from '../../games/x01/screens/strip';
import { enterVisits, nightOf, startGame } from '../fixtures/games';
import { find, has, parsed, textOf } from '../fixtures/hands';
import { each, leavesDocument, same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { scorerMarkup } from '../fixtures/scorer-markup';
import { TWO_PAIRS } from '../fixtures/sides';
import { blankVisitHalves, launchHalfIt } from '../launch/half-it-and-golf';
import { type Check, group, inRun, once } from '../runner';
import { golfEnds } from './match-end';
import { throwAtTargets } from './target-corrections';
import { blocksFourthDart, x01OnPage } from './target-scorer';

/** One letter a dart at the 20: its ring, or M for a miss. */
function throwAtTwenty(match: MatchRecord, darts: string): MatchRecord {
  // 'TSM' becomes treble 20, single 20 and a miss. A miss is entered as ring S with the number
  // 'MISS', so M needs both arguments replaced.
  withoutDrawing(() => {
    for (const ring of darts)
      applyChallengeDart(nightOf(match), match, ring === 'M' ? 'S' : ring, ring === 'M' ? 'MISS' : 20);
  });
  return match;
}

/**
 * The result is passed on because callers chain it with &&: a turn that was not ended fails them
 * at once.
 */
const nextPlayer = (match: MatchRecord) => withoutDrawing(() => endChallengeTurnAction(match));
/**
 * In team play scores are kept under the side's id, otherwise under the player's. Either way this
 * reads the first competitor, so it stays on the same score after the throw has passed on.
 */
const scoreOf = (match: MatchRecord) => challengeEngine(match).player[match.sides?.[0]?.id ?? 'A1']!.score;

/**
 * `detail` is for the reader of the report; only `pass` decides the checks.
 */
interface Outcome {
  pass: boolean;
  detail: string;
}
const outcome = (pass: boolean, ...details: string[]): Outcome => ({ pass, detail: details.join(' · ') });

const fourthDart = (game: string, who: string) => (): Outcome => {
  const match = throwAtTargets(startGame(game, who), 'S20 S19 S18');
  const blocked = leavesDocument(() => throwAtTargets(match, 'S17'));
  // Read after the refused dart, so an event that slipped in would raise the count above three.
  const { events, dartsInTurn, activeIndex } = targetEngine(match);
  const thrower = match.sides ? throwerOf(match).playerId : `active ${activeIndex}`;
  // Passing rests on the refusal and the three events. Darts in turn and thrower are reported but
  // not judged.
  return outcome(blocked && events.length === 3, `${events.length} events`, `${dartsInTurn}/3`, thrower);
};

const relay = (darts: string) =>
  throwAtTwenty(startGame('practice-countup', TWO_PAIRS, { options: { challengeRounds: 20 } }), darts);

/**
 * Whatever was thrown, the ended turn must hold three darts. With one thrown, two misses are
 * generated, and one event that is not a dart brings the total to four.
 */
const relayTurn = (thrown: number) => (): Outcome => {
  const match = relay('S'.repeat(thrown));
  // Taken before the turn is ended: the generated misses may not change it.
  const score = scoreOf(match);
  nextPlayer(match);
  const { events, dartsInTurn, turnNumber } = challengeEngine(match);
  const darts = events.filter(event => event.kind === 'dart');
  const [misses, { playerId }] = [darts.filter(dart => dart.miss).length, throwerOf(match)];
  const found = [darts.length, misses, events.length, dartsInTurn, turnNumber, playerId, scoreOf(match)];
  // After the turn no darts are counted, turn 2 has begun and C1 of the other pair throws. With
  // three thrown, the number of misses is 0 and the rest stays the same.
  const pass = same(found, [3, 3 - thrown, 4, 0, 2, 'C1', score]);
  return outcome(pass, `${darts.length} darts`, `${misses} generated misses`, playerId, `turn ${turnNumber}`);
};

/**
 * A single undo has to take back the two generated misses and the end of the turn together,
 * leaving A1 with one dart thrown.
 */
function relayUndo(): Outcome {
  const match = relay('S');
  // The engine is fetched anew at each call and turned into text, so the earlier state is kept by
  // value and later changes to the match cannot alter it.
  const turn = () => {
    const { events, dartsInTurn, turnNumber } = challengeEngine(match);
    return stableText([events, dartsInTurn, turnNumber, throwerOf(match), scoreOf(match)]);
  };
  const before = turn();
  const restored = nextPlayer(match) && Boolean(undoChallenge(match)) && turn() === before;
  return outcome(
    restored,
    `undo ${restored ? 'restored' : 'failed'}`,
    `${challengeEngine(match).dartsInTurn}/3`,
    throwerOf(match).playerId,
  );
}

/**
 * The start of each name is used for selection by scenariosPass, so renaming a scenario can drop
 * it from a check.
 */
const SCENARIOS: Record<string, () => Outcome> = {
  'QA-028 Team Cricket blocks dart 4': fourthDart('cricket-standard', TWO_PAIRS),
  'QA-028 Mickey Individual blocks dart 4': fourthDart('mickey-1', 'A1 C1'),
  'QA-028 Mickey Teams blocks dart 4': fourthDart('mickey-1', TWO_PAIRS),
  ...Object.fromEntries(
    [0, 1, 2, 3].map(thrown => [`QA-033 Team Relay ${thrown}/3 finalizes once`, relayTurn(thrown)]),
  ),
  'QA-033 Undo restores pre-fill partial visit': relayUndo,
};

/**
 * An error becomes a failed outcome with its message, so one broken scenario does not keep the
 * others from being reported.
 */
function outcomeOf(scenario: () => Outcome): Outcome {
  try {
    return once(scenario);
  } catch (error) {
    return outcome(false, messageOf(error));
  }
}

const v6537RunGroupARuntime = () =>
  inRun(() => Object.entries(SCENARIOS).map(([name, scenario]) => ({ name, ...outcomeOf(scenario) })));

/**
 * The pattern selects by name: /^/ takes all eight scenarios, /^QA-033/ the four relay turns and
 * the undo.
 */
const scenariosPass = (named: RegExp) => () =>
  each(
    v6537RunGroupARuntime().filter(({ name }) => named.test(name)),
    ({ pass }) => pass,
  );

/**
 * Keys are three darts at the 20, values the points for the visit. A double is worth a single: TDS
 * gives 3 like TSS, and DDS gives 1 like SSS.
 */
const AWARDS = {
  MMM: 0,
  SMM: 0,
  SSM: 0,
  SSS: 1,
  TMM: 1,
  TSM: 1,
  TSS: 3,
  TTM: 3,
  TTS: 4,
  TTT: 5,
  TDM: 1,
  TDS: 3,
  DDS: 1,
};

const awards =
  (table: Record<string, number>): Check =>
  () => {
    // All visits go into one game by one player. The awards in AWARDS add up to 23, well below the
    // goal of 100, so the goal does not cut the table short.
    const match = startGame('practice-20s', 'A1', { options: { accuracyGoal: 100 } });
    return each(Object.entries(table), ([darts, award]) => {
      // The score runs on from visit to visit, so each award is measured as a difference.
      const before = scoreOf(match);
      return nextPlayer(throwAtTwenty(match, darts)) && scoreOf(match) === before + award;
    });
  };

/**
 * Both options must survive the start of the game, and the scorer must still show the button that
 * submits a visit total.
 */
function visitsWithMasterIn(): boolean {
  const match = startGame('x01-501', 'A1 C1', { options: { inMode: 'master', inputMode: 'round' } });
  return match.inMode === 'master' && match.inputMode === 'round' && has('[data-v25-submit]', scorerMarkup(match));
}

const endLabels =
  (game: string): Check =>
  () => {
    const match = startGame(game);
    const label = () => textOf('#target-end', scorerMarkup(match));
    // One turn is read at zero, one and three darts. The match returned by throwAtTargets is
    // truthy, so each label is read after its darts.
    const labels = [label(), ...['S20', 'S19 S18'].map(darts => throwAtTargets(match, darts) && label())];
    return same(labels, ['3 MISSES / NEXT PLAYER', 'FILL MISSES / NEXT PLAYER', 'NEXT PLAYER']);
  };

const fillsMisses =
  (game: string): Check =>
  () => {
    // Both generated misses must belong to A1, who threw the S20, and not to the player whose turn
    // comes next.
    const { events } = targetEngine(throwAtTargets(startGame(game), 'S20 /'));
    return same(
      events.map(({ playerId, miss }) => [playerId, Boolean(miss)]),
      [
        ['A1', false],
        ['A1', true],
        ['A1', true],
      ],
    );
  };

/**
 * Looks for each phrase anywhere in the text, so order and surrounding words are free.
 */
const tells = (match: MatchRecord, selector: string, words: string[]): boolean => {
  const said = textOf(selector, scorerMarkup(match));
  return words.every(word => said.includes(word));
};

/**
 * After 120 the player has 181 left, more than three darts can score, so no bust is possible. One
 * point more leaves 180 and the button must be enabled.
 */
function bustFrom180(): boolean {
  const match = startGame('x01-301', 'A1');
  return same(
    [120, 1].map(total => has('[data-hf-bust]:enabled', scorerMarkup(enterVisits(match, total)))),
    [false, true],
  );
}

function stripOnlyInforms(): boolean {
  const match = startGame('x01-501', 'A1');
  // Checked twice, as placed in the scorer and as the strip's own function returns it; neither may
  // hold an undo or bust control.
  return each([find('.m1-player-region', scorerMarkup(match)), parsed(v25PlayerStripX01(match))], strip => {
    const said = strip.textContent!;
    return said.includes('501') && !said.includes('CHECK / UNDO / NEXT') && !has('#xundo, [data-hf-bust]', strip);
  });
}

/**
 * T20 and S20 are worth 80, but the score must stay 0 until the turn is ended.
 */
function awardWaits(): boolean {
  const match = throwAtTwenty(launchHalfIt(), 'TSM');
  return scoreOf(match) === 0 && nextPlayer(match) && scoreOf(match) === 80;
}

/**
 * Check 06 collects the texts of the submit, undo and back buttons in a Set, so a size of 3 means
 * that no two read alike.
 */
export const turnEnds = group('V6.5.37 Release Stabilization Pass 2', {
  '01 State version remains 11': versionIsCurrent,
  '02 Practice 20s complete rule matrix': awards(AWARDS),
  '03 Double is classified as Single in Practice 20s': awards({ DDS: 1, DDD: 1, DDM: 0 }),
  '04 Double/Master visit-total remains selectable': visitsWithMasterIn,
  '05 Golf result route uses the current completion action contract': golfEnds,
  '06 X01 terminology decorator keeps ENTER/UNDO/BACKSPACE distinct': () =>
    once(x01OnPage).unchanged && new Set(once(x01OnPage).entryLabels).size === 3,
  '07 Cricket Next Player exposes all three miss-fill labels': endLabels('cricket-standard'),
  '08 Cricket miss-fill records an authoritative dart event': fillsMisses('cricket-standard'),
  '09 Practice 20s progress explains round target goal and scoring': () =>
    tells(startGame('practice-20s'), '.twenties-progress', [
      'ROUND',
      'TARGET',
      'GOAL',
      '3 singles = 1',
      'doubles count as singles',
    ]),
  '10 X01 BUST availability is gated by pre-visit remaining score': bustFrom180,
  '11 X01 single-player strip contains information only': stripOnlyInforms,
  '12 Half It clarity labels target visit and total': () =>
    tells(throwAtTwenty(launchHalfIt(), 'T'), '.half-target', ['TARGET 20', 'VISIT 60', 'TOTAL 0']),
  '13 Half It halving remains floor division': blankVisitHalves,
  '14 Mickey Mouse exposes miss-fill turn labels': endLabels('mickey-1'),
  '15 Mickey Mouse auto-fill records authoritative dart events': fillsMisses('mickey-1'),
  '16 Half It defaults to the established zero seed': () => scoreOf(startGame('party-half-it')) === 0,
  '17 Half It defers qualifying score until turn commit': awardWaits,
  '18 Group A runtime contract passes': scenariosPass(/^/),
  '19 QA-028 authoritative target gate owns Cricket and Mickey insertion': blocksFourthDart,
  '20 QA-033 Team Relay uses one explicit commit path': scenariosPass(/^QA-033/),
});

/**
 * Gives the runner of the scenarios under a public name; they are played when runGroupA is called,
 * not when this object is built.
 */
export const VqV6537ReleaseStabilization = {
  release: 'V6.5.37',
  milestone: turnEnds.name,
  stateVersion: STATE_VERSION,
  runGroupA: v6537RunGroupARuntime,
};
