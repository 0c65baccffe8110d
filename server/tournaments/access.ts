/** Joining a hosted tournament by its code. */
import { closeStandingCode, linkOf, standingCode } from '../codes/links';
import { type Entrance, join } from '../codes/sessions';
import type { LeagueCall, PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { HostedEvent, Link } from '../store/records';
import { isRepeat } from '../store/revisions';
import { revokeSessions } from '../venue/devices';
import { eventOf } from './hosting';

/**
 * The name passes through String because the tournament is kept as the host's device sent it.
 */
export const summaryOf = ({ id, status, tournament }: HostedEvent) => ({
  eventId: id,
  name: String(tournament.name),
  status,
});

export function eventJoinCode(call: LeagueCall) {
  const event = eventOf(call);
  // A completed or cancelled event is refused before standingCode is asked, so its host gets no
  // code.
  if (event.status !== 'open') refuse('event_closed');
  return standingCode(call, 'event', event.id, summaryOf(event).name);
}

/** Ends the code and every session that came by it. The next code is another. */
export function revokeAccess(call: LeagueCall) {
  const { db, organizationId } = call;
  const eventId = eventOf(call).id;
  // The key joins the event id with the word access. A repeated request skips both steps, so a
  // code handed out since the first one stays open.
  if (!isRepeat(call, `${eventId} access`)) {
    closeStandingCode(call, 'event', eventId);
    revokeSessions(db, { organizationId, eventId });
  }
  return { revoked: true };
}

function invitation(call: PublicCall) {
  const link = linkOf(call, 'event');
  // The link's scopeKey is the event id that eventJoinCode passed on. The assertion relies on that
  // event still existing.
  return { link, event: call.db.events.find({ id: link.scopeKey })! };
}

/** Only a link can be closed. */
type EventEntrance = Entrance & Partial<Pick<Link, 'closed'>>;

function expectJoinable(entrance: EventEntrance, event: HostedEvent): void {
  // An entrance that carries no closed field passes the first test, and the event's status alone
  // decides.
  if (entrance.closed || event.status !== 'open') refuse('registration_closed');
}

export function lookUpEvent(call: PublicCall) {
  const { link, event } = invitation(call);
  expectJoinable(link, event);
  return { event: summaryOf(event) };
}

export function letIntoEvent(call: PublicCall, entrance: EventEntrance, event: HostedEvent) {
  const answer = join(call, 'event', entrance, () => {
    // Checked inside the callback, so a refusal comes before join is given an eventId to bind the
    // session to.
    expectJoinable(entrance, event);
    return { eventId: event.id };
  });
  return { ...answer, event: summaryOf(event) };
}

export function joinEvent(call: PublicCall) {
  const { link, event } = invitation(call);
  return letIntoEvent(call, link, event);
}
