/** Account & Sync: who is signed in, how the sync stands, and the tools for when it does not. It shows the moment it was opened. */

import { buildSettings } from '../../core/build-settings';
import { onClick } from '../../core/controls';
import { flag, html, type Markup, personName } from '../../core/markup';
import { neighbour, setText } from '../../core/neighbours';
import { currentWorkspace } from '../../data/workspace';
import { deviceOnline } from '../../device/connectivity';
import { askToConfirm } from '../../page/ask';
import { vqCloseOwnedDialog, vqDialogCurrent } from '../../page/dialog';
import { listRow, rowList } from '../../page/kit';
import { factsOf } from '../backend/failure';
import { activeOrg, isBoardDevice, isHostSession, setDeviceRole } from '../backend/session';
import { announceHostReady, endSession, retrySignInSetup } from '../backend/sign-in';
import { API_ENV, client, syncPlaces } from '../memory';
import { afterPasses, flushResults, retryRejectedOperations } from '../queue/drain';
import { queueNeedsReview, queueRows, statusCounts } from '../queue/rows';
import { refreshRosterOnly } from '../roster-refresh/refresh';
import { runtime } from '../runtime';
import { deviceId, installationId, ownAssignment, venueRemote } from '../side';
import { ownBoard } from '../venue/board-device';
import { isSettled } from '../venue/state';
import { openBoardConnection } from './board-connection';
import { showSyncReport } from './diagnostics';
import { openLogin, openOrganizationChooser } from './login';
import { closePanel, mountPanel, panelOf, say, statusLine, toggledOff, whileDisabled } from './panel';
import { eventReadiness } from './readiness';
import { type ConnectionCheck, checkConnection } from './reports';
import { showRoleChooser } from './role-chooser';
import { friendlyStatus } from './status';

/**
 * Draws the account panel in one go from the session, the side document and the queue, and answers
 * its buttons. The parts return markup, which showPanel puts together; after that the handlers at
 * the end change just a button, a status line or a hidden section, or close the panel. They find
 * their buttons by id or data attribute, so those names have to agree in both places. Work that
 * waits for the network takes hold of its panel first, and reports there when it is done. A board
 * device is sent to its own panel instead.
 */
declare module '../../core/neighbours' {
  interface NativeBridge {
    exportDiagnostics?(): unknown;
  }
}

const ID = 'vq-m2-panel';

const action = (id: string, label: string, kind = '') =>
  html`<button type="button" class="${kind}" id="${id}">${label}</button>`;

/**
 * Three cases: no session offers only signing in, an unfinished setup puts the retry forward, and
 * a finished one puts the league night forward.
 */
function account(): Markup {
  const { session } = client;
  if (!session) {
    return html`
      <p class="notice">Signed out. Local darts remain available.</p>
      <div class="button-row">${action('vq-sync-sign-in', 'Sign In', 'primary')}</div>`;
  }
  const organization = activeOrg();
  const host = isHostSession();
  // Exactly one of the two buttons is the primary one. While setup is pending that is vq-sync-now,
  // which then reads "Retry connection".
  const [tonight, sync] = session.setupPending ? ['', 'primary'] : ['primary', ''];
  return html`
    <div class="sync-tonight">
      ${action('vq-sync-view-night', 'View league night', tonight)}
      ${host && organization && action('vq-sync-registration', 'Boards & player registration')}
    </div>
    <div class="sync-state">
      <p>
        <strong>${organization?.name ? personName(organization.name) : 'Choose an organization'}</strong>
        <span>${friendlyStatus()}</span>
        <small>${session.account?.email ? personName(session.account.email) : 'Signed in'}</small>
      </p>
      ${action('vq-sync-now', session.setupPending ? 'Retry connection' : 'Sync now', sync)}
      ${host && html`<button type="button" data-vq-roster-refresh="${organization?.id}">Refresh players only</button>`}
    </div>
    ${host && statusLine('vq-roster-refresh-status', 'Get shared players. Local-only profiles and pending work stay saved.')}`;
}

/**
 * Without a session this yields no markup. Changing needs at least two organizations; a missing
 * list compares as false and hides the button too.
 */
const leaving = () =>
  client.session &&
  html`
    <div class="sync-leave">
      ${client.session.organizations?.length > 1 && action('vq-sync-change-org', 'Change organization', 'quiet')}
      ${action('vq-sync-sign-out', 'Sign Out', 'quiet')}
    </div>`;

