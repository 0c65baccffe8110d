/** What a host checks before a night at the venue. It looks at what is stored, and sends nothing. */
import { nowISO } from '../../core/clock';
import { isRecord, isRecordList, type JsonRecord, recordsIn } from '../../core/json';
import { STATE_VERSION, Vq } from '../../core/root';
import { store } from '../../core/storage';
import { APP_VERSION } from '../../core/version';
import { STORAGE_KEY, SYNC_KEY } from '../../data/keys';
import { deviceOnline } from '../../device/connectivity';
import { serviceNow } from '../backend/service-clock';
import { client } from '../memory';
import { QUEUE_STATES } from '../records';

const PROBE_KEY = 'vq.readiness.probe';

/**
 * A single blocked verdict blocks the whole readiness result; info is shown without affecting it.
 */
type Verdict = [status: 'pass' | 'blocked' | 'info', message: string];

function canStore(): boolean {
  try {
    // Whatever was under the key is remembered and put back, so the check leaves the store as it
    // found it. Null means that the key was absent, and it is then removed.
    const before = store.getItem(PROBE_KEY);
    store.setItem(PROBE_KEY, 'check');
    const read = store.getItem(PROBE_KEY);
    if (before === null) store.removeItem(PROBE_KEY);
    else store.setItem(PROBE_KEY, before);
    // Comparing the text read back also catches a store that accepts a write without keeping it.
    // One that throws, for instance because it is full, ends in the catch.
    return read === 'check';
  } catch {
    return false;
  }
}

/** Empty where nothing readable is stored. */
function storedDocument(key: string, unstored: JsonRecord = {}): JsonRecord {
  // The fallback applies only when the key is absent. Text that does not parse, or parses to
  // something like 7, gives an empty record, so damage stays distinct from a document that was
  // never stored.
  try {
    const text = store.getItem(key);
    const stored: unknown = text === null ? unstored : JSON.parse(text);
    return isRecord(stored) ? stored : {};
  } catch {
    return {};
  }
}

const part = (record: unknown, name: string): unknown => (isRecord(record) ? record[name] : undefined);
/**
 * Two candidates count as none: a list of one gives its item, while an empty or longer list gives
 * undefined. The board checks rely on this to avoid guessing between matches.
 */
const theOnly = <T>(list: T[]): T | undefined => (list.length === 1 ? list[0] : undefined);

/**
 * Empty lists pass, with 0 players in the message. A missing list or another version blocks.
 */
function gameData({ version, players, nights }: JsonRecord): Verdict {
  return version === STATE_VERSION && Array.isArray(players) && Array.isArray(nights)
    ? ['pass', `${players.length} players in saved State 11 data.`]
    : ['blocked', 'Saved game data is missing or unreadable. Open local play or restore a supported backup.'];
}

function pendingResults(stored: unknown): Verdict {
  // Object.hasOwn keeps inherited names such as toString from passing as a queue state.
  const isRow = ({ id, state }: JsonRecord) =>
    typeof id === 'string' && id !== '' && Object.hasOwn(QUEUE_STATES, String(state));
  // The comparison is by serialised text, so order of rows and of keys matters, and a change in
  // memory that has not reached storage counts as a difference. Two empty queues match. A damaged
  // side document has no queue at all and is blocked here.
  if (!isRecordList(stored) || !stored.every(isRow) || JSON.stringify(stored) !== JSON.stringify(client.side.queue)) {
    return [
      'blocked',
      'Sync operations differ from saved storage. Keep this installation and export diagnostics; do not reset it.',
    ];
  }
  // Rows in the states SYNCED, PENDING and CONFLICT give 2 pending operations and the conflict
  // note.
  const unsent = stored.filter(row => row.state !== 'SYNCED');
  const conflicts = unsent.some(row => row.state === 'CONFLICT') ? '; conflicts need host review' : '';
  return [
    'pass',
    `${unsent.length} pending sync operations saved on this device${conflicts}. Pending is not accepted.`,
  ];
}

/**
 * Tells whether the local copy of a shared match holds enough to go on scoring. Exactly one proxy
 * night must carry the match id, and exactly one match inside it.
 */
function isResumable({ nights, players }: JsonRecord, matchId: unknown, device: unknown): boolean {
  const night = theOnly(recordsIn(nights).filter(own => own.vqVenueProxy && own.venueCanonicalMatchId === matchId));
  const match = theOnly(recordsIn(night?.matches).filter(own => own.venueCanonicalId === matchId));
  // The local document spells the status with a hyphen, while the saved venue matches in
  // boardChecks use an underscore. A match that was not found fails this test too.
  if (match?.status !== 'in-progress' || match.venueScoringOwnerDeviceId !== device) return false;
  const { engine, playerIds } = match;
  const known = recordsIn(players).map(player => player.id);
  // A non-empty engine record and at least one player are required, and each listed player must
  // still be in the saved list; one missing id makes the match not resumable.
  return (
    isRecord(engine) &&
    Object.keys(engine).length > 0 &&
    Array.isArray(playerIds) &&
    playerIds.length > 0 &&
    playerIds.every(id => known.includes(id))
  );
}

