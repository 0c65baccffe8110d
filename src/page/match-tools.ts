/** The drawer with the tools of a match, opened by the scorer's OPTIONS. */
import { onClick } from '../core/controls';
import { $, $$ } from '../core/dom';
import { setLabel, setText } from '../core/neighbours';
import { backLayers } from './layers';

const drawer = () => $('.match-tools');

/** Tells every control and the page whether the drawer is open. */
export function vqSyncMatchToolsState(): boolean {
  const tools = drawer();
  const open = Boolean(tools && !tools.hidden);
  document.body.classList.toggle('match-tools-open', open);
  const close = $('.match-tools-close', tools ?? document);
  if (close) {
    setText(close, 'Back to scoring');
    setLabel(close, 'aria-label', 'Back to scoring');
  }
  for (const toggle of $$('[data-toggle-match-tools]')) toggle.setAttribute('aria-expanded', String(open));
  return open;
}

/** What the drawer shows first whenever it is opened. */
export const matchToolsSteps = { opening: (_drawer: HTMLElement): void => {} };

export function vqSetMatchToolsOpen(open: boolean): void {
  const tools = drawer();
  if (!tools) return;
  if (open) matchToolsSteps.opening(tools);
  tools.hidden = !open;
  vqSyncMatchToolsState();
  if (!open || window.innerWidth > window.innerHeight) return;
  setTimeout(() => {
    if (tools.isConnected && !tools.hidden) tools.scrollIntoView({ behavior: 'smooth', block: 'start' });
  });
}

onClick('data-toggle-match-tools', () => vqSetMatchToolsOpen(drawer()?.hidden !== false));

backLayers.matchTools = () => {
  const open = drawer()?.hidden === false;
  if (open) vqSetMatchToolsOpen(false);
  return open;
};
