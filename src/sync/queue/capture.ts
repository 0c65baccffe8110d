/**
 * The application never tells the client what it changed: it saves. Every save is compared here with what was captured
 * before. This runs inside every dart's save, so it hashes little and writes only when the queue has changed.
 */
import { nowISO } from '../../core/clock';
import { watchWrites } from '../../core/storage';
import { state } from '../../data/document';
import { STORAGE_KEY } from '../../data/keys';
import type { Id, NightRecord, PlayerId, PlayerRecord, StateDocument } from '../../data/records';
import { savingLiveDocument } from '../../data/save';
import { keyPrefix } from '../../data/workspace';
import { deviceRole, m31BoardSession } from '../backend/session';
import { client, repaint, SOON, schedule } from '../memory';
import type { OperationType, RowPayload } from '../records';
import { ensureEntity, saveSide } from '../side';
import { type Capture, captureGolf, captureMatch } from './capture-play';
import { isOnlyHere, isStarter, playerEntity } from './players';
import { takeUpReplaced } from './replaced';
import { dropRows, enqueue, isPlayerRow, pendingDependencies, queueKey, unsentRows } from './rows';
import { hashObject, nightView, playerHashes, playerProfile, playerView } from './views';

/** A row that says the same already is left as it is: held, or waiting for its turn. */
function queueChange(capture: Capture, type: OperationType, id: Id, payload: RowPayload, dependencies?: string[]) {
  const waiting = capture.unsent.get(queueKey(type, id));
  if (!waiting || JSON.stringify(waiting.payload) !== JSON.stringify(payload)) enqueue(type, id, payload, dependencies);
}

const scoredOnDevice = (night: NightRecord) => night.scoringLocation === 'device';

const isShareable = (night: NightRecord): boolean =>
  night.status !== 'cancelled' &&
  night.mode !== 'casual' &&
  !(night.vqRemoteOnly && !night.vqSharedHost) &&
  !scoredOnDevice(night);

export const playersOfNight = (night: NightRecord): PlayerId[] => [
  ...(night.participantIds ?? []),
  ...(night.matches ?? []).flatMap(match => match.playerIds ?? []),
];

export const uploadsOf = (players: PlayerId[]): string[] => players.map(id => queueKey('PLAYER_UPSERT', id));

/** Whom rows wait for: without them, what they have played would never reach the league. */
const playersOwed = (): Set<PlayerId> =>
  new Set(
    unsentRows()
      .filter(row => !isPlayerRow(row))
      .flatMap(pendingDependencies)
      .map(({ localId }) => localId),
  );

/** The mark holds until the document has the player, and lists no removal. Answers who is kept from the league. */
function markRemovals(
  { localPlayerRemovals = {}, players = [] }: StateDocument,
  { now }: Capture,
): (id: PlayerId) => boolean {
  const entities = client.side.entities.players;
  const removed = Object.keys(localPlayerRemovals);
  for (const id of removed) ensureEntity(entities, id);
  for (const [id, entity] of Object.entries(entities)) {
    const isListed = Object.hasOwn(localPlayerRemovals, id);
    if (isListed === Boolean(entity.removedAt) || !(isListed || players.some(player => player.id === id))) continue;
    entity.removedAt = isListed ? localPlayerRemovals[id]?.removedAt || now : undefined;
    client.queueGeneration += 1;
  }
  if (!removed.length) return () => false;
  const owed = playersOwed();
  const isKeptBack = (id: PlayerId) => Object.hasOwn(localPlayerRemovals, id) && !owed.has(id);
  dropRows(row => isPlayerRow(row) && isKeptBack(row.localId));
  return isKeptBack;
}

function adopt(lineups: (PlayerId[] | undefined)[], isKeptBack: (id: PlayerId) => boolean): void {
  for (const lineup of lineups) {
    for (const id of lineup ?? []) {
      if (!isOnlyHere(id) || !/^(demo_p\d+|vq_.{36})$/.test(id) || isKeptBack(id)) continue;
      client.side.adoptedStarterPlayers[id] = true;
      client.queueGeneration += 1;
    }
  }
}

function capturePlayer(player: PlayerRecord, capture: Capture): void {
  const { id } = player;
  const entity = playerEntity(player);
  const { hash, profileHash } = playerHashes(player);
  // A profile that is seen for the first time is no edit: it may be older than the league's.
  const profileChanged = 'profileHash' in entity && entity.profileHash !== profileHash;
  const before = entity.hash;
  Object.assign(entity, { lastSeenAt: capture.now, hash, profileHash });
  if (entity.canonicalId && before === hash && !profileChanged) return;

  const view = playerView(player);
  // Archiving travels in a row of its own.
  if (!profileChanged && before !== hash && before === hashObject({ ...view, active: !view.active })) return;
  const waiting = (['PLAYER_UPDATE', 'PLAYER_UPSERT'] as const)
    .map(type => capture.unsent.get(queueKey(type, id))?.payload)
    .find(payload => payload?.profile);
  const profile = (profileChanged || !entity.canonicalId || waiting) && {
    profile: playerProfile(player),
    profileExpectedRevision: waiting?.profileExpectedRevision ?? entity.revision,
  };
  queueChange(capture, entity.canonicalId ? 'PLAYER_UPDATE' : 'PLAYER_UPSERT', id, { ...view, ...profile });
}

