/*
 * Checks `openDatabase` on real SQLite files in temporary folders. Most tests start from a closed
 * file with 500 leagues, open it again under some condition, such as a second connection, a full
 * disk, a closed folder or damage, and compare rows, state or bytes. Failures of the disk and
 * folder are played by a mocked `insert` and a driver subclass.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Driver from 'better-sqlite3';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openDatabase } from './database';
import { MIGRATIONS } from './schema';
import { Table } from './table';

function aFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'database-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'league.sqlite');
}

function aLeagueFile(): string {
  const file = aFile();
  const db = openDatabase(Driver, file);
  db.write(() => {
    for (let number = 0; number < 500; number += 1) db.organizations.insert({ name: `League ${number}` });
  });
  // Closing the last connection moves the log into the main file, so tests may copy, cut or read
  // that one file and have all 500 rows.
  db.close();
  return file;
}

it('is its owner’s alone, also in a folder that others may read', () => {
  const file = aFile();
  writeFileSync(file, '', { mode: 0o644 });
  const db = openDatabase(Driver, file);
  // The database is still open, so the files beside it are checked too. They appear after
  // `keepPrivate` has run, and SQLite gives them the mode of the main file.
  for (const name of readdirSync(join(file, '..')))
    expect(statSync(join(file, '..', name)).mode & 0o777, name).toBe(0o600);
  db.close();
});

it('is copied whole while it is in use', async () => {
  const file = aLeagueFile();
  const db = openDatabase(Driver, file);
  // This row is still in the write-ahead log, where a plain copy of the main file would miss it.
  db.organizations.insert({ name: 'Still in the log' });
  await db.copyTo(`${file}.copy`);
  db.close();
  const copy = openDatabase(Driver, `${file}.copy`);
  expect(copy.organizations.all({}).map(({ name }) => name)).toContain('Still in the log');
  copy.close();
});

it('keeps what was made of rows until they change, by another process too, and nothing of what is taken back', () => {
  const file = aLeagueFile();
  const [db, other] = [openDatabase(Driver, file), openDatabase(Driver, file)];
  const organizationId = db.organizations.find({})!.id;
  const add = (to: typeof db, label: string) =>
    to.boards.insert({ organizationId, label, status: 'active', sortOrder: 1 });
  const labels = () =>
    db.kept(organizationId, 'labels', () => db.boards.all({ organizationId }).map(({ label }) => label));
  // `toBe` compares identity: the second call must return the very same array, not an equal one
  // made anew.
  expect(labels()).toBe(labels());
  add(other, 'A');
  expect(labels()).toEqual(['A']);
  // During a write `kept` calls `make` directly and stores nothing; otherwise the label B could
  // outlive the rollback.
  const change = () => {
    add(db, 'B');
    expect(labels()).toEqual(['A', 'B']);
    throw new Error('taken back');
  };
  expect(() => db.write(change)).toThrow('taken back');
  expect(labels()).toEqual(['A']);
  db.close();
  other.close();
});

it('reads on with a full disk, in the state in which the data were left, and writes once there is room', () => {
  const file = aLeagueFile();
  const before = openDatabase(Driver, file);
  before.write(() => before.organizations.insert({ name: 'Last' }));
  const state = before.state();
  before.close();

  // Mocked on the prototype, this also stops the insert into `runs` during opening. The run of
  // `before` then stays the latest, which is why the state is unchanged. The error has no code, so
  // `unwritable` is its message.
  const insert = vi.spyOn(Table.prototype, 'insert').mockImplementation(() => {
    throw new Error('database or disk is full');
  });
  onTestFinished(() => insert.mockRestore());
  const db = openDatabase(Driver, file);
  expect([db.unwritable, db.organizations.all({}).length, db.state()]).toEqual([
    'database or disk is full',
    501,
    state,
  ]);
  const write = () => db.write(() => db.organizations.insert({ name: 'New' }));
  expect(write).toThrow('full');
  insert.mockRestore();
  // The missing run is inserted now, so the state gets a new id, while the old run's row still
  // answers `hasBeen`.
  write();
  expect([db.organizations.all({}).length, db.state() === state, db.hasBeen(state)]).toEqual([502, false, true]);
  db.close();
});

it('reads from a folder in which it can make no file, and changes nothing there', () => {
  const file = aLeagueFile();
  const bytes = readFileSync(file);
  // Refuses paths with a code that counts as an obstacle, but accepts a buffer, so opening has to
  // fall back to `readWhole`.
  class Closed extends Driver {
    constructor(source: string | Buffer, options?: Driver.Options) {
      if (typeof source === 'string') throw new Driver.SqliteError('unable to open database file', 'SQLITE_CANTOPEN');
      super(source, options);
    }
  }
  const db = openDatabase(Closed as unknown as typeof Driver, file);
  expect([db.unwritable, db.organizations.all({}).length]).toEqual(['its folder cannot be written to', 500]);
  expect(() => db.write(() => db.organizations.insert({ name: 'New' }))).toThrow('readonly');
  db.close();
  expect(readFileSync(file).equals(bytes)).toBe(true);
});

it('gives the phones of an older database the 30 days that new ones have', () => {
  const file = aFile();
  const sql = new Driver(file);
  const before = MIGRATIONS.slice(
    0,
    MIGRATIONS.findIndex(step => step.includes('+23 days')),
  );
  for (const step of before) sql.exec(step);
  // `migrate` starts at this number; left at 0, it would run the steps above a second time.
  sql.pragma(`user_version = ${before.length}`);
  // The rows below name no existing league or account, and better-sqlite3 enforces foreign keys by
  // default.
  sql.pragma('foreign_keys = OFF');
  const add =
    sql.prepare(`INSERT INTO deviceSessions (id, credentialHash, kind, organizationId, accountId, deviceId, expiresAt)
    VALUES (?, ?, ?, '', '', '', '2026-03-12T19:00:00.125Z')`);
  for (const kind of ['board', 'night']) add.run(kind, kind, kind);
  sql.close();
  const db = openDatabase(Driver, file);
  // The board keeps its time; the night session gains 23 days, from 12 March to 4 April.
  expect(db.deviceSessions.all({}).map(({ expiresAt }) => expiresAt)).toEqual([
    '2026-03-12T19:00:00.125Z',
    '2026-04-04T19:00:00.125Z',
  ]);
  db.close();
});

it.each<[string, (file: string) => void, string]>([
  ['cut short', file => truncateSync(file, 40_000), 'malformed'],
  ['of something else', file => writeFileSync(file, 'x'.repeat(9000)), 'not a database'],
  [
    'with a spoiled page',
    file => {
      const bytes = readFileSync(file);
      // Overwrites the 4096-byte page around the name: an index of 9000 would give 8192 up to, not
      // including, 12288. Both ends are worked out before the fill removes the name.
      writeFileSync(
        file,
        bytes.fill(0x5a, bytes.indexOf('League 250') & ~4095, (bytes.indexOf('League 250') | 4095) + 1),
      );
    },
    'damaged',
  ],
  [
    'of a newer service',
    file => {
      const sql = new Driver(file);
      sql.pragma('user_version = 999');
      sql.close();
    },
    'newer version',
  ],
])('leaves a file %s alone, and says so', (_what, spoil, said) => {
  const file = aLeagueFile();
  spoil(file);
  // Copied after the spoiling, as the spoiled file is what must stay unchanged. `openChecked`
  // looks through a read-only connection first, so it throws before the journal mode or a
  // migration could write.
  cpSync(file, `${file}.before`);
  expect(() => openDatabase(Driver, file)).toThrow(said);
  expect(readFileSync(file).equals(readFileSync(`${file}.before`))).toBe(true);
});
