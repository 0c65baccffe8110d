/** A forgotten password. The token of a verified link lives only in the open view, and signs nobody in. */
import { html, type Markup } from '../../core/markup';
import { close, guarded, part, sameDialog, say, show } from '../dialog';
import { button, codeInput, entered, form, input, note, submit } from '../form';
import { askAuth, SHORTEST_PASSWORD, verifyLink } from '../mail-links';
import { isWellFormedEmail } from '../transport';

/**
 * `grant` is null until a link is verified, and null again after the password is saved. Each
 * opening of the view starts with a new object, so nothing carries over from an earlier one.
 */
interface Recovery {
  grant: string | null;
}

/**
 * The three forms are steps in order: send, verify, save. The password fields stay hidden until
 * `verify` has set the grant.
 */
const recoveryView = (email: string): Markup => html`
  ${form(
    'send',
    note('Reset your existing account password. Your player profile and league access stay attached.'),
    input('Account email', 'email', 'email', email),
    submit('Send reset email'),
  )}
  <hr>
  ${form(
    'verify',
    note(
      'Copy the reset link from the email without opening it, then paste it here. This works even if the email cannot reopen the app.',
    ),
    codeInput('Reset link from email', 'reset-link'),
    submit('Verify reset link', { primary: false }),
  )}
  <div id="pa-new-passwords" hidden>
    ${form(
      'save',
      input('New password', 'new-password', 'password'),
      input('Confirm new password', 'repeated-password', 'password'),
      submit('Save new password'),
    )}
  </div>
  ${button('Back to sign in', 'back')}`;

async function sendResetMail(): Promise<void> {
  const email = entered('email');
  if (!isWellFormedEmail(email)) throw new Error('Enter a valid email address.');
  await askAuth('recover', { email });
  // The wording does not depend on the reply, so it does not tell whether an account exists.
  say(
    'If an account exists for this email, a reset email has been requested. Check your inbox and spam folder. Copy its reset link into the field below.',
  );
}

async function verify(recovery: Recovery): Promise<void> {
  const isOpen = sameDialog();
  const reply = await verifyLink('reset', entered('reset-link'));
  // When the dialog was left during the request, the token in the reply is discarded here.
  if (!isOpen()) return;
  const [token, email] = [reply?.access_token, reply?.user?.email];
  if (!token || !email) throw new Error('The reset link could not be verified. Request a new email.');
  // Compared without regard to case. An empty address field skips the comparison, so a link can be
  // verified without typing the address again.
  const typed = entered('email').toLowerCase();
  if (typed && typed !== email.toLowerCase()) {
    throw new Error('This link is for a different email address. Enter the correct account email first.');
  }
  // Set only after all checks have passed; an error above leaves the password fields as they were.
  recovery.grant = token;
  part('reset-link').value = '';
  part('new-passwords').hidden = false;
  say(`Verified ${email}. Enter your new password.`);
  part('new-passwords').scrollIntoView({ block: 'nearest' });
  part('new-password').focus();
}

async function savePassword(recovery: Recovery): Promise<void> {
  // The elements are fetched before the request, so both fields can still be emptied afterwards if
  // the view has been replaced. For the same reason `isConnected` is asked before the focus moves.
  const [group, password, repeated] = [part('new-passwords'), part('new-password'), part('repeated-password')];
  if (!recovery.grant) throw new Error('Verify your reset link first.');
  if (password.value.length < SHORTEST_PASSWORD) throw new Error('Use at least 8 characters.');
  if (password.value !== repeated.value) throw new Error('The two passwords do not match.');
  // The request carries the token from the reset link as its bearer; this function opens no
  // session. If it fails, the grant and both fields remain for another try.
  await askAuth('user', { password: password.value }, { method: 'PUT', bearer: recovery.grant });
  password.value = '';
  repeated.value = '';
  // The grant serves for one successful change. Another one needs a newly verified link.
  recovery.grant = null;
  // The keyboard must not be left in what is hidden.
  if (group.isConnected) part('panel').focus();
  group.hidden = true;
  say(
    'Password updated. Close this window and sign in with your new password. Host users should use the Host sign-in screen.',
  );
}

export function showRecovery(email: string, back: (email: string) => void): void {
  const recovery: Recovery = { grant: null };
  show('Forgot password', recoveryView(email), {
    send: guarded(sendResetMail),
    verify: guarded(() => verify(recovery)),
    save: guarded(() => savePassword(recovery)),
    back() {
      // Read before closing, because the field belongs to the view that `close` takes away.
      const typed = entered('email');
      close();
      back(typed);
    },
  });
}
