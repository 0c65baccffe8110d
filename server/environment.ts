/** What the service is told when it starts. */
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';

export const PORT = Number(process.env.PORT || 4180);
export const HOST = process.env.HOST || '127.0.0.1';
export const DIST = process.env.DIST || 'dist';
export const DATABASE_FILE = join(process.env.DATA_DIR || 'league-data', 'league.sqlite');

export const ACCOUNT_COMMAND = 'npm run account -- EMAIL "League name"';

/** The names under which other devices reach a service that listens on `host`; none when they cannot. */
export function networkNames(host: string, interfaces = networkInterfaces()): string[] {
  if (/^(localhost|127\..*|::1)$/.test(host)) return [];
  if (host !== '0.0.0.0' && host !== '::') return [host.includes(':') ? `[${host}]` : host];
  return Object.values(interfaces)
    .flatMap(addresses => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
}
