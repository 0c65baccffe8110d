/*
 * Plays short matches of 101, sends them down the roads that take back, end or leave play, and
 * compares the live state with the stored text. Each entry of the table runs twice: with working
 * storage it must make exactly one write, and with failing storage the old text must survive until
 * a retry. The tests after the table cover results that are protected, questions that are
 * declined, a tournament match without an engine, and moving on after a match. The helper that
 * plays a match also installs a fresh storage, so it has to run before storage is read or made to
 * fail.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { STORAGE_KEY } from '../data/keys';
import type { MatchRecord, NightRecord } from '../data/records';
import { retryAll } from '../data/recovery/recovery';
import { applicationStarted, commit } from '../data/save';
import '../domain/match/start/start';
import { enterDart, enterFinish, enterVisit } from '../games/x01/entry';
import '../games/x01/family';
import { changeX01Visit, editX01Visit } from '../games/x01/play';
import '../games/x01/history/turns';
import { modal } from '../page/dialog';
import { goBack, undoDart } from '../scorers/corrections/previous-player';
import { expectBackupKeeps } from '../testing/backup';
import { aMatch, aTournament } from '../testing/documents';
import { inNight } from '../testing/games/matches';
import { type FakeStorage, useStorage } from '../testing/storage';
import { ui653RestartCurrent } from './again/restart';
import { m22ContinueCompleted } from './leaving/continue';
import { m22DiscardLeagueMatch } from './leaving/discard';
import './leaving/home';
import { reopenCompletedMatch, reopenNight } from './again/reopen';
import { vq46RestartLeg } from './again/replay-leg';
import { resetMatch } from './again/reset';
import { ui6520AbandonActive, ui6521SaveForLater } from './leaving/leave';
import { archiveCasual } from './overview';

// With the dialog mocked, its last call holds the markup that would have been shown, and the tests
// read their messages from there.
vi.mock('../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../page/toast', () => ({ toast: vi.fn() }));

applicationStarted();
let storage: FakeStorage;
beforeEach(() => {
  // Without this, a dialog recorded by an earlier test could satisfy a check on the last call.
  vi.clearAllMocks();
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  // Every question is accepted unless a test stubs its own answer.
  vi.stubGlobal('confirm', () => true);
});

const stored = () => storage.getItem(STORAGE_KEY);

/** A night with one match of 101 that has been played so far, stored. */
function played(change: Partial<MatchRecord>, totals: number[], night: Partial<NightRecord> = {}) {
  const match = aMatch('m', { type: '101', ...change });
  const record = inNight(match, night);
  // The fresh storage comes before the match starts, so that whatever play writes lands in it.
  storage = useStorage();
  ops.startMatch(record, match);
  for (const total of totals) {
    // A visit that reaches zero is not complete by itself: it answers "finish" and waits for the
    // way it was finished.
    if (enterVisit(match, total) === 'finish') enterFinish(record, match, 'DOUBLE', 2);
  }
  // Roads without arguments find the match through this id. The commit makes the stored text equal
  // to the state before the road, which is the baseline for the test with failing storage.
  state.ui.nightMatchId = match.id;
  commit();
  return { night: record, match };
}
type Play = ReturnType<typeof played>;

/**
 * The players alternate: the first scores 61 and then 40, which makes 101, with the other's 45 in
 * between.
 */
const WON = [61, 45, 40];
/**
 * Two legs are needed, so the winning visits above end one leg and leave the match in progress.
 */
const LEGS = { matchFormat: { mode: 'legs', legsToWin: 2, setsToWin: 1, legsPerSetToWin: 1 } } as const;
/**
 * One leg wins a set and two sets win the match, so the same visits win a set without ending the
 * match.
 */
const SETS = { matchFormat: { ...LEGS.matchFormat, mode: 'sets', setsToWin: 2 } } as const;
const league = { mode: 'league' };
const scores = (match: MatchRecord | undefined) =>
  ((match?.engine?.visits ?? []) as { score: number }[]).map(visit => visit.score).join(' ');
/**
 * Read from the state and not from the object handed to the road, because a road may remove the
 * night; then this is undefined.
 */
const matchNow = () => state.nights[0]?.matches[0];
const visitId = ({ match }: Play, place: number) => (match.engine!.visits as { id: string }[])[place]!.id;

