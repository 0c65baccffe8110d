/** What every scorer has around its game. */
import './corrections/previous-player';
import './cues';
import './match-end';
import './options';
