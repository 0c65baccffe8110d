/*
 * Loads the roster's dialogs and controls for what they register on import, and installs its three
 * style sheets as one.
 */
import { styleSheet } from '../core/styles';
import formsCss from './forms/forms.css?inline';
import listCss from './list/list.css?inline';
import profileCss from './profile/profile.css?inline';
import './forms/team-guest';
import './forms/pasted-names';
import './list/controls';
import './list/remove-selected';
import './profile/controls';

styleSheet('p2-v62-styles', 'screens', [listCss, formsCss, profileCss].join('\n'));