function boardChecks(side: JsonRecord, document: JsonRecord): Record<string, Verdict> {
  // A list that is absent becomes an empty one and counts as sound. Only a present value of the
  // wrong shape is reported as damage.
  const lists = ['boards', 'assignments', 'matches'].map(name => part(part(side.remote, 'venue'), name) ?? []);
  const sound = lists.every(isRecordList);
  // One damaged list empties the other two as well, so no assignment is derived from a
  // half-readable snapshot.
  const [boards = [], assignments = [], matches = []] = sound ? lists : [];
  const device = part(side.device, 'id');
  // Without the test for a device id, a missing id would equal the missing deviceId of an
  // incomplete assignment.
  const assignment = theOnly(assignments.filter(own => device && own.deviceId === device));
  const boardId = assignment?.mode === 'board' ? assignment.boardId : null;
  const label = boards.find(board => board.id === boardId)?.label || boardId;
  // The match must be on the assigned board, in progress and owned by this device. Having no
  // board, or two such matches, leaves it undefined, and the resume line falls back to info.
  const owned = theOnly(
    matches.filter(
      match =>
        boardId && match.boardId === boardId && match.status === 'in_progress' && match.scoringOwnerDeviceId === device,
    ),
  );
  return {
    'saved-board-data': sound
      ? ['info', 'Board information below is a saved snapshot, not a live authorization check.']
      : [
          'blocked',
          'Saved board information is damaged. Keep the saved scores and backup; reconnect for host reconciliation before relying on the assignment.',
        ],
    board: boardId
      ? ['pass', `Saved board assignment: ${label}.`]
      : ['info', 'No saved scoring-board assignment. Local play remains separate from shared board assignment.'],
    resume:
      owned && isResumable(document, owned.id, device)
        ? [
            'pass',
            'One owned board match has saved scorer data and players. Open Board Home to validate and resume it. Cached ownership may require reconciliation after reconnecting.',
          ]
        : [
            'info',
            'No unambiguous active board match with saved scorer data was found. Keep existing scores; use Board Home and host reconciliation. Claim new shared matches online before play.',
          ],
  };
}

export function eventReadiness() {
  // Both documents are read from storage instead of memory, because what survives a restart is the
  // question. The copy in memory serves for comparison in pendingResults.
  const document = storedDocument(STORAGE_KEY);
  // A device that has never had anything to send has stored no side document.
  const side = storedDocument(SYNC_KEY, { queue: [] });
  // The keys become the ids of the checks, and their order here is the order of the result. In the
  // account entry expires_at is in seconds, hence the factor 1000; without a session it counts as
  // 0 and gives the info verdict.
  const verdicts: Record<string, Verdict> = {
    storage: canStore()
      ? ['pass', 'A small save/read check passed. This does not guarantee space for a full night.']
      : ['blocked', 'This device cannot save reliably. Export existing data before starting another match.'],
    'saved-game-data': gameData(document),
    'installed-code':
      typeof part(Vq.GameEngines, 'initialize') === 'function'
        ? ['pass', `Installed game engine is loaded. Build ${APP_VERSION}.`]
        : ['blocked', 'Game engine is not loaded. Reopen the app before play.'],
    'pending-results': pendingResults(side.queue),
    ...boardChecks(side, document),
    account:
      (client.session?.expires_at ?? 0) * 1000 > serviceNow()
        ? ['pass', 'A locally stored session has not reached its expiry. Server access is not verified by this check.']
        : ['info', 'Sign-in or board credentials need a connection check. Local saved play remains available.'],
    connection: deviceOnline()
      ? [
          'info',
          'Device reports a network connection. Service availability is untested here; use Sync now when you need to check it.',
        ]
      : ['info', 'Device reports offline. New registration, assignment and result acceptance need the service.'],
    'last-sync': [
      'info',
      `Last successful sync: ${client.side.lastSyncAt || 'not recorded'}. This check makes no network requests.`,
    ],
  };
  const checks = Object.entries(verdicts).map(([id, [status, message]]) => ({ id, status, message }));
  return { build: APP_VERSION, checkedAt: nowISO(), checks, blocked: checks.some(check => check.status === 'blocked') };
}
