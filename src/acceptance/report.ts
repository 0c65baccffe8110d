/** The lists that a harness asks for. */
import { $ } from '../core/dom';
import { messageOf } from '../core/errors';
import { publish } from '../legacy/window';
import { vqSyncMatchToolsState } from '../page/match-tools';
import { vqFinalizeColdStartAfterQa } from '../shell/render';
import { placeChip } from '../sync/screens/chip';
import { GROUPS, PROTECTED_GROUPS } from './groups';
import { rememberPlace, unheard } from './harness/page';
import { architecture } from './rules/architecture';
import { type Group, type Row, rowsOf } from './runner';

/** Keys that no list holds any more; a harness may still have them on file. */
const OBSOLETE_LOCKS = [
  'M1.4B-R1 SETUP FAMILY COLOR LOCK|05 Practice and Party mappings are visual-only and do not alter launch',
  'M1.4B-R2 FAMILY COLOR VISIBILITY CORRECTION|07 Practice and Party remain visual-only with launch owners unchanged',
  'M1.4B-R5 HOMEPAGE FAMILY COLOR SINGLE-SOURCE OWNERSHIP|10 M1.4 structure X01 options production launch and scorer locks remain intact',
  'M1.4B-R6 ACTUAL FAMILY SELECTOR VISUAL OWNERSHIP|10 M1.4 structure X01 options production launch and scorer locks remain intact',
  'M1.4B-R7 SHARED GAME FAMILY REGISTRY + STEP 1 OWNERSHIP|10 scorer locks X01 options five-step shell and launch protection remain intact',
  'M1.4C SHARED MODE / MATCH FORMAT — X01 REFERENCE|10 R7 registry X01 Options scorer locks and production launch remain intact',
  'M1.4D SHARED PLAYERS SELECTION — X01 REFERENCE|10 registry Options Mode and scorer locks remain intact',
  'M1.4D-R1 PLAYER SEARCH + LONG-LIST USABILITY|07 M1.4D Team flexibility and all upstream locks remain intact',
  'M1.4E SMART TEAMS / TURN ORDER|08 protected baseline remains intact',
];

/** Every check has its own guard, so only a run that cannot be set up throws. The rows of `kept` are then false. */
function rowsOrFailure(groups: Group[], ...kept: Group[]): Row[] {
  try {
    return rowsOf(...groups);
  } catch (error) {
    const failed = (group: string, name: string): Row => ({ group, name, pass: false, error: messageOf(error) });
    const unchecked = kept.flatMap(group => Object.keys(group.checks).map(name => failed(group.name, name)));
    return [failed('Protected Runtime', 'legacy acceptance runner executes'), ...unchecked];
  }
}

export const Tests = Object.freeze({
  architecture: () => rowsOf(architecture),
  protected: () => rowsOrFailure(PROTECTED_GROUPS),
  legacyRaw: () => rowsOf(...PROTECTED_GROUPS),
  obsoleteOwnershipLocks: OBSOLETE_LOCKS,
  all: () => rowsOrFailure(GROUPS, architecture),
});

/** A draw closes the scorer's drawer, so the one that is open takes the place of the new one. */
function drawAgain(): void {
  const open = $('#main .match-tools:not([hidden])');
  const restorePlace = open && rememberPlace(open);
  unheard(vqFinalizeColdStartAfterQa);
  if (!restorePlace) return;
  const closed = $('#main .match-tools');
  closed?.before(open);
  // The status of the sync has moved into the new one.
  placeChip();
  closed?.remove();
  vqSyncMatchToolsState();
  restorePlace();
}

export function runAcceptanceTests(): Row[] {
  const rows = Tests.all();
  publish({ __WD_TEST_REPORT__: rows });
  drawAgain();
  return rows;
}
