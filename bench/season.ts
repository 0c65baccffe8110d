/** Documents to measure with: a new one and a season's, every match of it played through the real rules. */
import { clock } from '../src/core/clock';
import { ops } from '../src/core/operations';
import { replaceState, state } from '../src/data/document';
import type { MatchRecord, NightRecord, StateDocument } from '../src/data/records';
import { holdSaving, settle } from '../src/data/save';
import '../src/domain/accent';
import { completeDocument } from '../src/document/complete';
import { hfFormat } from '../src/domain/match-format';
import '../src/domain/match/start';
import { makeMatch } from '../src/domain/match/record';
import { upgradeNightStages } from '../src/domain/nights/stage-plans';
import { findCheckout } from '../src/games/x01/checkout';
import { x01Engine } from '../src/games/x01/engine';
import { enterDart, enterFinish, enterVisit } from '../src/games/x01/entry';
import '../src/games/x01/family';
import { FINISH_WORDS, validateVisit } from '../src/games/x01/rules';
import { scorerOf, throwerOf } from '../src/games/x01/turn';
import { aDocument, aNight } from '../src/testing/documents';
import { playMatch, useSeed } from '../src/testing/matches';
import { useStorage } from '../src/testing/storage';

export const NIGHTS = 40;
const PLAYERS = ['a', 'b', 'c', 'd'];
const DAY = 24 * 60 * 60 * 1000;

const random = useSeed(40);
const below = (limit: number) => Math.floor(random() * limit);

/** What a fair club player scores with three darts. */
const usualTotal = () => [26, 41, 45, 45, 57, 60, 60, 81, 85, 100, 140][below(11)]!;

export function throwVisit(night: NightRecord, match: MatchRecord): void {
  const remaining = x01Engine(match).remaining[scorerOf(throwerOf(match))]!;
  const total = remaining <= 100 && validateVisit(remaining) && random() < 0.3 ? remaining : usualTotal();
  if (enterVisit(match, total) === 'finish') enterFinish(night, match, FINISH_WORDS[match.outMode], 1 + below(3));
}

function throwDart(night: NightRecord, match: MatchRecord): void {
  const remaining = x01Engine(match).remaining[scorerOf(throwerOf(match))]!;
  const target = (random() < 0.5 && findCheckout(remaining)?.[0]) || ['T20', 'S20', 'S5', 'S1'][below(4)]!;
  const [ring, number] = /\d/.test(target) ? [target[0]!, target.slice(1)] : ['S', target];
  enterDart(night, match, ring, number);
}

const pairs = PLAYERS.flatMap((a, index) => PLAYERS.slice(index + 1).map(b => [a, b] as const));

function playNight(document: StateDocument, number: number): void {
  const matches = pairs.map(([a, b], index) => makeMatch(a, b, 1, '501', null, index + 1));
  const night = aNight(`night_${number}`, matches, { mode: 'league', nightType: 'league', countsForSeason: true });
  document.nights.push(night);
  for (const match of matches) playMatch(night, match, () => throwVisit(night, match));
  Object.assign(upgradeNightStages(night, []), { status: 'complete', completedAt: matches.at(-1)!.completedAt });
}

/** The running game in which the visit is entered. */
function openGame(document: StateDocument): void {
  const match = makeMatch('a', 'b', 0, '501', null, 1);
  const night = aNight('game', [match]);
  document.nights.push(night);
  ops.startMatch(night, match);
  for (let visit = 0; visit < 6; visit += 1) enterVisit(match, 45);
  Object.assign(document.ui, { page: 'current', playHub: false });
}

function makeDocument(nights: number): string {
  useStorage();
  ops.renderApp = () => {};
  replaceState(aDocument());
  let now = Date.UTC(2026, 0, 5);
  clock.now = () => {
    now += 1000;
    return now;
  };
  holdSaving(() => {
    for (let number = 1; number <= nights; number += 1) {
      playNight(state, number);
      now += 7 * DAY;
    }
    openGame(state);
  });
  completeDocument();
  settle();
  return JSON.stringify(state);
}

export const documents = () => ({ empty: makeDocument(0), season: makeDocument(NIGHTS) });

/** The document of a league that has played so many seasons, each of about the given number of characters. */
export function seasons(count: number, characters: number): string {
  const night = (makeDocument(NIGHTS).length - makeDocument(0).length) / NIGHTS;
  return makeDocument(Math.round((count * characters) / night));
}

/** How much a finished best-of-three takes. */
export function matchSizes(): { visits: number; darts: number } {
  const sizeOf = (inputMode: 'round' | 'dart') => {
    makeDocument(0);
    const format = { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }), inputMode };
    const match = makeMatch('a', 'b', 1, '501', null, 1, 3, 'double', format);
    const night = aNight('one', [match], { mode: 'league' });
    const turn = inputMode === 'dart' ? throwDart : throwVisit;
    holdSaving(() => playMatch(night, match, () => turn(night, match)));
    return JSON.stringify(match).length;
  };
  return { visits: sizeOf('round'), darts: sizeOf('dart') };
}

/** The most that the document takes while the fourth leg of a 501 is thrown dart by dart. */
export function runningMatchSize(): number {
  makeDocument(0);
  const format = { matchFormat: hfFormat({ mode: 'legs', legsToWin: 4 }), inputMode: 'dart' };
  const match = makeMatch('a', 'b', 1, '501', null, 1, 7, 'double', format);
  const night = aNight('one', [match], { mode: 'league' });
  state.nights = [night];
  let most = 0;
  const turn = () => {
    throwDart(night, match);
    if (x01Engine(match).legNumber === 4) most = Math.max(most, JSON.stringify(state).length);
  };
  holdSaving(() => playMatch(night, match, turn));
  return most;
}
