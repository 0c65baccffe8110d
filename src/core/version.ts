/** The installed version, as it is shown and as it is told to the backend. */
export const APP_VERSION = '7.0.120';
