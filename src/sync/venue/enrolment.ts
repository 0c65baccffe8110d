/** A board or a phone needs no account: it makes a credential of its own, and the service ties it to a host's code. */
import { nowISO } from '../../core/clock';
import { storedRecord } from '../../core/storage';
import type { Enrolment } from '../backend/answers';
import { type AuthSession, endIdentity, writeSession } from '../backend/session';
import { client, repaint, schedule } from '../memory';
import { unsentRows } from '../queue/rows';
import { saveSide } from '../side';

/** Is there once a phone has opened the scorer of its match. */
export const OPENED_KEY = 'vq.match-phone.opened';

export function newCredential(): string {
  if (!globalThis.crypto?.getRandomValues) throw new Error('Secure registration is unavailable on this browser.');
  return [...crypto.getRandomValues(new Uint8Array(32))].map(byte => byte.toString(16).padStart(2, '0')).join('');
}

/** Stored before its request, so that a second try after a lost answer brings the same credential. */
export interface PendingEnrolment {
  code: string;
  credential: string;
  deviceLabel?: string;
}

export const pendingEnrolment = (key: string) => storedRecord<PendingEnrolment>(key);

const BEARER_PREFIXES = {
  registered_board: 'vqboard_',
  night_player: 'vqnight_',
  pickup_player: 'vqpickup_',
  event_player: 'vqevent_',
};

/** From here on the device is somebody else. */
export function enrol(
  kind: keyof typeof BEARER_PREFIXES,
  credential: string,
  answer: Enrolment,
  more: Partial<AuthSession>,
) {
  const { account, organization, device, expiresAt } = answer;
  endIdentity();
  writeSession({
    kind,
    access_token: BEARER_PREFIXES[kind] + credential,
    expires_at: Math.floor(Date.parse(expiresAt) / 1000),
    account,
    organizations: [organization],
    activeOrganization: organization,
    ...more,
    cachedAt: nowISO(),
  });
  const bindings = { boundAccountId: account.id, boundOrganizationId: organization.id };
  Object.assign(client.side, { device, ...bindings, lastError: null, venueCheckedAt: null });
  // What the service has refused to take from whom it did not know goes at once.
  for (const row of unsentRows()) row.nextAttemptAt = 0;
  saveSide();
}

export const isWholeEnrolment = (answer: Partial<Enrolment> | undefined): boolean =>
  Boolean(answer?.organization?.id && answer.account?.id && answer.device?.id && Date.parse(answer.expiresAt ?? ''));

export function beginWork(): void {
  repaint();
  schedule(100);
}
