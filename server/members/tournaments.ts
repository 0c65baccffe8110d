/** The hosted tournaments in which one of an account's players takes part. */
import type { Call } from '../http/call';
import { refuse } from '../http/refusal';
import type { HostedEvent } from '../store/records';
import { letIntoEvent, summaryOf } from '../tournaments/access';
import { liveView } from '../tournaments/view';

const ownEvents = ({ db, account }: Call, where: Partial<HostedEvent> = {}): HostedEvent[] =>
  db.players
    .all({ accountId: account.id, status: 'active' })
    .flatMap(({ id, organizationId }) =>
      db.events
        .all({ ...where, organizationId })
        .filter(event => event.roster.some(entry => entry.organizationPlayerId === id)),
    );

const ownEvent = (call: Call): HostedEvent =>
  ownEvents(call, { id: call.params.event })[0] ?? refuse('event_not_found');

export const listOwnTournaments = (call: Call) => ({ events: ownEvents(call).reverse().map(summaryOf) });

export const readOwnTournament = (call: Call) => liveView(call.db, ownEvent(call), false);

/** The scorer is the workspace that the device has prepared, which has an installation id of its own. */
export function enterTournament(call: Call) {
  const event = ownEvent(call);
  if (event.status !== 'open') refuse('event_closed');
  const entrance = { id: event.id, organizationId: event.organizationId, accountId: call.account.id };
  return letIntoEvent({ ...call, installationId: call.body.uuid('installationId') }, entrance, event);
}
