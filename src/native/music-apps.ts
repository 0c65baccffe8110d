/** Which music app the shortcut opens. It only launches one: no sign-in, no playback control. */

import { isRecord, listOf } from '../core/json';
import { onSetAside } from '../core/memory';
import { neighbour } from '../core/neighbours';
import { state } from '../data/document';
import {
  DEFAULT_MUSIC_LABEL,
  ensureMusicChoice,
  UI6521_SPOTIFY_PACKAGE,
  WEB_PLAYER_ADDRESS,
} from '../domain/default-music';
import { toast } from '../page/toast';

declare module '../core/neighbours' {
  interface NativeBridge {
    listMusicApps?(): unknown;
    openMusicApp?(packageName: string): unknown;
  }
}

export interface MusicApp {
  packageName: string;
  label: string;
}

export interface MusicChoice extends MusicApp {
  native: boolean;
  available: true;
  /** The preferred app is not installed, and this one stands in. */
  fallback: boolean;
  /** The native side lists no app. */
  browserFallback: boolean;
}

export const ui6521EnsureMusicSettings = () => ensureMusicChoice(state.settings);

function appOf(entry: unknown): MusicApp {
  const app = isRecord(entry) ? entry : { packageName: typeof entry === 'string' ? entry : '' };
  const packageName = String(app.packageName || app.package || app.id || '').trim();
  const usual = packageName === UI6521_SPOTIFY_PACKAGE ? DEFAULT_MUSIC_LABEL : packageName;
  return { packageName, label: String(app.label || app.name || app.appName || usual).trim() || packageName };
}

/** The native side may answer a list, a record that holds one, or either as JSON text. Anything else is no app. */
export function ui6521NormalizeMusicApps(raw: unknown): MusicApp[] {
  try {
    const answer: unknown = typeof raw === 'string' ? JSON.parse(raw) : raw;
    const apps = listOf(isRecord(answer) ? answer.apps || answer.musicApps || answer.items : answer).map(appOf);
    const isFirst = (app: MusicApp) => app === apps.find(other => other.packageName === app.packageName);
    return apps.filter(app => app.packageName && isFirst(app));
  } catch {
    return [];
  }
}

/** What the native side said last. A scorer is drawn at every dart, and does not ask it again. */
export let listedApps: MusicApp[] = [];
onSetAside(() => {
  const own = listedApps;
  listedApps = [];
  return () => {
    listedApps = own;
  };
});

export function ui6521InstalledMusicApps(): MusicApp[] {
  try {
    listedApps = ui6521NormalizeMusicApps(neighbour('VqNative')?.listMusicApps?.());
  } catch {
    listedApps = [];
  }
  return listedApps;
}

export function ui6521MusicChoice(apps: MusicApp[] = ui6521InstalledMusicApps()): MusicChoice {
  const { preferredMusicPackage, preferredMusicLabel } = ui6521EnsureMusicSettings();
  const installed = (name: string) => apps.find(app => app.packageName === name);
  const preferred = installed(preferredMusicPackage);
  const app = preferred ?? installed(UI6521_SPOTIFY_PACKAGE) ?? apps[0];
  return {
    ...(app ?? { packageName: preferredMusicPackage, label: String(preferredMusicLabel) }),
    native: app !== undefined,
    available: true,
    fallback: app !== preferred,
    browserFallback: app === undefined,
  };
}

function openedNatively(packageName: string): boolean {
  const bridge = neighbour('VqNative');
  if (!bridge?.openMusicApp) return false;
  try {
    bridge.openMusicApp(packageName);
    return true;
  } catch {
    return false;
  }
}

/** True when something was launched. */
export function ui6521OpenMusic(): boolean {
  const { packageName } = ui6521MusicChoice();
  if (openedNatively(packageName)) return true;
  if (packageName !== UI6521_SPOTIFY_PACKAGE) {
    toast('Music app is unavailable on this device', 'bust');
    return false;
  }
  window.open(WEB_PLAYER_ADDRESS, '_blank', 'noopener');
  return true;
}
