/** The document of a device that has none yet. */
import { nowISO, seasonFor, today } from '../../core/clock';
import { STATE_VERSION } from '../../core/root';
import type { League, PlayerRecord, StateDocument } from '../../data/records';
import { createGuestPlayer, promoteGuestToFull } from '../../domain/players/record';

/**
 * Stored documents refer to the league by this id, and settleLeagues falls back to it when the
 * first league has none, so it has to stay the same.
 */
export const DEFAULT_LEAGUE_ID = 'league_wenlo_darts';
const DEFAULT_LEAGUE_NAME = 'Wenlo & Darts';

/**
 * initialState copies this list, so a change to one document's quickScores does not reach the
 * next.
 */
const QUICK_DEFAULT: readonly number[] = [26, 32, 40, 41, 45, 50, 60, 81, 85, 100, 121, 140, 180];

/** The players a new device starts with, to try everything at once. */
const DEMO_NAMES: readonly string[] = ['Alex', 'Sam', 'Robin', 'Charlie', 'Jamie'];

export const defaultLeague = (id = DEFAULT_LEAGUE_ID): League => ({
  id,
  name: DEFAULT_LEAGUE_NAME,
  active: true,
  createdAt: nowISO(),
});

/**
 * Ids count from 1 and follow the order of the names: Alex is demo_p1, Jamie demo_p5. Reordering
 * the names would move the ids to other players.
 */
export const demoRoster = (): PlayerRecord[] =>
  DEMO_NAMES.map((displayName, place) =>
    promoteGuestToFull(createGuestPlayer({ displayName }, { id: `demo_p${place + 1}` })),
  );

declare module '../../data/records' {
  /** Kept for whoever reads the stored document; no screen here asks for them. */
  interface UiState {
    statsMode?: string;
    statsGame?: string;
    seasonKey?: string;
    golfStatsSeason?: string;
    performanceSeason?: string;
    historyLeague?: string;
  }
}

/**
 * Also the base under each loaded document: normalizeLoaded spreads the stored values over it, for
 * settings and ui key by key. A default added here therefore reaches older documents too. The
 * season is worked out once, so its four fields in ui agree.
 */
export function initialState(): StateDocument {
  const season = seasonFor(today()).key;
  return {
    version: STATE_VERSION,
    leagues: [defaultLeague()],
    players: demoRoster(),
    nights: [],
    golfGames: [],
    currentNightId: null,
    currentGolfId: null,
    settings: { quickScores: [...QUICK_DEFAULT], statsSort: { key: 'seasonPoints', dir: -1 } },
    ui: {
      page: 'home',
      nightMatchId: null,
      currentKind: null,
      competitionContext: null,
      backgroundLeagueId: null,
      gameCategory: 'x01',
      statsMode: 'league',
      statsLeague: DEFAULT_LEAGUE_ID,
      seasonKey: season,
      statsPlayer: 'all',
      historyLeague: 'all',
      historySeason: season,
      historyPlayer: 'all',
      historyGame: 'all',
      playerSearch: '',
      golfStatsSeason: season,
      performanceSeason: season,
      recordsSeason: 'all',
      recordsLeague: DEFAULT_LEAGUE_ID,
      statsGame: 'all',
    },
  };
}
