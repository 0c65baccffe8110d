/*
 * Starts matches through ops.startMatch and checks what that leaves on the match, the night and
 * the interface state. It covers a first start, a restart after a discarded attempt, a resumed
 * match, the announced events, refusals, and the number of saves and draws. The X01 family is
 * imported only for its side effects, and the tests use its matches throughout.
 */
import { beforeEach, expect, it } from 'vitest';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { Vq } from '../../../core/root';
import { state } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { enterVisit } from '../../../games/x01/entry';
import '../../../games/x01/family';
import { throwerOf } from '../../../games/x01/turn';
import { aMatch, aTeamMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { useStorage } from '../../../testing/storage';
import { hfFormat } from '../../match-format';
import { unstartMatch } from '../taking-back/restart';
import { startSteps } from './start';

const events = Vq.Events as { on(topic: string, handler: () => void): () => void };
/**
 * A copy of the original steps, taken before a test replaces any of them; it is written back into
 * the same object before each test, so a refusing step cannot leak into the next one.
 */
const steps = { ...startSteps };
beforeEach(() => Object.assign(startSteps, steps));

// The setup names b as the chosen starter, yet a starts: a casual match takes its throwing order
// from its players and is then started in that order. Only the format comes from the setup, and
// with sets the match's bestOf stays 1.
it('gives a casual match the format and the order of the setup', () => {
  const match = aMatch('m', { bestOf: 1 });
  const night = inNight(match);
  Object.assign(state.ui, {
    hfFormat: { mode: 'sets', setsToWin: 2, legsPerSetToWin: 3 },
    hfStarterMode: 'chosen',
    hfStarterPlayerId: 'b',
  });
  ops.startMatch(night, match);
  expect(match).toMatchObject({
    status: 'in-progress',
    bestOf: 1,
    matchFormat: { mode: 'sets', setsToWin: 2, legsPerSetToWin: 3 },
    startPolicy: 'ordered',
    startingPlayerId: 'a',
    throwOrder: ['a', 'b'],
    engine: { activeIndex: 0, phase: 'active', legNumber: 1 },
    setWins: { a: 0, b: 0 },
  });
  expect(night.currentMatchId).toBe('m');
  expect(state).toMatchObject({ currentNightId: 'night', ui: { nightMatchId: 'm', currentKind: 'casual' } });
});

// The setup is switched to another format between the two starts. Three legs to win means at most
// five legs, hence bestOf 5, and both values must survive the second start.
it('starts a discarded attempt again in its own format, not in that of a later setup', () => {
  const match = aMatch('m');
  const night = inNight(match);
  state.ui.hfFormat = hfFormat({ mode: 'legs', legsToWin: 3 });
  ops.startMatch(night, match);
  state.ui.hfFormat = hfFormat({ mode: 'off' });
  unstartMatch(match);
  ops.startMatch(night, match);
  expect(match).toMatchObject({ status: 'in-progress', bestOf: 5, matchFormat: { mode: 'legs', legsToWin: 3 } });
});

// A league match keeps its own start policy, unlike a casual one, which is always set to ordered.
// Player b stands at index 1 of the order, and without a named starter index 0 begins.
it.each([
  ['chosen', 'b', 1],
  ['default', null, 0],
] as const)('lets the %s player of a league match start', (startPolicy, startingPlayerId, starterIndex) => {
  const match = aMatch('m', { startPolicy, startingPlayerId });
  ops.startMatch(inNight(match, { mode: 'league' }), match);
  expect(match).toMatchObject({ engine: { activeIndex: starterIndex, starterIndex }, startPolicy });
});

it.each([
  ['players', aMatch('m')],
  ['two sides', aTeamMatch('m')],
])('takes a match of %s up again where it was left', (_name, match) => {
  const night = inNight(match);
  ops.startMatch(night, match);
  enterVisit(match, 60);
  // The copy is taken after a visit of 60, so a second start that made a new engine or reset the
  // score would show up as a difference.
  const [left, thrower] = [clone(match), throwerOf(match)];
  // Cleared so that the check proves the second start selects the match again, even though nothing
  // in the match itself changes.
  state.ui.nightMatchId = null;
  ops.startMatch(night, match);
  expect([match, throwerOf(match), state.ui.nightMatchId]).toEqual([left, thrower, 'm']);
});

// The second start finds the match already running, so it is not created again, but starting and
// started are still sent. The slice drops the six characters of "match:".
it('announces a new match once, and every start', () => {
  const heard: string[] = [];
  const off = ['match:created', 'match:starting', 'match:started'].map(topic =>
    events.on(topic, () => heard.push(topic.slice(6))),
  );
  const match = aMatch('m');
  const night = inNight(match);
  ops.startMatch(night, match);
  ops.startMatch(night, match);
  for (const stop of off) stop();
  expect(heard).toEqual(['created', 'starting', 'started', 'starting', 'started']);
});

const REFUSED = new Error('Resume this night before starting a match.');
// The last column is what the caller gets: false where the start is quietly declined, or the
// message of the error where it throws. Killer throws because no engine owner serves it.
it.each<[string, (night: NightRecord, match: MatchRecord) => void, false | string]>([
  ['it was cancelled', (_night, match) => Object.assign(match, { status: 'cancelled' }), false],
  ['a step declines', () => Object.assign(startSteps, { venueRoute: () => false }), false],
  [
    'a step refuses',
    () =>
      Object.assign(startSteps, {
        nightPause: () => {
          throw REFUSED;
        },
      }),
    REFUSED.message,
  ],
  [
    'nobody scores its game',
    (_night, match) => Object.assign(match, { type: 'party-killer' }),
    'Killer cannot be scored here yet.',
  ],
  [
    'it cannot be stored',
    () => Object.assign(useStorage(), { failsFrom: 1 }),
    'The storage of this device is full, so the game was not started.',
  ],
])('leaves a match as it was when %s', (_name, prepare, answer) => {
  const match = aMatch('m');
  const night = inNight(match);
  prepare(night, match);
  // Read after the preparation, since the cancelled case changes the status itself and that
  // changed status is the one to be kept.
  const { status } = match;
  let answered: unknown;
  try {
    answered = ops.startMatch(night, match);
  } catch (error) {
    answered = (error as Error).message;
  }
  // Engine, start time and selected match must all still be null. This matters most when storage
  // fails, because the start must then leave no trace of a half-started game.
  expect([answered, match.status, match.engine, match.startedAt, state.ui.nightMatchId]).toEqual([
    answer,
    status,
    null,
    null,
    null,
  ]);
});

// Each start touches the match, the night and the interface state, yet these changes must reach
// storage in one write and the screen in one draw.
it('makes one save and one draw of a start', () => {
  const match = aMatch('m', { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) });
  const night = inNight(match);
  const storage = useStorage();
  let draws = 0;
  ops.renderApp = () => {
    draws += 1;
  };
  ops.startMatch(night, match);
  expect([storage.writes, draws]).toEqual([1, 1]);
});
