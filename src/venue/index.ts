/** A night on several devices: what each of them shows and does at the venue. */
import { styleSheet } from '../core/styles';
import { state } from '../data/document';
import { registerDevices } from './devices';
import dialogs from './dialogs.css?inline';
import { openHostLeague } from './nights/host-league';
import './nights/manage';
import './nights/removal';
import { resumeShare } from './nights/sharing';
import './panels/dashboard';
import cards from './panels/panels.css?inline';
import './play/claims';
import { completeAttempts } from './play/confirmation';
import './play/discard';
import { offerJoin } from './play/joining';
import './play/pull-refresh';
import './play/routing';
import { m22RequestRemotePaint } from './repaint';
import './results/manual';

// The sheets are handed over while the module loads, so this has happened before startVenue can be
// called.
styleSheet('vq-venue-cards', 'screens', cards);
styleSheet('vq-venue-dialogs', 'screens', dialogs);

/**
 * Attempts are completed on the document's state first, then the devices are registered. Both
 * listeners are in place before a join is offered.
 */
export function startVenue(): void {
  completeAttempts(state);
  registerDevices();
  // The league opens only where resumeShare returns something falsy, so a share that is taken up
  // again is not covered by it.
  window.addEventListener('vq:host-ready', () => resumeShare() || openHostLeague());
  // Words such as Online are worked out at the moment of painting, so a change of connection needs
  // a new paint to show.
  for (const change of ['online', 'offline']) window.addEventListener(change, m22RequestRemotePaint);
  offerJoin();
}
