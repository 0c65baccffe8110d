/** The management panel: signing in, the account's leagues and albums, and what a change of account does to them. */
import { onChange, onClick, onSubmit } from '../../src/core/controls';
import { $ } from '../../src/core/dom';
import { neighbour } from '../../src/core/neighbours';
import { expiredAccount, VqWebsiteSession } from '../../src/identity/session';
import { options } from '../../src/page/kit';
import { clearRefusal, renderItems } from '../browse/grid';
import { decorateCapabilities, loadAdmin, loadMy, loadPublic, refreshPublicIfBehind } from '../browse/loading';
import { clearViewer } from '../browse/viewer';
import { type CopyKey, tr } from '../copy';
import { draw, part, setPart } from '../draw';
import { hasKeptEdits, resumeEdits } from '../editor/editing';
import { type Failure, loginError, manager, onExpiry } from '../service';
import {
  type Album,
  type League,
  lists,
  noPhotos,
  noWorkspace,
  page,
  sameAccount,
  seasonsOf,
  workspace,
} from '../state';
import { destinations, upload } from '../upload/queue';
import { renderQueue, uploadStatus } from '../upload/screen';
import { loadUploadTagOptions, resetUploadTags } from '../upload/tags';

const panel = {
  loginStatus: '' as CopyKey,
  /** A submission runs, from the password to the loaded workspace. */
  signingIn: false,
  /** The submission waits for the session, and follows the change of account itself. */
  awaitsSession: false,
  busy: false,
};

/**
 * Serves the two selects as well, of which only `value` is read.
 */
const entry = (name: string) => part<HTMLInputElement>(name);

const chosenLeague = () => workspace.organizations.find(league => league.id === workspace.leagueId);

/**
 * Draws the panel from `workspace` and `panel`, so a change to either shows only after a call. A
 * null `auth` brings up the login form, anything else the workspace.
 */
export function renderManagement(): void {
  const { auth, organizations, leagueId, seasonKey } = workspace;
  const leagues = organizations.map(({ id, name }) => [id, name] as const);
  const seasons = seasonsOf(chosenLeague()).map(({ key, label }) => [key, label] as const);
  setPart('login', { hidden: auth !== null });
  setPart('sign-in', { disabled: panel.signingIn });
  draw('login-status', tr(panel.loginStatus));
  setPart('workspace', { hidden: auth === null });
  draw('account', auth?.email);
  setPart('sign-out', { disabled: panel.busy || panel.signingIn });
  setPart('manage-retry', { hidden: !workspace.failed, disabled: panel.busy });
  draw('league', options(leagues, leagueId));
  draw('season', options(seasons, seasonKey));
  setPart('create-album', { disabled: panel.busy || !seasons.length });
  draw('manage-status', tr(workspace.status));
}

const unfold = () => part('manage').toggleAttribute('open', true);

/** `mustBeSeen` opens the panel, for what went wrong outside it. */
export function setManageStatus(key: CopyKey, mustBeSeen = false): void {
  workspace.status = key;
  if (mustBeSeen) unfold();
  renderManagement();
}

/**
 * Lets the message beside the login form change without touching `workspace.status`, which is
 * shown separately.
 */
function setLoginStatus(key: CopyKey): void {
  panel.loginStatus = key;
  renderManagement();
}

/**
 * Keeps the chosen season if the league has it too, and otherwise takes the league's first. With
 * s2 chosen, a league with s3 and s2 keeps s2, one with only s3 moves to s3, and one with none
 * leaves it empty.
 */
function fillSeasons(): void {
  const league = chosenLeague();
  const keys = seasonsOf(league).map(season => season.key);
  if (!keys.includes(workspace.seasonKey)) workspace.seasonKey = keys[0] ?? '';
  // Only `noSeason` is set or cleared here, so switching to a league with seasons does not wipe
  // out an unrelated message.
  if (league && !keys.length) workspace.status = 'noSeason';
  else if (workspace.status === 'noSeason') workspace.status = '';
  renderManagement();
}

/** Shared tags belong to the album that they were chosen for. */
function chooseDestination(albumId: string): void {
  // The comparison must come before the assignment. Choosing the same album again, as each reload
  // does, keeps the tags already chosen.
  if (albumId !== workspace.destination) resetUploadTags();
  workspace.destination = albumId;
  renderQueue();
  void loadUploadTagOptions();
}

