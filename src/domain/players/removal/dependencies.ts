/** What refers to a player: events still in play, and history that must stay readable. */
import { type JsonRecord, listOf, recordsIn } from '../../../core/json';
import type { GolfGame, Id, MatchRecord, NightRecord, PlayerId, StateDocument } from '../../../data/records';
import { tournamentMatches, tournamentMatchIsCompleted } from '../../tournaments/matches';
import { participantsForMatch } from '../participants';
import { containsPlayerReference } from './references';

interface DependencyContext {
  kind: string;
  id: Id;
  label: string;
}

/**
 * The id sets and matchCount include what was called off, while canPermanentDelete looks only at
 * the two lists of contexts. A player named by nothing but a cancelled match in a proxy night has
 * a matchCount of 1 and can still be deleted.
 */
export interface PlayerDependencyInfo {
  nightIds: Set<Id>;
  golfIds: Set<Id>;
  tournamentIds: Set<Id>;
  matchCount: number;
  activeContexts: DependencyContext[];
  historicalContexts: DependencyContext[];
  hasActiveDependency: boolean;
  hasHistoricalDependency: boolean;
  canPermanentDelete: boolean;
}

/**
 * 'called off' belongs to neither list of contexts, so such a reference alone does not hold a
 * player back from deletion.
 */
type Standing = 'active' | 'historical' | 'called off';
interface Reference extends DependencyContext {
  standing: Standing;
}

/**
 * matchCount adds up the kinds that end in 'match', so a new kind with that ending would be
 * counted too.
 */
const NOUNS = { match: 'match', golf: 'Golf', tournament: 'Tournament', 'tournament-match': 'Tournament match' };
const reference = (kind: keyof typeof NOUNS, id: Id, standing: Standing): Reference => ({
  kind,
  id,
  label: `${standing === 'historical' ? 'Completed' : 'Active'} ${NOUNS[kind]}`,
  standing,
});

const whether = (over: boolean): Standing => (over ? 'historical' : 'active');
const CALLED_OFF: unknown[] = ['cancelled', 'voided'];

/**
 * The winner is asked for separately and may thus be somebody outside the participants. The engine
 * is searched in depth, where a single event { playerId: 'a' } is enough.
 */
const matchNames = (match: MatchRecord, playerId: PlayerId) =>
  participantsForMatch(match).includes(playerId) ||
  match.winnerId === playerId ||
  containsPlayerReference(match.engine, playerId);

const matchReferences = (
  kind: 'match' | 'tournament-match',
  matches: MatchRecord[],
  playerId: PlayerId,
  isCompleted: (match: MatchRecord) => boolean,
) =>
  matches
    .filter(match => matchNames(match, playerId))
    .map(match => {
      // Completion goes first: a match that isCompleted accepts stays history whatever its status
      // says. Otherwise 'cancelled' gives 'called off', and a status such as 'in-progress' gives
      // 'active'.
      const calledOff = !isCompleted(match) && CALLED_OFF.includes(match.status);
      return reference(kind, match.id, calledOff ? 'called off' : whether(isCompleted(match)));
    });

/**
 * Finds players whom no match names, such as someone merely listed for the night or the winner of
 * a stage plan.
 */
const nightNames = (night: NightRecord, playerId: PlayerId) =>
  listOf(night.participantIds).includes(playerId) ||
  recordsIn(night.participants).some(entry => entry.playerId === playerId) ||
  recordsIn(night.stagePlans).some(
    plan => listOf(plan.participantIds).includes(playerId) || plan.winnerId === playerId,
  );

