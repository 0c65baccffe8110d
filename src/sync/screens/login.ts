/** The host's sign-in, and the choice among several organisations. */
import { onClick, onSubmit } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { html, personName } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { store } from '../../core/storage';
import { following } from '../../data/disk/copies';
import { state } from '../../data/document';
import { ui653ActiveMatch } from '../../domain/open-play';
import { REFUSAL_SENTENCES } from '../../domain/refusals';
import { vqCloseOwnedDialog, vqDialogCurrent, vqShowDialogError } from '../../page/dialog';
import { buttonRow, field, rowList } from '../../page/kit';
import { toast } from '../../page/toast';
import type { Organization } from '../backend/answers';
import { type Failure, factsOf } from '../backend/failure';
import { announceHostReady, chooseOrganization, retrySignInSetup, signIn } from '../backend/sign-in';
import { SIGN_IN_ENDED } from '../backend/tokens';
import { client, syncPlaces } from '../memory';
import { closePanel, mountPanel, panelById, panelOf, playerAccounts, whileDisabled } from './panel';

const LOGIN = 'vq-login-panel';
const CHOOSER = 'vq-org-chooser';

const errorLine = (id: string) => html`<p class="error-line" id="${id}" aria-live="polite"></p>`;
/**
 * The cast hides a possible null, so call this while the login panel is mounted.
 */
const input = (id: string) => document.getElementById(id) as HTMLInputElement;

/**
 * With a session present, or the panel already open, nothing is mounted. Callers that go on to
 * touch the fields have to check for the panel first, as comeBack does.
 */
export function openLogin(replaces?: HTMLElement | null): void {
  if (client.session || panelById(LOGIN)) return;
  mountPanel(
    { id: LOGIN, label: 'Vq Account', focus: '#vq-login-email', replaces },
    html`
      <h2>Vq Account</h2>
      <p class="note">Sign in to share Players, League Nights, Results and Stats across your Vq devices.</p>
      <form id="vq-login-form" class="stack" novalidate>
        ${field('Email', html`<input type="email" id="vq-login-email" autocomplete="username" autocapitalize="none">`)}
        ${field('Password', html`<input type="password" id="vq-login-password" autocomplete="current-password">`)}
        ${errorLine('vq-login-error')}
        <button type="submit" class="primary" id="vq-login-submit">Sign In</button>
      </form>
      <div class="sync-links">
        <button type="button" class="quiet" data-vq-login-account="create">Create account</button>
        <button type="button" class="quiet" data-vq-login-account="forgot">Forgot password</button>
        <button type="button" class="quiet" data-vq-login-account="link">Link account</button>
      </div>
      <button type="button" id="vq-login-offline">Continue Offline</button>
      ${syncPlaces.joinSection()}`,
  );
}
syncPlaces.closeLogin = () => closePanel(LOGIN);

/** Nobody is called away from a game or a form, or from under a finger. */
const mayAskNow = () =>
  !(state.ui.page === 'current' && ui653ActiveMatch()) && following.isFree() && following.isLeft();

/**
 * While the moment is bad this tries again after 1000 ms, passing the email along as the timer's
 * argument. The session is tested first on every round, so a sign-in made in the meantime ends the
 * waiting without a dialog.
 */
function askToSignInAgain(email: string): void {
  if (client.session) return;
  if (!mayAskNow()) {
    setTimeout(askToSignInAgain, 1000, email);
    return;
  }
  // The panel comes first, since the error line belongs to its markup and does not exist before it
  // is mounted.
  comeBack(email);
  vqShowDialogError($('#vq-login-error'), SIGN_IN_ENDED);
}

// The toast covers the wait when the dialog cannot open yet. When it can, the dialog shows the
// same sentence at once and no toast is needed.
syncPlaces.signInEnded = email => {
  if (!mayAskNow()) toast(SIGN_IN_ENDED, 'warn');
  askToSignInAgain(email);
};

/**
 * Each row carries its organisation's id in data-vq-org. The click handler below hands that id to
 * choose, which looks it up again in the session.
 */
export function openOrganizationChooser(organizations: Organization[], replaces?: HTMLElement | null): void {
  const choices = organizations.map(({ id, name, role }) =>
    buttonRow({ title: personName(name ?? ''), note: role || 'member', marks: html`data-vq-org="${id}"` }),
  );
  mountPanel(
    { id: CHOOSER, label: 'Choose organization', replaces },
    html`
      <h2>Choose organization</h2>
      <p class="note">This account has access to more than one Vq organization.</p>
      ${rowList(choices)}
      ${errorLine('vq-org-error')}
      <button type="button" data-vq-sync-close>Close</button>`,
  );
}

/**
 * The announcement waits for a timer, so it runs after the current handler has finished and the
 * call to close the dialog has returned.
 */
function closeAsReady(panel: HTMLElement): void {
  vqCloseOwnedDialog(panel);
  setTimeout(announceHostReady);
}

const WRONG = 'Email or password is incorrect.';
const UNAVAILABLE = 'Vq sign-in is temporarily unavailable.';
/**
 * Keyed by the code that factsOf reads from an error. A code missing here falls to the wording
 * chosen in explain.
 */
