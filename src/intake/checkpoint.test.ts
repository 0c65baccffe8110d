/*
 * Checks the recovery note through its whole life: written from the running match, read back after
 * a simulated restart, offered in a prompt, and removed or replaced when it no longer holds. Most
 * tests start a match with playing, call persistCheckpoint and look at what readCheckpoint
 * returns. Tests of the prompt go on to setAside, openCheckpoint and showRecoveryPrompt, in that
 * order, and read the markup given to the mocked modal.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clock, nowISO } from '../core/clock';
import { setAside } from '../core/memory';
import { ops } from '../core/operations';
import { store } from '../core/storage';
import { state } from '../data/document';
import type { MatchRecord, StateDocument } from '../data/records';
import '../competition/tournament-play';
import '../domain/match/start/start';
import type { VenueMatch } from '../domain/nights/shared-night';
import { leavePlay } from '../domain/open-play';
import { x01Engine } from '../games/x01/engine';
import { enterVisit } from '../games/x01/entry';
import '../games/x01/family';
import { modal } from '../page/dialog';
import { aMatch, aNight, aTeamMatch, aTournament } from '../testing/documents';
import { inNight } from '../testing/games/matches';
import { textOf } from '../testing/markup';
import { aLeagueNight, aStage } from '../testing/nights';
import { type FakeStorage, useStorage } from '../testing/storage';
import { aVenueDevice, claimedBy, hear, offered, take } from '../testing/venue';
import {
  activeInProgress,
  checkpointSummary,
  lastCheckpointAt,
  persistCheckpoint,
  playsAnother,
  readCheckpoint,
  takeOverCheckpoint,
} from './checkpoint';
import { openCheckpoint, showRecoveryPrompt } from './recovery-prompt';

vi.mock('../page/dialog');
vi.mock('../page/toast');
vi.mock('./save-chip');

/**
 * Repeats the private key of checkpoint.ts, so that tests can plant or damage a note directly; the
 * two must stay equal.
 */
