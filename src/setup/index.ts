import './wizard/reorder';
import './wizard/sides/controls';
import './wizard/steps';

export { watchSetupAddress } from './dialog';
