/** The turn that the keys of the open scorer enter for. */
import { listOf } from '../core/json';
import { activeGolf, openMatch } from '../domain/open-play';
import { ui653CurrentPlayerId } from '../domain/sides/thrower';
import { meanings } from '../page/second-tap';

/** Differs as soon as a turn, a hole or a leg is over, also where one player throws alone. */
meanings.turn = () => {
  const match = openMatch();
  if (match?.engine) {
    const { visits, rounds, turnNumber, legNumber, decider } = match.engine;
    const done = [listOf(visits).length, rounds, turnNumber, legNumber, decider?.events.length];
    return JSON.stringify([match.id, ui653CurrentPlayerId(match), ...done]);
  }
  const game = activeGolf();
  return game ? JSON.stringify([ui653CurrentPlayerId(game), game.currentHoleKey, game.holeResults.length]) : '';
};
