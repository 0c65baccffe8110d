/** The team setup of older page scripts, which has no place in the setup dialog. */
import { $$ } from '../../core/dom';
import { setupRoot } from '../../setup/leaving';

const BLOCKS = '.t641-team-setup, .hf-team-setup, .ui654-team-setup, .ui6520-team-setup';
export const OLD_TEAM_SETUP = `${BLOCKS}, [data-ui654-team-size], [data-ui6523-team-size-delta], [data-hf-team-slot], [data-t641-team-name]`;

export const m14LegacyTeamUiCount = (root: HTMLElement | null = setupRoot()): number =>
  root ? $$(OLD_TEAM_SETUP, root).length : 0;

/** Removes each block whole, and a control outside any block by itself; tells how many were removed. */
export function m14NeutralizeLegacyTeamUi(root: HTMLElement | null): number {
  const found = root ? $$(OLD_TEAM_SETUP, root).map(element => element.closest(BLOCKS) ?? element) : [];
  const removed = new Set(found);
  for (const element of removed) element.remove();
  return removed.size;
}

/** What a page script puts of it into the open dialog goes at once. */
export function keepOldTeamSetupOut(): void {
  const clean = () => m14NeutralizeLegacyTeamUi(setupRoot());
  const inside = new MutationObserver(clean);
  new MutationObserver(() => {
    inside.disconnect();
    clean();
    const root = setupRoot();
    if (root) inside.observe(root, { childList: true, subtree: true });
  }).observe(document.body, { childList: true });
}
