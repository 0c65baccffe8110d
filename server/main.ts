import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { buildSettings } from '../src/core/build-settings';
import { messageOf } from '../src/core/errors';
import { ACCOUNT_COMMAND, DATABASE_FILE, DIST, HOST, networkNames, PORT, whatToOpen } from './environment';
import { createService } from './service';
import { type Db, DRIVER_MISSING, loadDriver, openDatabase } from './store/database';

const driver = await loadDriver();
let db: Db | null = null;
let trouble = driver ? '' : `Play on one device only: ${DRIVER_MISSING}`;
try {
  db = driver && openDatabase(driver, DATABASE_FILE);
  if (db?.unwritable)
    trouble = `The league can be read, but nothing new is stored: ${db.unwritable}. Mend that and start again.`;
} catch (error) {
  trouble = `Play on one device only: ${DATABASE_FILE} cannot be used and was left as it is: ${messageOf(error)}.`;
}

const HALF_A_MINUTE = 30_000;
/** The gallery waits a minute for a photo to be sent. */
const LONGEST_REQUEST = 75_000;
/** A device that asks every few seconds, or every minute, finds its connection open. */
const KEPT_OPEN = 75_000;
const server = createAdaptorServer({
  fetch: createService(db, DIST).fetch,
  hostname: HOST,
  // Whoever sends slower than that only holds on to memory.
  serverOptions: {
    requestTimeout: LONGEST_REQUEST,
    headersTimeout: HALF_A_MINUTE,
    connectionsCheckingInterval: 5000,
    keepAliveTimeout: KEPT_OPEN,
  },
});

/** After a restart every device connects anew, and one that finds no room tries again only seconds later. */
const MOST_WAITING = 4096;
server.listen(PORT, HOST, MOST_WAITING, () => {
  const { port } = server.address() as AddressInfo;
  console.log(whatToOpen(buildSettings.baseAddress, networkNames(HOST), port));
  if (trouble) console.log(trouble);
  else if (!db?.organizations.find({}))
    console.log(`To play on several devices, make a host's account: ${ACCOUNT_COMMAND}`);
});

server.on('error', error => {
  console.error(`The service cannot start: ${messageOf(error)}`);
  process.exit(1);
});

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.once(signal, () => {
    db?.close();
    process.exit(0);
  });
}
