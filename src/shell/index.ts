import './gallery-tile';
import './layer-back';
import './leave-guards';
import './render';
import './sessions';

export { startPlayerAccounts } from './player-accounts';
export { drawFirst, startShell } from './start';
export { startTheme } from './theme';
