/** How a change is told from a repeat, and from one made without knowing the latest. */
import { nowISO } from '../../src/core/clock';
import type { LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Authored, Revised } from './records';
import type { Table } from './table';

export const differs = <Row extends object>(row: Row, changes: Partial<Row>): boolean =>
  Object.entries(changes).some(([name, value]) => JSON.stringify(row[name as keyof Row]) !== JSON.stringify(value));

export const revise = <Row extends Revised>(table: Table<Row>, row: Row, changes: Partial<Row>): Row =>
  table.update(row, { ...changes, revision: row.revision + 1, updatedAt: nowISO() });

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

export const authorship = (row: Authored, deviceId: string | null) => ({
  authorId: deviceId,
  authorSince: deviceId === row.authorId ? row.authorSince : row.revision,
});

/** Makes the caller's changes. What changes nothing is a repeat, and is taken with any revision. */
export function edit<Row extends Authored>(call: LeagueCall, table: Table<Row>, row: Row, changes: Partial<Row>) {
  if (!differs(row, changes)) return 'unchanged';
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
