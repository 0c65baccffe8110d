/*
 * Holds the top folders of the source tree to an order of layers, by reading the modules as text.
 * The import lines of a module are turned into room names and compared with what a table allows
 * its own room. The table and the folders on disk must name the same rooms, so a new folder fails
 * until it is entered.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { expect, it } from 'vitest';

/** Each feature may use those before it. */
const FEATURES = ['native', 'device', 'seams', 'i18n', 'roster', 'sync', 'competition', 'venue', 'stats'];
const DOMAIN = ['core', 'page', 'data', 'domain'];
const RULES = [...DOMAIN, 'scorers', 'match-end', 'setup', 'games'];
/** Each room with the rooms it may import; the list stands in ARCHITECTURE.md too. */
const MAY_IMPORT: Record<string, string[]> = {
  core: [],
  styles: ['core'],
  page: ['core'],
  identity: ['core', 'page'],
  data: ['core', 'page'],
  domain: ['core', 'data'],
  scorers: DOMAIN,
  'match-end': [...DOMAIN, 'scorers'],
  setup: DOMAIN,
  games: RULES,
  intake: RULES,
  ...Object.fromEntries(FEATURES.map((room, place) => [room, [...RULES, 'intake', ...FEATURES.slice(0, place)]])),
};

/** These may import all rooms. */
const EVERYTHING = ['shell', 'legacy', 'acceptance', 'testing'];

const source = import.meta.dirname;
const files = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter(
  file => file.endsWith('.ts') && !file.endsWith('.test.ts') && file.includes('/'),
);
const roomOf = (file: string) => file.split('/')[0]!;

/** The rooms that a file imports of, types included; pictures and style sheets may come from anywhere. */
function importedRooms(file: string): string[] {
  const text = readFileSync(join(source, file), 'utf8');
  // `[^;]*?` lets an import run over several lines but not into the next statement. A path with a
  // `?`, such as './medal.css?inline', does not match, and neither does a package name, which has
  // no leading dot.
  const imports = text.matchAll(/^(?:import|export) (?:[^;]*? from )?'(\.[^'?]+)';/gm);
  return [...imports].map(([, path]) => roomOf(relative(source, join(source, dirname(file), path!))));
}

it('the gallery takes nothing of the application but its foundations, and so never opens the document', () => {
  const gallery = readdirSync(join(source, '../gallery'), { recursive: true, encoding: 'utf8' });
  const modules = gallery.filter(file => file.endsWith('.ts') && !file.endsWith('.test.ts'));
  const rooms = new Set(modules.flatMap(file => importedRooms(`../gallery/${file}`)));
  // The gallery lies outside the source folder, so imports among its own files come out as '..'
  // and are left out.
  expect([...rooms].filter(room => room !== '..').sort()).toEqual(['core', 'identity', 'page', 'styles']);
});

it('every room has its place in the order, and in the table of ARCHITECTURE.md', () => {
  const rooms = readdirSync(source, { withFileTypes: true }).flatMap(entry => (entry.isDirectory() ? entry.name : []));
  expect(rooms.sort()).toEqual([...Object.keys(MAY_IMPORT), ...EVERYTHING].sort());
  // Without that heading the table is empty, and every room is reported as lacking.
  const [, table = ''] = readFileSync(join(source, '../ARCHITECTURE.md'), 'utf8').split('\n## Rooms\n');
  const rows = table.slice(0, table.indexOf('\n## '));
  expect(rooms.filter(room => !rows.includes(`\`${room}/`))).toEqual([]);
});

it('no room imports one above it', () => {
  const trespasses = files.flatMap(file => {
    const room = roomOf(file);
    const allowed = MAY_IMPORT[room];
    // The rooms of `EVERYTHING` have no entry and pass here; a room in neither list fails the test
    // above.
    if (!allowed) return [];
    return importedRooms(file)
      .filter(other => other !== room && !allowed.includes(other))
      .map(other => `${file} imports ${other}`);
  });
  expect(trespasses).toEqual([]);
});
