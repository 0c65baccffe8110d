/** The seasons that can be chosen. */
import { type Season, seasonFor, today } from '../../core/clock';
import type { Markup } from '../../core/markup';
import { state } from '../../data/document';
import { settleSteps } from '../../data/save';
import { options } from '../../page/kit';
import { ALL } from './scopes';

declare module '../../data/records' {
  interface UiState {
    /** The season in which the document was last used. */
    lastSeason?: string;
  }
}

/** A page that shows the current season shows the next once that has begun. A chosen one before it stays. */
settleSteps.season = () => {
  const { ui } = state;
  const { historySeason = ALL, leagueStatsSeason = {}, lastSeason = historySeason } = ui;
  const current = seasonFor(today()).key;
  if (historySeason !== ALL && historySeason === lastSeason) ui.historySeason = current;
  for (const [leagueId, season] of Object.entries(leagueStatsSeason)) {
    if (season === lastSeason) leagueStatsSeason[leagueId] = current;
  }
  ui.lastSeason = current;
};

export type SeasonChoice = [key: string, label: string];

/** The current season and those of these records, the newest first. */
export function seasonsOf(records: readonly { season?: Season }[]): SeasonChoice[] {
  const labels = new Map<string, string>();
  for (const { season } of [{ season: seasonFor(today()) }, ...records]) {
    if (season?.key) labels.set(season.key, season.label || season.key);
  }
  return [...labels].sort(([a], [b]) => b.localeCompare(a));
}

const availableSeasons = (): SeasonChoice[] => seasonsOf([...state.nights, ...state.golfGames]);

export const seasonLabel = (key: string, seasons = availableSeasons()): string =>
  seasons.find(([known]) => known === key)?.[1] ?? key;

/** A chosen season whose last game was deleted stays in the list, or the chooser would show another. */
export function seasonOptions(selected = ALL, offerAll = true, seasons = availableSeasons()): Markup {
  const offered: SeasonChoice[] = offerAll ? [[ALL, 'All seasons'], ...seasons] : [...seasons];
  if (selected !== ALL && !offered.some(([key]) => key === selected)) offered.push([selected, selected]);
  return options(offered, selected);
}
