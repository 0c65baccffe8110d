/** Making, confirming and recovering an account. No answer tells whether an address has one. */
import { setTimeout as delay } from 'node:timers/promises';
import { uuid } from '../../src/core/clock';
import type { PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Throttle } from '../http/throttle';
import type { Db } from '../store/database';
import type { Account, Token } from '../store/records';
import { fromNow, HOUR, hasExpired } from '../store/times';
import { accountByEmail, accountView, isEmail, plainEmail, SHORTEST_PASSWORD, setPassword } from './accounts';
import type { LinkOutcome } from './link-page';
import type { SendMail } from './mail';
import { hashOf, hashPassword, isPassword, newSecret } from './secrets';
import { issueTokens, removeExpired, tokenOf } from './tokens';

export interface MailCall extends PublicCall {
  /** The address of this service, with which a link begins. */
  base: string;
  sendMail: SendMail;
  mails: Throttle;
}

const MAILS = {
  signup: {
    subject: 'Confirm your email / 确认电子邮箱',
    text: `Open this link, or paste it under "Confirm inside the app". It works once, within an hour.
请打开此链接，或将其粘贴到应用的“在应用内确认”中。链接一小时内有效，只能使用一次。`,
  },
  recovery: {
    subject: 'Reset your password / 重置密码',
    text: `Copy this link and paste it into "Reset link from email" in the app, within an hour.
请复制此链接，并在一小时内粘贴到应用的“邮件中的重置链接”中。`,
  },
};
type LinkType = keyof typeof MAILS;

/** In the place of a hash: no password fits it. */
const NO_PASSWORD = 'none';
const PASSWORD_DISPUTED = `This address was signed up with different passwords, so none of them counts. Choose one with "Forgot password".
此邮箱曾以不同的密码注册，因此这些密码都无效。请用“忘记密码”设置新密码。`;

/** Answers the secret of a token that lasts an hour. */
function issue(db: Db, account: Account, kind: Token['kind']): string {
  removeExpired(db, account);
  const secret = newSecret();
  db.tokens.insert({ accountId: account.id, signInId: uuid(), kind, hash: hashOf(secret), expiresAt: fromNow(HOUR) });
  return secret;
}

function holderOf(db: Db, kind: Token['kind'], secret: string): Account | undefined {
  const token = tokenOf(db, kind, secret);
  return token && !hasExpired(token) ? db.accounts.find({ id: token.accountId }) : undefined;
}

/** Anybody can ask for a mail, so the links in earlier ones stay good. */
function mailLink({ db, base, sendMail }: MailCall, account: Account, type: LinkType): void {
  const link = `${base}/auth/v1/verify?token=${issue(db, account, type)}&type=${type}`;
  const { subject, text } = MAILS[type];
  const warnings = type === 'signup' && account.passwordHash === NO_PASSWORD ? [PASSWORD_DISPUTED] : [];
  sendMail(account, subject, [text, ...warnings, link].join('\n\n'));
}

/** Longer than it takes to write a mail: the time of an answer, too, is the same with and without an account. */
const MAIL_TAKES = 300;

async function inEqualTime(call: MailCall, work: () => void): Promise<object> {
  const time = delay(MAIL_TAKES);
  call.db.write(work);
  await time;
  return {};
}

function recipient({ body, address, mails }: MailCall): string {
  const email = plainEmail(body.optionalText('email', 320) ?? '');
  if (!isEmail(email)) refuse('email_address_invalid');
  mails.count(address, email, 'over_email_send_rate_limit');
  return email;
}

function newPasswordIn({ body }: PublicCall): string {
  const password = body.matching('password', /^.{0,1000}$/s);
  return password.length >= SHORTEST_PASSWORD ? password : refuse('weak_password');
}

/**
 * Until an address is confirmed anybody can sign up under it, and its holder would confirm a stranger's password
 * unawares. So of sign-ups that disagree none sets the password: the holder chooses one by a reset.
 */
export async function signUpAccount(call: MailCall) {
  const { db } = call;
  const password = newPasswordIn(call);
  const email = recipient(call);
  const earlier = accountByEmail(db, email)?.passwordHash;
  const [passwordHash, isRepeat] = await Promise.all([hashPassword(password), isPassword(password, earlier)]);
  return inEqualTime(call, () => {
    const account = accountByEmail(db, email);
    if (account?.confirmed) return;
    // Another sign-up may have come during the wait.
    const agrees = !account || (isRepeat && account.passwordHash === earlier);
    mailLink(call, setPassword(db, email, agrees ? passwordHash : NO_PASSWORD, false), 'signup');
  });
}

function mailOnRequest(call: MailCall, type: LinkType, isDue: (account: Account) => boolean) {
  const email = recipient(call);
  return inEqualTime(call, () => {
    const account = accountByEmail(call.db, email);
    if (account && isDue(account)) mailLink(call, account, type);
  });
}

export const resendConfirmation = (call: MailCall) => mailOnRequest(call, 'signup', account => !account.confirmed);

export const askForReset = (call: MailCall) => mailOnRequest(call, 'recovery', () => true);

function confirm(db: Db, secret: string): Account | undefined {
  const account = holderOf(db, 'signup', secret);
  if (!account) return undefined;
  db.tokens.remove({ accountId: account.id, kind: 'signup' });
  return db.accounts.update(account, { confirmed: true });
}

/** A reset link may be verified again: only the new password uses it up. */
export function verifyLink({ db, body }: PublicCall) {
  const secret = body.text('token_hash');
  if (body.oneOf('type', ['signup', 'email', 'recovery']) !== 'recovery') {
    return issueTokens(db, confirm(db, secret) ?? refuse('otp_expired'));
  }
  const account = holderOf(db, 'recovery', secret) ?? refuse('otp_expired');
  return { access_token: issue(db, account, 'new_password'), user: accountView(account) };
}

/** What comes of a link that a browser opens. */
export function openLink(db: Db, { token = '', type }: Record<string, string>): LinkOutcome {
  if (type === 'recovery') return 'recovery';
  return confirm(db, token) ? 'confirmed' : 'used';
}

export async function changePassword(call: PublicCall) {
  const { db, bearer } = call;
  const holder = () => holderOf(db, 'new_password', bearer) ?? refuse('reset_expired');
  holder();
  const passwordHash = await hashPassword(newPasswordIn(call));
  // The token may have been used during the wait.
  return db.write(() => accountView(setPassword(db, holder().email, passwordHash)));
}
