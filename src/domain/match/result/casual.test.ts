/*
 * Seals a finished casual game, then archives the same night, and compares which winner and side
 * fields each result keeps. Games that are still running or belong to a league must be refused
 * unchanged.
 */
import { expect, it } from 'vitest';
import type { MatchRecord } from '../../../data/records';
import { aMatch, aNight } from '../../../testing/documents';
import { aSidedMatch } from '../../../testing/games/sides';
import { archiveCasualRecord, ui6511SealCasual } from './casual';

const SIDES = ['winnerId', 'winnerSideId', 'playMode', 'sides'];
/**
 * Tests for the presence of a field, not its value: a `winnerId` of null in a game between sides
 * still counts as kept.
 */
const kept = (result: object | null | undefined) => SIDES.filter(field => field in (result ?? {})).join(' ');

// Archiving drops more than sealing. A players' game loses `winnerSideId` and `playMode`, X01
// between sides loses `sides`, and Cricket between sides loses none of the four.
it.each<[string, MatchRecord, string, string]>([
  ['players', aMatch('m'), 'winnerId winnerSideId playMode', 'winnerId'],
  ['X01 between sides', aSidedMatch('a', 'b'), SIDES.join(' '), 'winnerId winnerSideId playMode'],
  ['Cricket between sides', aSidedMatch('a', 'b', { type: 'cricket' }), SIDES.join(' '), SIDES.join(' ')],
])('a sealed game says who has won: %s', (_name, match, sealed, archived) => {
  const team = Boolean(match.sides);
  Object.assign(match, { status: 'completed', [team ? 'winnerSideId' : 'winnerId']: 'one' });
  const night = aNight('n', [match]);
  expect(ui6511SealCasual(night, match)).toBe(true);
  expect(kept(night.casualResult)).toBe(sealed);
  const { completedAt } = night;
  expect(night).toMatchObject({ status: 'complete', casualResult: { gameType: match.type, bestOf: 1 } });
  // An old date tells the two roads apart: sealing again keeps it, archiving writes the present
  // time. ISO times of one form sort as text, so `>=` can compare them.
  night.completedAt = '2020-01-01';
  ui6511SealCasual(night, match);
  expect(night.completedAt).toBe('2020-01-01');
  expect(archiveCasualRecord(night)).toBe(true);
  expect(kept(night.casualResult)).toBe(archived);
  expect(night.completedAt! >= completedAt!).toBe(true);
});

it('only a casual game that is over is sealed', () => {
  const running = aNight('n', [aMatch('m', { status: 'in-progress' })]);
  const league = aNight('l', [aMatch('m', { status: 'completed' })], { mode: 'league' });
  expect([
    archiveCasualRecord(running),
    archiveCasualRecord(league),
    ui6511SealCasual(league, league.matches[0]),
  ]).toEqual([false, false, false]);
  expect([running.status, league.status]).toEqual(['active', 'active']);
});
