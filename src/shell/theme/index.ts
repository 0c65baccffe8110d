/** The sheets are written for dark. Light is made from them while the page runs. */

import { onChange, onClick } from '../../core/controls';
import { $, $$, oncePerFrame } from '../../core/dom';
import { onSetAside } from '../../core/memory';
import { themeInlineStyles } from './inline';
import {
  darkScheme,
  mirrorPreference,
  prefer,
  readPreference,
  resolvedTheme,
  type Theme,
  themePreference,
} from './preference';
import { mountThemeSheets, refreshPalette, refreshVariables } from './sheets';

const SYSTEM_BAR: Record<Theme, string> = { dark: '#030609', light: '#f4f6f8' };

const refreshPaletteSoon = oncePerFrame(refreshPalette);

/** Runs before the paint, so that nothing is ever seen unconverted. */
function convertChanges(changes: MutationRecord[], observer: MutationObserver): void {
  // A record for an attribute has no added nodes, so its target is taken instead. Text nodes have
  // no inline style and are skipped.
  for (const { type, target, addedNodes } of changes) {
    for (const node of type === 'attributes' ? [target] : addedNodes) {
      if (!(node instanceof Element)) continue;
      // The root can only come up through its own `style` attribute, since it is the observed node
      // and not an added one. A change there refreshes the variables.
      if (node === document.documentElement) refreshVariables();
      else themeInlineStyles(node, true);
      if (type === 'childList' && (node.matches('style') || $('style', node))) refreshPaletteSoon();
    }
  }
  // What the conversion itself has written needs none.
  observer.takeRecords();
}

let watcher: MutationObserver | undefined;
// While the page is set aside `watcher` is empty, so an `apply()` in light makes an observer of
// its own. The returned function disconnects that one and puts the first back. The first was not
// disconnected here, which is why its queue has to be emptied.
onSetAside(() => {
  const own = watcher;
  watcher = undefined;
  return () => {
    watcher?.disconnect();
    // What was drawn meanwhile is gone, and needs no conversion.
    own?.takeRecords();
    watcher = own;
  };
});

/**
 * A button may carry its choice in the mark or, when the mark is empty, in its `value`.
 */
const themeOf = (button: HTMLButtonElement) => button.dataset.vqThemeChoice || button.value;

function markChoices(theme: Theme): void {
  for (const control of $$<HTMLSelectElement | HTMLButtonElement>('[data-vq-theme-choice]')) {
    if (control instanceof HTMLButtonElement) {
      const chosen = themeOf(control) === theme;
      control.setAttribute('aria-pressed', String(chosen));
      control.classList.toggle('is-selected', chosen);
    } else {
      control.value = theme;
    }
  }
}

function apply(): void {
  const theme = resolvedTheme();
  const root = document.documentElement;
  // Must come before the writes below: the observer watches `style` on the root and would report
  // them as changes of the page. In dark it then stays disconnected.
  watcher?.disconnect();
  root.dataset.vqTheme = theme;
  root.style.colorScheme = theme;
  $('meta[name="theme-color"]')?.setAttribute('content', SYSTEM_BAR[theme]);
  themeInlineStyles(root, theme === 'light');
  // While dark there is nothing to convert, and so nothing to watch.
  if (theme === 'light') {
    refreshPalette();
    refreshVariables();
    // One observer serves every later switch to light; after a disconnect it only has to observe
    // again.
    watcher ??= new MutationObserver(convertChanges);
    watcher.observe(root, { childList: true, subtree: true, attributeFilter: ['style'] });
  }
  markChoices(theme);
  mirrorPreference();
}

function set(value: unknown): void {
  // A value that `prefer` turns down leaves the page as it is.
  if (prefer(value)) apply();
}

export const VqTheme = Object.freeze({ preference: themePreference, resolved: resolvedTheme, set, apply });

/**
 * The preference is read and the sheets are mounted before the first `apply()`, which builds on
 * both. Later changes of the system's scheme count only while the preference is `system`; an
 * explicit choice stands.
 */
export function startTheme(): void {
  const followSystem = () => {
    if (themePreference() === 'system') apply();
  };
  readPreference();
  mountThemeSheets();
  apply();
  window.addEventListener('vq:theme-system', followSystem);
  darkScheme()?.addEventListener('change', followSystem);
}

// A select carries the same mark, and a click merely opens it, with the old value still in place.
// So only buttons are answered here, and a select is answered when its value changes.
onClick('data-vq-theme-choice', (_mark, control) => {
  if (control instanceof HTMLButtonElement) set(themeOf(control));
});
onChange('data-vq-theme-choice', (_mark, control) => set((control as HTMLSelectElement).value));
