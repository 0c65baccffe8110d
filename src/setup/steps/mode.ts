/** Step 3: alone or in two sides, and how many legs or sets win. */
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { choice, choiceGroup } from '../../page/kit';
import type { GameCapabilities } from '../adapters';
import { m14FamilyLabel } from '../catalogue';
import type { SetupDraft } from '../draft/draft';
import {
  allowsFormat,
  allowsMode,
  type FormatCount,
  m14MatchFormatUiType,
  m14ModeCapabilities,
  m14ModeSummary,
  m14ModeValidation,
  m14SetMatchFormatType,
  m14SetMatchFormatValue,
  m14SetParticipantMode,
  withMode,
} from '../draft/mode';
import { modeFace } from '../shared/people';
import { panelHead, validationLine } from './panel';
import { m14Placeholder } from './placeholder';

/**
 * The first of each pair goes into the button's data attribute and comes back to
 * m14SetParticipantMode on a click; the order here is the order of the buttons.
 */
const MODES = [
  ['individual', 'INDIVIDUAL'],
  ['teams', 'TEAMS / DOUBLES'],
] as const;
/**
 * These are the names that m14MatchFormatUiType gives, not the modes stored in the draft: a single
 * leg is stored as mode 'off'.
 */
const FORMATS = [
  ['single-leg', 'SINGLE LEG'],
  ['legs', 'LEGS'],
  ['sets', 'SETS + LEGS'],
] as const;

/**
 * Each button carries the field it sets as well as its count, so one click handler serves the
 * legs, the sets and the legs per set. Without a chosen count no button is pressed.
 */
const countGroup = (title: string, label: string, name: FormatCount, choices: readonly number[], chosen?: number) =>
  choiceGroup(
    title,
    choices.map(count =>
      choice(count, count === chosen, html`data-m14-format-value="${name}" data-m14-format-count="${count}"`),
    ),
    { label, kind: 'm14-counts' },
  );

/**
 * A draft without a match format is read as an empty object, so its counts are undefined instead
 * of the destructuring failing. The choices come from the game's capabilities, not from fixed
 * lists.
 */
function counts({ matchFormat }: SetupDraft, can: GameCapabilities): Markup[] {
  const { legsToWin, setsToWin, legsPerSetToWin } = matchFormat ?? {};
  switch (m14MatchFormatUiType(matchFormat)) {
    case 'legs':
      return [countGroup('FIRST TO', 'First to legs', 'legsToWin', can.legWinChoices, legsToWin)];
    case 'sets':
      return [
        countGroup('SETS · FIRST TO', 'First to sets', 'setsToWin', can.setWinChoices, setsToWin),
        countGroup(
          'LEGS PER SET · FIRST TO',
          'First to legs per set',
          'legsPerSetToWin',
          can.legsPerSetChoices,
          legsPerSetToWin,
        ),
      ];
    // A single leg has nothing to count, so no group is drawn.
    default:
      return [];
  }
}

/**
 * Without capabilities for the game there is nothing to choose from, and the placeholder is shown.
 * Below that, everything reads the draft returned by withMode and not the given one, so that
 * pressed buttons, summary and validation speak of the same state.
 */
export function m14RenderModeStep(given: SetupDraft): string {
  const can = m14ModeCapabilities(given);
  if (!can) return m14Placeholder('mode');
  const draft = withMode(given);
  const type = m14MatchFormatUiType(draft.matchFormat);
  return String(html`
    <div class="m14-panel m14-mode-panel" data-m14-mode-panel>
      ${panelHead(`${m14FamilyLabel(draft.gameFamily)} · MODE`, 'PLAY MODE + MATCH FORMAT')}
      <div class="m14-mode with-format">
        ${choiceGroup(
          'PLAY MODE',
          MODES.filter(([mode]) => allowsMode(mode, can)).map(([mode, label]) =>
            choice(modeFace(mode, label), mode === draft.mode, html`data-m14-participant-mode="${mode}"`),
          ),
          { label: 'Play mode' },
        )}
        ${choiceGroup(
          'MATCH FORMAT',
          FORMATS.filter(([format]) => allowsFormat(format, can)).map(([format, label]) =>
            choice(label, format === type, html`data-m14-format-type="${format}"`),
          ),
          { label: 'Match format' },
        )}
        ${counts(draft, can)}
      </div>
      <p class="m14-panel-summary" data-m14-mode-summary>${m14ModeSummary(draft)}</p>
      ${validationLine(m14ModeValidation(draft), html`data-m14-mode-validation`, 'Mode / Match Format is valid and stored only in the setup draft.')}
    </div>`);
}

onClick('data-m14-participant-mode', mode => void m14SetParticipantMode(mode));
onClick('data-m14-format-type', type => void m14SetMatchFormatType(type));
// The attribute's value names the field, and the count comes from the second attribute of the same
// button. It arrives as text, so m14SetMatchFormatValue has to accept '7' as well as 7.
onClick('data-m14-format-value', (name, button) => {
  m14SetMatchFormatValue(name, button.dataset.m14FormatCount!);
});
