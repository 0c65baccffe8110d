/** X01 in the setup: its panel of the OPTIONS step, and what it can be played as. */
import { onClick, onInput } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { clone } from '../../../core/json';
import { html, type Markup } from '../../../core/markup';
import { gameCatalog } from '../../../domain/games/catalogue';
import { SINGLE_LEG } from '../../../domain/match-format';
import { choice, choiceGroup, field } from '../../../page/kit';
import { type GameSetupAdapter, gameSetups } from '../../../setup/adapters';
import { M14_X01_CAPABILITIES, M14_X01_PRESETS } from '../../../setup/capabilities';
import { m14EnsureSetupDraft, type SetupDraft } from '../../../setup/draft/draft';
import { m14ModeValidation } from '../../../setup/draft/mode';
import { m14ParticipantSource, m14PlayerValidation } from '../../../setup/draft/players';
import { refreshFrame } from '../../../setup/frame';
import { setupSurface } from '../../../setup/leaving';
import { updateValidationLine, validationLine } from '../../../setup/steps/panel';
import {
  CUSTOM_START,
  M14_X01_IN_RULES,
  M14_X01_INPUT_MODES,
  M14_X01_OUT_RULES,
  M14_X01_ROUND_LIMITS,
  m14SetX01CustomScore,
  m14SetX01Option,
  m14X01CompatibilityGameId,
  m14X01DefaultOptions,
  m14X01Validation,
  type X01Options,
  type X01Validation,
  x01OptionsOf,
} from './options';

/**
 * Used for the first drawing and for the refresh in place, so the line reads the same after
 * either.
 */
const VALID = 'X01 options are valid and stored only in the setup draft.';

/**
 * The two data attributes are what the click handler at the end reads back, so their names must
 * match there. The chosen mark needs strict equality: a round limit stored as text would mark no
 * button.
 */
const optionChoices = (
  key: keyof X01Options,
  choices: readonly (readonly [value: string | number, label: string])[],
  chosen: unknown,
): Markup[] =>
  choices.map(([value, label]) =>
    choice(label, value === chosen, html`data-m14-x01-option="${key}" data-m14-x01-value="${value}"`),
  );

/**
 * Shows the text as typed and not the parsed score, so a half-typed '70' is not replaced when the
 * panel is drawn again. The valid flag covers the options as a whole, not the score alone.
 */
const customField = (options: X01Options, valid: boolean) =>
  field(
    'CUSTOM STARTING SCORE',
    html`<input type="number" inputmode="numeric" step="1" min="${CUSTOM_START.least}" max="${CUSTOM_START.most}" value="${options.customScoreInput}" aria-invalid="${String(!valid)}" data-m14-x01-custom>`,
    { hint: 'Whole numbers from 101 to 1501.' },
  );

/**
 * Validates the options with defaults filled in, so a draft that has stored none yet is judged by
 * what the panel shows.
 */
export function m14RenderX01Options(draft: SetupDraft): string {
  const options = x01OptionsOf(draft);
  const validation = m14X01Validation(options);
  const custom = options.startingScoreMode === 'custom';
  // Puts the presets and 'custom' into one row of buttons. In custom mode 'custom' is marked, even
  // if the typed score equals a preset.
  const starts = [...M14_X01_PRESETS.map(start => [start, String(start)] as const), ['custom', 'CUSTOM'] as const];
  return String(html`
    <div class="m14-panel m14-x01-options" data-m14-x01-options>
      ${choiceGroup('STARTING SCORE', optionChoices('startingScore', starts, custom ? 'custom' : options.startingScore), { kind: 'm14-starts' })}
      ${custom && customField(options, validation.valid)}
      ${validationLine(validation, html`data-m14-x01-validation`, VALID)}
      <div class="m14-pair">
        ${choiceGroup('STARTING RULE', optionChoices('inMode', M14_X01_IN_RULES, options.inMode))}
        ${choiceGroup('FINISHING RULE', optionChoices('outMode', M14_X01_OUT_RULES, options.outMode))}
      </div>
      ${choiceGroup('SCORE ENTRY', optionChoices('inputMode', M14_X01_INPUT_MODES, options.inputMode), { kind: 'm14-two' })}
      ${choiceGroup('ROUND LIMIT PER LEG', optionChoices('roundLimit', M14_X01_ROUND_LIMITS, options.roundLimit), { kind: 'm14-four' })}
    </div>`);
}

