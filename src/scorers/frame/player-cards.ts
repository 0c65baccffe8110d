/** The cards on which Golf, Half It and the Cricket family show who plays. */
import { styleSheet } from '../../core/styles';
import { lettersOf } from '../../page/kit';
import css from './player-cards.css?inline';

styleSheet('vq-player-cards', 'scorer', css);

/** For the style of a card: its name takes its size from that. */
export const nameLetters = (name: string): string => `--letters: ${lettersOf(name)}`;

/** For the style of what holds the cards: all scores are written as large as the longest allows. */
export const digitsOf = (scores: readonly (number | string)[]): string =>
  `--digits: ${Math.max(2, ...scores.map(score => String(score).length))}`;

export const cardSizes = (scores: readonly number[]): string => `--players: ${scores.length}; ${digitsOf(scores)}`;
