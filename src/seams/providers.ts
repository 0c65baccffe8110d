/** `Vq.API` and `Vq.Files`: what a remote provider would have to offer. None is registered, and play needs none. */
import { Vq } from '../core/root';

/**
 * The optional chaining turns a null provider into false instead of a TypeError. It tests that
 * each name holds a function, not what that function accepts.
 */
export const offers = (provider: unknown, operations: string[]): boolean =>
  operations.every(name => typeof (provider as Record<string, unknown> | null)?.[name] === 'function');

/**
 * Throws the given message at the moment of use, and otherwise hands back the provider with null
 * removed from its type.
 */
export function required<Provider>(provider: Provider | null, missing: string): Provider {
  if (!provider) throw new Error(missing);
  return provider;
}

/**
 * Both the published contract and the callable methods come from this table: 'get' under Players
 * becomes API.Players.get(payload), which calls request('Players', 'get', payload). A new action
 * needs no other code here.
 */
const RESOURCES = Object.freeze({
  Players: Object.freeze(['list', 'get', 'create', 'update', 'remove']),
  Matches: Object.freeze(['list', 'get', 'create', 'save', 'complete', 'history']),
  Competitions: Object.freeze(['list', 'get', 'create', 'update', 'standings']),
  Results: Object.freeze(['list', 'get']),
  Stats: Object.freeze(['player', 'leaderboard', 'recalculate']),
  Settings: Object.freeze(['get', 'save']),
});

interface ServiceProvider {
  request(resource: string, action: string, payload?: unknown): unknown;
}
let service: ServiceProvider | null = null;

/**
 * Reads the service anew at each call. The resource methods are built once, when the module loads,
 * and so still reach a provider that is registered or replaced later.
 */
const request: ServiceProvider['request'] = (resource, action, payload) =>
  required(service, 'No remote Vq.API provider configured.').request(resource, action, payload);

type Resource = Readonly<Record<string, (payload?: unknown) => unknown>>;

/**
 * Each action closes over its resource and action names; the caller supplies just the payload.
 */
const resourceOf = (name: string, actions: readonly string[]): Resource =>
  Object.freeze(
    Object.fromEntries(actions.map(action => [action, (payload?: unknown) => request(name, action, payload)])),
  );

const resources = Object.fromEntries(
  Object.entries(RESOURCES).map(([name, actions]) => [name, resourceOf(name, actions)]),
) as Record<keyof typeof RESOURCES, Resource>;

export const API = Vq.define('API', {
  owner: 'provider-neutral-service-contract',
  contractVersion: 1,
  contract: Object.freeze({ version: 'v1', resources: RESOURCES }),
  // Null fails the check too, so a provider can be replaced here but not taken away. A refused one
  // leaves the current service as it was.
  use(provider: ServiceProvider): unknown {
    if (!offers(provider, ['request'])) {
      throw new Error('Vq.API provider must implement request(resource, action, payload).');
    }
    service = provider;
    return Vq.API;
  },
  active: () => service,
  request,
  ...resources,
});

interface FileProvider {
  upload(file: unknown, meta?: unknown): unknown;
  getURL(id: unknown): unknown;
  remove(id: unknown): unknown;
}
let files: FileProvider | null = null;

/**
 * Looked up at each operation, so upload, getURL and remove throw at once when there is no
 * provider, instead of returning a rejected promise.
 */
const fileProvider = () => required(files, 'No Vq.Files provider configured.');

export const Files = Vq.define('Files', {
  owner: 'provider-neutral-file-storage-boundary',
  contractVersion: 1,
  // Null takes the provider away, after which the three operations throw again. Anything else must
  // offer all three before it replaces the current one.
  use(provider: FileProvider | null): unknown {
    if (provider !== null && !offers(provider, ['upload', 'getURL', 'remove'])) {
      throw new Error('Vq.Files provider must implement upload(), getURL(), remove().');
    }
    files = provider;
    return Vq.Files;
  },
  active: () => files,
  upload: (file: unknown, meta?: unknown) => fileProvider().upload(file, meta),
  getURL: (id: unknown) => fileProvider().getURL(id),
  remove: (id: unknown) => fileProvider().remove(id),
});
