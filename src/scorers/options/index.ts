/** The drawer that every scorer's OPTIONS button opens. */
import './drawer';
import './order-editor';
import './rules';
