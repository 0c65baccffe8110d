/** Plays Golf through its real rules. */
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { GolfGame, MatchFormat, NightRecord, PlayerId, StagePlan } from '../../data/records';
import { hfFormat } from '../../domain/match-format';
import '../../games/golf/family';
import { advanceGolfHole, enterGolfDart, finishGolfPlayer, isLastRegularHole } from '../../games/golf/play';
import { currentGolfPlayer } from '../../games/golf/record';
import '../../games/golf/setup/step';
import { m15cLaunchIndividual } from '../../setup/individual';
import { aDocument, aNight } from '../documents';
import { type FakeStorage, useStorage } from '../storage';

/** A fresh document, with nothing to draw. */
export function emptyClubhouse(): FakeStorage {
  ops.renderApp = () => {};
  replaceState(aDocument());
  return useStorage();
}

/** Starts a game as the setup does. */
export const aGolfGame = (
  playerIds: PlayerId[],
  golfFormat = 'front9',
  format: Partial<MatchFormat> = {},
  date = '2026-02-01',
): GolfGame =>
  m15cLaunchIndividual({
    date,
    gameId: 'party-golf',
    playerIds,
    startingPlayerId: playerIds[0],
    matchFormat: hfFormat(format),
    bestOf: 1,
    participantMode: 'individual',
    golfFormat,
  }) as GolfGame;

/** Adds a league night whose second stage is the Back 9, for `b` and `a`. */
export function aGolfNight(): { night: NightRecord; plan: StagePlan } {
  const stage = { id: 'stage', number: 2, type: 'golf', golfFormat: 'back9', participantIds: ['b', 'a'] };
  const plan = { ...stage, status: 'not-started', golfGameId: null, winnerId: null } as unknown as StagePlan;
  const night = aNight('night', [], { mode: 'league', participantIds: ['a', 'b'], stagePlans: [plan] });
  state.nights.push(night);
  return { night, plan };
}

/** Darts by their types, `double:2` for a double as the second dart, and `stop`. */
export function throwDarts(game: GolfGame, darts: string): void {
  for (const dart of darts.split(' ')) {
    const [type = '', used] = dart.split(':');
    if (type === 'stop') finishGolfPlayer(game);
    else enterGolfDart(game, type, { completionConfirmed: Boolean(used), dartsUsed: Number(used) });
  }
}

/** Everyone on the hole throws one dart, by default a wrong number, and stops. */
export function throwHole(game: GolfGame, darts: Record<PlayerId, string> = {}): void {
  while (!game.roundComplete) throwDarts(game, `${darts[currentGolfPlayer(game)!] ?? 'wrong'} stop`);
}

export function playHole(game: GolfGame, darts: Record<PlayerId, string> = {}): void {
  throwHole(game, darts);
  advanceGolfHole(game);
}

/** The rest of the course, every hole alike. */
export function playCourse(game: GolfGame, darts: Record<PlayerId, string> = {}): void {
  while (!isLastRegularHole(game)) playHole(game, darts);
  playHole(game, darts);
}
