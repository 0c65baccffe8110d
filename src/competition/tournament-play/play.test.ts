/*
 * Drives tournament matches through the real scorer and checks the document and the storage after
 * each move. The first tests fix single rules: what may be opened, what a failed write leaves
 * behind, and how the winning tap stores a result together with the next stage. The random ones
 * then play and correct whole events, comparing matches that should not change before and after.
 * The helpers build on each other: `win` opens a match, `throwToFinish` brings it to its last
 * darts, and `enterFinish` ends it. Tests share one document and one `ops` object, so a replaced
 * operation has to be put back.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { randomBelow } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { STORAGE_KEY } from '../../data/keys';
import type { MatchRecord, TournamentRecord } from '../../data/records';
import { recoveryState, retryAll } from '../../data/recovery/recovery';
import { applicationStarted, commit } from '../../data/save';
import { prepareCorrection } from '../../domain/match/taking-back/corrections';
import { takeBackWin } from '../../domain/match/taking-back/reopen';
import { activeNight } from '../../domain/open-play';
import { rcTournamentCorrectionCheck } from '../../domain/tournaments/corrections';
import { rcTournamentPlayableMatches } from '../../domain/tournaments/match-states';
import { v47TournamentMatches, v50EventStageMatches } from '../../domain/tournaments/matches';
import { type EventStage, hasBothSides, stagesOf } from '../../domain/tournaments/records';
import { STAGE_TYPES, v50CloneTemplate } from '../../domain/tournaments/stage-types';
import { v50Projection } from '../../domain/tournaments/view/projection';
import '../../games/cricket/family';
import { x01Engine } from '../../games/x01/engine';
import { enterFinish, enterVisit } from '../../games/x01/entry';
import '../../games/x01/family';
import { changeX01Visit, confirmX01Finish, editX01Visit } from '../../games/x01/play';
import { reopenCompletedMatch } from '../../match-end/again/reopen';
import { resetMatch } from '../../match-end/again/reset';
import { m22DiscardLeagueMatch } from '../../match-end/leaving/discard';
import { modal } from '../../page/dialog';
import { expectBackupKeeps } from '../../testing/backup';
import { aMatch, aNight } from '../../testing/documents';
import { useSeed } from '../../testing/games/matches';
import { useStorage } from '../../testing/storage';
import { anEvent, decide, draftStages, matchesOf, type StageWish, stageOf } from '../../testing/tournaments';
import { v47AbandonTournament } from '../tournament/controls';
import '.';
import { openingSteps, rcContinueTournamentAfterMatch } from './opening';

// Dialogs are replaced by mocks; a test below reads the calls of `modal` to show that none was
// opened.
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../../page/toast', () => ({ toast: vi.fn() }));

applicationStarted();
// Calls are cleared so that each test counts its own. The window is a bare event target that can
// take listeners and a scroll, and `confirm` agrees at once, so no question holds up an action.
beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.stubGlobal('confirm', () => true);
});

const SHORT = { gameChoice: '301:1', outMode: 'straight' };
/**
 * The short settings are spread last and so replace the drafted game of each stage.
 */
const shortEvent = (size: number, ...wishes: StageWish[]) =>
  anEvent(size, ...draftStages(wishes).map(stage => ({ ...stage, ...SHORT })));

/**
 * The ids are read from the match itself, so a test can spoil one of them to ask for something
 * that does not exist.
 */
const open = (match: MatchRecord, options = {}) =>
  ops.rcOpenTournamentMatch(String(match.tournamentId), String(match.tournamentStageId), match.id, options);
/**
 * Asked for afresh at each use, because the night depends on which match is open at that moment.
 */
const night = () => activeNight()!;

/** Throws until the total that wins waits for its darts. */
function throwToFinish(match: MatchRecord, winner: string): void {
  // The winner first comes down to 121 and then enters the rest: from 301 that is 180 and then
  // 121, while the other player enters 0. A start above 301 would need a first visit of more than
  // 180, which three darts cannot score.
  for (let entered: unknown; entered !== 'finish'; ) {
    // Read again in each round, since the visit just entered has changed both the turn and the
    // totals.
    const { activeIndex = 0, remaining } = x01Engine(match);
    const left = remaining[winner]!;
    entered = enterVisit(match, match.playerIds[activeIndex] !== winner ? 0 : left > 121 ? left - 121 : left);
  }
}

/**
 * The match is opened without a write of its own. The closing expectation stops a test here if the
 * finish did not count for the intended player, instead of letting it fail later.
 */
function win(match: MatchRecord, winner = match.a!): void {
  open(match, { persist: false });
  throwToFinish(match, winner);
  enterFinish(night(), match, 'OUT', 3);
  expect(match.winnerId).toBe(winner);
}

