/** What a harness or the console finds of the setup of two sides on `window`. */
import { STATE_VERSION } from '../../core/root';
import type { MatchRecord } from '../../data/records';
import { t641Eligible } from '../../domain/players/roster';
import type { CasualOptions } from '../../setup/launch/casual-record';
import { startCasual } from '../../setup/launch/casual-start';
import { ui658SyncActionBar } from '../../setup/wizard/form';
import { ui654ApplySize, ui654ResizeDecision } from '../../setup/wizard/sides/changes';
import { namedSides } from '../../setup/wizard/sides/launch';
import { ui654SliderMarkup } from '../../setup/wizard/sides/panel';
import { cleanPlaces, hfTeamValid, pairsOf, t641EnsureUi, ui654EnsureSizes } from '../../setup/wizard/sides/rosters';

/** Two against two, from the four slots of earlier documents. */
export function fourSlotsValid(
  slots: unknown = t641EnsureUi().t641TeamSlots,
  includeGuests = t641EnsureUi().t641IncludeGuests,
): boolean {
  if (!Array.isArray(slots) || slots.length !== 4) return false;
  // Counts eligible players found in the slots, not filled slots. With a, a, b, c only three
  // players match, so a repeated player fails just as an empty slot or an ineligible player does.
  return t641Eligible(includeGuests).filter(({ id }) => slots.includes(id)).length === 4;
}

/**
 * Reads the players from the setup state, not from its arguments, so the four slots must be filled
 * before the call.
 */
export function startFourSlotX01(
  date: string,
  choice: string,
  bestOf?: unknown,
  customScore?: unknown,
  outMode?: unknown,
  options?: CasualOptions,
): MatchRecord {
  if (!String(choice).startsWith('x01-')) throw new Error('Teams / Doubles is currently available for X01 only.');
  const pairs = cleanPlaces(pairsOf(t641EnsureUi().t641TeamSlots!));
  // hfTeamValid takes no argument and judges the setup as it stands; the second test looks at the
  // pairs about to be used, where an empty string marks an open place. Both must pass before a
  // match is started.
  if (!hfTeamValid() || pairs.flat().includes('')) {
    throw new Error('Choose exactly four unique eligible Players — two on each Team.');
  }
  return startCasual({ date, choice, sides: namedSides(pairs), bestOf, customScore, outMode, options });
}

export const teamSetupNames = {
  VqUnevenTeamSize: {
    milestone: 'UNIVERSAL UNEVEN TEAM SIZE SELECTOR',
    stateVersion: STATE_VERSION,
    sizes: ui654EnsureSizes,
    resizeDecision: ui654ResizeDecision,
    applySize: ui654ApplySize,
    // Turned into text here, so a caller gets a string and no Markup object.
    slider: (side: number, size: number) => String(ui654SliderMarkup(side, size)),
  },
  VqTabletShellAcceptanceHotfix: {
    stateVersion: STATE_VERSION,
    /** The form is drawn with its labels; only its action bar can have fallen behind. */
    apply: () => ui658SyncActionBar(),
  },
};
