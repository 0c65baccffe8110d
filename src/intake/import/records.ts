/** Whether the nights and golf games of a backup hang together. */
import { isRecord, type JsonRecord, type Unchecked } from '../../core/json';
import type { GolfGame, Id, NightRecord, StateDocument } from '../../data/records';
import {
  checkLeague,
  claimId,
  type KnownRecords,
  listIn,
  named,
  rcRequire,
  rcRequireUniqueIds,
  rcValidateKnownPlayerRefs,
  rcValidateMatchPlayers,
  recordsAt,
  requireKnown,
} from './references';
import { checkContext, checkTournaments } from './tournaments';

/**
 * Goes from the night's own references to its seats, stage plans and matches, and throws at the
 * first fault. Lists that are absent count as empty.
 */
function checkNight(night: Unchecked<NightRecord>, known: KnownRecords): void {
  const { players } = known;
  const label = `Night ${night.id}`;
  checkLeague(night, label, known);
  requireKnown(listIn(night, 'participantIds', label), players, id => `${label} references missing player ${id}.`);
  for (const seat of listIn(night, 'participants', label)) {
    // A seat must name a player: without a playerId it is refused, whereas a winner may be absent.
    rcRequire(isRecord(seat) && players.has(seat.playerId), `${label} participant references a missing player.`);
  }
  for (const plan of recordsAt(night, 'stagePlans', label)) {
    const ids = listIn(plan, 'participantIds', `${label} stage`);
    requireKnown(ids, players, id => `${label} stage references missing player ${id}.`);
    // With no winner yet, named gives an empty list and nothing is checked.
    requireKnown(named(plan.winnerId), players, () => `${label} stage winner is missing.`);
  }
  // Kept per night, so two nights may both have a match m1.
  const matchIds = new Set<unknown>();
  for (const match of listIn(night, 'matches', label)) {
    const duplicate = (id: string) => `${label} contains duplicate match ID ${id}.`;
    const id = claimId(match, matchIds, `${label} has a match without a stable ID.`, duplicate);
    // The cast holds because claimId has already refused whatever is not a record.
    rcValidateMatchPlayers(match as JsonRecord, `${label} match ${id}`, players);
  }
}

export function checkGolf(game: Unchecked<GolfGame>, known: KnownRecords): void {
  const { players, nights } = known;
  const label = `Golf game ${game.id}`;
  checkLeague(game, label, known);
  requireKnown(named(game.leagueNightId), nights, id => `${label} references missing League Night ${id}.`);
  // Three places can name golfers. They are put into one list, as a stranger in any of them gets
  // the same message; golfers without a playerId are passed over.
  const golfers = [
    ...listIn(game, 'participantIds', label),
    ...recordsAt(game, 'players', label).flatMap(golfer => named(golfer.playerId)),
    ...listIn(game, 'currentTurnOrder', label),
  ];
  requireKnown(golfers, players, id => `${label} references missing player ${id}.`);
  requireKnown(named(game.winnerId), players, () => `${label} winner is missing.`);
  // Both parts are searched under the game's own label, so a fault in the first dart reads `Golf
  // game golf.0.playerId`.
  for (const part of [game.holeResults, game.darts]) rcValidateKnownPlayerRefs(part, label, players);
}

/** How the lists of a document are called in messages. */
declare module '../../data/records' {
  /** What older releases kept beside the records that it follows from. */
  interface StateDocument {
    stats?: unknown;
    records?: unknown;
    awards?: unknown;
    achievements?: unknown;
  }
}

/**
 * The keys also decide which lists are checked for ids.
 */
const LABELS = {
  players: 'players',
  leagues: 'leagues',
  nights: 'nights',
  golfGames: 'Golf games',
  tournaments: 'Tournaments',
};

export function checkIds(backup: JsonRecord): void {
  for (const [part, label] of Object.entries(LABELS)) rcRequireUniqueIds(backup[part], label);
}

/**
 * A set of unknown values, so that an unchecked reference of whatever type can be looked up.
 */
const idsOf = (records: readonly { id: Id }[]) => new Set<unknown>(records.map(record => record.id));

export const knownIn = ({ players, leagues, nights }: StateDocument): KnownRecords => ({
  players: idsOf(players),
  leagues: idsOf(leagues),
  nights: idsOf(nights),
});

/** For a document whose records all have ids of their own. */
export function checkReferences(document: StateDocument): void {
  const { nights, golfGames, tournaments = [] } = document;
  // Taken once from the whole document, so the order of the records does not matter.
  const known = knownIn(document);
  for (const night of nights) checkNight(night, known);
  for (const game of golfGames) checkGolf(game, known);
  checkTournaments(tournaments, known);
  // These have no fixed form, so they are searched at every depth for members that name players.
  for (const part of ['stats', 'records', 'awards', 'achievements'] as const) {
    rcValidateKnownPlayerRefs(document[part], part, known.players);
  }
  // Comes last because the context points to a tournament match, and the tournaments have been
  // checked by then.
  checkContext(document);
}
