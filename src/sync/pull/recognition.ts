/**
 * A backup brings a record to a device that has never heard of it in the league. The league says which of them it has, and
 * those are one with the league's from then on. Its word on them holds, but for what a person has changed here since.
 */
import { uuidOf } from '../../core/clock';
import { state } from '../../data/document';
import type { Id, NightRecord, PlayerRecord } from '../../data/records';
import type { ApprovalState } from '../../domain/match/result/shared';
import { eventKeyOf, golfStageId } from '../../domain/nights/shared-night';
import { isGolfStage } from '../../domain/nights/stages/plans';
import { playersIn } from '../../domain/players/player-ids';
import type { RemoteNight, RemotePlayer } from '../backend/answers';
import { client } from '../memory';
import { clientIdOf, playerEntity } from '../queue/players';
import { dropRows, isNightRow, isResult, matchEntityOf, startType } from '../queue/rows';
import { type PlayerHashes, playerHashes } from '../queue/views';
import type { SyncEntity, SyncOperation, ToldRecords } from '../records';
import { resultKey } from '../results/delivery';
import { runtime } from '../runtime';
import { ensureEntity, leagueIdIn, matchEntities, newEntity } from '../side';
import { takeProfile } from './players';

export interface RecognisedMatch {
  localMatchId: Id;
  matchId: Id;
  clientMatchId: Id;
  revision: number | null;
  status: string;
  leagueNightId: Id | null;
  players: { localId: Id; organizationPlayerId: Id }[];
}

const golfOf = (night: NightRecord) => state.golfGames.filter(game => game.leagueNightId === night.id);

/** Golf is shared as a stage, and played as a game. */
export const playedIn = (night: NightRecord): Id[] => [
  ...[...night.matches, ...golfOf(night)].map(({ id }) => id),
  ...(night.stagePlans ?? []).filter(isGolfStage).map(plan => golfStageId(night, plan.number)),
];

/** What was queued of the record as a new one is not sent. */
function link<Entity extends SyncEntity>(
  entity: Entity,
  localId: Id,
  known: Partial<Entity>,
  isOfKind: (row: SyncOperation) => boolean,
) {
  Object.assign(entity, known);
  dropRows(row => isOfKind(row) && row.localId === localId);
}

/** Another device of the host, with ids of its own, may have offered the match. */
const playersOf = ({ localMatchId, players }: RecognisedMatch) => {
  const own = playersIn(runtime().localMatch(localMatchId));
  return players.filter(({ localId }) => own.includes(localId));
};

/** Whether the league still has the player as the document brought them. */
function isAsTold(row: RemotePlayer, player: PlayerRecord, told: PlayerHashes): boolean {
  const listed = { ...player, active: row.status !== 'archived' };
  takeProfile(listed, newEntity(), row);
  const { hash, profileHash } = playerHashes(listed);
  return hash === told.hash && profileHash === told.profileHash;
}

const isUpload = ({ type }: SyncOperation) => type === 'PLAYER_UPSERT';

function linkPlayers(listed: RemotePlayer[], matches: RecognisedMatch[], told: ToldRecords): void {
  const played = new Map(matches.flatMap(playersOf).map(one => [one.localId, one.organizationPlayerId]));
  for (const player of state.players) {
    const known = client.side.entities.players[player.id];
    const clientId = known?.clientId ?? clientIdOf(player);
    // By the league's id, then by the device's, and only in a backup of an earlier version by what they have played.
    const ids = [known?.canonicalId, player.vqOrganizationPlayerId, clientId, played.get(player.id)].filter(Boolean);
    const rows = ids.map(id => listed.find(one => [one.organizationPlayerId, one.clientPlayerId].includes(id!)));
    const row = rows.find(Boolean);
    const hashes = told.players[player.id];
    if (!row || !hashes) continue;
    const entity = playerEntity(player);
    // Without a revision an edit of what the league has changed meanwhile is refused, and its person hears of that.
    const revision = isAsTold(row, player, hashes) ? row.revision : null;
    if (entity.canonicalId) entity.revision ??= revision;
    else link(entity, player.id, { canonicalId: row.organizationPlayerId, revision, ...hashes }, isUpload);
  }
}

function linkNights(listed: RemoteNight[], matches: RecognisedMatch[], told: ToldRecords): void {
  const { nights } = client.side.entities;
  const nightIds = new Map(matches.map(match => [match.localMatchId, match.leagueNightId]));
  for (const night of state.nights.filter(one => !one.vqVenueProxy && !nights[one.id]?.canonicalId)) {
    const asTold = told.nights[night.id];
    if (!asTold) continue;
    const entity = nights[night.id] ?? newEntity(leagueIdIn(night.id) ?? uuidOf(night.id));
    const played = playedIn(night).map(id => nightIds.get(id));
    const row = listed.find(
      ({ id, clientLeagueNightId, configuration }) =>
        [id, clientLeagueNightId].includes(entity.clientId) ||
        played.includes(id) ||
        configuration?.eventKey === eventKeyOf(night),
    );
    // One that was deleted is not listed, and its matches still tell of it.
    const canonicalId = row?.id ?? played.find(Boolean);
    // One of the league's own that is listed no more may have been deleted, which the feed tells by this id.
    if (canonicalId || leagueIdIn(night.id)) nights[night.id] = entity;
    if (!canonicalId) continue;
    link(entity, night.id, { canonicalId, ...asTold }, isNightRow);
  }
}

const APPROVALS: Record<string, ApprovalState | undefined> = {
  completed: 'accepted',
  awaiting_approval: 'awaiting_approval',
};

/** One that is still to be played here is offered again, which brings back its result. */
function linkMatches(matches: RecognisedMatch[]): void {
  const ofNights = new Set(state.nights.flatMap(night => night.matches).map(({ id }) => id));
  for (const { localMatchId, clientMatchId: clientId, matchId: canonicalId, revision, status } of matches) {
    const golf = !ofNights.has(localMatchId);
    const entity = ensureEntity(matchEntities(golf), localMatchId);
    if (entity.canonicalId) continue;
    const approvalState = APPROVALS[status];
    const isOver = approvalState || status === 'deleted';
    const isKnown = (row: SyncOperation) => row.type === startType(golf) || Boolean(isOver && isResult(row));
    link(entity, localMatchId, { clientId, canonicalId, revision, status, startQueued: true }, isKnown);
    const result = client.side.entities.results[resultKey(localMatchId, golf)];
    if (result && approvalState) result.approvalState = approvalState;
  }
}

const isOfVenue = ({ payload: { resultPayload: sent } }: SyncOperation) =>
  Boolean((sent?.match ?? sent?.golf)?.venueCanonicalId);

export function recognise(
  players: RemotePlayer[],
  nights: RemoteNight[],
  matches: RecognisedMatch[],
  told: ToldRecords,
): void {
  linkPlayers(players, matches, told);
  linkNights(nights, matches, told);
  linkMatches(matches);
  // What was scored for another league's venue has no place in this one, and would wait for ever.
  dropRows(row => isResult(row) && !row.kept && isOfVenue(row) && !matchEntityOf(row)?.canonicalId);
}
