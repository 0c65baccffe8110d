/** The last decisions on where a chosen game leads, for whoever has to find out why it opened there. */

import { clock } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import { onSetAside } from '../../core/memory';
import { m14SetupUi } from '../draft/draft';

const MOST_ENTRIES = 80;

let entries: JsonRecord[] = [];
let sequence = 0;
onSetAside(() => {
  const own = { entries, sequence };
  [entries, sequence] = [[], 0];
  return () => {
    ({ entries, sequence } = own);
  };
});

export function m14R2Trace(entry: JsonRecord): JsonRecord {
  sequence += 1;
  const stored = { sequence, at: clock.now(), ...entry };
  entries = [...entries, stored].slice(-MOST_ENTRIES);
  return stored;
}

export const VqM14RoutingTrace = {
  stateVersion: 11,
  owner: 'm14-casual-routing',
  entries: () => clone(entries),
  last: () => clone(entries.at(-1) ?? null),
  reset(): true {
    entries = [];
    sequence = 0;
    return true;
  },
  m14Active: () => m14SetupUi.active,
};
