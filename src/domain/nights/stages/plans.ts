/** The stages of a league night: their plans, their matches and their players. */
import { uid } from '../../../core/clock';
import { recordsIn } from '../../../core/json';
import { state } from '../../../data/document';
import type { GolfGame, MatchRecord, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { golfById } from '../../open-play';
import { stageConfig } from './config';

export const MOST_STAGES = 12;

/** The choice key of a stage, from the fields of its matches. */
export function stageChoice(type: string, scoring: unknown, bestOf = 1, variant = 'standard'): string {
  if (type === 'golf' || isPartyStage(type) || type.startsWith('practice-')) return type;
  if (type === 'cricket' && variant !== 'standard') return `cricket:${variant}`;
  if (type === 'cricket' || type === 'mickey') return `${type}:${scoring ? 1 : 0}`;
  return `${type}:${bestOf}`;
}

/** Of a choice key, or of a plan. */
export const isPartyStage = (stage: string | StagePlan): boolean =>
  String(typeof stage === 'string' ? stage : stage.type).startsWith('party-');

export const isGolfStage = (plan: StagePlan): boolean => plan.type === 'golf';

/** Groups and scoresheets stay as they were generated. */
export const hasFixedMatches = (plan: StagePlan): boolean => Boolean(plan.vq46Groups || plan.vq46Sheet);

export const golfGameOf = (plan: StagePlan): GolfGame | undefined =>
  plan.golfGameId ? golfById(plan.golfGameId) : undefined;

export const stageMatches = (night: NightRecord, plan: StagePlan): MatchRecord[] =>
  (night.matches ?? []).filter(match => match.stage === plan.number);

/** From its first score on, a stage can no longer be changed. */
export const stageStarted = (night: NightRecord, plan: StagePlan): boolean =>
  isGolfStage(plan)
    ? Boolean(plan.golfGameId)
    : stageMatches(night, plan).some(match => match.status !== 'not-started');

/** Played to its end, or given up. */
export const isResolved = ({ status }: MatchRecord): boolean => status === 'completed' || status === 'cancelled';

/** Completed and, when it is shared, confirmed by an official result. */
export const vq46Accepted = (match: MatchRecord): boolean =>
  match.status === 'completed' &&
  (!match.venueCanonicalId || (match.venueStatus === 'completed' && Boolean(match.vqOfficialResultId)));

export function statusOfMatches(matches: readonly MatchRecord[]): string {
  if (matches.length && matches.every(isResolved)) return 'completed';
  return matches.some(match => match.status !== 'not-started') ? 'in-progress' : 'not-started';
}

/** The plan that the matches of an older night's stage must have come from. */
function stageFromMatches(number: number, matches: MatchRecord[], everyone: readonly PlayerId[]): StagePlan {
  const first = matches[0]!;
  const { scoringMode = null, bestOf = 1, outMode = 'double', cricketVariant = 'standard', targets = null } = first;
  const type = String(first.type);
  const players = matches.flatMap(match => match.playerIds ?? []);
  return {
    id: uid('stage'),
    number,
    choice: stageChoice(type, scoringMode, bestOf, cricketVariant),
    type,
    scoringMode,
    bestOf,
    outMode,
    cricketVariant,
    targets,
    participantIds: [...new Set(players.length ? players : everyone)],
    status: statusOfMatches(matches),
    golfGameId: null,
    winnerId: null,
  };
}

/** An older night is read whatever it holds: a stage that could not be played is left out. */
function plannedStage(choice: string, everyone: readonly PlayerId[], number: number): StagePlan[] {
  try {
    return [stageConfig(choice, everyone, number)];
  } catch {
    return [];
  }
}

function golfStage(night: NightRecord, number: number, golfGames: GolfGame[]): StagePlan[] {
  const game = golfGames.find(golf => golf.id === night.stage3GolfId);
  const done = game?.status === 'complete' || night.stage3Status === 'completed';
  return plannedStage('golf', night.participantIds ?? [], number).map(plan => ({
    ...plan,
    golfGameId: night.stage3GolfId ?? null,
    status: done ? 'completed' : game ? 'in-progress' : 'not-started',
    winnerId: game?.winnerId ?? night.stage3WinnerId ?? null,
  }));
}

/** Gives a league night from before there were stage plans the plans that it was played by. */
export function upgradeNightStages(night: NightRecord, golfGames: GolfGame[]): NightRecord {
  if (night.mode === 'casual' || (Array.isArray(night.stagePlans) && night.stagePlans.length)) return night;
  night.matches ??= [];
  const everyone = night.participantIds ?? [];
  const matches = recordsIn<MatchRecord>(night.matches);
  const numbers = [...new Set(matches.map(match => match.stage))];
  const plans = numbers.map(number =>
    stageFromMatches(
      number,
      matches.filter(match => match.stage === number),
      everyone,
    ),
  );
  if (!plans.length && everyone.length >= 2)
    plans.push(stageConfig(everyone.length === 3 ? '301:3' : '501:1', everyone, 1));
  if (!plans.some(plan => plan.number === 2)) {
    if (night.stage2Type) plans.push(...plannedStage(stageChoice(night.stage2Type, night.stage2Scoring), everyone, 2));
    else if ('stage3Status' in night) plans.push(...plannedStage('cricket:1', everyone, 2));
  }
  if ('stage3Status' in night || night.stage3GolfId) {
    plans.push(...golfStage(night, Math.max(3, plans.length + 1), golfGames));
  }
  night.stagePlans = plans.sort((a, b) => a.number - b.number);
  return night;
}

/** The plans of a night of any age; none for a casual game. */
export function ensureStagePlans(night: NightRecord | null | undefined): StagePlan[] {
  if (!night || night.mode === 'casual') return [];
  const plans = upgradeNightStages(night, state.golfGames).stagePlans!;
  for (const plan of plans) {
    const game = golfGameOf(plan);
    if (game) game.leagueStageNumber ||= plan.number;
  }
  return plans;
}

export const stageByNumber = (night: NightRecord | null | undefined, number: unknown): StagePlan | undefined =>
  ensureStagePlans(night).find(plan => plan.number === Number(number));

/** The night's players are those of its stages. Whoever has a seat keeps it. */
export function updateNightParticipants(night: NightRecord): void {
  const seats = night.participants ?? [];
  night.participantIds = [...new Set(ensureStagePlans(night).flatMap(plan => plan.participantIds))];
  night.participants = night.participantIds.map(
    (playerId, place) =>
      seats.find(seat => seat.playerId === playerId) ?? {
        id: uid('nightplayer'),
        playerId,
        seatNumber: place + 1,
        boardNumber: 1,
      },
  );
}
