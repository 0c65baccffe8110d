/** Devices bring back what a copy of the data lacks. They all know it by its ids, so it keeps them. */
import type { LeagueCall } from '../http/call';
import type { Fields } from '../http/fields';
import type { Authored } from './records';
import { revise } from './revisions';
import type { Table } from './table';

/** Deleted nights and matches are one list, so an id that either has is taken for both, in whatever league. */
export function keptId<Row extends { id: string }>({ db, body }: LeagueCall, table: Table<Row>, name: string) {
  const id = body.optionalUuid(name);
  const isTaken = () => [db.nights, db.matches, db.deletions].some(one => one.find({ id: id! }));
  const isFree = id && !table.find({ id } as Partial<Row>) && !isTaken();
  return isFree ? { id } : {};
}

/** A revision may be a time, also of a run whose clock was wrong. One that is later than this comes from a damaged device. */
const LATEST = Date.UTC(2200);

/** The revision in which a device has heard of a record. */
export function toldRevision(body: Fields, name = 'revision'): number {
  const told = body.revision(name);
  return told > LATEST ? 0 : told;
}

/** Of what the service and a device say of a record, the higher revision holds. `origin` is for one that is missing here. */
export function takeTold<Row extends Authored>(
  { body }: LeagueCall,
  table: Table<Row>,
  known: Row | undefined,
  details: Partial<Row>,
  origin: Partial<Row>,
): Row {
  const revision = toldRevision(body);
  const told = { ...details, authorId: null, ...(revision && { revision }) };
  if (!known) return table.insert({ ...origin, ...told });
  return revision > known.revision ? revise(table, known, told) : known;
}

/** A device takes no change for news whose revision it has heard of. */
export const keptRevision = ({ body }: LeagueCall, least = 1) => ({ revision: Math.max(least, toldRevision(body)) });
