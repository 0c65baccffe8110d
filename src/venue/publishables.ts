/** The matches that the host could offer to other devices now, of every event that is open. */
import { today } from '../core/clock';
import { clone, type JsonRecord } from '../core/json';
import { state } from '../data/document';
import type { Id, MatchRecord, NightRecord, StagePlan, TournamentRecord } from '../data/records';
import { matchTitle } from '../domain/games/labels/match';
import { unstartMatch } from '../domain/match/taking-back/restart';
import { laterOptions } from '../domain/nights/options';
import { stageDone, syncNightStages } from '../domain/nights/progress';
import { mayBeginEarly } from '../domain/nights/scheduling';
import { eventKeyOf, golfStageId, venuePlaces } from '../domain/nights/shared-night';
import { ensureStagePlans, isGolfStage, stageMatches } from '../domain/nights/stages/plans';
import { nightById, nightCanResume } from '../domain/open-play';
import { v50EventStageMatches } from '../domain/tournaments/matches';
import { type EventStage, hasBothSides, stagesOf, v35TournamentById } from '../domain/tournaments/records';
import { hasEntrants, v50EventStageComplete } from '../domain/tournaments/stages';
import { settleShared } from '../intake/defaults/play';
import type { Publishable } from '../sync/runtime';
import { m22Terminal } from './record';

/**
 * The first stage that is not done, or null when all are, in which case the night offers nothing.
 */
const m22CurrentLeagueStage = (night: NightRecord): StagePlan | null =>
  syncNightStages(night).find(plan => !stageDone(night, plan)) ?? null;

/**
 * Stages without entrants are passed over, so an empty stage does not hold up the search.
 */
const m22CurrentTournamentStage = (tournament: TournamentRecord): EventStage | null =>
  stagesOf(tournament).find(stage => hasEntrants(stage) && !v50EventStageComplete(stage)) ?? null;

/**
 * The pattern is anchored at both ends, so `result` goes but a longer name that merely begins with
 * it stays. Only `vqOfficialResult` takes any ending.
 */
const OF_PLAY =
  /^(engine|finishUndo|undoStack|result|finalResults|vqQuickConfirmed|vqOfficialResult.*|vqRemoteResultPayload)$/;

/** How the match is set up, and nothing of what was thrown in it. */
function m22SafeMatchTemplate(match: MatchRecord): JsonRecord {
  // The work is done on a clone, because taking back the start must not touch the match that is
  // being played or kept here.
  const copy = settleShared(clone(match));
  if (copy.status !== 'not-started') unstartMatch(copy);
  const template = Object.fromEntries(Object.entries(copy).filter(([name]) => !OF_PLAY.test(name)));
  // These fields come last and so override whatever the copy still holds, which makes each
  // template look unplayed.
  return { ...template, status: 'not-started', startedAt: null, completedAt: null, winnerId: null };
}

/**
 * What the matches of one stage or casual night have in common; the match itself supplies the ids,
 * the players and the game.
 */
interface Origin {
  eventType: string;
  eventKey: string;
  stageNumber: number;
  leagueNightLocalId: string | null;
  context: JsonRecord;
  date: string;
}

/**
 * `context` and `date` are taken out first because they belong inside `matchConfig`, while the
 * rest of the origin is spread over the top level.
 */
function publishable(template: JsonRecord, gameType: string, { context, date, ...origin }: Origin): Publishable {
  const localMatchId = String(template.id);
  // A list of its own, so that the offer and its template do not share one array.
  const localPlayerIds = [...(template.playerIds as string[])];
  return {
    localMatchId,
    ...origin,
    localPlayerIds,
    gameType,
    matchConfig: { localMatchId, ...context, template, date },
  };
}

const offer = (match: MatchRecord, origin: Origin) =>
  publishable(m22SafeMatchTemplate(match), matchTitle(match), origin);

/**
 * Closed are completed, cancelled, bye, forfeit and void; any other status still counts as open.
 */
const isOpen = (match: MatchRecord) => !m22Terminal(match.status);
const isPractice = (match: MatchRecord) => match.challengeCategory === 'practice' || match.type.startsWith('practice-');

const ofCasualGame = ({ id, date, matches }: NightRecord): Publishable[] =>
  matches
    .filter(match => match.status !== 'completed')
    .map(match =>
      offer(match, {
        eventType: isPractice(match) ? 'practice' : 'casual',
        eventKey: `casual:${id}`,
        stageNumber: 1,
        leagueNightLocalId: null,
        context: { contextType: 'casual' },
        date,
      }),
    );

/**
 * The filter can be exchanged: current offers use `isOpen`, while `publishedOf` passes
 * `wasOffered`. Golf ignores it, because a golf stage makes a single offer without looking at
 * matches.
 */
