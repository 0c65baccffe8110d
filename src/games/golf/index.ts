/** Darts Golf takes its place among the games. */
import './controls';
import './family';
import './screens';
import './setup/step';

export { renderGolfDetail, renderGolfGame } from './screens';