/**
 * Keeps the destination while it is still on offer and falls back to the first album, or to none:
 * with b chosen, albums a and b keep b, while a and c give a.
 */
function fillManageAlbums(): void {
  const ids = destinations().map(album => album.id);
  chooseDestination(ids.includes(workspace.destination) ? workspace.destination : (ids[0] ?? ''));
}

/**
 * Loads the workspace in steps, and checks after each wait that the account is the same, so a late
 * reply cannot fill the workspace of the next one. A failure is thrown to the caller.
 */
async function loadManage(isSame: () => boolean): Promise<void> {
  const reply = await manager<{ organizations?: League[]; albums?: Album[]; siteAdmin?: boolean }>('/manage');
  if (!isSame()) return;
  const { organizations = [], albums = [], siteAdmin } = reply;
  Object.assign(workspace, { organizations, manageAlbums: albums, siteAdmin: siteAdmin === true });
  // Depends on the line above, because `chosenLeague` searches the organizations just stored. A
  // league that is no longer among them gives way to the first.
  workspace.leagueId = (chosenLeague() ?? organizations[0])?.id ?? '';
  fillSeasons();
  fillManageAlbums();
  await loadMy(0, isSame);
  if (isSame() && workspace.siteAdmin) await loadAdmin(0, isSame);
  if (isSame()) await decorateCapabilities(lists.all.items);
  if (!isSame()) return;
  // Reached only when all the steps have succeeded for the same account.
  workspace.loaded = true;
  renderItems();
}

function loadedStatus(): CopyKey {
  const league = chosenLeague();
  if (!league) return 'noAccess';
  return seasonsOf(league).length ? 'signedIn' : 'noSeason';
}

/**
 * Catches its own failures, so its callers need not. `failed` brings up the retry button, and the
 * panel is unfolded so that the message is seen. After a change of account the result is dropped
 * without a word.
 */
async function openManagement(): Promise<void> {
  const isSame = sameAccount();
  workspace.failed = false;
  renderManagement();
  try {
    await loadManage(isSame);
    if (isSame()) setManageStatus(loadedStatus());
  } catch (error) {
    if (!isSame()) return;
    workspace.failed = true;
    setManageStatus((error as Failure).code === 'account_not_linked' ? 'linkedRequired' : 'manageFailed', true);
  }
}

/**
 * Takes away all that belonged to the old account and keeps the public photos. Those lose
 * `canEditTags` and `canDelete`, since these rights were the old account's; `requestDelete`
 * refuses a photo without the latter.
 */
function signedOut(): void {
  clearViewer();
  // Where to publish is forgotten with the photos that were chosen for it.
  Object.assign(workspace, { ...noWorkspace(), destination: workspace.destination });
  Object.assign(lists, { mine: noPhotos(), admin: noPhotos() });
  for (const photo of lists.all.items) {
    delete photo.canEditTags;
    delete photo.canDelete;
  }
  // Read before the scope is reset, to know whether the public list was out of view and may need
  // to catch up.
  const wasElsewhere = page.galleryScope !== 'all';
  page.galleryScope = 'all';
  clearRefusal();
  renderItems();
  renderQueue();
  setLoginStatus('');
  if (wasElsewhere) refreshPublicIfBehind();
}

/**
 * Does nothing for a visitor who is not signed in. The entered password is cleared as soon as
 * there is a session. Kept edits are resumed after the workspace has been opened, even if that
 * failed.
 */
export async function resumeGallery(): Promise<void> {
  workspace.auth = VqWebsiteSession.info();
  if (!workspace.auth) return;
  for (const name of ['email', 'password']) entry(name).value = '';
  await openManagement();
  resumeEdits();
}

export function followAccount(): void {
  // Signing in through the form also fires the change of account. `submitSignIn` does this same
  // work once its wait is over, and without this line the workspace would be loaded twice.
  if (panel.awaitsSession) return;
  signedOut();
  void resumeGallery();
}

function refuseEntry(name: string, key: CopyKey): void {
  setLoginStatus(key);
  entry(name).focus();
}

