/** Where the user came from: the in-app stack that the Back key walks, and its mirror in the browser's history. */

import { clone, isRecord } from '../../core/json';
import { onSetAside, rememberedList } from '../../core/memory';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import {
  activeGolf,
  activeNight,
  backToHome,
  closePlay,
  leavePlay,
  matchById,
  nightById,
  nightCanResume,
  type OpenFields,
  openAsBefore,
  openNight,
  openPlayHub,
} from '../../domain/open-play';
import { matchOfContext } from '../../domain/tournaments/matches';
import { backScreens } from '../../page/layers';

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

export type NavigationSnapshot = OpenFields;

/** Two screens with one key are the same screen. */
function keyOf({ ui, currentNightId, currentGolfId }: NavigationSnapshot): string {
  const { page, nightMatchId, currentKind, historyDetail: detail } = ui;
  const parts = [page, nightMatchId, currentKind, currentNightId, currentGolfId, detail?.kind, detail?.id];
  return JSON.stringify(parts.map(part => String(part ?? '')));
}

export const vqNavKey = (): string => keyOf(state);

export function vqNavSnapshot(): NavigationSnapshot {
  const { ui, currentNightId, currentGolfId } = state;
  // What is not chosen yet is named too, or Back would leave a later choice standing.
  const named = Object.fromEntries(SCREEN_FIELDS.map(field => [field, ui[field] ?? null]));
  return clone({ ui: named, currentNightId, currentGolfId }) as NavigationSnapshot;
}

/** A match that has been discarded since it was shown has no scorer any more. */
function isUnplayed({ ui, currentNightId }: NavigationSnapshot): boolean {
  const status = ui.page === 'current' && matchById(nightById(currentNightId), ui.nightMatchId)?.status;
  return status === 'not-started' || status === 'cancelled';
}

/** Whether the night or game that a screen of Play showed has been deleted, or sealed, since. */
function hasEnded({ ui, currentNightId, currentGolfId }: NavigationSnapshot): boolean {
  if (ui.page !== 'current' || ui.playHub) return false;
  if (ui.currentKind === 'tournament' && ui.competitionContext) {
    return !matchOfContext(state.tournaments, ui.competitionContext);
  }
  if (ui.currentKind === 'golf' && currentGolfId) return !state.golfGames.some(game => game.id === currentGolfId);
  return Boolean(currentNightId || ui.nightMatchId) && !nightCanResume(nightById(currentNightId));
}

function layOver(snapshot: NavigationSnapshot): void {
  const { ui } = snapshot;
  const named = SCREEN_FIELDS.filter(field => Object.hasOwn(ui, field)).map(field => [field, ui[field]]);
  openAsBefore({ ...snapshot, ui: Object.fromEntries(named) });
  if (hasEnded(state)) {
    closePlay();
    openPlayHub();
  } else if (isUnplayed(state)) openNight(nightById(state.currentNightId)!);
}

interface ScreenEntry {
  key: string;
  snapshot: NavigationSnapshot;
}
const MOST_SCREENS = 64;
const m22PreviousScreens = rememberedList<ScreenEntry>();
let shown: ScreenEntry | null = null;
/** While an earlier screen is shown again, nothing is pushed. */
let restoring = false;

const entryNow = (): ScreenEntry => ({ key: vqNavKey(), snapshot: vqNavSnapshot() });

/** Counts the documents that this tab has shown. The browser's entries cannot be removed, so each names its own. */
let era = 0;

/** Off while the browser stands on the entry of another screen than the one shown. */
let mirrors = true;
onSetAside(() => {
  const own = { shown, era };
  [shown, era] = [null, 0];
  return () => {
    ({ shown, era } = own);
  };
});

/** A browser that refuses a history entry must not break a draw. */
function mirror(kind: 'pushState' | 'replaceState', snapshot: NavigationSnapshot): void {
  if (!mirrors) return;
  try {
    window.history[kind]({ vq: true, snap: snapshot, era }, '');
  } catch {
    // Back then has one step less.
  }
}

const isSame = (one: ScreenEntry, other: ScreenEntry | null) => JSON.stringify(one) === JSON.stringify(other);

/** Called after every draw. Another screen gets an entry of its own; what was chosen on this one goes into its entry. */
export function vqSyncBrowserHistory(): void {
  const now = entryNow();
  if (shown && !restoring && now.key !== shown.key) {
    m22PreviousScreens.push(shown);
    if (m22PreviousScreens.length > MOST_SCREENS) m22PreviousScreens.shift();
    mirror('pushState', now.snapshot);
  } else if (!isSame(now, shown)) {
    mirror('replaceState', now.snapshot);
  }
  shown = now;
}

declare module '../../core/operations' {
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

/** Shows a screen that lies behind the user, and so gets no entry of its own. */
function goBackTo(open: () => void): true {
  restoring = true;
  try {
    open();
    saveSoon();
    ops.renderApp();
  } finally {
    restoring = false;
  }
  window.scrollTo(0, 0);
  return true;
}

const passes = () => false;
/** Who may keep the user on a screen although the browser has already gone back. */
export const popGuards = { layer: passes, leaveMatch: passes };

/** Asks the guards. A screen that is kept is put back on top of the entry that the browser now stands on. */
function staysOnScreen(): boolean {
  mirrors = false;
  let stays = false;
  try {
    stays = Object.values(popGuards).some(keeps => keeps());
  } finally {
    mirrors = true;
  }
  if (stays) mirror('pushState', vqNavSnapshot());
  return stays;
}

function restorePopped(event: PopStateEvent): void {
  const popped: unknown = event.state;
  if (!isRecord(popped) || popped.vq !== true || !isRecord(popped.snap)) return;
  if (staysOnScreen()) return;
  const snapshot = popped.snap as unknown as NavigationSnapshot;
  goBackTo((popped.era ?? 0) === era ? () => layOver(snapshot) : backToHome);
  const place = m22PreviousScreens.findLastIndex(entry => entry.key === keyOf(snapshot));
  m22PreviousScreens.length = Math.max(0, place);
}

export function watchHistory(): void {
  era = Number(window.history.state?.era) || 0;
  window.addEventListener('popstate', restorePopped);
}

/** The document has been replaced: no way back leads into the one before. */
export function forgetScreens(): void {
  era += 1;
  m22PreviousScreens.length = 0;
  shown = null;
  vqSyncBrowserHistory();
}

/** Such a screen leads nowhere. */
const isGone = (snapshot: NavigationSnapshot): boolean => hasEnded(snapshot) || isUnplayed(snapshot);

backScreens.previous = () => {
  for (let entry = m22PreviousScreens.pop(); entry; entry = m22PreviousScreens.pop()) {
    if (entry.key !== vqNavKey() && !isGone(entry.snapshot)) {
      return goBackTo(() => layOver(entry.snapshot));
    }
  }
  return false;
};

/** Where a running match is left for when the application was started with it. */
function showOverview(): void {
  const night = activeNight();
  if (night?.mode === 'venue-board') closePlay({ page: 'home' });
  else if (night?.mode === 'tournament') leavePlay({ page: 'tournaments' });
  else if (!night || night.mode === 'casual' || activeGolf()) openPlayHub();
  else openNight(night);
}

backScreens.overview = () => {
  const inScorer = document.querySelector('#main .v25-scorer, #main .v44-golf-live') !== null;
  if (!inScorer && !state.ui.nightMatchId) return false;
  return goBackTo(showOverview);
};

backScreens.home = () => state.ui.page !== 'home' && goBackTo(backToHome);
