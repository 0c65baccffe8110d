import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.mjs';
import { localDevice } from './scripts/local-device.mjs';

export const SIZES = {
  phone: { width: 390, height: 844 },
  landscape: { width: 1280, height: 800 },
  portrait: { width: 800, height: 1280 },
} as const;

// Several runs at once need a port and a folder each.
const PORT = Number(process.env.TEST_PORT ?? 4187);
export const DATA_DIR = `.cache/test-data-${PORT}`;

/** As phones reach the service at a venue: by plain HTTP under a name that makes no secure context. */
const VENUE_HOST = 'venue.test';
export const VENUE_ADDRESS = `http://${VENUE_HOST}:${PORT}`;

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: Number(process.env.TEST_WORKERS ?? 6),
  timeout: 240_000,
  expect: { timeout: 15_000 },
  reporter: [['list']],
  webServer: {
    command: `node -e "fs.rmSync(process.env.DATA_DIR, { recursive: true, force: true })" && npm run -s serve`,
    env: { PORT: String(PORT), HOST: '127.0.0.1', DATA_DIR },
    url: `http://localhost:${PORT}/`,
    reuseExistingServer: false,
  },
  use: {
    baseURL: `http://localhost:${PORT}/`,
    storageState: localDevice(`http://localhost:${PORT}/`),
    hasTouch: true,
    colorScheme: 'dark',
    launchOptions: {
      executablePath: findChromium(),
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--no-first-run',
        '--disable-gpu',
        `--host-resolver-rules=MAP ${VENUE_HOST} 127.0.0.1`,
      ],
    },
  },
  // Every walk is made on a phone; a tag adds both tablets (`@sizes`) or the one that it names.
  projects: Object.entries(SIZES).map(([name, viewport]) => ({
    name,
    use: { viewport },
    grep: name === 'phone' ? undefined : new RegExp(`@sizes|@${name}`),
  })),
});
