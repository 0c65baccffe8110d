import './flow/options';

export { watchSetupAddress } from './dialog';