const KEY = 'vq.recovery-checkpoint.v1';
let storage: FakeStorage;
beforeEach(() => {
  storage = useStorage();
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Starts the match in a night and enters one visit of 60, which takes the first player or side
 * from 501 to 441. It also replaces the shared `storage`, so a test must reach for that variable
 * only after this call.
 */
function playing(match: MatchRecord): MatchRecord {
  const night = inNight(match);
  storage = useStorage();
  ops.startMatch(night, match);
  enterVisit(match, 60);
  return match;
}

it.each<[string, MatchRecord, string]>([
  ['players', aMatch('m'), 'a 441 · b 501'],
  ['two sides', aTeamMatch('m'), 'a & b 441 · c 501'],
])('notes what is left: %s', (_name, match, score) => {
  playing(match);
  persistCheckpoint();
  expect(readCheckpoint()).toMatchObject({
    nightId: 'night',
    matchId: 'm',
    mode: 'casual',
    game: '501 X01',
    leg: 1,
    score,
  });
});

it('knows when it was written, and the question when the match was last scored', () => {
  const match = playing(aMatch('m'));
  const { timestamp } = x01Engine(match).visits[0]!;
  // An hour passes between the visit and the save, so the note's own time and the time of the last
  // score cannot be confused.
  clock.now = () => Date.parse(timestamp) + 3_600_000;
  persistCheckpoint();
  expect(readCheckpoint()?.savedAt).toBe(nowISO());
  leavePlay({ page: 'home' });
  // Clears what modules registered through onSetAside, such as lastCheckpointAt, as a restart
  // would, while the stored note stays. The function it returns restores those values.
  const putBack = setAside();
  vi.mocked(modal).mockClear();
  openCheckpoint();
  showRecoveryPrompt();
  putBack();
  expect(String(vi.mocked(modal).mock.calls[0]![0])).toContain(`Saved ${new Date(timestamp).toLocaleString()}<`);
});

it('notes the legs of other games, for a side as a whole', () => {
  const match = { ...aTeamMatch('m'), type: 'cricket', status: 'in-progress' as const };
  // Only the second side has an entry, so the first must come out as 0 rather than as a blank.
  match.legWins = { [match.sides![1]!.id]: 2 };
  expect(checkpointSummary({ night: inNight(match), match })?.score).toBe('a & b 0 · c 2');
});

it('notes the open match, else the one started last, and none of a tournament', () => {
  // With 'none', 'late' and 'early' in that order, neither the first nor the last in the list is
  // the right answer. A missing start time counts as '', which sorts before every date.
  const running = (id: string, startedAt: string | null) => aMatch(id, { status: 'in-progress', startedAt });
  inNight(aMatch('done', { status: 'completed' }));
  const cup = aTournament('cup', [running('t', '2026-09-09')]);
  Object.assign(state, { tournaments: [cup] });
  expect(activeInProgress()).toBeUndefined();
  state.nights.push(
    aNight('x', [running('none', null), running('late', '2026-02-02'), running('early', '2026-01-01')]),
  );
  expect(activeInProgress()?.match.id).toBe('late');
  // Being open outweighs the start time, so the earlier match now wins.
  state.ui.nightMatchId = 'early';
  expect(activeInProgress()?.match.id).toBe('early');
});

// The boolean is the expected answer of playsAnother. Home and the Play hub give false even with a
// current Golf game, because what counts is the screen, not what is merely still running.
it.each<[string, boolean, Partial<StateDocument>, Partial<StateDocument['ui']>]>([
  ['itself', false, {}, { nightMatchId: 'saved' }],
  ['Home', false, { currentGolfId: 'g' }, { page: 'home', currentKind: 'golf' }],
  ['the Play hub', false, { currentGolfId: 'g' }, { playHub: true, currentKind: 'golf' }],
  ['a Golf game', true, { currentGolfId: 'g' }, { currentKind: 'golf' }],
  ['another match', true, { currentNightId: 'other' }, { nightMatchId: 'open' }],
  ['the page of a tournament', true, {}, { page: 'tournament-detail' }],
  ['the page of another night', true, { currentNightId: 'other' }, {}],
  ['a tournament', true, {}, { nightMatchId: 't', currentKind: 'tournament' }],
])('is offered unless something else is on screen: %s', (_name, another, current, ui) => {
  const saved = playing(aMatch('saved'));
  const cup = aTournament('cup', [aMatch('t', { status: 'in-progress' })]);
  state.nights.push(aNight('other', [aMatch('open', { status: 'in-progress' })]));
  Object.assign(state, { tournaments: [cup], golfGames: [{ id: 'g', status: 'active' }], ...current });
  // Present in every row, so a leftover context alone must not count as a tournament on screen:
  // the row 'itself' still expects false.
  const competitionContext = {
    contextType: 'tournament',
    tournamentId: 'cup',
    tournamentStageId: 'cup-stage',
    competitionMatchId: 't',
  };
  // The row's own values are spread last, so they win over these neutral ones.
  Object.assign(state.ui, { page: 'current', playHub: false, nightMatchId: null, competitionContext, ...ui });
  expect(playsAnother(saved)).toBe(another);
});

it.each<[string, Partial<VenueMatch>[], boolean]>([
  ['that is still to be scored here', [{}], true],
  ['that the host has finished', [{ status: 'completed' }], false],
  ['that is long over', [], false],
])('a board is asked after a restart whether it goes on with a match %s', (_what, listed, asked) => {
  aVenueDevice('host');
  aLeagueNight([aStage('501', 'ab')]);
  const [match] = offered();
  aVenueDevice('board');
  vi.stubGlobal('VqM22Sync', { canInitializeClaim: () => true });
  take('board', match!);
  leavePlay({ page: 'home' });
  persistCheckpoint();
  // Kept as raw text, because the next persistCheckpoint may remove the note from storage.
  const note = store.getItem(KEY)!;
  hear(
    'board',
    listed.map(change => ({ ...claimedBy('board', match!, 4), ...change })),
  );
  persistCheckpoint();
  // When the host no longer waits for the match, activeInProgress finds nothing and the save
  // removes the note.
  expect(readCheckpoint() !== null).toBe(asked);

  // An older version has left its note.
  store.setItem(KEY, note);
  const putBack = setAside();
  vi.mocked(modal).mockClear();
  openCheckpoint();
  showRecoveryPrompt();
  putBack();
  // One call if the board should be asked, none otherwise, even though the old note is back in
  // storage.
  expect(modal).toHaveBeenCalledTimes(Number(asked));
});

it.each<[string, MatchRecord, string]>([
  ['as the note names them', aMatch('m'), 'Ann vs Ben'],
  ['partners together', aTeamMatch('m'), 'a & b vs c'],
])('is offered with its players, %s', (_how, match, players) => {
  playing(match);
  persistCheckpoint();
  // These names differ from the match's own to show where the prompt takes them from: the first
  // row expects them from the note, the second expects the sides of the match in spite of it.
  store.setItem(KEY, JSON.stringify({ ...readCheckpoint(), players: ['Ann', 'Ben'] }));
  const putBack = setAside();
  vi.mocked(modal).mockClear();
  openCheckpoint();
  showRecoveryPrompt();
  putBack();
  expect(textOf(vi.mocked(modal).mock.calls[0]![0])).toContain(players);
});

it('goes with the match, and never fails a save', () => {
  const match = playing(aMatch('m'));
  persistCheckpoint();
  expect(lastCheckpointAt).not.toBeNull();
  // Writing now fails; persistCheckpoint swallows the error and drops its time, so no note is
  // reported as freshly written.
  storage.failsFrom = 0;
  persistCheckpoint();
  expect(lastCheckpointAt).toBeNull();
  match.status = 'completed';
  persistCheckpoint();
  expect(readCheckpoint()).toBeNull();
});

it.each<[string, object]>([
  ['names no players', { playerIds: undefined, a: 'a', b: 'b' }],
  ['has an unknown play mode', { playMode: 'relay' }],
])('fails neither a save nor a start when the running match %s', (_name, damage) => {
  const match = playing(aMatch('m'));
  // Both ways of writing are tried. takeOverCheckpoint first compares the note with the damaged
  // match, which must not throw either, and then falls back to persistCheckpoint.
  for (const write of [persistCheckpoint, () => takeOverCheckpoint(readCheckpoint())]) {
    state.nights[0]!.matches = [match];
    // Saving the sound match first gives lastCheckpointAt a value, so the null below can only come
    // from the failed write.
    persistCheckpoint();
    state.nights[0]!.matches = [{ ...match, ...damage }];
    write();
    expect(lastCheckpointAt).toBeNull();
  }
});

it('keeps its time over a restart, and replaces what it cannot read', () => {
  playing(aMatch('m'));
  persistCheckpoint();
  // Only the time differs from the current match, and the comparison ignores it, so the note
  // counts as still true and its old time is kept.
  const left = { ...readCheckpoint(), savedAt: '2026-01-01T20:00:00.000Z' };
  takeOverCheckpoint(left);
  expect(lastCheckpointAt).toBe(left.savedAt);
  storage.setItem(KEY, '{broken');
  expect(readCheckpoint()).toBeNull();
  takeOverCheckpoint(null);
  expect(readCheckpoint()).toMatchObject({ matchId: 'm' });
});
