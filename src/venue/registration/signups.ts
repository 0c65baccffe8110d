/** A signup is all the links of one scope, with their requests; its draft ties it to the event that is made of it. */
import { nowISO } from '../../core/clock';
import { state } from '../../data/document';
import type { Id, IsoTime, NightRecord, TournamentRecord } from '../../data/records';
import { save } from '../../data/save';
import { serviceNow } from '../../sync/backend/service-clock';
import { sync } from '../client';
import { m22Ensure } from '../record';
import { type LinkWish, type PlayerRequest, portal, type RegistrationLink } from './records';

interface SignupDraft {
  type: 'league' | 'tournament';
  label: string;
  leagueId?: Id;
  createdAt: IsoTime;
  boundEventId?: Id;
}

declare module '../record' {
  interface VenueRecord {
    registrationDrafts?: Record<string, SignupDraft>;
  }
}
declare module '../../data/records' {
  interface NightRecord {
    registrationScopeKey?: string | null;
  }
  interface TournamentRecord {
    registrationScopeKey?: string | null;
  }
  interface UiState {
    /** Set while the tournament form is open for a signup. */
    m31TournamentScope?: string;
  }
}

type Scope = Pick<LinkWish, 'scopeType' | 'scopeKey'>;

export const linksOf = ({ scopeType, scopeKey }: Scope): RegistrationLink[] =>
  portal.data.links.filter(
    link => link.kind === 'players' && link.scopeType === scopeType && link.scopeKey === scopeKey,
  );

/** The first link of each scope stands for it. */
export const signups = (): RegistrationLink[] => portal.data.links.filter(link => linksOf(link)[0] === link);

export const selectedSignup = (): RegistrationLink | undefined =>
  signups().find(link => link.id === portal.selectedLinkId) ?? signups()[0];

export const takesRequests = ({ status, expiresAt }: RegistrationLink): boolean =>
  status === 'open' && Date.parse(expiresAt) > serviceNow();

export function requestsOf(scope: Scope, status: 'pending' | 'accepted'): PlayerRequest[] {
  const ids = linksOf(scope).map(link => link.id);
  return portal.data.registrations.filter(request => request.status === status && ids.includes(request.linkId));
}

export interface Candidate {
  sharedId: Id;
  /** The one that is shown, and then the others. */
  names: string[];
}

/** The saved players to whom a request can be linked. */
export const candidates = (): Candidate[] =>
  state.players.flatMap(({ id, active, displayName, realName, nickname }) => {
    const sharedId = active && sync()?.playerCanonicalId?.(id);
    return sharedId ? [{ sharedId, names: [displayName, realName, nickname].filter(Boolean) }] : [];
  });

export const plain = (name: string) => name.replace(/\s/g, '').toLocaleLowerCase();
export const isSameName = (one: string, other: string) => plain(one) === plain(other);

/** The name by which somebody who signs up so is known already. */
export const knownName = ({ names }: Candidate, { displayName }: PlayerRequest): string | undefined =>
  names.find(name => isSameName(name, displayName));

export const isInAlready = (scope: Scope, sharedId: Id): boolean =>
  requestsOf(scope, 'accepted').some(request => request.organizationPlayerId === sharedId);

export const NEW_PLAYER = '';
/** Several people may be meant, or somebody who is in already. */
export const UNDECIDED = 'undecided';
export const WHO_IS_IT = 'Choose a person (same names), or create new';

/** The other requests that have been approved, or are about to be, as this person or under the same name. */
export function doublesOf({ id, displayName }: PlayerRequest, person: Id, scope: Scope): PlayerRequest[] {
  const chosen = requestsOf(scope, 'pending').filter(other => portal.choices.has(other.id));
  const personGiven = (other: PlayerRequest) => other.organizationPlayerId ?? portal.choices.get(other.id);
  return [...requestsOf(scope, 'accepted'), ...chosen].filter(
    other =>
      other.id !== id &&
      (isSameName(other.displayName, displayName) || (person !== NEW_PLAYER && personGiven(other) === person)),
  );
}

/** Whom a request is linked to: as the host has chosen, or else as its name tells. */
export function personOf(request: PlayerRequest, scope: Scope): Id | typeof NEW_PLAYER | typeof UNDECIDED {
  const chosen = portal.choices.get(request.id);
  if (chosen !== undefined) return chosen;
  const [namesake, another] = candidates().filter(one => knownName(one, request));
  const person = namesake?.sharedId ?? NEW_PLAYER;
  return another || doublesOf(request, person, scope).length ? UNDECIDED : person;
}

export const draftOf = (scopeKey: string): SignupDraft | undefined => m22Ensure().registrationDrafts?.[scopeKey];

/** The draft stays on the device that made the signup; the host's other devices know its night. */
export const hasFixtures = ({ scopeKey }: Scope): boolean =>
  Boolean(draftOf(scopeKey)?.boundEventId) || state.nights.some(night => night.registrationScopeKey === scopeKey);

/**
 * Stores the draft of a new signup, and answers the link to ask for. Asked again after a lost answer, it stays the same
 * signup.
 */
export function beginSignup(scopeKey: string, type: SignupDraft['type'], name: string, leagueId?: Id): LinkWish {
  const label = name.trim();
  if (!label) throw new Error('Enter a registration name.');
  if (type === 'league' && !leagueId) throw new Error('Create a League first in the League Hub.');
  const venue = m22Ensure();
  venue.registrationDrafts ??= {};
  venue.registrationDrafts[scopeKey] = { type, label, ...(leagueId && { leagueId }), createdAt: nowISO() };
  save();
  return { kind: 'players', scopeType: type, scopeKey, label };
}

function bind(event: NightRecord | TournamentRecord, scopeKey: string): SignupDraft | undefined {
  const draft = draftOf(scopeKey);
  event.registrationScopeKey = scopeKey;
  if (draft) draft.boundEventId = event.id;
  return draft;
}

export function onLeagueGenerated(night?: NightRecord, scopeKey?: string): void {
  if (!night || !scopeKey) return;
  const draft = bind(night, scopeKey);
  if (draft) night.name = draft.label;
  save();
}

export function bindNewTournament(tournament: TournamentRecord): void {
  const scopeKey = state.ui.m31TournamentScope;
  if (scopeKey) bind(tournament, scopeKey);
}

/** A form that was left must not tie its signup to some later tournament. */
export function forgetLeftTournamentForm(): void {
  const { ui } = state;
  if (ui.m31TournamentScope && ui.page !== 'new-tournament') delete ui.m31TournamentScope;
}
