/** Whoever signs in to run a league night finds the league of that account open, and need not make it again. */
import { neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import type { League } from '../../data/records';
import { change } from '../../data/save';
import { activeLeagueNights } from '../../domain/open-play';
import type { Organization } from '../../sync/backend/answers';
import { sync } from '../client';

/** The league in which this device already shares nights, else the one of that name, which may have to be made. */
function leagueOf(organization: Organization): League | null | undefined {
  return (
    state.leagues.find(({ vqSharedLeagueKey }) => String(vqSharedLeagueKey).startsWith(`${organization.id}:`)) ??
    neighbour('VqNightConfiguration')?.resolveLeague(state, organization, organization.id)
  );
}

export function openHostLeague(): void {
  const organization = sync()?.sessionInfo?.()?.activeOrganization;
  const busy = state.ui.page === 'current' || activeLeagueNights().length > 0;
  if (!organization || busy) return;
  change(() => {
    const league = leagueOf(organization);
    if (league) Object.assign(state.ui, { page: 'leagues', leagueHubId: league.id });
  });
}
