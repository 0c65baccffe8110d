/** `Vq.Router` and `Vq.App`: the route, and the way of the document to storage and screen. */
import { emit } from '../core/events';
import { isRecord, type JsonRecord } from '../core/json';
import { MILESTONE, Vq } from '../core/root';
import { STORAGE_KEY } from '../data/keys';
import type { UiState } from '../data/records';
import { Legacy } from './legacy-module';

const current = () => Legacy.state().ui.page || 'home';

/**
 * Without a page, or with an empty one, the route is `home`. `ui` becomes a new object, so a
 * reference taken earlier no longer shows the current state. `page` stands last in the spread so
 * that a patch cannot redirect the route.
 */
function go(page?: string, patch: JsonRecord = {}): string {
  const route = String(page || 'home');
  const document = Legacy.state();
  document.ui = { ...document.ui, ...patch, page: route } as UiState;
  Legacy.render();
  // Sent after drawing, so a listener finds the new page already rendered.
  emit('route:changed', { page: route });
  return route;
}

const Router = Vq.define('Router', {
  owner: 'application-route-state',
  current,
  go,
  home() {
    // The host's own way home is preferred where it exists; otherwise this is a plain change of
    // route.
    const home = Legacy.host().vqGoHomeFromScorer;
    return typeof home === 'function' ? home() : go('home');
  },
  render: () => Legacy.render(),
});

const version = () => Number(Legacy.state().version);

Vq.define('App', {
  owner: 'application-lifecycle',
  milestone: MILESTONE,
  start: () => Legacy.render(),
  render: () => Legacy.render(),
  persist() {
    Legacy.save();
    emit('state:saved', { version: version() });
    return true;
  },
  snapshot: () => Legacy.clone(Legacy.state()),
  stateVersion: version,
  storageKey: STORAGE_KEY,
  route: () => Router.current(),
});

const MODULE = { apiVersion: 1, stateVersion: 11, authoritative: true };

Vq.State11 = Object.freeze({
  ...MODULE,
  owner: 'non-destructive-state-11-adapter',
  normalize(input: unknown) {
    const { t64NormalizeRuntimeState: runtime, normalize } = Legacy.host();
    // The runtime normaliser goes before the general one, and either works on a clone, so the
    // input stays as it was.
    const settle = (typeof runtime === 'function' ? runtime : normalize) as (document: unknown) => unknown;
    return settle(Legacy.clone(input));
  },
  current: version,
  storageKey: STORAGE_KEY,
  compatible(input: unknown) {
    // The version goes through `Number`, so '11' is accepted like 11. Input that is no record
    // counts as 0 and is refused.
    const stored = isRecord(input) ? Number(input.version ?? 0) : 0;
    return Number.isInteger(stored) && stored >= 1 && stored <= 11;
  },
});
