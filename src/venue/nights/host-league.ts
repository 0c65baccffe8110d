/** Whoever signs in to run a league night finds the league of that account open, and need not make it again. */
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, League } from '../../data/records';
import { change } from '../../data/save';
import { a63CurrentContext } from '../../domain/accent/resolved';
import { activeLeagueNights } from '../../domain/open-play';
import type { Organization } from '../../sync/backend/answers';
import { sync } from '../client';

const openLeague = (leagueHubId: Id | null) => Object.assign(state.ui, { page: 'leagues', leagueHubId });

/** The league in which the organisation's nights are played. */
function sharedLeagueOf(organization: Organization): League | undefined {
  const shared = state.leagues.filter(league => String(league.vqSharedLeagueKey).startsWith(`${organization.id}:`));
  const running = new Set(activeLeagueNights().map(({ leagueId }) => leagueId));
  return shared.find(({ id }) => running.has(id)) ?? shared[0];
}

/** That, else the one of its name, which may have to be made. */
function leagueOf(organization: Organization): Id | null {
  const known = sharedLeagueOf(organization);
  return (known ?? neighbour('VqNightConfiguration')?.resolveLeague(state, organization, organization.id))?.id ?? null;
}

/** For which league the host is at work: the one on the page, the one looked at last, else that of the account. */
export function leagueAtHand(): Id | null {
  const { kind, id } = a63CurrentContext();
  const opened = (kind === 'league' && id) || state.ui.leagueHubId;
  const organization = sync()?.sessionInfo?.()?.activeOrganization;
  return opened || (organization && sharedLeagueOf(organization)?.id) || null;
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
