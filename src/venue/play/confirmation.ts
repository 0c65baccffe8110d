/** A result leaves the device only when its scorer has said that it is right. */
import { nowISO } from '../../core/clock';
import { isRecord, type JsonRecord, recordsIn } from '../../core/json';
import type { Id, MatchRecord, StateDocument } from '../../data/records';
import { save } from '../../data/save';
import { ALREADY_DECIDED, type Played, sharedPlay, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { byPosition, playersIn } from '../../domain/players/player-ids';
import { type Contested, getMatchSides, isTeamPlay } from '../../domain/sides/sides';
import { toast } from '../../page/toast';
import { sync } from '../client';
import { sharedMatch } from '../record';

export interface OutcomeRow {
  /** Of a player in the league, or of a side. */
  id?: Id;
  place: number;
  score: string;
}

export interface MatchOutcome {
  contract: 'vq-outcome-v1';
  participants: Id[];
  winner: Id | null;
  winnerSide: Id | null;
  rows: OutcomeRow[];
}

/** The places of a record that has counted them itself. */
export function rankingOf({ result }: Contested): { basis?: string; rows?: JsonRecord[] } {
  return isRecord(result) && isRecord(result.ranking) ? result.ranking : {};
}

export const competitorOf = (row: JsonRecord) => row.participantId ?? row.playerId ?? row.sideKey;

export function vq27Outcome(record: Played, { participantIds = [] }: VenueMatch): MatchOutcome {
  const players = playersIn(record);
  const sharedIds = record.vqParticipantMap
    ? new Map(record.vqParticipantMap.map(entry => [entry.localPlayerId, entry.canonicalPlayerId]))
    : byPosition(players, participantIds);
  const teams = isTeamPlay(record);
  const winnerSide = (teams && (record as MatchRecord).winnerSideId) || null;
  const ranking = recordsIn(rankingOf(record).rows ?? record.finalResults);
  const row = (key: Id): OutcomeRow => {
    const ranked = ranking.find(one => competitorOf(one) === key);
    return {
      id: teams ? key : sharedIds.get(key),
      place: Number(ranked?.position) || (key === (teams ? winnerSide : record.winnerId) ? 1 : 2),
      score: String(record.legWins?.[key] ?? ranked?.total ?? ranked?.measurement ?? ''),
    };
  };
  return {
    contract: 'vq-outcome-v1',
    participants: [...participantIds],
    winner: sharedIds.get(record.winnerId ?? '') ?? null,
    winnerSide,
    rows: (teams ? getMatchSides(record).map(side => side.id) : players).map(row),
  };
}

/** The match as this device took it, for when the service does not list it any more. */
function asTaken({ venueCanonicalId, vqParticipantMap }: Played): VenueMatch | undefined {
  if (!venueCanonicalId || !vqParticipantMap) return undefined;
  const participantIds = vqParticipantMap.map(entry => entry.canonicalPlayerId);
  return { id: venueCanonicalId, status: 'in_progress', revision: 0, participantIds };
}

sharedPlay.vq27Confirm = (record, golf) => {
  if (!vq27Unconfirmed(record, golf)) return;
  const shared = sharedMatch(record.venueCanonicalId) ?? asTaken(record);
  if (!shared) throw new Error('Refresh this match before confirming. Your score is saved.');
  const expectedRevision = record.venueAttemptRevision ?? record.venueRevision;
  record.vqQuickConfirmed = { at: nowISO(), expectedRevision, outcome: vq27Outcome(record, shared) };
  save();
  void sync()?.flushResults?.();
  // Nobody waits for a match that is over, so no dialog would say it.
  if (shared.status === 'completed') toast(ALREADY_DECIDED, 'warn');
};

/** A copy from before attempts were counted answers the revision that it was opened at. */
export function completeAttempts({ nights }: StateDocument): void {
  for (const match of nights.flatMap(night => night.matches)) {
    if (match.vqVenueRemote && match.venueRevision) match.venueAttemptRevision ??= match.venueRevision;
  }
}
