/** Who plays with whom: everyone alone, or two sides whose members take turns. */
import { isRecord, listOf, recordsIn, type Unchecked } from '../../core/json';
import { nameOf } from '../../data/document';
import type { CompetitorId, GolfGame, Id, MatchRecord, MatchSide, PlayerId, PlayMode } from '../../data/records';
import { T65_TEAM_CHALLENGES } from '../games/challenge-games';
import { distinctPlayerIds } from '../players/participants';
import type { Game } from './thrower';

/** A match, a golf game, or an older record that people took part in. */
export type Contested = Unchecked<MatchRecord & GolfGame & OlderFields>;
interface OlderFields {
  participants: unknown;
  kind: unknown;
  stageId: unknown;
  roundId: unknown;
  competitionMatchId: unknown;
  /** Of a draft of the setup. */
  turnOrder: unknown;
}
export type Contest = Contested | null | undefined;

const T64_PLAY_MODES: readonly unknown[] = ['individual', 'teams'] satisfies PlayMode[];
const isPlayMode = (value: unknown): value is PlayMode => T64_PLAY_MODES.includes(value);

export function getPlayMode(contest: Contest): PlayMode {
  const mode = contest?.playMode ?? 'individual';
  if (!isPlayMode(mode)) throw new Error(`Unsupported playMode ${mode}.`);
  return mode;
}

export const isTeamPlay = (contest: Contest): boolean => getPlayMode(contest) === 'teams';

export const getMatchSides = (contest: Contest): MatchSide[] =>
  isTeamPlay(contest) && Array.isArray(contest?.sides) ? contest.sides : [];

const membersOf = (side: MatchSide): PlayerId[] => (Array.isArray(side?.playerIds) ? side.playerIds : []);

/** The first side's members, then the second's: what a team match keeps as its `playerIds`. */
export const sideMembers = (sides: readonly MatchSide[]): PlayerId[] => sides.flatMap(membersOf);

export const getSideForPlayer = (contest: Contest, playerId: unknown): MatchSide | null =>
  getMatchSides(contest).find(side => membersOf(side).includes(playerId as PlayerId)) ?? null;

export const t65SideOf = (contest: Contest, sideId: unknown): MatchSide | null =>
  getMatchSides(contest).find(side => side.id === sideId) ?? null;

/** Whoever scores: the two sides, else every player or golfer. */
export function competitorIds(game: Game): CompetitorId[] {
  if (isTeamPlay(game)) return getMatchSides(game).map(side => side.id);
  const { playerIds, participantIds }: Contested = game;
  return (playerIds ?? participantIds) as PlayerId[];
}

export const filled = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > 0;

function participants(contest: Contested): unknown[] {
  if (isTeamPlay(contest)) return sideMembers(getMatchSides(contest));
  if (filled(contest.playerIds)) return contest.playerIds;
  if (filled(contest.participantIds)) return contest.participantIds;
  if (filled(contest.participants)) return contest.participants.filter(isRecord).map(seat => seat.playerId ?? seat.id);
  return [contest.a, contest.b];
}

export const getParticipantPlayerIds = (contest: Contested): PlayerId[] => distinctPlayerIds(participants(contest));

export interface WinnerReference {
  kind: 'side' | 'player';
  id: Id;
}

export function resolveMatchWinner(contest: Contested): WinnerReference | null {
  const kind = isTeamPlay(contest) ? 'side' : 'player';
  const id = kind === 'side' ? contest.winnerSideId : contest.winnerId;
  return typeof id === 'string' && id.trim() ? { kind, id } : null;
}

export interface ParticipantResult {
  participated: boolean;
  sideId: Id | null;
  outcome: 'win' | 'loss' | 'completed' | 'none';
}

function outcomeFor(contest: Contested, competitor: CompetitorId | null): ParticipantResult['outcome'] {
  const winner = resolveMatchWinner(contest);
  if (winner) return winner.id === competitor ? 'win' : 'loss';
  return contest.status === 'completed' || contest.status === 'complete' ? 'completed' : 'none';
}

/** How it ended for one player; every member of a side shares its result, dart or no dart. */
export function getParticipantResult(contest: Contested, playerId: PlayerId): ParticipantResult {
  if (!getParticipantPlayerIds(contest).includes(playerId)) {
    return { participated: false, sideId: null, outcome: 'none' };
  }
  const sideId = getSideForPlayer(contest, playerId)?.id ?? null;
  return { participated: true, sideId, outcome: outcomeFor(contest, sideId ?? playerId) };
}

export const isWinningParticipant = (contest: Contested, playerId: PlayerId): boolean =>
  getParticipantResult(contest, playerId).outcome === 'win';

/** A side's own name, else those of its members. */
export const t641SideLabel = (side: MatchSide | null | undefined): string =>
  side?.displayName?.trim() || side?.playerIds.map(nameOf).join(' & ') || 'Team';
export const t65SideLabel = t641SideLabel;

/** Those who play together stand together: "A & B vs C & D". */
export function opponentsOf(game: Game): string {
  const sides = isTeamPlay(game) ? getMatchSides(game).map(membersOf) : competitorIds(game).map(id => [id]);
  return sides.map(members => members.map(nameOf).join(' & ')).join(' vs ');
}

/**
 * What a shared match tells of its players, one after another, in a list for each that play together: a team match names
 * those of its first side first.
 */
export function opposing<One>(players: readonly One[], template: Contest): One[][] {
  const first = template?.playMode === 'teams' && listOf(recordsIn(template.sides)[0]?.playerIds).length;
  return first ? [players.slice(0, first), players.slice(first)] : players.map(player => [player]);
}

/** The type is a start score; older records have it as a number. */
export const isX01 = (contest: Contest): boolean =>
  (isRecord(contest?.engine) && contest.engine.kind === 'x01') || /^\d{2,4}$/.test(String(contest?.type));

const TARGET_TYPES: readonly unknown[] = ['cricket', 'mickey'];
/** Cricket of any variant, or Mickey. */
export const isTargetGame = (contest: Contest): boolean => TARGET_TYPES.includes(contest?.type);

export const t641IsTeamX01 = (contest: Contest): boolean => isTeamPlay(contest) && isX01(contest);
export const t65IsTeamTarget = (contest: Contest): boolean => isTeamPlay(contest) && isTargetGame(contest);
/** A relay: each side plays one shared routine, its members taking turns. */
export const t65IsTeamChallenge = (contest: Contest): boolean =>
  isTeamPlay(contest) && T65_TEAM_CHALLENGES.some(game => game === contest?.challengeGame);
export const t65IsExpandedTeam = (contest: Contest): boolean => t65IsTeamTarget(contest) || t65IsTeamChallenge(contest);
