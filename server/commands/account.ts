/** Makes a host and a league. Run again, it adds a league to the account or gives it a new password. */
import { createInterface } from 'node:readline';
import { Writable } from 'node:stream';
import { accountByEmail, addHostedLeague, isEmail, SHORTEST_PASSWORD, setPassword } from '../accounts/accounts';
import { hashPassword } from '../accounts/secrets';
import { ACCOUNT_COMMAND } from '../environment';
import { fail, leagueData } from './database';

/** What is typed is not shown. */
async function askPassword(question: string): Promise<string> {
  const nowhere = new Writable({ write: (_text, _encoding, done) => done() });
  const lines = createInterface({ input: process.stdin, output: nowhere, terminal: process.stdin.isTTY });
  lines.on('SIGINT', () => fail('\nNothing was changed.'));
  process.stdout.write(question);
  const { value = '' } = await lines[Symbol.asyncIterator]().next();
  lines.close();
  process.stdout.write('\n');
  return value;
}

const [email = '', leagueName = '', ...more] = process.argv.slice(2).map(word => word.trim());
if (!isEmail(email) || !leagueName || more.length) fail(`Usage: ${ACCOUNT_COMMAND}`);

const db = await leagueData();
const found = accountByEmail(db, email);
// Anybody may have chosen the password of an unconfirmed account.
const known = found?.confirmed && found;
const password = await askPassword(known ? 'New password (empty keeps the old one): ' : 'Password: ');
const keepsPassword = known && !password;
if (!keepsPassword && password.length < SHORTEST_PASSWORD) {
  fail(`A password has at least ${SHORTEST_PASSWORD} characters. Nothing was changed.`);
}

const passwordHash = keepsPassword ? '' : await hashPassword(password);
const league = db.write(() =>
  addHostedLeague(db, keepsPassword ? known : setPassword(db, email, passwordHash), leagueName),
);
db.close();
console.log(`${email} is the host of "${league.name}".`);
