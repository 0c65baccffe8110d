/** The neighbours that venue play works with. Any of them may be missing, so they are read at every call. */
import { messageOf } from '../core/errors';
import { neighbour } from '../core/neighbours';
import type { Id } from '../data/records';
import type { VenueMatch } from '../domain/nights/shared-night';
import { factsOf, OTHER_SESSION } from '../sync/backend/failure';
import type { SyncService } from '../sync/service';

/** For questions, which have an answer without the client too. */
export const sync = () => neighbour('VqM22Sync');

function started<Service>(service: Service | undefined): Service {
  if (!service) throw new Error('The sharing service is still starting. Try again in a moment.');
  return service;
}

/** For actions, which fail without it. */
export const client = () => started(sync()) as SyncService;

export const registrationClient = () => started(neighbour('VqRegistrationSync'));

/** The tournaments of the player who is signed in, asked with that player's own session. */
export async function playerTournaments<Answer>(
  ...call: [tail?: string, method?: string, body?: unknown]
): Promise<Answer> {
  const accounts = neighbour('VqPlayerAccounts');
  if (!accounts?.tournamentRequest) throw new Error('Player accounts are not available.');
  return accounts.tournamentRequest<Answer>(...call);
}

export const codeOf = (error: unknown): string => factsOf(error).code;

export const explain = (error: unknown): string => sync()?.assignmentExplanation?.(error) || messageOf(error);

/** What another sign-in has claimed and never heard of is refused once, and holds nobody up. */
export async function claimMatch({ id, revision }: Pick<VenueMatch, 'id' | 'revision'>): Promise<VenueMatch> {
  const claim = () => client().claimMatch(id, revision);
  return claim().catch(error => {
    if (codeOf(error) !== OTHER_SESSION) throw error;
    return claim();
  });
}

/** The client's copy, which may be a pull ahead of the document's. */
export const freshMatch = (id: Id): VenueMatch | undefined =>
  sync()
    ?.venueState?.()
    .matches.find(match => match.id === id);

/** The sign-in under which a review is made; null while nobody is signed in. */
export function vqReviewScope(): string | null {
  const session = sync()?.sessionInfo?.();
  if (!session?.activeOrganization) return null;
  return JSON.stringify([session.account?.id, session.activeOrganization.id, sync()?.installationId?.()]);
}
