/** A league night while it runs. */
import { styleSheet } from '../../core/styles';
import './module';
import css from './night.css?inline';
import './planning/groups-dialog';
import './planning/scoresheet-dialogs';
import './planning/team-stage';
import './settling';

styleSheet('vq-night-style', 'screens', css);