describe('opening', () => {
  test.each([
    ['501:3', 'x01'],
    ['cricket:tactics', 'cricket'],
    ['mickey:0', 'mickey'],
  ])('%s is scored in the record of the tournament, beside a running night', (gameChoice, kind) => {
    const event = anEvent(2, { type: 'knockout', gameChoice });
    // The state receives a clone, so this object stays untouched for the comparison at the end.
    const running = aNight('night', [aMatch('m')], { mode: 'league' });
    Object.assign(state, { nights: [clone(running)], currentNightId: 'night' });
    const [match] = matchesOf(event);
    const storage = useStorage();
    open(match!);
    expect(match).toMatchObject({ status: 'in-progress', engine: { kind }, legs: [] });
    // The identity check matters: the night must hold the tournament's very match, not an equal
    // copy, or the score would not reach the event. The whole opening takes one write.
    expect([night().id, night().matches[0] === match, storage.writes]).toEqual([`tournament:${event.id}`, true, 1]);
    expect([state.nights, state.currentNightId]).toEqual([[running], 'night']);
  });

  // A bare engine is enough here, because its mere presence on a match that has not begun is
  // refused.
  const engine = { kind: 'x01', undoStack: [] };
  // Each fault is laid over an otherwise sound match, so one thing is wrong at a time and the
  // message shows which check caught it. A changed tournament or stage id works through `open`,
  // which reads the ids from the match.
  test.each<[Record<string, unknown>, string]>([
    [{ tournamentId: 'gone' }, 'Tournament could not be found.'],
    [{ tournamentStageId: 'gone' }, 'Tournament match could not be found.'],
    [{ b: null }, 'Tournament match does not have two valid participants.'],
    [{ b: 'nobody' }, 'Tournament match references a missing player.'],
    [{ legs: {} }, 'Tournament X01 leg history is invalid.'],
    [{ engine }, 'A NEW Tournament match cannot already contain a scorer engine.'],
    [{ type: 'quoits', gameId: 'quoits' }, 'Tournament game quoits has no converged game engine.'],
    [{ status: 'in-progress' }, 'A resumable Tournament match is missing its scorer engine.'],
    [{ status: 'completed' }, 'Completed Tournament match is missing its winner.'],
  ])('%o is refused, and nothing is stored', (fault, message) => {
    const match = Object.assign(matchesOf(anEvent(2, 'knockout'))[0]!, fault);
    // The spoiled document is committed before the storage is set up, so the count of writes
    // covers the refused opening alone.
    commit();
    const [before, storage] = [clone(state), useStorage()];
    expect(() => open(match)).toThrow(message);
    expect([state, storage.writes]).toEqual([before, 0]);
  });

  test('a match whose start cannot be stored, or that a gate keeps, has not begun', () => {
    const [match] = matchesOf(anEvent(2, 'knockout'));
    const before = clone(match);
    // The first write already fails, so the start has to be taken back after the match was changed
    // in memory.
    useStorage().failsFrom = 1;
    expect(() => open(match!)).toThrow('storage of this device is full');
    // The gate answers false once. The match is then compared with the copy from the start, which
    // covers both the failed write and the refusal.
    vi.spyOn(openingSteps, 'venueGate').mockReturnValueOnce(false);
    expect([open(match!), match, state.ui.competitionContext]).toEqual([false, before, null]);
  });

  test('a result set by hand opens the page of the tournament', () => {
    const event = anEvent(2, 'knockout');
    // `decide` gives a result without playing, so the match is completed but has no engine to
    // show.
    decide(event, matchesOf(event)[0]!);
    open(matchesOf(event)[0]!);
    expect(state.ui).toMatchObject({ page: 'tournament-detail', tournamentId: event.id, competitionContext: null });
  });

  test('play goes on to the one match that is left, and then to the page', () => {
    // In a field of three one player waits, so after the first match only the final is left and
    // play can go on without a choice.
    const [first, , final] = matchesOf(shortEvent(3, 'knockout'));
    win(first!);
    rcContinueTournamentAfterMatch();
    expect(state.ui.nightMatchId).toBe(final!.id);
    win(final!);
    rcContinueTournamentAfterMatch();
    expect(state.ui).toMatchObject({ page: 'tournament-detail', currentKind: null });
  });

  test('abandoning with a match saved for later leaves a sound document', () => {
    const event = shortEvent(4, 'knockout');
    open(matchesOf(event)[0]!);
    // The match leaves the screen while its tournament context stays behind; abandoning has to
    // clear that context too, or it would point to a tournament that is gone.
    state.ui.nightMatchId = null;
    v47AbandonTournament(event.id);
    expect([state.tournaments, state.ui.competitionContext, activeNight()]).toEqual([[], null, undefined]);
    expectBackupKeeps(state);
  });
});