function nightReferences(night: NightRecord, playerId: PlayerId): Reference[] {
  const matches = matchReferences('match', recordsIn(night.matches), playerId, match => match.status === 'completed');
  // One match that names the player is enough to bring in the night, even when the night's own
  // lists do not.
  if (!matches.length && !nightNames(night, playerId)) return [];
  const label = night.mode === 'casual' ? 'Casual/Practice activity' : 'League activity';
  // The copy of a shared match is never closed: the match tells, or its Golf game.
  const standing = night.vqVenueProxy ? 'called off' : whether(night.status === 'complete');
  // The night and its matches keep separate standings: a running night with a cancelled match
  // gives an active night and a match that is called off.
  return [{ kind: 'night', id: night.id, label, standing }, ...matches];
}

/**
 * The whole game is searched, so the winner of a hole is found even when participantIds is empty.
 */
const golfReferences = (game: GolfGame, playerId: PlayerId): Reference[] =>
  containsPlayerReference(game, playerId) ? [reference('golf', game.id, whether(game.status === 'complete'))] : [];

function tournamentReferences(tournament: JsonRecord, playerId: PlayerId): Reference[] {
  // A match may name a player by a seat alone, where the search of the tournament does not look.
  const matches = tournamentMatches(tournament);
  const played = matchReferences('tournament-match', matches, playerId, tournamentMatchIsCompleted);
  // A player found only in a seat gets the match without the tournament: playerIds ['b'] with a
  // match { a: 'a', b: 'b' } gives a just 'Active Tournament match'.
  if (!containsPlayerReference(tournament, playerId)) return played;
  // Either spelling ends a tournament; another status, or none, leaves it active and so blocks
  // deletion.
  const over = tournament.status === 'completed' || tournament.status === 'complete';
  return [reference('tournament', String(tournament.id), whether(over)), ...played];
}

/** Parts that only old documents have. */
const SOURCES = { stats: 'Stats', records: 'Records', awards: 'Awards', achievements: 'Achievements' };

/**
 * The name of the part serves as both kind and id, so each part gives at most one context however
 * often it names the player. Being historical, that one is enough to prevent deletion.
 */
const sourceReferences = (document: JsonRecord, playerId: PlayerId): Reference[] =>
  Object.entries(SOURCES)
    .filter(([part]) => containsPlayerReference(document[part], playerId))
    .map(([part, name]) => ({ kind: part, id: part, label: `${name} source`, standing: 'historical' }));

/** Each context once, though a record may be listed in several places. */
function contexts(references: Reference[], standing: Standing): DependencyContext[] {
  const found = references.filter(entry => entry.standing === standing);
  // The kind is part of the key because a night and a match may share an id. The map keeps the
  // place of the first entry, so the order of the document survives.
  return [...new Map(found.map(({ kind, id, label }) => [`${kind}:${id}`, { kind, id, label }])).values()];
}

/**
 * Turns the document into one flat list of references, from which the ids, the count and both
 * lists of contexts are then drawn. It changes nothing, so deletePlayerIfSafe can ask it first and
 * stop there.
 */
export function getPlayerDependencyInfo(document: Partial<StateDocument>, playerId: PlayerId): PlayerDependencyInfo {
  const references = [
    ...recordsIn<NightRecord>(document.nights).flatMap(night => nightReferences(night, playerId)),
    ...recordsIn<GolfGame>(document.golfGames).flatMap(game => golfReferences(game, playerId)),
    ...recordsIn(document.tournaments).flatMap(tournament => tournamentReferences(tournament, playerId)),
    ...sourceReferences(document, playerId),
  ];
  const idsOf = (kind: string) => new Set(references.filter(entry => entry.kind === kind).map(entry => entry.id));
  const activeContexts = contexts(references, 'active');
  const historicalContexts = contexts(references, 'historical');
  return {
    nightIds: idsOf('night'),
    golfIds: idsOf('golf'),
    tournamentIds: idsOf('tournament'),
    matchCount: references.filter(entry => entry.kind.endsWith('match')).length,
    activeContexts,
    historicalContexts,
    hasActiveDependency: activeContexts.length > 0,
    hasHistoricalDependency: historicalContexts.length > 0,
    canPermanentDelete: !activeContexts.length && !historicalContexts.length,
  };
}
