/** An official result goes into the match that it is of, once for each revision; then its night or tournament moves on. */
import { liveStandings } from '../../competition/night/standings/standings';
import { messageOf } from '../../core/errors';
import { clone, fieldsOf, type JsonRecord, type Unchecked } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfGame, MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { save } from '../../data/save';
import { keepsAssignedOptions } from '../../domain/match/result/assignment';
import type { Played } from '../../domain/match/result/shared';
import { syncNightStages } from '../../domain/nights/progress';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { golfGameOf, isGolfStage, stageByNumber } from '../../domain/nights/stages/plans';
import { golfById } from '../../domain/open-play';
import { playersIn } from '../../domain/players/player-ids';
import { makeRoomForCorrection } from '../../domain/tournaments/corrections';
import { v50EventStageMatches } from '../../domain/tournaments/matches';
import { stagesOf } from '../../domain/tournaments/records';
import { golfScorecard } from '../../games/golf/screens/scorecards';
import { checkGolf, knownIn } from '../../intake/import/records';
import { rcRequire, rcValidateMatchPlayers, recordsAt } from '../../intake/import/references';
import { matchCard } from '../../match-end/match-card';
import { screensOf } from '../../scorers/family-screens';
import type { OfficialResult } from '../../sync/backend/answers';
import type { ResultPayload } from '../../sync/results/payloads';
import { homeOf, m22CanonicalPlayerToLocal, nightOf } from '../local-records';
import { sharedMatch } from '../record';
import { BoardResult } from './board-result';

const RESULT_FIELDS = [
  'engine',
  'legs',
  'legWins',
  'setWins',
  'currentSetLegWins',
  'lastTransition',
  'winnerId',
  'winnerSideId',
  'challengeTies',
  'result',
  'finalResults',
];

export function withoutEvidence({ match: _match, golf: _golf, ...rest }: ResultPayload): ResultPayload {
  return rest;
}

/** After the service was put back to an older copy, in which a match may have come to another result. */
export function forgetOfficialRevisions(): void {
  const ofTournaments = (state.tournaments ?? []).flatMap(stagesOf).flatMap(v50EventStageMatches);
  const records: Played[] = [...state.nights.flatMap(night => night.matches), ...ofTournaments, ...state.golfGames];
  for (const record of records) if (record.vqOfficialResultId) record.vqOfficialResultRevision = 0;
  save();
}

/** A record never moves to another official result, only to a later revision of its own. */
function isNews(record: Played | undefined, { id, revision = 1 }: OfficialResult): boolean {
  if (!record?.vqOfficialResultId || record.vqOfficialResultRevision === 0 || record.vqAwaitsDarts) return true;
  return record.vqOfficialResultId === id && Number(revision) > (record.vqOfficialResultRevision ?? 1);
}

/** Darts that the host has overruled by hand stay on their device, to be sent as evidence. */
const wouldLoseDarts = (copy: Played | undefined, { resultPayload }: OfficialResult): boolean =>
  Boolean(resultPayload?.result?.manual && copy?.vqVenueRemote && !copy.vqQuickConfirmed && !copy.vqOfficialResultId);

function acceptedRecord({ resultPayload }: OfficialResult, { matchConfig, participantIds }: VenueMatch): JsonRecord {
  const sharedIds = matchConfig?.canonicalParticipantIds ?? participantIds ?? [];
  const localIds = sharedIds.map(m22CanonicalPlayerToLocal);
  return BoardResult.reconcile(matchConfig?.template ?? {}, resultPayload, sharedIds, localIds);
}

const officialFields = (result: OfficialResult, accepted: JsonRecord) => ({
  completedAt: result.completedAt || accepted.completedAt,
  venueStatus: 'completed',
  vqOfficialResultId: result.id,
  vqOfficialResultRevision: Number(result.revision ?? 1),
  vqAwaitsDarts: undefined,
  vqRemoteResultPayload: clone(withoutEvidence(result.resultPayload!)),
});

function moveNightOn(night: NightRecord): void {
  syncNightStages(night);
  if (night.status !== 'complete') return;
  night.tieGroups = [];
  night.results = liveStandings(night).map((row, place) => ({ ...row, displayOrder: place + 1, tieGroup: null }));
}

/** A result that cannot be taken says why on its record, and is tried again. Answers whether anything has changed. */
function tryOn(record: MatchRecord | StagePlan, otherwise: string, take: () => void): boolean {
  try {
    take();
    if (record.vqResultReconciliationError) record.vqResultReconciliationError = undefined;
    return true;
  } catch (error) {
    const before = record.vqResultReconciliationError;
    record.vqResultReconciliationError = messageOf(error) || otherwise;
    return record.vqResultReconciliationError !== before;
  }
}

const LISTS = ['visits', 'events'];

