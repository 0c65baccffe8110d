/**
 * What the Back key closes, topmost first. A room whose layer can lie over the page fills its place; the first that
 * answers true has handled the key.
 */
type Layer = () => boolean;
const closed: Layer = () => false;

export const backLayers: Record<
  | 'playConfirmation'
  | 'localAdmin'
  | 'registration'
  | 'syncPanels'
  | 'subModal'
  | 'modal'
  | 'setup'
  | 'leagueNightStep'
  | 'matchTools'
  | 'previousScreen'
  | 'overview'
  | 'home',
  Layer
> = {
  playConfirmation: closed,
  localAdmin: closed,
  registration: closed,
  syncPanels: closed,
  subModal: closed,
  modal: closed,
  setup: closed,
  leagueNightStep: closed,
  matchTools: closed,
  previousScreen: closed,
  overview: closed,
  home: closed,
};

/** True when the page handled the key; the native side then does nothing. */
export const vqHandleNativeBack = (): boolean => Object.values(backLayers).some(close => close());
