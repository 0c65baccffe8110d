/** Who plays against whom, and how many legs or sets decide it; what a game allows comes from its capabilities. */
import type { MatchFormat, PlayMode } from '../../data/records';
import { SINGLE_LEG } from '../../domain/match-format';
import { type GameCapabilities, m14PreviewAdapter, type Validation } from '../adapters';
import { counted } from '../steps/panel';
import { m14ChangeSetupDraft, m14EnsureSetupDraft, m14UpdateSetupDraft, redraw, type SetupDraft } from './draft';

/**
 * The names the dialog uses for the formats. The stored `MatchFormat` says `off` where this type
 * says `single-leg`; `FORMAT_TYPES` translates between them.
 */
export type FormatType = 'single-leg' | 'legs' | 'sets';
export type FormatCount = 'legsToWin' | 'setsToWin' | 'legsPerSetToWin';

/**
 * Null both for a game without an adapter and for an adapter without capabilities, so callers need
 * one check for the two cases.
 */
export const m14ModeCapabilities = (draft: SetupDraft): GameCapabilities | null =>
  m14PreviewAdapter(draft.game)?.capabilities ?? null;

/**
 * Individual play is allowed unless the capabilities say false, but teams need an explicit true.
 * With null capabilities, `individual` therefore passes and `teams` does not, which is why
 * `m14ModeValidation` tests for missing capabilities separately.
 */
export const allowsMode = (mode: unknown, can: GameCapabilities | null): boolean =>
  (mode === 'individual' && can?.supportsIndividual !== false) || (mode === 'teams' && can?.supportsTeams === true);

/**
 * Follows the same pattern as `allowsMode`: a single leg is the fallback that must be ruled out
 * explicitly, while legs and sets must be granted. An undefined type matches no branch and is
 * refused.
 */
export const allowsFormat = (type: unknown, can: GameCapabilities | null): boolean =>
  (type === 'single-leg' && can?.supportsSingleLeg !== false) ||
  (type === 'legs' && can?.supportsLegs === true) ||
  (type === 'sets' && can?.supportsSets === true);

/**
 * The order of the list is the preference: teams become the default only where individual play is
 * ruled out, and null means that neither is allowed.
 */
const m14DefaultParticipantMode = (can: GameCapabilities | null): PlayMode | null =>
  (['individual', 'teams'] as const).find(mode => allowsMode(mode, can)) ?? null;

/**
 * Pairs of dialog type and stored mode. Their order also decides the default format, since the
 * first allowed type wins.
 */
const FORMAT_TYPES = [
  ['single-leg', 'off'],
  ['legs', 'legs'],
  ['sets', 'sets'],
] as const;

const m14DefaultMatchFormat = (can: GameCapabilities | null = null): MatchFormat => ({
  ...SINGLE_LEG,
  mode: FORMAT_TYPES.find(([type]) => allowsFormat(type, can))?.[1] ?? 'off',
});

/**
 * A missing format or an unknown mode reads as `single-leg`, so the dialog has something to show.
 * Validation must not rely on this fallback.
 */
export const m14MatchFormatUiType = (format: MatchFormat | null): FormatType =>
  FORMAT_TYPES.find(([, mode]) => mode === format?.mode)?.[0] ?? 'single-leg';

/** The draft with what nobody has chosen yet filled in. */
export function withMode(draft: SetupDraft): SetupDraft {
  const adapter = m14PreviewAdapter(draft.game);
  const can = adapter?.capabilities;
  // Without capabilities no default can be judged, so the draft comes back as the same object,
  // with mode and format possibly still null.
  if (!can) return draft;
  // The draft's own choice comes first, then the adapter's default, then the first one the
  // capabilities allow. A draft with mode `teams` and no format keeps `teams` and gains only a
  // format.
  return {
    ...draft,
    mode: draft.mode ?? adapter.defaultMode?.() ?? m14DefaultParticipantMode(can),
    matchFormat: draft.matchFormat ?? adapter.defaultMatchFormat?.() ?? m14DefaultMatchFormat(can),
  };
}

/**
 * Stores the defaults with `m14UpdateSetupDraft`, because `m14ChangeSetupDraft` with `mode` would
 * empty teams and turn order each time the defaults are ensured.
 */
