/** The groups that open every report. */
import { seasonFor } from '../../core/clock';
import { type Group, group } from '../runner';

/**
 * Tests the first and last day of each season, where a wrong boundary would show. Each call gives
 * a title and its check as a pair, and `Object.fromEntries` turns the pairs into the group's
 * table.
 */
const inSeason = (date: string, season: string) => [`${date} is ${season}`, () => seasonFor(date).name === season];

export const CORE_GROUPS: Group[] = [
  group(
    'Seasons',
    Object.fromEntries([
      inSeason('2026-01-01', 'Spring'),
      inSeason('2026-04-30', 'Spring'),
      inSeason('2026-05-01', 'Summer'),
      inSeason('2026-08-31', 'Summer'),
      inSeason('2026-09-01', 'Autumn'),
      inSeason('2026-12-31', 'Autumn'),
    ]),
  ),
];
