/**
 * The start-up gate. A roster refresh replaces two documents in two writes and keeps a journal while it does. When the
 * page finds an unfinished journal, nothing starts until the user has chosen which complete roster to keep.
 */
import { isRecord, type JsonRecord, stableText } from '../core/json';
import { device, keysOf } from '../core/storage';
import { plainText } from './compact/forms';
import { deviceTexts } from './gateway';
import { JOURNAL_PREFIX, ROSTER_JOURNAL_KEY, STORAGE_KEY, SYNC_KEY } from './keys';
import { activeWorkspace } from './workspace';

export type RosterChoice = 'before' | 'candidate';
type Coded = Error & { code?: string };

const failure = (message: string, code: string, cause?: unknown): Coded =>
  Object.assign(new Error(message, { cause }), { code });
const ambiguous = () =>
  failure('Recovery data is incomplete or changed. Keep both saved copies.', 'roster_recovery_ambiguous');

/**
 * Accepts the hyphenated form in either letter case, with a version digit from 1 to 5 and a
 * variant digit of 8, 9, a or b. Anything but a string is refused before the pattern is tried.
 */
const isUuid = (value: unknown) =>
  typeof value === 'string' && /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i.test(value);

/**
 * With an active workspace its prefix goes before the key; without one the key is used as it is.
 * Reads and writes must both pass through here, or the gate would check one scope and change
 * another.
 */
const scoped = (key: string) => (activeWorkspace()?.prefix ?? '') + key;

/** Whether any journal of this scope is unfinished, or cannot be read. Writes nothing. */
function findsUnfinishedJournal(): boolean {
  try {
    const prefix = scoped(JOURNAL_PREFIX);
    return keysOf(device)
      .filter(key => key.startsWith(prefix))
      .some(key => {
        // Only a record with committed set to exactly true counts as finished. A value that is
        // gone by now parses to null and counts as unfinished, as does an empty object.
        const journal: unknown = JSON.parse(device.getItem(key) ?? 'null');
        return !isRecord(journal) || journal.committed !== true;
      });
  } catch {
    // Unparsable text or a failing storage holds the start back too, because neither proves that
    // the two documents belong together.
    return true;
  }
}

interface Journal extends JsonRecord {
  beforeApp: string;
  nextApp: string;
  beforeSync: string;
  nextSync: string;
}
interface Player extends JsonRecord {
  id: string;
}

/** A state document whose every player has an id. */
function appCopy(text: unknown): JsonRecord & { players: Player[] } {
  // A missing copy does not pass: undefined becomes the text 'undefined', which JSON.parse
  // rejects, and null parses to a value that is no record.
  const app: unknown = JSON.parse(String(text));
  const players = isRecord(app) ? app.players : null;
  if (!Array.isArray(players) || !players.every(player => isRecord(player) && typeof player.id === 'string')) {
    throw ambiguous();
  }
  return app as JsonRecord & { players: Player[] };
}

function syncCopy(text: unknown): JsonRecord {
  const sync: unknown = JSON.parse(String(text));
  if (!isRecord(sync) || !Array.isArray(sync.queue)) throw ambiguous();
  return sync;
}

/**
 * With the players taken out both documents must be equal, the new list must hold no id twice, and
 * nobody may be dropped. From player a to players b and a passes; from a to b alone does not.
 */
const onlyRosterDiffers = (before: { players: Player[] }, next: { players: Player[] }) => {
  const ids = new Set(next.players.map(player => player.id));
  return (
    stableText({ ...before, players: [] }) === stableText({ ...next, players: [] }) &&
    ids.size === next.players.length &&
    before.players.every(player => ids.has(player.id))
  );
};

/** A side document with all that a refresh may change taken out, and what it lacks filled in from the new one. */
function withoutRoster(sync: JsonRecord, next: JsonRecord): string {
  // The later spread wins, so the document's own values stay and only its missing ones come from
  // next. A part that is absent on both sides becomes an empty object.
  const filled = (part: string) => ({ ...(next[part] as JsonRecord), ...(sync[part] as JsonRecord) });
  // Takes the three fields that a refresh rewrites out of the comparison, while players are
  // emptied in entities and remote. What is left in rest must not differ between the copies.
  const {
    revision: _revision,
    lastRosterRefreshAt: _at,
    lastRosterSnapshot: _snapshot,
    ...rest
  } = {
    ...next,
    ...sync,
    entities: { ...filled('entities'), players: {} },
    remote: { ...filled('remote'), players: [] },
  } as JsonRecord;
  return stableText(rest);
}

