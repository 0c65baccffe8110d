/** The operations behind the scorer's buttons: each enters something, then saves, draws and tells, once. */

import { html } from '../../core/markup';
import type { Id, MatchRecord, NightRecord } from '../../data/records';
import { change, holdSaving, play } from '../../data/save';
import { DARTS_A_TURN } from '../../domain/darts';
import { challengeDefinition } from '../../domain/games/challenge-games';
import { mayCorrect, prepareCorrection } from '../../domain/match/taking-back/corrections';
import { atBull } from '../../domain/match/throwing/bull-decider';
import { activeNight } from '../../domain/open-play';
import { isTeamPlay } from '../../domain/sides/sides';
import { askToConfirm } from '../../page/ask';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { type ChallengeDart, challengeEngine, isDart, openDarts, standingOf } from './engine';
import { HALF_IT } from './half-it/tokens';
import { askToRewind, confirmRewind } from './rewind';
import { gameOf, isUnlimited } from './rules';
import { accuracyNumber, goalOf, TWENTIES, v6537TwentyAward } from './rules/races';
import { challengeEventLabel } from './screen/log';
import { completeChallenge, isOver, isStopped, recordDart, recordTurnEnd } from './turn';
import { canClearVisit, rewindToDart, snapshot, undoChallenge } from './undo';

const isTwenties = (match: MatchRecord) => match.challengeGame === TWENTIES;
/**
 * A cancelled match accepts nothing more, just like one that is over.
 */
const isClosed = (match: MatchRecord) => isOver(match) || match.status === 'cancelled';

const finishedText = (match: MatchRecord) =>
  isTeamPlay(match) && !isTwenties(match) ? 'That Team has finished' : 'That player has finished';

/**
 * The order matters: an unfinished Bull decider blocks every dart, a finished thrower comes next,
 * and the count of darts is looked at last. Null means the dart may be entered.
 */
function dartRefusal(match: MatchRecord): string | null {
  const { dartsInTurn } = challengeEngine(match);
  if (atBull(match)) return 'Complete the Bull decider first';
  if (standingOf(match).finished) return finishedText(match);
  if (dartsInTurn < DARTS_A_TURN) return null;
  const byVisit = gameOf(match).closesOnCommit?.(isTeamPlay(match));
  return byVisit ? 'Press NEXT PLAYER to complete the visit' : 'End the turn first';
}

function tellIfComplete(match: MatchRecord): void {
  if (match.status !== 'completed') return;
  toast(isTwenties(match) ? 'PRACTICE COMPLETE' : isTeamPlay(match) ? 'TEAM GAME COMPLETE' : 'GAME COMPLETE', 'good');
}

/** Answers the dart, or nothing when it is refused. A `replay` refuses nothing, and neither saves nor draws. */
export function applyChallengeDart(
  _night: NightRecord | null,
  match: MatchRecord,
  ring: string,
  number: string | number,
  replay = false,
  recorded: Partial<ChallengeDart> | null = null,
): ChallengeDart | undefined {
  // Ahead of the checks on purpose of the replay: a log is entered as it stands, even into a match
  // that would refuse a new dart. The recorded values are handed on to recordDart.
  if (replay) return holdSaving(() => recordDart(match, ring, number, true, recorded));
  if (isClosed(match)) return;
  const refusal = dartRefusal(match);
  if (refusal) return void toast(refusal, 'bust');
  // Snapshot and dart form one step of play. The snapshot has to come first, as UNDO returns to
  // the state it holds.
  const dart = play(match, () => {
    snapshot(match);
    return recordDart(match, ring, number);
  });
  tellIfComplete(match);
  return dart;
}

/** Answers how many misses it took. */
export function v6537FillThreeDartVisit(engine: { dartsInTurn: number }, recordMiss: () => unknown): number {
  // Worked out once before the loop, because recording a miss raises dartsInTurn. With one dart
  // in, two misses follow; reading the count again on each pass would stop after the first. A
  // count above three gives zero.
  const missing = Math.max(0, DARTS_A_TURN - (engine.dartsInTurn || 0));
  for (let filled = 0; filled < missing; filled += 1) recordMiss();
  return missing;
}

/**
 * Fills up the turn and then closes it, with snapshots placed to suit UNDO. A whole commit takes
 * one before anything is entered, so it goes back in a single step. Otherwise each miss and the
 * turn end get their own: one dart thrown means three snapshots, two for misses and one for the
 * close.
 */
function fillAndClose(match: MatchRecord): void {
  const whole = isTeamPlay(match) || gameOf(match).undoesWholeCommit;
  if (whole) snapshot(match);
  // A Killer who has taken his own last life throws no more.
  if (!standingOf(match).finished) {
    v6537FillThreeDartVisit(challengeEngine(match), () => {
      if (!whole) snapshot(match);
      recordDart(match, 'S', 'MISS');
    });
  }
  if (!whole) snapshot(match);
  recordTurnEnd(match);
}