describe('the winning tap', () => {
  // The storage is set up only after the throws, so its count starts at 0 with nothing but the
  // finish to come. p2 wins on purpose: the final then has to read p2 against p1, which shows that
  // the result decided it and not the order of entry.
  function atTheLastDart() {
    const event = shortEvent(2, 'round-robin', 'final');
    const match = matchesOf(event)[0]!;
    open(match);
    throwToFinish(match, 'p2');
    const storage = useStorage();
    // Reads what was written, not the document in memory; 1 is the index of the second stage.
    const storedFinal = () => matchesOf(JSON.parse(storage.getItem(STORAGE_KEY)!).tournaments[0], 1);
    return { event, match, storage, storedFinal, tap: () => confirmX01Finish(night(), match, 'OUT', 3) };
  }

  test('stores the result and the next stage with one write', () => {
    const { storage, storedFinal, tap } = atTheLastDart();
    tap();
    expect([storage.writes, storedFinal()]).toMatchObject([1, [{ a: 'p2', b: 'p1' }]]);
  });

  test('keeps its result when the advance fails; Retry advances once', () => {
    const { event, match, storage, storedFinal, tap } = atTheLastDart();
    // The original is kept before the spy takes its place, so that the mock can still call it.
    const { rcResolveTournamentProgress } = ops;
    // The advance is carried out in full and only then throws, so there is a filled final to take
    // back. The failure happens once, and the next call reaches the real operation.
    const advance = vi.spyOn(ops, 'rcResolveTournamentProgress').mockImplementationOnce((...args) => {
      rcResolveTournamentProgress(...args);
      throw new Error('half-way');
    });
    // Registered here so that the shared `ops` is restored even when an expectation below fails.
    onTestFinished(() => advance.mockRestore());
    const finalBefore = clone(stagesOf(event)[1]);
    expect(tap).toThrow('half-way');
    // The win stays in memory, the final is as it was before the tap, and nothing has been stored
    // yet.
    expect([match.winnerId, stagesOf(event)[1], storage.writes]).toEqual(['p2', finalBefore, 0]);
    // The entries are evaluated from left to right: the pending state is read first, then the
    // retry runs, and the count of 2 includes the call it made.
    expect([recoveryState().pending, retryAll(), advance.mock.calls.length]).toEqual([true, 'done', 2]);
    expect(storedFinal()).toMatchObject([{ a: 'p2', b: 'p1' }]);
  });
});

test('a match that the scorer does not have open is not edited, reopened or reset', () => {
  const [first, second] = matchesOf(shortEvent(4, 'knockout'));
  win(first!);
  // Taken while the first match is still open. Opening the second makes this night out of date,
  // which is the case under test.
  const stale = night();
  open(second!);
  const before = clone(state);
  const visitId = x01Engine(first!).visits[0]!.id;
  editX01Visit(stale, first!, visitId);
  changeX01Visit(stale, first!, visitId);
  reopenCompletedMatch(stale, first);
  resetMatch(stale, first);
  // Refusal is silent: the document is unchanged and no dialog was opened.
  expect([state, vi.mocked(modal).mock.calls]).toEqual([before, []]);
});

