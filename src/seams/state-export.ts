/** `Vq.Migration`: the document as tables that any store could hold. It reads, and never writes. */
import { nowISO } from '../core/clock';
import { clone, isRecord, type JsonRecord, listOf, recordsIn } from '../core/json';
import { STATE_VERSION, STORAGE_KEY, Vq } from '../core/root';
import { viewOf } from '../domain/match/contract';

/**
 * A string, while the state version is a number. Both are compared strictly, so '1' passes here
 * and 1 does not.
 */
const SCHEMA_VERSION = '1';
/**
 * The order here is the order of the faults in validateExport. The Tables type is derived from
 * these names, so a new one does not compile until exportState11 fills it.
 */
const TABLES = ['players', 'matches', 'results', 'leagues', 'leagueNights', 'tournaments'] as const;

type Tables = Record<(typeof TABLES)[number], JsonRecord[]> & Record<'settings' | 'statsSnapshot', JsonRecord>;

export interface StateExport {
  schemaVersion: string;
  source: string;
  stateVersion: number;
  createdAt: string;
  data: Tables;
}

type Rows = () => JsonRecord[];
interface Repositories {
  Players: { all: Rows };
  Matches: { all: Rows };
  Results: { all: Rows };
  Competitions: Record<'leagues' | 'nights' | 'tournaments', Rows>;
  Settings: { get(): JsonRecord };
  Stats: { snapshot(): JsonRecord };
}

export function exportState11(): StateExport {
  // Read from Vq at the time of the call, so the repositories must have been put there before the
  // first export.
  const { Players, Matches, Results, Competitions, Settings, Stats } = Vq.Repositories as Repositories;
  return {
    schemaVersion: SCHEMA_VERSION,
    source: STORAGE_KEY,
    stateVersion: STATE_VERSION,
    createdAt: nowISO(),
    data: {
      players: Players.all(),
      // The one repository that answers live records.
      matches: Matches.all().map(match => clone({ ...viewOf(match) })),
      results: Results.all(),
      leagues: Competitions.leagues(),
      leagueNights: Competitions.nights(),
      tournaments: Competitions.tournaments(),
      settings: Settings.get(),
      statsSnapshot: Stats.snapshot(),
    },
  };
}

/**
 * Ids are compared as text, so 1 and '1' count as the same. A missing, null or empty id is
 * dropped, while 0 stays as '0'.
 */
const idsOf = (rows: unknown): string[] =>
  recordsIn(rows)
    .map(row => String(row.id ?? ''))
    .filter(Boolean);

/** Each once, in the order of their first repeats. */
function repeatedIds(rows: unknown): string[] {
  // The first sight of an id goes into one set and later ones into the other. A set keeps
  // insertion order and ignores repeats: a, b, b, a, b gives b, a.
  const [seen, repeated] = [new Set<string>(), new Set<string>()];
  for (const id of idsOf(rows)) (seen.has(id) ? repeated : seen).add(id);
  return [...repeated];
}

/**
 * Lists participants that have no row in players. These are warnings because a guest may play
 * without a profile; null and undefined places are skipped.
 */
function strangers(data: JsonRecord): string[] {
  const players = new Set(idsOf(data.players));
  return recordsIn(data.matches).flatMap(match =>
    listOf(match.participantIds)
      .filter(id => id !== null && id !== undefined && !players.has(String(id)))
      .map(
        id =>
          `Match ${match.id || '(unknown)'} references non-profile participant ${id}; retain as guest/external participant.`,
      ),
  );
}

export function validateExport(payload: unknown) {
  // A payload or data of the wrong type is replaced by an empty record, so the later checks can
  // still run and report everything at once.
  const head = isRecord(payload) ? payload : {};
  const data = isRecord(head.data) ? head.data : {};
  // Each check gives its message or false, and the filter keeps the messages in this order:
  // header, table types, then duplicates.
  const errors = [
    !isRecord(payload) && 'Export payload must be an object.',
    head.schemaVersion !== SCHEMA_VERSION && 'Unsupported export schemaVersion.',
    head.stateVersion !== STATE_VERSION && 'Expected State 11 export.',
    head.source !== STORAGE_KEY && 'Unexpected source storage key.',
    ...TABLES.map(table => !Array.isArray(data[table]) && `${table} must be an array.`),
    ...TABLES.map(table => {
      const ids = repeatedIds(data[table]);
      return ids.length > 0 && `${table} contains duplicate IDs: ${ids.join(', ')}`;
    }),
  ].filter(error => error !== false);
  // Warnings do not count against validity, so a match with an outside participant can still be
  // transformed.
  return { valid: !errors.length, errors, warnings: strangers(data) };
}

export function transformToDatabaseModel(payload: unknown) {
  const { valid, errors, warnings } = validateExport(payload);
  if (!valid) throw new Error(`Invalid State-11 export: ${errors.join(' ')}`);
  // The cast holds because the check above has proved the header and that all six tables are
  // arrays. Settings and statsSnapshot are not checked there, hence their empty defaults below.
  const { data } = payload as StateExport;
  // The clone separates the result from the payload, so changing one does not reach the other.
  return clone({
    schemaVersion: SCHEMA_VERSION,
    sourceStateVersion: STATE_VERSION,
    ...Object.fromEntries(TABLES.map(table => [table, data[table]])),
    settings: data.settings ?? {},
    statsSnapshot: data.statsSnapshot ?? {},
    warnings,
  });
}

/**
 * Runs the validation and adds fixed facts about a restore. The storage key is only named; nothing
 * is written.
 */
export const previewRestore = (payload: unknown) => ({
  ...validateExport(payload),
  willWriteStorageKey: STORAGE_KEY,
  destructive: false,
  note: 'M1.7 pre-Sites foundation does not automatically overwrite State 11.',
});

Vq.define('Migration', {
  owner: 'state11-to-provider-neutral-entities',
  contractVersion: 1,
  exportState11,
  validateExport,
  transformToDatabaseModel,
  previewRestore,
});
