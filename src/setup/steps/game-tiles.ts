/** The tiles from which a game is chosen, for a casual game or for a stage of a league night. */
import { html, type Markup, trusted } from '../../core/markup';
import { gameCatalog, m15bCanonicalGameId } from '../../domain/games/catalogue';
import { type GameGroup, V29_PRACTICE_GROUPS, V30_PARTY_GROUPS } from '../../domain/games/challenge-games';
import { vqGameFamilyAccentStyle, vqGameFamilyFor } from '../../domain/games/families';
import { gameSubLabel, vqGameSummary } from '../../domain/games/labels/summaries';
import { stageDisplayKey, stageGameCatalog } from '../../domain/games/stage-choices';
import { pressed } from '../../page/kit';

export interface GameTile {
  /** A game id, or the choice key of a league stage. */
  choice: string;
  title: string;
  subLabel: string;
}
export interface TileGroup {
  /** X01 and Cricket stand in one grid without a title, and so do all games of a stage. */
  title?: string;
  tiles: GameTile[];
}

const CRICKET_TILES: readonly GameTile[] = [
  { choice: 'cricket:1', title: 'Cricket', subLabel: 'Scoring or no scoring' },
  { choice: 'cricket:tactics', title: 'Tactics', subLabel: 'D / T objectives' },
  { choice: 'cricket:random', title: 'Random Cricket', subLabel: 'Random targets' },
  { choice: 'cricket:cutthroat', title: 'Cut-Throat', subLabel: 'Lowest score wins' },
  { choice: 'mickey:1', title: 'Mickey Mouse', subLabel: '20–15 · D · T · Bull' },
];

const grouped = (groups: readonly GameGroup[], subLabel: (game: GameGroup['games'][number]) => string): TileGroup[] =>
  groups.map(({ title, games }) => ({
    title,
    tiles: games.map(game => ({ choice: game.id, title: game.label, subLabel: subLabel(game) })),
  }));

function x01Tile([choice, label]: readonly [string, string]): GameTile {
  const custom = choice === 'x01-custom';
  return { choice, title: custom ? 'Custom' : label, subLabel: custom ? 'Choose any score' : 'X01' };
}

/** The tiles of a family in the game picker. */
export function casualTiles(familyId: string): TileGroup[] {
  if (familyId === 'x01') return [{ tiles: gameCatalog('x01').map(x01Tile) }];
  if (familyId === 'cricket') {
    return [{ tiles: CRICKET_TILES.map(tile => ({ ...tile, choice: stageDisplayKey(tile.choice) })) }];
  }
  if (familyId === 'practice') return grouped(V29_PRACTICE_GROUPS, game => vqGameSummary(game.id));
  return grouped(V30_PARTY_GROUPS, game => game.subLabel);
}

/** The tiles of a family for a league stage. */
function stageTiles(familyId: string): TileGroup[] {
  if (familyId === 'cricket') return [{ tiles: [...CRICKET_TILES] }];
  const games = stageGameCatalog(familyId);
  if (familyId === 'x01') return [{ tiles: games.map(x01Tile) }];
  return [
    {
      tiles: games.map(([choice, title]) => ({ choice, title, subLabel: gameSubLabel(stageDisplayKey(choice)) })),
    },
  ];
}

export interface TileMarks {
  selected?: string;
  /** The number of the league stage that the tiles choose for. */
  stage?: number;
  favorites?: readonly string[];
}

/** The no-score form of a game and any best-of count as the game itself. */
const gameOf = (choice: string) => m15bCanonicalGameId(stageDisplayKey(choice));

function tileButton({ choice, title, subLabel }: GameTile, { selected = '', stage, favorites = [] }: TileMarks) {
  const game = gameOf(choice);
  const classes = ['game-tile'];
  const chosen = game === gameOf(selected);
  if (chosen) classes.push('active');
  if (favorites.some(favorite => gameOf(favorite) === game)) classes.push('favorite');
  const family = vqGameFamilyFor(choice);
  const marks = stage
    ? html`data-stage-game="${stage}" data-stage-choice="${choice}" ${pressed(chosen)}`
    : html`data-game-choice="${choice}" data-vq-family="${family}" style="${trusted(vqGameFamilyAccentStyle(family))}"`;
  return html`
    <button type="button" class="${classes.join(' ')}" ${marks}>
      <strong>${title}</strong>
      ${subLabel && html`<small>${subLabel}</small>`}
    </button>`;
}

const tileGroup = ({ title, tiles }: TileGroup, marks: TileMarks) => html`
  <section class="game-tile-group">
    ${
      title &&
      html`
        <header class="visually-hidden">
          <h3>${title}</h3>
          <span>${tiles.length} ${tiles.length === 1 ? 'game' : 'games'}</span>
        </header>`
    }
    <div class="game-tile-grid${vqGameFamilyFor(tiles[0]?.choice) === 'x01' && ' x01-simple-grid'}">${tiles.map(tile => tileButton(tile, marks))}</div>
  </section>`;

export const tileGroups = (groups: readonly TileGroup[], marks: TileMarks = {}): Markup =>
  html`${groups.map(group => tileGroup(group, marks))}`;

/** The whole grid of a family, nothing hidden and in the original order. */
export const gameTileButtons = (familyId: string, selected?: string, stage?: number): Markup =>
  tileGroups(stage ? stageTiles(familyId) : casualTiles(familyId), { selected, stage });
