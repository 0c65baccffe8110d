/** What the service is told when it starts. */
import { hostname, networkInterfaces } from 'node:os';
import { join } from 'node:path';

export const PORT = Number(process.env.PORT || 4180);
export const HOST = process.env.HOST || '127.0.0.1';
/** The address of a proxy in front, which is believed about who calls. */
export const TRUSTED_PROXY = process.env.TRUSTED_PROXY || '';
export const DIST = process.env.DIST || 'dist';
const DATA_DIR = process.env.DATA_DIR || 'league-data';
export const DATABASE_FILE = join(DATA_DIR, 'league.sqlite');
export const MAIL_DIR = join(DATA_DIR, 'mail');
export const PICTURE_DIR = join(DATA_DIR, 'photos');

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

/** What a start tells the host to open. A base address wins: under another one the page would show no photo. */
export function whatToOpen(baseAddress: string, names: string[], port: number): string {
  const addresses = baseAddress ? [baseAddress] : names.map(name => `http://${name}:${port}`);
  if (!addresses.length) return `Open http://localhost:${port}`;
  return `Open ${addresses.join(' or ')} on every device, the host's too.`;
}

/** The origin of a request when it names this machine, else `localhost`: a sender can put anything into its header. */
export function ownOrigin(requested: string, port = PORT): string {
  const url = new URL(requested);
  const machine = hostname().toLowerCase();
  const names = ['localhost', '127.0.0.1', '[::1]', machine, `${machine}.local`, ...networkNames(HOST)];
  return names.includes(url.hostname) ? url.origin : `http://localhost:${port}`;
}
