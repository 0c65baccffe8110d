/** The practice and party games take their place among the games. */
import './controls';
import './family';
import './half-it/builder';
import './killer/number-panel';
import './screen/result';
import './screen/scorer';
import './setup/half-it-launch';
import './setup/wizard-games';
import './total-darts';
