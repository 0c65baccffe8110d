/** Who a player is across devices, whether there is an account or not. */
import { isRecord } from '../core/json';
import { Players } from '../domain/players/module';

const text = (...values: unknown[]): string | null => {
  const value = values.find(Boolean);
  return value ? String(value) : null;
};

/** Of a player's record or id; null when there is no such player. */
export function fromPlayer(playerOrId: unknown) {
  const player = isRecord(playerOrId) ? playerOrId : Players.byId(playerOrId);
  if (!player) return null;
  const organizationPlayerId = text(player.organizationPlayerId, player.canonicalPlayerId);
  return Object.freeze({
    kind: 'player',
    playerId: text(player.id),
    organizationPlayerId,
    stableKey: text(organizationPlayerId, player.id),
    displayName: text(
      Players.byId(player.id)?.displayName,
      player.displayName,
      player.realName,
      player.nickname,
      'Player',
    ),
    playerType: text(player.playerType, player.type, 'player'),
    accountRequired: false,
  });
}
