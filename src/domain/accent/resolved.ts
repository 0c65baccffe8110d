/** The accent of the current screen: of its tournament, its league, or the one chosen in the settings. */

import { state } from '../../data/document';
import type { AccentOverride, Id, League, TournamentRecord } from '../../data/records';
import { leagueById } from '../leagues';
import { nightById } from '../open-play';
import { v35TournamentById } from '../tournaments/records';
import { type AccentPalette, a63NormalizeOverride, a63Preset } from './accent';
import { a63PaletteFromColor } from './colors';

export const a63ResolveGlobalAccent = (): AccentPalette => a63Preset(state.settings.globalAccentPresetId);

/**
 * Null, the stored form of "inherit", takes the default branch. The caller decides what is
 * inherited: the global accent for a league, the league's for a tournament in one.
 */
function a63ResolveOverride(override: AccentOverride | null, inherited: AccentPalette): AccentPalette {
  switch (override?.kind) {
    case 'global':
      return a63ResolveGlobalAccent();
    case 'preset':
      return a63Preset(override.presetId);
    case 'color':
      return a63PaletteFromColor(override.color, override.source === 'logo' ? 'Logo Accent' : 'Custom Accent');
    default:
      return inherited;
  }
}

export function a63ResolveLeagueAccent(owner: League | Id | null | undefined): AccentPalette {
  const league = typeof owner === 'string' ? leagueById(owner) : owner;
  // Normalised on reading as well, so that a malformed override counts as none. A league that
  // isn't found ends up with the global accent in the same way.
  return a63ResolveOverride(a63NormalizeOverride(league?.accentOverride), a63ResolveGlobalAccent());
}

export function a63ResolveTournamentAccent(owner: TournamentRecord | Id | null | undefined): AccentPalette {
  const tournament = typeof owner === 'string' ? v35TournamentById(owner) : owner;
  if (!tournament) return a63ResolveGlobalAccent();
  // A tournament without an override in a crimson league is crimson; with 'global' stored it takes
  // the accent from the settings instead.
  const inherited = tournament.leagueId ? a63ResolveLeagueAccent(tournament.leagueId) : a63ResolveGlobalAccent();
  return a63ResolveOverride(a63NormalizeOverride(tournament.accentOverride, true), inherited);
}

export interface AccentContext {
  kind: 'tournament' | 'league' | 'global';
  id: Id | null;
}

/**
 * What the `||` chains below can yield. Callers may test only for truth, since an empty id, false
 * and null all mean that nothing was found.
 */
type Found = Id | null | undefined | false | '';

/** What is played colours its own page only, however long it stays open. */
const played = () => state.ui.page === 'current' && state.ui.currentKind;

/**
 * The page has one value at a time, so at most one of the three lines applies. A played tournament
 * without an id in its context yields nothing, and the league is tried next.
 */
function contextTournament(): Found {
  const { ui } = state;
  const detail = ui.historyDetail;
  return (
    (played() === 'tournament' && ui.competitionContext?.tournamentId) ||
    (ui.page === 'tournament-detail' && ui.tournamentId) ||
    (ui.page === 'history' && detail?.kind === 'tournament' && detail.id)
  );
}

function contextLeague(): Found {
  const { ui } = state;
  // False unless golf is being played, and undefined when the current game isn't in the list; both
  // skip the golf line below.
  const golf = played() === 'golf' && state.golfGames.find(game => game.id === state.currentGolfId);
  return (
    (played() === 'league' && nightById(state.currentNightId)?.leagueId) ||
    (golf && (golf.leagueId || nightById(golf.leagueNightId)?.leagueId)) ||
    (ui.page === 'leagues' && ui.leagueHubId) ||
    (ui.page === 'new-night' && ui.newNightLeague) ||
    (ui.page === 'new-tournament' && ui.tournamentLeague)
  );
}

/**
 * The tournament goes first because `a63ResolveTournamentAccent` looks at its league by itself;
 * the other way round, its own override would be lost.
 */
export function a63CurrentContext(): AccentContext {
  const tournament = contextTournament();
  if (tournament) return { kind: 'tournament', id: tournament };
  const league = contextLeague();
  return league ? { kind: 'league', id: league } : { kind: 'global', id: null };
}

/**
 * Worked out anew from `state` on each call, so a change of page or setting shows at the next
 * call.
 */
export function a63ResolveCurrentAccent(): AccentPalette {
  const { kind, id } = a63CurrentContext();
  if (kind === 'tournament') return a63ResolveTournamentAccent(id);
  return kind === 'league' ? a63ResolveLeagueAccent(id) : a63ResolveGlobalAccent();
}
