/** What the controls of the Players page do. */
import {
  followPointer,
  onChange,
  onClick,
  onContextMenu,
  onInput,
  onKeyDown,
  onPointerDown,
} from '../../core/controls';
import { $ } from '../../core/dom';
import { showChoice } from '../../data/choices';
import type { PlayerId } from '../../data/records';
import { commit } from '../../data/save';
import { toast } from '../../page/toast';
import { p2OpenAddChoice } from '../forms/add';
import { openProfile } from '../navigation';
import { vq17SetPlayerActive } from '../removal';
import { chooseFilters, defaultFilters, p2ResetFilterKey, type RosterSort } from './choices';
import { p2OpenFilter } from './filter-sheet';
import { p2RosterData } from './rows';
import { isCompact } from './screen';
import { searchPlayers } from './search';
import { endSelection, p248Toggle, rosterSelection, select } from './selection';

onInput('#player-search', (_id, field) => searchPlayers((field as HTMLInputElement).value));
onChange('#p2-player-sort', (_id, menu) =>
  showChoice({ p2RosterSort: (menu as HTMLSelectElement).value as RosterSort }),
);
onClick('data-p2-density', () => showChoice({ p2RosterDensity: isCompact() ? 'normal' : 'compact' }));
onChange('#vq21-show-archived', (_id, box) =>
  chooseFilters({ roster: (box as HTMLInputElement).checked ? ['active', 'archived'] : ['active'] }),
);
onClick('data-p2-open-filter', () => p2OpenFilter());
onClick('data-p2-remove-filter', p2ResetFilterKey);
onClick('data-p2-clear-filters', () => chooseFilters(defaultFilters()));
onClick('data-p2-add-player', () => p2OpenAddChoice());

onClick('data-vq21-reactivate', id => {
  if (!vq17SetPlayerActive(id, true)) return;
  commit();
  toast('Player reactivated here; shared change queued.', 'good');
});

// Each of these two hides itself, so the keyboard moves on to the one that takes its place.
onClick('#p248-select', () => {
  select([]);
  $('#p248-select-visible')?.focus({ preventScroll: true });
});
onClick('#p248-cancel', () => {
  endSelection();
  $('#p248-select')?.focus({ preventScroll: true });
});
onClick('#p248-select-visible', () => select(p2RosterData().rows.map(player => player.id)));

const CARD = 'data-p2-player-profile';
const HOLD = 500;
const STEADY = 10;

/** A finger that scrolls the list is taken away by the system, which ends the hold like any other. */
function watchHold(id: PlayerId, card: HTMLElement, down: PointerEvent): void {
  const timer = setTimeout(() => {
    if (!card.isConnected) return;
    rosterSelection.held = true;
    p248Toggle(id);
  }, HOLD);
  const end = () => clearTimeout(timer);
  card.addEventListener('pointerleave', end, { once: true });
  followPointer(down, {
    move(event) {
      if (Math.hypot(event.clientX - down.clientX, event.clientY - down.clientY) > STEADY) end();
    },
    end,
  });
}

/** A finger often sends no click after a hold, so the next press must not be taken for it. */
const forgetHold = () => {
  rosterSelection.held = false;
};

onPointerDown(CARD, (id, card, down) => {
  if (!down.isPrimary || down.button > 0) return;
  forgetHold();
  watchHold(id, card, down);
});
onKeyDown(CARD, forgetHold);
onContextMenu(CARD, (_id, _card, event) => event.preventDefault());
onClick(CARD, id => {
  if (rosterSelection.held) forgetHold();
  else if (rosterSelection.selecting) p248Toggle(id);
  else openProfile(id, { p2ProfileActivity: '' });
});
