/** The client of the league's service: what it loads, and what it listens to. */
import { afterPaint } from '../core/dom';
import { following } from '../data/disk/copies';
import { waitingSideChanges } from '../data/gateway';
import { recoveryState } from '../data/recovery/recovery';
import { deviceOnline } from '../device/connectivity';
import { NO_ANSWER_CODES } from './backend/failure';
import { apiReady, deviceRole, heldSession } from './backend/session';
import { resumeSession } from './backend/sign-in';
import { cancelDrain, client, pageHidden, repaint, schedule } from './memory';
import { captureAtStart, watchSaves } from './queue/capture';
import { queueRows } from './queue/rows';
import { restoreRetainedPlayers } from './roster-refresh/storage';
import { openRoleChooser } from './screens/account-panel';
import { startChip } from './screens/chip';
import { openOrganizationChooser } from './screens/login';
import { checkPendingStorageRecovery, loadSide, openSide, saveSideIf, saveWaitingSide } from './side';
import './queue/unshared';
import './venue/night-deletion';

let sideIsPacked = false;

/** Another copy of the page has synced meanwhile, or somebody has signed in or out there. */
function takeSide(text: string | null): void {
  Object.assign(client, { side: loadSide(() => text), session: null });
  waitingSideChanges.drop();
  heldSession();
}

/** False when the side document cannot be read; the recovery screen then says so, and there is no client. */
export function openSync(): boolean {
  try {
    sideIsPacked = openSide();
  } catch (error) {
    if (!recoveryState().pending) throw error;
    return false;
  }
  heldSession();
  following.side = takeSide;
  watchSaves();
  startChip();
  return true;
}

/** For steps that can only fail to store something, which has its recovery on screen. */
function quietly(step: () => unknown): void {
  try {
    step();
  } catch {
    repaint();
  }
}

async function bootstrapAuth(): Promise<void> {
  try {
    const organizations = heldSession() && deviceOnline() && (await resumeSession());
    if (organizations) openOrganizationChooser(organizations);
  } catch {
    // Only its note of a failure could not be stored.
  } finally {
    repaint();
  }
}

function forgetVenueCheck(queueChanged = false): void {
  const wasChecked = Boolean(client.side.venueCheckedAt);
  client.side.venueCheckedAt = null;
  quietly(() => saveSideIf(queueChanged || wasChecked));
  repaint();
}

/** What failed for want of a network is due again at once. */
function resumeConnection(): void {
  if (pageHidden() || !deviceOnline() || client.connectionRecovery) return;
  const unanswered = queueRows().filter(
    ({ state: rowState, error }) =>
      rowState === 'FAILED' && error && !error.status && [...NO_ANSWER_CODES, 'AbortError'].includes(error.code),
  );
  for (const row of unanswered) row.nextAttemptAt = 0;
  forgetVenueCheck(unanswered.length > 0);
  client.connectionRecovery = Promise.resolve()
    .then(() => (apiReady() && !client.session?.setupPending ? undefined : bootstrapAuth()))
    .finally(() => {
      client.connectionRecovery = null;
      schedule();
    });
}

function listen(): void {
  document.addEventListener('visibilitychange', () => {
    if (pageHidden()) {
      cancelDrain();
      quietly(saveWaitingSide);
    } else if (apiReady()) {
      // The steady clock may have stood still while the device slept.
      client.deviceHeartbeatAt = 0;
      schedule();
    }
  });
  window.addEventListener('online', resumeConnection);
  window.addEventListener('vq:resume', resumeConnection);
  window.addEventListener('offline', () => {
    cancelDrain();
    forgetVenueCheck();
  });
  window.addEventListener('vq:storage-recovery-change', repaint);
}

const FIRST_PASS = 500;

function begin(): void {
  quietly(restoreRetainedPlayers);
  checkPendingStorageRecovery();
  captureAtStart();
  repaint();
  if (client.recoveryError) return;
  void bootstrapAuth();
  schedule(FIRST_PASS);
}

/** Never put off: what is opened next lies above the question, and must keep the keyboard. */
export function askForRole(): void {
  checkPendingStorageRecovery();
  if (!heldSession() && deviceRole() !== 'local' && !client.recoveryError) quietly(openRoleChooser);
}

export function startSync(): void {
  listen();
  if (sideIsPacked) afterPaint(begin);
  else begin();
}
