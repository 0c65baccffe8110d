/** What the client remembers for the life of the page. */
import type { MarkupPart } from '../core/markup';
import { remembered } from '../core/memory';
import type { Id } from '../data/records';
import type { VenueMatch } from '../domain/nights/shared-night';
import type { AuthSession } from './backend/session';
import type { SideDocument } from './records';
import type { ConnectionCheck } from './screens/reports';

export const API_ENV = 'development';

export const freshMemory = () => ({
  side: null as unknown as SideDocument,
  /** What the side document has in memory only, since it was not worth a write of its own. */
  waiting: { times: false, ids: false },
  /** The last write of the side document failed. */
  sideStorageBlocked: false,
  /** Why everything is paused until saved data has been recovered. */
  recoveryError: null as string | null,

  session: null as AuthSession | null,
  /** Grows whenever the identity ends; work begun under another value is given up. */
  authEpoch: 0,
  authBusy: false,
  refreshPending: null as Promise<AuthSession> | null,
  deviceHeartbeatAt: 0,
  /** By how much the service's clock is ahead of the page's steady one. */
  serviceAhead: null as number | null,
  connectionRecovery: null as Promise<void> | null,
  leavingBoard: false,
  lastConnectionCheck: null as ConnectionCheck | null,

  queueGeneration: 0,
  suppressCapture: false,
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
  running: false,
  flushPromise: null as Promise<boolean> | null,
  /** The pass under way has begun to read what the service holds. */
  reading: false,
  /** Passes in a row that failed before they came to their rows. */
  earlyFailures: 0,
  /** Grows when the service's data were put back to an older copy; what was under way is given up. */
  putBacks: 0,
  /** Counts what the service has answered, also with a refusal. */
  answers: 0,

  m34FullPullAt: 0,
  sharedPullGeneration: 0,
  venuePullGeneration: 0,
  newestVenuePull: null as Promise<unknown> | null,
  mergedRosterNightSignature: '',
  appliedDeletions: '',
  rosterRefreshPending: null as Promise<unknown> | null,
  /** The versions of stages that this device has sent, whatever was answered. */
  sentStages: new Set<string>(),
  pendingClaimRequests: new Map<Id, Promise<VenueMatch>>(),
});

export const client = remembered(freshMemory);

const idle = () => {};

/** How the lower parts of the client reach the higher ones, which fill these places when they are loaded. */
export const syncPlaces = {
  drain: idle,
  renderStatus: idle,
  closeLogin: idle,
  /** The service renews an account's sign-in no more. */
  signInEnded: (_email: string) => {},
  openRosterRecovery: idle,
  /** The ways into a night, which the venue offers in the account's dialogs. */
  joinSection: (): MarkupPart => null,
  scanButton: (): MarkupPart => null,
};

export const repaint = (): void => syncPlaces.renderStatus();

export const pageHidden = (): boolean => globalThis.document?.visibilityState === 'hidden';

/** How long a change rests before it is sent, so that several travel together. */
export const SOON = 80;

export const cancelDrain = (): void => clearTimeout(client.timer);

/** There is one timer, and the latest call sets it. */
export function schedule(delay = 250): void {
  cancelDrain();
  client.timer = setTimeout(() => syncPlaces.drain(), delay);
}
