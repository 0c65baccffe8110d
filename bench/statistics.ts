/** Times the markup of the pages of statistics over seasons of every kind of game. */
import { v47RenderLeagueDetail } from '../src/competition/leagues/hub';
import { replaceState, state } from '../src/data/document';
import type { StateDocument } from '../src/data/records';
import '../src/stats';
import { renderAchievements } from '../src/stats/achievements/page';
import { renderHistory } from '../src/stats/history/page';
import { renderRecords } from '../src/stats/records/page';
import { aPlayer } from '../src/testing/documents';
import { useSeed } from '../src/testing/games/matches';
import { useLeague } from '../src/testing/nights';
import { withoutPage } from '../src/testing/no-page';
import { playSeasons, weeks } from '../src/testing/seasons';

const WEEKS_A_SEASON = 17;

/** As it is after a start: read from its text. */
export function seasonsDocument(seasons: number, rosters = 1): StateDocument {
  // Seeded before anything is played, so that chance in the games repeats from one run to the
  // next.
  useSeed(17);
  useLeague();
  withoutPage(() => playSeasons(weeks(seasons * WEEKS_A_SEASON)));
  // Counts only the added players: ten with `rosters` at 4 gain thirty, and at 1 none. They go in
  // front, so a search from the start of the list passes them before it reaches those who have
  // played.
  const more = state.players.length * (rosters - 1);
  state.players.unshift(...Array.from({ length: more }, (_, place) => aPlayer(`player_${place}`)));
  Object.assign(state.ui, { historySeason: 'all', historyDetail: null, recordsLeague: 'all', achievementPlayer: 'a' });
  return JSON.parse(JSON.stringify(state));
}

export const PAGES = {
  Records: renderRecords,
  Achievements: renderAchievements,
  History: renderHistory,
  // Wrapped so that the league is looked up at each call, in the document that timeOn has just put
  // in place, and not once when the module loads.
  League: () => v47RenderLeagueDetail(state.leagues[0]!),
};

/**
 * The work takes no argument and reads the shared state, so the document is put there first,
 * outside the measured time.
 */
export function timeOn(document: StateDocument, work: () => unknown): number {
  replaceState(document);
  const begun = performance.now();
  work();
  return performance.now() - begun;
}
