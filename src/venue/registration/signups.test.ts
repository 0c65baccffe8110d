/*
 * Checks whom a signup request is linked to, with saved players of whom one is archived. Each case
 * fills the shared portal and asks twice: first names and the other requests decide, then the
 * host's own choice overrides them. The portal is emptied after each case, or that choice would
 * carry over.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { replaceState } from '../../data/document';
import { aDocument, aPlayer } from '../../testing/documents';
import { forgetRegistrations, type PlayerRequest, portal } from './records';
import { personOf } from './signups';

const scope = { scopeType: 'league', scopeKey: 'tonight' } as const;
/**
 * Without linkedTo a request is pending, and counts as a double only once portal.choices holds its
 * id.
 */
const request = (id: string, displayName: string, linkedTo?: string): PlayerRequest => ({
  id,
  linkId: 'link',
  displayName,
  status: linkedTo ? 'accepted' : 'pending',
  organizationPlayerId: linkedTo ?? null,
});

beforeEach(() => {
  const known = { realName: 'Robert', nickname: 'Bob', nameMode: 'nickname' } as const;
  const away = aPlayer('Eve', { active: false });
  replaceState(aDocument({ players: [aPlayer('Bob', known), aPlayer('Ann'), aPlayer('ann'), away] }));
  // A player without a shared id is no candidate, so even 'bob' would come out as new.
  vi.stubGlobal('VqM22Sync', { playerCanonicalId: (id: string) => `league-${id}` });
});
afterEach(() => {
  forgetRegistrations();
  vi.unstubAllGlobals();
});

it.each([
  ['a new name', 'Zoë', [], ''],
  ['the name of somebody who is archived', 'Eve', [], ''],
  ['the name that is shown', 'bob', [], 'league-Bob'],
  ['the name behind a nickname', 'Rob ert', [], 'league-Bob'],
  ['the name of two people', 'Ann', [], 'undecided'],
  ['the name of somebody who is in already', 'Robert', [request('first', 'Bob', 'league-Bob')], 'undecided'],
  ['a name whose person is being approved', 'Robert', [request('chosen', 'Bob')], 'undecided'],
  ['a name that has just come in', 'Zoë', [request('first', 'zoë', 'league-Zoë')], 'undecided'],
  ['a name that is being approved', 'Zoë', [request('chosen', 'zoë')], 'undecided'],
])('%s is linked to whom it means, or to nobody while that is open', (_case, name, others, person) => {
  const own = request('own', name);
  portal.data.links = [{ ...scope, id: 'link', kind: 'players', label: '', status: 'open', expiresAt: '' }];
  portal.data.registrations = [...others, own];
  // Matters where a request has the id 'chosen': 'Robert' finds league-Bob, which that request
  // also holds, hence undecided.
  portal.choices.set('chosen', 'league-Bob');
  expect(personOf(own, scope)).toBe(person);
  portal.choices.set('own', 'league-ann');
  expect(personOf(own, scope)).toBe('league-ann');
});
