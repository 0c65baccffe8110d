/** `Vq.Modernization`: which adapter stands for each domain, and what any replacement must keep. */
import { emit } from '../core/events';
import { clone, isRecord, type JsonRecord } from '../core/json';
import { Vq } from '../core/root';
import { Auth } from './auth';
import { API, Files } from './providers';

const DOMAINS = Object.freeze([
  'auth',
  'playerAccounts',
  'players',
  'leagueNight',
  'devices',
  'storage',
  'sync',
  'files',
]);

/**
 * Keyed by domain; a domain without an entry has no adapter. The adapter object itself is stored,
 * not a copy.
 */
const adapters = new Map<unknown, JsonRecord>();

const active = (domain: unknown): JsonRecord | null => adapters.get(domain) ?? null;

/**
 * Any value may be asked about, hence the String call. An unknown domain is not an error here,
 * unlike in use: it reports as inactive, with null for provider and version.
 */
function capability(domain: unknown) {
  const adapter = active(domain);
  return Object.freeze({
    domain: String(domain),
    active: adapter !== null,
    provider: adapter?.provider ?? null,
    version: adapter?.contractVersion ?? null,
  });
}

export const Modernization = Vq.define('Modernization', {
  owner: 'provider-neutral-modernization-seam',
  contractVersion: 1,
  domains: DOMAINS,
  /** Null takes the domain's adapter away. */
  use(domain: string, adapter: object | null): unknown {
    // An unknown domain or an adapter that is not an object throws before anything is stored or
    // announced.
    if (!DOMAINS.includes(domain)) throw new Error(`Unknown Vq modernization domain: ${domain}`);
    if (adapter === null) adapters.delete(domain);
    else if (isRecord(adapter)) adapters.set(domain, adapter);
    else throw new Error('Modernization adapter must be an object.');
    // Sent after the map has changed, so a listener that asks for the adapter sees the new state.
    // Taking away an adapter that was never there sends the event too.
    emit('modernization:adapter', { domain, active: adapter !== null });
    return Vq.Modernization;
  },
  active,
  capability,
  // Worked out at the time of the call; a snapshot already taken does not follow later changes of
  // provider.
  snapshot: () =>
    Object.freeze({
      stateVersion: Vq.stateVersion,
      storageKey: Vq.storageKey,
      auth: Auth.currentUser().type || 'guest',
      repositories: Boolean(Vq.Repositories),
      remoteAPI: API.active() !== null,
      fileProvider: Files.active() !== null,
      adapters: DOMAINS.map(capability),
    }),
  clone,
  rules: Object.freeze({
    preserveState11: true,
    preservePlayerIds: true,
    playerAccountOptional: true,
    guestLeagueScoring: true,
    accountLinkAddsIdentity: true,
    accountLinkMustNotReplacePlayer: true,
  }),
});