async function submitSignIn(): Promise<void> {
  const [email, password] = [entry('email'), entry('password')];
  // The button is disabled while a submission runs, but this also stops one that comes another
  // way.
  if (panel.signingIn) return;
  email.value = email.value.trim();
  if (!email.value || !email.validity.valid) return refuseEntry('email', 'enterEmail');
  if (!password.value) return refuseEntry('password', 'enterPassword');
  Object.assign(panel, { signingIn: true, awaitsSession: true });
  setLoginStatus('working');
  // Success becomes an empty key and failure the key from `loginError`, so the cleanup below runs
  // in both cases.
  const outcome = await VqWebsiteSession.signIn(email.value, password.value).then(() => '' as const, loginError);
  panel.awaitsSession = false;
  // Clears the login message too, which is why `outcome` is put in place only afterwards.
  signedOut();
  // Also after a failure somebody may be signed in: by another page, meanwhile.
  if (VqWebsiteSession.isSignedIn()) await resumeGallery();
  else panel.loginStatus = outcome;
  panel.signingIn = false;
  renderManagement();
  // The form has gone from under the keyboard, and the photos above have grown by what may be done with them.
  if (workspace.auth && document.activeElement === document.body) $('summary', part('manage'))!.focus();
}

/**
 * Runs one action at a time for the panel. `busy` is released after a failure as well, or the
 * buttons would stay disabled. An error is reported only to the account that started the action.
 */
async function run(action: (isSame: () => boolean) => Promise<void>): Promise<void> {
  if (panel.busy) return;
  const isSame = sameAccount();
  panel.busy = true;
  setManageStatus('working');
  try {
    await action(isSame);
  } catch (error) {
    if (isSame()) workspace.status = (error as Failure).status === 403 ? 'noAccess' : 'requestFailed';
  }
  panel.busy = false;
  renderManagement();
}

/**
 * After the service has made the album, the workspace is loaded again so that the album is among
 * the destinations, and it is then chosen. If it is not on offer there, the destination is left
 * empty. The public list comes last.
 */
async function createAlbum(isSame: () => boolean): Promise<void> {
  const { leagueId: organizationId, seasonKey } = workspace;
  if (!organizationId || !seasonKey) return setManageStatus('requestFailed');
  const { album } = await manager<{ album: Album }>('/albums', 'POST', { organizationId, seasonKey });
  if (isSame()) await loadManage(isSame);
  if (!isSame()) return;
  chooseDestination(destinations().find(({ id }) => id === album.id)?.id ?? '');
  setManageStatus('albumReady');
  await loadPublic();
}

onExpiry(wasAsked => {
  // A different message tells the user that edits or queued photos are still waiting for the same
  // account.
  const isKept = hasKeptEdits() || upload.uploadQueue.length > 0;
  if (upload.uploadQueue.length) uploadStatus('expired');
  unfold();
  setLoginStatus(isKept ? 'expiredKept' : 'expired');
  entry('email').value = expiredAccount()?.email ?? '';
  // The email is filled in already, so the focus goes to the password, but only if `wasAsked`;
  // otherwise it stays where the user is working.
  if (wasAsked) entry('password').focus();
});

onSubmit('#gallery-login', () => void submitSignIn());
onClick('#gallery-sign-out', () => void VqWebsiteSession.signOut());
onClick('#gallery-manage-retry', () => void run(openManagement));
onClick('#gallery-create-album', () => void run(createAlbum));
// `fillSeasons` also redraws the panel, because the seasons to choose from change with the league.
onChange('#gallery-league', () => {
  workspace.leagueId = entry('league').value;
  fillSeasons();
});
// Nothing needs drawing, since the select already shows the choice; `createAlbum` reads the key
// later.
onChange('#gallery-season', () => {
  workspace.seasonKey = entry('season').value;
});
// The account module may be absent or lack `forgot`, and then the login message says so. Otherwise
// it gets the email typed so far and a way to give the focus back to the password.
onClick('#gallery-forgot', () => {
  const accounts = neighbour('VqPlayerAccounts');
  if (accounts?.forgot) accounts.forgot(entry('email').value.trim(), () => entry('password').focus());
  else setLoginStatus('network');
});
