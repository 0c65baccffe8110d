/** The switches of the drawer. They are the league's settings, not the match's. */
import { onChange } from '../../core/controls';
import { $, byData } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { state } from '../../data/document';
import type { SettingsState } from '../../data/records';
import { commit } from '../../data/save';
import { vqSetMatchToolsOpen } from '../../page/match-tools';

/**
 * Merges these fields into the shared settings type. They are optional, so settings that lack them
 * remain valid, and the readers below must supply the meaning of a missing value.
 */
declare module '../../data/records' {
  interface SettingsState {
    /** Statistics under each name of the scorer. */
    ui653ShowStats?: boolean;
    /** Points per round, or per dart. */
    ui653Average?: 'ppr' | 'ppd';
    ui653CheckoutGuide?: boolean;
    ui653Shortcuts?: boolean;
  }
}

/**
 * The left names travel through the page in data-ui653-setting; the right ones are the stored
 * fields. The satisfies check rejects a field that the settings do not have, and as const keeps
 * the names exact for the Switch type.
 */
const SWITCHES = {
  stats: 'ui653ShowStats',
  sound: 'soundEnabled',
  checkout: 'ui653CheckoutGuide',
  shortcuts: 'ui653Shortcuts',
} as const satisfies Record<string, keyof SettingsState>;
type Switch = keyof typeof SWITCHES;

/**
 * A missing setting counts as on, since only a stored false clears the box.
 */
export const settingSwitch = (name: Switch, label: string): Markup => html`
  <label class="option-row">
    <span>${label}</span>
    <input type="checkbox" data-ui653-setting="${name}"${flag('checked', state.settings[SWITCHES[name]] !== false)}>
  </label>`;

/**
 * Anything other than "ppd", a missing value included, selects PPR.
 */
export function averageChoice(): Markup {
  const perDart = state.settings.ui653Average === 'ppd';
  return html`
    <label class="option-row">
      <span>Average display</span>
      <select data-ui653-setting="average">
        <option value="ppr"${flag('selected', !perDart)}>PPR</option>
        <option value="ppd"${flag('selected', perDart)}>PPD</option>
      </select>
    </label>`;
}

/** The scorer shows the change at once, behind a drawer that stays as it is. */
function showBehindDrawer(control: string): void {
  // The position must be read before the commit and the reopening, which may replace the drawer's
  // elements. For the same reason the drawer and the control are looked up again afterwards, the
  // control by its name. Focus is given without scrolling, or it could move the position just
  // restored.
  const scrolled = $('[data-ui659-options-main]')?.scrollTop ?? 0;
  commit();
  vqSetMatchToolsOpen(true);
  $('[data-ui659-options-main]')?.scrollTo({ top: scrolled, behavior: 'instant' });
  byData('data-ui653-setting', control)?.focus({ preventScroll: true });
}

// The value is written into the live settings first, because the commit happens inside
// showBehindDrawer.
onChange('data-ui653-setting', (name, control) => {
  const { settings } = state;
  if (name === 'average') settings.ui653Average = (control as HTMLSelectElement).value === 'ppd' ? 'ppd' : 'ppr';
  else if (name in SWITCHES) settings[SWITCHES[name as Switch]] = (control as HTMLInputElement).checked;
  showBehindDrawer(name);
});
