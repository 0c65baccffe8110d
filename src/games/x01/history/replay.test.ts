import { expect, it } from 'vitest';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { ui653CorrectCurrentThrower } from '../../../domain/match/throwing/current-thrower';
import { hfFormat } from '../../../domain/match-format';
import '../../../domain/match/start/start';
import { isInPlay, isPaused } from '../../../domain/match/lifecycle';
import { vqFinished } from '../../../domain/match/result/placements';
import { refill } from '../../../domain/match/taking-back/undo';
import type { BullDart } from '../../../domain/match/throwing/bull-decider';
import { ui653ApplyIndividualOrder } from '../../../domain/sides/pending-order';
import { createTeamMatchRecord } from '../../../domain/sides/validation';
import { aMatch, aPlayer } from '../../../testing/documents';
import { inNight, playMatch, useSeed } from '../../../testing/games/matches';
import { aSidedMatch } from '../../../testing/games/sides';
import { findCheckout, findScoringRoute } from '../checkout';
import { decideByBull, deciderPending, enterBullDart } from '../decider';
import { type X01Visit, x01Engine } from '../engine';
import { enterBust, enterDart, enterFinish, enterVisit } from '../entry';
import '../family';
import { FINISH_WORDS, validateVisit } from '../rules';
import { scorerOf, throwerOf } from '../turn';
import { rebuildX01FromVisits, rewindToVisit } from './replay';
import { undoX01Action } from './undo';

const random = useSeed(20260201);
const below = (limit: number) => Math.floor(random() * limit);
const oneOf = <T>(choices: readonly T[]): T => choices[below(choices.length)]!;
const chance = (likely: number) => random() < likely;

const MATCHES = 100;
/** How often play is stopped for the checks, besides the end of each match. */
const CHECKED = 0.1;

const RULES = ['straight', 'double', 'master'] as const;
const FORMATS = [
  { mode: 'off' },
  { mode: 'legs', legsToWin: 2 },
  { mode: 'legs', legsToWin: 3 },
  { mode: 'sets', setsToWin: 2, legsPerSetToWin: 1 },
  { mode: 'sets', setsToWin: 2, legsPerSetToWin: 2 },
];
const PEOPLE: PlayerId[] = ['a', 'b', 'c', 'd', 'e', 'f'];

/** A match of any rules that the setup would let through. */
function anyMatch(): MatchRecord {
  const finishAll = chance(0.2);
  const rules = {
    inMode: oneOf(RULES),
    outMode: oneOf(RULES),
    inputMode: oneOf(['dart', 'round'] as const),
    roundLimit: finishAll ? 0 : oneOf([0, 0, 2, 4, 15]),
    matchFormat: hfFormat(finishAll ? {} : oneOf(FORMATS)),
    continueAllPlacements: finishAll,
  };
  const type = oneOf(['101', '170', '301']);
  if (finishAll || chance(0.5)) {
    const playerIds = PEOPLE.slice(0, finishAll ? 3 + below(2) : 1 + below(4));
    return aMatch('match', { type, playerIds, stage: 0, ...rules });
  }
  const first = 1 + below(3);
  const sidePlayerIds = [PEOPLE.slice(0, first), PEOPLE.slice(first, first + 1 + below(3))];
  const players = PEOPLE.map(id => aPlayer(id));
  return { ...createTeamMatchRecord({ type, sidePlayerIds }, { players }), ...rules };
}

function aim(remaining: number): [ring: string, number: string] {
  const route = chance(0.6) ? (findCheckout(remaining) ?? findScoringRoute(remaining)) : null;
  const target = route?.[0] ?? oneOf(['T20', 'T19', 'S20', 'S5', 'D10', 'D16', 'SB', 'DB', 'MISS']);
  return /\d/.test(target) ? [target[0]!, target.slice(1)] : ['S', target];
}

function enterTotal(night: NightRecord, match: MatchRecord): void {
  const remaining = x01Engine(match).remaining[scorerOf(throwerOf(match))]!;
  const total = validateVisit(remaining) && chance(0.4) ? remaining : below(120);
  if (enterVisit(match, total) === 'finish') enterFinish(night, match, FINISH_WORDS[match.outMode], 1 + below(3));
}

/** Whatever could be entered next. */
function act(night: NightRecord, match: MatchRecord): void {
  const { pendingBull, decider, remaining } = x01Engine(match);
  if (pendingBull) decideByBull(night, match, oneOf(match.playerIds));
  else if (decider) enterBullDart(night, match, oneOf<BullDart>(['DB', 'SB', 'MISS']));
  else if (match.inputMode === 'dart') enterDart(night, match, ...aim(remaining[scorerOf(throwerOf(match))]!));
  else if (chance(0.05)) enterBust(match);
  else enterTotal(night, match);
}

/** The scorer was on the wrong player. */
function correctThrower(match: MatchRecord): void {
  const playerId = oneOf(match.playerIds);
  if (!vqFinished(match, playerId)) ui653CorrectCurrentThrower(match, playerId);
}