function syncFacts(): Markup {
  const { session, side } = client;
  const { PENDING, CONFLICT, FAILED } = statusCounts();
  // A device without an assignment reads "Unassigned". A board whose label is not known is shown
  // by its id.
  const { mode = 'Unassigned', boardId } = ownAssignment() ?? {};
  const yes = (value: unknown) => (value ? 'Yes' : 'No');
  // Missing values and empty texts both fall back to the dash or "Never", since the test is for
  // truthiness.
  const lines = [
    `Signed in: ${yes(session)}`,
    `Account: ${session?.account?.email || '—'}`,
    `Organization: ${activeOrg()?.name || '—'}`,
    `Device registered: ${yes(deviceId())}`,
    `Device mode: ${mode}${boardId ? ` · ${ownBoard()?.label || boardId}` : ''}`,
    `Network: ${deviceOnline() ? 'Online' : 'Offline'}`,
    `Last successful sync: ${side.lastSyncAt || 'Never'}`,
    `Pending: ${PENDING}`,
    `Conflicts: ${CONFLICT}`,
    `Failed: ${FAILED}`,
    `Installation UUID: ${installationId()}`,
    `API environment: ${API_ENV}`,
  ];
  return html`
    <details class="fold sync-facts">
      <summary>Diagnostics → Sync</summary>
      <div class="sync-tools">${tools()}${syncPlaces.scanButton()}</div>
      <p>Server: ${buildSettings.apiFunction} · used for live venue data</p>
      ${lines.map(line => html`<p>${line}</p>`)}
      ${side.lastError && html`<pre data-vq-no-translate>${JSON.stringify(side.lastError, null, 2)}</pre>`}
    </details>`;
}

/**
 * A function, so that the native bridge is looked for at each opening; where it cannot export, the
 * button is disabled. The two hidden sections stay empty until their buttons fill them.
 */
const tools = () => html`
  <button type="button" id="vq-export-native"${flag('disabled', !neighbour('VqNative')?.exportDiagnostics)}>Export Android diagnostics</button>
  ${action('vq-check-readiness', 'Check event readiness')}
  <section class="notice stack" id="vq-readiness" aria-live="polite" hidden></section>
  ${action('vq-check-connection', 'Check connection')}
  ${statusLine('vq-connection-result')}
  ${action('vq-show-report', 'Show / export sync diagnostics')}
  <section class="notice stack" id="vq-sync-report" hidden></section>`;

/**
 * Shown when at least one queued row needs review.
 */
const rejectedWork = () => html`
  <p class="notice warning">Rejected work is saved on this device. Automatic retries are paused until the cause is corrected.</p>
  ${action('vq-retry-rejected', 'Retry rejected work once')}`;

/**
 * A match without an owner reads "another device", even if this device has no id either, because
 * the owner is tested before the two are compared.
 */
function activeMatches(): Markup {
  const { venue, matches } = client.side.remote;
  // The venue's list goes first whenever there is one, even when it is empty: an empty array is
  // truthy, so remote.matches is then left aside.
  const rows = (venue?.matches ? venueRemote().matches : matches)
    .filter(match => !isSettled(match))
    .map(({ gameType, status, scoringOwnerDeviceId: owner }) =>
      listRow({
        title: html`${gameType}<span class="note"> · ${status}</span>`,
        note: `Owner: ${owner && owner === deviceId() ? 'this device' : 'another device'}`,
      }),
    );
  return html`
    <section class="sync-matches">
      <h3>Active shared matches</h3>
      ${rows.length ? rowList(rows) : html`<p class="note">None.</p>`}
    </section>`;
}

/** Toggles. */
export function openAccountPanel(): void {
  if (isBoardDevice()) openBoardConnection();
  else if (!toggledOff(ID)) showPanel();
}

function showPanel(): void {
  mountPanel(
    { id: ID, label: 'Vq Account and Sync' },
    html`
      <header class="sync-head">
        <h2>Vq Account &amp; Sync</h2>
        <button type="button" data-vq-sync-close>Close</button>
      </header>
      ${account()}
      ${queueRows().some(queueNeedsReview) && rejectedWork()}
      ${activeMatches()}
      ${syncFacts()}
      ${leaving()}`,
  );
}

/**
 * Does nothing inside a workspace. With a session it toggles the account panel, and the element to
 * replace plays no part.
 */
export function openRoleChooser(replaces?: HTMLElement | null): void {
  if (currentWorkspace()) return;
  if (client.session) openAccountPanel();
  else showRoleChooser(replaces);
}

/**
 * The role is set before the login opens. With a session there is no login: an unfinished setup
 * leads to the panel with its retry button, a finished one is announced.
 */
export function openHostSignIn(): void {
  if (!client.session) {
    setDeviceRole('host');
    openLogin();
  } else if (client.session.setupPending) openAccountPanel();
  else announceHostReady();
}

export async function signOut(): Promise<void> {
  // A board leaves through its own panel, which asks its own question and waits for running
  // passes.
  if (isBoardDevice()) return openBoardConnection();
  const question =
    'Sign out of this account? Saved scores stay on this device. Board assignments and shared matches remain reserved; use Manage league night to release them.';
  if (!askToConfirm(question)) return;
  // Started before the login opens but awaited after it, so the screen does not wait for the
  // ending, and a failure still reaches the caller.
  const ended = endSession();
  openLogin();
  await ended;
}

