/** From a password to a registered device, bound to one account and one organisation; and out again. */
import { isUuid, nowISO } from '../../core/clock';
import { announce } from '../../core/dom';
import { listOf } from '../../core/json';
import { state } from '../../data/document';
import { deviceOnline } from '../../device/connectivity';
import { client, repaint, schedule } from '../memory';
import { enterFirstLeague, leaveVisitedLeague, takeUpOwnWork } from '../own-work';
import { captureState } from '../queue/capture';
import { assignChanged, deviceId, emptyRemote, saveLastError, saveSide } from '../side';
import type { Account, Organization } from './answers';
import { errorRecord, type Failure, factsOf, failure, isTransportFailure, sessionChanged } from './failure';
import { apiRaw, registerDevice } from './request';
import { accessToken, activeOrg, clearSession, sessionGuard, sessionIs, writeSession } from './session';
import { passwordSignIn, refreshSession, revokeToken } from './tokens';

const OTHER_ACCOUNT = 'account_changed_with_pending_data';
const OTHER_ORGANIZATION = 'organization_changed_with_pending_data';
const NO_ORGANIZATION = 'no_organization_access';
const FINAL_CODES = [
  OTHER_ACCOUNT,
  OTHER_ORGANIZATION,
  NO_ORGANIZATION,
  'signed_out',
  'reauth_required',
  'unauthorized',
  'forbidden',
];

/**
 * Tells whether a failed setup may be tried again with the same session. Refusals are asked about
 * first, so a status of 401 or 403 is final even where the error would also count as a transport
 * failure.
 */
function transientSignInSetupError(error: unknown): boolean {
  const { code, status } = factsOf(error);
  if (FINAL_CODES.includes(code) || status === 401 || status === 403) return false;
  return code === 'auth_provider_unavailable' || isTransportFailure(error);
}

const noteError = (message: string, code: string, status?: number | null) =>
  saveLastError({ code, message, status: status ?? null, at: nowISO() });

async function discoverOrganizations(): Promise<Organization[]> {
  const answer = await apiRaw<{ user?: Partial<Account>; organizations?: unknown }>('/api/v1/me/organizations');
  const { session, side } = client;
  if (!session) throw sessionChanged();
  const organizations = listOf<Organization>(answer.organizations);
  const { id, email } = answer.user ?? {};
  // Checked before anything is written, so a mismatch leaves the session as it was. An
  // installation without a binding takes any account.
  if (side.boundAccountId && id !== side.boundAccountId) {
    throw failure('Local sync data belongs to another account.', OTHER_ACCOUNT);
  }
  const held = session.activeOrganization;
  const stillListed = organizations.some(organization => organization.id === held?.id) ? held : null;
  session.account = { id: id || session.account?.id || null, email: email || session.account?.email || null };
  session.organizations = organizations;
  // A single organisation is chosen at once. Of several, the held one stays if it is still listed:
  // with A held and only B and C listed, the result is null and somebody has to choose.
  session.activeOrganization = organizations.length === 1 ? organizations[0]! : stillListed;
  session.cachedAt = nowISO();
  writeSession(session);
  return organizations;
}

const boundElsewhere = ({ id }: Organization) => ![null, undefined, id].includes(client.side.boundOrganizationId);
const accountBinding = () => ({ boundAccountId: client.session?.account?.id || client.side.boundAccountId });

/**
 * The order matters: the choice is stored, the device registered, the data bound, and the pending
 * mark goes last. A failed registration therefore leaves `setupPending` as it was, and
 * retrySignInSetup can begin again. An id that is no UUID ends the call quietly, without an error.
 */
export async function chooseOrganization(organization: Organization | undefined): Promise<void> {
  const { session, side } = client;
  if (!isUuid(organization?.id)) return;
  if (!session) throw sessionChanged();
  if (boundElsewhere(organization)) {
    noteError('Pending local darts data belongs to a different organization.', OTHER_ORGANIZATION);
    throw failure('Sync needs attention before changing organization.', OTHER_ORGANIZATION);
  }
  // The writeSession below stores the same object, which keeps this guard true; a sign-out or a
  // new session makes it false.
  const current = sessionGuard();
  session.activeOrganization = organization;
  writeSession(session);
  side.device = null;
  const device = await registerDevice();
  // Another one may have been chosen while the network held this answer back.
  if (!current() || activeOrg()?.id !== organization.id) throw sessionChanged();
  if (!device?.id) throw failure('Device registration did not finish. Retry the connection.', 'invalid_response');
  // Until then nothing has gone there, and another league or another account may be chosen.
  if (side.boundOrganizationId !== organization.id) enterFirstLeague();
  // Bound only once the service has answered with a device id; from here on boundElsewhere refuses
  // other organisations.
  side.boundOrganizationId = organization.id;
  saveSide();
  captureState(state);
  delete session.setupPending;
  writeSession(session);
  schedule(10);
  repaint();
}

