/** The operations behind the scorer's buttons: each enters something, then saves, draws and tells, once. */
import { ops } from '../../core/operations';
import type { Id, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { commit, commitPlay } from '../../data/save';
import { mayCorrect, prepareCorrection } from '../../domain/match/taking-back/corrections';
import type { BullDart, DeciderEvent } from '../../domain/match/throwing/bull-decider';
import type { Cue } from '../../domain/match/throwing/cues';
import { activeNight } from '../../domain/open-play';
import { isX01, t641IsTeamX01 } from '../../domain/sides/sides';
import { openAgain } from '../../match-end/again/open-again';
import { closeModal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { decideByBull, deciderPending, enterBullDart } from './decider';
import { type X01Dart, type X01Visit, x01Engine } from './engine';
import {
  dartRefusal,
  enterBust,
  enterDart,
  enterFinish,
  enterVisit,
  type Refusal,
  visitRefusal,
  x01HistoryReady,
} from './entry';
import { rewindToVisit } from './history/replay';
import { undoX01Action } from './history/undo';
import { finishModal, visitEditModal } from './screens/dialogs';

const DAMAGED = 'Saved X01 leg history is damaged. Exit the game and export a backup before repairing it.';
const DECIDER_FIRST = 'Complete the Team Bull decider first';
const INVALID_VISIT = 'Invalid Team X01 visit';
const INVALID_DART = 'That dart cannot be entered now';

type Entry = 'visit' | 'dart';
/** What a refused entry is told; where no button leads, nothing. */
const REFUSALS: Record<'players' | 'sides', Record<Entry, Partial<Record<Refusal, string>>>> = {
  players: {
    visit: { impossible: 'Invalid or impossible visit' },
    dart: { full: 'Three darts already entered' },
  },
  sides: {
    visit: { decider: DECIDER_FIRST, closed: INVALID_VISIT, impossible: INVALID_VISIT },
    dart: { decider: DECIDER_FIRST, closed: INVALID_DART, full: INVALID_DART },
  },
};

function refuse(match: MatchRecord, entry: Entry, refusal: Refusal): false {
  const messages = REFUSALS[t641IsTeamX01(match) ? 'sides' : 'players'][entry];
  const message = refusal === 'damaged' ? DAMAGED : messages[refusal];
  if (message) toast(message, 'bust');
  return false;
}

export function cueOf({ bust, checkout = 0, pointsScored }: Partial<X01Visit> & Pick<X01Visit, 'pointsScored'>): Cue {
  if (bust) return 'bust';
  if (checkout > 60) return 'checkout';
  if (pointsScored === 180) return '180';
  return pointsScored >= 140 ? '140' : pointsScored >= 100 ? '100' : 'input';
}

/** Plays the tone that a visit deserves. */
const hfVisitCue = (visit: X01Visit): boolean => ops.hfCue(cueOf(visit));

/** Stores, draws and tells of what has been entered. */
function show(match: MatchRecord, visit: X01Visit, onBust = 'BUST'): void {
  commitPlay(match);
  const team = t641IsTeamX01(match);
  if (visit.checkout) {
    if (team) toast(`${match.status === 'completed' ? 'MATCH' : 'LEG'} WON`, 'good');
  } else if (deciderPending(match)) {
    toast(`Round limit reached · ${team ? 'Team Bull decider' : 'throw for Bull'}`, 'good');
  } else if (visit.bust) toast(onBust, 'bust');
  hfVisitCue(visit);
}

/** Enters a visit total. One that checks out asks for the number of its darts first. */
export function submitX01(_night: NightRecord | null, match: MatchRecord, total: number): X01Visit | 'finish' | false {
  const refusal = visitRefusal(match, total);
  if (refusal) return refuse(match, 'visit', refusal);
  const visit = enterVisit(match, total);
  if (visit === 'finish') {
    try {
      commitPlay(match);
    } finally {
      // The question stands, too, when the storage fails and is tried again.
      finishModal(match);
    }
  } else show(match, visit);
  return visit;
}

/** The BUST button: the typed total, or none, counts as a bust visit. */
export function hfBustVisit(match: MatchRecord): boolean {
  if (!isX01(match) || match.inputMode === 'dart') return false;
  const refusal = visitRefusal(match, 0);
  if (refusal) return refuse(match, 'visit', refusal);
  const visit = enterBust(match);
  show(match, visit, `BUST · score restored to ${visit.remainingAfter}`);
  return true;
}

export function enterX01Dart(
  night: NightRecord | null,
  match: MatchRecord,
  ring: string,
  number: string | number,
): X01Dart | X01Visit | false {
  const refusal = dartRefusal(match);
  if (refusal) return refuse(match, 'dart', refusal);
  const entered = enterDart(night, match, ring, number);
  if ('dartNumber' in entered) {
    commitPlay(match);
    ops.hfCue('input');
  } else show(match, entered);
  return entered;
}

/** Wins the leg with the total that waits, thrown with so many darts. */
export function confirmX01Finish(
  night: NightRecord | null,
  match: MatchRecord,
  segment: string,
  darts: number,
): X01Visit | false {
  if (!x01HistoryReady(match)) return refuse(match, 'visit', 'damaged');
  closeModal();
  const visit = enterFinish(night, match, segment, darts);
  if (visit) show(match, visit);
  return visit;
}

export function cancelFinish(match: MatchRecord): void {
  x01Engine(match).pendingFinish = null;
  closeModal();
  commit();
}

/** Gives a leg whose rounds are used up to the player who was nearest to the Bull. */
export function awardX01BullDecider(night: NightRecord | null, match: MatchRecord, winner: PlayerId): void {
  if (!decideByBull(night, match, winner)) return;
  commit();
  toast(`${match.status === 'completed' ? 'MATCH' : 'LEG'} WON · BULL DECIDER`, 'good');
}

/** One dart of the two sides' decider. */
export function t641BullEvent(match: MatchRecord, kind: BullDart): DeciderEvent | false {
  const night = activeNight();
  const dart = enterBullDart(night?.matches.includes(match) ? night : null, match, kind);
  if (!dart) return false;
  commit();
  if (match.status === 'completed') toast('BULL DECIDER COMPLETE', 'good');
  return dart;
}

export function undoDeciderDart(match: MatchRecord): void {
  if (!undoX01Action(match)) return;
  commit();
  toast('Decider dart undone', 'good');
}

/** Offers to change a recorded visit. */
export function editX01Visit(night: NightRecord | null, match: MatchRecord, visitId: Id): void {
  const visit = x01Engine(match).visits.find(recorded => recorded.id === visitId);
  if (!visit) return;
  if (!x01HistoryReady(match)) refuse(match, 'visit', 'damaged');
  else if (mayCorrect(night, match)) visitEditModal(match, visit);
}

/** Takes a visit back, with all that came after it, and puts into the keypad again what would be typed for it. */
export function changeX01Visit(night: NightRecord | null, match: MatchRecord, visitId: Id): void {
  const visit = x01Engine(match).visits.find(recorded => recorded.id === visitId);
  if (!visit || !prepareCorrection(night, match)) return;
  rewindToVisit(match, visit);
  const input = String(match.entryMode === 'remaining' ? visit.remainingAfter : visit.score);
  Object.assign(x01Engine(match), { input, inputPutBack: true });
  if (night) openAgain(night, match);
  closeModal();
  commit();
  toast('Entry ready to correct; later dependent visits were removed', 'good');
}
