import './bridge';
import './music-shortcut';

export { startUpdateCheck } from './updates';
