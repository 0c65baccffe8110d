/** A request as its handler sees it. */
import type { Db } from '../store/database';
import type { Account, DeviceSession, OfLeague } from '../store/records';
import type { Table } from '../store/table';
import type { Fields } from './fields';
import { type RefusalCode, refuse } from './refusal';

export interface PublicCall {
  db: Db;
  body: Fields;
  params: Record<string, string>;
  query: Record<string, string>;
  bearer: string;
  installationId: string | null;
  /** The place of a change among those of its device; 0 from one that does not tell it. */
  order: number;
  /** The sender's address on the network. */
  address: string;
}

export interface Caller {
  /** Of a board or a phone: the account of the host who let it in, or of the player who entered. */
  account: Account;
  /** Null for an account's own token. */
  session: DeviceSession | null;
  deviceId: string | null;
}

export type Call = PublicCall & Caller;

/** The caller has been admitted to this organisation. */
export interface LeagueCall extends Call {
  organizationId: string;
}

/** The row with this id in the caller's organisation; one of another is as good as unknown. */
export function lookUp<Row extends OfLeague>(
  { organizationId }: { organizationId: string },
  table: Table<Row>,
  id: string | null | undefined,
  missing: RefusalCode,
): Row {
  return table.find({ id, organizationId } as Partial<Row>) ?? refuse(missing);
}
