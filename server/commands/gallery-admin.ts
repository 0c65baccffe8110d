/** Makes an account an administrator of the gallery, or takes that back. */
import { accountByEmail } from '../accounts/accounts';
import { fail, leagueData } from './database';

const [email, action, ...more] = process.argv.slice(2);
if (!email || (action && action !== 'remove') || more.length) fail('Usage: npm run gallery-admin -- EMAIL [remove]');

const db = await leagueData();
const account = accountByEmail(db, email);
// Anybody can sign up under an address; only its holder can confirm it.
if (!account?.confirmed) fail(`There is no confirmed account for ${email}.`);
db.accounts.update(account, { galleryAdmin: !action });
db.close();
console.log(`${account.email} is ${action ? 'no' : 'an'} administrator of the gallery.`);
