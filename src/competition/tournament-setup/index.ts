/** Creating a tournament, and editing what it is called. */
import { styleSheet } from '../../core/styles';
import './controls';
import './edit-dialog';
import css from './wizard.css?inline';

styleSheet('vq-tournament-wizard-style', 'screens', css);
