/*
 * Checks who is granted what on an event, and how calls travel to the provider. The first table
 * feeds pairs of event and principal to the capabilities function and compares the names of the
 * granted rights. The second test goes through the connection to the provider, which lives in the
 * module as shared state, so its steps depend on their order: the unconnected case has to come
 * before the adapter is set.
 */
import { expect, test } from 'vitest';
import { EventAccess } from './event-access';

const EVENT = { eventId: 'cup', creatorUserId: 'host', participantUserIds: ['ann'], status: 'open' };
/**
 * The end is given as a string one hour ahead, which shows that numeric text is accepted like a
 * number.
 */
const SESSION = { kind: 'event-session', eventId: 'cup', expiresAt: String(Date.now() + 3_600_000) };

// Each principal is set against the event's status: once it is completed, the owner loses canPlay
// but keeps canManage. The row without ids makes sure that two missing values do not count as a
// match.
test.each([
  ['the owner', EVENT, { kind: 'account', userId: 'host' }, 'canView canPlay canManage'],
  ['the owner afterwards', { ...EVENT, status: 'completed' }, { kind: 'account', userId: 'host' }, 'canView canManage'],
  ['a participant', EVENT, { kind: 'account', userId: 'ann' }, 'canView canPlay'],
  ['nobody, where nobody is the creator', { status: 'open' }, { kind: 'account' }, ''],
  ['a session', EVENT, SESSION, 'canView canPlay'],
  ['a session of another event', EVENT, { ...SESSION, eventId: 'other' }, ''],
  ['a revoked session', EVENT, { ...SESSION, revoked: true }, ''],
  ['an expired session', EVENT, { ...SESSION, expiresAt: Date.now() - 1 }, ''],
  ['a session without a number for its end', EVENT, { ...SESSION, expiresAt: 'soon' }, ''],
  ['missing records', null, null, ''],
])('what %s may do', (_who, event, principal, granted) => {
  // Keeps the names whose value is true, in the order in which the object lists them, so the
  // expected text must follow that order.
  const held = Object.entries(EventAccess.capabilities(event, principal)).filter(([, may]) => may);
  expect(held.map(([name]) => name).join(' ')).toBe(granted);
});

test('a reference is checked before the provider is looked for, and a payload is copied', async () => {
  for (const wrong of [{ type: 'league', eventId: 'cup' }, { type: 'tournament', eventId: ' ' }, null]) {
    // The error is thrown at once and not as a rejected promise, because the reference is checked
    // before the asynchronous call begins.
    expect(() => EventAccess.view(wrong)).toThrow('Invalid event reference');
  }
  await expect(EventAccess.lookup('code')).rejects.toMatchObject({ code: 'event_access_unavailable' });
  // This publish changes what it is given, so the payload would end up with the id "changed" if it
  // were handed over uncopied.
  EventAccess.use({ view: event => event, publish: given => Object.assign(given, { id: 'changed' }) });
  const [event, payload] = [{ type: 'tournament', eventId: ' cup' }, { id: 'cup' }];
  // The id keeps its leading space, as trimming serves only to detect a blank one; the empty
  // organization becomes null.
  expect(await EventAccess.view({ ...event, organizationId: '' })).toEqual({ ...event, organizationId: null });
  await EventAccess.publish(payload);
  expect(payload.id).toBe('cup');
  // The adapter has no myEvents, which fails just like having no adapter.
  await expect(EventAccess.myEvents()).rejects.toThrow('Event access is not connected.');
});
