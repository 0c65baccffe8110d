/** How a match ends, and what can be done about it afterwards. */
import './leaving/deletion';
import './leaving/home';
import './leaving/leave';
import './again/protection';
import './again/replay-leg';
import './again/restart';
import './screen';
