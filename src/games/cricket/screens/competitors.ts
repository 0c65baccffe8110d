/** Who plays and who throws, as the screens name them. */
import { nameOf } from '../../../data/document';
import type { CompetitorId, MatchRecord, PlayerId } from '../../../data/records';
import { competitorIds, isTeamPlay, t65SideLabel, t65SideOf } from '../../../domain/sides/sides';
import { openDarts, scorerOf, type TargetEvent, targetEngine, throwerOf } from '../engine';

export const competitorLabel = (match: MatchRecord, id: CompetitorId): string =>
  isTeamPlay(match) ? t65SideLabel(t65SideOf(match, id)) : nameOf(id);

export interface Competitor {
  id: CompetitorId;
  index: number;
  label: string;
  members: PlayerId[];
  team: boolean;
}

export const m13aCompetitors = (match: MatchRecord): Competitor[] =>
  competitorIds(match).map((id, index) => ({
    id,
    index,
    label: competitorLabel(match, id),
    members: t65SideOf(match, id)?.playerIds ?? [id],
    team: isTeamPlay(match),
  }));

/** A competitor has the same one of four colours on its card, over its column and in its history. */
export const toneOf = ({ index }: Pick<Competitor, 'index'>): string => `tone-${index % 4}`;

export interface CurrentThrower {
  playerId: PlayerId;
  scoreId: CompetitorId;
  /** Of the side; empty for a player. */
  competitorLabel: string;
  team: boolean;
}

export function m13aCurrent(match: MatchRecord): CurrentThrower {
  const [team, scoreId] = [isTeamPlay(match), scorerOf(match)];
  const { playerId } = throwerOf(match);
  return { playerId, scoreId, competitorLabel: team ? competitorLabel(match, scoreId) : '', team };
}

/** The round that the current competitor is throwing; it never reads past a limit. */
export function currentRound(match: MatchRecord, limit: number): number {
  const round = (targetEngine(match).rounds?.[scorerOf(match)] ?? 0) + 1;
  return limit ? Math.min(round, limit) : round;
}

export function dartsOfTurn(match: MatchRecord): TargetEvent[] {
  const count = openDarts(match);
  const { playerId } = throwerOf(match);
  const last = count ? targetEngine(match).events.slice(-count) : [];
  return last.filter(dart => dart.playerId === playerId && scorerOf(match, dart) === scorerOf(match));
}
