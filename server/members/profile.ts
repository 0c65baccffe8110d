/** An account's own players, and editing one. */
import type { JsonRecord } from '../../src/core/json';
import { FIRST_FIELDS, PROFILE_FIELDS, UNFILLED } from '../../src/core/profile';
import type { Call } from '../http/call';
import { refuse } from '../http/refusal';
import type { Player } from '../store/records';
import { differs, revise } from '../store/revisions';

/** A device shows no larger photo. */
const LONGEST_PHOTO = 90_000;
const JPEG = /^data:image\/jpeg;base64,\/9j\/[A-Za-z0-9+/]+={0,2}$/;

/**
 * Players of whatever status are listed, for the query names the account alone. Every player and
 * request must belong to a league that exists, or the name lookup throws and nothing of the
 * account is answered.
 */
export function readAccount({ db, account }: Call) {
  const leagueName = (id: string) => db.organizations.find({ id })!.name;
  return {
    email: account.email,
    profiles: db.players.all({ accountId: account.id }).map(player => ({
      organizationPlayerId: player.id,
      organizationId: player.organizationId,
      organizationName: leagueName(player.organizationId),
      displayName: player.displayName,
      photoPath: player.photoPath,
      profile: player.profile,
      revision: player.revision,
    })),
    requests: db.joinRequests.all({ accountId: account.id }).map(({ organizationId, displayName, status }) => ({
      organizationName: leagueName(organizationId),
      displayName,
      status,
    })),
  };
}

/** What is kept as it was passes: a name that came another way may be longer than the editor's. */
function profileFrom(sent: JsonRecord, player: Player): JsonRecord {
  const held: JsonRecord = { realName: player.displayName, playerType: 'full', ...player.profile };
  const { playerType } = held;
  // Later spreads win: the sender cannot change playerType, and for a guest UNFILLED replaces what
  // was sent under its keys.
  const given: JsonRecord = { ...sent, playerType, ...(playerType === 'guest' && UNFILLED) };
  const profile = { ...held };
  for (const [name, { fits, empty }] of PROFILE_FIELDS) {
    // A field left out keeps its held value, or takes its empty one. FIRST_FIELDS have to be sent:
    // left out, they stay undefined and are refused.
    const kept = given[name] === undefined && !FIRST_FIELDS.includes(name);
    const value = kept ? (held[name] ?? empty) : given[name];
    if (value === undefined || (value !== held[name] && !fits(value))) refuse('invalid_player_profile');
    // Only names in PROFILE_FIELDS get here, so an unknown key that was sent is dropped, while an
    // unknown held one survives in the copy.
    profile[name] = value;
  }
  return profile;
}

function detailsIn({ body }: Call, player: Player): Partial<Player> {
  const profile = profileFrom(body.record('profile'), player);
  const displayName = body.text('displayName');
  // With nameMode 'nickname' and nickname 'Ace', the display name must be 'Ace'; under any other
  // mode it must equal realName.
  if (displayName !== profile[profile.nameMode === 'nickname' ? 'nickname' : 'realName']) {
    refuse('invalid_player_profile');
  }
  // No limit here, so that an unchanged photo passes at whatever length it was stored; only a new
  // one is measured below.
  const photoPath = body.optionalText('photoPath', Number.POSITIVE_INFINITY);
  const isNew = photoPath !== null && photoPath !== player.photoPath;
  if (isNew && (photoPath.length > LONGEST_PHOTO || !JPEG.test(photoPath))) refuse('invalid_player_profile');
  return { displayName, photoPath, profile };
}

export function editOwnProfile(call: Call) {
  const { db, body, account, params } = call;
  const own = { id: params.player, accountId: account.id, status: 'active' } as const;
  const player = db.players.find(own) ?? refuse('own_profile_required');
  const details = detailsIn(call, player);
  // An edit that changes nothing succeeds before the revision is looked at, so a device may repeat
  // one whose answer it missed.
  if (differs(player, details)) {
    if (body.revision() !== player.revision) refuse('stale_revision');
    // Without an author: even the host's own device has not seen this change in its roster.
    revise(db.players, player, { ...details, authorId: null });
  }
  return {};
}