describe('random tournaments', () => {
  // Needs a list that is not empty; the `!` only quiets the type checker. Its choices come from
  // `randomBelow`, which the tests seed, so a failing run can be repeated.
  const pick = <T>(things: readonly T[]): T => things[randomBelow(things.length)]!;

  // Draws structures until one fits the field. Each has 1 to 4 stages, with 2 to 6 groups and 1 to
  // 4 players advancing from each group.
  function acceptedStructure(size: number): StageWish[] {
    for (;;) {
      const stages = Array.from({ length: 1 + randomBelow(4) }, () => ({
        type: pick([...STAGE_TYPES.keys()]),
        groupCount: 2 + randomBelow(5),
        advancePerGroup: 1 + randomBelow(4),
        advanceCount: pick([1, 2, 4, 8]),
      }));
      // Only the first stage is limited, as it takes the whole field. With 3 groups up to 24
      // players pass, with a round robin up to 8, and a knockout has no limit.
      const { type, groupCount } = stages[0]!;
      // Larger round robins take long and show nothing new.
      const brief = type === 'knockout' || size <= 8 * (type === 'groups' ? groupCount : 1);
      if (brief && v50Projection(draftStages(stages), size).valid) return stages;
    }
  }

  // Different ways to take back a win, each of which should leave no winner if the correction is
  // allowed and change nothing if it is not. The last one discards the match only when the reset
  // has really reopened it.
  const CORRECTIONS: ((match: MatchRecord) => unknown)[] = [
    match => resetMatch(night(), match),
    match => prepareCorrection(night(), match) && takeBackWin(match),
    match => changeX01Visit(night(), match, pick(x01Engine(match).visits).id),
    match => {
      resetMatch(night(), match);
      if (match.status === 'in-progress') m22DiscardLeagueMatch(night(), match);
    },
  ];

  // Matches without an engine are left out: they may still receive players as the event moves on,
  // so they cannot be expected to stay equal.
  const played = (event: TournamentRecord) => v47TournamentMatches(event).filter(match => match.engine);

  /** Plays or corrects one match. */
  function step(event: TournamentRecord): void {
    const finished = played(event).filter(match => match.winnerId);
    // Once something is finished, about one step in four is a correction. The rest play on, which
    // is what brings the event to its end.
    const corrects = finished.length > 0 && randomBelow(4) === 0;
    const match = corrects ? pick(finished) : pick(rcTournamentPlayableMatches(event)).match;
    // Compared as text, without the match of this step, so a change in any other played match
    // shows up.
    const others = () => JSON.stringify(played(event).filter(other => other !== match));
    const othersBefore = others();
    if (corrects) {
      open(match);
      // Asked before the correction, which changes the answer. The match is opened first, so the
      // snapshot below already includes that change and a refused correction must equal it
      // exactly.
      const { allowed } = rcTournamentCorrectionCheck(event, stageOf(event, match), match);
      const before = JSON.stringify(state);
      pick(CORRECTIONS)(match);
      if (allowed) expect(match.winnerId).toBeNull();
      else expect(JSON.stringify(state)).toBe(before);
    } else win(match, pick(match.playerIds));
    expect(others()).toBe(othersBefore);
    expectBackupKeeps(state);
  }

  function expectWhole(stage: EventStage): void {
    // Matches with an empty side are not meetings and would spoil the counts.
    const meetings = v50EventStageMatches(stage).filter(hasBothSides);
    for (const match of meetings) expect(match.participantIds).toEqual([match.a, match.b]);
    const entrants = stage.entrants!;
    // A field is a set of players who all meet each other: each group, or all entrants if the
    // stage has rounds. Other stages have no such field and are checked by number alone.
    const fields = stage.groups?.map(group => group.playerIds) ?? (stage.rounds && [entrants]);
    if (!fields) {
      // A knockout removes one player with each meeting, so 5 entrants need 4. In the remaining
      // kind each entrant plays once, so 8 entrants give 4.
      expect(meetings.length).toBe(stage.knockout ? entrants.length - 1 : entrants.length / 2);
      return;
    }
    // `a < b` keeps each pair once and drops a player paired with himself: p1, p2, p3 give
    // "p1,p2", "p1,p3" and "p2,p3". The ids of each match are sorted in the same way, so a missing
    // or a repeated meeting makes the lists differ.
    const everyPair = fields.flatMap(ids => ids.flatMap(a => ids.filter(b => a < b).map(b => `${a},${b}`)));
    expect(meetings.map(match => match.playerIds.toSorted().join()).sort()).toEqual(everyPair.sort());
  }

  // A size without a structure gets a random one that suits it; the others name theirs.
  test.each<[number, StageWish[]?]>([
    ...[2, 3, 4, 5, 6, 7, 8, 9, 11].map((size): [number] => [size]),
    [10, v50CloneTemplate('groupsFinals')],
    [9, [{ type: 'groups', groupCount: 3 }, 'knockout']],
    [21, ['knockout']],
    [64, ['knockout']],
  ])('a field of %i ends with one champion', { timeout: 60_000 }, (size, structure) => {
    // Seeded before the event is built, because the structure is drawn from the same sequence as
    // the play.
    useSeed(size);
    const event = shortEvent(size, ...(structure ?? acceptedStructure(size)));
    commit();
    // A correction can reopen matches, so the end is asked for after each step instead of counting
    // matches.
    while (!ops.v47TournamentComplete(event)) step(event);
    expect(stagesOf(event).at(-1)!.entrants).toContain(ops.v35TournamentChampion(event));
    expect([event.status, rcTournamentPlayableMatches(event), state.nights]).toEqual(['completed', [], []]);
    stagesOf(event).forEach(expectWhole);
  });

  test('so does every field up to 64 in a structure left to chance', () => {
    // Seeded once for the whole loop, so each size continues the sequence and gets a structure of
    // its own.
    useSeed(1);
    for (let size = 2; size <= 64; size += 1) {
      const event = anEvent(size, ...acceptedStructure(size));
      // The list is a batch: all its matches are decided, then it is asked for again, since
      // results may have filled later matches. An empty list ends the loop, and the expectation
      // after it tells a finished event from one that is stuck. Results are set with `decide`,
      // which spares the throwing of darts.
      for (let open = rcTournamentPlayableMatches(event); open.length; open = rcTournamentPlayableMatches(event)) {
        for (const { match } of open) decide(event, match, pick(match.playerIds));
      }
      expect(ops.v47TournamentComplete(event)).toBe(true);
      stagesOf(event).forEach(expectWhole);
    }
  });
});
