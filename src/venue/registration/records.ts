/** What the service holds of links and requests, and what this device keeps beside it. */

import { clone } from '../../core/json';
import { remembered } from '../../core/memory';
import { store, storedRecord } from '../../core/storage';
import type { Id, IsoTime } from '../../data/records';
import { failure } from '../../sync/backend/failure';
import { registrationClient, sync } from '../client';

export interface LinkWish {
  kind: 'board_pair' | 'players';
  scopeType: 'board' | 'league' | 'tournament';
  /** A board's id, or the key of a signup. */
  scopeKey: string;
  label: string;
}

export interface RegistrationLink extends LinkWish {
  id: Id;
  status: string;
  expiresAt: IsoTime;
}

export interface PlayerRequest {
  id: Id;
  linkId: Id;
  status: string;
  displayName: string;
  organizationPlayerId?: Id | null;
}

export interface RegistrationData {
  links: RegistrationLink[];
  registrations: PlayerRequest[];
  boardCredentials: { boardId: Id; revokedAt?: IsoTime | null; expiresAt: IsoTime }[];
}

const noData = (): RegistrationData => ({ links: [], registrations: [], boardCredentials: [] });

const untouched = () => ({
  data: noData(),
  selectedLinkId: null as Id | null,
  /** By request: the saved player whom the host has chosen for it, or nothing for a new one. */
  choices: new Map<Id, string>(),
  pending: null as { scope: string; outcome: Promise<RegistrationData> } | null,
});

export const portal = remembered(() => ({ ...untouched(), tab: 'boards' }));

export const forgetRegistrations = (): void => void Object.assign(portal, untouched());

export const getData = (): RegistrationData => clone(portal.data);

export function accountScope(): string {
  const session = sync()?.sessionInfo?.();
  return JSON.stringify([session?.account?.id ?? null, session?.activeOrganization?.id ?? null]);
}

async function read(scope: string): Promise<RegistrationData> {
  const answer = await registrationClient().manage<Partial<RegistrationData>>();
  if (scope !== accountScope()) throw failure('Account changed. Reopen registration.', 'registration_scope_changed');
  portal.data = { ...noData(), ...answer };
  return portal.data;
}

/** Callers of one account share the read that is under way. */
export function m31Refresh(): Promise<RegistrationData> {
  const scope = accountScope();
  if (portal.pending?.scope === scope) return portal.pending.outcome;
  const outcome = read(scope).finally(() => {
    if (portal.pending?.outcome === outcome) portal.pending = null;
  });
  portal.pending = { scope, outcome };
  return outcome;
}

/** After a change: a read that left before it would show what was. */
export async function refreshAnew(): Promise<RegistrationData> {
  await portal.pending?.outcome.catch(() => {});
  return m31Refresh();
}

export async function refreshWithSharedData(): Promise<void> {
  await registrationClient().refresh();
  await refreshAnew();
}

/** The service tells a code once, to the device that asks for the link. It stays out of the document and its backups. */
const CODES_KEY = 'vq.m31.codes';
const storedCodes = () => storedRecord<Record<Id, string>>(CODES_KEY) ?? {};

export const storedCodeOf = (link: RegistrationLink): string | undefined => storedCodes()[link.id];

export const storeCode = (link: RegistrationLink, code: string): void =>
  store.setItem(CODES_KEY, JSON.stringify({ ...storedCodes(), [link.id]: code }));
