/** A new device has sample players, who would stand beside the league's own, some of them under the same name. */
import { nowISO } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { PlayerRecord } from '../../data/records';
import { change } from '../../data/save';
import { draftedPlayers } from '../../domain/players/drafts';
import { playerDependencyInfo } from '../../domain/players/roster';
import { demoRoster } from '../../intake/defaults/initial';
import { isOnlyHere, isStarter } from '../queue/players';
import { playerHashes } from '../queue/views';
import { sharedPlayerId } from '../side';

/**
 * A missing photo and an empty one count as the same.
 */
const looks = (player: PlayerRecord) => JSON.stringify([playerHashes(player), player.photoData || '']);

/** Hides those that nobody has touched or named. */
export function hideSamples(): void {
  // A player whose id is not in the sample roster finds undefined here, which equals no text, and
  // so is never hidden.
  const asMade = new Map(demoRoster().map(sample => [sample.id, looks(sample)]));
  const drafted = new Set(draftedPlayers.flatMap(read => read()));
  // Each condition can save a player: one that is edited, drafted, known to the league or still
  // needed by a record stays visible. Those hidden earlier are passed over, so a second run does
  // not renew their time.
  const unused = state.players.filter(
    player =>
      isStarter(player.id) &&
      isOnlyHere(player.id) &&
      !sharedPlayerId(player.id) &&
      asMade.get(player.id) === looks(player) &&
      !player.hiddenOnDevice &&
      !drafted.has(player.id) &&
      playerDependencyInfo(player.id).canPermanentDelete,
  );
  if (!unused.length) return;
  const removals = unused.map(({ id }) => [id, { removedAt: nowISO(), deviceOnly: true }]);
  const hide = () => {
    // The players stay in the list. The entry here makes the pull pass over a league row that
    // leads to the same id.
    state.localPlayerRemovals = { ...state.localPlayerRemovals, ...Object.fromEntries(removals) };
    for (const player of unused) Object.assign(player, { active: false, hiddenOnDevice: true });
  };
  change(hide, false);
  ops.m22RefreshRemoteView();
}
