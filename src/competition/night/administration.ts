/** Pausing a night, taking it up again, and ending it early. No score is ever touched. */
import { neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { cutShort, stageDone, syncNightStages } from '../../domain/nights/progress';
import { isLive } from '../../domain/nights/scheduling';
import { concludeUnplayed, isSharedNight, type NightAction } from '../../domain/nights/shared-night';
import { stageMatches } from '../../domain/nights/stages/plans';
import { followInRecords, freezeNight } from './closing/close';
import { ensureTieGroups } from './closing/ties';

/** Throws while a score is live, or not yet sent. */
export function vq116AssertIdle(night: NightRecord): void {
  // A night that is not shared may have results in the queue for as long as nobody signs in.
  if (isSharedNight(night) && neighbour('VqM22Sync')?.nightAdminPending?.()) {
    throw new Error('Results are still syncing. Wait until saved scores have reached the host.');
  }
  const golfRuns = state.golfGames.some(game => game.leagueNightId === night.id && game.status === 'active');
  if (golfRuns || night.matches.some(match => isLive(match.status))) {
    throw new Error('Finish the current match and sync its result first. No scores will be discarded.');
  }
}

/** Not saved here. */
export function conclude(night: NightRecord): void {
  const unfinished = syncNightStages(night).filter(
    plan => !stageDone(night, plan) || stageMatches(night, plan).some(cutShort),
  );
  for (const plan of unfinished) Object.assign(plan, { status: 'cancelled', notPlayed: true });
  concludeUnplayed(night);
  night.vqConcluded = true;
  night.currentMatchId = null;
  freezeNight(night, ensureTieGroups(night));
  followInRecords(night);
}

/** A shared night changes when the backend's answer comes back. An error is for the user. */
export async function vq116ChangeNight(night: NightRecord, action: NightAction): Promise<void> {
  if (action !== 'resume') vq116AssertIdle(night);
  if (isSharedNight(night)) {
    await neighbour('VqM22Sync')!.changeNightLifecycle!(night.id, action);
    return;
  }
  change(() => {
    night.vqPaused = action === 'pause';
    if (action === 'conclude') conclude(night);
  });
}
