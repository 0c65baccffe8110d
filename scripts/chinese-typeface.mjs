// Cuts the Chinese typeface down to the characters that stand in the sources, so that it fits into the page.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';

const MODULE = 'virtual:chinese-typeface';
const FONT = '@fontsource/noto-sans-sc/files/noto-sans-sc-chinese-simplified-500-normal.woff2';
const MOST_BYTES = 300_000;
const require = createRequire(import.meta.url);

/** The browser words dates: 2026年12月28日. */
const IN_DATES = [...'年月日'];

function charactersIn(folder) {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(file =>
    /(?<!\.test)\.ts$/.test(file),
  );
  const found = files.flatMap(
    file => readFileSync(join(folder, file), 'utf8').match(/[\u3000-\u9fff\uff00-\uffef]/g) ?? [],
  );
  return [...new Set([...IN_DATES, ...found])].sort().join('');
}

/** Cutting takes seconds, so the result is kept for the next build with the same characters. */
async function cut(characters, folder) {
  const font = readFileSync(require.resolve(FONT));
  const file = join(folder, `${createHash('sha256').update(font).update(characters).digest('hex')}.woff2`);
  if (!existsSync(file)) {
    mkdirSync(folder, { recursive: true });
    writeFileSync(`${file}.${process.pid}`, await require('subset-font')(font, characters, { targetFormat: 'woff2' }));
    renameSync(`${file}.${process.pid}`, file);
  }
  return readFileSync(file);
}

/** @returns {import('vite').Plugin} */
export function chineseTypeface() {
  return {
    name: 'chinese-typeface',
    resolveId: id => (id === MODULE ? `\0${MODULE}` : undefined),
    async load(id) {
      if (id !== `\0${MODULE}`) return undefined;
      const { root } = this.environment.config;
      const face = await cut(charactersIn(join(root, 'src')), join(root, '.cache', 'typeface'));
      const address = `data:font/woff2;base64,${face.toString('base64')}`;
      if (address.length > MOST_BYTES) this.error(`The Chinese typeface takes ${address.length} bytes of the page.`);
      return `export default '${address}';`;
    },
  };
}
