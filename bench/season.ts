/** Documents to measure with: a new one and a season's of league nights, every match of it played through the real rules. */
import { closeNight } from '../src/competition/night/closing/close';
import { clock, today } from '../src/core/clock';
import { ops } from '../src/core/operations';
import { replaceState, state } from '../src/data/document';
import type { MatchRecord, NightRecord, StateDocument } from '../src/data/records';
import { holdSaving, settle } from '../src/data/save';
import '../src/domain/accent/accent';
import { hfFormat } from '../src/domain/match-format';
import { completeDocument } from '../src/intake/defaults/complete';
import '../src/domain/match/start/start';
import { makeMatch } from '../src/domain/match/record';
import { isGolfStage, stageMatches } from '../src/domain/nights/stages/plans';
import { isX01 } from '../src/domain/sides/sides';
import { findCheckout } from '../src/games/x01/checkout';
import { x01Engine } from '../src/games/x01/engine';
import { enterDart, enterFinish, enterVisit } from '../src/games/x01/entry';
import { DEFAULT_LEAGUE_ID } from '../src/intake/defaults/initial';
import '../src/games/x01/family';
import { FINISH_WORDS, validateVisit } from '../src/games/x01/rules';
import { scorerOf, throwerOf } from '../src/games/x01/turn';
import { aDocument, aNight } from '../src/testing/documents';
import { playMatch, useSeed } from '../src/testing/games/matches';
import { aStage, inGroups, inTeams } from '../src/testing/nights';
import { withoutPage } from '../src/testing/no-page';
import { playGolfStage, takeTurn } from '../src/testing/seasons';
import { useStorage } from '../src/testing/storage';

export const NIGHTS = 40;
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

/** Every night opens with singles, and goes on with one of these pairs of stages. */
const LATER_STAGES = [
  () => [aStage('cricket:1', 'abcd', inTeams('ab', 'cd')), aStage('party-half-it', 'abcd')],
  () => [aStage('301:1', 'abcd', inGroups('ab', 'cd')), aStage('golf', 'abcd', { golfFormat: 'front9' })],
  () => [aStage('701:1', 'abcd', inTeams('ac', 'bd')), aStage('cricket:1', 'cd')],
];

function playNight(number: number): void {
  const plans = [aStage('501:1', 'abc'), ...LATER_STAGES[number % LATER_STAGES.length]!()];
  const night = ops.startNight(today(), plans, { leagueId: DEFAULT_LEAGUE_ID });
  for (const plan of night.stagePlans!) {
    if (isGolfStage(plan)) playGolfStage(night, plan);
    // The final of a group stage joins its matches when the others are over.
    const next = () => stageMatches(night, plan).find(({ status }) => status === 'not-started');
    while (next()) {
      const match = next()!;
      playMatch(night, match, () => (isX01(match) ? throwVisit : takeTurn)(night, match));
      settle();
    }
  }
  closeNight(night);
  if (night.status !== 'complete') throw new Error(`Night ${number} could not be closed.`);
}

/** The running game in which the visit is entered. */
function openGame(document: StateDocument, inputMode: 'round' | 'dart'): void {
  const match = makeMatch('a', 'b', 0, '501', null, 1, null, 'double', { inputMode });
  const night = aNight('game', [match]);
  document.nights.push(night);
  ops.startMatch(night, match);
  if (inputMode === 'round') for (let visit = 0; visit < 6; visit += 1) enterVisit(match, 45);
  Object.assign(document.ui, { page: 'current', playHub: false });
}

function makeDocument(nights: number, inputMode: 'round' | 'dart' = 'round'): string {
  useStorage();
  ops.renderApp = () => {};
  replaceState(aDocument());
  completeDocument();
  let now = Date.UTC(2026, 0, 5);
  clock.now = () => {
    now += 1000;
    return now;
  };
  holdSaving(() => {
    for (let number = 1; number <= nights; number += 1) {
      withoutPage(() => playNight(number));
      now += 7 * DAY;
    }
    openGame(state, inputMode);
  });
  completeDocument();
  settle();
  return JSON.stringify(state);
}

export const documents = () => ({ empty: makeDocument(0), season: makeDocument(NIGHTS) });
/** A season, and a running game that is entered dart by dart. */
export const seasonOfDarts = () => makeDocument(NIGHTS, 'dart');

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
