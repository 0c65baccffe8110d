/** What a host would publish, a match opened from that, and its result coming back. Nothing is sent. */

import { clone, type JsonRecord } from '../../core/json';
import { html } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { stageDone, stageUnlocked } from '../../domain/nights/progress';
import { activeNight, openMatch } from '../../domain/open-play';
import { stagesOf } from '../../domain/tournaments/records';
import { challengeEngine } from '../../games/challenge/engine';
import { applyChallengeDart, endChallengeTurnAction } from '../../games/challenge/play';
import { M22_VIEWPORTS } from '../../legacy/league/venue';
import { modal, modalOpen } from '../../page/dialog';
import { m22OpenRemoteMatch } from '../../venue/play/opening';
import { m22Publishables } from '../../venue/publishables';
import { m22Remote } from '../../venue/record';
import { vq27ManualPayload } from '../../venue/results/manual-payload';
import { m22ApplyRemoteResults } from '../../venue/results/official';
import { m22QaApplyVenue } from '../drivers/venue';
import { nightOf } from '../fixtures/games';
import { goTo, tap, textOf } from '../fixtures/hands';
import { m15dPlan, m15dStartTestNight, useLeagueFixture } from '../fixtures/league';
import { published } from '../fixtures/published';
import { each, same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { size, TABLET, TABLET_UPRIGHT } from '../layout/frame';
import { laidOutAt } from '../layout/viewports';
import { allOf, group } from '../runner';
import { matchEnds } from '../screens/match-end';
import { launchHalfIt } from './half-it-and-golf';
import { winLeg } from './legs';

/** A league night of two stages and a tournament, as the service would hold their matches. */
function sharedMatches() {
  // The fixture has to be applied before m22Remote is read, since the matches handed back are the
  // ones it puts there. publishesStage drops the result and calls this for the state alone.
  withoutDrawing(m22QaApplyVenue);
  return m22Remote().matches;
}

function laterStageWaits(): boolean {
  useLeagueFixture();
  // Both stages get the same game and differ in their number, 1 and 2, so what the check sees
  // comes from their order.
  const plans = [1, 2].map(number => m15dPlan('cricket:1', undefined, undefined, undefined, number));
  // Overlap is switched off on the started night, because with it allowed the second stage would
  // have no reason to wait.
  const night = Object.assign(
    withoutDrawing(() => m15dStartTestNight(plans)),
    { allowStageOverlap: false },
  );
  // This is a function because the answer is needed twice: [true, false] before the leg and [true,
  // true] after it.
  const unlocked = () => night.stagePlans!.map(plan => stageUnlocked(night, plan));
  const before = unlocked();
  withoutDrawing(() => ops.startMatch(night, night.matches[0]!));
  // This one leg has to finish the first stage, as nothing else is played before the barrier is
  // asked again.
  winLeg(night.matches[0]!);
  return same(
    [before, unlocked()],
    [
      [true, false],
      [true, true],
    ],
  );
}

function publishesStage(): boolean {
  sharedMatches();
  const entries = m22Publishables();
  // Two or more league entries must share stage 1, which shows that one open match does not keep
  // its neighbour from being offered.
  const ofLeague = entries.filter(entry => entry.eventType === 'league' && entry.stageNumber === 1);
  return (
    same(published.VqM22Runtime.publishables(), entries) &&
    ofLeague.length >= 2 &&
    entries.some(entry => entry.eventType === 'tournament') &&
    each(entries, ({ stageNumber, matchConfig, localPlayerIds }) => {
      // A board has to build its scorer from the template, so game, out mode and players must be
      // in it. A running engine must not be: its key has to be undefined.
      const { type, outMode, playerIds, engine } = matchConfig.template as JsonRecord;
      return stageNumber >= 1 && type && outMode && same(playerIds, localPlayerIds) && engine === undefined;
    })
  );
}

function clearsVisit(): boolean {
  const match = launchHalfIt();
  // Throws a single 20, clears, then asks the match for its engine again, so the count is the one
  // after clearing. A clearing that did nothing would leave 1 where 0 is expected.
  const dartsAfter = (clear: () => unknown) => {
    applyChallengeDart(nightOf(match), match, 'S', 20);
    clear();
    return challengeEngine(match).dartsInTurn;
  };
  // The button and the published function are tried in turn on the same match, so the second visit
  // starts from whatever the first clearing left.
  const clearings = [() => tap('#half-it-clear-all'), () => published.VqM22Runtime.clearHalfItVisit(match)];
  return same(clearings.map(dartsAfter), [0, 0]) && textOf('#half-it-clear-all') === 'CLEAR ALL';
}

/** Opens the first published match on its board. */
function openOnBoard(template: JsonRecord = {}): boolean {
  const [first] = sharedMatches();
  // The template is changed before the match is opened. The claimed copy below is shallow and
  // shares this matchConfig, so the change travels with it.
  Object.assign(first!.matchConfig!.template as JsonRecord, template);
  const venue = m22Remote();
  const board = venue.assignments.find(({ boardId }) => boardId === first!.boardId)!;
  // This device takes the place of the one assigned to the match's board. The claim below names
  // the same device as scoring owner, and the two have to agree.
  venue.currentDeviceId = board.deviceId;
  // The board knows the match only as it was published.
  Object.assign(state, { nights: [], tournaments: [] });
  const claimed = { ...first!, status: 'in_progress', scoringOwnerDeviceId: board.deviceId };
  return Boolean(m22OpenRemoteMatch(claimed, { newClaim: true }));
}

/**
 * The match starts at 301, so one quick score of 60 leaves 301 - 60 = 241 for the thrower and 301
 * for the opponent.
 */
function boardScoresX01(): boolean {
  const opened = openOnBoard();
  tap('[data-v25-quick="60"]');
  return opened && same(Object.values(openMatch()!.engine!.remaining as object), [241, 301]);
}

function boardScoresHalfIt(): boolean {
  // With the sequence cut to the single target 20, one visit is enough to produce a score that can
  // be checked.
  const opened = openOnBoard({ type: 'party-half-it', challengeGame: 'party-half-it', halfItSequence: ['20'] });
  const match = openMatch()!;
  // The dart must come before the end of the turn, and the score is read after both: a treble 20
  // is worth 3 × 20 = 60.
  withoutDrawing(() => [applyChallengeDart(activeNight()!, match, 'T', 20), endChallengeTurnAction(match)]);
  return opened && challengeEngine(match).player[match.playerIds[0]!]?.score === 60;
}

const enginesAreOwners = () => ['X01', 'Target', 'HalfIt'].every(name => published.Vq.GameEngines[name].authoritative);

function resultsMoveOn(): boolean {
  // Stage 1 is filtered by number and not by event type, so league and tournament results go in
  // together. Later stages get no result, as their opening is what is tested.
  const results = sharedMatches()
    .filter(({ stageNumber }) => stageNumber === 1)
    .map(shared => {
      const players = shared.participantIds!;
      // Place counts from 0, so the first player gets place 1 with score "1" and the second place
      // 2 with "0". This agrees with the winner passed below, players[0].
      const rows = players.map((id, place) => ({ id, place: place + 1, score: String(1 - place) }));
      return {
        id: `result-${shared.id}`,
        matchId: shared.id,
        resultPayload: vq27ManualPayload(shared, rows, players[0]!),
      };
    });
  withoutDrawing(() => m22ApplyRemoteResults(clone(results)));
  // The night is read from state after the results are applied, so the stages are judged by what
  // was recorded there.
  const night = state.nights[0]!;
  const [first, second] = night.stagePlans!;
  return (
    stageDone(night, first!) &&
    stageUnlocked(night, second!) &&
    stagesOf(state.tournaments![0]!)[1]?.entrants?.length === 4
  );
}

export function backClosesThenLeaves(): boolean {
  // The visit to this page gives the second Back somewhere to return to.
  goTo('more');
  tap('[data-page="history"]');
  modal(html`<h2>Open</h2>`);
  published.vqHandleNativeBack();
  // This must be read between the two Back calls: the first may close the dialog but has to leave
  // the history page standing.
  const closed = !modalOpen() && state.ui.page === 'history';
  published.vqHandleNativeBack();
  return closed && state.ui.page === 'more';
}

/**
 * Three of these names rest on publishesStage, so a change to that check moves the verdict of 02,
 * 05 and 08 together.
 */
export const venueRelease = group('M2.2 RELEASE QUALITY STABILIZATION', {
  '01 State remains version 11': versionIsCurrent,
  '02 M2.2 runtime is inside the authoritative application closure': publishesStage,
  '03 Release viewport matrix covers small phone through wide display': laidOutAt(
    M22_VIEWPORTS,
    size(360, 800),
    size(412, 915),
    TABLET_UPRIGHT,
    TABLET,
    size(1600, 900),
  ),
  '04 League stage barrier remains authoritative': laterStageWaits,
  '05 Multiple same-stage league matches are publishable': publishesStage,
  '06 Final completion removes duplicate legacy Continue controls': matchEnds,
  '07 Half-It Clear All is wired inside application closure': clearsVisit,
  '08 Venue publication carries stage and full scorer template': publishesStage,
  '09 Board device can reconstruct a scorer without tournament/league engine duplication': allOf(
    boardScoresX01,
    boardScoresHalfIt,
    enginesAreOwners,
  ),
  '10 Remote results reconcile League and Tournament progression': resultsMoveOn,
  '11 Android native Back delegates to internal Vq history and closes overlays first': backClosesThenLeaves,
});
