/** Leagues and their hub. */
import { styleSheet } from '../../core/styles';
import './controls';
import './league-dialogs';
import css from './leagues.css?inline';

styleSheet('vq-leagues-style', 'screens', css);
