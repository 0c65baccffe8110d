/** How a change is told from a repeat, and from one made without knowing the latest. */
import { clock, nowISO } from '../../src/core/clock';
import type { LeagueCall } from '../http/call';
import { type RefusalCode, refuse } from '../http/refusal';
import type { Authored, Revised } from './records';
import type { Table } from './table';
import { MINUTE } from './times';

export const differs = <Row extends object>(row: Row, changes: Partial<Row>): boolean =>
  Object.entries(changes).some(([name, value]) => JSON.stringify(row[name as keyof Row]) !== JSON.stringify(value));

/** What comes back after an older copy was put in place has its revision among the changes. */
export const revise = <Row extends Revised>(table: Table<Row>, row: Row, changes: Partial<Row>): Row =>
  table.update(row, { revision: table.revisionAfter(row.revision), ...changes, updatedAt: nowISO() });

/** A record that is not there yet has the revision 0. */
export function expectRevision({ body }: LeagueCall, row: Revised | undefined, name = 'expectedRevision'): void {
  if (body.revision(name) !== (row?.revision ?? 0)) refuse('stale_revision');
}

/** A device that lost an answer holds an old revision, but has missed nobody else's change. */
export function expectOwnRevision({ body, deviceId }: LeagueCall, row: Authored): void {
  const expected = body.revision();
  const oldest = deviceId && deviceId === row.authorId ? row.authorSince : row.revision;
  if (expected < oldest || expected > row.revision) refuse('stale_revision');
}

const authorship = (row: Authored, deviceId: string | null) => ({
  authorId: deviceId,
  authorSince: deviceId === row.authorId ? row.authorSince : row.revision,
});

/** Longer than a copy of a request can be on its way. */
const LONGEST_WAY = 10 * MINUTE;
/** A device takes the time for up to a minute later than it is, before it asks itself whether a clock was set. */
const FAR_AHEAD = 2 * MINUTE;

/**
 * A device sends again what gets no answer. True when it has changed the subject with this very request already. A copy
 * that comes after a later change is refused: nobody waits for its answer any more, and who does must not take it for done.
 */
export function isRepeat(
  { db, deviceId, order }: LeagueCall,
  subject: string,
  refusal: RefusalCode = 'stale_revision',
): boolean {
  if (!deviceId || !order) return false;
  // A place is a time. One that is long to come was given before a clock was set back.
  const [oldest, newest] = [clock.now() - LONGEST_WAY, clock.now() + FAR_AHEAD];
  for (const { id } of db.latestChanges.select('place NOT BETWEEN ? AND ?', oldest, newest)) {
    db.latestChanges.remove({ id });
  }
  const id = `${deviceId} ${subject}`;
  const latest = db.latestChanges.find({ id });
  if (latest && order < latest.place) refuse(refusal);
  if (order === latest?.place) return true;
  if (latest) db.latestChanges.update(latest, { place: order });
  else db.latestChanges.insert({ id, place: order });
  return false;
}

/**
 * Makes the caller's changes to one `part` of the row. What changes nothing is a repeat, and is taken with any revision.
 */
export function edit<Row extends Authored>(
  call: LeagueCall,
  table: Table<Row>,
  row: Row,
  part: string,
  changes: Partial<Row>,
) {
  if (isRepeat(call, `${row.id} ${part}`) || !differs(row, changes)) return 'unchanged';
  expectOwnRevision(call, row);
  revise(table, row, { ...changes, ...authorship(row, call.deviceId) });
  return 'updated';
}

/** Does the work once for the body's `operationId`; a repeat gets the first answer. */
export function once({ db, body, organizationId }: LeagueCall, subject: string, work: (id: string) => object): object {
  const operationId = body.uuid('operationId');
  const done = db.operations.find({ organizationId, operationId });
  if (done) return done.subject === subject ? done.answer : refuse('id_already_used');
  return db.operations.insert({ organizationId, operationId, subject, answer: work(operationId) }).answer;
}