/** The rules of an import, and one look at what the pages make of it: what they cannot show would lock them for good. */
function expectSound(match: MatchRecord): void {
  const label = 'The result';
  rcValidateMatchPlayers(match, label, knownIn(state).players);
  for (const part of [match.engine ?? {}, ...recordsAt(match, 'legs', label)]) {
    for (const list of LISTS) recordsAt(part as JsonRecord, list, label);
  }
  String(matchCard(match, true));
  String(screensOf(match)?.log(match, false));
}

/** The match stays as it was when the result, or what follows from it, fails. */
function takeResult(match: MatchRecord, result: OfficialResult, shared: VenueMatch, moveOn: () => void): void {
  const accepted = acceptedRecord(result, shared);
  rcRequire(
    keepsAssignedOptions(shared.matchConfig!.template!, accepted),
    'The result changed an assigned game option.',
  );
  // A corrected result may have put another player into a tournament's match since it was published.
  rcRequire(
    playersIn(accepted).every(id => match.playerIds.includes(id)),
    'The result identity map does not match the assignment.',
  );
  const told = RESULT_FIELDS.filter(field => accepted[field] !== undefined).map(field => [field, accepted[field]]);
  const news = { ...Object.fromEntries(told), status: 'completed', ...officialFields(result, accepted) };
  expectSound({ ...match, ...news } as MatchRecord);
  const before = Object.fromEntries(Object.keys(news).map(field => [field, fieldsOf(match)[field]]));
  Object.assign(match, news);
  try {
    moveOn();
  } catch (error) {
    Object.assign(match, before);
    throw error;
  }
}

function applyToMatch(result: OfficialResult, shared: VenueMatch): boolean {
  const home = homeOf(shared.matchConfig!.localMatchId);
  if (!home || !isNews(home.match, result) || wouldLoseDarts(home.match, result)) return false;
  const winnerBefore = home.match.winnerId;
  return tryOn(home.match, 'The accepted score needs Player reconciliation.', () =>
    takeResult(home.match, result, shared, () => {
      if ('night' in home) return moveNightOn(home.night);
      // Later stages were built from the result that this one corrects.
      if (winnerBefore && winnerBefore !== home.match.winnerId)
        makeRoomForCorrection(home.tournament, home.stage, home.match);
      ops.rcResolveTournamentProgress(home.tournament, home.stage);
    }),
  );
}

function officialGolf(result: OfficialResult, shared: VenueMatch, night: NightRecord, plan: StagePlan): GolfGame {
  const accepted = acceptedRecord(result, shared);
  const courseOf = ({ golfFormat }: Unchecked<StagePlan>) => String(golfFormat || '18');
  // Of all records only a game that its host played alone names no type.
  rcRequire(
    (accepted.type ?? 'golf') === 'golf' && courseOf(accepted) === courseOf(plan),
    'The result changed the assigned Golf course.',
  );
  // A result that was entered by hand has none of these.
  const unplayed = { date: night.date, season: night.season, darts: [], holeResults: [], currentTurnOrder: [] };
  return {
    ...unplayed,
    // Or one by hand, whose place the darts take, would still count as one.
    vqManualHostResult: undefined,
    ...accepted,
    id: shared.matchConfig!.localMatchId,
    status: 'complete',
    leagueNightId: night.id,
    leagueStageNumber: plan.number,
    venueCanonicalId: shared.id,
    ...officialFields(result, accepted),
  } as unknown as GolfGame;
}

function expectSoundGolf(game: GolfGame): void {
  checkGolf(game, knownIn(state));
  for (const list of ['holeResults', 'darts']) recordsAt(game, list, 'The result');
  String(golfScorecard(game));
}

function m22ApplyRemoteGolfResult(result: OfficialResult, shared: VenueMatch): boolean {
  const night = nightOf(shared);
  const plan = stageByNumber(night, shared.matchConfig?.stageNumber ?? shared.stageNumber);
  const known = golfById(shared.matchConfig?.localMatchId);
  if (!night || !plan || !isGolfStage(plan) || !isNews(known, result)) return false;
  return tryOn(plan, 'Golf result needs Player reconciliation.', () => {
    const game = officialGolf(result, shared, night, plan);
    expectSoundGolf(game);
    // A game begun before the night was shared would stay open for ever.
    const begun = golfGameOf(plan);
    if (begun && begun !== known && begun.status !== 'complete') begun.status = 'cancelled';
    if (known) Object.assign(known, game);
    else state.golfGames.push(game);
    Object.assign(plan, { golfGameId: game.id, status: 'completed', winnerId: game.winnerId });
    moveNightOn(night);
  });
}

function apply(result: OfficialResult): boolean {
  const shared = sharedMatch(result.matchId);
  if ((result.approvalState ?? 'accepted') !== 'accepted' || !result.id || !shared?.matchConfig?.localMatchId) {
    return false;
  }
  return (shared.matchConfig.template?.type === 'golf' ? m22ApplyRemoteGolfResult : applyToMatch)(result, shared);
}

export function m22ApplyRemoteResults(results: readonly OfficialResult[] = []): boolean {
  if (!results.filter(apply).length) return false;
  save();
  ops.m22RefreshRemoteView();
  return true;
}
