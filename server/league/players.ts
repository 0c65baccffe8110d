/*
 * Turns what devices send about a league's players into stored records, and those records into the
 * views sent back. An upload is looked up by the device's own client id: a known player goes the
 * way of an update, an unknown one is inserted. A device that tells what it has is matched by
 * several ids, and takeTold settles what is stored. Incoming profiles are cut down to the fields
 * named in PROFILE and their values checked before they are stored; in the roster, private fields
 * are left out unless a host of the league reads it.
 */
import { isUuid, nowISO } from '../../src/core/clock';
import type { JsonRecord } from '../../src/core/json';
import { PROFILE, type Profile } from '../../src/core/profile';
import { isHost } from '../accounts/accounts';
import { type LeagueCall, lookUp } from '../http/call';
import { type Fields, invalid } from '../http/fields';
import type { Db } from '../store/database';
import { keptId, takeTold } from '../store/put-back';
import type { Player } from '../store/records';
import { edit } from '../store/revisions';
import { matchesOwedBy } from './current';

const isPrivate = (name: string) => Boolean(PROFILE[name as keyof Profile]?.isPrivate);
const STATUSES = ['active', 'archived'] as const;
const LONGEST_PROFILE_TEXT = 320;
const LONGEST_PHOTO = 200_000;

const only = (profile: JsonRecord, keeps: (name: string) => boolean): JsonRecord =>
  Object.fromEntries(Object.entries(profile).filter(([name]) => keeps(name)));

function accountStatus(db: Db, { accountId, organizationId }: Player) {
  if (!accountId) return 'none';
  return isHost(db, accountId, organizationId) ? 'admin' : 'player';
}

/**
 * Private fields go out unless whole is false, and only listPlayers passes it; the other answers
 * here send the full profile. A missing profile is passed on as it is.
 */
const playerView = (db: Db, player: Player, whole = true) => ({
  organizationPlayerId: player.id,
  organizationId: player.organizationId,
  clientPlayerId: player.clientId,
  revision: player.revision,
  displayName: player.displayName,
  status: player.status,
  photoPath: player.photoPath,
  profile: player.profile && only(player.profile, name => whole || !isPrivate(name)),
  accountStatus: accountStatus(db, player),
  updatedAt: player.updatedAt,
});

const answer = ({ db }: LeagueCall, player: Player, syncOutcome: string) => ({
  player: { ...playerView(db, player), syncOutcome },
});

export const playerOf = (call: LeagueCall, id = call.params.player): Player =>
  lookUp(call, call.db.players, id, 'player_not_found');

/** The body's `organizationPlayerIds`, each once and each of this league. */
export const namedPlayers = (call: LeagueCall): string[] =>
  [...new Set(call.body.uuids('organizationPlayerIds'))].map(id => playerOf(call, id).id);

function profileIn(body: Fields): JsonRecord {
  // Using hasOwn keeps out inherited names such as toString. Unknown fields are dropped silently,
  // while one unfit value in a known field refuses the whole profile.
  const profile = only(body.record('profile'), name => Object.hasOwn(PROFILE, name));
  // A text of 320 characters fits and one of 321 does not; true, false, lists and objects are
  // refused.
  const fits = (value: unknown) =>
    value === null || typeof value === 'number' || (typeof value === 'string' && value.length <= LONGEST_PROFILE_TEXT);
  return Object.values(profile).every(fits) ? profile : invalid('profile');
}

/** A profile is sent only when it changed. */
const detailsIn = (body: Fields, held?: Player): Partial<Player> => ({
  displayName: body.text('displayName', 100),
  photoPath: body.optionalText('photoPath', LONGEST_PHOTO),
  ...(body.has('profile') && { profile: { ...held?.profile, ...profileIn(body) } }),
});

export function updatePlayer(call: LeagueCall, player = playerOf(call)) {
  // A sent profile is laid over the stored one: with a = 1 and b = 2 stored, sending b = 3 gives a
  // = 1 and b = 3. A field is emptied by sending null, not by leaving it out.
  const details = detailsIn(call.body, player);
  // Only its player takes a photo away. A host's device that tells of none may not have heard of it yet.
  details.photoPath ??= player.photoPath;
  return answer(call, player, edit(call, call.db.players, player, 'details', details));
}

export function uploadPlayer(call: LeagueCall) {
  const { db, body, organizationId, deviceId, params } = call;
  const clientId = isUuid(params.player) ? params.player : invalid('client id');
  const known = db.players.find({ organizationId, clientId });
  if (known) return updatePlayer(call, known);
  return answer(
    call,
    db.players.insert({
      ...keptId(call, db.players, 'organizationPlayerId'),
      organizationId,
      clientId,
      authorId: deviceId,
      ...detailsIn(body),
    }),
    'created',
  );
}

/** By a device that knows more than an older copy of the data. */
export function tellPlayer(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const [id, clientId] = [body.uuid('organizationPlayerId'), body.uuid('clientPlayerId')];
  // A backup may have brought them back first, and knows them by the league's id alone.
  const known =
    db.players.find({ organizationId, id }) ??
    db.players.find({ organizationId, clientId }) ??
    db.players.find({ organizationId, clientId: id });
  // The status is required here, unlike in an upload, where it is not read.
  const details = { ...detailsIn(body, known), status: body.oneOf('status', STATUSES) };
  const origin = { ...keptId(call, db.players, 'organizationPlayerId'), organizationId, clientId };
  return { taken: playerView(db, takeTold(call, db.players, known, details, origin)) };
}

export function setPlayerStatus(call: LeagueCall) {
  const player = playerOf(call);
  const status = call.body.oneOf('status', STATUSES);
  return answer(call, player, edit(call, call.db.players, player, 'status', { status }));
}

export function listPlayers({ db, organizationId, account, session, query }: LeagueCall) {
  const whole = !session && isHost(db, account.id, organizationId);
  const { rosterRefresh, requestId = null } = query;
  // Stays falsy for whoever has no revoked session, and then nobody is filtered out. A revoked
  // session sees only the players of the matches that matchesOwedBy returns; if there are none,
  // the empty array is still truthy and hides everyone.
  const seen = session?.revokedAt && matchesOwedBy(db, session).flatMap(match => match.participantIds);
  const players = db.players.all({ organizationId }).filter(({ id }) => !seen || seen.includes(id));
  return {
    profileContract: 1,
    players: players.map(player => playerView(db, player, whole)),
    ...(rosterRefresh && { rosterRefresh: { version: 2, organizationId, requestId, generatedAt: nowISO() } }),
  };
}
