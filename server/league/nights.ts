/** League nights as the host's device uploads and lists them. */
import { isUuid, today } from '../../src/core/clock';
import { listOf, recordsIn } from '../../src/core/json';
import { type LeagueCall, lookUp } from '../http/call';
import { type Fields, invalid } from '../http/fields';
import { Packed } from '../http/packed';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import { keptId } from '../store/put-back';
import type { Night } from '../store/records';
import { edit, isRepeat } from '../store/revisions';
import { currentNights } from './current';
import { namedPlayers } from './players';

export const POLICIES = ['host_review', 'scorer_confirmed'] as const;

export const nightOf = (call: LeagueCall, id: string | null | undefined = call.params.night): Night =>
  lookUp(call, call.db.nights, id, 'league_night_not_found');

export const nightView = (night: Night) => ({
  id: night.id,
  leagueNightId: night.id,
  clientLeagueNightId: night.clientId,
  revision: night.revision,
  name: night.name,
  leagueDate: night.leagueDate,
  practiceNight: night.practiceNight,
  nightType: night.nightType,
  registrationScopeKey: night.registrationScopeKey,
  participantIds: night.participantIds,
  status: night.status,
  paused: night.paused,
  concluded: night.concluded,
  updatedAt: night.updatedAt,
});

export const nightAnswer = (night: Night, syncOutcome = 'unchanged') => ({
  leagueNight: { ...nightView(night), syncOutcome },
});

/** A night from an old backup may have no date. */
export const detailsIn = (
  body: Fields,
  held: Night | undefined,
  statuses: readonly Night['status'][] = ['open', 'completed'],
) => ({
  name: body.text('name'),
  leagueDate: body.optionalText('leagueDate') ? body.date('leagueDate') : (held?.leagueDate ?? today()),
  practiceNight: body.flag('practiceNight'),
  registrationScopeKey: body.optionalText('registrationScopeKey'),
  status: body.oneOf('status', statuses),
});

export function uploadNight(call: LeagueCall) {
  const { db, body, organizationId, deviceId, params } = call;
  const clientId = isUuid(params.client) ? params.client : invalid('client id');
  const known = db.nights.find({ organizationId, clientId });
  const details = detailsIn(body, known);
  if (known) {
    // A concluded or cancelled night keeps its status whatever the device sends: an upload that
    // says open leaves a concluded night completed. The other details still go to edit.
    const status = known.concluded || known.status === 'cancelled' ? known.status : details.status;
    return nightAnswer(known, edit(call, db.nights, known, 'details', { ...details, status }));
  }
  // Asked only once no night is held under this client id, so an upload cannot bring a deleted
  // night back.
  if (db.deletions.find({ organizationId, kind: 'night', clientId })) refuse('league_night_deleted');
  const resultPolicy = body.has('resultPolicy') ? body.oneOf('resultPolicy', POLICIES) : 'host_review';
  const origin = {
    ...keptId(call, db.nights, 'leagueNightId'),
    organizationId,
    clientId,
    sourceDeviceId: deviceId,
    authorId: deviceId,
  };
  // Read only when the night is created; a later upload of the same night changes neither paused
  // nor the result policy.
  const paused = body.flag('paused');
  return nightAnswer(db.nights.insert({ ...origin, ...details, resultPolicy, paused }), 'created');
}

/** Who plays in a stage takes part, whichever of the host's devices has put them there. */
export function withStagePlayers({ db, organizationId }: LeagueCall, { id }: Night, named: string[]): string[] {
  const plans = recordsIn(db.configurations.find({ id })?.configuration.stagePlans);
  // The id format is tested first, so a malformed entry in a stage plan is dropped without a
  // lookup.
  const isOurs = (player: string) => isUuid(player) && db.players.find({ id: player, organizationId });
  const players = plans.flatMap(plan => listOf<string>(plan.participantIds)).filter(isOurs);
  // Named players come first and each id stays once: a and b named, with b and c in a stage, give
  // a, b, c.
  return [...new Set([...named, ...players])];
}

export function setParticipants(call: LeagueCall) {
  const night = nightOf(call);
  // A player left out of the list but still in a stage is put back here, so taking one off the
  // night needs the stage changed as well.
  const participantIds = withStagePlayers(call, night, namedPlayers(call));
  return nightAnswer(night, edit(call, call.db.nights, night, 'participants', { participantIds }));
}

/** Matches that are being played keep the policy of their claim. */
export function setResultPolicy(call: LeagueCall) {
  const night = nightOf(call);
  const resultPolicy = call.body.oneOf('policy', POLICIES);
  // A request that was already handled writes nothing, so a late repeat does not undo a newer
  // choice. The answer gives the policy the night holds, which may then differ from the one sent.
  if (!isRepeat(call, `${night.id} policy`)) call.db.nights.update(night, { resultPolicy });
  return { nightId: night.id, policy: night.resultPolicy };
}

/** As a host's device takes it over, with its stages. */
export function wholeNightView(db: Db, night: Night) {
  const stored = db.configurations.find({ id: night.id });
  // A night without a stored configuration reports revision 0, the same floor takeStages compares
  // with, so a first configuration must come with a revision above 0 to be taken.
  const { configuration = null, revision = 0 } = stored ?? {};
  return { ...nightView(night), canManage: true, configuration, configurationRevision: revision };
}

/** A configuration goes only with a night whose results are listed too: without them it would seem unplayed. */
export function nightRows(db: Db, organizationId: string, canManage: boolean) {
  const configured = new Set(canManage ? currentNights(db, organizationId).map(night => night.id) : []);
  // For a host, a night outside the set has a null configuration but still its stored revision, so
  // null with a revision above 0 means the stages exist and are merely not sent. Others get 0.
  return db.nights.all({ organizationId }).map(night =>
    configured.has(night.id)
      ? wholeNightView(db, night)
      : {
          ...nightView(night),
          canManage,
          configuration: null,
          configurationRevision: canManage ? Number(db.configurations.textOf(night.id, 'revision')) : 0,
        },
  );
}

export function listNights({ db, organizationId, session }: LeagueCall): Packed {
  const canManage = !session;
  const list = () => new Packed(JSON.stringify({ leagueNights: nightRows(db, organizationId, canManage) }));
  // The key carries canManage, so the host's list and the one for a session are kept apart; under
  // one key a session could be given the host's configurations.
  return db.kept(organizationId, `nights ${canManage}`, list);
}
