/** X01 takes its place among the games. */
import './controls';
import './family';
import './screens/result';
import './screens/screen';
import './setup/launch';
import './setup/step';
import './history/turns';

export { watchEnterKey } from './controls';
