/** What this device does at the venue. */
import { styleSheet } from '../core/styles';
import './night-view';
import './practice-night';
import css from './venue.css?inline';

styleSheet('vq-venue-style', 'screens', css);
