/** Without a provider the application is offline, local and a guest's. */
import { Vq } from '../../core/root';
import { replaceState } from '../../data/document';
import { enterVisits, startGame } from '../fixtures/games';
import type { Published } from '../fixtures/published';
import { versionIsCurrent } from '../fixtures/records';
import { real } from '../harness/isolation';
import { group, once, rowsOf } from '../runner';

/**
 * Checks that the application works with no remote provider: several published modules must call
 * themselves authoritative, the current user must be a guest and the stored format must be State
 * 11. The two export checks go through realExport, and the provider and guest predicates are used
 * again by the last check, which plays a whole x01 game. PlatformReadiness offers the group as
 * rows.
 */
const modules = Vq as Published;

/** The export only reads, so it can be given the person's own document. */
function realExport() {
  // The export call below takes no argument, so the document has to be in place before it.
  replaceState(real().document);
  return modules.Migration.exportState11();
}

const isGuest = () => modules.Auth.currentUser().type === 'guest';
/**
 * Both comparisons are strict: active() giving undefined fails just as a live provider does.
 */
const withoutProvider = (name: 'API' | 'Files') =>
  modules[name].authoritative === true && modules[name].active() === null;

/**
 * In P08 the visits alternate: 180 leaves 121 of 301, the opponent scores 60, and 121 finishes the
 * game.
 */
const readiness = group(
  'M1.7 Pre-Sites',
  {
    'P01 Migration boundary exists': () => modules.Migration.authoritative === true && once(realExport),
    'P02 Migration export is State 11/provider-neutral': () => {
      const { stateVersion, source, schemaVersion } = once(realExport);
      return stateVersion === 11 && source === 'wenloAndDarts.v1' && schemaVersion === '1';
    },
    'P03 API contract exists without configured remote provider': () =>
      withoutProvider('API') && modules.API.contract.version === 'v1',
    'P04 Auth defaults to offline guest mode': () =>
      modules.Auth.authoritative === true && isGuest() && modules.Auth.hasPermission('play:local'),
    'P05 Files boundary exists without fake cloud provider': () => withoutProvider('Files'),
    'P06 Existing repository boundary remains authoritative': () =>
      modules.Repositories.authoritative === true && modules.Repositories.stateVersion === 11,
    'P07 Existing storage key remains State 11': () =>
      modules.Storage.key === 'wenloAndDarts.v1' && Vq.stateVersion === 11 && versionIsCurrent(),
    'P08 Core gameplay remains provider-independent': () =>
      withoutProvider('API') &&
      withoutProvider('Files') &&
      isGuest() &&
      enterVisits(startGame('x01-301'), 180, 60, 121).status === 'completed',
  },
  true,
);

export const PlatformReadiness = Object.freeze({
  apiVersion: 1,
  owner: 'pre-sites-readiness',
  // Rows are asked for on each call, not when the module loads.
  run: () => rowsOf(readiness),
});
