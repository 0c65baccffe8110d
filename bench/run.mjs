// Prints how the application keeps its promises of speed and size. Each file in `sections/` measures one subject in
// its default export; `npm run bench -- visit` runs only the sections named.
import { readdirSync } from 'node:fs';
import { loadavg } from 'node:os';
import { basename } from 'node:path';
import { closeTools } from './tools.mjs';

const sections = readdirSync(new URL('sections', import.meta.url))
  .filter(file => file.endsWith('.mjs'))
  .map(file => basename(file, '.mjs'));
const asked = process.argv.slice(2);
const unknown = asked.filter(name => !sections.includes(name));
if (unknown.length) {
  console.error(`There is no section ${unknown.join(', ')}. The sections are: ${sections.join(', ')}.`);
  process.exit(1);
}

try {
  for (const name of asked.length ? asked : sections) {
    const section = await import(`./sections/${name}.mjs`);
    const begun = Date.now();
    await section.default();
    // Milliseconds mean little on a machine that is busy with other work.
    console.log(`(${name}: ${Math.round((Date.now() - begun) / 1000)} s, load ${loadavg()[0].toFixed(1)})\n`);
  }
} finally {
  await closeTools();
}
