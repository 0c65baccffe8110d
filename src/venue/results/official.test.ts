/*
 * Checks what a host's device makes of results that were played on another one. Both tests begin
 * with playOnBoard, which shares a league night as the host, plays its match as the board and
 * returns the host's state with the result. They put that state back, announce the result with
 * hear and apply it. One test damages the payload a member at a time and expects a refusal or
 * pages that still work; the other lets real darts follow a Golf result by hand.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { v47RenderLeagueDetail } from '../../competition/leagues/hub';
import { renderLeagueNight } from '../../competition/night/page';
import { clone, isRecord } from '../../core/json';
import { replaceState, state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { save } from '../../data/save';
import { rcParseAndValidateImportText } from '../../intake/import/import';
import { isFinished } from '../../sync/queue/views';
import '../../games/golf';
import '../../stats';
import { renderAchievements } from '../../stats/achievements/page';
import { aggregateGolf } from '../../stats/figures/golf';
import { renderNightDetail } from '../../stats/history/night';
import { renderHistory } from '../../stats/history/page';
import { renderRecords } from '../../stats/records/page';
import { playCourse } from '../../testing/games/golf';
import { playMatch, useSeed } from '../../testing/games/matches';
import { aLeagueNight, aStage } from '../../testing/nights';
import { takeTurn } from '../../testing/seasons';
import { aVenueDevice, hear, offered, official, take } from '../../testing/venue';
import '../play/routing';
import { evidence } from './evidence';
import { m22ApplyRemoteResults } from './official';

vi.mock('../../page/toast');

beforeEach(() => {
  vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo: () => {} }));
  vi.stubGlobal('navigator', { onLine: true });
});

/** The value with one member, at any depth, replaced by `junk`, in every way there is. */
function spoiled(value: unknown, junk: unknown): unknown[] {
  // Only the first item of a list is spoiled, which keeps the number of cases down: [1, 2] with
  // null gives [null, 2]. An empty list gives no case.
  if (Array.isArray(value))
    return value.slice(0, 1).flatMap(first => [junk, ...spoiled(first, junk)].map(bad => value.with(0, bad)));
  if (!isRecord(value)) return [];
  // Each member is replaced whole and then from within: { a: { b: 1 } } with null gives { a: null
  // } and { a: { b: null } }. Copies are made, so the sound value stays intact.
  return Object.entries(value).flatMap(([name, part]) =>
    [junk, ...spoiled(part, junk)].map(bad => ({ ...value, [name]: bad })),
  );
}

function playOnBoard(stage: string) {
  const host = aVenueDevice('host');
  aLeagueNight([aStage(stage, 'ab')]);
  const matches = offered();
  aVenueDevice('board');
  if (stage === 'golf') {
    // The stub allows the claim only while the game is taken, and is withdrawn before play.
    vi.stubGlobal('VqM22Sync', { canInitializeClaim: () => true });
    take('board', matches[0]!);
    vi.stubGlobal('VqM22Sync', undefined);
    const game = state.golfGames[0]!;
    playCourse(game, { 'board-a': 'inner' });
    // A league plays one course. Who sends more has the statistics read them.
    Object.assign(game, { legs: [{ number: 0, holeResults: game.holeResults }] });
    return { host, matches, result: official(game as unknown as MatchRecord) };
  }
  const { night, match } = take('board', matches[0]!);
  playMatch(night, match, () => takeTurn(night, match));
  return { host, matches, result: official(match) };
}

it.each(['301:1', 'cricket:1', 'party-half-it', 'golf'])(
  'a spoiled result of %s is not taken, or harms no save, page or backup',
  stage => {
    useSeed(7);
    const { host, matches, result } = playOnBoard(stage);
    // Applying a result changes the state, so every case starts from a new clone of this one.
    const before = clone(host);
    const sound = result.resultPayload!;
    // Saving, drawing the pages and reading a backup back in must all work with a result that was
    // taken. Anything thrown here is caught below as a failure.
    const pages = () => {
      const [night] = state.nights;
      save();
      for (const page of [renderHistory, renderRecords, renderAchievements]) String(page());
      String([renderLeagueNight(night!), renderNightDetail(night!), v47RenderLeagueDetail(state.leagues[0]!)]);
      rcParseAndValidateImportText(JSON.stringify(state));
    };
    const failures = new Set<string>();
    let refused = 0;
    for (const junk of [null, 'x', [null], { playerId: 'nobody' }]) {
      // The sound payload runs last through the same steps and must be taken. Otherwise a host
      // that refused everything would pass.
      for (const resultPayload of [...spoiled(sound, junk), sound] as (typeof sound)[]) {
        replaceState(clone(before));
        const sent = { ...result, resultPayload };
        hear('host', matches, [sent]);
        try {
          m22ApplyRemoteResults([sent]);
          String(evidence({ ...sent, revision: 1, approvalState: 'awaiting_approval', receivedAt: '' }));
          const taken = stage === 'golf' ? state.golfGames.some(isFinished) : isFinished(state.nights[0]!.matches[0]!);
          if (!taken) refused += 1;
          if (taken) pages();
          else if (resultPayload === sound) failures.add('the sound one is refused');
        } catch (error) {
          // The message and the top line of the stack name a failure, so the set lists one cause
          // once, however many cases run into it.
          failures.add(`${(error as Error).message} ${(error as Error).stack!.split('\n')[1]}`);
        }
      }
    }
    expect([...failures]).toEqual([]);
    // More than 20 refusals show that the damage does reach the checks.
    expect(refused).toBeGreaterThan(20);
  },
);

it('strokes count again once the darts of Golf have taken the place of a result by hand', () => {
  const { host, matches, result } = playOnBoard('golf');
  replaceState(host);
  const { match: played, ...payload } = clone(result.resultPayload!);
  // The same game as a host would have typed it in: marked as manual, without darts or holes.
  const byHand = { ...played, vqManualHostResult: true, darts: [], holeResults: [] } as unknown as MatchRecord;
  const first = { ...result, resultPayload: { ...payload, match: byHand } };
  // The first result goes in as the board sent it; the second is revision 2 of the same result,
  // now with its darts, and takes its place.
  const averages = [first, { ...result, revision: 2 }].map(told => {
    hear('host', matches, [told]);
    m22ApplyRemoteResults([told]);
    return aggregateGolf('all', 'all').map(row => row.averageGame > 0);
  });
  // Both players have no average while the result by hand stands, and both have one after the
  // darts arrive.
  expect(averages).toEqual([
    [false, false],
    [true, true],
  ]);
});
