/**
 * A roster refresh replaces two documents in two writes. Its journal holds both texts of both, so that one whole pair can
 * be put back, by the running application or by the start-up gate.
 */
import { isUuid } from '../../core/clock';
import { isRecord, type JsonRecord, stableText } from '../../core/json';
import { keysOf } from '../../core/storage';
import { LONGEST_PLAIN_COPY } from '../compact/forms';
import { deviceTexts } from '../gateway';
import { JOURNAL_PREFIX, ROSTER_JOURNAL_KEY, STORAGE_KEY, SYNC_KEY } from '../keys';
import type { Id, PlayerRecord } from '../records';
import { activeWorkspace } from '../workspace';

export type RosterChoice = 'before' | 'candidate';
export const isRosterChoice = (choice: unknown): choice is RosterChoice =>
  choice === 'before' || choice === 'candidate';

export const JOURNAL_SCHEMA = 'vq-roster-refresh-journal-v3';

export interface Journal extends JsonRecord {
  requestId: Id;
  organizationId: Id;
  beforeApp: string;
  beforeSync: string | null;
  nextApp: string;
  nextSync: string;
}

export const rosterFailure = (message: string, code: string, cause?: unknown): Error & { code: string } =>
  Object.assign(new Error(message, { cause }), { code });

/** The gate works before the workspace's view is in place. */
const scoped = (key: string) => (activeWorkspace()?.prefix ?? '') + key;
export const storedText = (key: string): string | null => deviceTexts.getItem(scoped(key));

export function storeText(key: string, text: string | null): void {
  if (text === null) deviceTexts.removeItem(scoped(key));
  else deviceTexts.setItem(scoped(key), text);
}

function isUnfinished(text: string | null): boolean {
  try {
    return text !== null && JSON.parse(text)?.committed !== true;
  } catch {
    return true;
  }
}

export const rosterJournalPending = (): boolean => isUnfinished(storedText(ROSTER_JOURNAL_KEY));

/** Whether any journal of this scope is unfinished, or cannot be read. Writes nothing. */
export function findsUnfinishedJournal(): boolean {
  try {
    const prefix = scoped(JOURNAL_PREFIX);
    return keysOf(deviceTexts).some(key => key.startsWith(prefix) && isUnfinished(deviceTexts.getItem(key)));
  } catch {
    return true;
  }
}

type AppCopy = JsonRecord & { players: PlayerRecord[] };

export const isRoster = (players: unknown): players is PlayerRecord[] =>
  Array.isArray(players) && players.every(player => isRecord(player) && typeof player.id === 'string');

/** A refresh adds and changes players. It drops none, and has none twice. */
export function keepsEveryone(before: PlayerRecord[], next: PlayerRecord[]): boolean {
  const ids = new Set(next.map(player => player.id));
  return ids.size === next.length && before.every(player => ids.has(player.id));
}

const onlyRosterDiffers = (before: AppCopy, next: AppCopy) =>
  isRoster(before.players) &&
  isRoster(next.players) &&
  keepsEveryone(before.players, next.players) &&
  stableText({ ...before, players: [] }) === stableText({ ...next, players: [] });

/** A side document without its count of saves, and with what it lacks filled in from the new one. */
export function comparableSide(side: object, next: JsonRecord) {
  const filled = (part: string) => ({ ...(next[part] as JsonRecord), ...((side as JsonRecord)[part] as JsonRecord) });
  return { ...next, ...side, revision: 0, entities: filled('entities'), remote: filled('remote') };
}

function withoutRoster(side: JsonRecord, next: JsonRecord): string {
  const { entities, remote, ...rest } = comparableSide(side, next);
  const refreshed = { lastRosterRefreshAt: null, lastRosterSnapshot: null };
  return stableText({
    ...rest,
    ...refreshed,
    entities: { ...entities, players: {} },
    remote: { ...remote, players: [] },
  });
}

