/** Accounts are one table. A host is an account with that role in an organisation. */
import type { Call } from '../http/call';
import type { Db } from '../store/database';
import type { Account, Organization } from '../store/records';

export const SHORTEST_PASSWORD = 8;

/**
 * Asks for one @ with something on both sides, and no dot: 'a@b' passes. \p{C} shuts out control
 * and invisible characters, such as an escape sequence that would reach the console with the
 * address. Spaces around the address fail too, so it must be trimmed first.
 */
export const isEmail = (text: string): boolean => /^[^\s@\p{C}]+@[^\s@\p{C}]+$/u.test(text);

export const plainEmail = (email: string): string => email.trim().toLowerCase();

export const accountByEmail = (db: Db, email: string) => db.accounts.find({ email: plainEmail(email) });

export const accountView = ({ id, email }: Account) => ({ id, email });

/** Makes the account when there is none. A new password ends every sign-in made with the old one, and every link. */
export function setPassword(db: Db, email: string, passwordHash: string, confirmed = true): Account {
  const account = accountByEmail(db, email);
  if (!account) return db.accounts.insert({ email: plainEmail(email), passwordHash, confirmed });
  db.tokens.remove({ accountId: account.id });
  return db.accounts.update(account, { passwordHash, confirmed });
}

export const isHost = (db: Db, accountId: string, organizationId: string): boolean =>
  Boolean(db.memberships.find({ accountId, organizationId, role: 'host' }));

/**
 * The `!` rests on the rule that a membership's organisation exists.
 */
const hostedLeagues = (db: Db, account: Account): Organization[] =>
  db.memberships
    .all({ accountId: account.id, role: 'host' })
    .map(({ organizationId }) => db.organizations.find({ id: organizationId })!);

/**
 * Compares names without regard to case, but only among the leagues this account hosts: two
 * accounts may each have a 'Bar'. The first spelling is kept.
 */
export function addHostedLeague(db: Db, account: Account, name: string): Organization {
  const known = hostedLeagues(db, account).find(league => league.name.toLowerCase() === name.toLowerCase());
  if (known) return known;
  const league = db.organizations.insert({ name });
  db.memberships.insert({ accountId: account.id, organizationId: league.id, role: 'host' });
  return league;
}

export function scorersLeague(db: Db, organizationId: string) {
  const { id, name } = db.organizations.find({ id: organizationId })!;
  return { id, name, role: 'scorer' };
}

/**
 * A board or phone is shown only the league of its session, as a scorer, even when its account
 * hosts several. Without a session the caller is the account itself.
 */
export const myOrganizations = ({ db, account, session }: Call) => ({
  user: accountView(account),
  organizations: session
    ? [scorersLeague(db, session.organizationId)]
    : hostedLeagues(db, account).map(({ id, name }) => ({ id, name, role: 'host' })),
});
