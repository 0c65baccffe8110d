/** An import or a reset has put another document in the place of the one that was captured last. */
import { uid } from '../../core/clock';
import type { Id, PlayerRecord, StateDocument } from '../../data/records';
import { isOver, sharedPlay } from '../../domain/match/result/shared';
import { withPlayerIds } from '../../domain/players/player-ids';
import { client } from '../memory';
import type { PlayerEntity, SyncEntity, ToldRecords } from '../records';
import { clientIdOf, isStarter } from './players';
import { isPlayerRow, isResult, queueKey, unsentRows } from './rows';
import { hashObject, nightView, playerHashes } from './views';

const isKnownAs = ({ canonicalId, clientId }: PlayerEntity, player: PlayerRecord): boolean =>
  [canonicalId, clientId].includes(clientIdOf(player));

/**
 * The demonstration players have the same ids everywhere, so somebody else may stand under one now. The one who was known
 * by it goes on under an id of their own, also in what waits to be sent.
 */
function partFromNamesakes(players: PlayerRecord[]): void {
  const { entities, adoptedStarterPlayers } = client.side;
  for (const player of players.filter(({ id }) => isStarter(id))) {
    const { id } = player;
    const known = entities.players[id];
    if (!known || isKnownAs(known, player)) continue;
    const newId = uid('player');
    entities.players[newId] = known;
    delete entities.players[id];
    delete adoptedStarterPlayers[id];
    for (const row of unsentRows()) {
      row.payload = withPlayerIds(row.payload, new Map([[id, newId]]));
      if (isPlayerRow(row) && row.localId === id)
        Object.assign(row, { localId: newId, key: queueKey(row.type, newId) });
    }
  }
}

/**
 * What the document says of a record that the league has may be older than the league's word, and is no edit. Only what
 * differs from it later is one.
 */
export function takeNoEdits({ players = [], nights = [] }: StateDocument): void {
  const { side } = client;
  const waiting = new Set(unsentRows().map(row => row.localId));
  const takeAsTold = (id: Id, entity: SyncEntity | undefined, hashes: Partial<PlayerEntity>) => {
    if (entity?.canonicalId) Object.assign(entity, hashes, !waiting.has(id) && { revision: null });
  };
  for (const entity of Object.values(side.entities.players)) delete entity.removedAt;
  const told: ToldRecords = { players: {}, nights: {} };
  for (const player of players) {
    told.players[player.id] = playerHashes(player);
    takeAsTold(player.id, side.entities.players[player.id], playerHashes(player));
  }
  for (const night of nights) {
    const view = nightView(night);
    const hash = hashObject(view);
    const wasOver = view.status === 'complete';
    told.nights[night.id] = { hash, wasOver };
    const entity = side.entities.nights[night.id];
    takeAsTold(night.id, entity, { hash, wasOver });
    // Its stages may be older, too, and are not those that this device has told.
    if (entity) delete entity.configurationRevision;
  }
  side.unrecognised = told;
}

/** The mark is stored with either document, so a restart in between changes nothing. */
export function takeUpReplaced(document: StateDocument): void {
  const { side } = client;
  if (side.documentId === document.documentId) return;
  side.documentId = document.documentId;
  // A device that has never had anything to send has nothing to store for it either.
  if (side.revision) client.queueGeneration += 1;
  client.m34FullPullAt = 0;
  sharedPlay.forgetUnshared();
  const { nights = [], golfGames = [] } = document;
  const played = [...nights.flatMap(night => night.matches ?? []), ...golfGames].filter(isOver).map(({ id }) => id);
  // What this document has unplayed, or not at all, is no change of a result.
  for (const row of unsentRows().filter(isResult)) row.kept = !played.includes(row.localId);
  partFromNamesakes(document.players ?? []);
  takeNoEdits(document);
}
