/** What the native side knows the device's own records by. */
import { showActiveCard, tabletFit } from '../device/device';
import { placeChip } from '../sync/screens/chip';

export const deviceRuntimes = {
  VqModernAndroid: {
    version: 'V6.5.33',
    source: 'M1.7',
    stateVersion: 11,
    playerLimit: null,
    refresh() {
      placeChip();
      showActiveCard();
    },
  },
  VqTabletFit: tabletFit,
};
