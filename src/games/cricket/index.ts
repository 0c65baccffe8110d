/** Cricket, Tactics and Mickey Mouse take their place among the games. */
import './controls';
import './family';
import './screens/screen';
import './setup/launch';
import './setup/step';
