/** The name a player is shown by, and when two names are the same. */
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';

export const p2DisplayName = (realName: string, nickname: string, mode: string): string =>
  (mode === 'nickname' && nickname) || realName;

/** Anything but text counts as missing. */
const trimmed = (name: unknown) => (typeof name === 'string' ? name.trim() : '');

/** Puts the name fields of a record in order, in place; a second run changes nothing. */
export function v27ApplyDisplayName(player: PlayerRecord): PlayerRecord {
  player.realName = trimmed(player.realName) || trimmed(player.displayName);
  player.nickname = trimmed(player.nickname);
  if (player.nameMode !== 'nickname' || !player.nickname) player.nameMode = 'real';
  player.displayName = p2DisplayName(player.realName, player.nickname, player.nameMode);
  return player;
}

export const normalizeBulkName = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** The form in which names are compared and searched. */
export const p2NormText = (value: unknown): string => normalizeBulkName(String(value ?? '')).toLocaleLowerCase();

/** Everybody who goes by this name, archived, hidden or not. */
export function p2ExactDuplicatePlayers(name: unknown, exceptId?: PlayerId): PlayerRecord[] {
  const wanted = p2NormText(name);
  if (!wanted) return [];
  return state.players.filter(
    ({ id, displayName, realName, nickname }) =>
      id !== exceptId && [displayName, realName, nickname].some(known => p2NormText(known) === wanted),
  );
}
