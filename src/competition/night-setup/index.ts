/** The setup of a night for one league. */
import { styleSheet } from '../../core/styles';
import './controls';
import css from './night-setup.css?inline';

styleSheet('vq-night-setup-style', 'screens', css);
