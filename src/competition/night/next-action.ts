/** The one thing that the host of a night would do next. */
import { onClick } from '../../core/controls';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { historyPage } from '../../domain/history';
import { currentStage, leaguePlayableFixtures } from '../../domain/nights/progress';
import { golfGameOf, isGolfStage } from '../../domain/nights/stages/plans';
import { activeNight, matchById, openNight } from '../../domain/open-play';
import { startGolfStage } from '../../games/golf/start';
import { askToCloseNight } from './closing/close';

/**
 * `kind` decides which extras are filled: a match brings `matchId` and `stageNumber`, golf brings
 * `stageNumber`, and context brings `count`.
 */
export interface LeagueAction {
  kind: 'view' | 'match' | 'context' | 'golf' | 'complete';
  label: string;
  matchId?: Id;
  stageNumber?: number;
  count?: number;
}

const GO_ON = 'CONTINUE LEAGUE NIGHT';

/**
 * The order of the checks matters. A completed night is answered before its fixtures are looked
 * at, and the current stage is asked for only when no fixture can be played.
 */
export function ui652LeagueAction(night: NightRecord | null | undefined): LeagueAction | null {
  if (!night || night.status === 'cancelled' || night.mode === 'casual') return null;
  if (night.status === 'complete') return { kind: 'view', label: 'VIEW LEAGUE NIGHT RESULTS' };
  const playable = leaguePlayableFixtures(night);
  // With several fixtures the host has to choose, so the night is opened and no match is started.
  // Three playable ones give a count of 3.
  if (playable.length > 1) return { kind: 'context', label: GO_ON, count: playable.length };
  if (playable[0]) {
    // Inside this block `state` is the fixture's state and hides the imported document state.
    const { m, plan, state } = playable[0];
    const label = state === 'in-progress' ? 'CONTINUE MATCH' : 'PLAY MATCH';
    return { kind: 'match', label, matchId: m.id, stageNumber: plan.number || 1 };
  }
  const stage = currentStage(night);
  if (!stage) return { kind: 'complete', label: 'COMPLETE LEAGUE NIGHT / VIEW RESULTS' };
  // The stage is not over, yet none of its fixtures can be played now, so opening the night is all
  // that is left to offer.
  if (!isGolfStage(stage)) return { kind: 'context', label: GO_ON, count: 0 };
  // The golf game decides only the label; the action is the same whether it has been started or
  // not.
  return { kind: 'golf', label: golfGameOf(stage) ? 'CONTINUE CURRENT STAGE' : GO_ON, stageNumber: stage.number };
}

/**
 * Typed by `kind`, so a new kind does not compile until it has a handler here.
 */
const RUNS: Record<LeagueAction['kind'], (night: NightRecord, action: LeagueAction) => unknown> = {
  // The id was taken from a fixture of this same night a moment earlier, which is why both `!`
  // hold.
  match: (night, { matchId }) => ops.startMatch(night, matchById(night, matchId)!),
  golf: (night, { stageNumber }) => startGolfStage(night, stageNumber!),
  context: night => change(() => openNight(night)),
  complete: askToCloseNight,
  // Opens History without picking out this night; `showInHistory` would go to its details.
  view: () => change(() => Object.assign(state.ui, historyPage())),
};

/** False when there is nothing to do. */
export function ui652RunLeagueAction(night: NightRecord | null | undefined): boolean {
  // An action exists only for a night that was given, so `night!` holds below. True means that an
  // action was called, not that it succeeded: its result is dropped, and a host who declines the
  // closing question still gets true.
  const action = ui652LeagueAction(night);
  if (action) RUNS[action.kind](night!, action);
  return Boolean(action);
}

onClick('data-ui652-continue', () => ui652RunLeagueAction(activeNight()));
