/**
 * What the Back key closes, topmost first, and where it leads when nothing is open. A room whose layer can lie over the
 * page fills its place; the first that answers true has handled the key.
 */
import { holdsBack } from './held-input';

type Layer = () => boolean;
const closed: Layer = () => false;

export const backLayers: Record<
  | 'recovery'
  | 'playerAccount'
  | 'playConfirmation'
  | 'localAdmin'
  | 'registration'
  | 'syncPanels'
  | 'subModal'
  | 'unfinishedJoin'
  | 'modal'
  | 'setup'
  | 'gameStep'
  | 'leagueNightStep'
  | 'nightFormStep'
  | 'tournamentStep'
  | 'matchTools',
  Layer
> = {
  recovery: closed,
  playerAccount: closed,
  playConfirmation: closed,
  localAdmin: closed,
  registration: closed,
  syncPanels: closed,
  subModal: closed,
  unfinishedJoin: closed,
  modal: closed,
  setup: closed,
  gameStep: closed,
  leagueNightStep: closed,
  nightFormStep: closed,
  tournamentStep: closed,
  matchTools: closed,
};

export const backScreens: Record<'previous' | 'overview' | 'home', Layer> = {
  previous: closed,
  overview: closed,
  home: closed,
};

const firstOf = (layers: Record<string, Layer>) => Object.values(layers).some(handles => handles());

export const closeTopLayer = (): boolean => firstOf(backLayers);

/** True when the page handled the key; the native side then does nothing. */
export const vqHandleNativeBack = (): boolean =>
  holdsBack(vqHandleNativeBack) || closeTopLayer() || firstOf(backScreens);
