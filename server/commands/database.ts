/** What the commands have in common. */
import { DATABASE_FILE } from '../environment';
import { type Db, DRIVER_MISSING, loadDriver, openDatabase } from '../store/database';

export function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

export const leagueData = async (): Promise<Db> =>
  openDatabase((await loadDriver()) ?? fail(`Nothing can be done: ${DRIVER_MISSING}`), DATABASE_FILE);
