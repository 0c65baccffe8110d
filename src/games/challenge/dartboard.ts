/** The dartboard: which numbers stand side by side, and in which colours. */
import type { Hit } from '../../domain/darts';

/** Clockwise from the top. */
export const V45_BOARD_ORDER = [20, 1, 18, 4, 13, 6, 10, 15, 2, 17, 3, 19, 7, 16, 8, 11, 14, 9, 12, 5];

const positionOf = (number: unknown) => V45_BOARD_ORDER.indexOf(Number(number));
const numberAt = (position: number) => String(V45_BOARD_ORDER.at(position % V45_BOARD_ORDER.length));

/** A number between its two neighbours; empty for what is not on the board. */
export function v47WedgeNumbers(centre: unknown): string[] {
  const position = positionOf(centre);
  return position < 0 ? [] : [-1, 0, 1].map(step => numberAt(position + step));
}

export function oppositeNumber(number: unknown): string | null {
  const position = positionOf(number);
  return position < 0 ? null : numberAt(position + 10);
}

export type Colour = 'black' | 'white' | 'red' | 'green';

export function v45DartColour({ ring, number, miss }: Pick<Hit, 'ring' | 'number'> & Partial<Hit>): Colour | null {
  if (miss) return null;
  if (number === 'SB') return 'green';
  if (number === 'DB') return 'red';
  const position = positionOf(number);
  if (position < 0) return null;
  const colours: Colour[] = ring === 'S' ? ['black', 'white'] : ['red', 'green'];
  return colours[position % 2]!;
}