function keepForRetry(error: Failure): void {
  writeSession(Object.assign(client.session!, { setupPending: true }));
  noteError(
    'Signed in, but the device connection is unfinished. Retry connection; saved scores are retained.',
    'sign_in_setup_pending',
    error.status,
  );
  error.setupPending = true;
}

/** Of several organisations none is chosen here. */
async function finishValidatedSignIn(): Promise<Organization[]> {
  const current = sessionGuard();
  leaveVisitedLeague();
  try {
    const organizations = await discoverOrganizations();
    if (!organizations.length)
      throw failure('This Vq account does not have access to an organization.', NO_ORGANIZATION);
    if (organizations.length === 1) await chooseOrganization(organizations[0]);
    if (!current()) throw sessionChanged();
    // Reached with several organisations and none chosen, too: the account is bound then, the
    // organisation not yet. The null `lastError` takes away the note of an earlier failed attempt.
    Object.assign(client.side, accountBinding(), { lastError: null });
    saveSide();
    return organizations;
  } catch (error) {
    // The session of this attempt is gone or replaced, so what is held now must not be cleared or
    // marked for its failure.
    if (!current()) throw error;
    if (transientSignInSetupError(error)) keepForRetry(error as Failure);
    else clearSession();
    throw error;
  } finally {
    repaint();
  }
}

/**
 * The busy flag is tested and set without a wait in between, so a second call fails at once and
 * does not queue. It is taken back after a failure too, else no sign-in could follow.
 */
async function alone(work: () => Promise<Organization[]>): Promise<Organization[]> {
  if (client.authBusy) throw failure('Sign in is already in progress.', 'sign_in_busy');
  client.authBusy = true;
  try {
    return await work();
  } finally {
    client.authBusy = false;
  }
}

export const signIn = (email: string, password: string): Promise<Organization[]> =>
  alone(async () => {
    // The epoch is compared and not the session, since passwordSignIn replaces that itself. A
    // failed sign-in also drops a session held before it, unless somebody has signed out
    // meanwhile.
    const { authEpoch } = client;
    await passwordSignIn(email, password).catch(error => {
      if (client.authEpoch === authEpoch) clearSession();
      throw error;
    });
    return finishValidatedSignIn();
  });

export const retrySignInSetup = (): Promise<Organization[]> =>
  alone(() => {
    if (!client.session?.setupPending) throw failure('No unfinished sign-in connection.', 'signed_out');
    return finishValidatedSignIn();
  });

/**
 * A setup left unfinished goes through retrySignInSetup; otherwise the list is asked for anew and
 * the bindings are checked. Null means that there is nothing to choose.
 */
async function takeUpSession(): Promise<Organization[] | null> {
  await refreshSession();
  if (client.session?.setupPending) {
    const organizations = await retrySignInSetup();
    return organizations.length > 1 ? organizations : null;
  }
  const organizations = await discoverOrganizations();
  if (!organizations.length) throw failure('This Vq account has no organization access.', NO_ORGANIZATION);
  const organization = activeOrg();
  // With one organisation listed this is reached only if its id is no UUID, and then there is no
  // choice to offer.
  if (!organization) return organizations.length > 1 ? organizations : null;
  if (boundElsewhere(organization)) throw failure('Local data belongs to another organization', OTHER_ORGANIZATION);
  if (assignChanged(client.side, { ...accountBinding(), boundOrganizationId: organization.id })) saveSide();
  if (!deviceId()) await registerDevice();
  schedule(100);
  return null;
}

/** Takes up the stored session after a start. Answers the organisations when one of them has still to be chosen. */
export async function resumeSession(): Promise<Organization[] | null> {
  const current = sessionGuard();
  try {
    return await takeUpSession();
  } catch (error) {
    // A session that has taken this one's place is not told of its failure; nor does it hide why this one has ended.
    const isTold = !client.session && client.side.lastError?.code === 'reauth_required';
    // performRefresh clears the session before it throws, so `current()` can be false with nothing
    // in its place; a failure is still noted then. If another session is held, nothing is saved.
    if (!isTold && (current() || !client.session)) saveLastError(errorRecord(error, 'auth_unavailable'));
    return null;
  }
}

/** Forgets the session and all that was pulled. The queue stays, for the same account. */
export function forgetConnection(remote = emptyRemote()): void {
  // The session goes first, which raises the epoch, so answers still on their way find their
  // guards false.
  clearSession();
  takeUpOwnWork();
  const { side } = client;
  // An account that has chosen none of its leagues leaves nothing here.
  if (!side.boundOrganizationId) side.boundAccountId = null;
  Object.assign(side, { device: null, remote });
  saveSide();
  repaint();
}

export async function endSession(): Promise<void> {
  // Taken before forgetConnection clears the session. For a registered board it stays empty, so
  // nothing is revoked; offline, the sign-out stays local.
  const token = sessionIs('registered_board') ? '' : accessToken();
  forgetConnection();
  if (token && deviceOnline()) await revokeToken(token);
}

export function announceHostReady(): void {
  if (client.session?.setupPending || !deviceId()) return;
  announce('vq:host-ready', { organizationId: activeOrg()?.id ?? null });
}
