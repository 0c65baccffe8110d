/** A hosted tournament as its host, its scorers and its viewers are shown it. */
import type { TournamentRecord } from '../../src/data/records';
import { TournamentView } from '../../src/domain/tournaments/view/view';
import type { Call } from '../http/call';
import { submissionView } from '../results/review';
import type { Db } from '../store/database';
import type { HostedEvent, Match } from '../store/records';
import { expectNotRevoked } from '../venue/availability';
import { isOnline } from '../venue/devices';
import { eventKeyOf, type matchViews, viewsOfOneEvent } from '../venue/matches';
import { isDrawn } from './draw';

export const matchesOfEvent = (db: Db, event: HostedEvent): Match[] =>
  db.matches.all({ organizationId: event.organizationId, eventKey: eventKeyOf(event), published: true });

export function eventView(event: HostedEvent, liveMatches: ReturnType<typeof matchViews> = []) {
  const { id, organizationId, status, revision, updatedAt, roster, revealed } = event;
  const shown = TournamentView.publicSnapshot({ ...event.tournament, status } as TournamentRecord, roster, revealed);
  const stats = TournamentView.withProgress(shown.stats, liveMatches, roster);
  return { eventId: id, organizationId, revision, updatedAt, ...shown, stats };
}

/** Players may have been renamed since the host's device told of them. */
const withCurrentNames = (db: Db, event: HostedEvent): HostedEvent => ({
  ...event,
  roster: event.roster.map(entry => ({
    ...entry,
    displayName: db.players.find({ id: entry.organizationPlayerId })!.displayName,
  })),
});

/** Its next matches come from the device that runs the tournament. */
const isHostConnected = (db: Db, { authorId }: HostedEvent): boolean =>
  isOnline(db.devices.find({ id: authorId ?? '' }));

/** By its revision the host's devices know whether what they have is what the league has. */
export const listedEvent = (db: Db, event: HostedEvent) => ({
  eventId: event.id,
  localId: event.localId,
  name: event.tournament.name,
  status: event.status,
  revision: event.revision,
  hostConnected: isHostConnected(db, event),
});

/** Matches would give the draw away too. */
export function liveView(db: Db, event: HostedEvent, canManage: boolean) {
  const matches = viewsOfOneEvent(db, isDrawn(event) ? matchesOfEvent(db, event) : []);
  const waiting = ({ id }: { id: string }) => db.submissions.all({ matchId: id, approvalState: 'awaiting_approval' });
  return {
    event: eventView(withCurrentNames(db, event), matches),
    matches,
    permissions: { canView: true, canPlay: event.status === 'open', canManage },
    hostConnected: isHostConnected(db, event),
    submissions: canManage ? matches.flatMap(waiting).map(submissionView) : [],
  };
}

export function scorersView({ db, session }: Call) {
  expectNotRevoked(session);
  return liveView(db, db.events.find({ id: session!.eventId! })!, false);
}
