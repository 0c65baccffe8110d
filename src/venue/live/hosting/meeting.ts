/** Every device of a host that has a tournament follows what the league has of it, and adds what happens here. */
import { clock } from '../../../core/clock';
import { remembered, rememberedMap } from '../../../core/memory';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { Id, TournamentRecord } from '../../../data/records';
import { isOnOffer, type VenueMatch } from '../../../domain/nights/shared-night';
import { hostEntry } from '../../../domain/tournaments/host-map';
import { v35TournamentById } from '../../../domain/tournaments/records';
import { toast } from '../../../page/toast';
import type { HostedTournament } from '../../../sync/backend/answers';
import { isTransportFailure } from '../../../sync/backend/failure';
import { hasMet } from '../../../sync/backend/session';
import { pageHidden } from '../../../sync/memory';
import { client, codeOf, sync } from '../../client';
import { m22LocalMatch } from '../../local-records';
import { m22Remote, matchesOfEvent, tellsOfMatches } from '../../record';
import { say } from '../texts';
import { saidBy, toldSinceStart, vq65Publish } from './publishing';
import { takeUp } from './taking-up';

/** What the league listed last: the tournaments that are open, or were until lately. */
const heard = remembered(() => ({ tournaments: [] as HostedTournament[], busy: false }));

const [TICK, BACK_OFF] = [10_000, 30_000];
const notBefore = rememberedMap<Id, number>();

const listed = (id: Id) => heard.tournaments.find(({ localId }) => localId === id);

const isOfThisLeague = (organizationId: Id) => organizationId === sync()?.sessionInfo?.()?.activeOrganization?.id;

function isChangedHere(tournament: TournamentRecord): boolean {
  const entry = hostEntry(tournament.id);
  if (!entry || !isOfThisLeague(entry.organizationId)) return false;
  if (entry.said && entry.said.all !== saidBy(tournament, entry.roster).all) return true;
  // An earlier version did not note what it had told. What is long over was told.
  if (listed(tournament.id)) return !entry.said;
  // A service that lists none is told of those under way once after every start.
  return tournament.status === 'active' && !toldSinceStart.has(tournament.id);
}

const isChangedThere = ({ id }: TournamentRecord): boolean =>
  Boolean(listed(id)) && listed(id)!.revision !== hostEntry(id)?.revision;

/** Its followers are told that a host is there as soon as one is. */
const isLeaderless = ({ id, status }: TournamentRecord): boolean =>
  status === 'active' && listed(id)?.hostConnected === false;

/** Decided on a device of the host alone, while boards and phones have them on offer. */
const decidedOffers = ({ id }: TournamentRecord): VenueMatch[] =>
  matchesOfEvent(m22Remote(), `tournament:${id}`).filter(match => {
    const record = isOnOffer(match) && m22LocalMatch(match.matchConfig?.localMatchId);
    return record && record.status === 'completed' && !record.vqOfficialResultId;
  });

const isDue = (tournament: TournamentRecord): boolean =>
  Boolean(tournament.eventVersion) &&
  !tournament.leagueId &&
  clock.steady() >= (notBefore.get(tournament.id) ?? 0) &&
  (isChangedThere(tournament) ||
    isChangedHere(tournament) ||
    isLeaderless(tournament) ||
    decidedOffers(tournament).length > 0);

/** A service that gives nobody its record leaves the two copies as they are. */
function tellConflict(error: unknown): never {
  const text = 'Another host updated this event. Local changes are kept; do not overwrite the newer event.';
  if (!isTransportFailure(error)) toast(say(text), 'bust');
  throw error;
}

async function tell(tournament: TournamentRecord): Promise<void> {
  try {
    await vq65Publish(tournament);
  } catch (error) {
    if (codeOf(error) !== 'stale_revision') throw error;
    await vq65Publish(await takeUp(hostEntry(tournament.id)!.eventId).catch(tellConflict));
  }
}

async function meet(tournament: TournamentRecord): Promise<void> {
  const { id } = tournament;
  const row = listed(id);
  if (row && isChangedThere(tournament)) await takeUp(row.eventId);
  const own = v35TournamentById(id);
  if (own && (isChangedHere(own) || isLeaderless(own))) await tell(own);
  for (const match of decidedOffers(tournament)) await client().cancelMatch(match.id, match.revision);
  if (row) Object.assign(row, { revision: hostEntry(id)?.revision, hostConnected: true });
}

/** One that is refused keeps no other back. */
async function tryToMeet(tournament: TournamentRecord): Promise<void> {
  if (heard.busy) return;
  heard.busy = true;
  try {
    await meet(tournament);
  } catch (error) {
    notBefore.set(tournament.id, clock.steady() + BACK_OFF);
    if (isTransportFailure(error)) throw error;
  } finally {
    heard.busy = false;
  }
}

/** The league's live tournaments that this device does not have, as after it has replaced another one. */
export const tournamentsElsewhere = (): HostedTournament[] =>
  sync()?.playerAccountHost?.()
    ? heard.tournaments.filter(({ status, localId }) => status === 'open' && !v35TournamentById(localId))
    : [];

/** In every pass, before the matches that follow from it are offered. */
export async function meetTournaments(tournaments: HostedTournament[]): Promise<void> {
  const before = JSON.stringify(tournamentsElsewhere());
  heard.tournaments = tournaments.map(row => ({ ...row }));
  if (tellsOfMatches() && JSON.stringify(tournamentsElsewhere()) !== before) ops.m22RefreshRemoteView();
  for (const tournament of [...(state.tournaments ?? [])])
    if (listed(tournament.id) && isDue(tournament)) await tryToMeet(tournament);
}

/** What changes between two passes, one a tick. A service that was put back to an older copy has to be met first. */
export function startPublisher(): void {
  setInterval(() => {
    const tournament = hasMet() && state.tournaments?.find(isDue);
    if (tournament && !pageHidden() && sync()?.networkOnline?.()) tryToMeet(tournament).catch(() => {});
  }, TICK);
}
