/** What the service is told of a player and a night, and the hashes by which a change is noticed. */
import { FIRST_FIELDS, PROFILE_FIELDS, type Profile, profileIn } from '../../core/profile';
import type { MatchRecord, NightRecord, PlayerRecord } from '../../data/records';

/** FNV-1a over the 16-bit units of the JSON text. The order of members counts, so every view has a fixed one. */
export function hashObject(value: unknown): string {
  const text = JSON.stringify(value);
  let hash = 2166136261;
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  return (hash >>> 0).toString(16);
}

export const playerView = (player: PlayerRecord) => ({
  displayName: player.displayName || player.realName || '',
  photoPath: player.photoPath || null,
  // Hiding somebody on this device tells the league nothing.
  active: player.active !== false || Boolean(player.hiddenOnDevice),
});

const wholeProfile = (player: PlayerRecord): Profile => ({
  ...profileIn({ ...player, realName: player.realName || player.displayName }),
  nameMode: player.nameMode === 'nickname' ? 'nickname' : 'real',
  playerType: player.playerType === 'guest' ? 'guest' : 'full',
});

/** A record that is older than a field tells nothing of it: another device may have filled it in. */
export const playerProfile = (player: PlayerRecord): Partial<Profile> => {
  const isTold = ([name]: [string, unknown]) =>
    FIRST_FIELDS.includes(name as keyof Profile) || player[name as keyof Profile] !== undefined;
  return Object.fromEntries(Object.entries(wholeProfile(player)).filter(isTold));
};

export interface PlayerHashes {
  hash: string;
  profileHash: string;
}

/** A field that came later counts only where it is filled in: or every device would take all its players for edited. */
function hashedProfile(profile: Profile): Partial<Profile> {
  const filled = PROFILE_FIELDS.flatMap(([name, { empty }]) => (profile[name] === empty ? [] : [name]));
  return Object.fromEntries([...new Set([...FIRST_FIELDS, ...filled])].map(name => [name, profile[name]]));
}

/** A shared photo may be 90,000 characters, too many to hash at every dart. */
const hashed = new WeakMap<PlayerRecord, { values: unknown[]; hashes: PlayerHashes }>();

export function playerHashes(player: PlayerRecord): PlayerHashes {
  const [view, profile] = [playerView(player), wholeProfile(player)];
  const values = [...Object.values(view), ...Object.values(profile)];
  const known = hashed.get(player);
  if (known?.values.every((value, index) => value === values[index])) return known.hashes;
  const hashes = { hash: hashObject(view), profileHash: hashObject(hashedProfile(profile)) };
  hashed.set(player, { values, hashes });
  return hashes;
}

/** Of a night, a match or a Golf game, here or on the service. */
export const isFinished = ({ status }: { status: string }): boolean => status === 'complete' || status === 'completed';

export const nightView = (night: NightRecord) => ({
  leagueDate: night.date,
  name: night.name || `${night.date || 'League'} League Night`,
  status: isFinished(night) ? 'complete' : 'open',
  participantIds: [...(night.participantIds ?? [])],
  registrationScopeKey: night.registrationScopeKey || null,
  practiceNight: night.nightType === 'practice',
});

declare module '../../data/records' {
  interface MatchRecord {
    /** Of older records, whose type is just `x01`. */
    startScore?: number;
  }
}

export function normalizeGameType(match: MatchRecord): string {
  if (match.challengeGame) return match.challengeGame;
  if (match.type === 'x01') return `x01-${match.startScore || match.scoringMode || 501}`;
  return String(match.type || 'unknown');
}
