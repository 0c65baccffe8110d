import './accent-block';
import './league-logo';
import './tournament-logo';