/** Says in place whether the typed score will do, so that the field keeps the caret. */
function m14RefreshX01Validation(root: HTMLElement): X01Validation {
  // Reads the draft's options without filling in defaults. That works because m14SetX01CustomScore
  // has stored the full set just before.
  const validation = m14X01Validation(m14EnsureSetupDraft().gameOptions);
  updateValidationLine($('[data-m14-x01-validation]', root), validation, VALID);
  // The field is there only in custom mode, hence the optional call.
  $('[data-m14-x01-custom]', root)?.setAttribute('aria-invalid', String(!validation.valid));
  refreshFrame(root);
  return validation;
}

/**
 * One adapter serves one card: sourceGameId is the card that was picked, while id and family stay
 * 'x01' for all of them.
 */
export const m14X01SetupAdapter = (gameId: string): GameSetupAdapter => ({
  gameIdentity: {
    id: 'x01',
    label: 'X01',
    sourceGameId: gameId,
    sourceGameIds: gameCatalog('x01').map(([id]) => id),
  },
  family: 'x01',
  optionsRenderer: m14RenderX01Options,
  capabilities: M14_X01_CAPABILITIES,
  validation: m14X01Validation,
  // Starts from the card alone. With no previous options passed, the custom score begins at 501.
  defaultOptions: () => m14X01DefaultOptions(gameId),
  defaultMode: () => 'individual',
  // A copy, so that setting a field of the draft's format does not change the shared SINGLE_LEG.
  defaultMatchFormat: () => ({ ...SINGLE_LEG }),
  // Ties the general check to what X01 can be played as; playerValidation does the same with the
  // participant part.
  modeValidation: draft => m14ModeValidation(draft, M14_X01_CAPABILITIES),
  participantSource: m14ParticipantSource,
  playerValidation: draft => m14PlayerValidation(draft, M14_X01_CAPABILITIES.participant),
  // A new list for each call, so drafts do not share one.
  defaultPlayers: () => [],
  serializeOptions: clone,
  matchConfigBuilder: null,
  // The mode outlasts a change from one X01 card to another, but not a change from another family.
  canPreserveModeFrom: previous => previous.family === 'x01',
});

// Importing this module registers X01 with the setup, and the handlers below are attached in the
// same way.
gameSetups.x01 = {
  cardOf: m14X01CompatibilityGameId,
  // Asks the catalogue, so an id listed there under 'x01' is served without a change here.
  serves: gameId => gameCatalog('x01').some(([id]) => id === gameId),
  adapter: m14X01SetupAdapter,
  summaryName: 'X01',
  // A score of 701 with the default rules reads '701 · STRAIGHT IN · DOUBLE OUT'.
  optionsSummary: ({ startingScore, inMode, outMode }) =>
    `${startingScore ?? 501} · ${String(inMode).toUpperCase()} IN · ${String(outMode).toUpperCase()} OUT`,
};

// A control without a value sends an empty text, which matches no choice and changes nothing.
onClick('data-m14-x01-option', (key, control) => void m14SetX01Option(key, control.dataset.m14X01Value ?? ''));
// Another score takes the place of the one that stands there.
onClick('data-m14-x01-custom', (_mark, field) => (field as HTMLInputElement).select());
onInput('data-m14-x01-custom', (_mark, field) => {
  // The draft must change before the refresh, which validates what the draft then holds. The panel
  // is not drawn again, as a new input would lose the caret.
  m14SetX01CustomScore((field as HTMLInputElement).value);
  m14RefreshX01Validation(setupSurface());
});