function captureNight(night: NightRecord, capture: Capture): void {
  const entity = ensureEntity(client.side.entities.nights, night.id);
  const view = nightView(night);
  const hash = hashObject(view);
  entity.lastSeenAt = capture.now;
  if (entity.canonicalId && entity.hash === hash) return;
  entity.hash = hash;
  const { participantIds } = view;
  queueChange(capture, 'LEAGUE_NIGHT_UPSERT', night.id, view);
  if (night.vqRemoteOnly) return;
  queueChange(capture, 'LEAGUE_NIGHT_PARTICIPANTS', night.id, { participantIds }, uploadsOf(participantIds));
}

/** A board or a phone sends only what belongs to the matches it scores. */
function partsToShare({ players = [], nights = [], golfGames = [] }: StateDocument) {
  const scoresOnly = client.session ? m31BoardSession() : deviceRole() === 'board';
  // A game of a night that will never go up would wait for it for ever, and block the changes of every shared night.
  const neverShared = (night: NightRecord) =>
    !isShareable(night) && !night.vqVenueProxy && !client.side.entities.nights[night.id];
  const keptHere = new Set(nights.filter(night => scoredOnDevice(night) || neverShared(night)).map(night => night.id));
  return {
    players: scoresOnly ? [] : players,
    nights: nights.filter(night => night.id && isShareable(night) && (!scoresOnly || night.vqVenueProxy)),
    golfGames: golfGames
      .filter(game => game.id && game.leagueNightId && !keptHere.has(game.leagueNightId))
      .filter(game => !scoresOnly || (game.vqVenueRemote && game.venueCanonicalId)),
  };
}

let openAtLastSave: unknown[] = [];

/** True when the queue has changed; it is stored by then. `lookAt` is a record whose result is hashed in any case. */
export function captureState(document: StateDocument | null, lookAt?: Id): boolean {
  if (!document || client.suppressCapture || client.recoveryError) return false;
  const generation = client.queueGeneration;
  takeUpReplaced(document);
  const open = [document.ui?.nightMatchId, document.currentGolfId];
  const capture: Capture = {
    now: nowISO(),
    unsent: new Map(unsentRows().map(row => [row.key, row])),
    inPlay: new Set([...open, ...openAtLastSave, lookAt]),
  };
  openAtLastSave = open;
  const { players, nights, golfGames } = partsToShare(document);

  const isKeptBack = markRemovals(document, capture);
  if (players.some(({ id }) => id && isOnlyHere(id))) {
    const shared = players.filter(({ id, vqOrganizationPlayerId }) => isStarter(id) && vqOrganizationPlayerId);
    // A copy of a match that was scored for another league is none of this one's.
    const lineups = [
      ...nights.filter(night => !night.vqVenueProxy).map(playersOfNight),
      ...golfGames.filter(game => !game.vqVenueRemote).map(game => game.participantIds),
    ];
    adopt([shared.map(({ id }) => id), ...lineups], isKeptBack);
  }
  for (const player of players) {
    if (player.id && !isKeptBack(player.id) && !isOnlyHere(player.id)) capturePlayer(player, capture);
  }
  for (const night of nights) {
    if (client.side.entities.nights[night.id]?.removedAt) continue;
    if (!night.vqVenueProxy) captureNight(night, capture);
    // The matches of another device's night are played in copies, and come back as official results.
    if (night.vqRemoteOnly) continue;
    for (const match of night.matches ?? []) if (match.id) captureMatch(night, match, capture);
  }
  for (const game of golfGames) captureGolf(game, capture);

  if (client.queueGeneration === generation) return false;
  saveSide();
  return true;
}

/** The document's own save is never disturbed. A side document that cannot be stored has its recovery on screen. */
function captureQuietly(document: () => StateDocument): void {
  try {
    if (client.suppressCapture || !captureState(document())) return;
    schedule(SOON);
    repaint();
  } catch {
    // The next save is compared anew.
  }
}

export const captureAtStart = (): void => captureQuietly(() => state);

export function watchSaves(): void {
  watchWrites((key, text) => {
    if (key === keyPrefix() + STORAGE_KEY) captureQuietly(() => (savingLiveDocument() ? state : JSON.parse(text())));
  });
}
