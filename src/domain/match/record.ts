/** The record of one match, from which every game is scored. */
import { uid } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import type { MatchRecord, PlayerId } from '../../data/records';

const RULES = ['straight', 'double', 'master'] as const;
export type X01Rule = (typeof RULES)[number];

export const ruleOr = (value: unknown, otherwise: X01Rule): X01Rule => RULES.find(rule => rule === value) ?? otherwise;

/** A new match between two players, or of one player alone, not yet stored anywhere. */
export function makeMatch(
  a: PlayerId,
  b: PlayerId,
  stage: number,
  type: string,
  scoringMode: boolean | null,
  order: number,
  bestOf: number | null = null,
  outMode = 'double',
  extra: JsonRecord = {},
): MatchRecord {
  const { inMode, inputMode, ...given } = clone(extra);
  const playerIds = a === b ? [a] : [a, b];
  return {
    id: uid('match'),
    stage,
    type,
    scoringMode,
    order,
    boardNumber: 1,
    playerIds,
    status: 'not-started',
    winnerId: null,
    startedAt: null,
    completedAt: null,
    cancelledAt: null,
    bestOf: bestOf ?? (type === '301' ? 3 : 1),
    outMode: ruleOr(outMode, 'double'),
    inMode: ruleOr(inMode, 'straight'),
    inputMode: inputMode === 'dart' ? 'dart' : 'round',
    legWins: Object.fromEntries(playerIds.map(id => [id, 0])),
    legs: [],
    engine: null,
    ...given,
  };
}
