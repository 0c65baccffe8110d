/**
 * A host's device and the service tell each other what they have, whenever they may not have grown up together: after an
 * import, or when an older copy of the data was put back. Of each record, the higher revision holds.
 */
import type { LeagueCall } from '../http/call';
import { Packed, upTo } from '../http/packed';
import { refuse } from '../http/refusal';
import { asOffered, listOfParts, payloadOf, resultPart } from '../results/official';
import { keptId, takeTold, toldRevision } from '../store/put-back';
import type { Night } from '../store/records';
import { revise } from '../store/revisions';
import { listedEvent } from '../tournaments/view';
import { matchViews } from '../venue/matches';
import { configurationIn } from './configuration';
import { deleteAgain, deleteMatchesOf, deletionsIn, isPlayedOn, wasDeleted } from './deletions';
import { markPaused } from './lifecycle';
import { detailsIn, nightOf, nightRows, POLICIES, wholeNightView, withStagePlayers } from './nights';
import { listPlayers } from './players';
import { recogniseMatches } from './recognition';
import { resultsOf } from './tables';

export function meet(call: LeagueCall): Packed {
  const { db, organizationId } = call;
  deleteAgain(call);
  const results = db.results.all({ organizationId });
  const answer = {
    // Their photos come with the next pull, or a slow network would never let a meeting end.
    players: listPlayers(call).players.map(({ photoPath, ...player }) => player),
    leagueNights: nightRows(db, organizationId, true),
    results: results.map(({ id, matchId, nightId, revision }) => ({ id, matchId, leagueNightId: nightId, revision })),
    deletions: deletionsIn(call),
    tournaments: db.events.all({ organizationId }).map(event => listedEvent(db, event)),
    ...recogniseMatches(call),
  };
  return new Packed(JSON.stringify(answer));
}

/** Stages have a revision of their own. */
function takeStages(call: LeagueCall, night: Night): void {
  const { db, body } = call;
  const revision = toldRevision(body, 'configurationRevision');
  const stored = db.configurations.find({ id: night.id });
  if (!body.has('configuration') || revision <= (stored?.revision ?? 0)) return;
  const configuration = configurationIn(call);
  // The night was reset, and nothing from before counts, unless somebody has gone on with that since.
  if (stored && stored.configuration.eventKey !== configuration.eventKey) {
    if (isPlayedOn(call, night.id)) return;
    deleteMatchesOf(db, night);
  }
  if (stored) revise(db.configurations, stored, { configuration, revision, authorId: null });
  else db.configurations.insert({ id: night.id, configuration, revision });
  db.nights.update(night, { participantIds: withStagePlayers(call, night, night.participantIds) });
}

/** By a device that knows more than an older copy of the data. */
export function tellNight(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const [id, clientId] = [body.uuid('leagueNightId'), body.uuid('clientLeagueNightId')];
  if (wasDeleted(call, 'night', id)) refuse('league_night_deleted');
  const known = db.nights.find({ organizationId, id }) ?? db.nights.find({ organizationId, clientId });
  const details = {
    ...detailsIn(body, known, ['open', 'completed', 'cancelled']),
    paused: body.flag('paused'),
    concluded: body.flag('concluded'),
    participantIds: body.uuids('participantIds').filter(player => db.players.find({ organizationId, id: player })),
    resultPolicy: body.oneOf('resultPolicy', POLICIES),
  };
  // Whoever has played on since would be closed out in the middle of a match, or stopped after it.
  const goesOn = known?.status === 'open' && isPlayedOn(call, known.id);
  if (goesOn) Object.assign(details, { status: 'open', paused: known.paused && details.paused, concluded: false });
  const origin = { ...keptId(call, db.nights, 'leagueNightId'), organizationId, clientId };
  const night = takeTold(call, db.nights, known, details, origin);
  if (goesOn) revise(db.nights, night, {});
  markPaused(db, night);
  takeStages(call, night);
  return { taken: wholeNightView(db, night) };
}

/** With every result, however long ago. The lists hold those of the last two weeks. */
export function readWholeNight(call: LeagueCall): Packed {
  const { db } = call;
  const night = nightOf(call);
  const found = resultsOf(db, night);
  const payloads = new Map(found.map(result => [result.matchId, result.submissionId]));
  const matches = db.matches.all({ nightId: night.id }).flatMap(match => {
    const id = payloads.get(match.id);
    if (match.published) return match;
    return id ? { ...match, ...asOffered(db, match, payloadOf(db, id)) } : [];
  });
  return new Packed(
    upTo({ leagueNight: wholeNightView(db, night), matches: matchViews(db, matches) }, 'results'),
    ...listOfParts(found.map(result => resultPart(db, result))),
    '}',
  );
}
