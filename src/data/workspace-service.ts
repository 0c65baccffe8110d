/** `VqMatchWorkspace`: entering and leaving workspaces, and the roster that all of them share. */
import { clock, uuid } from '../core/clock';
import { browser } from '../core/dom';
import { type JsonRecord, recordsIn } from '../core/json';
import { isDevice, keysOf } from '../core/storage';
import { deviceTexts } from './gateway';
import { isEventCredential, POINTER_KEY, SESSION_FALLBACK_KEY, SYNC_KEY, workspaceCode, workspacePrefix } from './keys';
import { removeRetainedPlayers, retainedPlayers, retainPlayers } from './roster-refresh/retained';
import { currentWorkspace, keyPrefix, readPhysical } from './workspace';

type WorkspaceKind = 'match' | 'night' | 'event';

const LAST_DEVICE_KEY = 'vq.last-scoring-device';
const LAST_NIGHT_KEY = 'vq.last-night-phone';
/** The night that was over when the device left it. */
const OVER_KEY = 'vq.night-over';
const kindKey = (code: string) => `vq.phone-kind.${code}`;
const RESULTS = ['MATCH_COMPLETE', 'GOLF_MATCH_COMPLETE'];

/**
 * The fallback counts only while the first key is missing: `enter` writes the first for every
 * kind, the second for a night alone.
 */
const lastNight = () => deviceTexts.getItem(LAST_DEVICE_KEY) ?? deviceTexts.getItem(LAST_NIGHT_KEY);

/**
 * `Object` turns null into an empty object and wraps a bare number or text, so callers read
 * members without a check: a missing key, the text `5` and broken JSON all give an undefined
 * `queue`.
 */
function recordUnder(key: string): JsonRecord {
  try {
    return Object(JSON.parse(deviceTexts.getItem(key) ?? 'null'));
  } catch {
    return {};
  }
}

/**
 * Once its session has run out, or is unknown to a service that was put back to an older copy, a result may have no way
 * to go for good: it stays where it is, and bars no other.
 */
function owesAResult(prefix: string): boolean {
  // The expiry is in seconds and the clock in milliseconds. Without an expiry the session counts
  // as still running, and the queue decides.
  const { expires_at: expiry } = recordUnder(prefix + SESSION_FALLBACK_KEY);
  if (expiry && Number(expiry) * 1000 < clock.now()) return false;
  if (Object(recordUnder(prefix + SYNC_KEY).lastError).code === 'unauthorized') return false;
  // A queue is looked for under each key of the workspace, not in the sync document alone. Any
  // state but `SYNCED` still owes the result, so a `FAILED` one does too.
  const keys = keysOf(deviceTexts).filter(key => key.startsWith(prefix));
  const rows = keys.flatMap(key => recordsIn(recordUnder(key).queue));
  return rows.some(({ type, state }) => RESULTS.includes(String(type)) && state !== 'SYNCED');
}

/**
 * Both refusals come before the first write, so a refused entry leaves the storage as it was. The
 * pointer is written last, just before the reload, because the next page opens whatever workspace
 * it names.
 */
function enter(text: string, kind?: WorkspaceKind): void {
  const code = workspaceCode(text);
  if (!code) throw new Error('Enter a valid League Night code or scan a Vq QR.');
  const previous = deviceTexts.getItem(POINTER_KEY) ?? lastNight();
  // Entering the same code again is let through, since that is how the result gets sent. Leaving
  // first makes no difference: without a pointer, `previous` is the last night.
  if (previous && previous !== code && owesAResult(workspacePrefix(previous))) {
    throw new Error('Resume the previous event and send its saved result before joining another event.');
  }
  if (kind) deviceTexts.setItem(kindKey(code), kind);
  deviceTexts.setItem(LAST_DEVICE_KEY, code);
  if (kind === 'night') deviceTexts.setItem(LAST_NIGHT_KEY, code);
  // Without this, a night that was over and is entered again would not be offered after a plain
  // `leave`.
  deviceTexts.removeItem(OVER_KEY);
  deviceTexts.setItem(POINTER_KEY, code);
  browser.reload();
}

function requireCredential(credential: string): void {
  if (!isEventCredential(credential)) throw new Error('Invalid event session');
}

/**
 * The id is made once for a credential and then handed out again. It lies under the event's prefix
 * before the event is entered, so the page finds it there under the bare key afterwards.
 */
function prepareEvent(credential: string): string {
  requireCredential(credential);
  const key = `${workspacePrefix(credential)}vq.m2.installation.v1`;
  const known = deviceTexts.getItem(key);
  if (known) return known;
  const id = uuid();
  deviceTexts.setItem(key, id);
  return id;
}

/** Whether this device has left a night that still goes on. */
export function mayResumeNight(): boolean {
  const night = lastNight();
  return !currentWorkspace() && Boolean(night) && night !== deviceTexts.getItem(OVER_KEY);
}

/**
 * Call it after `openWorkspace`: `active`, `code` and `kind` are fixed at this moment, while
 * `lastNight` and the roster are read at each call. Entering and leaving reload the page, which
 * then needs a new service.
 */
export function workspaceService() {
  const workspace = currentWorkspace();
  const kind = workspace && ((deviceTexts.getItem(kindKey(workspace.code)) ?? 'match') as WorkspaceKind);
  return Object.freeze({
    active: Boolean(workspace),
    code: workspace?.code ?? null,
    kind,
    isPhysicalStore: (store: unknown) => store === deviceTexts || isDevice(store),
    readPhysical,
    lastNight,
    enter,
    /** `over`: there is nothing to come back to. */
    leave(over = false) {
      if (over && workspace) deviceTexts.setItem(OVER_KEY, workspace.code);
      deviceTexts.removeItem(POINTER_KEY);
      browser.reload();
    },
    prepareEvent,
    enterEvent(credential: string, reply: unknown) {
      requireCredential(credential);
      // Stored before `enter`, which ends in a reload.
      deviceTexts.setItem(`${workspacePrefix(credential)}vq.event-enrollment`, JSON.stringify({ credential, reply }));
      enter(credential, 'event');
    },
    // The scope must be the prefix under which the rows' sync document lies. Inline photos are not
    // kept with the row but looked up there again by `retainedPlayers`.
    retainPlayers: (organisationId: unknown, rows: unknown, photoScope = keyPrefix()) =>
      retainPlayers(deviceTexts, organisationId, rows, photoScope),
    retainedPlayers: () => retainedPlayers(deviceTexts),
    removeRetainedPlayers: (ids: readonly unknown[]) => removeRetainedPlayers(deviceTexts, ids),
  });
}
export type WorkspaceService = ReturnType<typeof workspaceService>;
