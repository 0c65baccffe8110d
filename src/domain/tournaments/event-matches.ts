/** What makes a slot of a stage a match that can be scored. */
import { clone, fieldsOf, type JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import type { Id, MatchRecord, PlayerId, TournamentRecord } from '../../data/records';
import { adopt } from '../match/contract';
import type { MatchContext } from '../match/facts';
import { makeMatch } from '../match/record';
import { type EventStage, type KnockoutBracket, seatedIds } from './records';
import { SPEC_FIELDS, v50GameSpec } from './stage-types';
import { v35ResolveKnockout } from './structures';

declare module '../../core/operations' {
  interface Operations {
    v50DecorateTournamentMatch(match: MatchRecord, event: TournamentRecord, stage: EventStage): MatchRecord;
  }
}

const specOf = (stage: EventStage): JsonRecord =>
  stage.matchSpec ?? v50GameSpec(stage.gameChoice, stage.outMode, stage.number);

export const contextFor = (match: MatchRecord, event: TournamentRecord, stage: EventStage): MatchContext => ({
  type: 'tournament',
  competitionId: event.id,
  stageId: stage.id,
  bracketMatchId: match.id,
});

/** What a discarded attempt leaves behind of the players who made it. */
const LEFT_BY_AN_ATTEMPT = [
  'throwOrder',
  'pendingThrowOrder',
  'startPolicy',
  'startingPlayerId',
  'resolvedStartingPlayerId',
  'setWins',
  'currentSetLegWins',
];

/** Until a match has begun, all that names its players follows its two sides. */
export function followSides(match: MatchRecord): void {
  const ids = seatedIds(match);
  match.playerIds = ids;
  match.participantIds = [...ids];
  match.initialTurnOrder = [...ids];
  match.legWins = Object.fromEntries(ids.map(id => [id, match.legWins?.[id] ?? 0]));
  for (const field of LEFT_BY_AN_ATTEMPT) if (fieldsOf(match)[field]) fieldsOf(match)[field] = undefined;
}

ops.v50DecorateTournamentMatch = (match, event, stage) => {
  // A match that has begun keeps the throwing order and the options it was given in the scorer.
  const begun = Boolean(match.engine || match.startedAt);
  const spec = specOf(stage);
  for (const field of SPEC_FIELDS) if (!begun || !(field in match)) fieldsOf(match)[field] = clone(spec[field]);
  Object.assign(match, { tournamentId: event.id, tournamentStageId: stage.id, stage: stage.number });
  if (match.a === undefined) match.a = match.playerIds?.[0] ?? null;
  if (match.b === undefined) match.b = match.playerIds?.[1] ?? null;
  match.status = match.winnerId ? 'completed' : (match.status ?? 'not-started');
  const context = contextFor(match, event, stage);
  if (!begun) {
    followSides(match);
    match.context = context;
  }
  return adopt(match, null, context);
};

/** Of the match that takes this one's place. Whichever device of the host offers it again, it is the same one. */
export const idAfter = (id: Id): Id => `${id}+`;

/** Of the match that was offered in this place before all others. */
export const firstId = (id: Id): Id => id.replace(/\++$/, '');

/** In place of a cancelled match. That one keeps its id on every device, and stays cancelled. */
export function offerAgain(match: MatchRecord, event: TournamentRecord, stage: EventStage): void {
  const unpublished = { venueCanonicalId: null, venueBoardId: null, venueStatus: undefined, venueRevision: undefined };
  Object.assign(match, { ...unpublished, id: idAfter(match.id), status: 'not-started', startedAt: null });
  ops.v50DecorateTournamentMatch(match, event, stage);
}

/** A pairing of a stage that is one round. It is decorated with its stage, once its id is settled. */
export function v50MakeEventMatch(stage: EventStage, a: PlayerId, b: PlayerId | null, order: number): MatchRecord {
  const { type, scoringMode, bestOf, outMode } = specOf(stage) as unknown as MatchRecord;
  return { ...makeMatch(a, b ?? a, stage.number, type, scoringMode, order, bestOf, outMode), a, b };
}

const isPlayed = ({ engine, startedAt, completedAt }: MatchRecord) => Boolean(engine || startedAt || completedAt);

/** Seats the winners and gives byes and walkovers; a slot that loses its walkover is open again. */
export function rcResolveEventKnockout(knockout: KnockoutBracket<MatchRecord>): KnockoutBracket<MatchRecord> {
  v35ResolveKnockout(knockout, isPlayed);
  for (const match of knockout.rounds?.flat() ?? []) {
    if (match.status === 'completed' && !match.winnerId && !isPlayed(match)) match.status = 'not-started';
  }
  return knockout;
}
