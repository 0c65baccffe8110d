/** Asking to join a league by its code, which is the organisation's id. Whoever runs the service decides. */
import type { Call } from '../http/call';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { JoinRequest, Player } from '../store/records';
import { linkPlayer } from './linking';

/** Asking again only corrects the name. */
export function askToJoin({ db, body, account }: Call) {
  // Lower case, so that a code typed in capitals still finds its league. The same pair looks up
  // the player and the request, and fills a new request.
  const inLeague = { organizationId: body.uuid('organizationId').toLowerCase(), accountId: account.id };
  const displayName = body.text('displayName', 80).trim();
  if (!db.organizations.find({ id: inLeague.organizationId })) refuse('league_code_not_available');
  // A player of any status blocks the request, as the lookup does not ask for an active one.
  if (db.players.find(inLeague)) refuse('player_already_registered');
  const first = db.joinRequests.find(inLeague);
  if (!first) db.joinRequests.insert({ ...inLeague, displayName });
  else if (first.status === 'pending') db.joinRequests.update(first, { displayName });
  else refuse('registration_already_reviewed');
  return {};
}

/** Enough of a request's id to type. */
const numberOf = ({ id }: JoinRequest) => id.slice(0, 8);

/** A name comes from anybody, and must not steer the terminal. */
const quoted = (name: string) => `"${name.replace(/\p{C}/gu, ' ')}"`;

/**
 * Answers finished lines of text, with a heading for each league. The account of a pending request
 * must exist, or the email lookup throws.
 */
export function describeRequests(db: Db): string[] {
  return db.organizations.all({}).flatMap(({ id, name }) => {
    const pending = db.joinRequests.all({ organizationId: id, status: 'pending' }).map(request => {
      const { email } = db.accounts.find({ id: request.accountId })!;
      return `  ${numberOf(request)}  ${quoted(request.displayName)}  ${email}`;
    });
    return [`${quoted(name)}, league code ${id}`, ...(pending.length ? pending : ['  No request is waiting.'])];
  });
}

/**
 * Only the eight characters that numberOf gives are accepted: for an id beginning 3f9a12c4- that
 * is 3f9a12c4, and the full id finds nothing. A request that is no longer pending is not found
 * either.
 */
function pendingRequest(db: Db, number: string): JoinRequest {
  const request = db.joinRequests.all({ status: 'pending' }).find(one => numberOf(one) === number);
  if (!request) throw new Error(`No request ${number} is waiting.`);
  return request;
}

/**
 * An id must match exactly, a name in any mix of capitals. Players called Ace and ACE are two
 * hits, so the call throws and lists their ids.
 */
function namedPlayer(db: Db, organizationId: string, nameOrId: string): Player {
  const found = db.players
    .all({ organizationId, status: 'active' })
    .filter(({ id, displayName }) => id === nameOrId || displayName.toLowerCase() === nameOrId.toLowerCase());
  if (found.length === 1) return found[0]!;
  if (!found.length) throw new Error(`The league has no active player ${quoted(nameOrId)}.`);
  throw new Error(`Several players have that name. Give one of their ids: ${found.map(({ id }) => id).join(', ')}`);
}

/** Links the player who is named, or else a new one. Answers what was done. */
export function approveRequest(db: Db, number: string, nameOrId?: string): string {
  const { organizationId, accountId, displayName } = pendingRequest(db, number);
  // Both lookups throw before anything is written, so a wrong number or name leaves no new player
  // behind. An empty nameOrId counts as none.
  const player = nameOrId
    ? namedPlayer(db, organizationId, nameOrId)
    : db.players.insert({ organizationId, displayName });
  linkPlayer(db, player, accountId);
  return `Approved. The account is linked to the ${nameOrId ? '' : 'new '}player ${quoted(player.displayName)}.`;
}

/**
 * The request stays on record as rejected, and askToJoin then answers this account with
 * registration_already_reviewed for that league.
 */
export function refuseRequest(db: Db, number: string): string {
  db.joinRequests.update(pendingRequest(db, number), { status: 'rejected' });
  return 'Refused.';
}