function ofStage(night: NightRecord, plan: StagePlan, isOffered = isOpen): Publishable[] {
  const { number: stageNumber, participantIds, golfFormat } = plan;
  const origin = {
    eventType: 'league',
    eventKey: eventKeyOf(night),
    stageNumber,
    leagueNightLocalId: night.id,
    context: { contextType: 'league', localNightId: night.id, stageNumber, ...laterOptions(night) },
    date: night.date,
  };
  if (!isGolfStage(plan)) {
    return stageMatches(night, plan)
      .filter(isOffered)
      .map(match => offer(match, origin));
  }
  // The whole golf stage stands in for one match. Its id is derived from the night and the stage
  // number, so the same stage can be found again under the same id.
  const golf = {
    id: golfStageId(night, stageNumber),
    type: 'golf',
    stage: stageNumber,
    golfFormat: golfFormat || '18',
    playerIds: [...participantIds],
    participantIds: [...participantIds],
  };
  return [publishable(golf, 'golf', origin)];
}

/**
 * Unlike `isOpen` this keeps completed matches, since they were published too; a canonical id is
 * the proof of it.
 */
const wasOffered = (match: MatchRecord) => Boolean(match.venueCanonicalId) && match.status !== 'cancelled';

export function publishedOf(eventId: Id): Publishable[] {
  const tournament = v35TournamentById(eventId);
  if (tournament) return stagesOf(tournament).flatMap(stage => ofEventStage(tournament, stage, wasOffered));
  const night = nightById(eventId);
  // `ofStage` does not filter golf, so golf plans need this test beforehand: a plan counts if it
  // has a game id or the snapshot holds a shared copy under the stage's id.
  const wasOnOffer = (plan: StagePlan) => plan.golfGameId || venuePlaces.sharedCopyOf(golfStageId(night!, plan.number));
  const plans = ensureStagePlans(night).filter(plan => !isGolfStage(plan) || wasOnOffer(plan));
  return plans.flatMap(plan => ofStage(night!, plan, wasOffered));
}

function ofLeagueNight(night: NightRecord): Publishable[] {
  const current = m22CurrentLeagueStage(night);
  if (!current) return [];
  // With stage 2 current, stage 3 can be offered as well, but stage 4 cannot, even if it may begin
  // early.
  const overlaps = (plan: StagePlan) =>
    night.allowStageOverlap && plan.number === current.number + 1 && mayBeginEarly(plan);
  return ensureStagePlans(night)
    .filter(plan => plan === current || overlaps(plan))
    .flatMap(plan => ofStage(night, plan));
}

/** The night goes on, on the boards, and this device runs it. */
export function isRunForBoards(night: NightRecord): boolean {
  const { vqPaused, vqConcluded, scoringLocation, vqVenueProxy, vqRemoteOnly, vqSharedHost } = night;
  // Any one of these keeps the night off the boards. A remote-only night is the exception when it
  // also has `vqSharedHost`: then that flag does not hold it back.
  const kept =
    vqPaused || vqConcluded || scoringLocation === 'device' || vqVenueProxy || (vqRemoteOnly && !vqSharedHost);
  return !kept && nightCanResume(night);
}

function ofNight(night: NightRecord): Publishable[] {
  if (!isRunForBoards(night)) return [];
  return night.mode === 'casual' ? ofCasualGame(night) : ofLeagueNight(night);
}

function ofEventStage({ id, date }: TournamentRecord, stage: EventStage, isOffered = isOpen): Publishable[] {
  const origin = {
    eventType: 'tournament',
    eventKey: `tournament:${id}`,
    stageNumber: stage.number,
    leagueNightLocalId: null,
    context: { contextType: 'tournament', tournamentId: id, tournamentStageId: stage.id, stageNumber: stage.number },
    date: String(date || today()),
  };
  // A match whose sides are not both known is held back, even when it is open.
  return v50EventStageMatches(stage)
    .filter(match => hasBothSides(match) && isOffered(match))
    .map(match => offer(match, origin));
}

function ofTournament(tournament: TournamentRecord): Publishable[] {
  const { eventVersion, status } = tournament;
  // The chain gives false or null if the event has no version, is over or cancelled, or has no
  // unfinished stage with entrants; each of these yields an empty list.
  const stage =
    eventVersion && status !== 'completed' && status !== 'cancelled' && m22CurrentTournamentStage(tournament);
  return stage ? ofEventStage(tournament, stage) : [];
}

export const m22Publishables = (): Publishable[] => [
  ...state.nights.flatMap(ofNight),
  ...(state.tournaments ?? []).flatMap(ofTournament),
];
