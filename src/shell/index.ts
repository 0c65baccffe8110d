import './layer-back';
import './leave-guards';
import './render';
import './sessions';

export { drawFirst, startShell } from './start';
export { startTheme } from './theme';
