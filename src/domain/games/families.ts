/** The four families that every game belongs to. */

export type GameFamilyId = 'x01' | 'cricket' | 'practice' | 'party';

export interface GameFamily {
  readonly id: GameFamilyId;
  readonly label: string;
  readonly setupLabel: string;
  /**
   * The name of a CSS custom property with its leading dashes, ready to be put inside `var()`.
   */
  readonly colorToken: string;
  readonly description: string;
}

const FAMILIES: GameFamily[] = [
  {
    id: 'x01',
    label: 'X01',
    setupLabel: 'X01 FAMILY',
    colorToken: '--vq-family-x01',
    description: '301 · 501 · 701 · 1001 · Custom',
  },
  {
    id: 'cricket',
    label: 'Cricket',
    setupLabel: 'CRICKET FAMILY',
    colorToken: '--vq-family-cricket',
    description: 'Cricket, Tactics and Mickey',
  },
  {
    id: 'practice',
    label: 'Practice',
    setupLabel: 'PRACTICE',
    colorToken: '--vq-family-practice',
    description: 'Focused board routines',
  },
  {
    id: 'party',
    label: 'Party',
    setupLabel: 'PARTY',
    colorToken: '--vq-family-party',
    description: 'Group games and Golf',
  },
];

/**
 * Freezing is shallow, so each family is frozen as well as the list. The order carries over to the
 * catalogue, which walks the families in turn.
 */
export const VQ_GAME_FAMILIES: readonly GameFamily[] = Object.freeze(FAMILIES.map(family => Object.freeze(family)));

export const vqGameFamilies = (): readonly GameFamily[] => VQ_GAME_FAMILIES;
export const vqGameFamily = (familyId: unknown): GameFamily | null =>
  VQ_GAME_FAMILIES.find(family => family.id === familyId) ?? null;

/**
 * Needed because a prefix is not always a family: 'mickey-1' belongs to cricket. The keys must
 * match the alternatives in the pattern of `vqGameFamilyFor`, whose assertion depends on it.
 */
const FAMILY_BY_PREFIX: Record<string, GameFamilyId> = {
  x01: 'x01',
  cricket: 'cricket',
  mickey: 'cricket',
  practice: 'practice',
  party: 'party',
};

/** The family of a game id; a bare "golf" has none. */
export function vqGameFamilyFor(gameId: unknown): GameFamilyId | null {
  // The hyphen is required, so 'x01-501' gives 'x01' while a bare 'x01' gives nothing. Null
  // becomes the text 'null' and does not match either.
  const prefix = /^(x01|cricket|mickey|practice|party)-/.exec(String(gameId))?.[1];
  return prefix ? FAMILY_BY_PREFIX[prefix]! : null;
}

/** The inline style by which an element, and all in it, shows the family's colour. */
export const vqGameFamilyAccentStyle = (familyId: unknown): string => {
  const family = vqGameFamily(familyId);
  return family ? `--vq-current-family-accent:var(${family.colorToken})` : '';
};
