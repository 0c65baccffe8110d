/** Which games the picker offers, which are favourites, and in which order. Every change is saved at once. */
import { isRecord, listOf } from '../../core/json';
import { state } from '../../data/document';
import type { SettingsState } from '../../data/records';
import { save } from '../../data/save';
import { formsOfGame, type GameChoice, gameCatalog, m15bCanonicalGameId } from '../../domain/games/catalogue';
import { type GameFamilyId, vqGameFamilies } from '../../domain/games/families';
import { toast } from '../../page/toast';
import { DEFAULT_ORDER, v6518Hidden, v6518Order } from '../../setup/picker/offered-games';
import { casualTiles } from '../../setup/steps/game-tiles';
import { swapped } from './arrows';

/**
 * Reads and changes the hidden games, the favourites and the order of each family in the shared
 * document's settings. A setter first brings all three into form through v6518EnsureSettings, then
 * changes one of them and saves. Rows are read through the picker's own order and hidden check, so
 * card and picker judge stored values alike. A game can have more than one id, so ids are compared
 * in their canonical form or removed in all their forms.
 */
type ManagedSettings = SettingsState & Required<Pick<SettingsState, 'favoriteGames' | 'hiddenGames' | 'gameOrder'>>;

/**
 * Stored values may be anything: a value that is no list gives an empty one, and ['', 'gone',
 * 'gone'] becomes ['gone'].
 */
const onceEach = (games: unknown): string[] => [...new Set(listOf<string>(games))].filter(Boolean);

/** Brings the three settings into form; it does not save. */
export function v6518EnsureSettings(): ManagedSettings {
  const { settings } = state;
  const orders = vqGameFamilies().map(({ id }) => [id, v6518Order(id)]);
  // The settings object itself is changed and returned, so what a caller assigns to the result
  // lands in the document. Orders stored under other keys are kept, while those of the known
  // families are replaced by their cleaned form.
  return Object.assign(settings, {
    favoriteGames: onceEach(settings.favoriteGames),
    hiddenGames: onceEach(settings.hiddenGames),
    gameOrder: { ...(isRecord(settings.gameOrder) && settings.gameOrder), ...Object.fromEntries(orders) },
  });
}

function labelOf(family: GameFamilyId, game: string): string {
  if (game === 'mickey-1') return 'Mickey Mouse';
  const listed = gameCatalog(family).find(([id]) => id === game)?.[1] ?? game;
  if (family === 'x01') return listed;
  // The leading space matters: "Cut-Throat Cricket" is shortened to "Cut-Throat", but plain
  // "Cricket" keeps its name.
  if (family === 'cricket') return listed.replace(' Cricket', '');
  return (
    casualTiles(family)
      .flatMap(group => group.tiles)
      .find(tile => tile.choice === game)?.title ?? listed
  );
}

export const v6518ManagedRows = (family: GameFamilyId, includeHidden = false): GameChoice[] =>
  v6518Order(family)
    .filter(game => includeHidden || !v6518Hidden(game))
    .map(game => [game, labelOf(family, game)]);

/**
 * Both sides are made canonical, so a stored 'cricket-no-score' marks 'cricket-standard' as a
 * favourite.
 */
export const v6518Favorite = (game: string): boolean =>
  listOf(state.settings.favoriteGames).map(m15bCanonicalGameId).includes(m15bCanonicalGameId(game));

const without = (games: string[], game: string) => games.filter(other => !formsOfGame(game).includes(other));

export function v6518SetFavourite(game: string, on: boolean): void {
  const settings = v6518EnsureSettings();
  // All forms are taken out before the canonical one is added, so a game is never listed twice.
  // Setting an existing favourite again moves it to the end.
  settings.favoriteGames = [...without(settings.favoriteGames, game), ...(on ? [m15bCanonicalGameId(game)] : [])];
  save();
}

/** False when the game is the last of its family that is shown. */
export function v6518SetShown(family: GameFamilyId, game: string, shown: boolean): boolean {
  // The rows here leave out hidden games, so a single row means the last one shown. Hiding a game
  // that is hidden already is not refused.
  const offered = v6518ManagedRows(family);
  if (!shown && offered.length === 1 && offered[0]![0] === m15bCanonicalGameId(game)) {
    toast('Keep at least one game shown in each category', 'bust');
    return false;
  }
  const settings = v6518EnsureSettings();
  // Hiding stores every form of the id, so hiding 'mickey-0' also adds 'mickey-1'; showing removes
  // them all.
  settings.hiddenGames = [...without(settings.hiddenGames, game), ...(shown ? [] : formsOfGame(game))];
  save();
  return true;
}

function storeOrder(family: GameFamilyId, order: readonly string[] | null | undefined): boolean {
  if (!order) return false;
  // A copy is stored, so that later changes to the settings cannot reach the shared DEFAULT_ORDER.
  v6518EnsureSettings().gameOrder[family] = [...order];
  save();
  return true;
}

/** False at either end. */
export const v6518Move = (family: GameFamilyId, game: string, direction: string): boolean =>
  storeOrder(family, swapped(v6518Order(family), m15bCanonicalGameId(game), direction));

export const resetGameOrder = (family: GameFamilyId): boolean => storeOrder(family, DEFAULT_ORDER[family]);
