/** The music service that the shortcut opens until another is chosen. */
import type { SettingsState } from '../data/records';

export const UI6521_SPOTIFY_PACKAGE = 'com.spotify.music';
export const WEB_PLAYER_ADDRESS = 'https://open.spotify.com/';
export const DEFAULT_MUSIC_LABEL = 'Spotify';

interface MusicSettings {
  musicShortcutVisible: boolean;
  preferredMusicPackage: string;
  preferredMusicLabel: string;
}
declare module '../data/records' {
  interface SettingsState extends Partial<MusicSettings> {}
}

/** What is missing or empty becomes the default. */
export function ensureMusicChoice(settings: SettingsState): SettingsState & MusicSettings {
  if (typeof settings.musicShortcutVisible !== 'boolean') settings.musicShortcutVisible = true;
  settings.preferredMusicPackage ||= UI6521_SPOTIFY_PACKAGE;
  settings.preferredMusicLabel ||= DEFAULT_MUSIC_LABEL;
  return settings as SettingsState & MusicSettings;
}
