/** Players and matches with fixed ids, by which a harness finds them again. */
import { today } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import { state } from '../../data/document';
import type { Id, MatchRecord, MatchSide, NightRecord, PlayerId } from '../../data/records';
import { newEngine } from '../../domain/match/families';
import { makeMatch } from '../../domain/match/record';
import { aPlayer } from '../fixtures/records';

export type Name = string | readonly [displayName: string, firstName: string, lastName: string];

/** Puts them at the end of the roster, in the place of any with their ids: the prefix and 1, 2, 3 and so on. */
export function enrol(prefix: string, names: readonly Name[]): PlayerId[] {
  const players = names.map((name, place) => {
    const [displayName, firstName, lastName] = typeof name === 'string' ? [name, name, ''] : name;
    return aPlayer(`${prefix}${place + 1}`, displayName, { firstName, lastName });
  });
  const ids = players.map(player => player.id);
  state.players = [...state.players.filter(player => !ids.includes(player.id)), ...players];
  return ids;
}

/** Four players as two pairs. */
export const pairsOf = (prefix: string, ids: readonly PlayerId[], names: readonly [string, string]): MatchSide[] =>
  names.map((displayName, place) => ({
    id: `${prefix}${place + 1}`,
    playerIds: ids.slice(place * 2, place * 2 + 2),
    displayName,
    competitionEntryId: null,
  }));

export type GameFields = JsonRecord & { type: string };

export function plannedMatch(id: Id, playerIds: readonly PlayerId[], game: GameFields): MatchRecord {
  const legWins = Object.fromEntries(playerIds.map(playerId => [playerId, 0]));
  const fields = { ...game, id, playerIds, legWins };
  return makeMatch(playerIds[0]!, playerIds[1]!, 1, game.type, null, 1, 1, 'double', fields);
}

export function begunMatch(id: Id, playerIds: readonly PlayerId[], game: GameFields, sides?: MatchSide[]): MatchRecord {
  const match = plannedMatch(id, playerIds, game);
  Object.assign(
    match,
    { status: 'in-progress', playMode: sides ? 'teams' : 'individual' },
    sides && { sides: clone(sides) },
  );
  match.engine = newEngine(match);
  return match;
}

/** What a scorer asks of the record around a match that is in no document. */
export const casualContext = (id: Id): NightRecord =>
  ({ id, mode: 'casual', date: today(), status: 'in-progress', matches: [] }) as unknown as NightRecord;