/** Every road that takes something back or ends a match, with what it leaves. */
const ROADS: Record<string, { play: () => Play; go: (play: Play) => unknown; left: () => unknown; is: unknown }> = {
  'previous player': {
    play: () => played({}, [60, 45]),
    go({ night, match }) {
      // Cleared first, so that the expected "m" proves that the road itself opens the match again.
      state.ui.nightMatchId = null;
      return goBack(night, match);
    },
    left: () => [scores(matchNow()), state.ui.nightMatchId],
    is: ['60', 'm'],
  },
  'an earlier visit': {
    play: () => played({}, [20, 45, 30]),
    // Place 1 is the 45. That visit and the 30 after it are taken back, the 20 stays, and 45 waits
    // in the input to be changed.
    go: play => changeX01Visit(play.night, play.match, visitId(play, 1)),
    left: () => [scores(matchNow()), matchNow()?.engine?.input],
    is: ['20', '45'],
  },
  'undo dart': {
    play() {
      const play = played({ inputMode: 'dart' }, []);
      enterDart(play.night, play.match, 'S', 20);
      // The dart is stored first, so that the write counted later is the one that undoes it.
      commit();
      return play;
    },
    go: ({ match }) => undoDart(match),
    left: () => matchNow()?.engine?.currentDarts,
    is: [],
  },
  'restart of the leg': {
    play: () => played({}, [60, 45]),
    go: ({ match }) => ui653RestartCurrent(match),
    left: () => scores(matchNow()),
    is: '',
  },
  'replay of a won leg': {
    play: () => played(LEGS, WON, league),
    go: ({ night, match }) => vq46RestartLeg(night, match),
    left: () => [matchNow()?.legWins, matchNow()?.status],
    is: [{ a: 0, b: 0 }, 'in-progress'],
  },
  'restart of a leg that has just won a set': {
    play: () => played(SETS, WON, league),
    // The won leg also won a set, so the restart must take back three things: the count of legs,
    // the count of sets and the list of legs.
    go: ({ match }) => ui653RestartCurrent(match),
    left: () => [matchNow()?.legWins, matchNow()?.setWins, matchNow()?.legs, scores(matchNow())],
    is: [{ a: 0, b: 0 }, { a: 0, b: 0 }, [], ''],
  },
  'reset of the match': {
    play: () => played({}, WON),
    go: ({ night, match }) => resetMatch(night, match),
    left: () => [scores(matchNow()), matchNow()?.status, matchNow()?.winnerId],
    is: ['', 'in-progress', null],
  },
  'a match opened again': {
    play: () => played({}, WON),
    // Starting a completed match reopens it by taking back the winning 40, while the two visits
    // before it stay.
    go: ({ night, match }) => ops.startMatch(night, match),
    left: () => [scores(matchNow()), matchNow()?.status],
    is: ['61 45', 'in-progress'],
  },
  'Home after a casual game': {
    play: () => played({}, WON),
    go: () => ops.vqGoHomeFromScorer(),
    left: () => [state.nights[0]?.status, scores(matchNow()), state.ui.page],
    is: ['complete', '61 45 40', 'home'],
  },
  'a game saved to the log': {
    play: () => played({}, WON),
    go: ({ night }) => archiveCasual(night),
    left: () => [state.nights[0]?.status, scores(matchNow()), state.ui.page],
    is: ['complete', '61 45 40', 'history'],
  },
  'a sealed game opened again': {
    play() {
      const play = played({}, WON);
      archiveCasual(play.night);
      return play;
    },
    // Unlike starting a finished match, reopening the night keeps all three visits and only makes
    // the night active again.
    go: ({ night }) => reopenNight(night),
    left: () => [state.nights[0]?.status, scores(matchNow()), state.ui.playHub],
    is: ['active', '61 45 40', false],
  },
  'a game saved for later': {
    play: () => played({}, [60]),
    go: () => ui6521SaveForLater(),
    left: () => [state.nights[0]?.currentMatchId, scores(matchNow()), state.ui.playHub],
    is: ['m', '60', true],
  },
  'a game given up': {
    play: () => played({}, [60]),
    go: () => ui6520AbandonActive(),
    left: () => [state.nights, state.ui.page],
    is: [[], 'games'],
  },
  'the score of a league match given up': {
    play: () => played(LEGS, WON, league),
    // The discard is asynchronous, yet this path reaches its end without waiting, so its outcome
    // can be read at once. A storage failure arrives as a rejection, which the try block of the
    // test would not catch.
    go: ({ night, match }) => void m22DiscardLeagueMatch(night, match).catch(() => {}),
    left: () => [matchNow()?.status, matchNow()?.legWins, state.nights[0]?.status],
    is: ['not-started', { a: 0, b: 0 }, 'active'],
  },
};

