/** The records of tournaments. Hand-made and older ones may lack almost any field. */
import { type JsonRecord, recordsIn, type Unchecked } from '../../core/json';
import { state } from '../../data/document';
import type { Id, MatchRecord, PlayerId, TournamentRecord } from '../../data/records';
import { v50EventStageMatches } from './matches';

/** Two seats and their winner: all that a match of the older model is. */
export interface TournamentMatchSlot {
  id: Id;
  a?: PlayerId | null;
  b?: PlayerId | null;
  winnerId?: PlayerId | null;
  status?: string;
}

export interface TournamentRound<Match = TournamentMatchSlot> {
  number: number;
  matches: Match[];
}

/** Match `i` of a round is fed by the matches `2i` and `2i + 1` of the round before. */
export interface KnockoutBracket<Match = TournamentMatchSlot> {
  rounds: Match[][];
}

export interface TournamentGroup<Match = TournamentMatchSlot> {
  name: string;
  playerIds: PlayerId[];
  rounds: TournamentRound<Match>[];
}

/** A stage of the older model. Each is played by the whole field. */
export interface TournamentStage {
  name: string;
  format: string;
  rounds?: TournamentRound[];
  knockout?: KnockoutBracket;
}

/** What the organiser chooses for a stage of a staged event. */
export interface DraftEventStage {
  number: number;
  name: string;
  type: string;
  gameChoice: string;
  outMode: string;
  groupCount: number;
  advancePerGroup: number;
  advanceCount: number;
}

/** Once it is built, a stage holds just one of `groups`, `rounds`, `knockout` and `matches`. */
export interface EventStage extends DraftEventStage {
  id: Id;
  status: 'locked' | 'ready' | 'active' | 'completed';
  entrants?: PlayerId[];
  matchSpec?: JsonRecord;
  groups?: TournamentGroup<MatchRecord>[];
  rounds?: TournamentRound<MatchRecord>[];
  knockout?: KnockoutBracket<MatchRecord>;
  matches?: MatchRecord[];
}

declare module '../../data/records' {
  interface TournamentRecord {
    name?: string;
    date?: string;
    /** `event` for a staged event. */
    format?: string;
    status?: string;
    eventStages?: Unchecked<EventStage>[];
    logoData?: string;
    boardCount?: number;
    playerIds?: PlayerId[];
    /** The field in the order of its placement. */
    seedOrder?: PlayerId[];
    seeding?: string;
    createdAt?: IsoTime;
    updatedAt?: IsoTime;
    completedAt?: IsoTime | null;
    /** How many seeds of a hosted draw have been shown. */
    liveDraw?: { revealed: number };

    // The older model.
    groupCount?: number;
    qualifiers?: number;
    stageFormats?: string[];
    rounds?: TournamentRound[];
    knockout?: KnockoutBracket | null;
    groups?: TournamentGroup[];
    stages?: TournamentStage[];
    matches?: TournamentMatchSlot[];
    bracket?: unknown;
    /** Of a staged event, only in what its host publishes. */
    championId?: PlayerId | null;
    winnerId?: PlayerId | null;
  }
}

export const v35TournamentById = (id: unknown): TournamentRecord | undefined =>
  state.tournaments?.find(tournament => tournament.id === id);

export const stagesOf = (event: TournamentRecord): EventStage[] => recordsIn<EventStage>(event.eventStages);

/** A match of a staged event, with all that holds it. `index` is the stage's place. */
export interface EventMatch {
  tournament: TournamentRecord;
  stage: EventStage;
  match: MatchRecord;
  index: number;
}

export function v50FindEventMatch(
  event: TournamentRecord,
  stageId: Id,
  matchId: Id,
): Partial<Omit<EventMatch, 'tournament'>> {
  const stages = stagesOf(event);
  const index = stages.findIndex(stage => stage.id === stageId);
  const stage = stages[index];
  return stage ? { stage, index, match: v50EventStageMatches(stage).find(match => match.id === matchId) } : {};
}

export const hasBothSides = ({ a, b }: TournamentMatchSlot): boolean => Boolean(a && b);

export const seatedIds = ({ a, b }: TournamentMatchSlot): PlayerId[] => [a, b].filter(id => typeof id === 'string');

export const isUnplayed = ({ status, engine, winnerId }: MatchRecord): boolean =>
  status === 'not-started' && !engine && !winnerId;

/** Begun on another device of the host, which alone has its darts. */
export const isBegunElsewhere = ({ status, engine, winnerId }: MatchRecord): boolean =>
  status === 'in-progress' && !engine && !winnerId;

/** Cancelled on its own: whoever plays on needs its winner. */
export const isCalledOff = ({ status, engine, winnerId }: MatchRecord): boolean =>
  status === 'cancelled' && !engine && !winnerId;