async function retryConnection(button: HTMLElement): Promise<void> {
  // Found before the wait, since the button may no longer be in the page afterwards.
  const panel = panelOf(button);
  try {
    const organizations = await whileDisabled([button], retrySignInSetup);
    // With several organizations the choice has to come first, so neither the closing nor the
    // announcement below is reached.
    if (organizations.length > 1) return openOrganizationChooser(organizations, panel);
    vqCloseOwnedDialog(panel);
    announceHostReady();
  } catch {
    // If the panel was closed or replaced meanwhile, there is no button left to label.
    if (!vqDialogCurrent(panel)) return;
    // The failed attempt may have ended the session. Retrying makes sense only while setup is
    // still pending; otherwise the text points to a new sign-in.
    setText(
      button,
      client.session?.setupPending ? 'Connection still unavailable — retry' : 'Connection failed — close and sign in',
    );
  }
}

/** Reads everything. However often it is tapped during a pass, one more follows. */
async function syncNow(): Promise<void> {
  // Taps made during a pass all wait for the same promise. The time is set back to 0 only after
  // that, directly before the pass that is to read everything.
  await client.flushPromise;
  client.m34FullPullAt = 0;
  await flushResults();
}

async function refreshPlayers(organizationId: string, button: HTMLElement): Promise<void> {
  const panel = panelOf(button);
  const tell = (text: string) => say(panel, 'vq-roster-refresh-status', text);
  tell('Refreshing players…');
  try {
    // Waits for running passes first, because refreshRosterOnly refuses with sync_in_progress
    // while one is going on.
    const { imported, updated } = await whileDisabled([button], () =>
      afterPasses(() => refreshRosterOnly({ organizationId })),
    );
    tell(`Players refreshed: ${imported} added, ${updated} updated. Local-only profiles and pending work kept.`);
  } catch (error) {
    // The refusals from rosterRefreshContext arrive here with their own wording; the general
    // sentence serves errors without a message.
    tell(factsOf(error).message || 'Could not refresh players. Saved players are kept.');
  }
}

function showEventReadiness(section: HTMLElement): void {
  const { blocked, checks } = eventReadiness();
  // Only the verdict depends on blocked. The messages of the checks are listed in both cases.
  const verdict = blocked
    ? 'Resolve the storage or game-data issues below before starting more play.'
    : 'Local checks finished. This does not verify an entire multi-board event.';
  section.hidden = false;
  // Replaces the whole content, so a second tap shows the new result alone.
  section.innerHTML = String(html`
    <h3>Event readiness</h3>
    <p>${verdict}</p>
    <ul>${checks.map(({ message }) => html`<li>${message}</li>`)}</ul>`);
}

/**
 * A service "api" with outcome "reached" and status 200 gives "api: reached (HTTP 200)"; without a
 * status the bracket is left out.
 */
function reachability({ checks }: ConnectionCheck): string {
  const outcomes = checks.map(
    ({ service, outcome, status }) => `${service}: ${outcome}${status ? ` (HTTP ${status})` : ''}`,
  );
  return `${outcomes.join(' · ')}. A response confirms reachability only. Export sync diagnostics and note whether VPN was on or off.`;
}

onClick('data-vq-account-sync', () => neighbour('VqM22Sync')?.openPanel?.());
onClick('#vq-sync-now', (_id, button) => {
  // The panel stays open for a retry, which writes its result on the button. An ordinary sync
  // closes it and runs on without it.
  if (client.session?.setupPending) return void retryConnection(button);
  closePanel(ID);
  void syncNow();
});
onClick('#vq-sync-sign-in', (_id, button) => openRoleChooser(panelOf(button)));
onClick('#vq-sync-change-org', (_id, button) =>
  openOrganizationChooser(client.session?.organizations ?? [], panelOf(button)),
);
onClick('#vq-sync-view-night', () => {
  closePanel(ID);
  runtime().manageNight();
});
onClick('#vq-sync-registration', () => {
  closePanel(ID);
  void neighbour('VqRegistration')?.open?.();
});
// The panel closes before the question is asked, so it is gone even when the answer is no.
onClick('#vq-sync-sign-out', () => {
  closePanel(ID);
  // Only storing can fail, and that has its recovery on screen.
  signOut().catch(() => {});
});
// The id dates from the drawing of the panel. If another organization has been chosen since, the
// refresh is refused instead of loading the wrong players.
onClick('data-vq-roster-refresh', (organizationId, button) => void refreshPlayers(organizationId, button));
onClick('#vq-export-native', () => void neighbour('VqNative')?.exportDiagnostics?.());
onClick('#vq-check-readiness', () => showEventReadiness(document.getElementById('vq-readiness')!));
onClick('#vq-check-connection', (_id, button) => {
  const panel = panelOf(button);
  void whileDisabled([button], checkConnection).then(check => say(panel, 'vq-connection-result', reachability(check)));
});
onClick('#vq-show-report', () => showSyncReport(document.getElementById('vq-sync-report')!));
// The panel closes only when something was taken up again; otherwise it stays as it is.
onClick('#vq-retry-rejected', () => {
  if (retryRejectedOperations()) closePanel(ID);
});
