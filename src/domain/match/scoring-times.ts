/** When a game was scored in. */
import { recordsIn } from '../../core/json';
import type { IsoTime } from '../../data/records';
import { type Game, ui653IsGolf } from '../sides/thrower';

const logsOf = (game: Game): unknown[] =>
  ui653IsGolf(game) ? [game.darts] : [game.legs, game.engine?.visits, game.engine?.events, game.engine?.currentDarts];

/** One time for each leg, visit or dart that the game holds, in no order; empty where an older version noted none. */
export const scoringTimes = (game: Game): IsoTime[] =>
  logsOf(game)
    .flatMap(log => recordsIn(log))
    .map(({ timestamp, completedAt }) => String(timestamp ?? completedAt ?? ''));
