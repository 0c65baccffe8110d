/** How a Golf game begins, by itself or as a stage of a league night, and how it is taken up again. */
import { nowISO, seasonFor, shuffled, uid } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfGame, Id, NightRecord, PlayerId } from '../../data/records';
import { saveSoon } from '../../data/save';
import { vqRememberGameSelection } from '../../domain/games/selection';
import { attemptStart, golfById, nightById, openGolf, rememberBackgroundLeague } from '../../domain/open-play';
import { v44GolfFormatInfo } from './rules/courses';

function newGame(
  date: string,
  golfers: readonly PlayerId[],
  leagueNightId: Id | null,
  leagueStageNumber: number | null,
  course: unknown,
): GolfGame {
  const { key, start } = v44GolfFormatInfo(course);
  return {
    id: uid('golf'),
    leagueNightId,
    leagueStageNumber,
    date,
    season: seasonFor(date),
    status: 'active',
    boardNumber: 1,
    participantIds: [...golfers],
    participants: golfers.map((playerId, seat) => ({
      id: uid('golfplayer'),
      playerId,
      seatNumber: seat + 1,
      boardNumber: 1,
    })),
    currentHoleKey: String(start),
    currentTarget: String(start),
    phase: 'regular',
    playoffRequired: false,
    playoffRound: 0,
    activePlayoffIds: [],
    currentTurnOrder: [...golfers],
    currentPlayerIndex: 0,
    roundComplete: false,
    darts: [],
    holeResults: [],
    finalResults: null,
    createdAt: nowISO(),
    completedAt: null,
    golfFormat: key,
    throwOrder: [...golfers],
  };
}

/** The way back from a game of its own leads to the picker, and to the night that runs beside it. */
function rememberOrigin(): void {
  vqRememberGameSelection('party-golf');
  state.ui.scorerOriginCategory = state.ui.gameCategory || 'party';
  ops.v48ReplaceHistorySnapshot?.();
  rememberBackgroundLeague();
}

/** Refuses with an error whose message is for the user. */
export function startGolf(
  date: string,
  playerIds: readonly PlayerId[],
  shuffle = false,
  leagueNightId: Id | null = null,
  leagueStageNumber: number | null = null,
  course: unknown = '18',
): GolfGame {
  const golfers = [...new Set(playerIds)];
  if (!golfers.length) throw new Error('Choose at least one player.');
  return attemptStart(() => {
    if (!leagueNightId) rememberOrigin();
    const game = newGame(date, shuffle ? shuffled(golfers) : golfers, leagueNightId, leagueStageNumber, course);
    state.golfGames.push(game);
    openGolf(game);
    return game;
  });
}

export function v44ResumeGolf(game: GolfGame | undefined): void {
  if (!game || game.status === 'complete' || nightById(game.leagueNightId)?.status === 'cancelled') return;
  openGolf(game);
  saveSoon();
  ops.renderApp();
}

/** What league nights know of whether a stage may start. */
export const golfStageGuards = {
  /** The night is paused or concluded. */
  nightPaused: (_night: NightRecord): boolean => false,
  stageUnlocked: (_night: NightRecord, _stageNumber: number): boolean => true,
};

/** Answers the new game; nothing when the stage is none of Golf, or its game is taken up again. */
export function startGolfStage(night: NightRecord, stageNumber: number): GolfGame | undefined {
  if (golfStageGuards.nightPaused(night)) throw new Error('Resume this night before starting a stage.');
  const plan = night.stagePlans?.find(({ number }) => number === stageNumber);
  if (night.status === 'cancelled' || plan?.type !== 'golf') return;
  // What has begun goes on, also when a correction has opened an earlier stage again.
  const begun = golfById(plan.golfGameId);
  if (begun && begun.status !== 'complete') return void v44ResumeGolf(begun);
  if (!golfStageGuards.stageUnlocked(night, stageNumber)) throw new Error(`Complete Stage ${stageNumber - 1} first.`);

  const { status, golfGameId, winnerId } = plan;
  return attemptStart(
    () => {
      const game = startGolf(night.date, plan.participantIds, false, night.id, stageNumber, plan.golfFormat);
      if (!golfById(game.id)) throw new Error('Golf stage could not be created.');
      Object.assign(plan, { status: 'in-progress', golfGameId: game.id, winnerId: null });
      return game;
    },
    () => Object.assign(plan, { status, golfGameId, winnerId }),
  );
}
