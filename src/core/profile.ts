/** What all who show, edit or check a player's profile must agree on: the roster, the account dialogs, the service. */

/** What a guest's profile always holds, and anybody's until it is filled in. */
export const UNFILLED = {
  nickname: '',
  nameMode: 'real',
  manualLevel: null,
  yearBorn: null,
  email: null,
  preferredDouble: '',
};

export const P2_LEVELS = [
  [1, 'Beginner'],
  [2, 'Developing'],
  [3, 'Intermediate'],
  [4, 'Advanced'],
  [5, 'Expert'],
] as const;

let regionNames: Intl.DisplayNames | undefined;
const countryNames = new Map<string, string>();

function regionName(code: string): string {
  try {
    regionNames ??= new Intl.DisplayNames(['en'], { type: 'region' });
    return regionNames.of(code) ?? code;
  } catch {
    return code;
  }
}

export function p2CountryName(country: unknown): string {
  const code = String(country ?? '').toUpperCase();
  if (code && !countryNames.has(code)) countryNames.set(code, regionName(code));
  return countryNames.get(code) ?? '';
}
