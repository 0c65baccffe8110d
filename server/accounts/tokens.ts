/** Signing in, staying signed in and signing out. */
import { nowISO, uuid } from '../../src/core/clock';
import type { PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Throttle } from '../http/throttle';
import type { Db } from '../store/database';
import type { Account, Token } from '../store/records';
import { DAY, fromNow, HOUR, hasExpired } from '../store/times';
import { accountByEmail, accountView, plainEmail } from './accounts';
import { hashOf, isPassword, newSecret } from './secrets';

/**
 * In milliseconds: `issueTokens` divides the access lifetime by 1000, so an hour is reported to
 * the client as 3600 seconds.
 */
const LIFETIMES = { access: HOUR, refresh: 30 * DAY };

/**
 * Only the hash of a secret is stored, so a token is found by hashing what the caller sent. The
 * kind must match too: a refresh secret is not found as an access token. Expiry and state are left
 * to the caller.
 */
export const tokenOf = (db: Db, kind: Token['kind'], secret: string) => db.tokens.find({ kind, hash: hashOf(secret) });

export function removeExpired(db: Db, account: Account): void {
  for (const { id } of db.tokens.select('accountId = ? AND expiresAt < ?', account.id, nowISO())) {
    db.tokens.remove({ id });
  }
}

/** Renews the sign-in of `parent`, or begins one. */
export function issueTokens(db: Db, account: Account, parent?: Token) {
  removeExpired(db, account);
  // A renewal keeps the `signInId`, which is how `signOut` finds the whole chain. Both new tokens
  // name the refresh token they were exchanged for as their parent.
  const origin = { accountId: account.id, signInId: parent?.signInId ?? uuid(), parentId: parent?.id };
  const issue = (kind: keyof typeof LIFETIMES) => {
    const secret = newSecret();
    db.tokens.insert({ ...origin, kind, hash: hashOf(secret), expiresAt: fromNow(LIFETIMES[kind]) });
    return secret;
  };
  return {
    access_token: issue('access'),
    refresh_token: issue('refresh'),
    token_type: 'bearer',
    expires_in: LIFETIMES.access / 1000,
    user: accountView(account),
  };
}

function passwordGrant({ db, body, address }: PublicCall, throttle: Throttle) {
  const email = plainEmail(body.text('email', 320));
  const password = body.matching('password', /^.{1,1000}$/s);
  return throttle.guess(address, email, 'invalid_credentials', async () => {
    const passwordHash = accountByEmail(db, email)?.passwordHash;
    if (!(await isPassword(password, passwordHash))) refuse('invalid_credentials');
    // The password may have been changed during the wait.
    return db.write(() => {
      // Searching by the hash that was checked finds nothing if it has been replaced meanwhile, so
      // an old password cannot start a sign-in.
      const account = db.accounts.find({ email, passwordHash }) ?? refuse('invalid_credentials');
      return account.confirmed ? issueTokens(db, account) : refuse('email_not_confirmed');
    });
  });
}

function refreshGrant({ db, body }: PublicCall) {
  const token = tokenOf(db, 'refresh', body.text('refresh_token')) ?? refuse('refresh_token_not_found');
  if (token.state === 'used') refuse('refresh_token_already_used');
  if (token.state === 'ended') refuse('session_not_found');
  if (hasExpired(token)) refuse('session_expired');
  // Only now is it certain that the answer which brought this token arrived.
  const parent = db.tokens.find({ id: token.parentId ?? '' });
  // The token just presented stays usable, and only its parent is spent. If R1 brought R2 and that
  // answer was lost, R1 can be sent again; once R2 is presented, R1 is refused as already used.
  if (parent) db.tokens.update(parent, { state: 'used' });
  return issueTokens(db, db.accounts.find({ id: token.accountId })!, token);
}

export function grantTokens(call: PublicCall, throttle: Throttle): object | Promise<object> {
  if (call.query.grant_type === 'password') return passwordGrant(call, throttle);
  if (call.query.grant_type === 'refresh_token') return call.db.write(() => refreshGrant(call));
  return refuse('invalid_request');
}

export function signOut({ db, bearer }: PublicCall) {
  const { signInId } = tokenOf(db, 'access', bearer) ?? refuse('unauthorized');
  // Ends the access and refresh tokens of this sign-in alone, so the account's other sign-ins go
  // on. The rows stay, which lets `refreshGrant` answer `session_not_found`.
  for (const token of db.tokens.all({ signInId })) db.tokens.update(token, { state: 'ended' });
  return {};
}
