/** `Vq.Repositories`: the records of the document by kind. Matches are live; everything else is a copy. */
import { clone, type JsonRecord } from '../core/json';
import { Vq } from '../core/root';
import type { PlayerRecord } from '../data/records';
import { allMatches } from '../domain/match/all-matches';
import type { Contested } from '../domain/sides/sides';
import { Legacy } from './legacy-module';

/**
 * A list that the document lacks reads as empty, so callers need no test for it.
 */
const copies = <T>(values: T[] | undefined): T[] => clone(values ?? []);
/**
 * Ids are compared as strings, so 7 finds '7'. The first hit wins, and it is the live object;
 * `copyOf` is for handing out a detached one.
 */
const byId = <T extends { id: unknown }>(values: T[] | undefined, id: unknown): T | null =>
  values?.find(value => String(value.id) === String(id)) ?? null;
const copyOf = <T extends { id: unknown }>(values: T[] | undefined, id: unknown) => clone(byId(values, id));

const everyMatch = () => allMatches(Legacy.state());

/**
 * A stored result is copied whole. Otherwise one is put together from the winner fields of the
 * match, with null where a field is missing.
 */
const resultOf = (match: Contested) =>
  match.result
    ? clone(match.result as JsonRecord)
    : {
        matchId: match.id,
        winnerParticipantId: match.winnerId ?? null,
        winnerSideKey: match.winnerSideId ?? null,
        completedAt: match.completedAt ?? null,
      };
/**
 * Worked out anew at each call. A match counts when it is completed or already carries a result,
 * whatever its status.
 */
const allResults = (): JsonRecord[] =>
  (everyMatch() as Contested[]).filter(match => match.status === 'completed' || match.result).map(resultOf);

const group = <T extends object>(api: T) => Object.freeze(api);

Vq.Repositories = Object.freeze({
  apiVersion: 1,
  stateVersion: 11,
  authoritative: true,
  owner: 'state11-repository-boundary',
  Players: group({
    all: () => copies(Legacy.state().players),
    get: (id: unknown) => copyOf(Legacy.state().players, id),
    // Replaces the player with the same id in its place, or appends a new one. With five players
    // an unknown id gives `splice(5, 1, …)`, which removes nothing and adds at the end. What is
    // stored is a clone, so later changes to the returned object, the caller's own, do not reach
    // the document.
    save(player: PlayerRecord) {
      const { players } = Legacy.state();
      const place = players.findIndex(known => String(known.id) === String(player.id));
      players.splice(place < 0 ? players.length : place, 1, clone(player));
      Legacy.save();
      return player;
    },
  }),
  Matches: group({
    get: (id: unknown) => byId(everyMatch() as { id: unknown }[], id),
    all: everyMatch,
    // Stamps the object it is given and saves the document, but does not put the match into it.
    // The argument therefore has to be the live match from `get` or `all`.
    save<T extends JsonRecord>(match: T): T {
      (match as JsonRecord).updatedAt = Legacy.now();
      Legacy.save();
      return match;
    },
  }),
  Competitions: group({
    leagues: () => copies(Legacy.state().leagues),
    tournaments: () => copies(Legacy.state().tournaments),
    nights: () => copies(Legacy.state().nights),
    getLeague: (id: unknown) => copyOf(Legacy.state().leagues, id),
    getTournament: (id: unknown) => copyOf(Legacy.state().tournaments, id),
    getNight: (id: unknown) => copyOf(Legacy.state().nights, id),
    // Takes no record: it saves the document as it stands.
    save() {
      Legacy.save();
      return true;
    },
  }),
  Settings: group({
    get: () => clone(Legacy.state().settings ?? {}),
    // Replaces the settings as a whole instead of merging, so a call without a value empties them.
    // The answer is the live object in the document, unlike the copy from `get`.
    save(value?: object) {
      const document = Legacy.state();
      document.settings = clone(value ?? {}) as typeof document.settings;
      Legacy.save();
      return document.settings;
    },
  }),
  Results: group({
    all: allResults,
    get: (matchId: unknown) => allResults().find(result => String(result.matchId) === String(matchId)) ?? null,
  }),
  Stats: group({
    snapshot() {
      const { players, nights, golfGames, tournaments } = Legacy.state();
      return {
        players: copies(players),
        nights: copies(nights),
        golfGames: copies(golfGames),
        tournaments: copies(tournaments),
      };
    },
  }),
});
