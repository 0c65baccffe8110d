/** What every scorer has around its game. */
import './bull-decider';
import './corrections/previous-player';
import './cues';
import './match-end';
import './options';
import './turn';
