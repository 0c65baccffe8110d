/*
 * Signs in with plain fetch calls from inside the page and reads the league's data back, so the
 * relative paths are resolved against the address that served the page. The player and the second
 * league are put in place first, through the `league` fixture.
 */
import { randomUUID } from 'node:crypto';
import { expect } from '@playwright/test';
import { test } from '../support/league';

test('the page reaches the service at its own address, with an account made by the command', async ({
  page,
  league,
}) => {
  await league.ask('PUT', `sync/players/${randomUUID()}`, { displayName: 'Ann' });
  league.addLeague('Second League');
  await page.goto('/');
  const seen = await page.evaluate(
    async ([email, password, organizationId]) => {
      const body = JSON.stringify({ email, password });
      const session = await (await fetch('/auth/v1/token?grant_type=password', { method: 'POST', body })).json();
      const headers = { Authorization: `Bearer ${session.access_token}` };
      const read = async (path: string) => (await fetch(`/functions/v1/re-dev-ire/api/v1/${path}`, { headers })).json();
      // The two answers are spread into one object, which works because one is read for its
      // organizations and the other for its players.
      return { ...(await read('me/organizations')), ...(await read(`organizations/${organizationId}/sync/players`)) };
    },
    [league.email, league.password, league.organizationId],
  );
  expect(seen).toMatchObject({
    organizations: [{ name: league.name }, { name: 'Second League' }],
    players: [{ displayName: 'Ann' }],
  });
});
