/** The two ways in which a match comes to be: offered to the venue, or reported as played on the host's device. */
import { nowISO } from '../../src/core/clock';
import { isRecord, type JsonRecord, recordsIn } from '../../src/core/json';
import type { LeagueCall } from '../http/call';
import { Fields, invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import { configurationOf } from '../league/configuration';
import { currentMatches } from '../league/current';
import { wasDeleted } from '../league/deletions';
import { nightOf } from '../league/nights';
import { namedPlayers } from '../league/players';
import { asOnDevice } from '../league/recognition';
import { keptId } from '../store/put-back';
import type { Match } from '../store/records';
import { differs, isRepeat } from '../store/revisions';
import { isBeingPlayed } from '../tournaments/draw';
import { isReserved } from './availability';
import { changeMatch, hostedEventOf, matchAnswer, matchSummary, templateOf } from './matches';

function newMatch(call: LeagueCall): Partial<Match> {
  const { body, organizationId, deviceId } = call;
  const participantIds = namedPlayers(call);
  if (!participantIds.length) invalid('organizationPlayerIds');
  const clientId = body.uuid('clientMatchId');
  return { organizationId, clientId, sourceDeviceId: deviceId, gameType: body.text('gameType'), participantIds };
}

const knownMatch = ({ db, body, organizationId }: LeagueCall) =>
  db.matches.find({ organizationId, clientId: body.uuid('clientMatchId') });

const wasDeletedMatch = ({ db, body, organizationId }: LeagueCall) =>
  db.deletions.find({ organizationId, kind: 'match', clientId: body.uuid('clientMatchId') });

export function reportMatch(call: LeagueCall) {
  const { db, body } = call;
  const known = knownMatch(call);
  if (known) return matchAnswer(db, known, 'unchanged');
  if (wasDeletedMatch(call)) refuse('match_not_found');
  const match = db.matches.insert({
    ...keptId(call, db.matches, 'matchId'),
    ...newMatch(call),
    published: false,
    nightId: nightOf(call, body.uuid('leagueNightId')).id,
    status: 'in_progress',
    // By the device's clock, which may be ahead.
    startedAt: [body.has('startedAt') ? body.time('startedAt') : nowISO(), nowISO()].sort()[0]!,
  });
  return matchAnswer(db, match, 'created');
}

/** Each device of the host makes the final of two groups by itself, and may have chosen another of its tied leaders. */
function publishedFinal(call: LeagueCall, nightId: string | null): Match | undefined {
  const { db, body, organizationId } = call;
  const { template } = body.record('matchConfig');
  if (!nightId || !isRecord(template) || !template.vq46Final) return undefined;
  const ofStage = db.matches.all({ organizationId, nightId, stageNumber: body.count('stageNumber'), published: true });
  return ofStage.find(match => templateOf(match).vq46Final && match.status !== 'cancelled');
}

/** Golf is offered as a stage, and reported by whoever has played it alone as the game that it was. */
function playedGolf(call: LeagueCall, nightId: string | null): Match | undefined {
  const { db, body, organizationId } = call;
  if (!nightId || body.text('gameType') !== 'golf') return undefined;
  const ofStage = db.results.all({ organizationId, nightId, stageNumber: body.count('stageNumber') });
  return ofStage.map(({ matchId }) => db.matches.find({ id: matchId })!).find(match => match.gameType === 'golf');
}

/** The host may have changed the stage just now, while one of its devices still offers what it was. */
function isReplaced({ body }: LeagueCall, configuration: JsonRecord | undefined): boolean {
  const { localMatchId, template } = body.record('matchConfig');
  const ofStage = ({ number, stage }: JsonRecord) => (number ?? stage) === body.count('stageNumber');
  const plan = recordsIn(configuration?.stagePlans).find(ofStage);
  const fixtures = recordsIn(configuration?.matches).filter(ofStage);
  // The final of two groups is made in play.
  if (!plan || (isRecord(template) && template.vq46Final)) return false;
  if ((plan.type === 'golf') !== (body.text('gameType') === 'golf')) return true;
  return fixtures.length > 0 && !fixtures.some(({ id }) => id === localMatchId);
}

function eventTakesMatches(call: LeagueCall, nightId: string | null, eventKey: string | null): boolean {
  const { db, body, organizationId } = call;
  if (!nightId) {
    const event = hostedEventOf(db, { organizationId, eventKey });
    return !event || isBeingPlayed(event);
  }
  if (wasDeleted(call, 'night', nightId)) return false;
  const night = nightOf(call, nightId);
  const configuration = configurationOf(db, nightId);
  const isFromBeforeReset = Boolean(configuration?.resetOperationId) && configuration?.eventKey !== eventKey;
  // What an older copy of the data lacks may be of a night that is over.
  const isOpen = body.flag('lost') || (night.status === 'open' && !night.paused);
  return isOpen && !isFromBeforeReset && !isReplaced(call, configuration);
}

/** Whether the host has made the final of two groups anew, knowing the one that is published now. */
function replacesFinal({ body }: LeagueCall, { matchConfig, revision }: Match): boolean {
  const { template } = body.record('matchConfig');
  if (!isRecord(template) || !template.vq46Final) return false;
  return Boolean(matchConfig?.awaitsFinalists) || template.replacesRevision === revision;
}

/**
 * A corrected result may send another player into a tournament's next match, or into the final of two groups, as long as
 * nobody has taken that.
 */
function pairAnew(call: LeagueCall, match: Match): boolean {
  if (match.status !== 'ready' || isReserved(match)) return false;
  if (match.eventType !== 'tournament' && !replacesFinal(call, match)) return false;
  const participantIds = namedPlayers(call);
  const isSame = !match.matchConfig?.awaitsFinalists && !differs(match, { participantIds });
  if (!participantIds.length || isSame || isRepeat(call, `${match.id} players`, 'stage_locked')) return false;
  changeMatch(call.db, match, { participantIds, matchConfig: call.body.record('matchConfig') });
  return true;
}

/** Whatever keeps a match out is `stage_locked`: any other refusal would fail the host's whole pull. */
export function publishMatch(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const matchConfig = body.record('matchConfig');
  const place = {
    nightId: body.optionalUuid('leagueNightId'),
    eventKey: body.optionalText('eventKey'),
    localMatchId: new Fields(matchConfig).optionalText('localMatchId', 400),
  };
  // A second device of the host has another client id for the same fixture.
  const known =
    knownMatch(call) ??
    (place.localMatchId && db.matches.find({ organizationId, ...place })) ??
    publishedFinal(call, place.nightId) ??
    playedGolf(call, place.nightId);
  const offer = {
    ...place,
    published: true,
    eventType: body.oneOf('eventType', ['casual', 'practice', 'league', 'tournament']),
    stageNumber: body.has('stageNumber') ? body.count('stageNumber') : null,
    matchConfig,
  };
  // Played before the night was shared: the host's other devices hear of the result as of any other.
  if (known && known.status === 'completed' && !known.published && known.nightId === place.nightId) {
    const localMatchId = known.gameType === 'golf' ? asOnDevice(db, known).localMatchId : place.localMatchId;
    const asPlayed = {
      localMatchId,
      matchConfig: { ...matchConfig, localMatchId },
      participantIds: namedPlayers(call),
    };
    return matchAnswer(db, changeMatch(db, known, { ...offer, ...asPlayed }));
  }
  if (known) return matchAnswer(db, known, pairAnew(call, known) ? 'updated' : 'unchanged');
  if (wasDeletedMatch(call) || !eventTakesMatches(call, place.nightId, place.eventKey)) refuse('stage_locked');
  const match = db.matches.insert({
    ...keptId(call, db.matches, 'matchId'),
    ...newMatch(call),
    ...offer,
    status: 'ready',
  });
  return matchAnswer(db, match, 'created');
}

export const listMatches = ({ db, organizationId }: LeagueCall) => ({
  matches: currentMatches(db, organizationId).map(matchSummary),
});
