/** An account belongs to one player of a league: by the host's invitation, or as the host's own. */
import { nowISO } from '../../src/core/clock';
import { isEmail, plainEmail } from '../accounts/accounts';
import { hashOf, newSecret } from '../accounts/secrets';
import { type Call, type LeagueCall, lookUp } from '../http/call';
import { refuse } from '../http/refusal';
import { playerOf } from '../league/players';
import type { Db } from '../store/database';
import type { Player } from '../store/records';
import { DAY, fromNow, hasExpired } from '../store/times';

const INVITATION_LASTS = 7 * DAY;

/** Makes the account a member too. The player's revision stays: no edit on a device can be at odds with a link. */
export function linkPlayer(db: Db, player: Player, accountId: string): void {
  // Linking the same pair again does nothing. Without this line the next check would refuse it.
  if (player.accountId === accountId) return;
  const inLeague = { organizationId: player.organizationId, accountId };
  // Refuses both ways round: the player has another account, or the account has another player in
  // this league. A player in a different league does not hinder, as the search is bound to the
  // organization.
  if (player.accountId || db.players.find(inLeague)) refuse('player_already_linked');
  db.players.update(player, { accountId });
  // Whoever belongs to the league already keeps the role held so far, such as a host who links a
  // player.
  if (!db.memberships.find(inLeague)) db.memberships.insert({ ...inLeague, role: 'member' });
  // The link settles a waiting request as well, which would otherwise stay pending for an account
  // that has its player.
  const request = db.joinRequests.find({ ...inLeague, status: 'pending' });
  if (request) db.joinRequests.update(request, { status: 'approved' });
}

/**
 * Tells whether there is an account and whether it is the caller's, but not whose it is. The
 * invitations come without their address and token hash.
 */
export function readPlayerLink(call: LeagueCall) {
  const { id, displayName, accountId } = playerOf(call);
  return {
    displayName,
    linked: accountId !== null,
    isMine: accountId === call.account.id,
    invitations: call.db.invitations
      .all({ playerId: id })
      .map(({ id, expiresAt, revokedAt, acceptedAt }) => ({ id, expiresAt, revokedAt, acceptedAt })),
  };
}

export function linkSelf(call: LeagueCall) {
  const player = playerOf(call);
  call.body.confirmation('confirm');
  linkPlayer(call.db, player, call.account.id);
  return {};
}

export function invitePlayer(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const player = playerOf(call, body.uuid('organizationPlayerId'));
  // `acceptInvitation` looks for the exact address of the account, so it has to be stored in its
  // plain form.
  const email = plainEmail(body.text('email', 320));
  if (!isEmail(email)) refuse('email_address_invalid');
  if (player.accountId) refuse('player_already_linked');
  // Only the hash is stored. The token itself leaves with this answer and cannot be read again
  // later.
  const token = newSecret();
  const expiresAt = fromNow(INVITATION_LASTS);
  db.invitations.insert({ organizationId, playerId: player.id, email, tokenHash: hashOf(token), expiresAt });
  return { token };
}

export function revokeInvitation(call: LeagueCall) {
  const { db, params } = call;
  const invitation = lookUp(call, db.invitations, params.invitation, 'invitation_not_found');
  // A repeat keeps the first time of revocation, and an accepted invitation stays as it is:
  // revoking does not undo a link.
  if (!invitation.revokedAt && !invitation.acceptedAt) db.invitations.update(invitation, { revokedAt: nowISO() });
  return {};
}

/** To anybody but the invited address an invitation is as good as unknown. */
export function acceptInvitation({ db, body, account }: Call) {
  const open = { tokenHash: hashOf(body.text('token')), email: account.email, revokedAt: null };
  const invitation = db.invitations.find(open) ?? refuse('invitation_not_available');
  // A repeat, which changes nothing.
  if (invitation.acceptedAt) return {};
  // Stands after the check for a repeat, so an invitation that was accepted in time still answers
  // well once it is old.
  if (hasExpired(invitation)) refuse('invitation_expired');
  // Comes before the invitation is marked: if the link is refused, the invitation has not been
  // used up.
  linkPlayer(db, db.players.find({ id: invitation.playerId })!, account.id);
  db.invitations.update(invitation, { acceptedAt: nowISO() });
  return {};
}