/** The roster-refresh journal when it is complete and fits what is stored. */
function checkedJournal(): { journal: Journal; previous: number; candidate: number } {
  const journal: unknown = JSON.parse(device.getItem(scoped(ROSTER_JOURNAL_KEY)) ?? 'null');
  const sound =
    isRecord(journal) &&
    journal.schema === 'vq-roster-refresh-journal-v3' &&
    journal.committed === false &&
    journal.appKey === STORAGE_KEY &&
    journal.syncKey === SYNC_KEY &&
    isUuid(journal.requestId) &&
    isUuid(journal.organizationId);
  // A journal already marked as committed is refused as well, so a finished choice cannot be
  // carried out a second time.
  if (!sound) throw ambiguous();

  const [beforeApp, nextApp] = [appCopy(journal.beforeApp), appCopy(journal.nextApp)];
  const [beforeSync, nextSync] = [syncCopy(journal.beforeSync), syncCopy(journal.nextSync)];
  const snapshot = nextSync.lastRosterSnapshot;
  // Ties the four texts to one refresh: both side documents name the journal's organization and
  // share an account, and the new snapshot carries the same request id.
  const bound =
    beforeSync.boundOrganizationId === journal.organizationId &&
    nextSync.boundOrganizationId === journal.organizationId &&
    beforeSync.boundAccountId === nextSync.boundAccountId &&
    isRecord(snapshot) &&
    snapshot.version === 2 &&
    snapshot.organizationId === journal.organizationId &&
    snapshot.requestId === journal.requestId;
  if (!bound || !onlyRosterDiffers(beforeApp, nextApp)) throw ambiguous();
  // Next is compared with itself as the filler, so both sides take the same path. A field that
  // only next has is filled in and passes; one that before holds with another value, or holds
  // alone, is refused.
  if (withoutRoster(beforeSync, nextSync) !== withoutRoster(nextSync, nextSync)) throw ambiguous();

  const storedApp = plainText(STORAGE_KEY, device.getItem(scoped(STORAGE_KEY))) ?? '';
  const storedSync = plainText(SYNC_KEY, device.getItem(scoped(SYNC_KEY))) ?? '';
  // The two documents are tested separately, so a mixed pair is accepted: the new app text beside
  // the old sync text is what a stop between the two writes leaves. A text that is neither copy
  // means a later change, which a choice would overwrite.
  const known =
    [journal.beforeApp, journal.nextApp].includes(storedApp) &&
    [journal.beforeSync, journal.nextSync].includes(storedSync);
  if (!known) throw ambiguous();
  return { journal: journal as Journal, previous: beforeApp.players.length, candidate: nextApp.players.length };
}

export function openRosterGate() {
  // Read once when the gate opens. It stays true after a successful resolve, and only a gate
  // opened later sees the finished journal.
  const pending = findsUnfinishedJournal();
  return {
    pending,

    inspect() {
      try {
        const { previous, candidate } = checkedJournal();
        return { pending, canChoose: true as const, previousPlayers: previous, candidatePlayers: candidate };
      } catch {
        return { pending, canChoose: false as const };
      }
    },

    /** Writes the chosen pair of documents. The page stays paused until it is loaded again. */
    resolve(choice: RosterChoice) {
      if (!pending || (choice !== 'before' && choice !== 'candidate')) throw ambiguous();
      // Checked again right before writing, since storage may have changed after inspect showed
      // the choice.
      const { journal } = checkedJournal();
      const app = choice === 'before' ? journal.beforeApp : journal.nextApp;
      const sync = choice === 'before' ? journal.beforeSync : journal.nextSync;
      // Spreads the whole journal into each note, so all four texts are kept and either pair can
      // still be written after a failure.
      const note = (progress: JsonRecord) =>
        deviceTexts.setItem(
          scoped(ROSTER_JOURNAL_KEY),
          JSON.stringify({ ...journal, ...progress, resolution: choice }),
        );
      // The order matters: committed stays false until both documents are written and read back
      // equal. If a step before the last note fails, the next start finds the journal unfinished,
      // and the same check lets the user choose again.
      try {
        note({ committed: false, phase: 'resolving' });
        deviceTexts.setItem(scoped(STORAGE_KEY), app);
        deviceTexts.setItem(scoped(SYNC_KEY), sync);
        if (deviceTexts.getItem(scoped(STORAGE_KEY)) !== app || deviceTexts.getItem(scoped(SYNC_KEY)) !== sync) {
          throw new Error('The chosen roster reads back differently.');
        }
        note({ committed: true, phase: 'resolved' });
      } catch (cause) {
        throw failure(
          'Recovery did not finish. Both copies remain; app startup stays paused.',
          'roster_storage_recovery_required',
          cause,
        );
      }
      return { committed: true as const, resolution: choice, reloadRequired: true as const };
    },
  };
}
export type RosterGate = ReturnType<typeof openRosterGate>;
