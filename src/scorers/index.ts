/** What every scorer has around its game. */
import './bull-decider';
import './corrections/previous-player';
import './cues';
import './options';
import './turn';
