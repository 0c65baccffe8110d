/** What a harness or the console finds of the game catalogue on `window`. */
import { vqGameCatalog, vqGameDefinition } from '../../domain/games/catalogue';
import { vqGameFamilies, vqGameFamily, vqGameFamilyAccentStyle, vqGameFamilyFor } from '../../domain/games/families';

export const gameNames = {
  VqGameFamilyRegistry: {
    families: vqGameFamilies,
    family: vqGameFamily,
    familyFor: vqGameFamilyFor,
    catalog: vqGameCatalog,
    definition: vqGameDefinition,
    accentStyle: vqGameFamilyAccentStyle,
  },
};
