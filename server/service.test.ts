/*
 * Checks the service from the built program down to single functions. The first test builds it
 * with Vite and runs it and the account command as child processes on one data folder. The tests
 * after it send requests to handlers made by `createService`, `aService` or `aLeague`, and two
 * tables at the end cover the address that a start tells people to open. Folders and child
 * processes are cleared through `onTestFinished`, so a failed expectation leaves none behind.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { NetworkInterfaceInfo } from 'node:os';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, it, onTestFinished, vi } from 'vitest';
import { buildSettings } from '../src/core/build-settings';
import { networkNames, whatToOpen } from './environment';
import { createService } from './service';
import { aService, Client, FUNCTION } from './testing/client';
import { aLeague } from './testing/league';

function aFolder(parent = tmpdir()): string {
  const folder = mkdtempSync(join(parent, '.service-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

it('starts, tells how to make an account, and keeps that account over a restart', async () => {
  // Inside the project, where the built service finds its packages.
  const folder = aFolder('node_modules');
  await build({ configFile: 'server/vite.config.ts', logLevel: 'error', build: { outDir: folder } });
  // Makes Node read the built .js files as ES modules. Its search for a package.json stops at
  // `node_modules`, so the project's own does not count here.
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}');
  // Port 0 lets the system pick a free one, so the address has to be read from the output. For a
  // child, this object replaces the whole environment.
  const env = { PORT: '0', DATA_DIR: join(folder, 'data') };
  const start = async (work: (address: string) => Promise<void>) => {
    const child = spawn(process.execPath, [join(folder, 'main.js')], { env });
    onTestFinished(() => void child.kill());
    let printed = '';
    child.stdout.on('data', text => (printed += text));
    // The collecting listener was added first, so `printed` already holds this first piece when
    // the wait ends. The address must be in it.
    await once(child.stdout, 'data');
    await work(/http:\S+/.exec(printed)![0].replace('localhost', '127.0.0.1'));
    child.kill();
    // `close` comes after the process has ended and its output is read to the end, so `printed` is
    // complete and the next start has the data to itself.
    await once(child, 'close');
    return printed;
  };
  // The password goes in through standard input. When the command fails, `execFileSync` throws
  // with the command's error output in the message, which `toThrow` matches below.
  const account = (input: string) =>
    execFileSync(process.execPath, [join(folder, 'account.js'), 'Ann@example.com', 'Bar'], {
      env,
      input,
      stdio: 'pipe',
    });
  const signIn = (password: string) => async (address: string) => {
    const body = JSON.stringify({ email: 'ann@example.com', password });
    expect((await fetch(`${address}/auth/v1/token?grant_type=password`, { method: 'POST', body })).status).toBe(200);
  };

  expect(() => account('short\n')).toThrow('A password has at least 8 characters.');
  const printed = await start(async address => {
    account('first password\n');
    await signIn('first password')(address);
  });
  expect(printed).toContain('npm run account -- EMAIL "League name"');
  account('second password\n');
  // The pattern spans the whole output: once an account exists, the advice on making one is gone.
  expect(await start(signIn('second password'))).toMatch(/^Open http:\/\/localhost:\d+\n$/);
  expect(readFileSync(join(folder, 'data', 'league.sqlite'), 'latin1')).not.toContain('second password');
});

it('serves the page without a database, and says of its routes that they are unavailable', async () => {
  const dist = aFolder();
  writeFileSync(join(dist, 'served.html'), '<p>Darts</p>');
  const { request } = createService(null, dist);
  expect(await (await request('/')).text()).toBe('<p>Darts</p>');
  for (const path of ['/auth/v1/settings', FUNCTION, `${FUNCTION}/api/v1/me/organizations`]) {
    const response = await request(path);
    expect([response.status, (await response.json()).code]).toEqual([503, 'service_unavailable']);
  }
  // The encoded slash keeps the dots in the path. A plain `/../` would be folded away when the URL
  // is parsed.
  for (const path of ['/gallery.html', '/package.json', '/..%2fpackage.json'])
    expect((await request(path)).status).toBe(404);
});

it('answers the connection checks, and calls only an unknown route not found', async () => {
  const client = new Client(aService());
  expect(await client.ok(`GET /${FUNCTION}/health`)).toMatchObject({ pickupContract: '7.0.37' });
  for (const path of [FUNCTION, '/auth/v1/settings']) expect(await client.outcome(`GET /${path}`)).toBe('ok');
  expect(await client.send('GET /nothing')).toEqual({
    status: 404,
    answer: { code: 'not_found', message: expect.any(String) },
  });
});

it('asks for the publishable key, and lets pages of other origins in, only when the build says so', async () => {
  const plain = await aService().request('/auth/v1/settings');
  expect([plain.status, plain.headers.get('Access-Control-Allow-Origin')]).toEqual([200, null]);
  // The key switches on the `apikey` check, and the base address switches on CORS, whose default
  // origin is `*`.
  const { request } = aService(':memory:', {
    ...buildSettings,
    publishableKey: 'key',
    baseAddress: 'https://darts.example',
  });
  expect((await request('/auth/v1/settings')).status).toBe(403);
  const keyed = await request('/auth/v1/settings', { headers: { apikey: 'key' } });
  expect([keyed.status, keyed.headers.get('Access-Control-Allow-Origin')]).toEqual([200, '*']);
});

it('takes back a request that fails half way, and logs nothing of what was sent', async () => {
  const league = await aLeague();
  const match = await league.claim(league.host, await league.publish('AB'));
  vi.spyOn(league.service.db.results, 'insert').mockImplementation(() => {
    throw new Error('disk full');
  });
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  expect(await league.host.outcome(`POST matches/${match.id}/submissions`, league.result(match, 'A'))).toBe(
    '500 internal_error',
  );
  // The handler runs inside one `db.write`, so the error from the results table takes back
  // whatever it had stored before.
  expect(league.service.db.submissions.all({})).toEqual([]);
  expect(String(logged.mock.calls)).toContain('disk full');
  for (const sent of [league.host.token, match.id, 'board-A']) expect(String(logged.mock.calls)).not.toContain(sent);
});

it.each([
  ['127.0.0.1', []],
  ['0.0.0.0', ['192.168.1.20']],
  ['darts.local', ['darts.local']],
  ['fd00::2', ['[fd00::2]']],
])('a service on %s is reached by other devices as %j', (host, names) => {
  const at = (address: string, family: string, internal = false) =>
    ({ address, family, internal }) as NetworkInterfaceInfo;
  const interfaces = { lo: [at('127.0.0.1', 'IPv4', true)], wlan: [at('fe80::1', 'IPv6'), at('192.168.1.20', 'IPv4')] };
  expect(networkNames(host, interfaces)).toEqual(names);
});

it.each([
  ['', [], 'Open http://localhost:4180'],
  ['', ['192.168.1.20'], "Open http://192.168.1.20:4180 on every device, the host's too."],
  ['https://darts.example', [], "Open https://darts.example on every device, the host's too."],
])('with the base address %j and the names %j a start says: %s', (baseAddress, names, said) => {
  expect(whatToOpen(baseAddress, names, 4180)).toBe(said);
});
