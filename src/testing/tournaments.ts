/** Staged events for tests, in a document of their own with nothing to draw. */
import { ops } from '../core/operations';
import { replaceState } from '../data/document';
import type { MatchRecord, PlayerId, TournamentRecord } from '../data/records';
import { v50EventStageMatches } from '../domain/tournaments/matches';
import '../domain/tournaments';
import { newStagedEvent } from '../domain/tournaments/creation';
import { rcTournamentPlayableMatches } from '../domain/tournaments/match-states';
import { type DraftEventStage, stagesOf } from '../domain/tournaments/records';
import { v50NewDraftStage } from '../domain/tournaments/stage-types';
import { aDocument, aPlayer } from './documents';
import { useStorage } from './storage';

/** `p1`, `p2`, and so on. */
export const aField = (size: number): PlayerId[] => Array.from({ length: size }, (_, seed) => `p${seed + 1}`);

/** A stage's type, or what differs from the defaults of its type. */
export type StageWish = string | Partial<DraftEventStage>;

export const draftStages = (wishes: readonly StageWish[]): DraftEventStage[] =>
  wishes
    .map(wish => (typeof wish === 'string' ? { type: wish } : wish))
    .map((own, index) => ({ ...v50NewDraftStage(own.type, index), ...own }));

export function inDocument(tournament: TournamentRecord): TournamentRecord {
  useStorage();
  ops.renderApp = () => {};
  replaceState(aDocument({ players: tournament.playerIds!.map(id => aPlayer(id)), tournaments: [tournament] }));
  return tournament;
}

export function anEvent(size: number, ...wishes: StageWish[]): TournamentRecord {
  const playerIds = aField(size);
  const stages = draftStages(wishes);
  return inDocument(newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages }));
}

export const matchesOf = (event: TournamentRecord, stage = 0): MatchRecord[] =>
  v50EventStageMatches(stagesOf(event)[stage]);

export const stageOf = (event: TournamentRecord, match: MatchRecord) =>
  stagesOf(event).find(({ id }) => id === match.tournamentStageId)!;

/** Records a result without a dart; by default the better seed wins. */
export function decide(event: TournamentRecord, match: MatchRecord, winner?: PlayerId): void {
  const better = event.playerIds!.find(id => match.playerIds.includes(id))!;
  ops.rcFinalizeTournamentMatch(event, stageOf(event, match), match, winner ?? better, false);
}

/** Decides every match that can be played now. */
export function decideRound(event: TournamentRecord): void {
  for (const { match } of rcTournamentPlayableMatches(event)) decide(event, match);
}