export function m14EnsureModeDefaults(): SetupDraft {
  const { mode, matchFormat } = withMode(m14EnsureSetupDraft());
  m14UpdateSetupDraft('mode', mode);
  return m14UpdateSetupDraft('matchFormat', matchFormat);
}

/**
 * Missing counts become NaN, which differs from 1 and so breaks the rules that demand 1, instead
 * of passing unnoticed.
 */
const numbers = (format: MatchFormat | null) => ({
  mode: format?.mode ?? null,
  legsToWin: Number(format?.legsToWin),
  setsToWin: Number(format?.setsToWin),
  legsPerSetToWin: Number(format?.legsPerSetToWin),
});

const MODE_REFUSALS = new Map<unknown, string>([
  ['individual', 'Individual play is not supported for this game.'],
  ['teams', 'Teams / Doubles is not supported for this game.'],
]);

/**
 * The flag is true when the rule is broken; the message is then reported.
 */
type Rule = [broken: boolean, message: string];

/** What must hold for the counts of each format. */
function countRules(format: ReturnType<typeof numbers>, can: GameCapabilities | null): Rule[] {
  const { legsToWin, setsToWin, legsPerSetToWin } = format;
  // A missing list of choices counts as lacking every count, so a game must name the values it
  // accepts.
  const lacks = (choices: readonly number[] | undefined, count: number) => !choices?.includes(count);
  switch (format.mode) {
    // Counts left over from another format are an error here: `off` with `legsToWin` 3 is refused,
    // although a single leg would not use the 3.
    case 'off':
      return [
        [
          [legsToWin, setsToWin, legsPerSetToWin].some(count => count !== 1),
          'Single Leg must not retain hidden multi-leg or set values.',
        ],
      ];
    // With the choices 1, 2, 3, 4, 5, 7 and 9, a `legsToWin` of 5 passes and 6 is refused. Both
    // set counts must be back at 1.
    case 'legs':
      return [
        [!can?.supportsFirstTo, 'First-To leg matches are not supported.'],
        [lacks(can?.legWinChoices, legsToWin), 'Choose a supported First-To leg value.'],
        [setsToWin !== 1 || legsPerSetToWin !== 1, 'Leg format contains stale set values.'],
      ];
    case 'sets':
      return [
        [!can?.supportsFirstTo, 'First-To set matches are not supported.'],
        [lacks(can?.setWinChoices, setsToWin), 'Choose a supported First-To set value.'],
        [lacks(can?.legsPerSetChoices, legsPerSetToWin), 'Choose a supported First-To legs-per-set value.'],
        [legsToWin !== 1, 'Sets format contains a stale match-leg value.'],
      ];
    // An unknown or null mode adds nothing here, because `m14ModeValidation` already reports it as
    // an unsupported format.
    default:
      return [];
  }
}

export interface ModeValidation extends Validation {
  participantMode: PlayMode | null;
  matchFormat: ReturnType<typeof numbers>;
  uiFormat: FormatType;
  winSemantic: 'first-to';
  bestOfSupported: boolean;
}

export function m14ModeValidation(
  draft: SetupDraft,
  can: GameCapabilities | null = m14ModeCapabilities(draft),
): ModeValidation {
  const { mode, matchFormat } = draft;
  const format = numbers(matchFormat);
  // Looked up directly instead of through `m14MatchFormatUiType`, whose fallback would let a
  // missing format pass as a single leg.
  const type = FORMAT_TYPES.find(([, known]) => known === format.mode)?.[0];
  const rules: Rule[] = [
    [!can, 'This game does not have a Mode adapter yet.'],
    [!allowsMode(mode, can), MODE_REFUSALS.get(mode) ?? 'Choose Individual or Teams / Doubles.'],
    [!allowsFormat(type, can), 'Choose a supported match format.'],
    ...countRules(format, can),
  ];
  // Messages keep the order of the rules, so a missing adapter is named before anything that
  // follows from it.
  const errors = rules.filter(([broken]) => broken).map(([, message]) => message);
  return {
    valid: !errors.length,
    errors,
    participantMode: mode,
    matchFormat: format,
    uiFormat: m14MatchFormatUiType(matchFormat),
    winSemantic: 'first-to',
    bestOfSupported: can?.supportsBestOf ?? false,
  };
}

/**
 * Returns false without writing when the game does not allow the mode. An accepted mode clears
 * teams and turn order even when it equals the current one.
 */
