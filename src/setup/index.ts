export { watchSetupAddress } from './dialog';
