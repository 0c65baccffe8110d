/** The approved players of a signup go into the usual setup of a night, a tournament or a 501. */
import { m15dR3Reset } from '../../competition/night-setup/state';
import { tournamentDraft, v50UpdatePlacement } from '../../competition/tournament-setup/draft';
import { ops } from '../../core/operations';
import { path } from '../../core/paths';
import { state } from '../../data/document';
import type { PlayerId, UiState } from '../../data/records';
import { change } from '../../data/save';
import { leagueById } from '../../domain/leagues';
import { leavePlay } from '../../domain/open-play';
import { resolvePlayerById } from '../../domain/players/record';
import { closeModal } from '../../page/dialog';
import { returnToTablet } from '../../roster/removal';
import { m14ChangeSetupDraft } from '../../setup/draft/draft';
import { m14SetParticipantMode } from '../../setup/draft/mode';
import { m14OpenCasualX01 } from '../../setup/picker/routing';
import { client, registrationClient } from '../client';
import { m22CanonicalPlayerToLocal } from '../local-records';
import { m31Close } from './overlay';
import { type LinkWish, portal, type RegistrationLink, refreshWithSharedData } from './records';
import { draftOf, hasFixtures, linksOf, requestsOf } from './signups';

/** It shows as closed from then on, also when the connection is lost before the links are read anew. */
export async function closeLink({ id }: RegistrationLink): Promise<void> {
  await registrationClient().manage(path`links/${id}/close`, {});
  const link = portal.data.links.find(one => one.id === id);
  if (link) link.status = 'closed';
}

/** The portal may lie over the dialog of a night, which must not stay over the next page. */
export function leaveForPage(screen: Partial<UiState>): void {
  m31Close({ restoreFocus: false });
  closeModal({ restoreFocus: false });
  change(() => leavePlay(screen));
}

const leagueOf = ({ scopeKey }: LinkWish) => leagueById(draftOf(scopeKey)?.leagueId) ?? state.leagues[0];

const SETUPS: Record<LinkWish['scopeType'], (link: RegistrationLink, playerIds: PlayerId[]) => void> = {
  league(link, playerIds) {
    const leagueId = leagueOf(link)!.id;
    Object.assign(m15dR3Reset(leagueId), { participantIds: [...playerIds], registrationScopeKey: link.scopeKey });
    leaveForPage({ page: 'new-night', newNightType: 'league', newNightLeague: leagueId });
  },
  tournament({ scopeKey, label }, playerIds) {
    // Entering the page begins a new draft, so the players follow.
    leaveForPage({ page: 'new-tournament', tournamentLeague: '', m31TournamentScope: scopeKey });
    Object.assign(tournamentDraft, { name: label, playerIds: [...playerIds] });
    v50UpdatePlacement(true);
    ops.renderApp();
  },
  board(_link, playerIds) {
    leaveForPage({ page: 'games' });
    m14OpenCasualX01('x01-501');
    m14SetParticipantMode('individual');
    m14ChangeSetupDraft('players', playerIds);
    ops.m14RenderSetupPreview();
  },
};

async function approvedPlayers(link: RegistrationLink): Promise<PlayerId[]> {
  const localIds = () =>
    requestsOf(link, 'accepted').map(({ organizationPlayerId: id }) => (id ? m22CanonicalPlayerToLocal(id) : null));
  await refreshWithSharedData();
  // The usual pull gives way to a newer one, and then ends before it has brought the new players.
  if (localIds().includes(null)) await client().refreshRecovery();
  const players = [...new Set(localIds().filter(id => id !== null))];
  // Whoever signs up is here, though once removed from this tablet.
  const removed = players.map(id => resolvePlayerById(state, id)).filter(player => player?.hiddenOnDevice);
  if (removed.length) change(() => removed.forEach(returnToTablet));
  return players;
}

export async function m31UseRoster(link: RegistrationLink): Promise<PlayerId[]> {
  const playerIds = await approvedPlayers(link);
  const [least, inWords] = link.scopeType === 'board' ? [1, 'one player'] : [2, 'two players'];
  if (playerIds.length < least) throw new Error(`Approve at least ${inWords} first.`);
  if (hasFixtures(link))
    throw new Error('This event already has fixtures. Start a new registration for the next event.');
  if (link.scopeType === 'league' && !leagueOf(link)) throw new Error('Create a League first.');
  for (const one of linksOf(link)) if (one.status === 'open') await closeLink(one);
  SETUPS[link.scopeType](link, playerIds);
  return playerIds;
}