/** Counts the darts not thrown as misses and closes the turn; false when there is none to close. */
export function commitTurn(match: MatchRecord | undefined): boolean {
  if (!match?.engine || isClosed(match) || isStopped(match)) return false;
  // A finished thrower with darts in still has a turn to close; with none in there is nothing to
  // end.
  if (standingOf(match).finished && !challengeEngine(match).dartsInTurn) {
    toast(finishedText(match), 'bust');
    return false;
  }
  play(match, () => fillAndClose(match));
  // Single players in games other than 20s get no completion message from closing a turn.
  if (isTeamPlay(match) || isTwenties(match)) tellIfComplete(match);
  return true;
}

/**
 * The score does not yet hold the open visit, so the award for its darts is added before comparing
 * with the goal.
 */
const reachesGoal = (match: MatchRecord) =>
  standingOf(match).score + v6537TwentyAward(openDarts(match), accuracyNumber(match)) >= goalOf(match);

/** NEXT PLAYER. The visit that finishes 20s asks first. */
export function endChallengeTurnAction(match: MatchRecord | undefined): boolean {
  // Anything but a visit that would finish 20s is closed directly. The false after the dialog says
  // that no turn has been closed; the finishing button carries its own mark for that.
  if (!match?.engine || !isTwenties(match) || isStopped(match) || !reachesGoal(match)) return commitTurn(match);
  modal(html`
    <h2>FINISH PRACTICE?</h2>
    <p>Complete this three-dart visit and finish Practice 20s?</p>
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="primary" data-twenties-finish>FINISH PRACTICE</button>
    </div>`);
  return false;
}

/**
 * Sides need a game measured in rounds as well as no limit; single players need only the latter.
 */
export const offersFinish = (match: MatchRecord): boolean =>
  isUnlimited(match) && (!isTeamPlay(match) || challengeDefinition(match.challengeGame)?.length === 'rounds');

/** FINISH GAME: ends a game without a limit by the scores as they stand. */
export function finishByScores(match: MatchRecord): void {
  if (!offersFinish(match) || isClosed(match) || isStopped(match)) return;
  if (challengeEngine(match).dartsInTurn > 0) toast('End the current turn first', 'bust');
  else if (askToConfirm('Finish this unlimited game using the current scores?')) {
    change(() => {
      // Taken before completing, so that the finish can be taken back to the scores as they stood.
      snapshot(match);
      completeChallenge(match);
    });
  }
}

export function undoLastEntry(night: NightRecord | null, match: MatchRecord): void {
  // The stack is looked at first, so with nothing to undo no correction is prepared.
  if (match.engine?.undoStack.length && prepareCorrection(night, match)) change(() => undoChallenge(match));
}

/** CLEAR ALL: takes back every dart of the open visit. Without `render` only the match is changed. */
export function m22ClearCurrentHalfItVisit(match: MatchRecord | undefined, render = true): boolean {
  if (match?.challengeGame !== HALF_IT || !match.engine || !canClearVisit(match)) return false;
  if (!prepareCorrection(activeNight() ?? null, match)) return false;
  const clear = () => {
    // The number of undos is fixed at the start, since each undo changes the engine. It relies on
    // the snapshot that applyChallengeDart takes for each dart: two open darts need two undos.
    for (let darts = challengeEngine(match).dartsInTurn; darts > 0; darts -= 1) undoChallenge(match);
  };
  if (render) {
    change(clear);
    toast('Current Half-It visit cleared', 'good');
  } else clear();
  return true;
}

const dartById = (match: MatchRecord, id: Id) =>
  challengeEngine(match)
    .events.filter(isDart)
    .find(dart => dart.id === id);

/** Offers to correct a recorded dart. */
export function editChallengeEvent(night: NightRecord | null, match: MatchRecord, id: Id): void {
  const dart = dartById(match, id);
  // Permission is only asked here. The change waits for the dialog's button, and rewindChallenge
  // then prepares the correction itself.
  if (!dart || !mayCorrect(night, match)) return;
  const { events } = challengeEngine(match);
  askToRewind({
    title: 'Correct recorded dart',
    playerId: dart.playerId,
    label: challengeEventLabel(dart),
    warning: 'Dependent scores will be rewound',
    later: events.length - 1 - events.indexOf(dart),
    advice: 'Re-enter the corrected dart from the live scorer.',
    marks: html`data-challenge-rewind="${id}"`,
  });
}

export function rewindChallenge(night: NightRecord | null, match: MatchRecord, id: Id): void {
  // Looked up again by id, as the dart may have gone since the dialog was opened; then nothing
  // happens.
  const dart = dartById(match, id);
  if (dart) confirmRewind(night, match, () => rewindToDart(match, dart));
}
