/** The browser's own Back goes through an open setup step by step, as the Back key does. */
import { backLayers } from '../page/layers';
import { followsAddress } from '../setup/dialog';
import { keepScreen, popGuards } from './history';

popGuards.setup = () => {
  const stays = !followsAddress() && backLayers.setup();
  if (stays) keepScreen();
  return stays;
};
