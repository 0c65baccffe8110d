/** The host's registration portal: codes for boards, and signups that players answer from their own phones. */
import { newSecret } from '../accounts/secrets';
import { type LeagueCall, lookUp, type PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import { playerOf } from '../league/players';
import type { Link, Signup } from '../store/records';
import { activeBoard } from '../venue/boards';
import { addLink, isOpen, linkOf } from './links';
import { Room } from './room';

/** The host has to look at each that waits. */
const room = new Room();

/**
 * The code is not among the fields. The status is worked out at each call by isOpen, not copied
 * from the record.
 */
const linkView = (link: Link) => ({
  id: link.id,
  kind: link.kind,
  scopeType: link.scopeType,
  scopeKey: link.scopeKey,
  label: link.label,
  status: isOpen(link) ? 'open' : 'closed',
  expiresAt: link.expiresAt,
});

const signupView = ({ id, linkId, status, displayName, playerId }: Signup) => ({
  id,
  linkId,
  status,
  displayName,
  organizationPlayerId: playerId,
});

/**
 * Links of any other kind stay out of the list, and closeLink answers for them as if they did not
 * exist.
 */
const isOfPortal = ({ kind }: Link) => kind === 'board_pair' || kind === 'players';

/** Links come newest first, since the first of a signup's links stands for it. */
export const readRegistration = ({ db, organizationId }: LeagueCall) => ({
  links: db.links.all({ organizationId }).filter(isOfPortal).reverse().map(linkView),
  registrations: db.signups.all({ organizationId }).map(signupView),
  boardCredentials: db.deviceSessions
    .all({ organizationId, kind: 'board' })
    .reverse()
    .map(({ boardId, deviceId, revokedAt, expiresAt }) => ({ boardId, deviceId, revokedAt, expiresAt })),
});

export function createLink(call: LeagueCall) {
  const { body } = call;
  const kind = body.oneOf('kind', ['board_pair', 'players']);
  // A board_pair link can be scoped to a board only, so any other scopeType sent with it is not
  // among the choices.
  const scopeType = body.oneOf('scopeType', kind === 'players' ? ['board', 'league', 'tournament'] : ['board']);
  const scopeKey = body.text('scopeKey');
  if (scopeType === 'board') activeBoard(call, scopeKey);
  // The answer carries the code beside the view, because linkView leaves it out and no later
  // reading of the portal returns it.
  const code = newSecret();
  return { link: linkView(addLink(call, code, { kind, scopeType, scopeKey, label: body.text('label') })), code };
}

export function closeLink(call: LeagueCall) {
  const link = lookUp(call, call.db.links, call.params.link, 'registration_not_found');
  // Refused with the same word as an unknown id, so the caller learns nothing about links of other
  // kinds.
  if (!isOfPortal(link)) refuse('registration_not_found');
  return { link: linkView(call.db.links.update(link, { closed: true })) };
}

export function lookUpSignup(call: PublicCall) {
  const link = linkOf(call, 'players');
  return isOpen(link) ? { registration: { label: link.label } } : refuse('registration_closed');
}

export function signUp(call: PublicCall) {
  const { db, body, address } = call;
  const link = linkOf(call, 'players');
  // The link and the phone's own request id together name one attempt. The same id under another
  // link is another signup.
  const request = { linkId: link.id, clientRequestId: body.uuid('clientRequestId') };
  const first = db.signups.find(request);
  const answer = ({ id, displayName, status }: Signup) => ({ registration: { id, displayName, status } });
  // A repeat is answered before the link and the room are checked. A phone that asks again after
  // the link has closed still gets its signup with its present status, and no second row is made.
  if (first) return answer(first);
  if (!isOpen(link)) refuse('registration_closed');
  // Only pending signups count, so each review frees a place. This has to come before the insert,
  // or the new signup would count itself.
  room.expect(db.signups.all({ linkId: link.id, status: 'pending' }), address);
  const { organizationId } = link;
  const displayName = body.text('displayName', 80).trim();
  return answer(room.note(db.signups.insert({ ...request, organizationId, displayName }), address));
}

/** An approved signup is linked to the player whom the host names, or becomes a new one. */
export function reviewSignup(call: LeagueCall) {
  const { db, body, organizationId, params } = call;
  const signup = lookUp(call, db.signups, params.request, 'request_not_found');
  const status = body.oneOf('decision', ['accepted', 'rejected']);
  if (signup.status === 'pending') {
    const named = body.optionalUuid('organizationPlayerId');
    // A function, so that a rejection neither looks up a player nor makes one.
    const player = () =>
      named ? playerOf(call, named) : db.players.insert({ organizationId, displayName: signup.displayName });
    db.signups.update(signup, { status, playerId: status === 'accepted' ? player().id : null });
  }
  // This reads the object that was handed to update, so it counts on update changing that object.
  // Accepting twice gives the same answer twice, while rejecting after accepting is refused.
  return signup.status === status ? { registration: signupView(signup) } : refuse('request_already_reviewed');
}
