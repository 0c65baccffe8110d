/** The numbers of the board that the players, or the two sides, of Killer own. */
import type { CompetitorId } from '../../data/records';
import { randomNumbers } from './random-numbers';

const typedNumbers = (text: unknown) =>
  String(text ?? '')
    .split(',')
    .map(Number)
    .filter(number => !Number.isNaN(number));

export const onBoard = (number: number) => Number.isInteger(number) && number >= 1 && number <= 20;

/** `typed` has the numbers in throwing order, with commas between them. */
export function killerNumbersFor(
  ids: readonly CompetitorId[],
  mode: unknown = 'automatic',
  typed: unknown = '',
  sides = false,
): Record<CompetitorId, string> {
  const numbers = mode === 'manual' ? typedNumbers(typed) : randomNumbers(ids.length);
  const complete = numbers.length === ids.length && numbers.every(onBoard);
  const unique = new Set(numbers).size === numbers.length;
  if (sides && !(complete && unique)) {
    throw new Error('Team Killer needs exactly 2 unique Team numbers from 1 to 20.');
  }
  if (!complete) throw new Error(`Killer needs exactly ${ids.length} player numbers from 1 to 20.`);
  if (!unique) throw new Error('Every Killer player needs a unique number.');
  return Object.fromEntries(ids.map((id, place) => [id, String(numbers[place])]));
}
