/** What a host may replace or plug in. Nothing here is needed to play. */
import './modernization';
import './player-accounts';
import './player-identity';
import './state-export';
