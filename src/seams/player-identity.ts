/** `Vq.PlayerIdentity`: who a player is across devices, whether there is an account or not. */
import { isRecord, type JsonRecord, type Unchecked } from '../core/json';
import { Vq } from '../core/root';
import type { PlayerRecord } from '../data/records';
import { participantIdsOf } from '../domain/match/contract';
import { Players } from '../domain/players/module';
import { Auth } from './auth';

declare module '../data/records' {
  /** Of players that came from elsewhere: their id in the league. */
  interface PlayerRecord {
    organizationPlayerId?: string;
    canonicalPlayerId?: string;
  }
}

/**
 * Takes the first truthy value and makes it a string, so '' and 0 are passed over like a missing
 * value: text('', 7) gives '7', and text(undefined, '') gives null.
 */
const text = (...values: unknown[]): string | null => {
  const value = values.find(Boolean);
  return value ? String(value) : null;
};

/** Of a player's record or id; null when there is no such player. */
export function fromPlayer(playerOrId: unknown) {
  // A record is used as it stands, even when its id is not on the roster; anything else is looked
  // up as an id and may find nobody.
  const player: Unchecked<PlayerRecord> | null = isRecord(playerOrId) ? playerOrId : Players.byId(playerOrId);
  if (!player) return null;
  const organizationPlayerId = text(player.organizationPlayerId, player.canonicalPlayerId);
  // The stable key prefers the league's id over the local one: a player with id 'p1' and league id
  // 'o9' gets 'o9', and without a league id gets 'p1'. The name on the roster goes before the
  // names on the record passed in, so an old copy of a record still shows the roster's name.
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

type PlayerIdentityRecord = NonNullable<ReturnType<typeof fromPlayer>>;

/**
 * Answers null for a missing match, for somebody who is not in it, and for a participant without a
 * player record, since fromPlayer then finds nobody.
 */
function scheduled(match: JsonRecord | null | undefined, playerId: unknown) {
  if (!match || !participantIdsOf(match).includes(String(playerId))) return null;
  const identity = fromPlayer(playerId);
  return identity && Object.freeze({ ...identity, kind: 'scheduled-player', matchId: text(match.id) });
}

/**
 * Describes who is signed in on this device, apart from any player. The roles are copied into a
 * new array, so changing that array leaves the user's own list alone.
 */
function currentActor() {
  const user = Auth.currentUser();
  return Object.freeze({
    kind: user.type === 'guest' ? 'guest-device' : 'account',
    accountId: user.id ?? null,
    displayName: user.displayName || 'Guest',
    roles: [...(user.roles ?? [])],
    permissions: Auth.permissions(),
  });
}

type AccountResolver = (identity: PlayerIdentityRecord) => unknown;
/**
 * One resolver serves the whole module. While it is null, accountFor answers null for everybody.
 */
let resolver: AccountResolver | null = null;

function accountFor(playerOrId: unknown): unknown {
  const identity = fromPlayer(playerOrId);
  // Every falsy answer becomes null, and linkage depends on that because it compares with null
  // alone. The answer is passed on without waiting, so a promise would count as an account.
  return (identity && resolver?.(identity)) || null;
}

export const PlayerIdentity = Vq.define('PlayerIdentity', {
  owner: 'stable-player-identity-boundary',
  contractVersion: 1,
  fromPlayer,
  scheduled,
  currentActor,
  stablePlayerKey: (playerOrId: unknown) => fromPlayer(playerOrId)?.stableKey ?? null,
  useAccountResolver(next: AccountResolver | null = null): unknown {
    // The check comes before the assignment, so a refused value leaves the former resolver in
    // place. A call without an argument removes it.
    if (next !== null && typeof next !== 'function') throw new Error('Player account resolver must be a function.');
    resolver = next;
    return Vq.PlayerIdentity;
  },
  accountFor,
  /** Only a player who is on the roster can have an account. */
  linkage(playerOrId: unknown) {
    const player = fromPlayer(playerOrId);
    // Passes the id and not the record, which makes accountFor look the player up on the roster
    // again. A record with an id unknown there still gives a player, but a null account and linked
    // false.
    const account = player && accountFor(player.playerId);
    return Object.freeze({ player, account, linked: account !== null, optional: true });
  },
  scoring: Object.freeze({
    accountRequired: false,
    identitySource: 'scheduled fixture',
    deviceCredentialSeparate: true,
  }),
  migration: Object.freeze({
    preservePlayerId: true,
    preserveOrganizationPlayerId: true,
    accountAddsCredential: true,
    neverReplacePlayerWithAccount: true,
  }),
});
