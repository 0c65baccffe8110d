/**
 * Copies the league's data while the service may be running. A copy of its open files could be damaged. Mail stays out:
 * its links let into accounts, and are of no use an hour later.
 */
import { cpSync, existsSync, mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { messageOf } from '../../src/core/errors';
import { DATABASE_FILE, PICTURE_DIR } from '../environment';
import { fail, leagueData } from './database';

const [folder, ...more] = process.argv.slice(2);
if (!folder || more.length) fail('Usage: npm run backup -- FOLDER');

const db = await leagueData();
try {
  mkdirSync(folder, { mode: 0o700 });
  await db.copyTo(join(folder, basename(DATABASE_FILE)));
  // After the records, so that no photo is missing that they name.
  if (existsSync(PICTURE_DIR)) cpSync(PICTURE_DIR, join(folder, basename(PICTURE_DIR)), { recursive: true });
} catch (error) {
  fail(`There is no whole copy: ${messageOf(error)}`);
}
db.close();
console.log(`The league's data are copied to ${folder}.`);
