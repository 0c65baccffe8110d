/** The music service that the shortcut opens until another is chosen. */
export const UI6521_SPOTIFY_PACKAGE = 'com.spotify.music';
export const WEB_PLAYER_ADDRESS = 'https://open.spotify.com/';
export const DEFAULT_MUSIC_LABEL = 'Spotify';
