/** The codes that the host shows. Whoever has one may do the one thing it was made for. */
import { createHmac } from 'node:crypto';
import { workspaceCode } from '../../src/data/keys';
import { hashOf } from '../accounts/secrets';
import type { LeagueCall, PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Link } from '../store/records';
import { DAY, fromNow, hasExpired, MINUTE } from '../store/times';

const LIFETIMES: Partial<Record<Link['kind'], number>> = {
  board_pair: 10 * MINUTE,
  match: 10 * MINUTE,
  players: 7 * DAY,
};

/** Without I, O, 0 and 1, which are read for one another. */
const QUICK_SYMBOLS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

type Purpose = Pick<Link, 'kind' | 'scopeType' | 'scopeKey' | 'label'> & Partial<Link>;

export function addLink({ db, account, organizationId }: LeagueCall, code: string, purpose: Purpose): Link {
  const lifetime = LIFETIMES[purpose.kind];
  const expiresAt = lifetime ? fromNow(lifetime) : null;
  return db.links.insert({ organizationId, accountId: account.id, codeHash: hashOf(code), expiresAt, ...purpose });
}

/** The first that is free. So the phones of a night find back into it when an older copy of the data was put back. */
function codesOf(db: Db, scopeKey: string, attempt = 0): { code: string; quickCode: string } {
  const key = db.codeKeys.find({})!.id;
  const bytes = createHmac('sha256', key).update(`${scopeKey} ${attempt}`).digest();
  const quickCode = Array.from(bytes.subarray(0, 8), byte => QUICK_SYMBOLS[byte % QUICK_SYMBOLS.length]).join('');
  const isTaken = db.links.find({ quickCode });
  return isTaken ? codesOf(db, scopeKey, attempt + 1) : { code: bytes.toString('hex'), quickCode };
}

/** A night's or an event's code is shown again and again, the same until it is closed, so it is stored readable. */
export function standingCode(call: LeagueCall, kind: 'night' | 'event', scopeKey: string, name: string) {
  const { db, organizationId } = call;
  const codes = codesOf(db, scopeKey);
  const { code, quickCode } =
    db.links.find({ organizationId, kind, scopeKey, closed: false }) ??
    addLink(call, codes.code, { kind, scopeType: kind, scopeKey, label: name, ...codes });
  return { code, quickCode, name };
}

/** Lets no more phones in; those that came by the code stay. The host's next code is another. */
export function closeStandingCode({ db, organizationId }: LeagueCall, kind: 'night' | 'event', scopeKey: string): void {
  for (const link of db.links.all({ organizationId, kind, scopeKey, closed: false })) {
    db.links.update(link, { closed: true });
  }
}

/** The link of the body's `code`, which may be a quick code in any case and with separators. */
export function linkOf({ db, body }: PublicCall, kind: Link['kind']): Link {
  const code = workspaceCode(body.optionalText('code')?.trim()) ?? refuse('registration_not_found');
  const link = db.links.find({ kind, codeHash: hashOf(code) }) ?? db.links.find({ kind, quickCode: code });
  return link ?? refuse('registration_not_found');
}

export const isOpen = (link: Link): boolean => !link.closed && !hasExpired(link);
