// Makes a fresh machine ready for `npm start` and `npm test`, with nothing but Node's own modules.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findChromium, findWholeChromium } from './chromium.mjs';

/**
 * The folder above scripts, worked out from this module's own address, so the script can be
 * started from any directory.
 */
const root = join(dirname(fileURLToPath(import.meta.url)), '..');
/**
 * The caller's own environment is spread last and so wins over `env`: an npm_config_nodedir that
 * is already set stays as it is. A command that fails makes execFileSync throw, which stops the
 * steps after it.
 */
const run = (command, args, env = {}) =>
  execFileSync(command, args, { cwd: root, stdio: 'inherit', env: { ...env, ...process.env } });

/** The compiler takes Node's headers from beside the installed Node, where they are, and so needs no download. */
function localHeaders() {
  const prefix = dirname(dirname(realpathSync(process.execPath)));
  return existsSync(join(prefix, 'include', 'node', 'node.h')) ? { npm_config_nodedir: prefix } : {};
}

/**
 * The mark holds the SHA-256 of package-lock.json and is written only after `npm ci` has
 * succeeded, so a broken installation is tried again at the next run. It lies in node_modules and
 * goes when that folder is deleted.
 */
function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const mark = join(root, 'node_modules', '.installed-lock');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return;
  console.log('Installing packages. The database driver may have to be compiled, which can take a few minutes.');
  run('npm', ['ci', '--no-audit', '--no-fund'], localHeaders());
  writeFileSync(mark, lock);
}

function installBrowser() {
  if (findChromium() && findWholeChromium()) return;
  // Windows has no process.getuid; the optional call then gives undefined, and nothing is
  // installed.
  const mayInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  if (mayInstall) {
    run('apt-get', ['update', '-qq']);
    const packages = ['chromium-headless-shell', 'chromium', 'fonts-noto-cjk'];
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages]);
  }
  // Either kind of browser is enough here, although the installation above is tried when one of
  // the two is missing.
  if (!findChromium()) {
    console.error(
      'The browser tests need Chromium. Install it (Debian: apt-get install chromium) or name it in CHROMIUM_PATH.',
    );
    process.exit(1);
  }
}

installPackages();
if (process.argv.includes('--browser')) installBrowser();
