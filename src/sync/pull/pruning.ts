/** Takes deleted players, matches and nights out of a copy of the state document, with all that refers to them. */
import { nowISO } from '../../core/clock';
import { isRecord, type JsonRecord } from '../../core/json';
import type { NightRecord, StateDocument } from '../../data/records';
import { leavePlay, onlyGame, withdrawNight } from '../../domain/open-play';

/**
 * The sets hold unknown, so any value met in the document can be looked up as it is.
 */
export interface Removed {
  /** By their local ids. */
  players: Set<unknown>;
  /**
   * Golf games are matched by this set too, since entries of any list are tested by their own id.
   */
  matches: Set<unknown>;
  nights: Set<unknown>;
  /** By the service's ids. */
  sharedMatches: Set<unknown>;
}

const PLAYER_FIELDS = ['playerId', 'winnerId', 'championId', 'holderId'];

/**
 * Looks at any depth, but a bare id counts only as an array element or under one of the fields
 * above. With p1 removed, { teams: [['p1', 'p2']] } refers to them through the inner array; an
 * object key does not count.
 */
export function refersTo(value: unknown, players: Set<unknown>): boolean {
  if (!players.size) return false;
  if (Array.isArray(value)) return value.some(part => players.has(part) || refersTo(part, players));
  if (!isRecord(value)) return false;
  return (
    PLAYER_FIELDS.some(field => players.has(value[field])) || Object.values(value).some(part => refersTo(part, players))
  );
}

function isGone(part: unknown, listName: string, { players, matches, sharedMatches }: Removed): boolean {
  if (!isRecord(part)) return players.has(part);
  if (players.has(part.playerId) || players.has(part.id) || matches.has(part.id)) return true;
  // Only in these lists does an entry fall because a player occurs somewhere inside it. A night
  // whose match had p1 stays in its list and loses just that match.
  return (
    sharedMatches.has(part.venueCanonicalId) ||
    (/matches|fixtures|golfGames/i.test(listName) && refersTo(part, players))
  );
}

/**
 * Builds new arrays and records on the way down, so the document passed in stays as it was. The
 * name is the key a value was found under, and the entries of an array go by the name of their
 * list.
 */
function pruned(value: unknown, name: string, removed: Removed): unknown {
  const { players, matches } = removed;
  if (Array.isArray(value)) {
    return value
      .filter(part => !isGone(part, name, removed))
      .map(part => (typeof part === 'object' ? pruned(part, name, removed) : part));
  }
  if (isRecord(value)) {
    // Tables keyed by id lose the whole entry: without p1, { p1: 3, p2: 5 } becomes { p2: 5 }.
    const kept = Object.entries(value).filter(([key]) => !players.has(key) && !matches.has(key));
    return Object.fromEntries(kept.map(([key, part]) => [key, pruned(part, key, removed)]));
  }
  // A single value is cleared only where its key speaks of players or matches, so other text that
  // happens to equal an id survives.
  if (players.has(value) && /player|winner|champion|holder|stats|history/i.test(name)) return null;
  return matches.has(value) && /match/i.test(name) ? null : value;
}

/** The record around one game is nothing without it. */
const isEmptyShell = (night: NightRecord, document: StateDocument) =>
  (night.mode === 'casual' || night.vqVenueProxy) && !onlyGame(night, document);

/** Nothing points at a night or a Golf game that has gone. */
function clearPointers(document: StateDocument, before: StateDocument): void {
  const idsOf = ({ nights, golfGames }: StateDocument) => [...nights, ...golfGames].map(record => record.id);
  const kept = new Set(idsOf(document));
  // Told by comparison, which also catches proxies and empty shells that were in no set. It
  // therefore has to run after the last night has been filtered out.
  const gone = new Set<unknown>(idsOf(before).filter(id => !kept.has(id)));
  const { ui } = document;
  for (const night of before.nights.filter(({ id }) => gone.has(id))) withdrawNight(night, 'home', document);
  if (gone.has(document.currentGolfId)) leavePlay({ page: 'home' }, document);
  if (gone.has(ui.historyDetail?.id)) ui.historyDetail = null;
  for (const plan of document.nights.flatMap(night => night.stagePlans ?? [])) {
    if (gone.has(plan.golfGameId)) plan.golfGameId = null;
  }
}

export function withoutRemoved(before: StateDocument, removed: Removed): StateDocument {
  const { players, matches, nights, sharedMatches } = removed;
  const losesMatch = (night: NightRecord) =>
    night.matches.some(match => matches.has(match.id) || refersTo(match, players));
  // Nights and their golf games go here, because the walk below does not look at the set of
  // nights. Results are cleared here too, while the lost match can still be found.
  const remaining: JsonRecord = {
    ...before,
    nights: before.nights
      .filter(night => !nights.has(night.id) && !(night.vqVenueProxy && sharedMatches.has(night.venueCanonicalMatchId)))
      .map(night => (losesMatch(night) ? { ...night, results: null } : night)),
    golfGames: before.golfGames.filter(game => !nights.has(game.leagueNightId)),
  };
  const document = pruned(remaining, '', removed) as StateDocument;
  // Whether a shell is empty shows only once its matches and golf games have been pruned.
  document.nights = document.nights.filter(night => !isEmptyShell(night, document));
  clearPointers(document, before);
  if (players.size) {
    const removal = { removedAt: nowISO(), shared: true };
    // Pruning dropped these ids as keys from the removals as well, so they are put back from the
    // earlier document. A player already noted there keeps that entry and its time.
    const added = [...players].map(id => [id, before.localPlayerRemovals?.[id as string] ?? removal]);
    document.localPlayerRemovals = { ...before.localPlayerRemovals, ...Object.fromEntries(added) };
  }
  return document;
}
