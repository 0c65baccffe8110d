/** X01 takes its place among the games. */
import './controls';
import './family';
import './result';
import './screen';
import './setup/launch';
import './setup/step';
import './turns';

export { watchEnterKey } from './controls';
