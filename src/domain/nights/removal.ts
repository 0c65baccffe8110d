import { state } from '../../data/document';
import type { GolfGame, NightRecord } from '../../data/records';
import { leaveNight } from '../open-play';

/** Takes a night, or a casual game, off this device with all that was scored in it. Not saved here. */
export function vq45RemoveNightLocal(night: NightRecord): void {
  const stageGames = (night.stagePlans ?? []).map(plan => plan.golfGameId);
  const isOfNight = ({ id, leagueNightId }: GolfGame) => leagueNightId === night.id || stageGames.includes(id);
  const removed = state.golfGames.filter(isOfNight).map(game => game.id);
  state.golfGames = state.golfGames.filter(game => !removed.includes(game.id));
  state.nights = state.nights.filter(other => other.id !== night.id);
  leaveNight(night);
}