export function m14SetParticipantMode(mode: string): boolean {
  if (!allowsMode(mode, m14ModeCapabilities(m14EnsureSetupDraft()))) return false;
  m14ChangeSetupDraft('mode', mode as PlayMode);
  redraw();
  return true;
}

/** The format of a type, with every count that it does not use at 1. */
function m14CleanFormatFor(
  type: string,
  current: MatchFormat | null,
  can: GameCapabilities | null,
): MatchFormat | null {
  // Keeps a count that is among the choices, else takes the first choice, else 1. With the choices
  // 2, 3 and 5, a 3 stays and a 4 becomes 2.
  const keep = (count: number | undefined, choices: readonly number[] = []) =>
    choices.find(choice => choice === count) ?? choices[0] ?? 1;
  switch (type) {
    case 'single-leg':
      return { ...SINGLE_LEG };
    case 'legs':
      return { ...SINGLE_LEG, mode: 'legs', legsToWin: keep(current?.legsToWin, can?.legWinChoices) };
    case 'sets':
      return {
        mode: 'sets',
        legsToWin: 1,
        setsToWin: keep(current?.setsToWin, can?.setWinChoices),
        legsPerSetToWin: keep(current?.legsPerSetToWin, can?.legsPerSetChoices),
      };
    default:
      return null;
  }
}

/**
 * A null format means that none could be built, and nothing is written or drawn. Writing a format
 * leaves players and sides alone, since nothing is marked stale for it.
 */
function writeFormat(format: MatchFormat | null): boolean {
  if (!format) return false;
  m14ChangeSetupDraft('matchFormat', format);
  redraw();
  return true;
}

/**
 * The check comes first, so a type the game does not allow never reaches the draft.
 */
export function m14SetMatchFormatType(type: string): boolean {
  const draft = m14EnsureSetupDraft();
  const can = m14ModeCapabilities(draft);
  return allowsFormat(type, can) && writeFormat(m14CleanFormatFor(type, draft.matchFormat, can));
}

/** Each count with the format that uses it. */
const COUNTS: Record<
  FormatCount,
  { format: MatchFormat['mode']; choices: (can: GameCapabilities) => readonly number[] }
> = {
  legsToWin: { format: 'legs', choices: can => can.legWinChoices },
  setsToWin: { format: 'sets', choices: can => can.setWinChoices },
  legsPerSetToWin: { format: 'sets', choices: can => can.legsPerSetChoices },
};

export function m14SetMatchFormatValue(name: string, value: number | string): boolean {
  const draft = m14EnsureSetupDraft();
  const can = m14ModeCapabilities(draft);
  // `name` is any string, so the own-property check keeps inherited names such as `toString` from
  // being looked up as counts.
  if (!can || !Object.hasOwn(COUNTS, name)) return false;
  const { format, choices } = COUNTS[name as FormatCount];
  const current = draft.matchFormat ?? m14DefaultMatchFormat(can);
  const count = Number(value);
  // Only a count that the current format uses is checked against the choices. For any other count,
  // `m14CleanFormatFor` puts the value back to 1 before the format is written.
  if (current.mode === format && !choices(can).includes(count)) return false;
  return writeFormat(m14CleanFormatFor(m14MatchFormatUiType(current), { ...current, [name]: count }, can));
}

const modeLabel = (mode: PlayMode | null) => (mode === 'teams' ? 'TEAMS / DOUBLES' : 'INDIVIDUAL');

export function m14ModeSummary(draft: SetupDraft): string {
  const { valid, matchFormat } = m14ModeValidation(draft);
  // The labels below rely on this check: a null mode or a count that is not a number has already
  // ended here.
  if (!valid) return 'Mode setup needs attention.';
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = matchFormat;
  const parts = [modeLabel(draft.mode)];
  if (mode === 'off') parts.push('SINGLE LEG');
  if (mode === 'legs') parts.push(`FIRST TO ${counted(legsToWin, 'LEG')}`);
  // Sets need two parts, the sets for the match and the legs for each set, so the summary then has
  // three parts in all.
  if (mode === 'sets') {
    parts.push(`FIRST TO ${counted(setsToWin, 'SET')}`, `FIRST TO ${counted(legsPerSetToWin, 'LEG')} PER SET`);
  }
  return parts.join(' · ');
}
