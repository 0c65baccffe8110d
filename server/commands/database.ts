/** What the commands have in common. */
import { messageOf } from '../../src/core/errors';
import { DATABASE_FILE } from '../environment';
import { type Db, DRIVER_MISSING, loadDriver, openDatabase } from '../store/database';

/**
 * The return type never lets callers write `?? fail(...)` and go on with a value that is surely
 * there.
 */
export function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

export async function leagueData(): Promise<Db> {
  // A missing driver and an unusable file end the command with different messages.
  const driver = (await loadDriver()) ?? fail(`Nothing can be done: ${DRIVER_MISSING}`);
  try {
    return openDatabase(driver, DATABASE_FILE);
  } catch (error) {
    return fail(`${DATABASE_FILE} cannot be used: ${messageOf(error)}.`);
  }
}
