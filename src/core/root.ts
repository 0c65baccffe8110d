/** The one global object, `Vq`, that every published module hangs off. */

interface AdapterNote {
  name: string;
  owner: string;
  classification: 'ADAPTER';
  reason: string;
}

interface ModuleDefaults {
  apiVersion: number;
  stateVersion: number;
  authoritative: boolean;
}

export interface VqRoot {
  readonly milestone: string;
  readonly stateVersion: number;
  readonly storageKey: string;
  readonly define: <Api extends object>(name: string, api: Api) => Readonly<ModuleDefaults & Api>;
  readonly legacy: { readonly adapters: AdapterNote[] };
  [member: string]: unknown;
}

/** The storage key of the one state document. */
export const STORAGE_KEY = 'wenloAndDarts.v1';
export const STATE_VERSION = 11;
export const MILESTONE = 'M1.6B-domain-competition-convergence';

const MODULE_DEFAULTS: ModuleDefaults = { apiVersion: 1, stateVersion: STATE_VERSION, authoritative: true };

const PLACEHOLDERS = {
  Competition: 'competition-orchestration',
  GameEngines: 'game-rules',
  Shell: 'application-shells',
};

/** Completes a root that page scripts may already have begun, keeping what they put there. */
export function createRoot(existing?: unknown): VqRoot {
  const root = (existing !== null && typeof existing === 'object' ? existing : {}) as VqRoot;

  const define: VqRoot['define'] = (name, api) => {
    if (!name || api === null || typeof api !== 'object') {
      throw new Error('Vq module definition requires a name and API object.');
    }
    const record = Object.freeze({ ...MODULE_DEFAULTS, ...api });
    Object.defineProperty(root, name, { value: record, enumerable: true, writable: false, configurable: false });
    return record;
  };

  Object.defineProperties(root, {
    milestone: { value: MILESTONE, enumerable: true },
    stateVersion: { value: STATE_VERSION, enumerable: true },
    storageKey: { value: STORAGE_KEY, enumerable: true },
    define: { value: define },
    legacy: { value: Object.seal({ adapters: [] }) },
  });
  for (const [name, owner] of Object.entries(PLACEHOLDERS)) root[name] = { ...MODULE_DEFAULTS, owner };
  return root;
}

export const Vq = createRoot((globalThis as { Vq?: unknown }).Vq);

/** A root that shows only these modules: the others need an application that has not been started. */
export function rootOf(...names: string[]): VqRoot {
  const root = createRoot();
  for (const name of names) root.define(name, Vq[name] as object);
  return root;
}
