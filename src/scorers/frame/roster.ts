/** How many competitors a scorer shows side by side. */
import { styleSheet } from '../../core/styles';
import css from './large-roster.css?inline';

// In the last layer, so that it holds against the grid of any game.
styleSheet('vq-large-roster', 'device', css);

const MOST_AT_EASE = 5;
const MOST_IN_GRID = 8;

/** For the root of a scorer. */
export const rosterMark = (competitors: number): string | false => competitors > MOST_AT_EASE && 'm28-large-roster';

/** More cards than the grid holds stand in one row that scrolls, marked `roster-strip`. */
export const standsInStrip = (competitors: number): boolean => competitors > MOST_IN_GRID;
