/** Cricket for two at a hundred darts a leg, played through the real engine. */
import { uid } from '../src/core/clock';
import { ops } from '../src/core/operations';
import type { MatchRecord } from '../src/data/records';
import { hfFormat } from '../src/domain/match-format';
import { startTarget, throwDarts } from '../src/testing/games/cricket';

/** 96 darts, hits nearly all, after which the player who began lacks only the 15 and the Bull. */
const LONG_WAY = `${'S20 S19 S18 next S20 S19 S18 next '.repeat(12)}${'S17 S16 S17 next S16 S17 S16 next '.repeat(4)}`;

const PLAYERS = [uid('player'), uid('player')].join(' ');

const sizeOf = (match: MatchRecord) => JSON.stringify(match).length;

/** Its starter wins with the 99th dart. */
const throwLeg = (match: MatchRecord) => throwDarts(match, `${LONG_WAY} T15 DB SB`);

export function targetMatchSizes() {
  const running = sizeOf(throwDarts(startTarget('standard', PLAYERS), `${LONG_WAY} S15 S15 S15 next S15 S15 S15`));
  const ended = sizeOf(throwLeg(startTarget('standard', PLAYERS)));
  const bestOfThree = startTarget('standard', PLAYERS, { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) });
  do throwLeg(bestOfThree);
  while (ops.hfAdvanceLeg(bestOfThree));
  if (bestOfThree.legs.length !== 3) throw new Error('The match did not take three legs.');
  return { running, ended, bestOfThree: sizeOf(bestOfThree) };
}