function isOneRefresh({ organizationId, requestId }: Journal, before: JsonRecord, next: JsonRecord): boolean {
  const snapshot = next.lastRosterSnapshot;
  const isOfLeague = (side: JsonRecord) => (side.boundOrganizationId ?? organizationId) === organizationId;
  return (
    [before, next].every(side => Array.isArray(side.queue) && isOfLeague(side)) &&
    before.boundAccountId === next.boundAccountId &&
    isRecord(snapshot) &&
    snapshot.version === 2 &&
    snapshot.organizationId === organizationId &&
    snapshot.requestId === requestId &&
    withoutRoster(before, next) === withoutRoster(next, next)
  );
}

const pairOf = (journal: Journal, choice: RosterChoice): [app: string, sync: string | null] =>
  choice === 'before' ? [journal.beforeApp, journal.beforeSync] : [journal.nextApp, journal.nextSync];

/** Which of its two texts each document is stored with now; nothing for one that has neither. */
export const positionsOf = (journal: Journal): (RosterChoice | undefined)[] =>
  [STORAGE_KEY, SYNC_KEY].map((key, place) => {
    const text = storedText(key);
    return (['before', 'candidate'] as const).find(choice => pairOf(journal, choice)[place] === text);
  });

/** The unfinished journal with its four documents; null when it is damaged, or tells of more than a new roster. */
export function checkedJournal() {
  try {
    const journal: Journal = JSON.parse(storedText(ROSTER_JOURNAL_KEY) ?? 'null');
    const read = <Copy>(...texts: (string | null)[]) => {
      const [before, candidate] = texts.map((text): Copy => JSON.parse(String(text)));
      return { before: before!, candidate: candidate! };
    };
    const apps = read<AppCopy>(journal.beforeApp, journal.nextApp);
    const sides = read<JsonRecord>(journal.beforeSync, journal.nextSync);
    const sound =
      journal.schema === JOURNAL_SCHEMA &&
      journal.committed === false &&
      journal.appKey === STORAGE_KEY &&
      journal.syncKey === SYNC_KEY &&
      isUuid(journal.requestId) &&
      isUuid(journal.organizationId) &&
      onlyRosterDiffers(apps.before, apps.candidate) &&
      isOneRefresh(journal, sides.before, sides.candidate);
    const sizes = { previousPlayers: apps.before.players.length, candidatePlayers: apps.candidate.players.length };
    return sound ? { journal, apps, sides, sizes, positions: positionsOf(journal) } : null;
  } catch {
    return null;
  }
}

export const noteJournal = (journal: Journal, progress: JsonRecord = {}): void =>
  storeText(ROSTER_JOURNAL_KEY, JSON.stringify({ ...journal, ...progress }));

const NO_COPIES = { beforeApp: undefined, beforeSync: undefined, nextApp: undefined, nextSync: undefined };

/** Every start reads the last journal, so a closed one keeps its copies only where they are short. */
const isLong = (journal: Journal) => JSON.stringify(journal).length >= LONGEST_PLAIN_COPY;

/** Closes the journal, once both documents read back as the chosen pair. */
export function closeJournal(journal: Journal, resolution: RosterChoice, otherwise: string): void {
  const [app, sync] = pairOf(journal, resolution);
  if (storedText(STORAGE_KEY) !== app || storedText(SYNC_KEY) !== sync) {
    throw rosterFailure('The chosen roster reads back differently.', otherwise);
  }
  noteJournal(journal, { committed: true, phase: 'resolved', resolution, ...(isLong(journal) && NO_COPIES) });
}

export function writePair(journal: Journal, choice: RosterChoice): void {
  const [app, sync] = pairOf(journal, choice);
  storeText(STORAGE_KEY, app);
  storeText(SYNC_KEY, sync);
  closeJournal(journal, choice, 'roster_storage_verification_failed');
}

/** Carries out the user's choice. A failure leaves the journal unfinished, with both pairs in it. */
export function resolveJournal(journal: Journal, resolution: RosterChoice, otherwise: string): void {
  try {
    noteJournal(journal, { committed: false, phase: 'resolving', resolution });
    writePair(journal, resolution);
  } catch (cause) {
    throw rosterFailure(otherwise, 'roster_storage_recovery_required', cause);
  }
}
