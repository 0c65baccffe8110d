/** What the log of finished play can be narrowed to. */

import { seasonFor, today } from '../core/clock';
import { onChange } from '../core/controls';
import { html, type Markup } from '../core/markup';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { MatchRecord, PlayerId } from '../data/records';
import { saveSoon } from '../data/save';
import { PARTY_GAMES, PRACTICE_GAMES } from '../domain/games/challenge-games';
import { CRICKET_VARIANTS } from '../domain/games/tables';
import { isX01 } from '../domain/sides/sides';
import { field, type Option, options } from '../page/kit';

/**
 * Builds the three choosers above the log and tests log items against what they hold. The choices
 * live in `state.ui`: a change writes its field there, asks for a save and redraws the app, and
 * that draw reads the same fields for the selected options and for `passesFilters`. The keys from
 * `matchHistoryKey` and those in `GAMES` must be spelled alike, or a match can't be found under
 * its game.
 */
declare module '../data/records' {
  interface UiState {
    /** A season's key, or `all`; so with the others. */
    historySeason?: string;
    historyGame?: string;
  }
}

/** By which game a match is found. */
export function matchHistoryKey(match: MatchRecord): string {
  const { type, cricketVariant, challengeGame } = match;
  // An X01 match goes by its type alone, so '501' here meets the '501' entry in `GAMES`.
  if (isX01(match)) return String(type);
  if (type === 'cricket') return `cricket-${cricketVariant || 'standard'}`;
  // Mickey keeps its own type even if `challengeGame` is set. Elsewhere `challengeGame` comes
  // first, and the type stands in when it is missing.
  return type === 'mickey' ? type : (challengeGame ?? type);
}

const GAMES: readonly Option[] = [
  ...['301', '501', '701', '1001'].map((start): Option => [start, `${start} X01`]),
  ...CRICKET_VARIANTS.map(([variant, label]): Option => [`cricket-${variant}`, label]),
  ['mickey', 'Mickey Mouse'],
  ...PRACTICE_GAMES.map(({ key, label }): Option => [`practice-${key}`, label]),
  ...PARTY_GAMES.map(({ key, label }): Option => [`party-${key}`, label]),
  ['golf', 'Darts Golf'],
];

export const historyGameOptions = (selected?: string): Markup => options([['all', 'All games'], ...GAMES], selected);

/** The current season and every one that was played in, the newest first. */
function seasons(): Option[] {
  // Records without a date are dropped here, so `seasonFor` is given real dates only.
  const played = [...state.nights, ...state.golfGames].flatMap(({ date }) => (date ? [date] : []));
  // Today goes in first, so the current season is offered before anything has been played in it.
  // The map is keyed by season, which folds many dates into one entry.
  const labels = new Map([today(), ...played].map(seasonFor).map(({ key, label }) => [key, label]));
  return [...labels].sort(([a], [b]) => Number(b) - Number(a));
}

const chooser = (id: string, label: string, choices: Markup): Markup =>
  field(label, html`<select id="${id}">${choices}</select>`);

export function historyFilters(): Markup {
  const { historySeason, historyPlayer, historyGame } = state.ui;
  const players = state.players.map(({ id, displayName }): Option => [id, displayName]);
  return html`
    <div class="card history-filters">
      ${chooser('history-season', 'Season', options([['all', 'All seasons'], ...seasons()], historySeason))}
      ${chooser('history-player', 'Player', html`${options([['all', 'All players']], historyPlayer)}${options(players, historyPlayer, { names: true })}`)}
      ${chooser('history-game', 'Game', historyGameOptions(historyGame))}
    </div>`;
}

export interface HistoryItem {
  date: string;
  season: string;
  players: readonly PlayerId[];
  games: readonly string[];
  card: Markup;
}

/**
 * An unset choice counts as `all`. With a real choice, an empty list of values fails.
 */
const passes = (choice: string | undefined, values: readonly string[]) =>
  !choice || choice === 'all' || values.includes(choice);

export const passesPlayerFilter = (players: readonly PlayerId[]): boolean => passes(state.ui.historyPlayer, players);

export const passesFilters = ({ season, players, games }: HistoryItem): boolean =>
  passes(state.ui.historySeason, [season]) && passesPlayerFilter(players) && passes(state.ui.historyGame, games);

const CHOOSERS = {
  '#history-season': 'historySeason',
  '#history-player': 'historyPlayer',
  '#history-game': 'historyGame',
} as const;
for (const [control, key] of Object.entries(CHOOSERS)) {
  onChange(control, (_value, select) => {
    // The field must be set before the redraw, because the filters read `state.ui` while the page
    // is drawn.
    state.ui[key] = (select as HTMLSelectElement).value;
    saveSoon();
    ops.renderApp();
  });
}
