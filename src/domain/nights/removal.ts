import { state } from '../../data/document';
import type { GolfGame, NightRecord } from '../../data/records';

/** Takes a night, or a casual game, off this device with all that was scored in it. Not saved here. */
export function vq45RemoveNightLocal(night: NightRecord): void {
  const { ui } = state;
  const stageGames = (night.stagePlans ?? []).map(plan => plan.golfGameId);
  const isOfNight = ({ id, leagueNightId }: GolfGame) => leagueNightId === night.id || stageGames.includes(id);
  const removed = state.golfGames.filter(isOfNight).map(game => game.id);
  state.golfGames = state.golfGames.filter(game => !removed.includes(game.id));
  state.nights = state.nights.filter(other => other.id !== night.id);
  if (state.currentNightId === night.id) state.currentNightId = null;
  if (removed.includes(state.currentGolfId ?? '')) state.currentGolfId = null;
  if (ui.backgroundLeagueId === night.id) ui.backgroundLeagueId = null;
  Object.assign(ui, { nightMatchId: null, currentKind: null, page: 'home', playHub: false });
}
