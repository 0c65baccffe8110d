/** For the first three places; every other gives one. */
const SEASON_POINTS = [4, 3, 2];

export const seasonPointsFor = (place: number): number => SEASON_POINTS[place - 1] ?? 1;
