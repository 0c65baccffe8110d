/** What a harness, the console and the native side find of the application's look on `window`. */
import { $$ } from '../core/dom';
import { vqGameFamily, vqGameFamilyFor } from '../domain/games/families';
import { VqTheme } from '../shell/theme';

/** The screens draw these marks themselves; this gives them to markup that a harness has made. */
function markFamilies(root: ParentNode = document): void {
  for (const element of $$('[data-game-tab], [data-game-choice]', root)) {
    const family = vqGameFamily(element.dataset.gameTab ?? vqGameFamilyFor(element.dataset.gameChoice));
    if (!family) continue;
    element.dataset.vqFamily = family.id;
    element.style.setProperty('--vq-current-family-accent', `var(${family.colorToken})`);
  }
  for (const shell of $$('.ui658-home-shell, .ui657-wizard-shell, .m14-setup-shell', root)) {
    shell.dataset.vqVisualSystem = 'm14g';
  }
}

export const appearanceNames = {
  VqTheme,
  VqM14GVisual: { apply: markFamilies, styleId: 'vq-layout-tokens' },
};
