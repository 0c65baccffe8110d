/** What a save tells of matches and Golf games: that one has begun, how it stands, and how it ended. */
import { fieldsOf } from '../../core/json';
import type { GolfGame, Id, IsoTime, MatchRecord, NightRecord } from '../../data/records';
import type { Played } from '../../domain/match/result/shared';
import { sessionIs } from '../backend/session';
import { client } from '../memory';
import type { MatchEntity, RowPayload, SyncOperation } from '../records';
import { isEvidence, resultKey, resultRowPayload, vqCaptureCompletedResult } from '../results/delivery';
import { matchLegProgressPayload, tournamentProgressPayload } from '../results/progress';
import { ensureEntity, matchEntities, venueRemote } from '../side';
import { closeRow, dropRows, enqueue, queueKey, resultType, startType } from './rows';
import { hashObject, isFinished, normalizeGameType } from './views';

/** One look at a saved document. */
export interface Capture {
  now: IsoTime;
  /** The rows that waited when it began, by their keys. */
  unsent: Map<string, SyncOperation>;
  /** The records whose darts may have changed since the last save. */
  inPlay: Set<unknown>;
}

function queueStart(record: Played, golf: boolean, start: RowPayload): void {
  matchEntities(golf)[record.id]!.startQueued = true;
  enqueue(startType(golf), record.id, start);
}

/** How each record ended when it was last hashed. A start or a replaced document has new records, so all are hashed. */
const endings = new WeakMap<Played, Pick<Played, 'winnerId' | 'completedAt'>>();

/** `night` is missing for Golf. Answers whether the record has a result for the league. */
function captureResult(record: Played, night: NightRecord | undefined, capture: Capture): boolean {
  const golf = !night;
  const { id, winnerId, completedAt } = record;
  const entity = client.side.entities.results[resultKey(id, golf)];
  // A result of shared play leaves only when its scorer has confirmed it.
  if (!entity && (night?.vqVenueProxy || record.venueCanonicalId) && !record.vqQuickConfirmed) return false;

  const ending = endings.get(record);
  const asBefore = ending && ending.winnerId === winnerId && ending.completedAt === completedAt;
  if (entity && asBefore && !capture.inPlay.has(id)) return true;
  if (isEvidence(entity, capture.unsent.get(queueKey(resultType(golf), id)))) return true;
  endings.set(record, { winnerId, completedAt });
  const play = golf ? { holeResults: fieldsOf(record).holeResults } : { engine: record.engine };
  const hash = hashObject({ completedAt, winnerId, ...play });
  if (entity?.hash !== hash) vqCaptureCompletedResult(resultType(golf), id, resultRowPayload(record, night), hash);
  return true;
}

/** A game that is open again has no result. What has not left the device is taken back, and queued anew at its end. */
function withdrawResult({ id }: Played, golf: boolean, { unsent }: Capture): void {
  const { results } = client.side.entities;
  const entity = results[resultKey(id, golf)];
  const result = entity && unsent.get(queueKey(resultType(golf), id));
  if (!result || isEvidence(entity, result)) return;
  const start = golf ? undefined : unsent.get(queueKey('MATCH_START', id));
  const unstarted = start && !start.attempts ? start : undefined;
  dropRows(row => row === result || row === unstarted);
  delete results[resultKey(id, golf)];
  if (unstarted) matchEntities(false)[id]!.startQueued = false;
}

const inTournament = (sharedId: Id | null) =>
  sessionIs('event_player') ||
  venueRemote().matches.some(match => match.id === sharedId && match.eventType === 'tournament');

function captureProgress(match: MatchRecord, entity: MatchEntity): void {
  const live = inTournament(entity.canonicalId);
  if (!live && !sessionIs('registered_board')) return;
  const progress = live ? tournamentProgressPayload(match) : matchLegProgressPayload(match);
  if (!progress) return;
  const hash = hashObject(progress);
  if (hash === entity.progressHash) return;
  entity.progressHash = hash;
  if (live) entity.progressSequence = (entity.progressSequence ?? 0) + 1;
  const progressPayload = live ? { ...progress, sequence: entity.progressSequence } : progress;
  enqueue('MATCH_PROGRESS', match.id, { expectedRevision: entity.revision, progressPayload });
}

export function captureMatch(night: NightRecord, match: MatchRecord, capture: Capture): void {
  const finished = match.status === 'completed';
  if (!finished) withdrawResult(match, false, capture);
  if (!finished && match.status !== 'in-progress') return;
  const entity = ensureEntity(matchEntities(false), match.id);
  entity.nightLocalId = night.vqVenueProxy ? null : night.id;
  entity.lastSeenAt = capture.now;
  if (!finished) {
    if (match.vqVenueRemote) captureProgress(match, entity);
    return;
  }

  const progress = capture.unsent.get(queueKey('MATCH_PROGRESS', match.id));
  if (progress) closeRow(progress, 'superseded_by_result');
  if (match.vqRemoteResultPayload || !captureResult(match, night, capture)) return;
  // Finished matches are not published, so one that was played before its night was shared comes with its result.
  const ofVenue = night.vqVenueProxy || match.vqVenueRemote || match.venueCanonicalId;
  if (entity.canonicalId || entity.startQueued || ofVenue) return;
  queueStart(match, false, {
    nightLocalId: night.id,
    gameType: normalizeGameType(match),
    playerIds: [...match.playerIds],
    startedAt: match.startedAt || night.createdAt || capture.now,
  });
}

export function captureGolf(game: GolfGame, capture: Capture): void {
  const finished = isFinished(game);
  if (game.vqRemoteResultPayload || !(finished || ['active', 'in-progress'].includes(game.status))) return;
  const entity = ensureEntity(matchEntities(true), game.id);
  entity.nightLocalId = game.leagueNightId;
  entity.lastSeenAt = capture.now;
  if (game.venueCanonicalId && !entity.canonicalId) {
    const revision = game.venueAttemptRevision ?? game.venueRevision ?? null;
    Object.assign(entity, { canonicalId: game.venueCanonicalId, revision, startQueued: true });
    client.queueGeneration += 1;
  }
  if (!entity.startQueued) {
    queueStart(game, true, {
      nightLocalId: game.leagueNightId,
      gameType: 'golf',
      playerIds: [...game.participantIds],
      startedAt: game.createdAt || capture.now,
    });
  }
  if (finished) captureResult(game, undefined, capture);
  else withdrawResult(game, true, capture);
}
