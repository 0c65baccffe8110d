/** The fixed targets and labels that rules, setup and stored matches share. */

export const numbersUpTo = (last: number): string[] => Array.from({ length: last }, (_, index) => String(index + 1));

export const CRICKET_TARGETS = ['20', '19', '18', '17', '16', '15', 'Bull'];
/** T is any treble, D any double. */
export const MICKEY_TARGETS = ['20', '19', '18', '17', '16', '15', 'T', 'D', 'Bull'];
export const HALF_IT_DEFAULT = ['ANY', '15', '16', 'D', '17', '18', 'T', '19', '20', 'Bull'];
export const HALF_IT_LEGACY = ['20', '19', '18', '17', '16', '15', 'D', 'T', 'Bull'];
export const V30_BERMUDA_DEFAULT = ['12', '13', '14', 'D', '15', '16', '17', 'T', '18', '19', '20', 'Bull', 'DB'];
/** The lowest number of a Tactics board. */
export const TACTICS_RANGES = [15, 13, 12];

export const CRICKET_VARIANTS = [
  ['standard', 'Standard Cricket'],
  ['no-score', 'No Score Cricket'],
  ['tactics', 'Tactics'],
  ['random', 'Random Cricket'],
  ['cutthroat', 'Cut-Throat Cricket'],
] as const;

/** Total Darts is no longer offered; stored games are still played and shown. */
export const TOTAL_DARTS_DISCIPLINES = [
  ['301', '301 D/D'],
  ['501', '501 S/D'],
  ['high', 'High Score · 5 rounds'],
  ['cricket', 'Cricket · No Score'],
  ['halvers', 'Halvers'],
] as const;
export const TOTAL_DARTS_HALVERS = ['20', '19', 'T', '18', 'D', '17', '16', '3C', '15', '14', '57'];
