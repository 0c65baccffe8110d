/** What a host does on a league night, and what the night asks for next. */

import { closeNight } from '../../competition/night/closing/close';
import { vantorCompletePanel } from '../../competition/night/closing/complete-panel';
import type { LeagueAction } from '../../competition/night/next-action';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';
import { eventKeyOf } from '../../domain/nights/shared-night';
import { putStage } from '../../domain/nights/stages/changes';
import { stagePlanMatches } from '../../domain/nights/stages/matches';
import { readCheckpoint } from '../../intake/checkpoint';
import { bulkParse } from '../../roster/forms/pasted-names';
import { m22ApplyRemoteVenueState } from '../../venue/remote-state';
import { enterVisits } from '../fixtures/games';
import { count, find, goTo, has, parsed, tap, textOf, textsOf } from '../fixtures/hands';
import { m15dPlan, m15dStartTestNight, useLeagueFixture } from '../fixtures/league';
import { playX01, stopDrawing } from '../fixtures/play';
import { published } from '../fixtures/published';
import { same } from '../fixtures/records';
import { FOUR } from '../fixtures/sides';
import { lacking, offering, onScreen, silentOn } from '../layout/promises';
import { screen } from '../layout/screens';
import type { Group } from '../runner';
import { group } from '../runner';

/** A night of one stage, cut down to two matches that share no player. */
function leagueNight(): NightRecord {
  // The fixture comes first because the night is built from its players; drawing is stopped before
  // the night starts, so callers that want a screen must hold on to renderApp beforehand.
  useLeagueFixture();
  stopDrawing();
  const night = m15dStartTestNight([m15dPlan('301:1', undefined, undefined, FOUR)]);
  // Compares the first letters of the two ids: A1 against A2 stays, A1 against C1 goes.
  const isPair = ({ playerIds }: MatchRecord) => playerIds[0]![0] === playerIds[1]![0];
  night.matches = night.matches.filter(isPair);
  return night;
}

function play(night: NightRecord, match: MatchRecord): void {
  // The visits alternate: 180 for the first player, 0 for the second, then 121 to finish 301.
  // Clearing nightMatchId at the end leaves no match open, so that the night itself is asked for
  // what comes next.
  ops.startMatch(night, match);
  enterVisits(match, 180, 0, 121);
  state.ui.nightMatchId = null;
}

/**
 * All matches are over, but the night is not closed; that step is left to the callers.
 */
function playedNight(): NightRecord {
  const night = leagueNight();
  for (const match of night.matches) play(night, match);
  return night;
}

/**
 * The answer while two matches can be played: it leads back to the night and gives their number
 * instead of picking one.
 */
const CHOICE_OF_TWO = { kind: 'context', label: 'CONTINUE LEAGUE NIGHT', count: 2 };
/**
 * Asked through the published object, so these rows also depend on that name staying in place.
 */
const actionOf = (night: NightRecord): LeagueAction => published.VqPhysicalUIHotfix.leagueAction(night);
const leavesChoice = () => same(actionOf(leagueNight()), CHOICE_OF_TWO);

/**
 * With the first of two matches out of the way, only the second is left and must be named by its
 * id. What resolve returns is ignored; it works by changing the night or the match.
 */
const skips = (resolve: (night: NightRecord, match: MatchRecord) => unknown) => () => {
  const night = leagueNight();
  resolve(night, night.matches[0]!);
  return actionOf(night).matchId === night.matches[1]!.id;
};

export const nightScreen = screen(() => {
  // Fetched before leagueNight, which stops drawing; the function held here is the one that really
  // draws.
  const { renderApp } = ops;
  leagueNight();
  renderApp();
});

