/** The accent on the page: variables of the root element, which every sheet draws on. */
import { a63ExtractCandidatesFromPixels } from '../competition/branding/logo-colors';
import { state } from '../data/document';
import { save } from '../data/save';
import {
  A63_ACCENT_PRESETS,
  type AccentPalette,
  a63CanonicalHex,
  a63NormalizeStateAppearance,
  a63Preset,
} from '../domain/accent/accent';
import { a63SafeAccentHex, readableFill, ui652MixHex, withAlpha } from '../domain/accent/colors';
import {
  a63CurrentContext,
  a63ResolveCurrentAccent,
  a63ResolveGlobalAccent,
  a63ResolveLeagueAccent,
  a63ResolveTournamentAccent,
} from '../domain/accent/resolved';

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

/** Answers the id that was stored: one that names no preset becomes the default. */
export function a63SetGlobalPreset(presetId: unknown): string {
  const { id } = a63Preset(presetId);
  state.settings.globalAccentPresetId = id;
  save();
  a63ApplyResolvedAccent();
  return id;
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
  extractPixels: a63ExtractCandidatesFromPixels,
  safeColor: a63SafeAccentHex,
  canonicalHex: a63CanonicalHex,
};
