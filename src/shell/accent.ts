/** The accent of the current screen: of its tournament, its league, or the one chosen in the settings. */
import { state } from '../data/document';
import type { AccentOverride, Id, League, TournamentRecord } from '../data/records';
import {
  A63_ACCENT_PRESETS,
  type AccentPalette,
  a63CanonicalHex,
  a63NormalizeOverride,
  a63NormalizeStateAppearance,
  a63Preset,
} from '../domain/accent';
import { a63PaletteFromColor, a63SafeAccentHex, readableFill, ui652MixHex, withAlpha } from '../domain/accent-colors';
import { leagueById } from '../domain/leagues';
import { nightById } from '../domain/open-play';

export const a63ResolveGlobalAccent = (): AccentPalette => a63Preset(state.settings.globalAccentPresetId);

export function a63ResolveOverride(override: AccentOverride | null, inherited: AccentPalette): AccentPalette {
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
  return a63ResolveOverride(a63NormalizeOverride(league?.accentOverride), a63ResolveGlobalAccent());
}

const tournamentById = (id: unknown) => state.tournaments?.find(tournament => tournament.id === id);

export function a63ResolveTournamentAccent(owner: TournamentRecord | Id | null | undefined): AccentPalette {
  const tournament = typeof owner === 'string' ? tournamentById(owner) : owner;
  if (!tournament) return a63ResolveGlobalAccent();
  const inherited = tournament.leagueId ? a63ResolveLeagueAccent(tournament.leagueId) : a63ResolveGlobalAccent();
  return a63ResolveOverride(a63NormalizeOverride(tournament.accentOverride, true), inherited);
}

export interface AccentContext {
  kind: 'tournament' | 'league' | 'global';
  id: Id | null;
}

type Found = Id | null | undefined | false | '';

/** What is played colours its own page only, however long it stays open. */
const played = () => state.ui.page === 'current' && state.ui.currentKind;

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
  const golf = played() === 'golf' && state.golfGames.find(game => game.id === state.currentGolfId);
  return (
    (played() === 'league' && nightById(state.currentNightId)?.leagueId) ||
    (golf && (golf.leagueId || nightById(golf.leagueNightId)?.leagueId)) ||
    (ui.page === 'leagues' && ui.leagueHubId) ||
    (ui.page === 'new-night' && ui.newNightLeague) ||
    (ui.page === 'new-tournament' && ui.tournamentLeague)
  );
}

export function a63CurrentContext(): AccentContext {
  const tournament = contextTournament();
  if (tournament) return { kind: 'tournament', id: tournament };
  const league = contextLeague();
  return league ? { kind: 'league', id: league } : { kind: 'global', id: null };
}

export function a63ResolveCurrentAccent(): AccentPalette {
  const { kind, id } = a63CurrentContext();
  if (kind === 'tournament') return a63ResolveTournamentAccent(id);
  return kind === 'league' ? a63ResolveLeagueAccent(id) : a63ResolveGlobalAccent();
}

const variablesOf = (
  { base, strong, soft, text, border, glow }: AccentPalette,
  fill: string,
): Record<string, string> => ({
  '--accent': base,
  '--accent-strong': strong,
  '--accent-fill': fill,
  '--accent-mid': ui652MixHex(base, '#07111D', 0.48),
  '--accent-dark': ui652MixHex(strong, '#020609', 0.58),
  '--accent-soft': soft,
  '--accent-surface': withAlpha(base, '.11'),
  '--accent-surface-strong': withAlpha(base, '.23'),
  '--accent-text': text,
  '--accent-border': border,
  '--accent-glow': glow,
  '--blue': base,
  '--red': '#D92229',
  '--gold': '#F0B858',
  '--green': '#32C98B',
  '--danger': '#FF626B',
  '--warning': '#F0B858',
  '--success': '#32C98B',
});

/** Writes the accent to the root element, and only what differs there. */
export function a63ApplyResolvedAccent(palette: AccentPalette = a63ResolveCurrentAccent()): AccentPalette {
  const root = document.documentElement;
  for (const [name, value] of Object.entries(variablesOf(palette, readableFill(palette)))) {
    if (root.style.getPropertyValue(name) !== value) root.style.setProperty(name, value);
  }
  root.dataset.accentContext = a63CurrentContext().kind;
  root.dataset.accentId = palette.id || 'custom';
  return palette;
}

/** What scripts outside the application may ask of the accents. */
export const VqAppearance = {
  milestone: 'Appearance',
  provisional: false,
  presets: A63_ACCENT_PRESETS,
  normalizeState: a63NormalizeStateAppearance,
  resolveGlobal: a63ResolveGlobalAccent,
  resolveLeague: a63ResolveLeagueAccent,
  resolveTournament: a63ResolveTournamentAccent,
  resolveCurrent: a63ResolveCurrentAccent,
  apply: a63ApplyResolvedAccent,
  safeColor: a63SafeAccentHex,
  canonicalHex: a63CanonicalHex,
};
