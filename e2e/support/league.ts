/** `test` with a `league`: a host's account and an organisation of the walk's own, on the running service. */
import { execFileSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { expect } from '@playwright/test';
import { DATA_DIR } from '../../playwright.config';
import { test as base } from './collector';

export interface League {
  email: string;
  password: string;
  name: string;
  organizationId: string;
  /** Asks the service as the host, from a device of its own. `path` follows the organisation's address. */
  ask<Answer>(method: string, path: string, body?: object): Promise<Answer>;
  /** Makes the account the host of one more organisation. */
  addLeague(name: string): void;
}

const API = '/functions/v1/re-dev-ire/api/v1';

/** As a person does it. An empty password keeps the old one. */
function runAccountCommand(email: string, name: string, password: string): void {
  const env = { ...process.env, DATA_DIR };
  execFileSync(process.execPath, ['.cache/service/account.js', email, name], { env, input: `${password}\n` });
}

export const test = base.extend<{ league: League }>({
  league: async ({ request }, use) => {
    const [email, password, name] = [`host-${randomUUID().slice(0, 8)}@example.com`, randomUUID(), 'Test League'];
    const headers: Record<string, string> = { 'X-Vq-Installation-Id': randomUUID() };
    const send = async (method: string, address: string, data?: object) => {
      const response = await request.fetch(address, { method, headers, data });
      expect(response.ok(), await response.text()).toBe(true);
      return response.json();
    };
    runAccountCommand(email, name, password);
    const { access_token } = await send('POST', '/auth/v1/token?grant_type=password', { email, password });
    headers.Authorization = `Bearer ${access_token}`;
    const organizationId: string = (await send('GET', `${API}/me/organizations`)).organizations[0].id;
    await use({
      email,
      password,
      name,
      organizationId,
      ask: (method, path, body) => send(method, `${API}/organizations/${organizationId}/${path}`, body),
      addLeague: other => runAccountCommand(email, other, ''),
    });
  },
});
