/** Whether the tournaments of a backup hang together, and the tournament match left open in it exists. */
import type { JsonRecord } from '../../core/json';
import type { MatchRecord, StateDocument, TournamentRecord } from '../../data/records';
import { matchOfContext, v47TournamentMatches, v50EventStageMatches } from '../../domain/tournaments/matches';
import {
  checkLeague,
  claimId,
  isPresent,
  type KnownIds,
  type KnownRecords,
  listIn,
  named,
  rcPlainObject,
  rcRequire,
  rcValidateKnownPlayerRefs,
  rcValidateMatchPlayers,
  recordsAt,
  requireKnown,
} from './references';

/** What a staged match must hold, or must not, by its status. */
function checkState({ id, status, engine, winnerId, a, b, venueCanonicalId }: MatchRecord): void {
  // A hosted tournament that is called off leaves its open matches as they were, cancelled.
  if (status === 'cancelled' && venueCanonicalId) return;
  // Presence alone is tested from here on, so the content of an engine or a winner id is not
  // looked at.
  const [started, won] = [isPresent(engine), isPresent(winnerId)];
  if (status === 'not-started') {
    rcRequire(!started && !won, `NEW CompetitionMatch ${id} has scorer/result data.`);
  } else if (status === 'in-progress') {
    const playable = started && isPresent(a) && isPresent(b);
    rcRequire(playable, `RESUMABLE CompetitionMatch ${id} needs participants and an engine.`);
  } else {
    // What reaches this branch must be completed. A cancelled match with no venueCanonicalId
    // missed the early return above and is refused here as unsupported.
    rcRequire(status === 'completed', `CompetitionMatch ${id} has unsupported status ${status}.`);
    // A completed match needs a winner but no engine, so a bare result passes.
    rcRequire(won, `Completed CompetitionMatch ${id} needs a winner.`);
  }
}

/** Ids that no two tournaments may share. */
interface TakenIds {
  /**
   * Stage ids and match ids are kept apart: a stage and a match may carry the same id, two stages
   * may not.
   */
  stages: Set<unknown>;
  matches: Set<unknown>;
}
/**
 * Hands back the claimed id for use in later messages. Staged and classic matches claim from the
 * same set, so an id may not appear once in each kind.
 */
const claimMatch = (match: MatchRecord, { matches }: TakenIds, label: string) =>
  claimId(match, matches, `${label} without a stable ID.`, id => `Duplicate competition match ID ${id}.`);

/**
 * Claims the stage id first, because the label of the later messages and the back reference of the
 * matches both depend on it. The first rule that fails ends the check through its exception.
 */
function checkStage(stage: JsonRecord, tournament: TournamentRecord, players: KnownIds, taken: TakenIds): void {
  const stageId = claimId(
    stage,
    taken.stages,
    `Tournament ${tournament.id} has a stage without a stable ID.`,
    id => `Duplicate Tournament stage ID ${id}.`,
  );
  const label = `Tournament stage ${stageId}`;
  requireKnown(listIn(stage, 'entrants', label), players, id => `${label} references missing player ${id}.`);
  for (const group of recordsAt(stage, 'groups', label)) {
    const members = listIn(group, 'playerIds', 'Tournament group');
    requireKnown(members, players, id => `Tournament group references missing player ${id}.`);
  }
  for (const match of v50EventStageMatches(stage)) {
    const id = claimMatch(match, taken, `${label} has a CompetitionMatch`);
    // A match must point back at the very tournament and stage that hold it. A match copied from
    // another stage fails here even if its own id is new.
    rcRequire(match.tournamentId === tournament.id, `CompetitionMatch ${id} has the wrong tournamentId.`);
    rcRequire(match.tournamentStageId === stageId, `CompetitionMatch ${id} has the wrong tournamentStageId.`);
    rcValidateMatchPlayers(match, `Tournament ${tournament.id} match ${id}`, players);
    checkState(match);
  }
}

/**
 * Older tournaments keep their matches outside stages, so there is no back reference to compare,
 * and checkState is not applied to them.
 */
function checkClassic(tournament: TournamentRecord, players: KnownIds, taken: TakenIds): void {
  const label = `Legacy Tournament ${tournament.id}`;
  for (const match of v47TournamentMatches(tournament)) {
    const id = claimMatch(match, taken, `${label} has a match`);
    rcValidateMatchPlayers(match, `${label} match ${id}`, players);
  }
  // The containers are searched for player references as well, since they can name players outside
  // the matches checked above.
  for (const part of [tournament.groups, tournament.bracket, tournament.rounds]) {
    rcValidateKnownPlayerRefs(part, label, players);
  }
}

function checkTournament(tournament: TournamentRecord, known: KnownRecords, taken: TakenIds): void {
  const { players } = known;
  const label = `Tournament ${tournament.id}`;
  checkLeague(tournament, label, known);
  requireKnown(listIn(tournament, 'playerIds', label), players, id => `${label} references missing player ${id}.`);
  const seeds = listIn(tournament, 'seedOrder', label);
  requireKnown(seeds, players, id => `${label} seed order references missing player ${id}.`);
  requireKnown(named(tournament.championId), players, () => `${label} champion is missing.`);
  requireKnown(named(tournament.winnerId), players, () => `${label} winner is missing.`);
  // An eventVersion that is absent or 0 means the classic layout. The return keeps such a
  // tournament from being asked for eventStages.
  if (!tournament.eventVersion) {
    checkClassic(tournament, players, taken);
    return;
  }
  // This has to come before the loop, which would otherwise fail on a missing list with a plain
  // TypeError instead of this message.
  rcRequire(Array.isArray(tournament.eventStages), `${label} is missing eventStages.`);
  for (const stage of tournament.eventStages) checkStage(stage, tournament, players, taken);
}

/** The open tournament match that the interface remembers. */
export function checkContext({ ui, tournaments }: StateDocument): void {
  const context: unknown = ui.competitionContext;
  // No remembered match is a valid state. Once a context is present, it must be well formed and
  // lead to a match.
  if (!isPresent(context)) return;
  rcRequire(rcPlainObject(context) && context.contextType === 'tournament', 'ui.competitionContext is invalid.');
  const message = 'ui.competitionContext points to a missing Tournament match.';
  rcRequire(matchOfContext(tournaments, context), message);
}

export function checkTournaments(tournaments: readonly TournamentRecord[], known: KnownRecords): void {
  // One pair of sets serves the whole list, which is what makes ids unique across tournaments and
  // not just inside one. They are made anew for each call, so checking the same list twice finds
  // no duplicates.
  const taken: TakenIds = { stages: new Set(), matches: new Set() };
  for (const tournament of tournaments) checkTournament(tournament, known, taken);
}
