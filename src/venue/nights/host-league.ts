/** Whoever signs in to run a league night finds the league of that account open, and need not make it again. */
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { change } from '../../data/save';
import { activeLeagueNights } from '../../domain/open-play';
import type { Organization } from '../../sync/backend/answers';
import { sync } from '../client';

const openLeague = (leagueHubId: Id | null) => Object.assign(state.ui, { page: 'leagues', leagueHubId });

/** The league in which the organisation's nights are played, else the one of its name, which may have to be made. */
function leagueOf(organization: Organization): Id | null {
  const shared = state.leagues.filter(league => String(league.vqSharedLeagueKey).startsWith(`${organization.id}:`));
  const running = new Set(activeLeagueNights().map(({ leagueId }) => leagueId));
  const known = shared.find(({ id }) => running.has(id)) ?? shared[0];
  return (known ?? neighbour('VqNightConfiguration')?.resolveLeague(state, organization, organization.id))?.id ?? null;
}

export async function openHostLeague(): Promise<void> {
  const organization = sync()?.sessionInfo?.()?.activeOrganization;
  if (!organization || state.ui.page === 'current' || activeLeagueNights().length) return;
  change(() => openLeague(null));
  // Another device may have begun a night already, in a league of another name.
  await sync()
    ?.syncNow?.()
    .catch(() => {});
  change(() => {
    const league = leagueOf(organization);
    if (state.ui.page === 'leagues' && !state.ui.leagueHubId) openLeague(league);
  }, false);
  ops.m22RefreshRemoteView();
}
