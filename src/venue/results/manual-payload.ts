/** A result that the host has typed in: places and scores, and not one dart. */
import { nowISO } from '../../core/clock';
import { clone, isRecord, type JsonRecord } from '../../core/json';
import type { Id, MatchRecord } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { byPosition, playersIn } from '../../domain/players/player-ids';
import { isTeamPlay, isX01 } from '../../domain/sides/sides';
import type { ResultPayload } from '../../sync/results/payloads';
import type { MatchOutcome, OutcomeRow } from '../play/confirmation';

export const templateOf = (match: VenueMatch): JsonRecord => match.matchConfig?.template ?? {};

/**
 * A type counts here when isX01 accepts the template or when it is exactly x01, cricket or mickey
 * in either letter case. The typed score is then read as legs won.
 */
export const isPlayedInLegs = (match: VenueMatch): boolean =>
  isX01(templateOf(match)) || /^(x01|cricket|mickey)$/i.test(String(templateOf(match).type));

export type ManualPayload = ResultPayload & { outcome: MatchOutcome };

/** The rows and the winner are of sides, or of players by their shared ids. */
export function vq27ManualPayload(match: VenueMatch, rows: Required<OutcomeRow>[], winner: Id): ManualPayload {
  const template = clone(templateOf(match));
  // Shared and local ids are paired by their position alone, so lists of different length would
  // leave somebody without a partner.
  const [players, participants] = [playersIn(template), match.participantIds ?? []];
  if (players.length !== participants.length) throw new Error('The match’s player map is incomplete. Refresh first.');
  const inLegs = isPlayedInLegs(match);
  // Only digits pass: "2" does, while "2.5", "-1" and an empty score do not. So Number(row.score)
  // gives legWins a whole number.
  if (inLegs && !rows.every(row => /^\d+$/.test(row.score))) {
    throw new Error('Enter whole-number legs won for each player or side.');
  }
  const teams = isTeamPlay(template);
  // A side keeps its id. A player's shared id becomes the local one at the same position: with
  // participants [s1, s2] and players [a, b], s2 becomes b.
  const keyOf = (id: Id) => (teams ? id : byPosition(participants, players).get(id)!);
  // One of the two is null, depending on whether a side or a player has won.
  const [winnerId, winnerSide] = teams ? [null, winner] : [keyOf(winner), null];
  const completedAt = nowISO();
  const places = (name: string) =>
    rows.map(row => ({ [name]: keyOf(row.id), position: row.place, measurement: row.score }));
  // The template comes first so that the fields below replace its own. Without darts there are no
  // legs and no engine.
  const record = {
    ...template,
    status: 'completed',
    completedAt,
    vqManualHostResult: true,
    vqParticipantMap: players.map((localPlayerId, place) => ({
      localPlayerId,
      canonicalPlayerId: participants[place],
    })),
    winnerId,
    ...(teams && { winnerSideId: winner }),
    legs: [],
    engine: null,
    legWins: Object.fromEntries(inLegs ? rows.map(row => [keyOf(row.id), Number(row.score)]) : []),
    setWins: {},
    finalResults: places('playerId').map(row => ({ ...row, manual: true })),
    result: {
      ...(isRecord(template.result) && template.result),
      winnerParticipantId: winnerId,
      winnerSideKey: winnerSide,
      ranking: { basis: 'Host-entered score', rows: places(teams ? 'sideKey' : 'participantId') },
    },
  };
  // The outcome keeps the ids as they were entered, while the match record and winnerLocalPlayerId
  // carry local player ids.
  return {
    source: 'vq-vantor-lab',
    schema: 'vq-result-v1',
    gameType: match.gameType ?? '',
    match: record as unknown as MatchRecord,
    result: { status: 'completed', completedAt, winnerLocalPlayerId: winnerId, manual: true },
    outcome: { contract: 'vq-outcome-v1', participants, winner: teams ? null : winner, winnerSide, rows },
  };
}
