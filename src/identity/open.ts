/** The way into the dialogs: My account for whoever is signed in, else the sign-in. */
import { hostAccount, isBlocked } from './account';
import { isBusy, run, show } from './dialog';
import { note } from './form';
import { VqWebsiteSession } from './session';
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
