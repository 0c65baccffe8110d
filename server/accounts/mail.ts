/** There is no mail server: an account's latest mail is a file, which whoever runs the service hands over. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { MAIL_DIR } from '../environment';
import type { Account } from '../store/records';

export type SendMail = (to: Account, subject: string, text: string) => void;

export function writeMail({ id, email }: Account, subject: string, text: string, folder = MAIL_DIR): void {
  const file = join(folder, `${email.replace(/[^a-z0-9@]/g, '_').slice(0, 80)}-${id.slice(0, 8)}.txt`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(file, `To: ${email}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 });
  console.log(`Mail for ${email}: ${file}`);
}
