/** One match in the place of all nights and tournaments of the live document. Nothing is saved, and nothing put back. */
import { seasonFor, today } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord, PlayerId, StagePlan, TournamentRecord } from '../../data/records';
import { begunMatch, enrol, type GameFields, pairsOf, plannedMatch } from './matches';

const AUDIT_NAMES = ['HALVEK', 'OSSIN', 'TAMOR', 'LUVIN', 'PIRRO'];

export interface Installation {
  /** Of the players' ids and the tournament's name: `m13a`. */
  owner: string;
  /** Of the records' ids, where it is not the owner's. */
  prefix?: string;
  game: GameFields;
  /** What the stage of a night says of the game. */
  stage?: JsonRecord;
  gameChoice: string;
  /** What is different in a tournament. */
  inTournament?: JsonRecord;
  /** So many join the roster and play; otherwise four join, and two play. */
  players?: number;
}

function clearPlay(): void {
  Object.assign(state, { nights: [], tournaments: [], currentNightId: null, currentGolfId: null });
  Object.assign(state.ui, {
    competitionContext: null,
    nightMatchId: null,
    currentKind: null,
    page: 'current',
    playHub: false,
  });
}

function openTournament(
  prefix: string,
  [a, b]: PlayerId[],
  { owner, game, gameChoice, inTournament }: Installation,
): void {
  const [id, stageId] = [`${prefix}tourney`, `${prefix}stage`];
  const field = () => [a!, b!];
  const place = { a, b, tournamentId: id, tournamentStageId: stageId };
  const match = plannedMatch(`${prefix}tmatch`, field(), { inputMode: 'dart', ...game, ...inTournament, ...place });
  const stage = {
    id: stageId,
    number: 1,
    name: 'Final',
    type: 'final',
    gameChoice,
    outMode: 'double',
    status: 'active',
  };
  const tournament: TournamentRecord = {
    id,
    eventVersion: 1,
    format: 'event',
    name: `${owner.toUpperCase()} QA CUP`,
    date: today(),
    leagueId: null,
    playerIds: field(),
    seedOrder: field(),
    status: 'active',
    eventStages: [{ ...stage, entrants: field(), matches: [match] }],
  };
  state.tournaments = [tournament];
  ops.rcOpenTournamentMatch(id, stageId, match.id, { persist: false });
}

function openNight(prefix: string, kind: string, ids: PlayerId[], { game, stage }: Installation): void {
  const sides = kind === 'team' ? pairsOf(`${prefix}s`, ids, ['HALVEK & OSSIN', 'TAMOR & LUVIN']) : undefined;
  const match = begunMatch(`${prefix}match`, ids, game, sides);
  const mode = kind === 'league' ? 'league' : 'casual';
  const plan = { number: 1, type: game.type, participantIds: [...ids], status: 'in-progress', ...clone(stage) };
  const night = {
    id: `${prefix}night`,
    mode,
    date: today(),
    season: seasonFor(today()),
    leagueId: null,
    status: 'active',
    participantIds: [...ids],
    participants: [],
    stagePlans: [plan as StagePlan],
    matches: [match],
    currentMatchId: match.id,
    results: null,
  } as unknown as NightRecord;
  Object.assign(state, { nights: [night], currentNightId: night.id });
  Object.assign(state.ui, { currentKind: mode, nightMatchId: match.id });
  ops.renderApp();
}

/** `kind` is `team`, `league` or `tournament`; any other is a casual game of players. */
export function install(kind: string, installation: Installation): void {
  const { owner, prefix = `${owner}_` } = installation;
  const players = kind === 'team' ? 4 : installation.players;
  const ids = enrol(`${owner}_p`, AUDIT_NAMES.slice(0, players ?? 4));
  clearPlay();
  if (kind === 'tournament') openTournament(prefix, ids, installation);
  else openNight(prefix, kind, ids.slice(0, players ?? 2), installation);
}
