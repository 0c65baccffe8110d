/** Gives the account dialogs what the application can do for them, and opens them from the Players page. */
import { onClick } from '../core/controls';
import { neighbour } from '../core/neighbours';
import { ops } from '../core/operations';
import { currentWorkspace } from '../data/workspace';
import { startAccounts, VqPlayerAccounts } from '../identity';
import { closeModal } from '../page/dialog';
import { toast } from '../page/toast';
import { p2CountryCodes } from '../roster/countries';
import type { Enrolment } from '../sync/backend/answers';
import type { SyncService } from '../sync/service';

const host = () => neighbour('VqM22Sync')?.playerAccountHost?.();

function sync(): SyncService {
  const client = neighbour('VqM22Sync');
  if (!client) throw new Error('The connection to the league is unavailable on this device.');
  return client as SyncService;
}

let asked = 0;
let underWay: Promise<unknown> = Promise.resolve();

/** One at a time, for the client refuses a second; of those that wait, only the latest is still wanted. */
async function refreshRoster(organizationId: string): Promise<{ received: number }> {
  asked += 1;
  const own = asked;
  await underWay;
  if (own !== asked) throw new Error('Players are already loading. Please wait.');
  const loading = sync().refreshPlayerAccountRoster({ organizationId });
  underWay = loading.catch(() => {});
  return loading;
}

/** Reads everything: that holds nothing up, and overtakes a sync that has read the players before the change. */
async function showChanges(): Promise<void> {
  try {
    if (host()) await neighbour('VqRegistrationSync')?.refresh();
  } catch {
    // The change is safe with the service, and the next sync reads everything.
  }
  ops.m22RefreshRemoteView();
}

export function startPlayerAccounts(): void {
  startAccounts();
  VqPlayerAccounts.configure({
    host,
    request: (route, method, body) => sync().playerAccountRequest(route, method, body),
    installationId: () => sync().installationId(),
    blocked: () => Boolean(currentWorkspace() || neighbour('VqRegistrationSync')?.isBoard()),
    activateNightSession: reply => sync().activateParticipantNight(reply as Enrolment),
    refreshRoster,
    changed: () => void showChanges(),
    // Sorted by name, and only once somebody asks.
    get countries() {
      return p2CountryCodes();
    },
  });
}

onClick('data-vq30-player-account', () => VqPlayerAccounts.open());

onClick('data-vq30-account-link', playerId => {
  const organizationId = host()?.organizationId;
  const sharedId = organizationId && sync().playerCanonicalId(playerId);
  if (organizationId && !sharedId) return toast('Sync this player before linking an account.', 'warn');
  // The profile can be edited from here on, and the form underneath would save its old entries over that.
  closeModal();
  if (organizationId && sharedId) VqPlayerAccounts.manage(organizationId, sharedId);
  else VqPlayerAccounts.open();
});
