/** A dart as the pads report it: where it landed, whatever the game makes of it. */
export type Ring = 'S' | 'D' | 'T';

export const DARTS_A_TURN = 3;

/** Worked out in one way only: rounded for a screen, another way gives another last digit. */
export const perThreeDarts = (scored: number, darts: number): number => (darts ? (scored / darts) * DARTS_A_TURN : 0);

/** Where one dart landed. */
export interface Hit {
  ring: Ring;
  /** `1` to `20`, `SB`, `DB`, or `0` for a miss. */
  number: string;
  value: number;
  label: string;
  miss?: boolean;
}

const SPECIAL_HITS: Record<string, Hit> = {
  MISS: { ring: 'S', number: '0', value: 0, label: 'Miss', miss: true },
  SB: { ring: 'S', number: 'SB', value: 25, label: 'SB' },
  DB: { ring: 'D', number: 'DB', value: 50, label: 'DB' },
};
const TIMES: Record<Ring, number> = { S: 1, D: 2, T: 3 };

export function dartHit(ring: string, number: string | number): Hit {
  const target = String(number);
  const special = SPECIAL_HITS[target];
  if (special) return { ...special };
  const hit: Ring = ring === 'D' || ring === 'T' ? ring : 'S';
  return { ring: hit, number: target, value: Number(target) * TIMES[hit], label: hit + target };
}
