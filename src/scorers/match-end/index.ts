/** How a match ends, and what can be done about it afterwards. */
import './deletion';
import './home';
import './leave';
import './protection';
import './replay-leg';
import './screen';
