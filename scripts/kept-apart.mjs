import { relative } from 'node:path';
import { build, normalizePath } from 'vite';

const OUTSIDE = 'page:';
const IMPORT = /import\s*(?:\{([^}]*)\}\s*from\s*)?"(page:[^"]+)"/g;
const WHOLE_IMPORT = /import\s*[^{"]+from\s*"page:([^"]+)"/;

/** What the folder's modules import from outside it stays with the page. */
const leaveOutside = (folder, root) => ({
  name: 'leave-outside',
  enforce: 'pre',
  async resolveId(source, importer) {
    const found = importer && (await this.resolve(source, importer, { skipSelf: true }));
    const isScript = found && !found.id.includes('?') && /\/src\/.*\.ts$/.test(found.id);
    return isScript && !found.id.startsWith(folder)
      ? { id: `${OUTSIDE}/${normalizePath(relative(root, found.id))}`, external: true }
      : null;
  },
});

/** The entry with all modules of its folder, once to read its imports from and once to be run. */
async function bundle(entry, folder, root) {
  const output = format => ({ format, keepNames: true, codeSplitting: false });
  const results = await build({
    root,
    configFile: false,
    logLevel: 'error',
    plugins: [leaveOutside(folder, root)],
    build: {
      write: false,
      target: 'es2022',
      modulePreload: false,
      rolldownOptions: {
        input: entry,
        preserveEntrySignatures: 'strict',
        output: [output('es'), output('cjs')],
      },
    },
  });
  return results.map(({ output: [chunk] }) => chunk);
}

/**
 * In the built page, the folder of this module is a text until one of its functions is called: reading a text costs a
 * start next to nothing. Its other modules are reached through this one alone.
 * @param {string} entry the module, which exports functions only
 * @returns {import('vite').Plugin}
 */
export function keptApart(entry) {
  let root;
  return {
    name: 'kept-apart',
    apply: 'build',
    enforce: 'pre',
    configResolved(config) {
      root = config.root;
    },
    load: {
      filter: { id: `**/${entry}` },
      async handler(id) {
        const [readable, runnable] = await bundle(id, normalizePath(id).replace(/[^/]+$/, ''), root);
        const [, whole] = WHOLE_IMPORT.exec(readable.code) ?? [];
        if (whole) this.error(`Import what ${entry} and its folder take of ${whole} by name.`);
        const imports = [];
        const outside = [...readable.code.matchAll(IMPORT)].map(([, names = '', module], place) => {
          const taken = names.split(',').flatMap(name => name.trim().split(' ')[0] || []);
          const local = index => `outside_${place}_${index}`;
          const list = taken.map((name, index) => `${name} as ${local(index)}`).join(', ');
          imports.push(`import { ${list} } from ${JSON.stringify(module.slice(OUTSIDE.length))};`);
          // Read anew at each use, as an import is.
          const getters = taken.map((name, index) => `get ${name}() { return ${local(index)}; }`);
          return `${JSON.stringify(module)}: { ${getters.join(', ')} }`;
        });
        const members = readable.exports.map(
          name => `export const ${name} = (...given) => (made ?? make()).${name}(...given);`,
        );
        return `${imports.join('\n')}
        let made;
        function make() {
          const outside = { ${outside.join(',\n')} };
          const exports = {};
          new Function('require', 'exports', ${JSON.stringify(runnable.code)})(name => outside[name], exports);
          return (made = exports);
        }
        ${members.join('\n')}`;
      },
    },
  };
}
