/** Whose account the dialogs work with, a member's or the host's, and the way their requests take. */
import type { JsonRecord } from '../core/json';
import { path } from '../core/paths';
import { VqWebsiteSession } from './session';

interface HostAccount {
  organizationId: string;
  email: string | null;
}

/** What the page around the dialogs can do for them. With none of it they work for a member. */
export interface PlayerAccountConfiguration {
  host?(): HostAccount | null | undefined;
  /** Sends a request as the host. */
  request?(path: string, method?: string, body?: unknown): Promise<unknown>;
  installationId?(): string;
  /** True on a board or in a scoring session, where personal accounts stay closed. */
  blocked?(): boolean;
  activateNightSession?(reply: object): Promise<unknown>;
  refreshRoster?(organizationId: string): Promise<{ received: number }>;
  /** Told when a profile was linked or saved. */
  changed?(): void;
  countries?: readonly string[];
}

export interface LinkedPlayerProfile {
  organizationPlayerId: string;
  organizationId: string;
  organizationName: string;
  displayName: string;
  photoPath?: string | null;
  profile?: JsonRecord | null;
  revision: number;
}

const PLAYER_ROUTES = '/api/v1/player-account';

export let configuration: PlayerAccountConfiguration = {};

export function configure(next?: PlayerAccountConfiguration | null): void {
  configuration = next ?? {};
}

export const hostAccount = (): HostAccount | null => configuration.host?.() ?? null;

export const isBlocked = (): boolean => Boolean(configuration.blocked?.());

export function accountKey(): string {
  const host = hostAccount();
  if (host) return `host:${host.organizationId}:${host.email}`;
  const member = VqWebsiteSession.info();
  return member ? `member:${member.userId}:${member.email}` : '';
}

export function sessionInfo() {
  const info: { email?: string | null; userId?: string; organizationId?: string } | null =
    hostAccount() ?? VqWebsiteSession.info();
  if (!info) return null;
  const { email, userId, organizationId } = info;
  return Object.freeze({ email: email ?? '', ...(userId && { userId }), ...(organizationId && { organizationId }) });
}

async function askAsMember<Answer = JsonRecord>(route: string, method?: string, body?: unknown): Promise<Answer> {
  const { installationId } = configuration;
  const headers = installationId && { 'x-vq-installation-id': installationId() };
  return VqWebsiteSession.request('api', route, method, body, headers);
}

export async function askAsHost<Answer = JsonRecord>(route: string, method = 'GET', body?: unknown): Promise<Answer> {
  if (!configuration.request) throw new Error('Sign in as the host first.');
  return (await configuration.request(route, method, body)) as Answer;
}

/** Asks a player route, as the host where this device is one. */
export const ask = <Answer = JsonRecord>(tail: string, method?: string, body?: unknown): Promise<Answer> =>
  (hostAccount() ? askAsHost : askAsMember)<Answer>(PLAYER_ROUTES + tail, method, body);

export async function read(route: string): Promise<JsonRecord> {
  if (!`${route}/`.startsWith(`${PLAYER_ROUTES}/`)) throw new Error('Player route required.');
  return askAsMember(route);
}

/** `tail` is empty for the member's tournaments, else an event's id, alone or followed by `/join`. */
export function tournamentRequest<Answer = JsonRecord>(tail = '', method = 'GET', body?: unknown): Promise<Answer> {
  const [, eventId, action = ''] = /^(.*?)(\/join)?$/s.exec(tail)!;
  return askAsMember(`${PLAYER_ROUTES}/tournaments${tail && path`/${eventId}` + action}`, method, body);
}

let linked: { key: string; profiles: LinkedPlayerProfile[] } | null = null;

export function keepLinkedProfiles(profiles: LinkedPlayerProfile[] | null): void {
  linked = profiles && { key: accountKey(), profiles };
}

/** Knows only what My account last showed for the present account. */
export function linkInfo(identity?: { organizationPlayerId?: string | null; stableKey?: string | null } | null) {
  const id = identity?.organizationPlayerId || identity?.stableKey;
  const row = linked?.key === accountKey() && linked.profiles.find(profile => profile.organizationPlayerId === id);
  if (!row) return null;
  const { organizationPlayerId, organizationId } = row;
  return Object.freeze({ linked: true, isMine: true, organizationPlayerId, organizationId });
}
