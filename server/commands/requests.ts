/** Lists the league codes and who asks to join, and approves or refuses one of them. */
import { messageOf } from '../../src/core/errors';
import { ACCOUNT_COMMAND } from '../environment';
import { approveRequest, describeRequests, refuseRequest } from '../members/requests';
import type { Db } from '../store/database';
import { fail, leagueData } from './database';

const USAGE = `Usage: npm run requests
       npm run requests -- approve NUMBER ["Existing player"]
       npm run requests -- refuse NUMBER`;

function obey(db: Db, [action, request, player, ...more]: string[]): string {
  if (!action) return describeRequests(db).join('\n') || `There is no league yet. Make one: ${ACCOUNT_COMMAND}`;
  // The player may be left out, but a fourth word is an error and ends in the usage text.
  if (action === 'approve' && request && !more.length) return approveRequest(db, request, player);
  if (action === 'refuse' && request && !player) return refuseRequest(db, request);
  throw new Error(USAGE);
}

const db = await leagueData();
try {
  // The whole command runs inside one db.write, listing included.
  console.log(db.write(() => obey(db, process.argv.slice(2))));
  db.close();
} catch (error) {
  // Wrong usage arrives here as well, since obey throws it, so it also ends with exit code 1.
  fail(messageOf(error));
}
