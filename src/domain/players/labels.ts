/** How a player's level and experience are put into words. */
import { P2_LEVELS } from '../../core/profile';

export const p2LevelLabel = (level: unknown): string =>
  P2_LEVELS.find(([value]) => value === Number(level))?.[1] ?? 'Unrated';

export function p2MatchesLabel(count: unknown): string {
  const matches = Number(count) || 0;
  return `${matches} ${matches === 1 ? 'Match' : 'Matches'}`;
}
