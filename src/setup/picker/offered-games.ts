/** The games that the picker offers, as the settings have them, and the one that is chosen. */
import { listOf } from '../../core/json';
import { state } from '../../data/document';
import { settleSteps } from '../../data/save';
import { m15bCanonicalGameId } from '../../domain/games/catalogue';
import { type GameFamilyId, vqGameFamilies, vqGameFamily } from '../../domain/games/families';
import { vqRememberGameSelection } from '../../domain/games/selection';
import { casualTiles, type TileGroup } from '../steps/game-tiles';

declare module '../../data/records' {
  interface SettingsState {
    favoriteGames?: string[];
    hiddenGames?: string[];
    /** By family. */
    gameOrder?: Record<string, string[]>;
    gameCategoryOrder?: string[];
  }
}

/** What there is, in the chosen order; what the order does not name comes last. */
function inOrder<T>(all: readonly T[], order: unknown): T[] {
  const named = [...new Set(listOf<T>(order))].filter(one => all.includes(one));
  return [...named, ...all.filter(one => !named.includes(one))];
}

export const familyOrder = (): GameFamilyId[] =>
  inOrder(
    vqGameFamilies().map(({ id }) => id),
    state.settings.gameCategoryOrder,
  );

const tilesOf = (family: GameFamilyId) => casualTiles(family).flatMap(group => group.tiles);

export const DEFAULT_ORDER = Object.fromEntries(
  vqGameFamilies().map(({ id }) => [id, tilesOf(id).map(({ choice }) => choice)]),
) as Readonly<Record<GameFamilyId, string[]>>;

/** Every game of a family, the hidden ones too. */
export const v6518Order = (family: GameFamilyId): string[] =>
  inOrder(DEFAULT_ORDER[family] ?? [], state.settings.gameOrder?.[family]);

export const v6518Hidden = (game: string): boolean =>
  listOf(state.settings.hiddenGames).map(m15bCanonicalGameId).includes(m15bCanonicalGameId(game));

/** The tiles of a family. Their groups last as long as nobody hides or moves a game. */
export function offeredTiles(family: GameFamilyId): TileGroup[] {
  const offered = v6518Order(family).filter(game => !v6518Hidden(game));
  if (offered.join() === DEFAULT_ORDER[family].join()) return casualTiles(family);
  const tiles = tilesOf(family);
  return [{ tiles: offered.map(game => tiles.find(({ choice }) => choice === game)!) }];
}

export const shownFamily = (): GameFamilyId => vqGameFamily(state.ui.gameCategory)?.id ?? 'x01';

/** The game chosen last in a family, as long as it is offered; else the family's first one. */
export function chosenGame(family: GameFamilyId): string {
  const { gameByCategory, selectedGame } = state.ui;
  const last = m15bCanonicalGameId(gameByCategory?.[family] || selectedGame);
  const offered = offeredTiles(family).flatMap(group => group.tiles.map(({ choice }) => choice));
  return offered.includes(last) ? last : (offered[0] ?? '');
}

/** Turns to a family and to the game chosen last in it. */
export function showFamily(family: GameFamilyId): void {
  state.ui.gameCategory = family;
  vqRememberGameSelection(chosenGame(family));
}

/** `golf` is an old name of the picker. */
export const pickerShown = (): boolean => ['games', 'golf'].includes(state.ui.page);

function v46EnsureSettings(): void {
  const { settings } = state;
  settings.favoriteGames = listOf(settings.favoriteGames);
  settings.gameCategoryOrder = familyOrder();
}

/** What the picker draws as chosen is what its buttons lead to. */
const v6518SanitiseSelection = (): void => showFamily(shownFamily());

settleSteps.chosenGame = () => {
  if (!pickerShown()) return;
  v46EnsureSettings();
  v6518SanitiseSelection();
};
