/** The browser's own Back closes what lies over the page, and goes through a setup step by step, as the Back key does. */
import { closeTopLayer } from '../../page/layers';
import { followsAddress } from '../../setup/dialog';
import { setupRoot } from '../../setup/leaving';
import { popGuards } from './history';

/** A setup that was opened by the address closes with it. */
const closesByAddress = () => setupRoot() !== null && followsAddress();

popGuards.layer = () => !closesByAddress() && closeTopLayer();
