/** The operations behind the scorer's buttons: each enters something, then saves, draws and tells, once. */

import type { Id, MatchRecord, NightRecord } from '../../data/records';
import { commit, holdSaving, play, save } from '../../data/save';
import { dartHit } from '../../domain/darts';
import { mayCorrect, prepareCorrection } from '../../domain/match/taking-back/corrections';
import { activeNight, openMatch } from '../../domain/open-play';
import { isTargetGame, isTeamPlay } from '../../domain/sides/sides';
import { openAgain } from '../../match-end/again/open-again';
import { closeModal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { UNAVAILABLE } from '../../scorers/registry';
import { isMickey, type Target, type TargetEvent, targetEngine, targetsOf } from './engine';
import { creditedDart, cricketDart, dartRefusal, endTurn, enterDart, MISS, takesTurns } from './entry';
import { rewindToDart } from './replay';
import { mickeyChoices, tacticsChoices } from './rules';
import { allocationModal, dartEditModal, tacticsAllocationModal } from './screens/dialogs';
import { m13dIsSharedTargetMatch } from './screens/variants';

type Night = NightRecord | null;

/** True when no dart may be entered now. The shared scorer says by itself that a turn is full. */
function v6537TargetInputBlocked(match: MatchRecord | null | undefined): boolean {
  // A missing engine or another kind of game is not treated as blocked here, so callers must check
  // for the engine themselves, as `refuses` does.
  if (!match?.engine || !isTargetGame(match)) return false;
  const refusal = dartRefusal(match);
  // The message appears just for the match on screen, so a full turn in a match that is not open
  // stays silent.
  if (refusal === 'full' && match === openMatch() && !m13dIsSharedTargetMatch(match)) {
    toast('Three darts recorded · Undo or press NEXT PLAYER', 'bust');
  }
  return refusal !== null;
}

/**
 * The engine is checked first because the other test lets a match without one through.
 */
const refuses = (match: MatchRecord) => !match.engine || v6537TargetInputBlocked(match);

function record(night: Night, match: MatchRecord, facts: Partial<TargetEvent>): TargetEvent {
  const event = play(match, () => enterDart(night, match, facts));
  // Read after the dart is entered, since entering it is what may complete the match. A leg won
  // without the match brings no toast here.
  if (match.status === 'completed') toast(isTeamPlay(match) ? 'TEAM MATCH WON' : 'MATCH WON', 'good');
  return event;
}

/**
 * Returns false when the match takes no dart at all. A treble Bull, an unknown row and a recorded
 * dart all give undefined, so the result does not tell whether a dart was entered.
 */
export function applyCricketDart(
  night: Night,
  match: MatchRecord,
  target: Target | number,
  multiplier: number,
): false | undefined {
  if (refuses(match)) return false;
  // Rows are text, so the number 20 has to become `20` before it is looked up.
  const row = String(target);
  if (row === 'Bull' && Number(multiplier) === 3) toast('There is no treble Bull', 'bust');
  else if (targetsOf(match).includes(row)) record(night, match, cricketDart(row, multiplier));
}

export function targetMiss(night: Night, match: MatchRecord): false | undefined {
  if (refuses(match)) return false;
  record(night, match, MISS);
}

/** With `raw` only the match is changed. */
function applyCreditedDart(
  night: Night,
  match: MatchRecord,
  ring: string,
  number: string | number,
  credit: Target | null = null,
  raw = false,
): TargetEvent | false {
  if (refuses(match)) return false;
  const facts = creditedDart(match, ring, number, credit);
  // Raw entry also skips the toast for a won match, which belongs to `record`.
  return raw ? holdSaving(() => enterDart(night, match, facts)) : record(night, match, facts);
}
export const applyTacticsDart = applyCreditedDart;
export const applyMickeyDart = applyCreditedDart;

/** A dart that could count for two targets waits for the player's choice. */
function enterCreditedDart(night: Night, match: MatchRecord, ring: string, number: string | number) {
  if (refuses(match)) return false;
  const hit = dartHit(ring, number);
  const choices = isMickey(match) ? mickeyChoices(hit.ring, hit.number) : tacticsChoices(match, hit.ring, hit.number);
  // With no choice at all the credit falls back to null, and the dart is still recorded and uses
  // up one of the turn.
  if (choices.length < 2) return applyCreditedDart(night, match, ring, number, choices[0]);
  // Nothing is scored yet: the dart count and the events change when `allocateDart` enters it.
  // Saving keeps the waiting choice with the match.
  targetEngine(match).pendingAllocation = { ring: hit.ring, number: hit.number, choices };
  save();
  return (isMickey(match) ? allocationModal : tacticsAllocationModal)(night, match);
}
export const enterTacticsDart = enterCreditedDart;
export const enterMickeyDart = enterCreditedDart;

export function allocateDart(night: Night, match: MatchRecord, credit: Target): void {
  const engine = targetEngine(match);
  const waiting = engine.pendingAllocation;
  // Cleared before the dart is entered, so that the snapshot taken for that dart holds no waiting
  // choice and a second tap finds nothing to enter.
  engine.pendingAllocation = null;
  closeModal();
  // A target that was not offered closes the dialog but enters no dart.
  if (waiting?.choices.includes(credit)) applyCreditedDart(night, match, waiting.ring, waiting.number, credit);
}

export function cancelAllocation(match: MatchRecord): void {
  targetEngine(match).pendingAllocation = null;
  closeModal();
  save();
}

/** NEXT PLAYER. */
export function endTargetTurn(match: MatchRecord | null | undefined): void {
  // Between legs, on a pause or at the Bull the button does nothing and says nothing; just a
  // missing match or engine is reported.
  if (!match?.engine) toast(UNAVAILABLE, 'bad');
  else if (takesTurns(match)) play(match, () => endTurn(activeNight() ?? null, match));
}

/**
 * Gives undefined for an unknown id or a match without an engine, and both callers then stop
 * without a message.
 */
const dartById = (match: MatchRecord, id: Id) => targetEngine(match)?.events.find(dart => dart.id === id);

/** Offers to change a recorded dart. */
export function editTargetEvent(night: Night, match: MatchRecord, eventId: Id): void {
  const dart = dartById(match, eventId);
  if (dart && mayCorrect(night, match)) dartEditModal(match, dart);
}

/** Takes a dart back, with all that came after it, so that the right one can be entered. */
export function changeTargetEvent(night: Night, match: MatchRecord, eventId: Id): void {
  const dart = dartById(match, eventId);
  // The dart is looked up first, so an unknown id prepares nothing. A refused correction stops
  // here, before anything is rewound.
  if (!dart || !prepareCorrection(night, match)) return;
  rewindToDart(match, dart);
  if (night) openAgain(night, match);
  closeModal();
  // Comes after the rewind and the reopening, so both are saved in one step.
  commit();
  toast('Dart rewound; enter the correction now', 'good');
}
