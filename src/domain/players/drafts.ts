import type { PlayerId } from '../../data/records';

/** Who is named in what is being set up, and stands in no record yet. Each setup adds its own. */
export const draftedPlayers: (() => readonly PlayerId[])[] = [];
