/** The form of a new night, and the editor of a stage. */
import { styleSheet } from '../../core/styles';
import './controls';
import './editor';
import css from './night-form.css?inline';

styleSheet('vq-night-form-style', 'screens', css);
