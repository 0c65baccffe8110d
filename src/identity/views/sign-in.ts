/** For whoever is not signed in: signing in, making an account, and confirming its address. */
import { html, type Markup } from '../../core/markup';
import { fold } from '../../page/kit';
import { guarded, part, sameDialogAndAccount, say, show, transition } from '../dialog';
import { button, buttonBar, codeInput, entered, form, input, note, submit } from '../form';
import { askAuth, SHORTEST_PASSWORD, verifyLink } from '../mail-links';
import { VqWebsiteSession } from '../session';
import { type AuthReply, isWellFormedEmail } from '../transport';
import type { Visit } from './visit';

/**
 * Other intents get the general title that `showSignIn` falls back to.
 */
const TITLES = new Map([
  ['create', 'Create account'],
  ['link', 'Link account'],
]);

/**
 * The intent "create" decides which action the form submits, and the other one is offered as a
 * plain button. Both read the same email and password fields, so switching needs no second view.
 */
function signInView(intent: string, email: string): Markup {
  const creates = intent === 'create';
  const lead =
    intent === 'link'
      ? 'Sign in with your own account, then use your host invitation to link your existing player profile.'
      : 'Your own email and password. Register with your league or use a host invitation to link your profile.';
  return html`
    ${note(lead)}
    ${form(
      creates ? 'create' : 'signIn',
      input('Email', 'email', 'email', email),
      input('Password', 'password', 'password'),
      buttonBar(
        creates
          ? [submit('Create account'), button('Sign in', 'signIn')]
          : [submit('Sign in'), button('Create account', 'create')],
        button('Forgot password', 'forgot'),
        button('Resend confirmation', 'resend'),
      ),
    )}
    ${fold(
      'Confirm inside the app',
      form(
        'confirm',
        note('If the email link does not open correctly, paste the original confirmation link from the email here.'),
        codeInput('Confirmation link', 'confirmation'),
        submit('Confirm email'),
      ),
    )}`;
}

/**
 * For replies that already bring a session, from signing up or from a confirmed link. The session
 * is accepted before the visit reopens, so the next view is chosen for the signed-in account.
 */
function enter(visit: Visit, reply: AuthReply | null): void {
  VqWebsiteSession.accept(reply);
  transition(() => visit.open('signin'));
}

async function signIn(visit: Visit): Promise<void> {
  const password = part('password');
  await VqWebsiteSession.signIn(entered('email'), password.value);
  // Reached only when signing in succeeded; after a failure the password stays in the field for
  // correction.
  password.value = '';
  // Keeps the intent, so whoever came to link an account returns to linking, whereas `enter`
  // continues with "signin".
  transition(() => visit.open(visit.intent));
}

async function createAccount(visit: Visit): Promise<void> {
  const [email, password] = [entered('email'), part('password')];
  if (!isWellFormedEmail(email) || password.value.length < SHORTEST_PASSWORD) {
    throw new Error('Enter a valid email and a password of at least 8 characters.');
  }
  const isCurrent = sameDialogAndAccount();
  const reply = await askAuth('signup', { email, password: password.value });
  // Emptied before the check below, so the password does not linger in the field even when the
  // dialog or the account has changed.
  password.value = '';
  if (!isCurrent()) return;
  // A token means the account can be used at once. Without one the address has to be confirmed
  // first, and the view stays open with its field for the confirmation link.
  if (reply?.access_token) enter(visit, reply);
  else {
    say(
      'Check your email to confirm the account, then return here and sign in. If you already have an account, use Sign in.',
    );
  }
}

/**
 * The message is the same whatever the reply holds, and stays conditional because nothing here
 * knows whether a confirmation is outstanding.
 */
async function resend(): Promise<void> {
  await askAuth('resend', { type: 'signup', email: entered('email') });
  say('If confirmation is needed, check your email.');
}

async function confirmEmail(visit: Visit): Promise<void> {
  const link = part('confirmation');
  const isCurrent = sameDialogAndAccount();
  const reply = await verifyLink('confirmation', link.value.trim());
  // An error from `verifyLink` skips this line, so a link that failed stays visible and can be
  // corrected. After success it is removed, and the reply is used only if the dialog and account
  // are still the same.
  link.value = '';
  if (isCurrent()) enter(visit, reply);
}

export function showSignIn(visit: Visit, email: string): void {
  show(TITLES.get(visit.intent) ?? 'Create or sign in to your account', signInView(visit.intent, email), {
    signIn: guarded(() => signIn(visit)),
    create: guarded(() => createAccount(visit)),
    resend: guarded(resend),
    confirm: guarded(() => confirmEmail(visit)),
    // Hands the typed address on, so it need not be entered again for the password reset.
    forgot: () => visit.forgot(entered('email')),
  });
}
