/** Where the user came from: the in-app stack that the Back key walks, and its mirror in the browser's history. */
import { clone, isRecord } from '../core/json';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { Id, UiState } from '../data/records';
import { saveSoon } from '../data/save';
import { activeGolf, activeNight } from '../domain/open-play';
import { backLayers } from '../page/layers';

/** The members of `ui` that name a screen. Everything else a person has typed or chosen stays as it is. */
const SCREEN_FIELDS = [
  'page',
  'nightMatchId',
  'currentKind',
  'playHub',
  'historyDetail',
  'competitionContext',
  'leagueHubId',
  'tournamentId',
  'tournamentLeague',
  'achievementPlayer',
  'playerProfileId',
  'gameCategory',
  'backgroundLeagueId',
  'scorerOriginCategory',
] as const;

export interface NavigationSnapshot {
  ui: Partial<UiState>;
  currentNightId: Id | null;
  currentGolfId: Id | null;
}

/** Two screens with one key are the same screen. */
export function vqNavKey(): string {
  const { ui, currentNightId, currentGolfId } = state;
  const { page, nightMatchId, currentKind, historyDetail: detail } = ui;
  const parts = [page, nightMatchId, currentKind, currentNightId, currentGolfId, detail?.kind, detail?.id];
  return JSON.stringify(parts.map(part => String(part ?? '')));
}

export function vqNavSnapshot(): NavigationSnapshot {
  const { ui, currentNightId, currentGolfId } = state;
  const named = Object.fromEntries(SCREEN_FIELDS.map(field => [field, ui[field]]));
  return clone({ ui: named, currentNightId, currentGolfId }) as NavigationSnapshot;
}

function layOver({ ui, currentNightId, currentGolfId }: NavigationSnapshot): void {
  const named = SCREEN_FIELDS.filter(field => Object.hasOwn(ui, field)).map(field => [field, ui[field]]);
  Object.assign(state.ui, Object.fromEntries(named));
  state.currentNightId = currentNightId ?? null;
  state.currentGolfId = currentGolfId ?? null;
}

interface ScreenEntry {
  key: string;
  snapshot: NavigationSnapshot;
}
const MOST_SCREENS = 64;
export const m22PreviousScreens: ScreenEntry[] = [];
let shown: ScreenEntry | null = null;
/** While an earlier screen is shown again, nothing is pushed. */
let restoring = false;

const entryNow = (): ScreenEntry => ({ key: vqNavKey(), snapshot: vqNavSnapshot() });

/** A browser that refuses a history entry must not break a draw. */
function mirror(kind: 'pushState' | 'replaceState', snapshot: NavigationSnapshot): void {
  try {
    window.history[kind]({ vq: true, snap: snapshot }, '');
  } catch {
    // Back then has one step less.
  }
}

/** Called after every draw. */
export function vqSyncBrowserHistory(): void {
  const now = entryNow();
  if (!shown) {
    mirror('replaceState', now.snapshot);
  } else if (!restoring && now.key !== shown.key) {
    m22PreviousScreens.push(shown);
    if (m22PreviousScreens.length > MOST_SCREENS) m22PreviousScreens.shift();
    mirror('pushState', now.snapshot);
  }
  shown = now;
}

declare module '../core/operations' {
  interface Operations {
    /** Lets the entry that is about to be left lead back to what is shown now. */
    v48ReplaceHistorySnapshot(): void;
  }
}
ops.v48ReplaceHistorySnapshot = () => {
  if (!shown) return;
  shown = entryNow();
  mirror('replaceState', shown.snapshot);
};

function showAgain(snapshot: NavigationSnapshot): void {
  restoring = true;
  try {
    layOver(snapshot);
    saveSoon();
    ops.renderApp();
  } finally {
    restoring = false;
  }
  window.scrollTo(0, 0);
}

export function m22RestorePreviousScreen(snapshot: NavigationSnapshot): true {
  showAgain(snapshot);
  mirror('replaceState', vqNavSnapshot());
  return true;
}

/** Who may keep the user on a screen although the browser has already gone back; it then pushes the screen again. */
export const popGuards = {
  setup: (_wanted: NavigationSnapshot): boolean => false,
  leaveMatch: (_wanted: NavigationSnapshot): boolean => false,
};

function restorePopped(event: PopStateEvent): void {
  const popped: unknown = event.state;
  if (!isRecord(popped) || popped.vq !== true || !isRecord(popped.snap)) return;
  const snapshot = popped.snap as unknown as NavigationSnapshot;
  if (Object.values(popGuards).some(keeps => keeps(snapshot))) return;
  showAgain(snapshot);
  const place = m22PreviousScreens.findLastIndex(entry => entry.key === vqNavKey());
  m22PreviousScreens.length = Math.max(0, place);
}

/** Puts the current screen back on top after a refused step back. */
export const keepScreen = () => mirror('pushState', vqNavSnapshot());

export const watchHistory = () => window.addEventListener('popstate', restorePopped);

backLayers.previousScreen = () => {
  for (let entry = m22PreviousScreens.pop(); entry; entry = m22PreviousScreens.pop()) {
    if (entry.key !== vqNavKey()) return m22RestorePreviousScreen(entry.snapshot);
  }
  return false;
};

/** Where a running match is left for when the application was started with it. */
const OVERVIEWS: Record<string, string> = { 'venue-board': 'home', tournament: 'tournaments' };

backLayers.overview = () => {
  const inScorer = document.querySelector('#main .v25-scorer, #main .v44-golf-live') !== null;
  if (!inScorer && !state.ui.nightMatchId) return false;
  const mode = activeNight()?.mode ?? '';
  const snapshot = vqNavSnapshot();
  Object.assign(snapshot.ui, {
    nightMatchId: null,
    page: OVERVIEWS[mode] ?? 'current',
    playHub: Boolean(activeGolf()) || mode === 'casual',
  });
  if (mode === 'venue-board') snapshot.currentNightId = null;
  return m22RestorePreviousScreen(snapshot);
};

backLayers.home = () => {
  if (state.ui.page === 'home') return false;
  const snapshot = vqNavSnapshot();
  Object.assign(snapshot.ui, { page: 'home', nightMatchId: null, playHub: false });
  return m22RestorePreviousScreen(snapshot);
};
