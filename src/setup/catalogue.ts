/** The games that the setup offers, family by family. */
import { type CatalogRow, m15bCanonicalGameId, vqGameCatalog } from '../domain/games/catalogue';
import { vqGameFamily } from '../domain/games/families';
import { vqGameSummary } from '../domain/games/labels/summaries';
import { setupPolicy } from './policy';

/**
 * A row of the game catalogue with what a card needs besides.
 */
export interface SetupCatalogEntry extends CatalogRow {
  subtitle: string;
  availability: 'existing';
  existingLaunchId: string;
}

/**
 * The row is spread first so that the label below it can replace the catalogue's own.
 */
const entryOf = (row: CatalogRow): SetupCatalogEntry => ({
  ...row,
  label: row.id === 'mickey-1' ? 'Mickey Mouse' : row.label,
  subtitle: vqGameSummary(row.id),
  availability: 'existing',
  existingLaunchId: row.id,
});

/** Every game once, under the names of the game catalogue. */
export const setupGames = (): SetupCatalogEntry[] =>
  vqGameCatalog()
    .filter(({ id }) => id === m15bCanonicalGameId(id))
    .map(entryOf);

/**
 * Names for the cards alone: setupGames keeps the catalogue's labels, and m14GameCatalog replaces
 * these two.
 */
const CARD_LABELS = new Map([
  ['cricket-standard', 'Standard Cricket'],
  ['cricket-cutthroat', 'Cut-Throat'],
]);

/** The cards of the GAME step. */
export const m14GameCatalog = (): SetupCatalogEntry[] =>
  setupGames()
    .filter(({ id }) => setupPolicy().offers(id))
    .map(entry => ({ ...entry, label: CARD_LABELS.get(entry.id) ?? entry.label }));

/**
 * An alias is resolved to its canonical id first. The search covers just the games that the policy
 * offers, so an existing game outside it gives undefined.
 */
export const setupGame = (gameId: unknown): SetupCatalogEntry | undefined => {
  const id = m15bCanonicalGameId(gameId);
  return m14GameCatalog().find(game => game.id === id);
};

/**
 * An unknown family shows its id in capitals, 'foo' as 'FOO', and an empty one shows 'GAME'.
 */
export const m14FamilyLabel = (familyId: unknown): string =>
  vqGameFamily(familyId)?.setupLabel ?? (familyId ? String(familyId).toUpperCase() : 'GAME');
