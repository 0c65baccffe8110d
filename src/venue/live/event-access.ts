/** `Vq.EventAccess`: how a hosted event is referred to, who may do what with it, and the one way to its provider. */

import { clone, listOf } from '../../core/json';
import { Vq } from '../../core/root';
import type { Id } from '../../data/records';
import { failure } from '../../sync/backend/failure';
import { serviceNow } from '../../sync/backend/service-clock';

/**
 * The form that providers receive: organizationId is null when there is none, so they need not
 * tell undefined or an empty string apart.
 */
export interface EventReference {
  type: 'tournament' | 'league-night';
  eventId: Id;
  organizationId: Id | null;
}

interface Principal {
  kind?: string;
  userId?: Id;
  eventId?: Id;
  revoked?: boolean;
  /** In milliseconds since the epoch. */
  expiresAt?: number | string;
}

interface EventFacts {
  eventId?: Id;
  creatorUserId?: Id;
  participantUserIds?: Id[];
  status?: string;
}

/**
 * An adapter may supply a part of these; an operation it lacks fails when it is called, not when
 * the adapter is set.
 */
interface Provider {
  lookup(code: string): unknown;
  join(code: string, label?: string): unknown;
  view(event: EventReference): unknown;
  myEvents(): unknown;
  publish(payload: { id: Id }): unknown;
  createJoinAccess(event: EventReference): unknown;
  reveal(event: EventReference, revision: number): unknown;
}

function reference(value: unknown): Readonly<EventReference> {
  // Object turns null and undefined into an empty object, so such input reaches the check below
  // and gets its message, not a destructuring error.
  const { type, eventId, organizationId } = Object(value);
  if (!['tournament', 'league-night'].includes(type) || typeof eventId !== 'string' || !eventId.trim()) {
    throw new Error('Invalid event reference');
  }
  // A new frozen object with three fields: anything else on the input is dropped, and the caller's
  // object is not shared with the provider.
  return Object.freeze({ type, eventId, organizationId: organizationId || null });
}

/**
 * Works from the records given and asks no provider. Missing records grant nothing.
 */
function capabilities(event?: EventFacts | null, principal?: Principal | null) {
  const { kind, userId, eventId, revoked, expiresAt } = principal ?? {};
  // The user id must be present, or an account without one would own an event without a creator,
  // undefined being equal to undefined.
  const account = kind === 'account' && Boolean(userId);
  const owner = account && userId === event?.creatorUserId;
  const participant = account && listOf(event?.participantUserIds).includes(userId);
  const ofEvent = kind === 'event-session' && Boolean(eventId) && eventId === event?.eventId;
  // An end that is missing or not numeric becomes NaN, and any comparison with NaN is false, so
  // the session is refused. The service's time is used, not the device's own clock. Expiry and
  // revocation concern sessions, not accounts.
  const canView = owner || participant || (ofEvent && !revoked && Number(expiresAt) > serviceNow());
  // Playing needs an open event, while viewing and managing do not depend on its status. A session
  // can view and play but not manage.
  return Object.freeze({ canView, canPlay: canView && event?.status === 'open', canManage: owner });
}

/**
 * One provider for the whole module, null until use is called.
 */
let provider: Partial<Provider> | null = null;

/**
 * Every operation passes through here. Being async, it turns a missing operation, and an error
 * thrown by the provider, into a rejected promise.
 */
async function forward<Name extends keyof Provider>(name: Name, ...given: Parameters<Provider[Name]>) {
  const operation = provider?.[name];
  if (typeof operation !== 'function') throw failure('Event access is not connected.', 'event_access_unavailable');
  // The provider is passed as this, so an adapter may be an instance whose methods use their own
  // fields.
  return Reflect.apply(operation, provider, given) as unknown;
}

export const EventAccess = Object.freeze({
  contractVersion: 1,
  reference,
  capabilities,
  // Replaces the former adapter entirely, without merging; null disconnects it, and available then
  // returns false.
  use(adapter: Partial<Provider> | null): void {
    provider = adapter;
  },
  available: () => Boolean(provider),
  lookup: (code: string) => forward('lookup', code),
  join: (code: string, label?: string) => forward('join', code, label),
  view: (event: unknown) => forward('view', reference(event)),
  myEvents: () => forward('myEvents'),
  // The copy keeps the provider from changing the caller's payload. Since the function is async, a
  // failure while copying also arrives as a rejection.
  publish: async (payload: { id: Id }) => forward('publish', clone(payload)),
  createJoinAccess: (event: unknown) => forward('createJoinAccess', reference(event)),
  reveal: (event: unknown, revision: number) => forward('reveal', reference(event), revision),
});
Vq.EventAccess = EventAccess;
