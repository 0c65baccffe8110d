/** The way into the dialogs: My account for whoever is signed in, else the sign-in. */
import { hostAccount, isBlocked } from './account';
import { isBusy, keepView, remove, run, say, show, transition } from './dialog';
import { note } from './form';
import { expiredAccount, VqWebsiteSession } from './session';
import { loadMyAccount } from './views/my-account';
import { showRecovery } from './views/recovery';
import { showSignIn } from './views/sign-in';
import type { Visit } from './views/visit';

/** `mode` is `signin`, `create` or `link`. */
export function open(mode?: unknown, email = ''): void {
  if (isBusy()) return;
  const visit: Visit = { intent: typeof mode === 'string' ? mode : 'signin', open, forgot };
  if (isBlocked()) {
    show('Player account', note('Leave the board or scoring session before opening a personal account.'));
  } else if (hostAccount() || VqWebsiteSession.isSignedIn()) {
    show('My account', note('Loading your linked profiles…'));
    void run(() => loadMyAccount(visit));
  } else showSignIn(visit, email);
}

/** `back` is handed the address typed last, when the person goes back to signing in. */
export function forgot(email = '', back?: ((email: string) => void) | null): void {
  if (isBusy()) return;
  if (isBlocked()) {
    show('Account recovery', note('Leave the board or scoring session before recovering a personal account.'));
  } else showRecovery(email, back ?? (typed => open('signin', typed)));
}

const EXPIRED = 'Your sign-in has expired. Sign in again.';
const EXPIRED_TYPING = 'Your sign-in has expired. Sign in again: what you entered is kept.';

/**
 * The open view cannot go on without its account. A sign-in that was ended elsewhere takes it away; for one that has run
 * out it waits behind the sign-in, and comes back with what was entered once the same person has signed in.
 */
export function followSignOut(): void {
  const expired = expiredAccount();
  if (!expired || hostAccount()) {
    remove();
    return;
  }
  const showAgain = keepView();
  const visit: Visit = {
    intent: 'signin',
    open() {
      if (!showAgain || VqWebsiteSession.info()?.userId !== expired.userId) return open();
      showAgain();
      say('Signed in again. What you entered has not been sent yet.');
    },
    forgot: email => forgot(email, typed => showSignIn(visit, typed)),
  };
  transition(() => showSignIn(visit, expired.email));
  say(showAgain ? EXPIRED_TYPING : EXPIRED, 'error');
}