describe.each(Object.entries(ROADS))('%s', (_name, { play, go, left, is }) => {
  it('is stored, by one write', () => {
    const before = play();
    // Playing the match has written too; from here only the road's own writes count.
    storage.writes = 0;
    go(before);
    expect(left()).toEqual(is);
    // A road that wrote twice could leave half of its change in storage if the second write
    // failed.
    expect([storage.writes, stored()]).toEqual([1, JSON.stringify(state)]);
    expectBackupKeeps(state);
  });

  it('loses nothing when it cannot be stored', () => {
    const before = play();
    const kept = stored();
    // From now on no write succeeds, until the limit is lifted below.
    storage.failsFrom = 0;
    try {
      go(before);
    } catch {
      // Told on the recovery screen.
    }
    // Memory has already taken the road while storage still holds the text from before it; the
    // retry then brings storage up to the state.
    expect([stored(), left()]).toEqual([kept, is]);
    storage.failsFrom = Number.POSITIVE_INFINITY;
    expect([retryAll(), stored()]).toEqual(['done', JSON.stringify(state)]);
  });
});

describe('a result that has left the device', () => {
  const gone = { venueCanonicalId: 'v', vqQuickConfirmed: { at: '2026-01-01' } };
  it.each<[string, (play: Play) => unknown]>([
    ['an edited visit', play => editX01Visit(play.night, play.match, visitId(play, 0))],
    ['a confirmed edit', play => changeX01Visit(play.night, play.match, visitId(play, 0))],
    ['a reset', ({ night, match }) => resetMatch(night, match)],
    ['a reopened match', ({ night, match }) => reopenCompletedMatch(night, match)],
    ['a match started again', ({ night, match }) => ops.startMatch(night, match)],
  ])('is not changed by %s', (_name, go) => {
    const play = played(gone, WON);
    // A copy is needed because the roads change the match in place; the object compared with
    // itself would always be equal.
    const before = clone(play.match);
    go(play);
    // If no dialog was opened, the text is "undefined" and the check fails.
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('Result protected');
    expect(play.match).toEqual(before);
  });

  it('is not changed by a restart between two legs', () => {
    // Only one of two legs is won here, so the protection has to hold for a match that is not over
    // as well.
    const { match } = played({ vqOfficialResultId: 'r', ...LEGS }, WON, league);
    const before = clone(match);
    ui653RestartCurrent(match);
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('Result protected');
    expect(match).toEqual(before);
  });

  it('says so also where its winning action is not known', () => {
    const { night, match } = played(gone, WON);
    // With no finish to take back, the road could stop for that reason instead; the protection
    // must still be what the user is told.
    match.finishUndo = null;
    ops.startMatch(night, match);
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('Result protected');
  });

  it('can be corrected while it only waits to be sent, and when the host has returned it', () => {
    // In these two states the edit gets as far as its ordinary question, which shows that the
    // protection did not step in.
    for (const approvalState of ['pending_submission', 'correcting']) {
      vi.stubGlobal('VqM22Sync', { resultStatus: () => ({ approvalState }) });
      const play = played({}, WON);
      editX01Visit(play.night, play.match, visitId(play, 0));
      expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('CHANGE AN EARLIER VISIT?');
    }
    // The setup before each test replaces only window and confirm, so the stubbed sync would
    // otherwise stay for the tests that follow.
    vi.unstubAllGlobals();
  });
});

it('a declined question changes nothing', () => {
  vi.stubGlobal('confirm', () => false);
  const { night, match } = played({}, WON);
  // The whole state is copied, so a change to the page or the night would be noticed as well as
  // one to the match.
  const before = clone(state);
  resetMatch(night, match);
  ops.startMatch(night, match);
  reopenNight(night);
  expect(state).toEqual(before);
});

it('a tournament match that nobody makes an engine for keeps its score', () => {
  const engine = { kind: 'challenge', undoStack: [], events: [{}] };
  const match = aMatch('m', {
    type: 'practice-countup',
    challengeGame: 'practice-countup',
    engine,
    status: 'completed',
  });
  const night = inNight(match, { mode: 'tournament' });
  // The tournament and the context both point to the match that is in the night, so the reset
  // takes the tournament's path.
  Object.assign(state, { tournaments: [aTournament('cup', [match])] });
  state.ui.competitionContext = {
    contextType: 'tournament',
    tournamentId: 'cup',
    tournamentStageId: 'cup-stage',
    competitionMatchId: 'm',
  };
  const before = clone(match);
  // The error has to come before the old engine is touched, or the recorded score would be gone
  // with nothing to replace it.
  expect(() => resetMatch(night, match)).toThrow('Tournament scorer does not support Count Up.');
  expect(match).toEqual(before);
});

it('moves on only from a match that is over', () => {
  played({}, [60]);
  expect(m22ContinueCompleted()).toBe(false);
  // The night is already complete and cannot be resumed, so moving on leads to the page of league
  // "l" and not back into the night.
  const { match } = played({}, WON, { ...league, status: 'complete', leagueId: 'l' });
  state.ui.nightMatchId = match.id;
  expect([m22ContinueCompleted(), state.ui.page, state.ui.leagueHubId]).toEqual([true, 'leagues', 'l']);
});
