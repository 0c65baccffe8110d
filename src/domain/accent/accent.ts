/** Accent palettes and the choices stored for them. */
import { isRecord } from '../../core/json';
import { state } from '../../data/document';
import type { AccentOverride, StateDocument } from '../../data/records';
import { settleSteps } from '../../data/save';

/**
 * `strong` is the fill that carries `text`, while `soft` and `glow` are see-through colours. The
 * values go into styles as they stand.
 */
export interface AccentPalette {
  readonly id: string;
  readonly label: string;
  readonly base: string;
  readonly strong: string;
  readonly soft: string;
  readonly text: string;
  readonly border: string;
  readonly glow: string;
}

/**
 * The columns must keep the order in which the `map` below takes them apart. All are strings, so
 * two swapped columns would pass the type check.
 */
const PRESET_ROWS = [
  ['vq-cyan', 'Vq Cyan', '#57C3F0', '#1688BD', 'rgba(87,195,240,.18)', '#FFFFFF', '#57C3F0', 'rgba(87,195,240,.34)'],
  [
    'electric-blue',
    'Electric Blue',
    '#4D8DFF',
    '#2454A6',
    'rgba(77,141,255,.18)',
    '#FFFFFF',
    '#6EA4FF',
    'rgba(77,141,255,.34)',
  ],
  ['crimson', 'Crimson', '#F05C6A', '#A92635', 'rgba(240,92,106,.18)', '#FFFFFF', '#F47782', 'rgba(240,92,106,.34)'],
  ['emerald', 'Emerald', '#45D49A', '#13724F', 'rgba(69,212,154,.18)', '#FFFFFF', '#64E1AD', 'rgba(69,212,154,.32)'],
  ['purple', 'Purple', '#AE83F7', '#6543A5', 'rgba(174,131,247,.18)', '#FFFFFF', '#BF9BFA', 'rgba(174,131,247,.34)'],
  ['orange', 'Orange', '#F39A4B', '#984B12', 'rgba(243,154,75,.18)', '#FFFFFF', '#FFB16D', 'rgba(243,154,75,.32)'],
  ['gold', 'Gold', '#E8C45C', '#76550E', 'rgba(232,196,92,.18)', '#FFFFFF', '#F2D477', 'rgba(232,196,92,.30)'],
  ['teal', 'Teal', '#43CFC2', '#116D67', 'rgba(67,207,194,.18)', '#FFFFFF', '#63DDD1', 'rgba(67,207,194,.32)'],
] as const;

/**
 * Frozen at both levels, because `a63Preset` hands out these very objects and not copies.
 */
export const A63_ACCENT_PRESETS: Readonly<Record<string, AccentPalette>> = Object.freeze(
  Object.fromEntries(
    PRESET_ROWS.map(([id, label, base, strong, soft, text, border, glow]) => [
      id,
      Object.freeze({ id, label, base, strong, soft, text, border, glow }),
    ]),
  ),
);
export const A63_ACCENT_IDS: readonly string[] = Object.freeze(Object.keys(A63_ACCENT_PRESETS));
export const DEFAULT_ACCENT = 'vq-cyan';

/**
 * Own keys only: a stored 'toString' exists on ordinary objects too and must not pass for a
 * preset.
 */
const a63IsPresetId = (id: unknown): id is string => typeof id === 'string' && Object.hasOwn(A63_ACCENT_PRESETS, id);
/**
 * An unknown id falls back to the default, so `DEFAULT_ACCENT` has to remain one of the rows
 * above.
 */
export const a63Preset = (id: unknown): AccentPalette => A63_ACCENT_PRESETS[a63IsPresetId(id) ? id : DEFAULT_ACCENT]!;

/** A colour as `#` and six upper-case digits, or null when the text is no colour. */
export function a63CanonicalHex(text: unknown): string | null {
  // The whole text must match, apart from outer spaces: ' 12a8c4 ' gives '#12A8C4', while the
  // short form '#abc' gives null.
  const digits = typeof text === 'string' && /^#?([0-9a-f]{6})$/i.exec(text.trim())?.[1];
  return digits ? `#${digits.toUpperCase()}` : null;
}

/** The override with just its own fields, or null, which means inherit. */
export function a63NormalizeOverride(value: unknown, tournament = false): AccentOverride | null {
  if (!isRecord(value)) return null;
  // Only a tournament may store 'global', which passes over the accent of its league. For a league
  // it would mean the same as inheriting, so it becomes null.
  if (tournament && value.kind === 'global') return { kind: 'global' };
  if (value.kind === 'preset' && a63IsPresetId(value.presetId)) return { kind: 'preset', presetId: value.presetId };
  // Worked out before the kind is known, which does no harm: it is null for a value without a
  // usable colour, and then the override is dropped as a whole.
  const color = a63CanonicalHex(value.color);
  if (value.kind === 'color' && color && (value.source === 'manual' || value.source === 'logo')) {
    return { kind: 'color', color, source: value.source };
  }
  return null;
}

/** Settles the appearance members of a document in place. */
export function a63NormalizeStateAppearance<T>(document: T): T {
  // Anything but a record comes back untouched.
  if (!isRecord(document)) return document;
  const state = document as unknown as StateDocument;
  if (!isRecord(state.settings)) state.settings = {} as StateDocument['settings'];
  if (!a63IsPresetId(state.settings.globalAccentPresetId)) state.settings.globalAccentPresetId = DEFAULT_ACCENT;
  // A missing list of tournaments is created, but a missing list of leagues is left alone, as
  // `settle` passes over whatever is no array.
  state.tournaments ??= [];
  const settle = (owners: unknown, tournament: boolean) => {
    if (!Array.isArray(owners)) return;
    for (const owner of owners) {
      // Also writes null where the member was missing, so each owner that is a record has
      // `accentOverride` afterwards.
      if (isRecord(owner)) owner.accentOverride = a63NormalizeOverride(owner.accentOverride, tournament);
    }
  };
  settle(state.leagues, false);
  settle(state.tournaments, true);
  return document;
}

// Registered as soon as this module loads. `state` is read when the step runs, not here.
settleSteps.appearance = () => {
  a63NormalizeStateAppearance(state);
};
