/** How a player's level and experience are put into words. */

export const P2_LEVELS = [
  [1, 'Beginner'],
  [2, 'Developing'],
  [3, 'Intermediate'],
  [4, 'Advanced'],
  [5, 'Expert'],
] as const;

export const p2LevelLabel = (level: unknown): string =>
  P2_LEVELS.find(([value]) => value === Number(level))?.[1] ?? 'Unrated';

export function p2MatchesLabel(count: unknown): string {
  const matches = Number(count) || 0;
  return `${matches} ${matches === 1 ? 'Match' : 'Matches'}`;
}
