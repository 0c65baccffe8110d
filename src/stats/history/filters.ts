/** What the log of finished play can be narrowed to. */
import { html, type Markup } from '../../core/markup';
import { state } from '../../data/document';
import type { MatchRecord, PlayerId } from '../../data/records';
import { PARTY_GAMES, PRACTICE_GAMES } from '../../domain/games/challenge-games';
import { CRICKET_VARIANTS } from '../../domain/games/tables';
import { isX01 } from '../../domain/sides/sides';
import { type Option, options } from '../../page/kit';
import { seasonOptions } from '../figures/seasons';
import { chooser, playerOptions, wireChoosers } from '../parts';

/**
 * Offers the season, player and game choosers and decides which items of the log pass them.
 * `gameKeysOf` gives the keys under which a match is found, and these must be spelled as in
 * `GAMES`. `casualItem` and `golfItem` put such keys into a `HistoryItem`, and `passesFilters`
 * compares them with the choices in `state.ui`. The test needs only the item's plain fields, so it
 * can run before any card is drawn.
 */
declare module '../../data/records' {
  interface UiState {
    /** A season's key, or `all`; so with the others. */
    historySeason?: string;
    historyGame?: string;
  }
}

/** By which game a match is found. */
function matchHistoryKey(match: MatchRecord): string {
  const { type, cricketVariant, challengeGame } = match;
  if (isX01(match)) return String(type);
  if (type === 'cricket') return `cricket-${cricketVariant || 'standard'}`;
  // Mickey keeps its own type whatever `challengeGame` says; other games prefer `challengeGame`
  // and fall back on the type.
  return type === 'mickey' ? type : (challengeGame ?? type);
}

/** Standard Cricket played without points is found as No Score Cricket too. */
export function gameKeysOf(match: MatchRecord): string[] {
  const key = matchHistoryKey(match);
  // Only an explicit `false` adds the second key. A standard match with `scoringMode` false gives
  // both 'cricket-standard' and 'cricket-no-score'; one where it is missing gives the first alone.
  return key === 'cricket-standard' && match.scoringMode === false ? [key, 'cricket-no-score'] : [key];
}

/**
 * The final 'golf' entry matches the fixed key that `golfItem` gives each Golf game.
 */
const GAMES: readonly Option[] = [
  ...['301', '501', '701', '1001'].map((start): Option => [start, `${start} X01`]),
  ...CRICKET_VARIANTS.map(([variant, label]): Option => [`cricket-${variant}`, label]),
  ['mickey', 'Mickey Mouse'],
  ...PRACTICE_GAMES.map(({ key, label }): Option => [`practice-${key}`, label]),
  ...PARTY_GAMES.map(({ key, label }): Option => [`party-${key}`, label]),
  ['golf', 'Darts Golf'],
];

const historyGameOptions = (selected?: string): Markup => options([['all', 'All games'], ...GAMES], selected);

export function historyFilters(): Markup {
  const { historySeason, historyPlayer, historyGame } = state.ui;
  return html`
    <div class="card history-filters">
      ${chooser('history-season', 'Season', seasonOptions(historySeason))}
      ${chooser('history-player', 'Player', html`${options([['all', 'All players']], historyPlayer)}${playerOptions(historyPlayer)}`)}
      ${chooser('history-game', 'Game', historyGameOptions(historyGame))}
    </div>`;
}

export interface HistoryItem {
  date: string | undefined;
  season: string | undefined;
  players: readonly PlayerId[];
  games: readonly string[];
  /** Drawn only for what passes the filters. */
  card(): Markup;
}

/**
 * The values may include undefined, as for an item without a season. That never equals a chosen
 * key, so such an item shows only while all seasons are offered.
 */
const passes = (choice: string | undefined, values: readonly unknown[]) =>
  !choice || choice === 'all' || values.includes(choice);

export const passesPlayerFilter = (players: readonly PlayerId[]): boolean => passes(state.ui.historyPlayer, players);

export const passesFilters = ({ season, players, games }: HistoryItem): boolean =>
  passes(state.ui.historySeason, [season]) && passesPlayerFilter(players) && passes(state.ui.historyGame, games);

// Each function turns a chooser's new value into the fields that change with it. A new player also
// clears `historyVisited`, which the other two leave alone.
wireChoosers({
  'history-season': historySeason => ({ historySeason }),
  'history-player': historyPlayer => ({ historyPlayer, historyVisited: undefined }),
  'history-game': historyGame => ({ historyGame }),
});
