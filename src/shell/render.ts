/** The one draw of the whole screen. It reads the document and never writes it. */

import { vq69EnhanceBrackets } from '../competition/tournament/event/bracket-viewer';
import { html } from '../core/markup';
import { remembered } from '../core/memory';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { drawingHeld, settle } from '../data/save';
import { showActiveCard } from '../device/device';
import { translateDraw } from '../i18n';
import { checkpointChip } from '../intake/save-chip';
import { ui6521InstalledMusicApps } from '../native/music-apps';
import { ui6521DecorateMusicShortcuts } from '../native/music-shortcut';
import { ui660ApplyOwnerBranding } from '../page/brand/loading';
import { vqSyncMatchToolsState } from '../page/match-tools';
import { leaveSetupWithPage } from '../setup/dialog';
import { placeChip } from '../sync/screens/chip';
import { overdueBanner } from '../venue/nights/overdue';
import { m22Decorate } from '../venue/panels/panel';
import { noticeDecided } from '../venue/play/decided';
import { m31Decorate } from '../venue/registration/entries';
import { a63ApplyResolvedAccent } from './accent';
import { vqNavKey, vqSyncBrowserHistory } from './navigation/history';
import { renderNav } from './navigation/navigation';
import { rememberView } from './navigation/view-memory';
import { screenOf } from './routes';
import { applyScrollAuthority } from './screen-marks';

declare module '../core/operations' {
  interface Operations {
    renderApp(): void;
    /** Binds what a harness has to bind anew after every draw; the application's own controls need nothing. */
    wireCommon(): void;
  }
}

const idle = () => {};
ops.wireCommon = idle;

/** Before the page is drawn. */
const beforeDraw = {
  /** A setup that lies over another page closes. */
  setupParent: leaveSetupWithPage,
};

/** After the page was drawn, in this order. Each writes only where something differs, and may run again. */
export const afterDraw = {
  marks: () => void applyScrollAuthority(),
  logos: ui660ApplyOwnerBranding,
  music: ui6521DecorateMusicShortcuts,
  matchTools: () => void vqSyncMatchToolsState(),
  syncChip: placeChip,
  brackets: vq69EnhanceBrackets,
  venue: m22Decorate,
  registration: m31Decorate,
  decided: noticeDecided,
  checkpoint: checkpointChip,
  localisation: translateDraw,
  history: vqSyncBrowserHistory,
};

const drawn = remembered(() => ({ page: null as string | null, screen: '' }));

ops.renderApp = function renderApp(): void {
  if (drawingHeld()) return;
  const { page } = state.ui;
  const screen = screenOf(page);
  // A restart comes back to a page as it was left.
  if (page !== drawn.page && drawn.page !== null) screen.enter?.();
  settle();
  beforeDraw.setupParent();
  // The native side is asked once a screen, not at every dart.
  if (vqNavKey() !== drawn.screen) ui6521InstalledMusicApps();
  a63ApplyResolvedAccent();
  renderNav();

  const main = document.getElementById('main')!;
  const markup = String(html`${overdueBanner(page)}${screen.render()}`);
  const restoreView = rememberView(main);
  main.innerHTML = markup;
  drawn.page = page;
  ops.wireCommon();
  for (const step of Object.values(afterDraw)) step();
  const shown = vqNavKey();
  if (shown === drawn.screen) restoreView();
  else main.scrollTop = 0;
  // Last, or the strip's old scroll position would hide the new thrower again.
  showActiveCard();
  drawn.screen = shown;
};

/** Draws the route once more without navigating; the harness calls it after every run. */
export function vqFinalizeColdStartAfterQa(): true {
  ops.renderApp();
  return true;
}
