/** Which games are offered, family by family. */
import { PARTY_GAMES, PRACTICE_GAMES } from './challenge-games';
import { type GameFamily, type GameFamilyId, vqGameFamilies, vqGameFamily, vqGameFamilyFor } from './families';

export type GameChoice = readonly [gameId: string, label: string];

const CATALOG: Record<GameFamilyId, readonly GameChoice[]> = {
  x01: [
    ['x01-301', '301'],
    ['x01-501', '501'],
    ['x01-701', '701'],
    ['x01-1001', '1001'],
    ['x01-custom', 'Custom X01'],
  ],
  cricket: [
    ['cricket-standard', 'Cricket'],
    ['cricket-tactics', 'Tactics'],
    ['cricket-random', 'Random Cricket'],
    ['cricket-cutthroat', 'Cut-Throat Cricket'],
    ['mickey-1', 'Mickey Mouse · Scoring'],
    ['mickey-0', 'Mickey Mouse · No Scoring'],
  ],
  practice: PRACTICE_GAMES.map(({ key, label }) => [`practice-${key}`, label]),
  party: [...PARTY_GAMES.map(({ key, label }): GameChoice => [`party-${key}`, label]), ['party-golf', 'Darts Golf']],
};

/** The games of a family in their order; an unknown family gives the party games. */
export const gameCatalog = (familyId: string): readonly GameChoice[] => CATALOG[vqGameFamily(familyId)?.id ?? 'party'];

export interface CatalogRow {
  id: string;
  label: string;
  family: GameFamilyId;
  familyIdentity: GameFamilyId;
  sourceCategory: GameFamilyId;
}

export const vqGameCatalog = (): CatalogRow[] =>
  vqGameFamilies().flatMap(({ id: family }) =>
    gameCatalog(family).map(([id, label]) => ({
      id,
      label,
      family: vqGameFamilyFor(id) ?? family,
      familyIdentity: family,
      sourceCategory: family,
    })),
  );

export type GameDefinition = Omit<CatalogRow, 'familyIdentity'> & {
  familyIdentity: Pick<GameFamily, 'id' | 'label' | 'colorToken'> | null;
};

export function vqGameDefinition(gameId: unknown): GameDefinition | null {
  const row = vqGameCatalog().find(game => game.id === gameId);
  if (!row) return null;
  const family = vqGameFamily(row.familyIdentity);
  return {
    ...row,
    familyIdentity: family && { id: family.id, label: family.label, colorToken: family.colorToken },
  };
}

/** The no-score forms of two games share the tile, the place and the marks of the scoring ones. */
const SCORING_FORM = new Map([
  ['cricket-no-score', 'cricket-standard'],
  ['mickey-0', 'mickey-1'],
]);
export const m15bCanonicalGameId = (gameId: unknown): string => {
  const id = String(gameId ?? '');
  return SCORING_FORM.get(id) ?? id;
};

/** Every id that stands for the same game, the scoring one first. */
export function formsOfGame(gameId: unknown): string[] {
  const scoring = m15bCanonicalGameId(gameId);
  return [scoring, ...[...SCORING_FORM.keys()].filter(id => SCORING_FORM.get(id) === scoring)];
}
