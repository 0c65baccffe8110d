/** A leg is what its darts make of it: replayed in order, they give every mark, point, place and turn again. */

import { nowISO } from '../../core/clock';
import { clone, isRecord, recordsIn } from '../../core/json';
import type { MatchRecord, Tally } from '../../data/records';
import { DARTS_A_TURN } from '../../domain/darts';
import { vqFinishAllEnabled, vqRecordPlacement } from '../../domain/match/result/placements';
import { reopenWonLeg } from '../../domain/match/result/target-finish';
import { restartLeg } from '../../domain/match/taking-back/restart';
import { wholly } from '../../domain/match/taking-back/wholly';
import { throwNext } from '../../domain/match/throwing/current-thrower';
import { replayingOrders } from '../../domain/sides/pending-order';
import { competitorIds, isTeamPlay } from '../../domain/sides/sides';
import { isMickey, marksOn, scorerOf, type TargetEvent, targetEngine, throwerOf, variantOf } from './engine';
import {
  actualDartValue,
  addPoints,
  creditOf,
  cricketMarks,
  cricketTransition,
  scoreEvent,
  setMarks,
  surplus,
} from './rules';
import { finishTargetDart, handOnFrom, passTurn } from './turn';
import { finishersAfter } from './winning';

/** Scores a logged dart for its thrower, who is current, and answers the event that the new log keeps. */
type Form = (match: MatchRecord, dart: TargetEvent) => TargetEvent;

/** Where in the leg the dart stands now. */
function placeOf(match: MatchRecord, dart: TargetEvent): Partial<TargetEvent> {
  const { dartsInTurn, turnNumber } = targetEngine(match);
  return { dartInTurn: dartsInTurn + 1, ...(isTeamPlay(match) && { sideId: scorerOf(match, dart), turnNumber }) };
}

const byRules: Form = (match, { overkill: _overkill, note: _note, ...dart }) => {
  const event: TargetEvent = { ...(dart as TargetEvent), points: 0, pointAwards: {} };
  if (isMickey(match)) Object.assign(event, placeOf(match, event));
  if (!event.miss && event.number) event.actualValue = actualDartValue(event.ring ?? 'S', event.number);
  return scoreEvent(targetEngine(match), match, scorerOf(match, event), event);
};

/** Older darts of two sides name their points, but not who got them. */
function recordedAwards(match: MatchRecord, dart: TargetEvent): Tally {
  if (Object.keys(dart.pointAwards ?? {}).length) return dart.pointAwards!;
  return isTeamPlay(match) && match.scoringMode ? { [scorerOf(match, dart)]: dart.points ?? 0 } : {};
}

const asRecorded: Form = (match, dart) => {
  const [engine, scorer, target] = [targetEngine(match), scorerOf(match, dart), creditOf(match, dart)];
  const event = { points: 0, pointAwards: {}, ...dart, kind: 'dart', ...placeOf(match, dart) };
  if (target) {
    const before = marksOn(engine, scorer, target);
    event.marks ||= variantOf(match) === 'tactics' ? 0 : cricketMarks(dart);
    event.overflow = surplus(before, event.marks);
    setMarks(engine, scorer, target, cricketTransition(before, event.marks).marks);
  }
  if (!dart.miss) addPoints(engine, recordedAwards(match, dart));
  return event;
};

/** Cricket between sides, and Cut-Throat whose every dart tells whom it gave points, keep what was recorded. */
function formOf(match: MatchRecord, log: readonly TargetEvent[]): Form {
  if (isMickey(match)) return byRules;
  const evident = variantOf(match) === 'cutthroat' && log.every(dart => dart.miss || isRecord(dart.pointAwards));
  return isTeamPlay(match) || evident ? asRecorded : byRules;
}

/** Makes a dart's player current. A turn that was left short, by a corrected thrower, is not joined to the next. */
function takeTurn(match: MatchRecord, dart: TargetEvent): void {
  const begins = dart.dartInTurn === 1 || dart.playerId !== throwerOf(match).playerId;
  if (begins) targetEngine(match).dartsInTurn = 0;
  throwNext(match, dart.playerId);
}

/** True when the dart gives a place under Finish All, which ends its turn. */
function placeFinishers(match: MatchRecord, dart: TargetEvent): boolean {
  if (dart.miss || !vqFinishAllEnabled(match)) return false;
  const { activeIndex } = targetEngine(match);
  const goesOn = finishersAfter(match, dart.playerId).map(id => vqRecordPlacement(null, match, id));
  if (goesOn.at(-1)) handOnFrom(match, activeIndex);
  return goesOn.length > 0;
}

function replayDart(match: MatchRecord, dart: TargetEvent, form: Form): void {
  const engine = targetEngine(match);
  takeTurn(match, dart);
  engine.events.push(form(match, dart));
  if (placeFinishers(match, dart)) return;
  finishTargetDart(null, match);
  if (engine.dartsInTurn === DARTS_A_TURN) passTurn(match);
}

/** The only way in which a replay ends a game. */
function completeByPlaces(match: MatchRecord): void {
  const engine = targetEngine(match);
  const { completedOrder = [], events } = engine;
  if (completedOrder.length < match.playerIds.length || !vqFinishAllEnabled(match)) return;
  const completedAt = events.at(-1)?.timestamp ?? nowISO();
  Object.assign(match, { status: 'completed', winnerId: completedOrder[0], completedAt });
  engine.phase = 'match-complete';
}

/** Makes the running leg anew from these darts; a win of it is taken back first. Nothing is saved or drawn. */
export function rebuildTargetFromEvents(
  match: MatchRecord,
  events: readonly object[] = targetEngine(match).events,
): MatchRecord {
  const competitors = competitorIds(match);
  const log = recordsIn<TargetEvent>(clone(events)).filter(dart => competitors.includes(scorerOf(match, dart)));
  const form = formOf(match, log);
  reopenWonLeg(match);
  replayingOrders(match, () => {
    restartLeg(match);
    for (const dart of log) replayDart(match, dart, form);
  });
  completeByPlaces(match);
  return match;
}
export const m13gRebuildCutthroatFromEvents = rebuildTargetFromEvents;

/** Takes back a dart and all that came after it. Its player throws next, and the pad is preset as it was for it. */
export function rewindToDart(match: MatchRecord, dart: TargetEvent): void {
  const { events } = targetEngine(match);
  wholly(match, () => {
    rebuildTargetFromEvents(match, events.slice(0, events.indexOf(dart)));
    takeTurn(match, dart);
    Object.assign(targetEngine(match), { multiplier: dart.multiplier ?? 1, ring: dart.ring ?? 'S' });
  });
}
