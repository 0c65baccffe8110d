/** Devices bring back what a copy of the data lacks. They all know it by its ids, so it keeps them. */
import type { LeagueCall } from '../http/call';
import type { Table } from './table';

/** Deleted nights and matches are one list, so an id that either has is taken for both, in whatever league. */
export function keptId<Row extends { id: string }>({ db, body }: LeagueCall, table: Table<Row>, name: string) {
  const id = body.optionalUuid(name);
  const isTaken = () => [db.nights, db.matches, db.deletions].some(one => one.find({ id: id! }));
  const isFree = id && !table.find({ id } as Partial<Row>) && !isTaken();
  return isFree ? { id } : {};
}

/** A device takes no change for news whose revision it has heard of. */
export const keptRevision = ({ body }: LeagueCall, least = 1) => ({
  revision: Math.max(least, body.revision('revision')),
});