const FAILURES = new Map([
  ['sign_in_busy', 'Sign in is already in progress. Please wait.'],
  ['invalid_credentials', WRONG],
  ['invalid_grant', WRONG],
  ['email_not_confirmed', 'Confirm your email first, then sign in.'],
  ['too_many_requests', 'Please wait a minute and try again.'],
  ['no_organization_access', 'This account does not have access to a Vq organization.'],
  ['auth_provider_unavailable', UNAVAILABLE],
  ['service_unavailable', UNAVAILABLE],
  [
    'account_changed_with_pending_data',
    'This device holds the data of another account. Sign in with that one, or export a backup in Settings, tap “Clear All Data” there, and sign in again.',
  ],
  ['organization_changed_with_pending_data', REFUSAL_SENTENCES.device_bound_elsewhere],
  ['offline', 'No internet connection. You can continue using Vq offline.'],
]);

/**
 * Pending setup is tested before the code, because the sign-in itself has then succeeded and a
 * sentence about the password would mislead. For a code outside the table the message decides:
 * "Invalid login" gives the wrong-password sentence, "Request failed" the general one.
 */
function explain(error: unknown): string {
  if ((error as Failure).setupPending) {
    return 'Signed in, but Vq could not finish connecting this device. Retry connection; your saved scores are kept.';
  }
  const { code, message } = factsOf(error);
  const otherwise = /invalid|credential/i.test(message)
    ? WRONG
    : 'Vq could not sign in right now. Check your connection and try again.';
  return FAILURES.get(code) ?? otherwise;
}

/**
 * Serves both a first sign-in and a retry of the device setup; the session's setupPending tells
 * which.
 */
async function submit(panel: HTMLElement): Promise<void> {
  const [email, password, button] = ['email', 'password', 'submit'].map(name => input(`vq-login-${name}`)) as [
    HTMLInputElement,
    HTMLInputElement,
    HTMLInputElement,
  ];
  const line = $('#vq-login-error', panel)!;
  // A function and not a stored value, since the session can change while signIn is awaited. The
  // catch block has to see the state after the attempt.
  const unfinished = () => Boolean(client.session?.setupPending);
  // A retry skips this check, because the password was emptied after the attempt that left the
  // setup unfinished. The email is judged trimmed, the password as typed, so spaces in it count.
  if (!unfinished() && (!email.value.trim() || !password.value))
    return vqShowDialogError(line, 'Enter your email and password.');
  setText(button, 'Signing in…');
  line.replaceChildren();
  try {
    const organizations = await whileDisabled([button], () =>
      unfinished() ? retrySignInSetup() : signIn(email.value.trim(), password.value),
    );
    // The user may have left this dialog during the wait. In that case neither the chooser nor the
    // ready announcement follows.
    if (!vqDialogCurrent(panel)) return;
    // Two or more organisations need a choice, and the chooser takes this panel's place. A shorter
    // list goes straight on.
    if (organizations.length > 1) openOrganizationChooser(organizations, panel);
    else closeAsReady(panel);
  } catch (error) {
    // The retry calls retrySignInSetup, which takes no password, so the typed one need not stay in
    // the field.
    if (unfinished()) password.value = '';
    vqShowDialogError(line, explain(error));
    setText(button, unfinished() ? 'Retry connection' : 'Sign In');
    // This works both ways: the fields lock while a retry is due, and open again if a later
    // failure leaves no pending setup.
    for (const entry of [email, password]) entry.disabled = unfinished();
  }
}

/**
 * An id that is no longer in the session's list is passed on as undefined, leaving
 * chooseOrganization to deal with it inside the try.
 */
async function choose(id: string, panel: HTMLElement): Promise<void> {
  const organization = client.session?.organizations.find(listed => listed.id === id);
  try {
    // The whole list is disabled, so a second organisation cannot be tapped while the first choice
    // is under way.
    await whileDisabled($$('[data-vq-org]', panel), () => chooseOrganization(organization));
    closeAsReady(panel);
  } catch (error) {
    const line = $('#vq-org-error', panel);
    vqShowDialogError(line, 'Sync needs attention before changing organization.');
    // The specific reason follows the general sentence after a space, in the same live line.
    line?.append(' ', explain(error));
  }
}

/**
 * Also handed to the forgot-password dialog as its way back. openLogin may decline to mount, hence
 * the check before the field is touched; a panel already open has its email replaced.
 */
function comeBack(email: string): void {
  openLogin();
  if (panelById(LOGIN)) input('vq-login-email').value = email ?? '';
}

onSubmit('#vq-login-form', (_id, form) => void submit(panelOf(form)));
onClick('data-vq-org', (id, button) => void choose(id, panelOf(button)));
// This one handler also serves the diagnostics dialog, because panelOf finds whichever dialog
// surrounds the button.
onClick('data-vq-sync-close', (_value, button) => vqCloseOwnedDialog(panelOf(button)));

onClick('data-vq-login-account', mode => {
  // The email is read before the panel closes, since it goes along to the next dialog. The
  // password is emptied and not passed on.
  const email = input('vq-login-email').value.trim();
  input('vq-login-password').value = '';
  closePanel(LOGIN);
  if (mode === 'forgot') playerAccounts()?.forgot?.(email, comeBack);
  else playerAccounts()?.open?.(mode, email);
});

onClick('#vq-login-offline', () => {
  store.removeItem('vq.pending-share-night');
  closePanel(LOGIN);
});
