/**
 * A player's profile. Whoever stores, checks, sends, receives or edits one goes by this table: a new field is a row here,
 * and a control in the two forms that ask for it.
 */
import { clock } from './clock';
import { ISO_ALPHA2 } from './countries';
import { madeForLanguage } from './neighbours';

export const isBlank = (value: unknown): boolean =>
  value === null || value === undefined || (typeof value === 'string' && !value.trim());

/** Text that holds no number stays as it is, for the check to refuse. */
const asNumber = (value: unknown): unknown => {
  if (isBlank(value)) return null;
  const number = Number(value);
  return Number.isNaN(number) ? value : number;
};
const within = (value: unknown, low: number, high: number) =>
  value === null || (Number.isInteger(value) && (value as number) >= low && (value as number) <= high);
const isName = (value: unknown, longest: number) =>
  typeof value === 'string' && value === value.trim() && value.length <= longest;

export const thisYear = () => new Date(clock.now()).getFullYear();

export const normalizeCountry = (value: unknown): string | null =>
  isBlank(value) ? null : String(value).trim().toUpperCase();
export const isValidCountry = (value: unknown) =>
  value === null || (typeof value === 'string' && ISO_ALPHA2.has(value));

export const normalizeEmail = (value: unknown): string | null => (isBlank(value) ? null : String(value).trim());
export const isValidEmailMetadata = (value: unknown) =>
  value === null ||
  (typeof value === 'string' &&
    value.length >= 1 &&
    value.length <= 254 &&
    value === value.trim() &&
    !['\0', '\r', '\n'].some(sign => value.includes(sign)));

export const normalizeManualLevel = asNumber;
export const isValidManualLevel = (value: unknown) => within(value, 1, 5);
export const normalizeYearBorn = asNumber;
export const isValidYearBorn = (value: unknown, currentYear = thisYear()) => within(value, 1900, currentYear);

export const isPreferredDouble = (value: unknown) => typeof value === 'string' && /^(D([1-9]|1\d|20)|DB)$/.test(value);

interface Field<Value> {
  /** Until somebody fills it in. */
  readonly empty: Value;
  fits(value: unknown, currentYear?: number): boolean;
  /** What is kept of a text that was typed. */
  read?(typed: unknown): unknown;
  /** What a value that does not fit is told. */
  refusal?(currentYear: number): string;
  /** For the hosts and the player alone. */
  readonly isPrivate?: true;
  /** Guests have it, too. */
  readonly ofGuests?: true;
}
const field = <Value>(row: Field<Value>) => row;

const country = field<string | null>({
  empty: null,
  fits: isValidCountry,
  read: normalizeCountry,
  refusal: () => 'must be a valid ISO 3166-1 alpha-2 code or null.',
  ofGuests: true,
});

export const PROFILE = {
  realName: field({ empty: '', fits: value => value !== '' && isName(value, 40), ofGuests: true }),
  nickname: field({ empty: '', fits: value => isName(value, 30) }),
  nameMode: field<'real' | 'nickname'>({ empty: 'real', fits: value => value === 'real' || value === 'nickname' }),
  playerType: field<'full' | 'guest'>({
    empty: 'full',
    fits: value => value === 'full' || value === 'guest',
    ofGuests: true,
  }),
  countryFrom: country,
  countryLivesIn: country,
  manualLevel: field<number | null>({
    empty: null,
    fits: isValidManualLevel,
    read: normalizeManualLevel,
    refusal: () => 'must be null or an integer from 1 to 5.',
  }),
  yearBorn: field<number | null>({
    empty: null,
    fits: isValidYearBorn,
    read: normalizeYearBorn,
    refusal: currentYear => `must be null or an integer from 1900 through ${currentYear}.`,
    isPrivate: true,
  }),
  email: field<string | null>({
    empty: null,
    fits: isValidEmailMetadata,
    read: normalizeEmail,
    refusal: () => 'metadata is invalid.',
    isPrivate: true,
  }),
  preferredDouble: field({ empty: '', fits: value => value === '' || isPreferredDouble(value) }),
};

export type Profile = { -readonly [Name in keyof typeof PROFILE]: (typeof PROFILE)[Name]['empty'] };
type AnyField = Field<Profile[keyof Profile]>;
export const PROFILE_FIELDS = Object.entries(PROFILE) as [keyof Profile, AnyField][];

/** Every version of the page knows these. One that is still open from before sends no others, and hashes just these. */
export const FIRST_FIELDS: readonly (keyof Profile)[] = [
  'realName',
  'nickname',
  'nameMode',
  'playerType',
  'countryFrom',
  'countryLivesIn',
  'manualLevel',
  'yearBorn',
  'email',
  'preferredDouble',
];

/** What stands in a record of its profile; the rest is not filled in. */
export const profileIn = (record: Partial<Profile>): Profile =>
  Object.fromEntries(PROFILE_FIELDS.map(([name, { empty }]) => [name, record[name] || empty])) as Profile;

/** What a guest's profile always holds. */
export const UNFILLED = Object.fromEntries(
  PROFILE_FIELDS.flatMap(([name, { empty, ofGuests }]) => (ofGuests ? [] : [[name, empty]])),
) as Partial<Profile>;

export const P2_LEVELS = [
  [1, 'Beginner'],
  [2, 'Developing'],
  [3, 'Intermediate'],
  [4, 'Advanced'],
  [5, 'Expert'],
] as const;

const regionNames = madeForLanguage(locale => new Intl.DisplayNames([locale ?? 'en'], { type: 'region' }));
const knownNames = madeForLanguage(() => new Map<string, string>());

function regionName(code: string): string {
  try {
    return regionNames().of(code) ?? code;
  } catch {
    return code;
  }
}

export function p2CountryName(country: unknown): string {
  const code = String(country ?? '').toUpperCase();
  const known = knownNames();
  if (code && !known.has(code)) known.set(code, regionName(code));
  return known.get(code) ?? '';
}
