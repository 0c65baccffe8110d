import { shuffled } from '../../core/clock';

/** So many of the numbers from 1 to 20, by chance and each at most once. */
export const randomNumbers = (count: number): number[] =>
  shuffled(Array.from({ length: 20 }, (_, index) => index + 1)).slice(0, count);
