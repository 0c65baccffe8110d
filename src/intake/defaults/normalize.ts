/** How a document of any age is brought up to the current shape. Nothing here refuses one. */
import { clone, isRecord, listOf, recordsIn } from '../../core/json';
import { isPreferredDouble } from '../../core/profile';
import { STATE_VERSION } from '../../core/root';
import { state } from '../../data/document';
import type { GolfGame, League, NightRecord, PlayerRecord, StateDocument, UiState } from '../../data/records';
import { upgradeNightStages } from '../../domain/nights/stages/plans';
import { normalizePlayerForState } from '../../domain/players/record';
import { DEFAULT_LEAGUE_ID, defaultLeague, demoRoster, initialState } from './initial';
import { settleMatch, settleStagePlan } from './play';

/** Documents from before the player model carry 9 or nothing. */
const OLDEST = 9;

const loadedPlayer = (player: PlayerRecord, version: number): PlayerRecord =>
  normalizePlayerForState(
    isRecord(player) && !isPreferredDouble(player.preferredDouble) ? { ...player, preferredDouble: '' } : player,
    version,
  );

function settleNight(night: NightRecord, stored: StateDocument): void {
  if (!isRecord(night)) return;
  night.matches ??= [];
  upgradeNightStages(night, listOf(stored.golfGames));
  for (const plan of listOf(night.stagePlans)) settleStagePlan(plan);
  for (const match of listOf(night.matches)) settleMatch(match);
}

/** The stored document over a fresh one: stored values win, what is missing takes the defaults. */
export function normalizeLoaded(stored: StateDocument): StateDocument {
  const fresh = initialState();
  const version = Number(stored.version) || OLDEST;
  const players = Array.isArray(stored.players) ? stored.players.filter(isRecord) : demoRoster();
  const nights = listOf<NightRecord>(stored.nights).filter(isRecord);
  for (const night of nights) settleNight(night, stored);
  return {
    ...fresh,
    ...stored,
    version: STATE_VERSION,
    settings: { ...fresh.settings, ...(isRecord(stored.settings) && stored.settings) },
    ui: { ...fresh.ui, ...(isRecord(stored.ui) && stored.ui) } as UiState,
    players: players.map(player => loadedPlayer(player, version)),
    nights,
    golfGames: listOf<GolfGame>(stored.golfGames).filter(isRecord),
    // Only a complete document has the list in any case.
    ...(stored.tournaments !== undefined && { tournaments: recordsIn(stored.tournaments) }),
  };
}

const SEASON_LESS = ['standalone', 'practice', 'league-event'];

/** Which league a night belongs to, and whether it counts for that league's season. */
function settleNightLeague(night: NightRecord, fallback: string): void {
  if (!isRecord(night) || night.mode === 'casual') return;
  // The oldest nights do not say what they are; casual games always have.
  night.mode ||= 'league';
  night.nightType ||= 'league';
  night.countsForSeason = night.countsForSeason !== false && !SEASON_LESS.includes(night.nightType);
  if (night.countsForSeason) night.leagueId ||= fallback;
  else night.leagueId = night.nightType === 'league-event' ? night.leagueId || null : null;
}

function settleLeagues(document: StateDocument): string {
  document.leagues = recordsIn<League>(document.leagues);
  if (!document.leagues.length) document.leagues = [defaultLeague()];
  const fallback = document.leagues[0]!.id || DEFAULT_LEAGUE_ID;
  document.ui.statsLeague ||= fallback;
  document.ui.historyLeague ||= 'all';
  for (const night of document.nights) settleNightLeague(night, fallback);
  return fallback;
}

/** Brings the live document to the current version, once, right after it was loaded. */
export function ensureLeagueState(): void {
  state.players = state.players.map(player => normalizePlayerForState(player));
  state.version = STATE_VERSION;
  // A backup with a match that is no record is refused; what is stored already has to start.
  for (const night of state.nights) night.matches = recordsIn(night.matches);
  settleLeagues(state);
}

/** The form that every call after the load uses. It answers version 9; each caller stamps the version it means. */
export function normalize(document: StateDocument): StateDocument {
  const next = normalizeLoaded(document);
  const fallback = settleLeagues(next);
  next.ui.recordsSeason ||= 'all';
  next.ui.recordsLeague ||= fallback;
  next.version = OLDEST;
  return next;
}

/** A whole document that is adopted while the page runs. */
export const t64NormalizeRuntimeState = (document: StateDocument): StateDocument => ({
  ...normalize(clone(document)),
  version: STATE_VERSION,
});
