/** `VqEventTournament`: a standalone tournament on the service, followed and scored from other devices. */
import { livePlaces } from '../../competition/tournament/live-places';
import { openingSteps } from '../../competition/tournament-play/opening';
import { messageOf } from '../../core/errors';
import { styleSheet } from '../../core/styles';
import { venuePlaces } from '../../domain/nights/shared-night';
import { v35TournamentById } from '../../domain/tournaments/records';
import { telling } from '../actions';
import { client, playerTournaments, sync } from '../client';
import { tournamentPanel } from '../panels/panel';
import { actsAsHost } from '../record';
import { EventAccess } from './event-access';
import {
  hostedBlock,
  hostedGate,
  hostTask,
  joinAccessOf,
  liveElsewhere,
  readEvent,
  resultsByHand,
  showsHostView,
  viewFromAfar,
  vq65HostedEvents,
  vq65HostView,
} from './hosting/hosting';
import { startPublisher } from './hosting/meeting';
import { vq65Publish } from './hosting/publishing';
import {
  enterJoinedEvent,
  lookUpEvent,
  resumeAsScorer,
  resumeAsViewer,
  vq65Join,
  vq65JoinDialog,
  vq65MyEvents,
} from './joining';
import css from './live.css?inline';

styleSheet('vq-live-tournament-style', 'screens', css);

/**
 * The resume offered here is the scorer's; a mere viewer comes back through resumeJoined in
 * livePlaces.
 */
export const VqEventTournament = {
  resume: resumeAsScorer,
  join: vq65Join,
  openJoin: vq65JoinDialog,
  myEvents: vq65MyEvents,
  hostView: vq65HostView,
};

/**
 * For the type checker only: it merges one key into the interface and puts no object in place at
 * run time.
 */
declare module '../../core/neighbours' {
  interface Neighbours {
    VqEventTournament: typeof VqEventTournament;
  }
}

// The shared object is filled in place, so whoever has imported livePlaces reaches these functions
// without importing this folder. With satisfies, a misspelt key fails when compiling.
Object.assign(livePlaces, {
  join: vq65JoinDialog,
  hosted: () => void telling(vq65HostedEvents, messageOf),
  mine: () => void vq65MyEvents(),
  resumeJoined: resumeAsViewer,
  elsewhere: liveElsewhere,
  sharedPanel: tournamentPanel,
  hostedBlock,
  hostTask,
  resultsByHand,
  showsInsteadOfAbandon: showsHostView,
} satisfies typeof livePlaces);
openingSteps.hostedGate = hostedGate;
// A scorer's device goes back to its event whatever id was passed. Otherwise an id is needed, the
// tournament must not be held here, and the device must act as host; in the remaining cases
// nothing happens.
venuePlaces.showLiveEvent = tournamentId => {
  if (sync()?.isEventPlayer?.()) resumeAsScorer();
  else if (tournamentId && !v35TournamentById(tournamentId) && actsAsHost())
    void telling(() => viewFromAfar(tournamentId));
};

EventAccess.use({
  lookup: lookUpEvent,
  join: vq65Join,
  // Just the id is taken from the caller: what goes out is the record as stored now.
  publish: ({ id }) => vq65Publish(v35TournamentById(id)),
  // This readEvent is the one from hosting, which takes an event id, not its namesake in joining.
  view: ({ eventId }) => readEvent(eventId),
  myEvents: () => playerTournaments(),
  createJoinAccess: ({ eventId }) => joinAccessOf(eventId),
  reveal: ({ eventId }, expectedRevision) =>
    client().tournamentRequest(`${eventId}/reveal`, 'POST', { expectedRevision }),
});

export function startLiveTournaments(): void {
  startPublisher();
  enterJoinedEvent();
}
