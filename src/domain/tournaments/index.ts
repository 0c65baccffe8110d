import './finalize';
import './outcome';
import './view/view';
