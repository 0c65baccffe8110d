/** The fixed targets and labels that rules, setup and stored matches share. */

export const CRICKET_TARGETS = ['20', '19', '18', '17', '16', '15', 'Bull'];
/** T is any treble, D any double. */
export const MICKEY_TARGETS = ['20', '19', '18', '17', '16', '15', 'T', 'D', 'Bull'];
export const HALF_IT_DEFAULT = ['ANY', '15', '16', 'D', '17', '18', 'T', '19', '20', 'Bull'];
export const HALF_IT_LEGACY = ['20', '19', '18', '17', '16', '15', 'D', 'T', 'Bull'];
/** The lowest number of a Tactics board. */
export const TACTICS_RANGES = [15, 13, 12];
