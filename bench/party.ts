/** The longest of the practice games, played through its real rules. */

import { uid } from '../src/core/clock';
import { state } from '../src/data/document';
import { holdSaving } from '../src/data/save';
import { aGame, throwDarts } from '../src/testing/games/challenges';

const PLAYERS = 8;
const TURNS = 33 * PLAYERS;

/** The characters that 99 Darts for eight takes: at most while it runs, and once it has ended. */
export function ninetyNineSizes(): { running: number; ended: number } {
  const match = aGame('practice-99-at', Array.from({ length: PLAYERS }, () => uid('player')).join(' '));
  const size = () => JSON.stringify(state.nights).length;
  return holdSaving(() => {
    throwDarts(match, `${'T20 S20 - / '.repeat(TURNS - 1)} T20 S20 -`);
    const running = size();
    throwDarts(match, '/');
    return { running, ended: size() };
  });
}
