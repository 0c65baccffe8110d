/** How a match ends, and what can be done about it afterwards. */
import './home';
import './leave';
import './protection';
import './replay-leg';
import './screen';
