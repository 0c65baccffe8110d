/** A night that the league knows is deleted there first, or the next pull would bring it back. */
import { neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { sharedPlay } from '../../domain/match/result/shared';
import { assignmentExplanation } from '../backend/failure';
import { client } from '../memory';
import { meetFirst } from '../queue/drain';
import { dropRows } from '../queue/rows';
import { saveSide } from '../side';

/** Or the night would still go up at the next sign-in, and come back as one of another device. */
function dropRowsOf(night: NightRecord): void {
  const golf = state.golfGames.filter(game => game.leagueNightId === night.id);
  const ids = new Set([night, ...night.matches, ...golf].map(record => record.id));
  if (dropRows(row => ids.has(row.localId))) saveSide();
}

async function deleteNightEverywhere(night: NightRecord): Promise<void> {
  const sync = neighbour('VqM22Sync');
  if (client.side.unrecognised?.nights[night.id]) await meetFirst();
  const entry = sync?.nightSyncEntry?.(night.id);
  const view = sync?.recoveryState?.();
  const sharedId =
    entry?.canonicalId ?? view?.matches.find(({ id }) => id === night.venueCanonicalMatchId)?.leagueNightId;
  if (!sharedId) {
    if (night.vqRemoteOnly) throw new Error('Refresh the League Night, then delete it again.');
    if (entry) dropRowsOf(night);
    return;
  }
  if (!sync?.deleteLeagueNight) throw new Error('Update required before deleting this synced League Night.');
  const revision = entry?.revision ?? view?.nights.find(({ id }) => id === sharedId)?.revision;
  await sync.deleteLeagueNight(sharedId, revision).catch(error => {
    throw new Error(assignmentExplanation(error), { cause: error });
  });
}
sharedPlay.deleteNight = deleteNightEverywhere;
