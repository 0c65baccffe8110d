import './navigation/layer-back';
import './navigation/leave-guards';
import './render';
import './hubs/sessions';

export { startPlayerAccounts } from './player-accounts';
export { drawFirst, startShell } from './start';
export { startTheme } from './theme';