/** What play has come to, but for what is being typed or thrown. */
function standing(match: MatchRecord) {
  const engine = x01Engine(match);
  const { remaining, opened, phase, legNumber, setNumber, sideLegWins, starterIndex, turnOrder } = engine;
  const { status, winnerId, winnerSideId = null, legWins, setWins, currentSetLegWins } = match;
  return clone({
    score: { remaining, opened, legWins, setWins, currentSetLegWins, sideLegWins, placed: engine.completedOrder ?? [] },
    leg: { phase, legNumber, setNumber, starterIndex, turnOrder },
    result: { status, winnerId, winnerSideId },
    thrower: isInPlay(match) ? throwerOf(match) : null,
    atBull: Boolean(engine.pendingBull || engine.decider),
    legs: match.legs.map(({ visits, ...leg }) => ({ ...leg, completedAt: '', visits: (visits as unknown[]).length })),
    visits: engine.visits.length,
  });
}
type Standing = ReturnType<typeof standing>;

/** Tries something on the match and puts it back. */
function tryOut<T>(match: MatchRecord, work: () => unknown, look: (match: MatchRecord) => T): T {
  const before = clone(match);
  work();
  const result = look(match);
  refill(match, before);
  return result;
}

const visitsOf = (match: MatchRecord) => clone(x01Engine(match).visits);

/** Takes back the last action; replays all visits; changes one of them. */
function check(match: MatchRecord, before: Standing, turns: Standing[]): void {
  expect(tryOut(match, () => undoX01Action(match), standing)).toEqual(before);
  const { visits, currentDarts } = x01Engine(match);
  if (currentDarts.length || !visits.length) return;
  const now = tryOut(match, () => isPaused(match) && ops.hfAdvanceLeg(match), standing);
  const rebuild = () => rebuildX01FromVisits(match, visits);
  expect(tryOut(match, rebuild, standing)).toEqual(now);
  expect(tryOut(match, rebuild, visitsOf)).toEqual(visits);
  const place = below(visits.length);
  expect(tryOut(match, () => rewindToVisit(match, x01Engine(match).visits[place]!), standing)).toEqual(turns[place]);
}

it('gives again what play gave, after every undo, rebuild and edit', () => {
  for (let round = 0; round < MATCHES; round += 1) {
    const match = anyMatch();
    const night = inNight(match);
    state.ui.hfFormat = match.matchFormat;
    const turns: Standing[] = [];
    playMatch(night, match, () => {
      const engine = x01Engine(match);
      const { visits, currentDarts } = engine;
      engine.undoStack = []; // Only the next action is undone; the copies made here stay small.
      if (!currentDarts.length && !deciderPending(match) && chance(0.05)) correctThrower(match);
      const before = standing(match);
      if (!currentDarts.length) turns[visits.length] = before;
      act(night, match);
      if (chance(CHECKED) || match.status === 'completed') check(match, before, turns);
    });
  }
});

it('goes on in a side with whoever followed a corrected thrower', () => {
  const match = aSidedMatch('a b', 'c', { type: '501' });
  ops.startMatch(inNight(match, { mode: 'league' }), match);
  enterVisit(match, 60);
  enterVisit(match, 45);
  ui653CorrectCurrentThrower(match, 'c');
  enterVisit(match, 41);
  const next = throwerOf(match).playerId;
  rebuildX01FromVisits(match, x01Engine(match).visits);
  expect([next, throwerOf(match).playerId]).toEqual(['b', 'b']);
});

it('completes a match at some time, also where its visits have none', () => {
  const match = aMatch('m', { type: '101' });
  ops.startMatch(inNight(match, { mode: 'league' }), match);
  rebuildX01FromVisits(match, [{ id: 'v', playerId: 'a', score: 101, finishSegment: 'DOUBLE' } as X01Visit]);
  expect([match.status, match.completedAt]).toEqual(['completed', match.legs[0]!.completedAt]);
  expect(match.completedAt).toBe(x01Engine(match).visits[0]!.timestamp);
});

it('keeps the order that a leg was played in when another takes its place', () => {
  const match = aMatch('m', { type: '101', playerIds: ['a', 'b', 'c'], matchFormat: hfFormat(FORMATS[1]) });
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  const enter = (total: number) => enterVisit(match, total) === 'finish' && enterFinish(night, match, 'DOUBLE', 2);
  enter(61);
  ui653ApplyIndividualOrder(match, ['c', 'a', 'b']);
  for (const total of [45, 45, 40]) enter(total);
  ops.hfAdvanceLeg(match);
  enter(60);
  const firstOfLegs = () => [match.legs[0]?.starterId, match.playerIds[x01Engine(match).starterIndex!]];
  rebuildX01FromVisits(match, x01Engine(match).visits);
  expect([...firstOfLegs(), throwerOf(match).playerId]).toEqual(['a', 'c', 'a']);

  rewindToVisit(match, x01Engine(match).visits[1]!);
  expect([match.playerIds, match.pendingThrowOrder?.order]).toEqual([
    ['a', 'b', 'c'],
    ['c', 'a', 'b'],
  ]);
  expect([...firstOfLegs(), throwerOf(match).playerId]).toEqual([undefined, 'a', 'b']);
});