export const nextActionRows: Group['checks'] = {
  '01 League Stage does not duplicate the current-round Continue control': onScreen(
    nightScreen,
    offering('.league-night'),
    silentOn('CONTINUE LEAGUE NIGHT'),
    lacking('[data-ui652-continue]'),
  ),
  '02 Continue keeps multiple ready matches in League Night context': leavesChoice,
  '03 Active and ready matches retain explicit League Night selection': () => {
    const night = leagueNight();
    // Starting the second match must not narrow the choice: the running one and the ready one
    // still count as two.
    ops.startMatch(night, night.matches[1]!);
    return same(actionOf(night), CHOICE_OF_TWO);
  },
  '04 Completed Match is skipped': skips(play),
  '05 Cancelled Match is not selected': skips((_night, match) => Object.assign(match, { status: 'cancelled' })),
  '06 Final Stage completion offers no nonexistent Next Match': () => {
    const { kind, label, matchId } = actionOf(playedNight());
    return kind === 'complete' && label.includes('COMPLETE LEAGUE NIGHT') && !matchId;
  },
  '07 Ready matches retain the League Night continuation action': leavesChoice,
  '08 Continue count excludes matches in later stages': () => {
    const night = leagueNight();
    const later = m15dPlan('501:1', undefined, undefined, ['A1', 'C1'], 2);
    // The later stage has only A1 and C1, hence one more match.
    putStage(night, later, stagePlanMatches(later));
    // The length of 3 proves that the later match was added; without it a count of 2 would show
    // nothing.
    return night.matches.length === 3 && actionOf(night).count === 2;
  },
};

function logLeadsToVisits(): boolean {
  // Kept before playedNight stops drawing and put back before goTo, because the rest reads the
  // page.
  const { renderApp } = ops;
  const night = playedNight();
  closeNight(night);
  ops.renderApp = renderApp;
  goTo('history', { historyDetail: null });
  // Read before the tap, which opens the detail in place of the list. Two matches of one leg each
  // then make two leg records, and the first lists its visits in the order thrown.
  const named = textOf('#main h1') === 'Vantor Log';
  tap('[data-history-detail]');
  return (
    named && count('.leg-record') === 2 && same(textsOf('.visit-rows strong', find('.leg-record')), ['180', '0', '121'])
  );
}

function checkpointHoldsOnlyUnfinished(): boolean {
  const match = enterVisits(playX01('A1 C1', { start: 101 }), 60);
  // With no checkpoint the fields are undefined, so the comparison fails instead of throwing.
  const { schema, matchId, score } = readCheckpoint() ?? {};
  // C1 scores nothing and A1 takes the 41 left of 101 - 60; with the match over, the checkpoint
  // must be gone.
  enterVisits(match, 0, 41);
  return same([schema, matchId, score], ['vq-recovery-checkpoint-v1', match.id, 'A1 41 · C1 101']) && !readCheckpoint();
}

function approvalsBlockFinish(): boolean {
  const night = playedNight();
  // The panel is built afresh at each call, so the same question can be put before and after the
  // remote state arrives.
  const mayFinish = () => has('[data-vq10-finish-night]:enabled', parsed(vantorCompletePanel(night)));
  const before = mayFinish();
  // The event key ties the waiting match to this night.
  const matches = [{ id: 'm', status: 'awaiting_approval', revision: 1, eventKey: eventKeyOf(night) }];
  m22ApplyRemoteVenueState({ matches });
  return before && !mayFinish() && String(vantorCompletePanel(night)).includes('awaiting approval');
}

/**
 * In the paste row, blanks and capitals make no difference to what counts as the same name, and
 * the first spelling is kept.
 */
export const leagueOperations = group('7.0.10 Stage 1 League Operations', {
  'Vantor Log naming and match to leg to visit drilldown are installed': logLeadsToVisits,
  'Quick Add bulk parser deduplicates pasted names': () =>
    same(
      bulkParse('Alpha\n alpha \nAlpha\nBeta').map(({ name }) => name),
      ['Alpha', 'Beta'],
    ),
  'Recovery Checkpoint persists only unfinished match context': checkpointHoldsOnlyUnfinished,
  'Vantor Complete blocks finish while approvals remain': approvalsBlockFinish,
});
